#pragma once

#include "battle/field/ship_loot_drop_controller.h"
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
    /// As soon as it can be tapped.
    void tap(const std::string& widget, int number = 0) {
        for (int frame = 0; !world.interface->tap(widget, number); ++frame) {
            if (frame == 30 * 60)
                throw std::runtime_error("there is no " + widget + " to tap in " + world.scene().name);
            world.runFrames(1);
        }
        world.runFrames(30);
    }
    bool reach(BattleState wanted, double limit = 20) {
        return world.runUntil([&] { return state().currentState() == wanted; }, limit);
    }
    void closeWindow() {
        world.quitting = true;
        world.pausing.raise();
        world.quitting = false;
    }
    /// As a phone's system does, which tells nobody.
    void endInBackground() {
        world.pausing.raise();
        IOService::files().rollBack();
        restart();
    }
    static void sink(ShipController& unit) { unit.setHitPoints(0); }
    void sinkEnemies() {
        for (ShipController* enemy : units().activeEnemyShips()) {
            if (auto* loot = enemy->get<ShipLootDropController>()) loot->setup({});  // it would count as a reward
            enemy->setHitPoints(0);
        }
    }
    void putFlagship(Vector3 place) { flagship().transform().jumpTo(place, {}); }
    bool marksAreShown() const { return !world.drawing.hiddenLayers[size_t(layerNumber("WorldUI"))].held(); }

    /// Also while the battle sleeps under a hangar.
    BattleStateService& state() { return *Handle<BattleStateService>(BattleStateService::instance()); }
    ShipInstanceManager& units() { return the<ShipInstanceManager>(); }
    Mission& mission() { return the<MissionConfigService>().missionConfig; }
    ShipController& flagship() { return *Handle<ShipController>(units().playerShip()); }

    Engine& world = game;
};
