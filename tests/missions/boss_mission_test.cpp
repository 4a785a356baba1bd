/*
 * Runs a minimal boss through the shared boss story and checks what surrounds it: film, music,
 * name card, taunts, objectives and the way out. The fake boss and its film are templates added by
 * the fixture, with begin() putting the boss on the map of an ordinary boss node. The story then
 * goes from dialogue to film to fight to last words, and the cases step in by skipping, by raising
 * ability events or by sinking him. His lines are looked up under the prefix that the fake boss
 * returns.
 */
#include "missions/bosses/boss_mission_controller.h"

#include <gmock/gmock.h>

#include "abilities/modules/interactive_ability_controller.h"
#include "battle/background_music_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "combat/cutscene.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "foundation/defaults_service.h"
#include "ships/ship_spawn_service.h"
#include "tests/missions/generated_fixture.h"

/// Comes as every boss does, and does nothing else.
class FakeBossController : public BossMissionController {
protected:
    std::string getStringResPrefix() const override { return "boss_maxim_"; }
    // The braces matter: the cutscene lasts as long as its object, so it is over before the fight
    // begins. The boss is created inside them, after the film, and until then script().boss() is
    // empty.
    Routine story() override {
        {
            Cutscene cutscene;
            co_await converse("5");
            co_await watchIntro();
            setBoss(ShipSpawnService::spawnUnit(Faction::Enemy, mission().enemies.at(0), {.position = {0, 0, 90}}, {}));
        }
        co_await beginFight();
        co_await until([this] { return isBossLost(); });
        co_await conclude("9");
    }
};
// Makes the class known to the component registry, so that the template below can ask for it by
// name.
static const RegisterComponent<FakeBossController> registered;

struct BossMissionTest : GeneratedFixture {
    BossMissionTest() {
        openInterface();
        // The numbers under "taunts" become keys with the prefix: 5 is spoken as
        // boss_maxim_taunt_5.
        world.templates.add("fake_boss", R"({"components": {"FakeBossController": {
            "portrait": "Characters/avatar_maxim", "music": "Music/Boss/porch_light_104bpm", "intro": "film_fake_boss",
            "taunts": {"ability_npc_drift": [5, 6]}}}})");
        // Time is slow from 1 to 1.3 and the name card comes at 1.1, so a skip can fall before,
        // within or after that stretch.
        world.templates.add("film_fake_boss", R"({"components": {"TimelineDirector": {"length": 6, "cues": [
            {"signal": "slowDown 0.2", "at": 1}, {"signal": "presentBossNameCard", "at": 1.1},
            {"signal": "restoreTime", "at": 1.3}]}}})");
    }
    /// Up to the moment when the story begins.
    void begin() {
        Mission battle = atNode(MissionType::BossFight, OutlawsGameMode::Normal);
        battle.mapPaths.insert(battle.mapPaths.begin(), "fake_boss");
        battle.initialScenarioPath = "Levels/Scenarios/outlaws_boss_maxim_scenario";
        // The same ability the taunts are listed for; without it he would have no occasion to
        // speak them.
        battle.enemies[0].abilityLoadout = {{.isUnique = true, .prefabName = "ability_npc_drift"}};
        open(battle, "BattleScene");
        // Waits for the start and not for the player's input, since the opening cutscene is still
        // running when begin() returns.
        ASSERT_TRUE(waitFor([&] { return state().gameDidStart(); }));
        flagship().damageOff.hold(world.scene());
        run(1);
    }
    FakeBossController& script() { return the<FakeBossController>(); }
    ShipController& boss() { return *Handle<ShipController>(script().boss()); }
    bool isAt(const std::string& stage) { return world.scene().find(stage) != nullptr; }
    static std::string text(const std::string& key) { return DefaultsService::getDefaultString(key); }
    // Empty unless an avatar is speaking, so an alert of another kind does not pass for a taunt.
    std::string spoken() {
        const AlertModel& shown = the<AlertUIController>().model;
        return shown.isSpeaking ? shown.speech.text : "";
    }
};

TEST_F(BossMissionTest, WhateverIsSkippedTheFightBeginsAsItShould) {
    // Twice the film's length of 6, so in this round it ends by itself and nothing is skipped.
    constexpr double wholeFilm = 12;
    // 0.1 is before the slow motion, 1.1 within it, 3 after it. A skip at 1.1 jumps over the cue
    // that restores time, yet the time scale must be 1 again below.
    for (double until : {0.1, 1.1, 3., wholeFilm}) {
        SCOPED_TRACE(until);
        begin();
        EXPECT_TRUE(Cutscene::isActive());
        EXPECT_FALSE(the<ObstacleSpawnController>().enabled());
        EXPECT_EQ(the<BackgroundMusicService>().currentMusicClip(), "");
        tap("skip");  // the dialogue
        ASSERT_TRUE(world.runUntil([&] { return isAt("film_fake_boss"); }, 1));
        run(until);
        if (until < wholeFilm) tap("skip");
        ASSERT_TRUE(world.runUntil([&] { return script().boss(); }, 1));
        run(1);
        EXPECT_FALSE(isAt("film_fake_boss"));
        EXPECT_FALSE(Cutscene::isActive());
        EXPECT_FALSE(the<BattleCanvasUIController>().model.isNameShown) << "it would cover the flagship's card";
        EXPECT_TRUE(isPlayerInputEnabled());
        EXPECT_EQ(TimeScaleService::timeScale(), 1);
        EXPECT_TRUE(the<ObstacleSpawnController>().enabled());
        EXPECT_EQ(the<BackgroundMusicService>().currentMusicClip(), "Music/Boss/porch_light_104bpm");
        EXPECT_TRUE(world.runUntil([&] { return the<ObjectiveUIController>().isUIVisible(); }, 10));
    }
}

TEST_F(BossMissionTest, HeSpeaksWhileHeFightsAndTheLastWordIsAVictory) {
    begin();
    EXPECT_EQ(the<BattleCanvasUIController>().model.code, "outlaws_map_title_wanted") << "his name stands below";
    ASSERT_TRUE(waitFor([&] { return the<ObjectiveUIController>().isUIVisible(); }));
    ASSERT_TRUE(world.runUntil([&] { return spoken() == text("boss_maxim_taunt_intro"); }, 5));

    auto& module = *boss().object().getInChildren<InteractiveAbilityController>();
    // Older alerts are dismissed first, so whatever is returned was caused by the action alone.
    auto spokenAfter = [&](const std::function<void()>& action) {
        the<AlertUIController>().dismissAllAvatarAlerts();
        run(0.5);
        action();
        run(0.1);
        return spoken();
    };
    // A cooldown that starts without a shot stands for an ability that found no target.
    auto look = [&] { module.onCooldownStarted.raise(); };
    auto use = [&] {
        look();
        module.fireAt({});
    };
    EXPECT_EQ(spokenAfter(look), "") << "nobody was in reach";
    // The order of the two lines is left open, but both must come: the same one twice would fail.
    EXPECT_THAT((std::vector{spokenAfter(use), spokenAfter(use)}),
                testing::UnorderedElementsAre(text("boss_maxim_taunt_5"), text("boss_maxim_taunt_6")));
    EXPECT_THAT(spokenAfter([&] { boss().setDamageLevel(PersistentDamageLevel::Low); }),
                testing::AnyOf(text("boss_maxim_low_hp_1"), text("boss_maxim_low_hp_2"), text("boss_maxim_low_hp_3")));
    // Only getting worse is worth a word; a repaired hull brings none.
    EXPECT_EQ(spokenAfter([&] { boss().setDamageLevel(PersistentDamageLevel::None); }), "");
    EXPECT_EQ(spokenAfter([&] {
                  sink(boss());
                  use();
              }),
              "");

    auto& wayOut = the<EscapeTimerUIController>().model;
    EXPECT_TRUE(waitFor([&] { return wayOut.isShown && wayOut.isWon; }));
    EXPECT_TRUE(state().gameDidStart()) << "only the player ends it";
    EXPECT_FALSE(the<ObjectiveUIController>().isUIVisible());
    EXPECT_EQ(the<BackgroundMusicService>().currentMusicClip(), "");
}
