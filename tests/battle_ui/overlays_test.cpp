/*
 * Plays battles in their own scene with the interface open and checks what lies over the fight:
 * alerts, banners, the title card, cutscenes, the pause menu, hazard information and results.
 * begin() enters BattleScene with the mission as it stands, so the mission is changed before it
 * and the running missionConfig after it. pass() lets seconds go by, tap() presses a widget by
 * name and tells whether that worked, and the models of the controllers show the result. The scope
 * story belongs to the fixture and outlives the scenes that a test enters.
 */
#include "battle/battle_end_service.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "battle_ui/overlays/battle_hazard_button.h"
#include "battle_ui/overlays/item_pickup_banner_view_holder.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/time_scale_service.h"
#include "engine/interface/values.h"
#include "engine/interface/widgets/widget.h"
#include "foundation/defaults_service.h"
#include "foundation/records/turret.h"
#include "ships/ship_spawn_service.h"
#include "tests/battle/mission_fixture.h"
#include "weapons/player_weapon_controller.h"

/// The battle's scene with its interface, a new player, and no enemy.
struct OverlaysTest : MissionTest {
    OverlaysTest() {
        openInterface();
        mission.display.code = "T-1";
        mission.display.names[DisplayLanguage::English] = "Thin ice";
        // The base of the sums below, where a victory pays 501 and a defeat 51.
        mission.rewards = {{ResourceType::Money, 500}};
        mission.parTime = 100;
    }
    void begin() { enter(mission, "BattleScene", 2); }
    void pass(double seconds) { run(seconds); }
    bool tap(const char* what, int number = 0) { return game.interface->tap(what, number); }
    static void end(bool isWon) {
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = isWon, .endImmediately = true});
    }

    static BattleView& view() { return BattleView::current(); }
    static BattleCanvasUIController& canvas() { return battleUI<BattleCanvasUIController>(); }
    static AlertUIController& alerts() { return battleUI<AlertUIController>(); }
    static PauseMenuUIController& pause() { return battleUI<PauseMenuUIController>(); }
    static ResultsUIController& results() { return battleUI<ResultsUIController>(); }
    static bool isAnyShown() {
        return alerts().model.isSpeaking || alerts().model.isQuickShown || alerts().model.isRedShown;
    }
    // Empty while nobody speaks, so that a text left in the model is not taken for speech.
    static std::string said() { return alerts().model.isSpeaking ? alerts().model.speech.text : ""; }

    /// Notes how a wait has ended.
    static Routine watch(Scope&, Wait wait, std::optional<bool>* came) { *came = co_await wait; }

    Scope story;
};

TEST_F(OverlaysTest, EveryAlertEndsItsWait) {
    begin();
    const AlertMessageBlock line{.text = "a line", .duration = 2};
    const std::function<Wait()> kinds[] = {[&] { return alerts().presentTimedAvatarAlert(line, 1); },
                                           [&] { return alerts().presentQuickAlert("a word", 2); },
                                           [&] { return alerts().presentRedAlert(); }};
    for (auto& present : kinds) {
        SCOPED_TRACE(&present - kinds);
        // Empty means still waiting, true that the wait reached its end, false that it was cut
        // off. watch() writes through a pointer when the wait is over, so the optional must live
        // until then.
        std::optional<bool> replaced, dismissed, finished;
        watch(story, present(), &replaced);
        pass(1.5);
        // The second call cuts off the first at once. The check after the next wait comes 3
        // seconds after the first start, when the first alert's own end must not take down the
        // second.
        watch(story, present(), &dismissed);
        EXPECT_EQ(replaced, false);
        pass(1.5);
        EXPECT_TRUE(isAnyShown());
        alerts().dismissAll();
        EXPECT_EQ(dismissed, false);
        game.runFrames(1);
        EXPECT_FALSE(isAnyShown());
        watch(story, present(), &finished);
        // Longer than any of the three kinds lasts, so this time the wait ends with true.
        pass(4.1);
        EXPECT_EQ(finished, true);
        EXPECT_FALSE(isAnyShown());
    }
    pass(1);
    EXPECT_FALSE(game.sound.find("Sound/red_alert_loop"));
    std::optional<bool> empty;
    watch(story, alerts().presentQuickAlert("", 2), &empty);
    EXPECT_EQ(empty, true);
}

TEST_F(OverlaysTest, WhatIsToldAtTheTopStandsUnderEachOtherWhateverComesTogether) {
    begin();
    BattleStateService::instance()->setBattleState(BattleState::DidStart);
    ShipSpawnService::spawnPlayerShip({});
    // Each number is one combination of four bits: 5 is 4 + 1, speech together with a find, and 15
    // is everything.
    for (int together = 0; together < 16; ++together) {
        const bool isSpoken = together & 1, isNoticed = together & 2, isFound = together & 4, isWon = together & 8;
        if (isFound) BattleNews::current().onItemFound.raise("a gun", ItemRarity::Elite, "");
        if (isNoticed) alerts().presentQuickAlert("a notice", 9);
        // Nothing below takes the victory back. That works because its bit is the highest: it is
        // off for 0 to 7 and on from 8 to the end.
        if (isWon) BattleEndService::enableEscapeAsVictory();
        pass(0.5);
        // The speech comes half a second after the others although it stands at the top, so what
        // is already there has to move down.
        if (isSpoken) alerts().presentInteractiveAvatarAlert({"somebody speaks"});
        pass(0.5);
        // The upper limit for the next widget. For 5 the speech has to begin at 24 or later but
        // before 40, and the find less than 16 below the bottom edge of the speech; what is not
        // shown leaves no gap.
        float free = 24;
        for (auto [name, isShown] :
             {std::pair{"Speech", isSpoken}, {"Victory", isWon}, {"Notice", isNoticed}, {"Found", isFound}}) {
            SCOPED_TRACE(name + std::to_string(together));
            const ui::Widget* widget = game.interface->find(name);
            ASSERT_EQ(bool(widget), isShown);
            if (!widget) continue;
            EXPECT_GE(widget->box.min.y, free);
            EXPECT_LT(widget->box.min.y, free + 16) << "there is a gap";
            free = widget->box.max.y;
        }
        alerts().dismissAll();
        pass(2.5);
    }
    alerts().presentInteractiveAvatarAlert({"somebody speaks"});
    game.runFrames(1);
    EXPECT_TRUE(tap("escape")) << "it has made room at once";
}

TEST_F(OverlaysTest, OfWhatIsFoundTogetherEachThingIsSeen) {
    begin();
    const auto& shown = game.scene().first<ItemPickupBannerViewHolder>()->model;
    for (const char* item : {"a gun", "a module", "another gun"})
        BattleNews::current().onItemFound.raise(item, ItemRarity::Elite, "");
    std::vector<std::string> seen;
    for (int second = 0; second < 6; ++second) {
        pass(1);
        EXPECT_TRUE(!shown.isShown || game.interface->find("Glow"));
        // Looks once a second and notes a title only when it differs from the last one. A banner
        // that is passed over would be missing from the list, and one that came back would be in
        // it twice.
        if (shown.isShown && (seen.empty() || seen.back() != shown.title)) seen.push_back(shown.title);
    }
    EXPECT_EQ(seen, (std::vector<std::string>{"a gun", "a module", "another gun"}));
    pass(1);
    EXPECT_FALSE(game.interface->find("Found"));
    EXPECT_FALSE(game.interface->find("Glow")) << "the edges of the picture stay bright";
}

TEST_F(OverlaysTest, NothingIsCoveredWhenThePlayerEnlargesTheInterface) {
    begin();
    BattleStateService::instance()->setBattleState(BattleState::DidStart);
    Ship ship = *Ship::named("player_orca");
    ship.abilityLoadout.assign(4, {.prefabName = "ability_speed_active"});
    ShipSpawnService::spawnPlayerShip({80, 0, 0}, &ship);
    PlayerCommand::current().setTarget(
        &ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named("enemy_raider"), {}, {}).object());
    alerts().presentInteractiveAvatarAlert({"somebody speaks"});
    game.interface->zoom = 1.25f;
    auto boxOf = [&](const char* widget) { return game.interface->find(widget)->box; };
    // The second round keeps the target and the zoom and changes to touch and a wider picture, so
    // the layout has to hold after a change in mid-battle as well.
    for (bool isTouch : {false, true}) {
        game.interface->setTouch(isTouch);
        if (isTouch) game.cameras.size = {2400, 1080};
        alerts().presentQuickAlert("a notice", 5);
        BattleNews::current().onItemFound.raise("a gun", ItemRarity::Elite, "");
        battleUI<BattleTimerUIController>().setDurationSeconds(60);
        PlayerWeaponController::current().onComboChanged.raise(3);
        pass(2);
        EXPECT_LE(boxOf("Speech").max.x, boxOf("Target").min.x);
        EXPECT_LE(boxOf("Speech").max.y, boxOf("Notice").min.y);
        EXPECT_LE(boxOf("Notice").max.y, boxOf("Found").min.y);
        EXPECT_LE(boxOf("Countdown").max.y, boxOf("Combo").min.y);
        // Walks along the cards from left to right: each must begin where the one before it ended
        // or later, and the last must end within the interface.
        float free = 0;
        for (const char* card : {"Flagship", "Abilities", "Support", "WeaponButton"}) {
            const ui::Widget* shown = game.interface->find(card);
            ASSERT_TRUE(shown) << card;
            EXPECT_GE(shown->box.min.x, free) << card;
            free = shown->box.max.x;
        }
        EXPECT_LE(free, game.interface->size().x);
    }
}

TEST_F(OverlaysTest, TheCrewAnswersTheFirstAlarmOfABattle) {
    using enum ChatterInfo::Situation;
    mission.skipAllIntro = false;
    mission.showRedAlert = true;
    begin();
    std::vector<ChatterInfo::Situation> said;
    BattleChatterService::instance()->onSaid.subscribe(
        story, [&](BattleChatter chatter, const std::string&) { said.push_back(chatter.situation); });
    BattleChatterService::playAny(CombatStart);
    EXPECT_TRUE(said.empty()) << "the flagship still comes in";
    EXPECT_TRUE(game.runUntil([&] { return state().currentState() == BattleState::WillStart; }, 30));
    game.runFrames(2);
    EXPECT_EQ(said, std::vector{CombatStart});
}

TEST_F(OverlaysTest, OnlySomeAlertsRunOnWhileTheBattleStandsStill) {
    begin();
    alerts().presentTimedAvatarAlert({.text = "a line", .portrait = "Characters/nobody", .duration = 2.5});
    alerts().presentQuickAlert("a word", 2);
    // Time is frozen before the line has used any of its 2.5 seconds. In 3 seconds the quick
    // alert's 2 run out all the same, while the line waits and needs its full time afterwards.
    TimeScaleService::freezeTime(story);
    pass(3);
    EXPECT_FALSE(alerts().model.isQuickShown);
    EXPECT_EQ(said(), "a line");
    EXPECT_EQ(alerts().model.speech.portrait, "Characters/avatar_audio_only");
    TimeScaleService::setToLastTime(story);
    pass(2.6);
    EXPECT_EQ(said(), "");
}

TEST_F(OverlaysTest, AMessageThatWaitsIsSentAwayByItsOwnKeysAlone) {
    begin();
    std::optional<bool> read;
    watch(story, alerts().presentInteractiveAvatarAlert({"one"}), &read);
    alerts().presentInteractiveAvatarAlert({"two"});
    // Lies on top of both messages, so there is nothing to read away until it has run out. Then
    // the messages come back in reverse order, two before one.
    alerts().presentTimedAvatarAlert({"in between"});
    pass(1);
    EXPECT_FALSE(tap("read"));
    pass(10);
    EXPECT_EQ(said(), "two");
    press("moveMode", 30);
    EXPECT_EQ(said(), "two") << "the player has the helm";
    EXPECT_TRUE(PlayerCommand::current().isInMovementMode());
    // Enter sends away two, and one comes back with its wait still open, since being covered does
    // not end it.
    press("enter", 30);
    EXPECT_EQ(said(), "one");
    EXPECT_FALSE(read);
    Cutscene film(Cutscene::Of::Story);
    watch(story, alerts().presentInteractiveAvatarAlert({"three"}), &read);
    pass(1);
    press("space", 30);
    EXPECT_EQ(read, true);
}

TEST_F(OverlaysTest, ARemarkDoesNotCutShortWhatTheMissionSays) {
    begin();
    std::optional<bool> told;
    watch(story, alerts().presentTimedAvatarAlert({.text = "the story", .duration = 4}), &told);
    pass(1);
    BattleNews::current().onProtest.raise(*units().playerShip(), "hold your fire");
    pass(0.5);
    EXPECT_EQ(said(), "hold your fire");
    pass(1);
    EXPECT_EQ(said(), "the story");
    EXPECT_FALSE(told);
    // 1 + 0.5 + 1 + 2 seconds make 4.5 since the story's line began. Its 4 seconds ran on beneath
    // the remark; had they stood still meanwhile, the wait would still be open.
    pass(2);
    EXPECT_EQ(told, true);
}

TEST_F(OverlaysTest, WhatTheFilmOfAModuleInterruptsIsReadAfterIt) {
    for (bool isStory : {false, true}) {
        SCOPED_TRACE(isStory);
        begin();
        alerts().presentQuickAlert("a word", 2);
        alerts().presentTimedAvatarAlert({.text = "a line", .duration = 2});
        pass(0.5);
        {
            // The film lasts as long as this block and takes its freeze with it. A module's film
            // only interrupts both alerts, a story's film ends them for good.
            Cutscene film(isStory ? Cutscene::Of::Story : Cutscene::Of::Module);
            TimeScaleService::freezeTime(film);
            pass(4);
            EXPECT_FALSE(alerts().model.isQuickShown || alerts().model.isSpeaking);
        }
        // Both had used 0.5 of their 2 seconds. 1.3 more make 1.8, so they are still there after a
        // module's film, and the 0.5 after that makes 2.3.
        pass(1.3);
        EXPECT_EQ(alerts().model.isQuickShown, !isStory);
        EXPECT_EQ(said(), isStory ? "" : "a line");
        pass(0.5);
        EXPECT_FALSE(alerts().model.isQuickShown || alerts().model.isSpeaking);
    }
}

TEST_F(OverlaysTest, AFadeGoesToBlackAndBack) {
    begin();
    alerts().fadeToBlack(1, 0.5);
    // One sample each quarter second: half a second into black, one second held, half a second
    // back. So 0.25 gives 0.5, the samples from 0.5 to 1.5 give 1, 1.75 gives 0.5 and 2 gives 0.
    for (float black : {0.5f, 1.f, 1.f, 1.f, 1.f, 1.f, 0.5f, 0.f}) {
        pass(0.25);
        EXPECT_NEAR(alerts().model.black, black, 0.1);
    }
}

TEST_F(OverlaysTest, TheTitleCardIsDismissedAlsoWhenThereIsNone) {
    for (bool hasCode : {true, false}) {
        if (!hasCode) mission.display.code.clear();
        double began = game.clock.gameSeconds, dismissed = -1;
        // Subscribes as soon as the scene is loaded: without a code the card counts as dismissed
        // within a tenth of a second, which a subscription made after begin() could miss.
        game.scenes.loaded.subscribe(story, [&](Scene&) {
            canvas().onTitleCardDismissed.subscribe(story, [&] { dismissed = game.clock.gameSeconds - began; });
        });
        begin();
        EXPECT_EQ(canvas().model.isTitleShown, hasCode);
        pass(6);
        EXPECT_NEAR(dismissed, hasCode ? 5 : 0, 0.1);
        EXPECT_FALSE(canvas().model.isTitleShown || canvas().model.isTitleShaded || canvas().model.black > 0);
    }
}

TEST_F(OverlaysTest, ACutsceneTakesItsThingsWithIt) {
    begin();
    auto& display = game.scene().create("display", {.parent = canvas().gameplay.get()}).add<AlertUIController>();
    int skips = 0;
    view().onSkip.subscribe(story, [&] { ++skips; });
    {
        Scope cutscene;
        view().displaysOff.set(cutscene, true);
        view().skipOffers.hold(cutscene);
        view().letterBox.hold(cutscene);
        // Another owner sets the switch and releases it while the cutscene still has it set. That
        // must not undo what the cutscene has done.
        view().displaysOff.set(story, true);
        view().displaysOff.set(story, false);
        pass(1);
        EXPECT_FALSE(display.isUIVisible()) << "only who switched it off switches it on";
        EXPECT_TRUE(game.drawing.looks["letterbox"].held());
        EXPECT_TRUE(tap("skip"));
    }
    pass(0.8);
    // The offer went with its scope, so this raises nothing and the count stays at the one press
    // from before.
    view().skip();
    EXPECT_EQ(skips, 1);
    EXPECT_TRUE(display.isUIVisible());
    EXPECT_FALSE(game.drawing.looks["letterbox"].held());

    view().displaysOff.set(story, true, BattleView::silently);
    game.runFrames(1);
    EXPECT_FALSE(display.isUIVisible());
    view().displaysOff.set(story, false);
    pass(0.8);
    EXPECT_TRUE(display.isUIVisible());

    display.presentInteractiveAvatarAlert({"a line"});
    // Inert displays take no presses: the message cannot be read away, while the pause button
    // still answers.
    view().displaysInert.hold(story);
    pass(1);
    EXPECT_FALSE(tap("read"));
    EXPECT_TRUE(tap("pause"));
}

TEST_F(OverlaysTest, NothingThatIsToldRunsOutBehindThePauseMenu) {
    begin();
    alerts().presentQuickAlert("a word", 2);
    BattleNews::current().onItemFound.raise("a gun", ItemRarity::Elite, "");
    pass(1);
    // Unlike frozen time, a pause also stops the quick alert: 1 second before and 0.5 after it
    // make 1.5 of 2, whatever the 10 in between.
    pause().onPauseButtonPressed();
    pass(10);
    pause().onResumeButtonPressed();
    pass(0.5);
    EXPECT_TRUE(alerts().model.isQuickShown);
    EXPECT_TRUE(game.interface->find("Found"));
    pass(1);
    EXPECT_FALSE(alerts().model.isQuickShown);
}

TEST_F(OverlaysTest, TheFightIsNotHeardBehindThePauseMenu) {
    begin();
    const Sound::Channel& effects = game.sound.channel(SoundChannel::Effects);
    pause().onPauseButtonPressed();
    pass(1);
    EXPECT_EQ(effects.now, 0);
    pause().onResumeButtonPressed();
    // The volume has 0.05 seconds to come back to full, which leaves no room for a slow fade.
    pass(0.05);
    EXPECT_EQ(effects.now, 1) << "the first shots after it are";
}

TEST_F(OverlaysTest, APauseGivesBackSlowMotion) {
    begin();
    TimeScaleService::halfTime(story);
    pause().setCanPause(story, false);
    pause().onPauseButtonPressed();
    EXPECT_FALSE(pause().isGamePaused());
    pause().setCanPause(story, true);
    pause().onPauseButtonPressed();
    // Set during the pause, this leaves time at 0 but becomes what the pause gives back: 0.25 in
    // place of the half speed from before.
    TimeScaleService::quarterTime(story);
    EXPECT_EQ(TimeScaleService::timeScale(), 0);
    EXPECT_TRUE(game.input.mouseOff.held());
    EXPECT_TRUE(tap("quit"));
    pass(0.5);
    // Answer 0 takes back the wish to quit and returns to the menu, so resume can be pressed
    // again.
    EXPECT_TRUE(tap("answer", 0));
    pass(0.5);
    EXPECT_TRUE(tap("resume"));
    EXPECT_EQ(TimeScaleService::timeScale(), 0.25);
    EXPECT_FALSE(game.input.mouseOff.held());
}

TEST_F(OverlaysTest, ThePauseMenuRestartsAndQuitsWithoutPay) {
    begin();
    double before = money();
    for (auto [button, scene] : {std::pair{"restart", "BattleScene"}, {"quit", "MenuScene"}}) {
        // The handle turns false when its scene is gone. The name alone could not show this, since
        // a restart loads a scene of the same name.
        Handle<Scene> battle = game.scene();
        EXPECT_TRUE(tap("pause"));
        EXPECT_TRUE(tap(button));
        pass(0.5);
        EXPECT_TRUE(tap("answer", 1));
        pass(0.5);
        EXPECT_FALSE(battle);
        EXPECT_EQ(game.scene().name, scene);
        EXPECT_EQ(TimeScaleService::timeScale(), 1);
    }
    EXPECT_EQ(money(), before);
    EXPECT_FALSE(game.input.keyboardOff.held());
}

TEST_F(OverlaysTest, SkippedOrNotTheResultsEndAlikeAndPayOnce) {
    for (bool isSkipped : {false, true}) {
        begin();
        double before = money();
        Turret gun = DefaultsService::defaultTurrets().at(0);
        gun.display.rarity = ItemRarity::Rare;
        MissionConfigService::instance()->missionConfig.rewards.push_back(gun.asReward());
        end(true);
        pass(0.1);
        EXPECT_FALSE(tap("pause")) << "or the battle could be had twice";
        pass(1.4);
        EXPECT_FALSE(tap("next"));
        // Skipping jumps straight to the final scores, which otherwise get 4 seconds more; both
        // ways lead to the same checks.
        if (isSkipped) EXPECT_TRUE(tap("skip"));
        else pass(4);
        const ScoreResultContainer& scores = results().model.scores;
        EXPECT_EQ(scores.grade, "SS");
        EXPECT_EQ(scores.total, ui::formatted(int(state().score().finalScore), ","));
        EXPECT_TRUE(scores.isFinal);
        EXPECT_TRUE(tap("next"));
        pass(1);
        EXPECT_FALSE(tap("retry"));
        EXPECT_EQ(results().model.rewards.back().amount, 501);
        EXPECT_EQ(results().model.rewards.front().colour, "Rare") << "as in the hangar";
        EXPECT_TRUE(tap("finish"));
        // The button has finished the battle already. A second call must not pay again.
        state().finish();
        pass(0.5);
        EXPECT_EQ(game.scene().name, "MenuScene");
        EXPECT_EQ(money(), before + 501);
    }
}

TEST_F(OverlaysTest, AGameThatIsClosedOverItsResultsHasPaid) {
    for (auto [isWon, pay] : {std::pair{true, 501}, {false, 51}}) {
        begin();
        double before = money();
        // Raised in mid-battle it pays nothing. After the end the money is already there, and
        // neither two more such events nor finish() may add to it.
        game.pausing.raise();
        EXPECT_EQ(money(), before) << "the battle goes on";
        end(isWon);
        EXPECT_EQ(money(), before + pay) << "at once";
        pass(3);
        for (int times = 0; times < 2; ++times) game.pausing.raise();
        EXPECT_EQ(money(), before + pay);
        state().finish();
        pass(0.5);
        EXPECT_EQ(money(), before + pay);
    }
}

TEST_F(OverlaysTest, ADefeatCanBeTriedAgainAndForgetsItsTitle) {
    begin();
    double before = money();
    const size_t guns = PrefsService::playableTurretsOwned().size();
    results().victoryTitleText = "title_mission_over";
    MissionConfigService::instance()->missionConfig.rewards.push_back(DefaultsService::defaultTurrets()[0].asReward());
    end(false);
    pass(6);
    EXPECT_EQ(results().model.title, "title_mission_over");
    EXPECT_TRUE(tap("next"));
    EXPECT_EQ(results().model.rewards.back().amount, 51);
    // The retry goes past the finish button, but the 51 must be booked all the same.
    EXPECT_TRUE(tap("retry"));
    pass(0.5);
    EXPECT_EQ(money(), before + 51) << "as he was promised";
    end(false);
    pass(2);
    EXPECT_EQ(results().model.title, "title_defeat");
    EXPECT_EQ(PrefsService::playableTurretsOwned().size(), guns + 1) << "the one that he had found";
}

TEST_F(OverlaysTest, AMissionWithoutResultsShowsItsTitleAndPaysNothing) {
    mission.skipResults = true;
    begin();
    double before = money();
    end(true);
    // Four seconds in, the title still stands where scores would have come; one second later the
    // menu is there, and the reward of 500 has not been paid.
    pass(4);
    EXPECT_TRUE(results().isUIVisible());
    EXPECT_EQ(results().model.stage, ResultsStage::Title);
    pass(1);
    EXPECT_EQ(game.scene().name, "MenuScene");
    EXPECT_EQ(money(), before);
}

TEST_F(OverlaysTest, ARetreatHasNoGradeAndNoSecondTry) {
    begin();
    BattleEndService::checkBattleDidEnd({.didEscape = true, .endImmediately = true});
    pass(8);
    EXPECT_EQ(results().model.scores.grade, "results_no_grade");
    EXPECT_TRUE(tap("next"));
    pass(1);
    EXPECT_FALSE(tap("retry"));
    EXPECT_TRUE(tap("explain"));
    pass(0.5);
    EXPECT_FALSE(tap("finish")) << "the explanation lies over it";
}

TEST_F(OverlaysTest, OnlyAWholeNameInTheFirstHazardMapIsAHazard) {
    using enum Outlaws::HazardType;
    // Only paths under Maps/Hazard count, and the first of them decides. The quarry lies elsewhere
    // and is passed over, so solarflare is found, whatever its capitals. SolarFlares is no whole
    // name, and the Minefield behind it is not looked at, so the result is None.
    const std::pair<std::vector<std::string>, Outlaws::HazardType> cases[]{
        {{}, None},
        {{"Maps/Elimination/SolarFlare"}, None},
        {{"Maps/Elimination/quarry", "Maps/Hazard/solarflare/wall"}, SolarFlare},
        {{"Maps/Hazard/SolarFlares/wall", "Maps/Hazard/Minefield/old_mines"}, None},
        {{"Maps/Hazard/GasNebula"}, GasNebula}};
    for (auto& [paths, expected] : cases) EXPECT_EQ(Mission{.mapPaths = paths}.getHazardType(), expected);
}

TEST_F(OverlaysTest, TheHazardButtonExplainsTheWeatherInSlowMotion) {
    begin();
    EXPECT_FALSE(tap("hazard"));
    MissionConfigService::instance()->missionConfig.mapPaths = {"Maps/Hazard/EMStorm/clouds"};
    pass(0.5);
    Hold ownHold(game.input.keyboardOff);
    EXPECT_TRUE(tap("hazard"));
    // Asks for the popup a second time while it is open. One answer must still close it and give
    // back the normal speed.
    battleUI<BattleHazardButton>().presentHazardInfo();
    pass(0.5);
    EXPECT_EQ(TimeScaleService::timeScale(), 0.25);
    EXPECT_TRUE(tap("answer", 0));
    EXPECT_FALSE(battleUI<BattleHazardButton>().isPopupVisible());
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
    EXPECT_TRUE(game.input.keyboardOff.held()) << "somebody else holds it, too";

    EXPECT_TRUE(tap("hazard"));
    {
        // A cutscene closes the popup, which must also let go of the slow motion. The flagship's
        // loss and the end of the battle close the popup too, as checked below.
        Cutscene cutscene;
        pass(0.1);
        EXPECT_FALSE(battleUI<BattleHazardButton>().isPopupVisible());
        EXPECT_EQ(TimeScaleService::timeScale(), 1);
    }
    pass(1);
    EXPECT_TRUE(tap("hazard"));
    BattleNews::current().onFlagshipLost.raise();
    pass(0.1);
    EXPECT_FALSE(battleUI<BattleHazardButton>().isPopupVisible()) << "the player sees his ship go down";
    ShipSpawnService::spawnPlayerShip({});
    pass(0.5);
    EXPECT_TRUE(tap("hazard"));
    end(true);
    pass(0.1);
    EXPECT_FALSE(battleUI<BattleHazardButton>().isPopupVisible()) << "it does not lie over the results";
}

TEST_F(OverlaysTest, ACutsceneBeforeTheBattleHoldsItUpAndNeverTheOneThatIsMissing) {
    // A film of 6 seconds with a subtitle at 1 and a slowdown at 2. The waits below follow from
    // these: 1.5 lies after the first cue, 1.5 + 1.2 = 2.7 after the second.
    game.templates.add("before", R"({"components": {"TimelineDirector": {"length": 6, "cues": [
        {"signal": "showSubtitle e1m1_before_1", "at": 1}, {"signal": "slowDown 0.5", "at": 2}]}}})");
    for (const char* path : {"Levels/before", "Levels/none"}) {
        for (bool skips : {false, true}) {
            mission.preScenarioPath = path;
            begin();
            if (path == std::string("Levels/none")) {
                // A path that leads to nothing must not hold up the battle: it has started and the
                // title shows right after begin().
                EXPECT_TRUE(state().gameDidStart());
                EXPECT_TRUE(canvas().model.isTitleShown);
                continue;
            }
            pass(1.5);
            EXPECT_EQ(canvas().model.subtitles, DefaultsService::getDefaultString("e1m1_before_1"));
            EXPECT_FALSE(canvas().model.isTitleShown);
            EXPECT_TRUE(game.sound.channel(SoundChannel::Ambience).lowered.held());
            pass(1.2);
            EXPECT_NEAR(TimeScaleService::timeScale(), 0.1f, 0.01f);
            EXPECT_EQ(state().currentState(), BattleState::Unknown);
            // At a tenth of the speed the last 4 seconds could take 40, which 60 covers. The rest
            // also gives the title time to go, so at the end it is shown only after a skip.
            if (skips) EXPECT_TRUE(tap("skip"));
            else pass(60);
            EXPECT_TRUE(state().gameDidStart());
            EXPECT_EQ(TimeScaleService::timeScale(), 1);
            EXPECT_FALSE(game.sound.channel(SoundChannel::Ambience).lowered.held());
            pass(0.1);
            EXPECT_EQ(canvas().model.subtitles, "");
            EXPECT_EQ(canvas().model.isTitleShown, skips) << "it has its time after the cut-scene";
        }
    }
}
