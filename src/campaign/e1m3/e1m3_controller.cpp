#include "campaign/e1m3/e1m3_controller.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/clock_texts.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "missions/frame/countdown.h"
#include "npc/squadrons/npc_ship_carrier_controller.h"
#include "ships/player_ship_unit.h"
#include "ships/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E1M3Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m3";

void E1M3Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("reconShip", reconShip);
    f("friendlyShipSpawn", friendlyShipSpawn);
    f("friendlyShipEscape", friendlyShipEscape);
    f("wreckageSites", wreckageSites);
    f("wreckageSearchTime", wreckageSearchTime);
    f("droneDeactivateTime", droneDeactivateTime);
    f("objectivePickup", objectivePickup);
    f("dronePlatforms", dronePlatforms);
    f("dronePlatformSpawns", dronePlatformSpawns);
}

/// The platforms have slept for nine years.
void E1M3Controller::onStart() {
    constexpr float longerOnHard = 1.5f;
    if (!isNormalDifficulty()) droneDeactivateTime *= longerOnHard;
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(false);
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->stopCurrentMusic();
    }
    const auto records = MissionDifficultyService::applyToEnemies(dronePlatforms, mission().difficulty);
    for (ShipController* unit :
         ShipSpawnService::spawnUnits(Faction::Enemy, records, placesIn(dronePlatformSpawns), {})) {
        unit->setFaction(Faction::Neutral);
        unit->toggleAllShipBehaviors(*this, false);
        if (auto* carrier = unit->get<NPCShipCarrierController>()) carrier->setEnabled(false);
        platforms.push_back(*unit);
    }
}

// The story. It is over when the craft is lost before it has left.

Routine E1M3Controller::story() {
    co_await welcomeRecon();
    Routine searching = searchWreckages();
    co_await until([&] { return !searching.running() || isReconLost(); });
    if (isReconLost()) {
        searching.stop();
        co_await say("recon_team_death");
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
        co_return;
    }
    co_await fetchRecorder();
    sendReconHome();
    co_await wakeDrones();
    co_await holdOut();
    {
        Conversation talk(scenario);
        co_await talk.play("14");
    }
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
}

bool E1M3Controller::isReconLost() const { return !craft || craft->isDeadOrDestroyed(); }

Routine E1M3Controller::welcomeRecon() {
    constexpr float roomAroundCraft = 7.5f, roomAroundFlagship = 5;
    co_await say("1");
    const Vector3 place = friendlyShipSpawn->transform.position();
    craft = ShipSpawnService::spawnUnit(Faction::Friendly, *reconShip, {.position = place}, {});
    {
        Cutscene cutscene;
        if (playerInstance())
            cutscene.show(
                {{craft->object(), roomAroundCraft}, {playerInstance()->object(), roomAroundFlagship, 0.75f}});
        bool hasLanded = false;
        ShipArrival::animateShipSpawn(*craft, place, {.duration = 9, .delay = 0}, [&hasLanded] { hasLanded = true; });
        co_await until([this, &hasLanded] { return hasLanded || isReconLost(); });
    }
    if (isReconLost()) co_return;
    PlayerCommand::current().addUnit(PlayerShipUnit::of(*craft));
    co_await say("2");
    co_await say("3");
    co_await say("4");
}

/// Wherever it begins, the recorder is in the other one.
Routine E1M3Controller::searchWreckages() {
    while (!wreckageSites->children().empty()) {
        showWreckages();
        Handle<SceneObject> found;
        co_await until([this, &found] {
            for (SceneObject* site : wreckageSites->children())
                if (craft && Area(*site).isReachedBy(*craft)) found = *site;
            return bool(found);
        });
        co_await search(found, wreckageSites->children().size() == 1);
    }
}

void E1M3Controller::showWreckages() {
    std::vector<Objective> objectives;
    for (SceneObject* site : wreckageSites->children()) {
        Objective wreck = primary("objective_wreckage", site->transform.position());
        wreck.text += " " + site->name;
        objectives.push_back(wreck);
    }
    objectives.push_back(about(primary("objective_3"), *craft));
    presentObjectives(objectives);
}

Routine E1M3Controller::search(Handle<SceneObject> site, bool isLast) {
    PlayerCommand::current().removeUnit(PlayerShipUnit::of(*craft));
    craft->steeringOff.hold(*this);
    const int scan = engine().effects.play("module_hum", {.on = craft->object()});
    {
        Countdown countdown(getMissionStringRes("title_searching"), wreckageSearchTime);
        say("recon_team_search_" + std::to_string(Random::whole(1, 4)));
        co_await countdown.reaches(0);
    }
    engine().effects.stop(scan);
    craft->steeringOff.release(*this);
    PlayerCommand::current().addUnit(PlayerShipUnit::of(*craft));
    site->destroy();
    co_await say(isLast ? "recon_team_search_success" : "recon_team_search_fail");
}

Routine E1M3Controller::fetchRecorder() {
    item =
        scene().instantiate(objectivePickup, {.position = craft->transform().position()}).require<PickupController>();
    presentObjectives({primary("objective_4", item->transform().position())});
    co_await until([this] { return !item; });
    presentObjectives({});
    Conversation talk(scenario);
    co_await talk.play("4");
}

void E1M3Controller::sendReconHome() {
    if (isReconLost()) return;
    PlayerCommand::current().removeUnit(PlayerShipUnit::of(*craft));
    ShipArrival::moveToExitSequence(*craft, friendlyShipEscape->transform.position(), true, [this] { say("6"); });
}

/// One of them is seen to open, and what comes out of it.
Routine E1M3Controller::wakeDrones() {
    constexpr float roomAroundPlatform = 25;
    constexpr double looking = 2.5, launching = 3;
    for (Handle<ShipController> platform : platforms)
        if (platform) platform->setFaction(Faction::Enemy);
    Cutscene cutscene;
    if (!platforms.empty() && platforms.front()) {
        ShipController& first = *platforms.front();
        cutscene.show({{first.object(), roomAroundPlatform}});
        if (auto* camera = BattleCameraService::instance()) camera->setCutsceneVCamRotation(fromAngles({35, 175, -5}));
        co_await seconds(looking);
        if (auto* carrier = first.get<NPCShipCarrierController>()) carrier->launchRandomSquadron();
        co_await seconds(launching);
    }
}

Routine E1M3Controller::holdOut() {
    constexpr float price = 15;
    co_await presentRedAlert();
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(true);
    if (auto* music = BackgroundMusicService::instance()) music->ignoreIntensity = false;
    for (Handle<ShipController> platform : platforms) {
        if (!platform) continue;
        platform->toggleAllShipBehaviors(*this, true);
        if (auto* carrier = platform->get<NPCShipCarrierController>()) carrier->setEnabled(true);
    }
    say("5");

    Countdown countdown(getMissionStringRes("title_deactivate_drones"), droneDeactivateTime);
    for (bool isFirst = true; countdown.secondsLeft() > 0; co_await seconds(1)) {
        Objective hold = primary("objective_5");
        hold.text += " (" + ClockTexts::formatSecondsToDisplay(countdown.secondsLeft()) + ")";
        presentObjectives({hold, primary("objective_6"), secondary("objective_7")});
        const bool isAlone = std::ranges::none_of(
            units().activeEnemyShips(), [](ShipController* unit) { return unit->unitType == UnitType::Ship; });
        if (!isAlone || countdown.secondsLeft() <= price) continue;
        land(Faction::Enemy, mission().enemies, placesIn(enemyShipSpawns));
        countdown.change(-price);
        if (!std::exchange(isFirst, false)) say("drone_reinforcements");
    }
    presentObjectives({});
    for (ShipController* unit : units().activeEnemyShips()) unit->toggleAllShipBehaviors(*this, false);
    co_await say("7");
}
