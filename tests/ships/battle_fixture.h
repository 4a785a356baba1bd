/*
 * Gives tests a battle that is already running: the constructor puts the services on one scene
 * object and sets the state by hand. A test describes a ship with record(), spawns it with enemy()
 * or player(), and then checks the unit itself or the three service pointers.
 */
#pragma once

#include "combat/battle_environment_service.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/hull/damage.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/battle/game_fixture.h"

/// A battle that has begun, with nobody in it.
struct BattleTest : GameTest {
    BattleTest() {
        SceneObject& services = game.scene().create("services");
        units = &services.add<ShipInstanceManager>();
        mission = &services.add<MissionConfigService>();
        mission->setsTheStage = false;
        mission->missionConfig.applyDifficultyScaling = false;
        tracking = &services.add<BattleTrackingService>();
        services.add<BattleEnvironmentService>();
        auto& state = services.add<BattleStateService>();
        // Turned off before the state is set, so that the test alone decides when the battle
        // starts.
        state.startsByItself = false;
        state.setBattleState(BattleState::DidStart);
    }

    // The other fields keep the defaults of Ship, so a test adds the armour, loot or subsystems
    // that it is about.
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

    // Set in the constructor. They point to components of the services object and are not freed
    // here.
    ShipInstanceManager* units;
    MissionConfigService* mission;
    BattleTrackingService* tracking;
};
