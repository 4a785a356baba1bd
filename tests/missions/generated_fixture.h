#pragma once

#include "battle/battle_end_service.h"
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/saves/prefs_service.h"
#include "missions/frame/enemy_waves.h"
#include "missions/generated/outlaws_mission_controller.h"
#include "tests/missions/whole_game_fixture.h"

using Outlaws::MissionType, Outlaws::Modifier;

/// A generated mission as a run meets it.
struct GeneratedFixture : WholeGameTest {
    /// Saves a run in which this battle waits at a node.
    Mission atNode(MissionType type, OutlawsGameMode mode, std::vector<Modifier> modifiers = {}, float hull = 500,
                   int threat = 5) {
        Mission battle = harmless({"Components/OutlawsMissionController"});
        battle.outlawsMission = type;
        battle.display.code = "1-0";
        Outlaws::Sector sector{.initialThreatLevel = 5, .threatLevel = threat};
        sector.map = {{.nodeName = "0-0"}, {.nodeName = "1-0", .modifiers = std::move(modifiers), .mission = battle}};
        PrefsService::updatePlayableOutlawsSession({.gameMode = mode, .currentShipHp = hull, .currentSector = sector});
        return battle;
    }
    /// Until the fight has begun and the player has the helm. His ship cannot be hurt.
    void play(const Mission& battle, const std::string& scene = "BattleServices") {
        open(battle, scene);
        flagship().damageOff.hold(world.scene());
        ASSERT_TRUE(reach(BattleState::DidStart));
        run(0.5);
    }
    /// Skipping what he is told.
    bool waitFor(const std::function<bool()>& condition, double limit = 60) {
        for (; limit > 0 && !condition(); limit -= 0.25) {
            run(0.25);
            if (world.interface) world.interface->tap("skip");
        }
        return condition();
    }
    EnemyWaves& waves() { return the<EnemyWaves>(); }
    /// What is said to him, or asked.
    Conversation& talk() { return *Handle<Conversation>(the<ScenarioUIController>().conversation()); }
    void choose(const std::string& block) {
        const auto& answers = talk().shown().actions;
        for (size_t i = 0; i < answers.size(); ++i)
            if (answers[i].nextId == block) {
                talk().choose(i);
                return run(0.3);
            }
        FAIL() << block;
    }
    void setMoney(double amount) { PrefsService::updateCurrency(ResourceType::Money, amount - money()); }
};
