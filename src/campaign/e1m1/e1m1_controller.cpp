/*
 * Runs a mission as one coroutine, from two journeys and two talks to a battle. onStart places the
 * grey ship and the guns early, neutral and without behaviour, and story() wakes them later:
 * lookAtWreck sends the grey ship away, and startCombat turns the guns hostile and lands the other
 * enemies. The handles in guns and snuffer link the two halves, and either may be empty.
 * watchShuttle has to be called with true before it is called with false, as loseCaptain and
 * startCombat do.
 */
#include "campaign/e1m1/e1m1_controller.h"

#include "battle/battle_end_service.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/battle_camera_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "engine/effects/lasting_effect.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "missions/frame/speaker_shots.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/wargear_turret.h"

static const RegisterComponent<E1M1Controller> registered;

// Looked for as a part of the prefab's name, so longer names that contain it match as well.
static constexpr const char* specialEnemy = "enemy_special";
/// From where the shuttle is seen on its way: pitch, yaw and roll in degrees.
static const Vector3 seenAtStart{35, 35, 0}, seenOnArrival{75, -70, 0};

void E1M1Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("minersObjective", minersObjective);
    f("platformsObjective", platformsObjective);
    f("miner", miner);
    f("captainsShuttle", captainsShuttle);
    f("captainsShuttleWaypoint", captainsShuttleWaypoint);
    f("specialEnemyShipDisguise", specialEnemyShipDisguise);
    f("enemyShipEscape", enemyShipEscape);
    f("weaponPlatforms", weaponPlatforms);
    f("platformSpawns", platformSpawns);
}

// Who waits at the wreck: the grey ship, and the guns around.

static bool isSpecialEnemy(const Ship& record) { return record.prefabName.find(specialEnemy) != std::string::npos; }

void E1M1Controller::onStart() {
    setupSpecialEnemy();
    setupWeaponsPlatforms();
    toggleBattleMusic(false);
    toggleDrift(false);
    stopInCutscenes();
}

/// The grey ship is as dead as the wreck that lies over her, and without a name.
void E1M1Controller::setupSpecialEnemy() {
    auto known = std::ranges::find_if(mission().enemies, isSpecialEnemy);
    // Without such a record snuffer stays empty, and lookAtWreck ends after its talk.
    if (known == mission().enemies.end()) return;
    // A copy, so that taking away the name leaves the mission's own record as it was.
    Ship record = *known;
    record.display.names = {};
    const Transform& place = specialEnemyShipDisguise->transform;
    snuffer = ShipSpawnService::spawnUnit(Faction::Neutral, record, place.pose(), {});
    units().withdraw(*snuffer);
    snuffer->toggleAllShipBehaviors(*this, false);
}

void E1M1Controller::setupWeaponsPlatforms() {
    constexpr size_t fewerOnNormal = 2;
    std::vector<Ship> records = MissionDifficultyService::applyToEnemies(weaponPlatforms, mission().difficulty);
    // Drops the last two records on normal difficulty: five become three. The smaller of the two
    // numbers is subtracted, because with one record 1 - 2 would wrap around to a huge unsigned
    // size.
    if (isNormalDifficulty()) records.resize(records.size() - std::min(records.size(), fewerOnNormal));
    for (ShipController* gun : ShipSpawnService::spawnUnits(Faction::Enemy, records, placesIn(platformSpawns), {})) {
        // The guns are spawned as enemies and made neutral afterwards, until startCombat changes
        // them back.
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
    co_await askMiners();
    for (const char* line : {"2", "3"}) co_await say(line);
    co_await travelTo(platformsObjective, "objective_2");
    auto* camera = BattleCameraService::instance();
    // nearestGun() needs at least one gun, so an empty list skips the camera move.
    if (camera && !guns.empty()) camera->setupPlayerAndTarget(&nearestGun().object());
    for (const char* line : {"4", "5"}) co_await say(line);
    co_await loseCaptain();
    co_await say("8");
    co_await lookAtWreck();
    startCombat();
    co_await presentRedAlert();
    toggleSupplies(true);
    toggleBattleMusic(true);
    // Set after startCombat, when the hostile guns and the landed ships are there to be destroyed.
    mission().objective = MissionObjective::DestroyOrCaptureAll;
    BattleEndService::checkBattleDidEnd();  // somebody may have won very quickly
    co_await seconds(2);
    for (const char* line : {"9", "10"}) co_await say(line);
}

// The objective is cleared and the ship halted on arrival, so that it does not fly on during the
// scene that follows.
Routine E1M1Controller::travelTo(Handle<SceneObject> place, std::string objective) {
    presentObjectives({primary(objective, {place->transform.position()})});
    co_await playerEnters(*place);
    presentObjectives({});
    cancelPlayerMovement();
}

Routine E1M1Controller::askMiners() {
    Cutscene cutscene;
    cutscene.show({{miner, 14}});
    cutscene.lookFrom({18, 15, 0}, {0, 1, 0});
    Conversation talk(mission().initialScenarioPath);
    co_await talk.play("7");
}

/// The captain's shuttle goes from the ship to the nearest gun. Nothing answers, but all guns look at him.
Routine E1M1Controller::loseCaptain() {
    constexpr float roomAroundShuttle = 5, roomAroundGun = 10;
    Cutscene cutscene;
    cutscene.show({{captainsShuttle, roomAroundShuttle}, {captainsShuttleWaypoint, roomAroundGun}});
    // The guns take aim before the flight starts, so they follow the shuttle all the way.
    watchShuttle(true);
    co_await flyOver(cutscene);
    // The waypoint was in the picture during the flight. Now the nearest gun takes its place.
    if (!guns.empty()) cutscene.show({{captainsShuttle, roomAroundShuttle}, {nearestGun().object(), roomAroundGun}});
    co_await seconds(3);
    cutscene.lookFrom(seenOnArrival, {-1.5f, 3.5f, 0});
    co_await seconds(2);
    for (const char* line : {"6", "7"}) co_await say(line);

    strike("explosion_1");
    co_await tumble();
    // tumble() has moved the shuttle for two seconds, so this second blast is at another place
    // than the first. The shuttle is hidden after it.
    strike("explosion_3");
    captainsShuttle->setActive(false);
    cutscene.shake(0.5f, 100, 2);
    co_await seconds(2);
}

/// The camera climbs above the shuttle on its way.
Routine E1M1Controller::flyOver(Handle<Cutscene> cutscene) {
    constexpr double flightSeconds = 9;
    const Vector3 below{0, -12, 0}, end = captainsShuttleWaypoint->transform.position();
    // With the ship at (10, 0, 5) the shuttle starts at (10, -12, 5). Without a ship it starts at
    // (0, -12, 0).
    const Vector3 start = playerInstance() ? playerInstance()->transform().position() + below : below;
    // Placed and turned while still inactive, so it is not seen at its old place.
    captainsShuttle->transform.jumpTo(start, looking(end - start));
    captainsShuttle->setActive(true);
    // The values are captured by copy, because the step runs after this line, once per frame.
    // Halfway, the camera is at a pitch of 55 and a yaw of -17.5 degrees.
    co_await over(*this, flightSeconds, [=, this](float part) {
        captainsShuttle->transform.setPosition(mix(start, end, part));
        if (cutscene) cutscene->lookFrom(mix(seenAtStart, seenOnArrival, part));
    });
}

// Gives each turret a component that aims at the shuttle, or removes it again. Removing requires
// that it was added before. Platforms that are gone are skipped.
void E1M1Controller::watchShuttle(bool watched) {
    for (Handle<ShipController> platform : guns) {
        if (!platform) continue;
        for (TurretController* gun : platform->require<ShipTurretsManager>().currentTurretControllers())
            if (watched) gun->object().add<WargearTurret>().target = captainsShuttle;
            else gun->require<WargearTurret>().destroy();
    }
}

// Measured from the waypoint, not from the shuttle, so the answer does not change during the
// flight. The list must not be empty and its handles must be alive, since they are dereferenced
// unchecked.
ShipController& E1M1Controller::nearestGun() const {
    return **std::ranges::min_element(guns, {}, [this](Handle<ShipController> gun) {
        return distance(gun->transform().position(), captainsShuttleWaypoint->transform.position());
    });
}

void E1M1Controller::strike(const std::string& effect) {
    const Vector3 place = captainsShuttle->transform.position();
    engine().effects.play(effect, {.position = place});
    engine().sound.play("Sound/ship_frigate_explosion_1", {.position = place});
}

/// What is left of the shuttle is thrown back and burns, and its lamp is out.
Routine E1M1Controller::tumble() {
    constexpr float speed = 3;
    const LastingEffect fire(engine().effects.play("damage_heavy", {.on = captainsShuttle}));
    for (SceneObject* lamp : captainsShuttle->children("lamp")) lamp->setActive(false);
    // The direction is fixed before the spin begins, so the wreck drifts in a straight line while
    // it turns: 3 units a second for 2 seconds, about 6 in all.
    const Vector3 way = captainsShuttle->transform.forward() * -speed, spin{140, 70, 140};
    co_await over(*this, 2, [this, way, spin](float) {
        Transform& shuttle = captainsShuttle->transform;
        // Scaled by the frame time, so the distance does not depend on the frame rate.
        shuttle.move(way * clock().frameTime);
        shuttle.setRotation(fromAngles(spin * clock().frameTime) * shuttle.rotation());
    });
}

/// What lay over the grey ship bursts, and she is gone before anybody can ask her.
Routine E1M1Controller::lookAtWreck() {
    Cutscene cutscene;
    cutscene.show({{specialEnemyShipDisguise, 17}});
    cutscene.lookFrom({16, 30, 0}, {0, 1.5f, 0});
    {
        Conversation talk(mission().initialScenarioPath);
        // The handler refers to the cutscene outside. The talk stands in the inner block, so it is
        // gone before the cutscene is.
        talk.onContentBlock.subscribe(talk, [&](const Scenario::ContentBlock& block) {
            if (block.currentId == "16" && playerInstance())
                cutscene.show({wholeShip(*playerInstance(), 14)}, {.isStiff = true});
        });
        co_await talk.play("14");
    }
    if (!snuffer) co_return;
    cutscene.show({{snuffer->object(), 17}}, {.isStiff = true});
    discardEnemyShipDisguise();
    snuffer->toggleAllShipBehaviors(*this, true);
    // Not awaited: the camera watches her for four seconds, and she may still be on her way when
    // the scene ends.
    ShipArrival::moveToExitSequence(*snuffer, enemyShipEscape->transform.position(), true);
    co_await seconds(4);
}

void E1M1Controller::startCombat() {
    PlayerCommand::current().setMovementMode(false);
    presentObjectives({primary("objective_4")});
    // The guns are released from the shuttle before their own behaviour is switched on, so they
    // are free to choose targets.
    watchShuttle(false);
    for (Handle<ShipController> gun : guns) {
        if (!gun) continue;
        gun->setFaction(Faction::Enemy);
        gun->toggleAllShipBehaviors(*this, true);
    }
    std::vector<Ship> arrivals = mission().enemies;
    // The grey ship is taken out of the copied list, since setupSpecialEnemy has already spawned
    // her. Otherwise she would land a second time.
    std::erase_if(arrivals, isSpecialEnemy);
    std::vector<Pose> places = placesIn(enemyShipSpawns);
    // Shuffled, so that the ships do not always land in the same places.
    Random::shuffle(places);
    const std::vector<ShipController*> landed = land(Faction::Enemy, arrivals, places);
    if (!landed.empty()) PlayerCommand::current().setTarget(&landed.front()->object());
}

/// The plates of the disguise fly apart.
void E1M1Controller::discardEnemyShipDisguise() {
    constexpr float force = 25;
    constexpr double flightSeconds = 6;
    const Vector3 middle = specialEnemyShipDisguise->transform.position();
    engine().sound.play("Sound/disguise_eject_1", {.position = middle});
    for (SceneObject* plate : specialEnemyShipDisguise->children()) {
        // Each plate flies straight away from the middle. After half the time it is 25 * 3 = 75
        // units from its start, and 150 at the end.
        const Vector3 start = plate->transform.position(), way = normalized(start - middle) * force;
        // The flight is not awaited, so the plates move at the same time. The handle is checked at
        // each step, because the plate is destroyed after the same six seconds.
        over(*this, flightSeconds, [plate = Handle(*plate), start, way](float part) {
            if (plate) plate->transform.setPosition(start + way * (part * float(flightSeconds)));
        });
        plate->destroyAfter(flightSeconds);
    }
}
