#pragma once

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_tracking_service.h"
#include "engine/files/resources.h"
#include "ships/armor_controller.h"
#include "ships/damage.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_spawn_service.h"
#include "ships/ship_subsystems_controller.h"
#include "tests/engine/recorder.h"

/// A battle that has begun, with nobody in it.
struct BattleTest : testing::Test {
    BattleTest() : game(resources::templateFolders()) {
        Random::seed(1);
        logSink = [this](LogLevel level, const std::string& line) {
            if (level >= LogLevel::Error) log.push_back(line);
        };
        SceneObject& services = game.scene().create("services");
        units = &services.add<ShipInstanceManager>();
        mission = &services.add<MissionConfigService>();
        mission->setsTheStage = false;
        mission->missionConfig.applyDifficultyScaling = false;
        tracking = &services.add<BattleTrackingService>();
        services.add<BattleEnvironmentService>();
        auto& state = services.add<BattleStateService>();
        state.startsByItself = false;
        state.setBattleState(BattleState::DidStart);
    }
    ~BattleTest() override { EXPECT_EQ(log, std::vector<std::string>{}); }

    static Ship record(const std::string& prefabName, float hitPoints = 1000) {
        Ship ship;
        ship.prefabName = prefabName;
        ship.maxHitPoints = hitPoints;
        ship.maxForwardSpeed = 10;
        ship.forwardAcceleration = 5;
        ship.rotateSpeed = 0.5f;
        return ship;
    }
    ShipController& enemy(const Ship& ship, Vector3 place = {}) {
        return ShipSpawnService::spawnUnit(Faction::Enemy, ship, {.position = place}, {});
    }
    ShipController& player(const Ship& ship, Vector3 place = {}) {
        return ShipSpawnService::spawnPlayerShip(place, &ship);
    }
    /// The hit points that it costs.
    static float hit(ShipController& unit, const Damage& damage) {
        float before = unit.currentHitPoints();
        unit.receive(damage);
        return before - unit.currentHitPoints();
    }

    std::vector<std::string> log;
    Engine game;
    ShipInstanceManager* units;
    MissionConfigService* mission;
    BattleTrackingService* tracking;
};
