#pragma once

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "combat/battle_tracking_service.h"
#include "engine/files/resources.h"
#include "foundation/scenes/game_session.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "tests/foundation/saves_fixture.h"

/// The whole game of a new player, without a window.
struct WholeGameTest : SavesTest {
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
    /// "BattleServices" is a battle without any interface. The flagship holds its fire.
    void open(const Mission& mission, const std::string& scene = "BattleServices") {
        GameSession::instance()->missionOverride = mission;
        world.scenes.change(scene);
        world.runFrames(2);
        flagship().turretsOff.hold(world.scene());
    }
    void run(double seconds) { world.runFrames(int(seconds * 60)); }
    bool reach(BattleState wanted, double limit = 20) {
        return world.runUntil([&] { return state().currentState() == wanted; }, limit);
    }
    void sinkEnemies() {
        for (ShipController* enemy : units().activeEnemyShips()) enemy->setHitPoints(0);
    }
    bool marksAreShown() const { return !world.drawing.hiddenLayers[size_t(layerNumber("WorldUI"))].held(); }

    template <class T> T& the() { return *Handle<T>(world.scene().first<T>(Which::All)); }
    BattleStateService& state() { return the<BattleStateService>(); }
    ShipInstanceManager& units() { return the<ShipInstanceManager>(); }
    Mission& mission() { return the<MissionConfigService>().missionConfig; }
    ShipController& flagship() { return *Handle<ShipController>(units().playerShip()); }

    Engine world{resources::templateFolders()};
};
