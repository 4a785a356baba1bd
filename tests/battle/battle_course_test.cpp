/*
 * Runs whole battles on the fixture's scene and clock and checks which states they pass through,
 * when, and with what reason and result they end. A test fills `mission` first, because open()
 * builds the battle from it. It then steers the battle through unit damage, BattleEndService or
 * the state service, and moves time on with runFrames or reach. Opening again within a test gives
 * a new battle, while the profile keeps what the earlier ones wrote; the tests on unlocking and
 * statistics depend on that.
 */
#include <set>

#include "abilities/modules/ability_controller.h"
#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/battle_screen.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/models/model.h"
#include "engine/physics/layers.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/scenes/scene_loading_service.h"
#include "tests/battle/mission_fixture.h"

using enum BattleState;
using Reason = BattleEndReason;
using Result = BattleEndResult;

// Both helpers act on the battle that is open at the moment, so open() has to come first.
struct BattleCourse : MissionTest {
    /// Seconds until the battle is in that state.
    double reach(BattleState wanted) {
        double before = game.clock.gameSeconds;
        // The limit is 30 game seconds. A state that is missed fails with its name but does not
        // stop the test, so the time returned is then only the time waited.
        EXPECT_TRUE(game.runUntil([&] { return state().currentState() == wanted; }, 30)) << nameOf(wanted);
        return game.clock.gameSeconds - before;
    }
    void end(bool isWon) {
        // The verdict goes through BattleEndService instead of setting a state, so reason and
        // result are worked out there: true gives PlayerObjectiveSuccess and Victory, false gives
        // PlayerObjectiveFail and Defeat.
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = isWon, .endImmediately = true});
    }
};

// Tolerance in seconds for the times measured with reach. At 60 frames a second, 0.05 is three
// frames.
constexpr double frames = 0.05;

TEST_F(BattleCourse, TheFlagshipComesInAndThenThePlayerHasTheHelm) {
    mission.skipAllIntro = false;
    mission.showRedAlert = true;
    mission.enemies = {*Ship::named("enemy_raider")};
    open();
    ShipController& enemy = *units().activeEnemyShips().at(0);
    // Right after open() the battle is still waiting. The enemy already exists, but its object
    // stays inactive until WillStart.
    EXPECT_EQ(state().currentState(), WillPrepare);
    EXPECT_FALSE(enemy.object().active());
    // Each reach measures from where the last one stopped, so these are the lengths of single
    // stages: 1 second, then the intro's own duration, then 4 seconds.
    EXPECT_NEAR(reach(DidPrepare), 1, frames);
    EXPECT_NEAR(reach(WillStart), state().introDuration(), frames);
    EXPECT_TRUE(enemy.object().active());
    EXPECT_TRUE(enemy.npcEnabled());
    EXPECT_FALSE(isPlayerInputEnabled());
    // The enemy is awake by now but the player has no control yet, so damage to the flagship has
    // to come to nothing.
    EXPECT_EQ(units().playerShip()->onPureDamageReceived(100), 0);
    EXPECT_NEAR(reach(DidStart), 4, frames);
    EXPECT_TRUE(isPlayerInputEnabled());
    game.runFrames(60);
    // The session's clock starts with DidStart. After 60 frames it shows 1 second, although more
    // than 5 have passed since open().
    EXPECT_NEAR(BattleTrackingService::instance()->session.gameTime, 1, frames);

    state().skipScenarioAndContinue();
    EXPECT_EQ(state().currentState(), DidStart) << "a later cut-scene's skip button";
}

TEST_F(BattleCourse, AnOpeningDialogueHoldsItUpUntilItIsOverOrSkipped) {
    // Claims that there is a dialogue to show, which is enough to hold the battle in WillPrepare
    // until it is told to go on.
    struct Talkative : BattleScreen {
        bool hasValidScenario() const override { return true; }
    };
    mission.skipAllIntro = false;
    for (bool skips : {false, true}) {
        // The screen has to be installed before open(), since the battle is already held up in its
        // first state.
        Talkative screen;
        screen.install();
        open();
        int presented = 0;
        // The counter lives for one round only, so the subscription is tied to that round's scene
        // and not to something longer-lived.
        BattleNews::current().onScenarioDue.subscribe(game.scene(), [&] { ++presented; });
        // Ten frames are too few for the dialogue to come due, so the skipping round counts 0.
        // Twenty seconds are ample, so the other counts 1, and the battle still waits.
        game.runFrames(skips ? 10 : 20 * 60);
        EXPECT_EQ(state().currentState(), WillPrepare);
        if (skips) state().skipScenarioAndContinue();
        else state().onScenarioPresentationComplete();
        // Either way out leads into the usual second of preparation; the long wait before it is
        // not credited.
        EXPECT_NEAR(reach(DidPrepare), 1, frames);
        reach(DidStart);
        EXPECT_EQ(presented, skips ? 0 : 1);
        EXPECT_EQ(state().didSkipIntro(), skips);
    }
}

TEST_F(BattleCourse, AStateAskedForDuringAChangeFollowsIt) {
    open();
    std::vector<BattleState> seen;
    state().onBattleStateChanged.subscribe(state(), [&](BattleState, BattleState next) {
        // Listeners are called before the new state is in place, so currentState() is still the
        // one being left. The change to WillEnd records DidStart, and the change to DidEnd records
        // WillEnd. If the inner request were carried out at once, DidStart would be recorded
        // twice.
        seen.push_back(state().currentState());
        if (next == WillEnd) state().notifyGameDidEnd(Reason::PlayerObjectiveFail);
    });
    state().notifyGameWillEnd(Reason::PlayerObjectiveSuccess);
    EXPECT_EQ(seen, (std::vector{DidStart, WillEnd}));
    // The reason given during the change came last, so it replaces the success that started the
    // ending.
    EXPECT_EQ(state().battleEndResult(), Result::Defeat);
}

TEST_F(BattleCourse, ABattleThatEndsOnItsWayInDoesNotStart) {
    // open() loads a new scene each round, so this handler is bound to something that outlasts
    // scenes. It must be in place before the first open(), because it has to reach each battle's
    // state service before WillStart.
    game.scenes.loaded.subscribe(game.scenes.lasting(), [](Scene&) {
        state().onBattleStateEntered.subscribe(state(), [](BattleState entered) {
            EXPECT_NE(entered, DidStart);
            // The end is asked for from inside the entry to WillStart, the last state before
            // DidStart. The start that would follow has to be dropped.
            if (entered == WillStart) state().notifyGameWillEnd(Reason::PlayerObjectiveFail);
        });
    });
    for (bool skips : {false, true}) {
        // With and without the intro, the battle takes a different time to get to WillStart, so
        // both ways in are tried.
        mission.skipAllIntro = skips;
        open();
        reach(DidEnd);
    }
}

TEST_F(BattleCourse, WhyItEnds) {
    using enum MissionObjective;
    auto check = BattleEndService::checkBattleDidEnd;
    // Removes units outright instead of damaging them. The frame that follows lets the battle take
    // note of who is left.
    auto kill = [&](const char* name) {
        for (ShipController* unit : units().units(Faction::Enemy))
            if (unit->ship.prefabName == name) unit->object().destroy();
        game.runFrames(1);
    };
    // Runs no frame, so a case can add a verdict in the same moment as the sinking.
    auto sink = [&] { units().playerShip()->setHitPoints(0); };
    // One ship and one structure: DestroyShipsOnly is met when the first is gone,
    // DestroyOrCaptureAll needs both gone.
    const char *ship = "enemy_raider", *fort = "enemy_relay";
    struct Case {
        const char* what;
        MissionObjective objective;
        std::function<void()> happens;
        Reason reason;
        Result result;
    };
    // Each row has a battle of its own, opened with its objective. Reason::Unknown together with
    // Result::Unknown means that the battle has not ended.
    const Case cases[]{
        {"a structure is left", DestroyOrCaptureAll, [&] { kill(ship); }, Reason::Unknown, Result::Unknown},
        {"nothing is left", DestroyOrCaptureAll,
         [&] {
             kill(ship);
             kill(fort);
         },
         Reason::AllEnemiesDestroyed, Result::Victory},
        {"no ship is left", DestroyShipsOnly, [&] { kill(ship); }, Reason::AllEnemiesDestroyed, Result::Victory},
        {"won before", DestroyShipsOnly,
         [&] {
             // Once escape counts as victory the player may leave when he likes, so sinking the
             // last ship no longer ends the battle for him.
             BattleEndService::enableEscapeAsVictory();
             kill(ship);
         },
         Reason::Unknown, Result::Unknown},
        {"a script decides", None,
         [&] {
             // Without an objective even an empty field decides nothing; it takes a call to check,
             // as in the next row.
             kill(ship);
             kill(fort);
         },
         Reason::Unknown, Result::Unknown},
        {"its verdict", None, [&] { check({.mainObjectiveSuccess = true}); }, Reason::PlayerObjectiveSuccess,
         Result::Victory},
        {"a failure stands", DestroyShipsOnly,
         [&] {
             // The first verdict holds. Meeting the objective while the battle is already ending
             // must not turn the defeat into a victory.
             check({.mainObjectiveSuccess = false});
             kill(ship);
         },
         Reason::PlayerObjectiveFail, Result::Defeat},
        {"a retreat", None, [&] { check({.didEscape = true}); }, Reason::PlayerEscaped, Result::Retreat},
        {"away with the prize", None,
         [&] {
             // The same didEscape gives three outcomes: Retreat on its own, Victory after this
             // call, and Defeat after enableEscapeAsDefeat.
             BattleEndService::enableEscapeAsVictory();
             check({.didEscape = true});
         },
         Reason::PlayerEscapedVictory, Result::Victory},
        {"away without", None,
         [&] {
             BattleEndService::enableEscapeAsDefeat();
             check({.didEscape = true});
         },
         Reason::PlayerEscapedDefeat, Result::Defeat},
        {"sunk", None, sink, Reason::PlayerDestroyed, Result::Defeat},
        {"sunk in triumph", None,
         [&] {
             // Sinking and success fall into the same frame, and the sinking has to win.
             sink();
             check({.mainObjectiveSuccess = true});
         },
         Reason::PlayerDestroyed, Result::Defeat},
        {"outlived by the last enemy", DestroyShipsOnly,
         [&] {
             sink();
             // Waits until the loss is under way, so the last enemy goes down during the closing
             // seconds and must not change the outcome.
             reach(WillEnd);
             kill(ship);
         },
         Reason::PlayerDestroyed, Result::Defeat}};
    mission.enemies = {*Ship::named(ship), *Ship::named(fort)};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        // The battle takes its objective from the mission when it opens, so this has to come
        // before open().
        mission.objective = c.objective;
        open();
        c.happens();
        // The return value is left unchecked because the rows with Reason::Unknown never end and
        // use up the full 15 seconds.
        game.runUntil([&] { return state().gameDidEnd(); }, 15);
        EXPECT_EQ(state().battleEndReason(), c.reason);
        EXPECT_EQ(state().battleEndResult(), c.result);
    }
}

TEST_F(BattleCourse, ASecondReasonBeginsTheLastSecondsAnewButNothingFollowsTheEnd) {
    open();
    state().notifyGameWillEnd(Reason::PlayerObjectiveFail);
    // 90 frames are 1.5 of the 2 seconds between WillEnd and DidEnd.
    game.runFrames(90);
    state().notifyGameWillEnd(Reason::PlayerObjectiveSuccess);
    // An aim still waiting for the player's choice; the end of the battle has to cancel it.
    Aim aim(PointerType::Ability);
    // The second reason starts the count again, so it takes 2 seconds from here and not the 0.5
    // that were left.
    EXPECT_NEAR(reach(DidEnd), 2, frames);
    EXPECT_FALSE(PlayerCommand::current().isAnyAwaitingInteraction());
    end(false);
    // After DidEnd neither a new verdict nor a state set directly may have an effect. The 180
    // frames that follow are 3 seconds, longer than a complete ending would take.
    state().setBattleState(DidStart);
    game.runFrames(180);
    EXPECT_EQ(state().currentState(), DidEnd);
    EXPECT_EQ(state().battleEndResult(), Result::Victory);
    // The battle is booked once, in spite of two reasons and the later attempts.
    EXPECT_EQ(PrefsService::playerProfile().stats.shipsUsed.at("player_orca"), 1);
}

TEST_F(BattleCourse, WhoWinsWithoutTheTimeToGatherHasWhatFloatsAllTheSame) {
    auto check = BattleEndService::checkBattleDidEnd;
    auto sinkTheLast = [&] { units().activeEnemyShips().at(0)->setHitPoints(0); };
    auto go = [&] {
        // With leave to go when he likes the player could have gathered the loot himself, so
        // nothing is handed to him.
        BattleEndService::enableEscapeAsVictory();
        check({.didEscape = true});
    };
    // The number is how many rewards the mission holds afterwards. Of the six pickups laid out,
    // four become rewards when the battle ends by itself, and none otherwise.
    const std::tuple<const char*, std::function<void()>, size_t> ends[]{
        {"it ends by itself", sinkTheLast, 4},
        {"he goes when he likes", go, 0},
        {"he retreats", [&] { check({.didEscape = true}); }, 0},
        {"he has lost", [&] { check({.mainObjectiveSuccess = false}); }, 0}};
    mission.enemies = {*Ship::named("enemy_raider")};
    // The sunk raider would drop loot of its own and upset the count of 4.
    mission.enemies[0].lootLoadout = {};
    mission.objective = MissionObjective::DestroyShipsOnly;
    // The name `end` hides the fixture's end() inside the loop, so the call below runs the row's
    // own function.
    for (auto& [what, end, found] : ends) {
        open();
        reach(DidStart);
        int banners = 0;
        // What is handed over at the end must not be announced as if it had been picked up, so the
        // count has to stay 0.
        BattleNews::current().onItemFound.subscribe(game.scene(), [&](auto...) { ++banners; });
        for (const char* kind :
             {"pickup_money", "pickup_upgrade_kit", "pickup_turret", "pickup_module", "pickup_energy", "pickup_ammo"})
            game.scene().instantiate(kind, {.position = {0, 0, 300}});
        end();
        reach(DidEnd);
        EXPECT_EQ(MissionConfigService::instance()->missionConfig.rewards.size(), found) << what;
        EXPECT_EQ(banners, 0) << what;
    }
}

TEST_F(BattleCourse, ABattleThatIsLeftDoesNotEnd) {
    open();
    state().notifyGameWillEnd(Reason::PlayerObjectiveSuccess);
    // Disposing during the closing seconds has to stop their count. After 180 frames, 3 seconds
    // against the usual 2, the state is still WillEnd and no ship has been entered in the
    // statistics.
    state().disposeAll();
    game.runFrames(180);
    EXPECT_EQ(state().currentState(), WillEnd);
    EXPECT_EQ(PrefsService::playerProfile().stats.favoriteShip(), "");
}

TEST_F(BattleCourse, TheFlagshipGetsAwayUnhurtAndTheMarksOnTheIceAreGoneUntilTheNextBattle) {
    open();
    ShipController& flagship = *units().playerShip();
    // The loot lies 60 units straight ahead, so the departing flagship passes over it. It must
    // still be there afterwards, since the rewards are already settled.
    const Vector3 onItsWay = flagship.transform().position() + flagship.transform().forward() * 60.f;
    Handle<SceneObject> loot = game.scene().instantiate("pickup_money", {.position = onItsWay});
    BattleEndService::checkBattleDidEnd({.didEscape = true, .endImmediately = true});
    // This reference is read again after the second open(). That works because the layer's holds
    // belong to `game.drawing`, not to the battle's scene.
    const Holds& marksOff = game.drawing.hiddenLayers[size_t(layerNumber("WorldUI"))];
    EXPECT_TRUE(marksOff.held());
    EXPECT_EQ(flagship.onPureDamageReceived(100), 0);
    EXPECT_TRUE(flagship.turretsOff.held()) << "guns leave alone what it passes";
    EXPECT_TRUE(flagship.object().allInChildren<AbilityController>().empty()) << "and no salvo goes on";
    float boundary = BattleEnvironmentService::instance()->boundary;
    // The flagship has to keep flying well past the edge of the battlefield, here twice the
    // boundary, instead of stopping there.
    EXPECT_TRUE(game.runUntil([&] { return flagship.transform().position().z > 2 * boundary; }, 30));
    EXPECT_TRUE(loot) << "the sums are made";
    open();
    EXPECT_FALSE(marksOff.held());
}

TEST_F(BattleCourse, ABrokenMissionIsLeftOutOfItsEpisodeAndGivesAnEmptyBattle) {
    const std::string broken = "layers";  // JSON, but no mission
    Episode episode = PrefsService::playableEpisodes()[0];
    episode.missionItems[1].missionPath = broken;
    // missions() leaves out the item it cannot read, so it is one shorter than missionItems, and
    // missionAfter goes from item 0 straight to item 2.
    ASSERT_EQ(episode.missions().size(), episode.missionItems.size() - 1);
    EXPECT_EQ(episode.missionAfter(episode.missionItems[0].missionPath)->assetPath,
              episode.missionItems[2].missionPath);
    // Taking the log also empties it, so the single entry expected at the end comes from the
    // broken battle alone.
    EXPECT_EQ(std::exchange(log, {}).size(), 2u);

    // A battle scene whose config names the unreadable mission itself. It is loaded directly,
    // since open() would use the fixture's valid `mission`.
    game.templates.add(
        "broken",
        R"({"extends": "BattleServices", "components": {"MissionConfigService": {"missionAsset": "layers"}}})");
    game.scenes.change("broken");
    // The scene change needs a frame before state() and units() can be asked about the new battle.
    game.runFrames(1);
    reach(DidStart);
    EXPECT_TRUE(units().playerShip());
    EXPECT_EQ(std::exchange(log, {}).size(), 1u);
}

TEST_F(BattleCourse, EachBattleHasOneLightWhichIsOffWhileAnybodyWantsThat) {
    std::set<std::string> seen;
    // Lights may repeat from one battle to the next, so six battles only have to show two
    // different names.
    for (int battle = 0; battle < 6; ++battle) {
        open();
        auto lights = BattleEnvironmentService::instance()->lightsContainer->children();
        ASSERT_EQ(lights.size(), 1u);
        EXPECT_TRUE(lights[0]->active());
        seen.insert(lights[0]->name);
    }
    EXPECT_GT(seen.size(), 1u);

    auto& environment = *BattleEnvironmentService::instance();
    // Each scope is a separate wish for darkness, and the lights return when none is left. `first`
    // withdraws its own by toggling, but `second` still keeps it dark.
    Scope first, second;
    environment.toggleEnvironmentLights(first, false);
    environment.toggleEnvironmentLights(second, false);
    environment.toggleEnvironmentLights(first, true);
    EXPECT_TRUE(environment.darkness->active());
    // Ending a scope withdraws its wish without another toggle; the change shows one frame later.
    second.end();
    game.runFrames(1);
    EXPECT_FALSE(environment.darkness->active());
}

TEST_F(BattleCourse, OnlyAVictoryOpensWhatComesNext) {
    // Plays one mission to its end and returns a copy of the first episode's items, read once the
    // menu is back. Progress builds up from call to call, so the order of the calls matters.
    auto play = [&](size_t number, bool isWon) {
        const std::string prologue = "Levels/Missions/e0m0/e0m0";  // the menu starts it from its file
        mission = number ? PrefsService::playableEpisodes()[0].missions()[number] : *Mission::fromJson(prologue);
        mission.skipAllIntro = mission.skipResults = true;
        // Maps play no part in unlocking, so the battles do without them.
        mission.mapPaths.clear();
        open();
        end(isWon);
        state().setBattleState(DidStart);  // by a script that has not noticed
        EXPECT_TRUE(game.runUntil([&] { return game.scene().name == "MenuScene"; }, 5))
            << "without results it leaves by itself";
        return PrefsService::playableEpisodes()[0].missionItems;
    };
    // A lost prologue neither counts as completed nor unlocks the next mission.
    auto rows = play(0, false);
    EXPECT_FALSE(rows[0].isCompleted || rows[1].isUnlocked);
    rows = play(0, true);
    EXPECT_TRUE(rows[0].isCompleted && rows[1].isUnlocked);
    // Winning mission 1 is not enough for the second episode; it becomes available only once
    // mission 2 is won too.
    play(1, true);
    EXPECT_FALSE(PrefsService::playableEpisodes()[1].isAvailable);
    play(2, true);
    EXPECT_TRUE(PrefsService::playableEpisodes()[1].isAvailable);
}

TEST_F(BattleCourse, TheSavedShipFliesWithWhatThePlayerHas) {
    Ship ship = PrefsService::currentPlayerShip();
    // Makes the saved ship out of date in two ways: ammunition that has to be exchanged for the
    // standard missile, and a turret that the player no longer owns.
    ship.ammoLoadout = {{"player_missile_of_old", {5, 0}}};
    PrefsService::updateInPlayableShips({ship});
    PrefsService::removeFromOwnedTurrets(*PrefsService::getOwnedTurret(ship.turretLoadout[0].itemId));
    open();
    const Ship& flown = units().playerShip()->ship;
    EXPECT_TRUE(flown.hasAmmo("player_missile_standard"));
    // The slot itself stays and is merely empty, so the positions of the other turrets do not
    // shift.
    EXPECT_EQ(flown.turretLoadout[0].prefabName, "");
    EXPECT_TRUE(equal(PrefsService::currentPlayerShip(), flown)) << "and is saved so";
}

TEST_F(BattleCourse, BattlesAddUpInTheProfile) {
    for (int hits : {5, 0}) {
        open();
        BattleSession& session = BattleTrackingService::instance()->session;
        session.projectileHits = session.maxComboCount = hits;
        session.enemyShipKills = 2;
        // Ten shots, eight of them "a". With 5 hits the first battle has an accuracy of 0.5; the
        // second fires nothing, and that must not lead to a division by zero.
        if (hits) session.projectilesFired = {"a", "b", "a", "a", "a", "a", "a", "a", "a", "b"};
        else {
            units().playerShip()->setHitPoints(0);
            // The loss has to be under way before end(true) comes, so this battle is booked as
            // lost.
            reach(WillEnd);
        }
        end(true);
    }
    const PlayerStats& stats = PrefsService::playerProfile().stats;
    EXPECT_EQ(stats.enemyShipKills, 4);
    // The best combo is a maximum, so the second battle's 0 leaves the 5 in place, whereas the
    // kills add up to 2 + 2.
    EXPECT_EQ(stats.highestCombo, 5);
    EXPECT_EQ(stats.projectilesFired.at("a"), 8);
    EXPECT_EQ(stats.shipsUsed.at("player_orca"), 2) << "also when it was lost";
    // The plain mean of 0.5 and 0 would be 0.25. The expected figure fits an average halved with
    // each battle from 0: first 0.25, then 0.125.
    EXPECT_NEAR(stats.averageAccuracy, 0.125, 1e-4);
}

TEST_F(BattleCourse, AnOutlawsRunMovesOnOnceAlsoWhenTheGameIsPutAside) {
    Mission boss{.outlawsMission = Outlaws::MissionType::BossFight, .rewards = {Reward(ResourceType::Money, 1000)}};
    Outlaws::Sector sector{.threatLevel = 5,
                           .currentLocation = "start",
                           .map = {{.nodeName = "start"}, {.nodeName = "end", .mission = boss}}};
    PrefsService::updatePlayableOutlawsSession(
        {.gameMode = OutlawsGameMode::Tutorial, .currentShipHp = 1, .currentSector = sector});
    SceneParameters& params = SceneLoadingService::instance()->params;
    // The stakes wait in the scene parameters and are settled when the battle ends: threat 5 - 2 =
    // 3, the boss's reward 1000 * 1.05 = 1050, and 8 units of fuel, which leaves 92.
    params.set(SceneParameters::stakedFuel, 8.f);
    params.set(SceneParameters::stakedNode, "end");
    params.set(SceneParameters::stakedThreat, -2);
    params.set(SceneParameters::stakedBounty, 1.05f);
    mission.outlawsMission = Outlaws::MissionType::Elimination;
    open();
    EXPECT_TRUE(SceneLoadingService::isOutlawsContext());
    units().playerShip()->setHitPoints(321);
    end(true);
    // The run is booked at the end of the battle itself, before anyone leaves the results.
    EXPECT_EQ(PrefsService::playableOutlawsSession().missions, 1) << "nobody undoes it on the results";
    // Putting the game aside and finishing afterwards are two more occasions to book the battle;
    // the count has to stay at 1.
    game.pausing.raise();
    state().finish();
    game.runFrames(5);

    const Outlaws::Session& run = PrefsService::playableOutlawsSession();
    EXPECT_EQ(run.missions, 1);
    EXPECT_EQ(run.completeMissions, 1);
    EXPECT_EQ(run.currentShipHp, 321);
    EXPECT_EQ(run.currentSector->threatLevel, 3);
    EXPECT_EQ(run.currentSector->bossMission()->rewards[0].maxAmount, 1050);
    EXPECT_TRUE(BattleEndService::didOutlawsSessionEnd(run));
    EXPECT_EQ(PrefsService::playerProfile().outlaws.lifetime.sectors, 1);
    EXPECT_EQ(PrefsService::playableFuel().balance, 92);
    // The stakes are cleared once used, so the next scene cannot settle them again.
    EXPECT_TRUE(params.has(SceneParameters::didReduceThreat) && !params.has(SceneParameters::stakedNode));
}

TEST_F(BattleCourse, WhoComesLaterIsReadBehindTheLoadingScreen) {
    mission.enemies = {*Ship::named("enemy_hawk")};
    // The enemies are listed but not yet spawned, so their models have to be read on account of
    // the list alone.
    mission.spawnEnemiesOnStart = false;
    open();
    // Models are numbered in the order they are read, so this one marks how far the count has
    // come.
    const Model& last = game.models.get("zone_buoy");
    ShipSpawnService::spawnEnemyUnitsForMission({}, {});
    game.runFrames(1);
    // If spawning reads nothing, the next model follows directly. With `last` as number 40 that is
    // 41, or 42 if its far model took a number as well.
    EXPECT_EQ(game.models.get("log_case").number, last.number + 1 + (last.far != nullptr));
}

TEST_F(BattleCourse, MapsSleepUntilTheEnemyShowsButTheirSceneryDoesNot) {
    game.templates.add("harbour", R"({"children": {"Env": {"children": {"moon": {}}}, "mines": {}}})");
    game.templates.add("script", R"({"components": {"AwakeFromTheStart": {}}})");
    mission.mapPaths = {"Maps/harbour", "Maps/none", "Components/script"};
    // The intro keeps the battle short of DidStart, which gives time to see the map asleep.
    mission.skipAllIntro = false;
    open();
    // What lies under the map's Env has moved to the shared container and is awake at once, while
    // the mines stay under the map and sleep until DidStart.
    EXPECT_TRUE(game.scene().find("sharedEnvContainer/Env/moon")->active());
    EXPECT_TRUE(game.scene().find("script")->active());
    EXPECT_FALSE(game.scene().find("harbour/mines")->active());
    reach(DidStart);
    EXPECT_TRUE(game.scene().find("harbour/mines")->active());
}

TEST_F(BattleCourse, APauseInsideASlowMotionGivesThatBack) {
    Scope aiming, pause;
    TimeScaleService::halfTime(aiming);
    TimeScaleService::freezeTime(pause);
    // The slow motion changes while the pause holds. Time stays at 0, and the end of the pause
    // brings back the latest wish, 0.25, not the 0.5 that applied when it began.
    TimeScaleService::quarterTime(aiming);
    EXPECT_EQ(TimeScaleService::timeScale(), 0);
    TimeScaleService::setToLastTime(pause);
    EXPECT_EQ(TimeScaleService::timeScale(), 0.25f);
    // A new battle runs at full speed even though `aiming` is still alive.
    open();
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
}

TEST_F(BattleCourse, MusicOfOneTempoKeepsStepWhileItFades) {
    const std::string calm = "Music/Normal/thin_ice_140bpm", hot = "Music/Intense/thin_ice_140bpm";
    mission.audio = {.battleMusicPath = calm, .intenseMusicPath = hot};
    open();
    auto& music = *BackgroundMusicService::instance();
    music.playMusic(BattleMusicMode::Battle);
    game.runFrames(100);
    // Noted before the switch, because both pieces play at once during the fade and their
    // positions are compared.
    const int before = game.sound.find(calm);
    music.playMusic(BattleMusicMode::Intense);
    game.runFrames(10);
    constexpr double beat = 60. / 140;
    // If the calm piece is 1.667 seconds in, that is 3.889 beats of 0.4286 seconds. To keep step
    // the other has to begin 0.889 beats in, which leaves them exactly 3 beats apart.
    const double beatsApart = (game.sound.position(before) - game.sound.position(game.sound.find(hot))) / beat;
    EXPECT_GT(beatsApart, 1) << "it begins in its first beat";
    EXPECT_NEAR(beatsApart, std::round(beatsApart), 0.01);
}

TEST_F(BattleCourse, TheMusicFollowsTheNearestEnemy) {
    mission.audio = {.battleMusicPath = "Music/Normal/thin_ice_140bpm", .useRandomMusic = true};
    mission.enemies = {*Ship::named("enemy_relay")};
    open();
    auto& music = *BackgroundMusicService::instance();
    // The unit's place on the z axis and the piece that belongs to it. The 100 comes twice to show
    // that the music also returns after silence.
    const std::pair<float, std::string> cases[]{{100, "Music/Normal/thin_ice_140bpm"},
                                                {70, "Music/Intense/thin_ice_140bpm"},
                                                {160, ""},
                                                {100, "Music/Normal/thin_ice_140bpm"}};
    // A second enemy, always farther off than the relay. At 160 there must be silence although it
    // is still around.
    ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named("enemy_freighter"), {.position = {0, 0, -300}}, {});
    for (auto& [away, clip] : cases) {
        units().units(Faction::Enemy).at(0)->transform().setPosition({0, 0, away});
        // Each distance gets just over five seconds to take effect.
        game.runFrames(5 * 60 + 1);
        EXPECT_EQ(music.currentMusicClip(), clip) << away;
    }
    end(true);
    EXPECT_EQ(music.currentMusicClip(), "");

    // The mission now names a piece that does not exist; something with a real length has to play
    // in its place.
    mission.audio->battleMusicPath = "Music/Normal/of_old";
    open();
    BackgroundMusicService::instance()->playMusic(BattleMusicMode::Battle);
    EXPECT_TRUE(game.sound.length(BackgroundMusicService::instance()->currentMusicClip()) > 0)
        << "a piece that is gone";
}

TEST_F(BattleCourse, EachBattleHasAnotherSongThanTheOneBefore) {
    std::string last;
    for (int battles = 0; battles < 8; ++battles) {
        open();
        BackgroundMusicService::instance()->playMusic(BattleMusicMode::Battle);
        const std::string song = BackgroundMusicService::instance()->currentMusicClip();
        // Only the battle directly before is compared, so a song may come back after two battles.
        EXPECT_NE(song, last);
        last = song;
    }
}
