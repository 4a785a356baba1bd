#include "campaign/e1m1/e1m1_controller.h"

#include "battle/background_music_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "ships/player_target.h"
#include "ships/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E1M1Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m1";
static constexpr const char* specialEnemy = "enemy_special";

void E1M1Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("minersObjective", minersObjective);
    f("platformsObjective", platformsObjective);
    f("captainsShuttle", captainsShuttle);
    f("captainsShuttleWaypoint", captainsShuttleWaypoint);
    f("specialEnemyShipDisguise", specialEnemyShipDisguise);
    f("enemyShipEscape", enemyShipEscape);
    f("weaponPlatforms", weaponPlatforms);
    f("platformSpawns", platformSpawns);
}

// Who waits there.

static bool isSpecialEnemy(const Ship& record) { return record.prefabName.find(specialEnemy) != std::string::npos; }

void E1M1Controller::onStart() {
    setupSpecialEnemy();
    setupWeaponsPlatforms();
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->stopCurrentMusic();
    }
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(false);
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(false);
}

/// As dead as the wreck that lies over her.
void E1M1Controller::setupSpecialEnemy() {
    auto record = std::ranges::find_if(mission().enemies, isSpecialEnemy);
    if (record == mission().enemies.end()) return;
    const Transform& place = specialEnemyShipDisguise->transform;
    snuffer = ShipSpawnService::spawnUnit(Faction::Enemy, *record, {place.position(), place.rotation()}, {});
    snuffer->setFaction(Faction::Neutral);
    snuffer->toggleAllShipBehaviors(*this, false);
}

void E1M1Controller::setupWeaponsPlatforms() {
    constexpr size_t fewerOnNormal = 2;
    std::vector<Ship> records = MissionDifficultyService::applyToEnemies(weaponPlatforms, mission().difficulty);
    if (isNormalDifficulty()) records.resize(records.size() - std::min(records.size(), fewerOnNormal));
    for (ShipController* gun : ShipSpawnService::spawnUnits(Faction::Enemy, records, placesIn(platformSpawns), {})) {
        gun->setFaction(Faction::Neutral);
        if (isNormalDifficulty()) gun->setHitPoints(gun->currentHitPoints() / 2);
        gun->toggleAllShipBehaviors(*this, false);
        guns.push_back(*gun);
    }
}

// The story.

Routine E1M1Controller::story() {
    co_await say("1");
    co_await travelTo(minersObjective, "objective_1");
    {
        Conversation talk(scenario);
        co_await talk.play("7");
    }
    co_await say("2");
    co_await say("3");
    co_await travelTo(platformsObjective, "objective_2");
    co_await say("4");
    co_await say("5");
    co_await loseTheCaptain();
    co_await say("8");
    {
        Conversation talk(scenario);
        co_await talk.play("14");
    }
    startCombat();
    co_await presentRedAlert();

    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(true);
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = false;
        music->playMusic(BattleMusicMode::Battle);
    }
    mission().objective = MissionObjective::DestroyOrCaptureAll;
    co_await seconds(2);
    say("9");
}

Routine E1M1Controller::travelTo(Handle<SceneObject> place, std::string objective) {
    presentObjectives({primary(objective, place->transform.position())});
    co_await playerEnters(*place);
    presentObjectives({});
    cancelPlayerMovement();
}

/// The eye comes down to him as he goes, and drifts while he speaks his last words.
Routine E1M1Controller::loseTheCaptain() {
    constexpr float roomAroundShuttle = 5, roomAroundGuns = 10;
    constexpr double pause = 2;
    Cutscene cutscene;
    cutscene.show({{captainsShuttle, roomAroundShuttle}, {captainsShuttleWaypoint, roomAroundGuns}});
    co_await flyOver();
    co_await seconds(pause);
    co_await say("6");
    co_await say("7");

    const Vector3 place = captainsShuttle->transform.position();
    engine().effects.play("explosion_2", {.position = place});
    engine().sound.play("Sound/ship_frigate_explosion_1", {.position = place});
    cutscene.shake(0.5f, 100, pause);
    captainsShuttle->setActive(false);
    co_await seconds(pause);
}

Routine E1M1Controller::flyOver() {
    constexpr double flightSeconds = 9;
    const Vector3 below{0, -12, 0};
    const Vector3 start = playerInstance() ? playerInstance()->transform().position() + below : below;
    captainsShuttle->transform.setPosition(start);
    captainsShuttle->setActive(true);
    auto* camera = BattleCameraService::instance();
    const Vector3 end = captainsShuttleWaypoint->transform.position();
    captainsShuttle->transform.lookAt(end);
    co_await over(*this, flightSeconds, [this, start, end, camera](float part) {
        captainsShuttle->transform.setPosition(mix(start, end, part));
        if (camera)
            camera->setCutsceneVCamRotation(fromAngles({glm::mix(75.f, 35.f, part), glm::mix(-70.f, 35.f, part), 0}));
    });
}

void E1M1Controller::startCombat() {
    presentObjectives({primary("objective_4")});
    for (Handle<ShipController> gun : guns) {
        if (!gun) continue;
        gun->setFaction(Faction::Enemy);
        gun->toggleAllShipBehaviors(*this, true);
    }
    if (snuffer) {
        discardEnemyShipDisguise();
        snuffer->toggleAllShipBehaviors(*this, true);
        ShipArrival::moveToExitSequence(*snuffer, enemyShipEscape->transform.position(), true);
    }
    std::vector<Ship> arrivals = mission().enemies;
    std::erase_if(arrivals, isSpecialEnemy);
    const std::vector<ShipController*> landed = land(Faction::Enemy, arrivals, placesIn(enemyShipSpawns));
    if (!landed.empty()) PlayerCommand::current().setTarget(&landed.front()->object());
}

/// Its plates fly apart.
void E1M1Controller::discardEnemyShipDisguise() {
    constexpr float force = 25;
    constexpr double flightSeconds = 6;
    const Vector3 middle = specialEnemyShipDisguise->transform.position();
    for (SceneObject* plate : specialEnemyShipDisguise->children()) {
        const Vector3 start = plate->transform.position(), way = normalized(start - middle) * force;
        over(*this, flightSeconds, [plate = Handle(*plate), start, way](float part) {
            if (plate) plate->transform.setPosition(start + way * (part * float(flightSeconds)));
        });
        plate->destroyAfter(flightSeconds);
    }
}
