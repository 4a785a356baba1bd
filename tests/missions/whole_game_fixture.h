#pragma once

#include "tests/battle/game_fixture.h"

/// A mission from its first word to its last.
struct WholeGameTest : GameTest {
    /// Against raiders that never fire, on these maps.
    static Mission harmless(std::vector<std::string> maps) {
        Mission mission{.difficulty = MissionDifficulty::Normal,
                        .mapPaths = std::move(maps),
                        .enemies = {*Ship::named("enemy_raider")}};
        mission.enemies[0].turretLoadout.clear();
        mission.enemies[0].ammoLoadout.clear();
        mission.enemies[0].escapePodChance = 0;
        return mission;
    }
    /// The flagship holds its fire.
    void open(const Mission& mission, const std::string& scene = "BattleServices") {
        enter(mission, scene, 2);
        flagship().turretsOff.hold(world.scene());
    }
    bool reach(BattleState wanted, double limit = 20) {
        return world.runUntil([&] { return state().currentState() == wanted; }, limit);
    }
    void sinkEnemies() {
        for (ShipController* enemy : units().activeEnemyShips()) enemy->setHitPoints(0);
    }
    bool marksAreShown() const { return !world.drawing.hiddenLayers[size_t(layerNumber("WorldUI"))].held(); }

    BattleStateService& state() { return the<BattleStateService>(); }
    ShipInstanceManager& units() { return the<ShipInstanceManager>(); }
    Mission& mission() { return the<MissionConfigService>().missionConfig; }
    ShipController& flagship() { return *Handle<ShipController>(units().playerShip()); }

    Engine& world = game;
};
