/*
 * Plays Outlaws runs through the interface of the whole game and compares what the saves hold
 * afterwards. A test taps buttons by name and waits for scenes: begin leads to the map, launchNext
 * into a battle, endBattle back to the map or to the results of the run. Progress is read from the
 * saved session, which some tests also edit to reach a situation quickly; they load the map scene
 * again so that it takes effect. The second fixture lets a child process play until it is killed,
 * and the parent then reads the files that are left.
 */
#include <csignal>
#include <filesystem>

#include "battle/battle_end_service.h"
#include "battle/battle_statistics.h"
#include "battle/field/pickup_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/owned_items.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/io_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/screens/currency_view_controller.h"
#include "menus/outlaws/outlaws_new_game_ui_controller.h"
#include "outlaws/map/outlaws_map_ui_controller.h"
#include "outlaws/map/sector_environment.h"
#include "outlaws/outlaws_run.h"
#include "outlaws/results/outlaws_result_ui_controller.h"
#include "outlaws/results/reward_select_ui_controller.h"
#include "tests/missions/whole_game_fixture.h"

using Outlaws::MissionType, Outlaws::Session;

/// A run as a player taps his way through it.
struct OutlawsRunTest : WholeGameTest {
    OutlawsRunTest() { openInterface(); }

    void begin(OutlawsGameMode mode) {
        world.scenes.change("OutlawsMenuScene");
        run(4);
        tap("newRun");
        const auto& cards = the<OutlawsNewGameUIController>().model.cards;
        // The second argument of tap says which of the buttons of that name is meant, counted from
        // 0. The place of the card in the model is therefore the number of its button.
        tap("select", int(std::ranges::find(cards, mode, &RunModeCard::mode) - cards.begin()));
        tap("startRun");
        tap("launch");
        tap("answer", 1);
        await("OutlawsMapScene");
    }
    void await(const std::string& scene) {
        ASSERT_TRUE(world.runUntil([&] { return world.scene().name == scene; }, 30)) << scene;
        run(1);
    }
    /// To the battle at the first node ahead.
    void launchNext() {
        const std::string next = OutlawsRun::here(*saved().currentSector).forwardNeighbors.begin()->first;
        tap("node " + next);
        tap("move");
        await("BattleScene");
        ASSERT_TRUE(world.runUntil(
            [&] {
                // What the game tells before the battle is tapped away again and again until it
                // has started; a tap that finds no button just returns false.
                world.interface->tap("skip");
                return state().gameDidStart();
            },
            60));
    }
    void endBattle(bool isWon) {
        // The hull is emptied before the end is handled, because the session takes over what is
        // left of it and a run ends with its ship.
        if (!isWon) flagship().setHitPoints(0);
        endBattle({.mainObjectiveSuccess = isWon, .endImmediately = true});
    }
    void endBattle(const BattleEndParam& how) {
        BattleEndService::checkBattleDidEnd(how);
        // Freeports, for one, skip the results and go straight back to the map, so there is
        // nothing to tap.
        if (!mission().skipResults) {
            tap("next");
            EXPECT_NE(the<ResultsUIController>().model.mission, "") << "a battle without a name has that of its sector";
            tap("finish");
        }
        await("OutlawsMapScene");
    }
    void fightNext(bool isWon) {
        launchNext();
        endBattle(isWon);
    }
    void pressEnter() {
        for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp})
            world.interface->handle({.kind = kind, .key = "enter"});
        run(0.5);
    }
    // Each call looks at the saves as they are now. Whoever needs the earlier state must copy it,
    // as a reference may show later changes.
    static const Session& saved() { return PrefsService::playableOutlawsSession(); }
    OutlawsMapModel& map() { return the<OutlawsMapUIController>().model; }
};

TEST_F(OutlawsRunTest, TheTutorialIsOverAtItsBossAndPaysOnce) {
    begin(OutlawsGameMode::Tutorial);
    while (!world.interface->tap("choose")) tap("next");                     // the first answer is to listen
    for (int step = 1; step <= 13; ++step) tap(step % 2 ? "read" : "goOn");  // her message, or what it speaks of
    EXPECT_TRUE(map().focused) << "she has shown how";
    while (world.interface->tap("next")) run(1);
    world.interface->tap("node 0-0");
    EXPECT_EQ(map().nodes.size(), 6u);
    for (auto [node, type] : {std::pair{1, MissionType::Fetch},
                              {2, MissionType::BaseDefense},
                              {3, MissionType::ConvoyAttack},
                              {4, MissionType::Freeport}})
        EXPECT_EQ(saved().currentSector->map[size_t(node)].mission->outlawsMission, type) << "laid down, not drawn";
    EXPECT_FALSE(world.interface->tap("move")) << "nobody has chosen where to";
    world.interface->tap("node 2-0");
    EXPECT_FALSE(map().focused) << "too far";
    double before = 0;
    for (int node = 1; node <= 5; ++node) {
        before = money();
        fightNext(true);
        // 1, 2, 3, 4 and then 0: the fifth battle is the boss, and with it the run is over and its
        // session emptied.
        EXPECT_EQ(saved().missions, node % 5);
    }
    EXPECT_TRUE(PrefsService::didCompleteOutlawsTutorial());
    const auto& results = the<OutlawsResultUIController>().model;
    EXPECT_EQ(results.title, "outlaws_map_result_tutorial_complete");
    EXPECT_TRUE(results.totals.front().isBest);
    EXPECT_TRUE(saved().isEmpty()) << "whoever quits here is paid, and not paid again";
    // One sector and five victories make 27500. More is fine, since the last battle and the kills
    // pay on top.
    EXPECT_GE(money(), before + 1 * 10000 + 5 * 3500);
    EXPECT_EQ(PrefsService::playerProfile().outlaws.best.missions, 5);
    for (const char* button : {"next", "finish"}) tap(button);
    await("OutlawsMenuScene");
    EXPECT_FALSE(world.interface->tap("continue"));
    world.interface->handle({.kind = InputEvent::KeyDown, .key = "enter"});
    EXPECT_TRUE(the<OutlawsNewGameUIController>().running()) << "there is no other run";
}

TEST_F(OutlawsRunTest, BeginsWithTheShipThatThePlayerFliesButForTheLastLamp) {
    world.scenes.change("MenuScene");
    Ship chosen = *Ship::named("player_ironclad");
    chosen.isUnlocked = true;
    PrefsService::setCurrentPlayerShip(chosen);
    for (auto [mode, ship] :
         {std::pair{OutlawsGameMode::Normal, "player_ironclad"}, {OutlawsGameMode::OneShot, "player_orca"}}) {
        begin(mode);
        EXPECT_EQ(saved().currentShip, ship);
        EXPECT_EQ(saved().currentShipHp, PrefsService::currentPlayerShip().getMaxHp());
        PrefsService::updatePlayableOutlawsSession({});
    }
}

TEST_F(OutlawsRunTest, AShipThatSinksEndsTheRunAndAnEmptyTankStopsIt) {
    begin(OutlawsGameMode::Normal);
    const std::string sector = saved().currentSector->name;
    // The tank falls from 100 to 7, one short of the 8 that a plain node costs.
    PrefsService::updateFuel(-93);
    tap("node " + OutlawsRun::here(*saved().currentSector).forwardNeighbors.begin()->first);
    tap("move");
    run(2);
    EXPECT_EQ(world.scene().name, "OutlawsMapScene") << "7 of fuel, and it takes 8";
    PrefsService::updateFuel(93);

    world.scenes.change("MenuScene");  // he goes, and comes back
    run(1);
    Session damaged = saved();
    // A fog can be damaged without the sector being replaced: the name checked below is still the
    // old one, while the number of particles is cut down to 100 at most.
    damaged.currentSector->environmentFxName = "blue fog";
    damaged.currentSector->envParams.emplace().maxParticles = 1000;
    PrefsService::updatePlayableOutlawsSession(damaged);
    restart();
    world.scenes.change("OutlawsMenuScene");
    run(4);
    tap("newRun");
    for (int press = 0; press < 3; ++press) pressEnter();
    EXPECT_FALSE(saved().isEmpty()) << "no Enter ends a run";
    for (const char* wayBack : {"answer", "close"}) tap(wayBack);
    pressEnter();
    await("OutlawsMapScene");
    // The saved name has a code, a space and a key, in the form of "0123-AB sector_x". The part
    // after the space is looked up as text, and the map shows that text at the end of its title.
    EXPECT_TRUE(map().sector.ends_with(DefaultsService::getDefaultString(sector.substr(sector.find(' ') + 1))));
    EXPECT_LE(the<SectorFog>().params.maxParticles, 100) << "more would bring the map to a standstill";
    fightNext(false);
    const auto& results = the<OutlawsResultUIController>().model;
    EXPECT_EQ(results.title, "outlaws_map_result_game_over");
    for (const auto& reward : results.rewards) EXPECT_GT(reward.amount, 0) << "no kits for half a sector";
    EXPECT_TRUE(saved().isEmpty());
}

TEST_F(OutlawsRunTest, WhoFleesFromTheBossHasCrossedTheSectorAllTheSame) {
    begin(OutlawsGameMode::Normal);
    Session run = saved();
    const Outlaws::Sector crossed = *run.currentSector;
    const auto& beforeBoss = crossed.map.back().backwardNeighbors;
    // The player is put right before the boss by editing the save, so that the next launch leads
    // there; the map scene has to be loaded again to notice.
    run.currentSector->currentLocation = beforeBoss.begin()->first;
    PrefsService::updatePlayableOutlawsSession(run);
    world.scenes.change("OutlawsMapScene");
    this->run(1);
    const double fuel = PrefsService::playableFuel().balance;
    launchNext();
    flagship().setHitPoints(100);
    endBattle({.didEscape = true, .endImmediately = true});
    // A flight counts as a battle fought but not won, and the sector as crossed: 1 sector, 1
    // mission, 0 victories.
    EXPECT_EQ(std::tuple(saved().totalSectors, saved().missions, saved().completeMissions), std::tuple(1, 1, 0));
    EXPECT_EQ(saved().currentShipHp, 100);
    EXPECT_NEAR(PrefsService::playableFuel().balance, fuel - Outlaws::MapNode::FUEL_COST_BOSS, 0.5);
    EXPECT_NE(saved().currentSector->name, crossed.name);
    EXPECT_EQ(saved().currentSector->currentLocation, "0-0");
    EXPECT_NE(saved().previousBoss, run.previousBoss);
}

TEST_F(OutlawsRunTest, OfAOneShotRunThePlayerKeepsWhatHeHasChosen) {
    const size_t owned = PrefsService::loadTurretsOwned(false).size();
    const double before = money();
    begin(OutlawsGameMode::OneShot);
    PrefsService::addToOwnedTurrets(newlyOwned(*Turret::named("player_turret_gatling_2")));
    fightNext(false);
    EXPECT_FALSE(saved().isEmpty()) << "it waits until he has chosen, also when the game is closed meanwhile";
    world.scenes.change("OutlawsMapScene");
    run(1);
    EXPECT_TRUE(the<OutlawsResultUIController>().model.totals.front().isBest) << "as when he saw it first";
    tap("next");
    const RewardSelectModel& choice = the<RewardSelectUIController>().model;
    // The model changes while he chooses, so the amounts are copied. Keeping loot costs its worth:
    // of 50000, loot worth 20000 would leave 30000.
    const int64_t all = choice.money;
    EXPECT_TRUE(choice.card && choice.seenLoot == choice.loot.front().key) << "something is looked at from the start";
    EXPECT_EQ(std::pair(choice.loot.front().hindranceNumber, choice.loot.back().hindranceNumber), std::pair(0, 2))
        << "the rank before which he cannot use it";
    tap("loot");
    const int worth = choice.worth;
    ASSERT_GT(worth, 0);
    tap("move");
    EXPECT_EQ(choice.money, all - worth);
    // Both taps come without a frame in between, so the second may meet a button that the first
    // has already used. The loop below answers whatever question is still open, and a second
    // payment would show in the money at the end.
    for (int press = 0; press < 2; ++press) world.interface->tap("claim");  // in one frame
    pressEnter();
    EXPECT_FALSE(saved().isEmpty()) << "Enter gives nothing away";
    tap("answer", 1);
    while (world.interface->tap("answer", 1)) run(0.5);
    EXPECT_FALSE(world.interface->tap("claim")) << "once";
    EXPECT_TRUE(saved().isEmpty());
    EXPECT_EQ(PrefsService::playerProfile().outlaws.best.missions, 1);
    const CurrencyModel& bar = the<CurrencyViewController>().model;
    EXPECT_TRUE(!bar.isOneShot && double(bar.money) == money()) << "the purse is his own again";
    const auto& paid = the<OutlawsResultUIController>().model.rewards;
    EXPECT_EQ(paid.front().caption, "Credits");
    EXPECT_EQ(paid.back().note, "title_kept") << "it was his already";
    tap("finish");
    await("OutlawsMenuScene");
    restart();
    EXPECT_EQ(PrefsService::loadTurretsOwned(false).size(), owned + 1);
    EXPECT_EQ(money(), before + double(all - worth));
}

TEST_F(OutlawsRunTest, ASectorThatWasDamagedIsReplaced) {
    const Session whole = OutlawsRun::begin(OutlawsGameMode::Normal);
    EXPECT_TRUE(OutlawsRun::isWhole(*whole.currentSector));
    using Damage = std::function<void(Outlaws::Sector&)>;
    const std::pair<const char*, Damage> damages[]{
        {"no battle", [](auto& sector) { sector.map[1].mission.reset(); }},
        {"a ship", [](auto& sector) { sector.map[1].mission->enemies[0].prefabName = "enemy_of_old"; }},
        {"a map", [](auto& sector) { sector.map[1].mission->mapPaths.push_back("Maps/sunk"); }},
        {"a sky", [](auto& sector) { sector.skyboxName = "../Levels/Runs/tutorial"; }},
        {"a place", [](auto& sector) { sector.currentLocation = "9-9"; }}};
    for (auto& [what, damage] : damages) {
        // Each damage is done to a fresh copy, so exactly one thing is wrong at a time.
        Session run = whole;
        damage(*run.currentSector);
        EXPECT_FALSE(OutlawsRun::isWhole(*run.currentSector)) << what;
        PrefsService::updatePlayableOutlawsSession(run);
        world.scenes.change("OutlawsMapScene");
        this->run(1);
        EXPECT_TRUE(OutlawsRun::isWhole(*saved().currentSector)) << what;
        EXPECT_NE(saved().previousBoss, whole.previousBoss);
    }
}

TEST_F(OutlawsRunTest, WhatIsFoundInABattleComesOnceHoweverOftenItIsFought) {
    begin(OutlawsGameMode::Normal);
    const size_t owned = PrefsService::playableTurretsOwned().size();
    // The first round quits the battle and the second wins it. The flag counts as 0 or 1 in the
    // sum below, so the turret is owned only after the victory.
    for (bool isFoughtOut : {false, true}) {
        launchNext();
        world.scene()
            .instantiate("pickup_turret", {.position = flagship().transform().position()})
            .require<PickupController>()
            .rarity = ItemRarity::Rare;
        run(1);
        ASSERT_GT(mission().rewards.size(), 0u);
        if (isFoughtOut) endBattle(true);
        else state().quit();
        await("OutlawsMapScene");
        EXPECT_EQ(PrefsService::playableTurretsOwned().size(), owned + isFoughtOut);
    }
    // The damage is read before the restart, since the value must be kept in the saves and not be
    // drawn again.
    const float damage = PrefsService::playableTurretsOwned().back().shipMaxDamage;
    restart();
    EXPECT_FLOAT_EQ(PrefsService::playableTurretsOwned().back().shipMaxDamage, damage);
}

TEST_F(OutlawsRunTest, AVictoryCountsHoweverTheBattleIsLeft) {
    auto itsOwnButton = [&] {
        auto isPressed = [&] {
            world.interface->tap("skip");  // it is hidden as long as the mission tells something
            return world.interface->tap("escape");
        };
        ASSERT_TRUE(world.runUntil(isPressed, 60));
        tap("answer", 1);
    };
    auto thePauseMenu = [&] {
        tap("pause");
        tap("quit");
        tap("answer", 1);
    };
    auto theClosedWindow = [&] {
        tap("pause");
        closeWindow();
    };
    struct {
        const char* name;
        std::function<void()> leave;
        // A door that names no other way to win uses this one; the last door seals the victory
        // instead.
        void (*win)() = BattleEndService::enableEscapeAsVictory;
    } doors[]{{"its own button", itsOwnButton},
              {"the system", [&] { endInBackground(); }},
              {"the pause menu", thePauseMenu},
              {"the closed window", theClosedWindow},
              {"the pause menu, before the last word", thePauseMenu, BattleEndService::sealVictory}};
    begin(OutlawsGameMode::Normal);
    int fought = 0;
    for (auto& [door, leave, win] : doors) {
        SCOPED_TRACE(door);
        launchNext();
        win();
        Reward found(ResourceType::Money, 1000);
        found.ignoreMultipliers = true;
        // The mission's own rewards are thrown out and multipliers switched off, so the pay is
        // known: a reward of 1000 gives 1001.
        mission().rewards = {found};
        const double before = money();
        const std::string place = saved().currentSector->currentLocation;
        // Neither this call nor the one after leaving may pay anything extra. The money was noted
        // before the first, and it is compared once more when the second and a restart are over.
        world.pausing.raise();
        EXPECT_TRUE(state().gameDidStart()) << "he only looks at something else";
        flagship().setHitPoints(500);
        // Repairs still due are credited when he leaves, so 500 and 100 make the 600 expected
        // below.
        flagship().repairsDue = 100;
        leave();
        const double after = money();
        EXPECT_EQ(after, before + 1001);
        world.pausing.raise();
        restart();
        EXPECT_EQ(money(), after);
        EXPECT_EQ(std::tuple(saved().missions, saved().completeMissions), std::tuple(fought + 1, fought + 1));
        EXPECT_NE(saved().currentSector->currentLocation, place);
        EXPECT_NEAR(saved().currentShipHp, 600, 1);
        ++fought;
        world.scenes.change("OutlawsMapScene");
        run(1);
    }
}

TEST_F(OutlawsRunTest, WhoClosesTheGameWhileHisShipBurnsOutHasLostHer) {
    begin(OutlawsGameMode::Normal);
    launchNext();
    // An empty hull does not end the battle at once: after run(1) gameDidStart still holds, and
    // closing the game in between must count as a loss.
    flagship().setHitPoints(0);
    run(1);
    ASSERT_TRUE(state().gameDidStart());
    closeWindow();
    restart();
    EXPECT_LE(saved().currentShipHp, 0);
    EXPECT_EQ(saved().missions, 1);
}

TEST_F(OutlawsRunTest, ALossStandsHoweverTheBattleIsLeft) {
    begin(OutlawsGameMode::Normal);
    launchNext();
    flagship().setHitPoints(0);
    // The first round looks while the ship burns and then waits for WillEnd, where the second
    // looks again. The pause button is missing in both.
    for (bool isBurning : {true, false}) {
        run(0.5);
        EXPECT_EQ(state().gameDidStart(), isBurning);
        EXPECT_FALSE(world.interface->tap("pause")) << "its menu has a way out";
        if (isBurning) ASSERT_TRUE(reach(BattleState::WillEnd));
    }
    world.pausing.raise();  // he closes the game
    restart();
    EXPECT_LE(saved().currentShipHp, 0);
    EXPECT_EQ(saved().missions, 1);

    world.scenes.change("OutlawsMenuScene");
    run(4);
    tap("newRun");
    await("OutlawsMapScene");
    EXPECT_TRUE(the<OutlawsResultUIController>().running()) << "the old run pays before there is a new one";
    EXPECT_TRUE(saved().isEmpty());
}

TEST_F(OutlawsRunTest, AThreatFallsNoLowerThanNoneAndIsSeenToFall) {
    Session run = OutlawsRun::begin(OutlawsGameMode::Tutorial);
    PrefsService::updatePlayableOutlawsSession(run);
    // A tutorial sector is drawn with a threat of 2: the first battle brings it to 0, and the
    // second must not bring it to -2.
    for (int battle = 0; battle < 2; ++battle)
        BattleStatistics::trackOutlawsMissionEnded({.playerHp = 1, .threatAdjust = -2});
    EXPECT_EQ(saved().currentSector->threatLevel, 0);

    for (bool hasFallen : {false, true}) {
        if (hasFallen) SceneLoadingService::instance()->params.set(SceneParameters::didReduceThreat, true);
        world.scenes.change("OutlawsMapScene");
        this->run(1);
        EXPECT_EQ(the<OutlawsMapUIController>().screen.settle("Threat"), hasFallen) << "its stars blink";
    }
}

// A run that is killed.

/// The player's machine dies after so many frames.
class SuddenEnd : public Component {
public:
    int frames = 0;
    void onFrame(float) override {
        // It compares first and counts down afterwards: with frames at 100, 100 calls pass and the
        // 101st kills. SIGKILL cannot be caught, so no destructor runs and nothing is saved on the
        // way out.
        if (frames-- == 0) std::raise(SIGKILL);
    }
};
static const RegisterComponent<SuddenEnd> registered;

struct KilledRunTest : OutlawsRunTest {
    KilledRunTest() { std::filesystem::remove_all(folder); }
    ~KilledRunTest() override {
        useFolder({});
        std::filesystem::remove_all(folder);
    }
    /// One run after the other, until he is killed.
    void playUntil(int lastFrame, OutlawsGameMode mode) {
        useFolder(folder);
        restart();
        // The object lives outside the single scenes, so the countdown goes on through scene
        // changes.
        world.scenes.lasting().create("end").add<SuddenEnd>().frames = lastFrame;
        // Nothing but the kill ends this loop. A run found in the saves is continued, so the next
        // call carries on where the last process died.
        for (;;) {
            if (saved().isEmpty()) {
                begin(mode);
            } else {
                world.scenes.change("OutlawsMapScene");
                run(1);
            }
            while (!the<OutlawsResultUIController>().running()) fightNext(Random::chance(0.8f));
            tap("next");
            if (mode == OutlawsGameMode::OneShot) {
                tap("claim");
                tap("answer", 1);
            }
            tap("finish");
            await("OutlawsMenuScene");
        }
    }
    /// What is left of the saves is read then.
    void killIn(const std::function<void()>& play) {
        useFolder({});  // so that no thread is left when the next game begins
        // The death test plays in a child process. Its memory is lost, so only the files in the
        // folder reach the parent, which loads them with the restart below.
        EXPECT_EXIT(play(), testing::KilledBySignal(SIGKILL), "");
        useFolder(folder);
        restart();
    }
    /// Gives the frame.
    int killed(int seed, OutlawsGameMode mode) {
        // The frame is drawn after seeding, so the same seed gives the same frame. It lies between
        // 100 and 3000, and the kill can hit a menu, the map or a battle.
        Random::seed(uint64_t(seed));
        const int lastFrame = Random::whole(100, 3000);
        killIn([=, this] { playUntil(lastFrame, mode); });
        return lastFrame;
    }
    /// Right after that.
    void killAfter(const std::function<void()>& play) {
        killIn([&] {
            useFolder(folder);
            restart();
            play();
            // Waits until the files are written, so this checks what has been saved at a chosen
            // point; killed, in contrast, may strike in the middle of writing.
            IOService::files().finish();
            std::raise(SIGKILL);
        });
    }
    void goOn() {
        world.scenes.change("OutlawsMenuScene");
        run(4);
        tap("continue");
        await("OutlawsMapScene");
    }
    // Hides the money of the base fixture: this is the player's own purse, also during a one-shot
    // run, whose purse is read by purseOfRun.
    static double money() { return PrefsService::playerProfile().currencies.at(ResourceType::Money); }
    static double purseOfRun() { return PrefsService::playerProfile().oneShotCurrencies.at(ResourceType::Money); }
    /// What the money should be that the saves tell of: of all battles, and of all runs that are over.
    static double earned() {
        // Battles pay at once, but sectors, kills and victories only when the run is over, so
        // those of the run under way are taken off. With 3 sectors in the lifetime and 1 in this
        // run, 2 are paid: 20000. The rates are those of Normal.
        const OutlawsStats::Lifetime& all = PrefsService::playerProfile().outlaws.lifetime;
        return all.earnings + 10000 * (all.sectors - saved().totalSectors) + 200 * (all.shipKills - saved().shipKills) +
               3500 * (all.completeMissions - saved().completeMissions);
    }

    // Worked out once in the parent, so the child uses the same folder although it has another
    // process number; test processes side by side get different ones.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("killed_run_" + std::to_string(getpid()));
};

TEST_F(KilledRunTest, LosesNothingAndIsPaidOnceWheneverItIsKilled) {
    const double atFirst = money();
    int battles = 0;
    // The folder is kept between rounds, so each one starts from the saves of the one killed
    // before it, and the sums run over all six.
    for (int time = 0; time < 6; ++time) {
        const int lastFrame = killed(time, OutlawsGameMode::Normal);
        EXPECT_EQ(money(), atFirst + earned()) << "killed in frame " << lastFrame;
        EXPECT_GE(PrefsService::playerProfile().outlaws.lifetime.missions, battles);
        battles = PrefsService::playerProfile().outlaws.lifetime.missions;
    }
    EXPECT_GT(battles, 3);
}

TEST_F(KilledRunTest, KeepsThePurseOfAOneShotRunApart) {
    double before = money();
    const double atStart = purseOfRun();
    int runsUnderWay = 0;
    for (int time = 0; time < 4; ++time) {
        const int lastFrame = killed(time, OutlawsGameMode::OneShot);
        EXPECT_GE(money(), before);
        before = money();
        // After a finished run there is no purse to compare; the counter makes sure that at least
        // one round gets past this line.
        if (saved().isEmpty()) continue;
        ++runsUnderWay;
        EXPECT_EQ(purseOfRun(), atStart + saved().totalMoney) << "killed in frame " << lastFrame;
    }
    EXPECT_GT(runsUnderWay, 0);
}

TEST_F(KilledRunTest, GoesOnFromWhereverItWasKilled) {
    // Each child starts from the files of the one before, so the steps build on each other and
    // their order matters.
    killAfter([this] { begin(OutlawsGameMode::OneShot); });
    const std::string atFirst = PrefsData::serialize(saved());
    ASSERT_FALSE(saved().isEmpty()) << "on the map";
    const double purse = purseOfRun(), own = money();

    killAfter([this] {
        goOn();
        launchNext();
    });
    EXPECT_EQ(PrefsData::serialize(saved()), atFirst) << "a battle that was not fought out has not been fought";

    killAfter([this] {
        goOn();
        launchNext();
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
    });
    EXPECT_EQ(saved().completeMissions, 1) << "on the results of a battle";
    EXPECT_EQ(purseOfRun(), purse + saved().totalMoney);

    const std::string afterVictory = PrefsData::serialize(saved());
    // At WillEnd the loss is not yet saved, and the session equals the one after the victory. The
    // battle is then launched again, and at DidEnd it is lost for good.
    for (BattleState last : {BattleState::WillEnd, BattleState::DidEnd}) {
        killAfter([&] {
            goOn();
            launchNext();
            flagship().setHitPoints(0);
            ASSERT_TRUE(reach(last));
        });
        if (last == BattleState::WillEnd)
            EXPECT_EQ(PrefsData::serialize(saved()), afterVictory) << "the loss comes together with the pay";
    }
    EXPECT_LE(saved().currentShipHp, 0);

    killAfter([this] { goOn(); });
    EXPECT_FALSE(saved().isEmpty()) << "on the results of the run";

    killAfter([this] {
        goOn();
        // Loot is chosen and moved, but nothing is claimed: until then the run stays in the saves
        // and his own money is untouched.
        for (const char* button : {"next", "loot", "move"}) tap(button);
    });
    EXPECT_FALSE(saved().isEmpty()) << "before he has chosen what he keeps";
    EXPECT_EQ(money(), own);

    killAfter([this] {
        goOn();
        for (const char* button : {"next", "claim"}) tap(button);
        tap("answer", 1);
    });
    EXPECT_TRUE(saved().isEmpty()) << "after he has chosen";
    EXPECT_GT(money(), own);
}
