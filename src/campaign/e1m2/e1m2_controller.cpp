#include "campaign/e1m2/e1m2_controller.h"

#include "battle/background_music_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/field/trap_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/cameras/camera_extensions.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"
#include "ships/ship_subsystems_controller.h"

static const RegisterComponent<E1M2Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m2";

void E1M2Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("deathWallStart", deathWallStart);
    f("energyPickup", energyPickup);
    f("freighterTrigger", freighterTrigger);
    f("freighter", freighter);
    f("freighterSpawn", freighterSpawn);
    f("cutsceneMine", cutsceneMine);
    f("podWaypoint", podWaypoint);
    f("pod", pod);
    f("podMarker", podMarker);
    f("minefield", minefield);
}

void E1M2Controller::onStart() {
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(false);
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(false);
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->stopCurrentMusic();
    }
    armMines(false);
    const Transform& place = freighterSpawn->transform;
    guide = ShipSpawnService::spawnUnit(Faction::Neutral, *freighter, {place.position(), place.rotation()}, {});
    guide->damageOff.hold(*this);
}

void E1M2Controller::showObjectives() {
    if (hasCell) return presentObjectives({primary("objective_3")});
    std::vector<Objective> objectives{primary("objective_1", energyPickup->transform.position())};
    if (boat) {
        Objective rescue = secondary("objective_2");
        rescue.target = boat->object();
        objectives.push_back(rescue);
    }
    presentObjectives(objectives);
}

// The story. The cell can be fetched at any time; the freighter is on the way to it.

Routine E1M2Controller::story() {
    if (auto* fire = scene().first<SolarFlareHazardController>(Which::All))
        fire->transform().jumpTo(deathWallStart->transform.position(), deathWallStart->transform.rotation());
    co_await briefing();
    awaitFuelCell();
    co_await playerEnters(*freighterTrigger);
    co_await loseTheFreighter();
    co_await rescue();
}

Routine E1M2Controller::briefing() {
    constexpr float roomAroundCell = 25;
    constexpr double lookAtCell = 4;
    co_await titleCardDismissed();
    Cutscene cutscene;
    {
        Conversation talk(scenario);
        talk.onContentBlock.subscribe(*this, [this](const Scenario::ContentBlock& block) {
            if (block.currentId == "4") burst();
        });
        co_await talk.play();
    }
    cutscene.show({{energyPickup, roomAroundCell}});
    co_await seconds(lookAtCell);
    showObjectives();
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(true);
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Battle);
}

/// Takes a quarter of the hull and of every room, and all of Operations. The player watches, so nothing else could.
void E1M2Controller::burst() {
    constexpr float part = 0.25f, flash = 12;
    constexpr double seconds = 2;
    ShipController* ship = playerInstance();
    if (!ship) return;
    ship->setHitPoints(ship->currentHitPoints() - part * ship->ship.getMaxHp());
    if (auto* rooms = ship->subsystemsController()) {
        OrderedMap<SubsystemType, float> damages;
        for (SubsystemType room : {SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons})
            damages[room] = part * rooms->of(room).max;
        damages[SubsystemType::Operations] = rooms->of(SubsystemType::Operations).max;
        rooms->applySubsystemDamages(damages);
    }
    engine().effects.play("emp_blast", {.position = ship->transform().position()});
    CameraExtensions::flashBloom(flash, float(seconds));
}

Routine E1M2Controller::awaitFuelCell() {
    co_await energyPickup->require<PickupController>().onPickupConsumed;
    hasCell = true;
    enableEscapeAsVictory(false);
    showObjectives();
    co_await say("4");
}

Routine E1M2Controller::loseTheFreighter() {
    co_await say("1");
    Cutscene cutscene;
    cutscene.show({{guide->object(), 20}, {cutsceneMine, 5}});
    co_await followTheFreighter();
    co_await say("2");
    if (cutsceneMine) cutsceneMine->require<TrapController>().onDestroyObstacle();
    cutscene.shake(0.5f, 100, 1.5f);
    if (guide) {
        guide->damageOff.clear();
        guide->setHitPoints(0);
    }
    co_await say("3");
    launchPod();
    co_await seconds(2);
}

/// The eye comes down to it as it nears the rock. It is a long way round to be late for.
Routine E1M2Controller::followTheFreighter() {
    constexpr double latest = 30;
    auto* camera = BattleCameraService::instance();
    const Vector3 end = cutsceneMine->transform.position(), start = guide->transform().position();
    Routine watching = every(*this, 0, [this, camera, start, end] {
        if (!guide || !camera) return;
        const float part = 1 - std::min(1.f, distance(guide->transform().position(), end) / distance(start, end));
        camera->setCutsceneVCamRotation(fromAngles({glm::mix(75.f, 25.f, part), glm::mix(-30.f, 75.f, part), 0}));
    });
    co_await sendTo(guide, end, latest);
    watching.stop();
}

/// Its lamp is lit, and it drifts into the field.
void E1M2Controller::launchPod() {
    constexpr double driftSeconds = 12;
    const Vector3 start = cutsceneMine ? cutsceneMine->transform.position() : freighterSpawn->transform.position();
    const Vector3 end = podWaypoint->transform.position();
    SceneObject& object = scene().instantiate(pod, {.position = start});
    boat = object.require<PickupController>();
    boat->isPlayerOnly = true;
    boat->onPickupConsumed.subscribe(*this, [this](ShipController&) { didRescueEscapePod = true; });
    scene().instantiate(podMarker, {.parent = &object});
    over(*this, driftSeconds, [this, start, end](float part) {
        if (boat) boat->transform().setPosition(mix(start, end, part));
    });
}

Routine E1M2Controller::rescue() {
    {
        Conversation talk(scenario);
        co_await talk.play("8");
    }
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Intense);
    armMines(true);
    showObjectives();
    co_await until([this] { return !boat; });
    if (didRescueEscapePod) {
        thinMinefield();
        Conversation talk(scenario);
        co_await talk.play("12");
    } else co_await say("escape_pod_death");
    showObjectives();
}

std::vector<TrapController*> E1M2Controller::mines() const {
    return minefield->allInChildren<TrapController>(Which::All);
}

void E1M2Controller::armMines(bool isArmed) {
    for (TrapController* mine : mines()) mine->isArmed = isArmed;
}

/// Half of them fall asleep, and the others are slower.
void E1M2Controller::thinMinefield() {
    constexpr float slower = 3;
    std::vector<TrapController*> left = mines();
    Random::shuffle(left);
    for (size_t i = 0; i < left.size(); ++i) {
        left[i]->triggerDelay += slower;
        if (i < left.size() / 2) left[i]->object().setActive(false);
    }
}
