/*
 * Plays the hangar scene through its widgets and compares what the screens' models, the ship on
 * the stand and the saves say afterwards. A test usually prepares the saves and the scene
 * parameters, enters the hangar, taps widgets by name and number, and looks at the result, often
 * after going on into a battle or a menu. Parameters and saves have to be set before the scene
 * that reads them is loaded. What is tried out on the stand and what is fitted to the saved ship
 * are two different things, and many tests are about the line between them.
 */
#include "battle/battle_launch.h"
#include "engine/drawing/lettering.h"
#include "engine/drawing/model_renderer.h"
#include "engine/interface/hands.h"
#include "engine/interface/interface.h"
#include "engine/interface/values.h"
#include "engine/interface/widgets/label.h"
#include "foundation/interface_texts.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/projectile.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/progress/fleet_ranks.h"
#include "hangar/screens/currency_view_controller.h"
#include "hangar/screens/hangar_loadout_ui_controller.h"
#include "hangar/screens/hangar_picker_ui_controller.h"
#include "hangar/screens/hangar_shop_view_controller.h"
#include "hangar/screens/hangar_tab_ui_controller.h"
#include "hangar/screens/hangar_upgrade_ui_controller.h"
#include "hangar/stage/hangar_camera_controller.h"
#include "hangar/stage/hangar_environment_controller.h"
#include "hangar/stage/ship_stand.h"
#include "tests/missions/whole_game_fixture.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

/// The hangar, by the buttons that a player has.
struct HangarSceneTest : WholeGameTest {
    HangarSceneTest() {
        world.interface = std::make_unique<ui::Interface>(world);
        InterfaceTexts::provide(*world.interface);
    }
    void enter() {
        SceneLoadingService::instance()->loadScene(Constants::Scene::HangarScene);
        waitFor("HangarScene");
    }
    void waitFor(const std::string& scene) {
        // The name alone is not enough, as the loading may still be going on. A failure here
        // leaves only this function, and the test itself goes on.
        ASSERT_TRUE(world.runUntil(
            [&] { return world.scene().name == scene && !SceneLoadingService::instance()->isLoadingScene(); }, 20))
            << scene;
        run(1);
    }
    // Tells whether the tap was taken, which is how tests find out that a button is missing or
    // disabled. The game runs on for half a second either way; tests that need closer timing call
    // the interface directly.
    bool tap(const std::string& widget, int number = 0) {
        bool isDone = world.interface->tap(widget, number);
        run(0.5);
        return isDone;
    }
    /// All in turn; the last letter may say which of several.
    void tapAll(const std::vector<std::string>& widgets) {
        // Each tap goes to number 0 of its name; for another one, tests call tap with a number.
        for (const std::string& widget : widgets) EXPECT_TRUE(tap(widget)) << widget;
    }
    HangarController& hangar() { return the<HangarController>(); }
    // A reference into the open hangar's session, so a test that wants to compare before and after
    // has to take a copy.
    const Ship& ship() { return hangar().session.ship(); }
    static SceneParameters& params() { return SceneLoadingService::instance()->params; }
    /// On their mounts, in front of the player.
    std::vector<std::string> gunsOf(ShipController& unit) {
        // A gun reads like "player_turret_flak 1", its kind and its level. Empty mounts have no
        // entry, so an index is a slot's number only as long as the slots before it are filled.
        std::vector<std::string> guns;
        for (TurretController* gun : unit.require<ShipTurretsManager>().currentTurretControllers())
            guns.push_back(gun->turret.prefabName + " " + std::to_string(gun->turret.display.level));
        return guns;
    }
};

TEST_F(HangarSceneTest, TellsAPlayerOnceWhatItIsFor) {
    struct {
        // The first visit comes before any fight and tells nothing, the second tells, and the
        // third finds it already told.
        bool hasFought, isTold;
    } visits[]{{false, false}, {true, true}, {true, false}};
    for (auto [hasFought, isTold] : visits) {
        PrefsService::setDidStartE0M0(hasFought);
        enter();
        EXPECT_EQ(tap("answer"), isTold);
        SceneLoadingService::instance()->loadScene(Constants::Scene::MenuScene);
        waitFor("MenuScene");
    }
}

TEST_F(HangarSceneTest, ANewPlayerMakesHisShipBetterAndFightsWithExactlyThat) {
    PrefsService::updateCurrency(ResourceType::Money, 100'000);
    GameSession::instance()->missionOverride = harmless({});
    params().set(SceneParameters::canLaunch, true);
    enter();
    tapAll({"presentFleetRanks", "claimAll", "continue", "close"});

    // The two increases are only planned until they are applied and answer 1 confirms them; then
    // the ship is at level 3.
    tapAll({"openUpgrades", "increase", "increase", "apply"});
    tap("answer", 1);
    EXPECT_EQ(ship().display.level, 3);

    tapAll({"selectTab"});
    world.interface->tap("selectTab", 1);
    run(0.5);
    ASSERT_EQ(hangar().tab(), HangarTab::Turrets);
    double before = money();
    // Slot 4 is the free mount. The gun bought for it costs 360 and goes to storage, not onto the
    // ship.
    world.interface->tap("slot", 4);
    run(0.5);
    tapAll({"openShop", "goods", "buy"});
    tap("answer", 1);
    EXPECT_EQ(money(), before - 360);
    tapAll({"back"});
    // Slot 3 is emptied first. Of the four guns three are left, and the stored one makes four
    // again on the stand before it is fitted.
    world.interface->tap("slot", 3);
    run(0.5);
    tapAll({"unequip"});
    world.interface->tap("slot", 4);
    run(0.5);
    EXPECT_EQ(gunsOf(*hangar().stand().unit()).size(), 3u);
    tapAll({"stored"});
    EXPECT_EQ(gunsOf(*hangar().stand().unit()).size(), 4u) << "it is tried out";
    tapAll({"equip"});
    the<HangarLoadoutUIController>().model.page = CardPage::Upgrade;
    // Five entries stand against the four guns just counted, so the size of the loadout does not
    // tell how many guns are mounted.
    EXPECT_EQ(ship().turretLoadout.size(), 5u);

    tapAll({"back", "openAmmo", "more", "more", "back", "launch"});
    // Ship and guns are copied while the hangar is still there, because the battle takes its place
    // and hangar() would have nothing to find.
    Ship saved = ship();
    std::vector<std::string> guns = gunsOf(*hangar().stand().unit());
    waitFor("BattleScene");
    EXPECT_TRUE(equal(flagship().ship, saved));
    EXPECT_EQ(gunsOf(flagship()), guns);
    EXPECT_EQ(saved.ammoLoadout.at("player_missile_standard").ammoCount, 26);
    // Leave to launch is used up by the launch and does not reach the next visit.
    EXPECT_FALSE(params().has(SceneParameters::canLaunch));
}

TEST_F(HangarSceneTest, LeadsBackToWhereThePlayerCameFrom) {
    params().set(SceneParameters::isInstantAction, true);
    params().set(SceneParameters::previousScene, int(Constants::Scene::MenuScene));
    enter();
    EXPECT_FALSE(tap("launch")) << "nothing waits for him";
    tapAll({"openModules", "back"});
    EXPECT_EQ(hangar().tab(), std::nullopt);
    int left = 0;
    // With a handler set, leaving only calls it and the scene stays. Without one, the next tap on
    // back loads the scene named by previousScene.
    hangar().onExitHangar = [&] { ++left; };
    tap("back");
    EXPECT_EQ(left, 1);
    EXPECT_EQ(world.scene().name, "HangarScene") << "a freeport closes it itself";
    hangar().onExitHangar = {};
    tap("back");
    waitFor("MenuScene");
    EXPECT_FALSE(params().has(SceneParameters::isInstantAction));
}

TEST_F(HangarSceneTest, EscapeClosesWhatIsOpenBeforeItLeaves) {
    enter();
    int left = 0;
    hangar().onExitHangar = [&] { ++left; };
    auto escape = [&] {
        for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp})
            world.interface->handle({.kind = kind, .key = "escape"});
        run(0.1);
    };
    const HangarPickerModel& picker = the<HangarPickerUIController>().model;
    // One press closes the open menu and must not leave the hangar as well, so the count stays at
    // 0 until a press finds nothing open.
    for (const char* menu : {"details", "reset"}) {
        tapAll({menu});
        EXPECT_TRUE(picker.isDetailsMode || picker.isResetExpanded);
        escape();
        EXPECT_FALSE(picker.isDetailsMode || picker.isResetExpanded);
        EXPECT_EQ(left, 0);
    }
    escape();
    EXPECT_EQ(left, 1);

    // The reset menu is still open when the ammo tab is chosen. The single escape has to reach the
    // tab instead of being spent on that menu.
    tapAll({"reset", "openAmmo"});
    escape();
    EXPECT_EQ(hangar().tab(), std::nullopt) << "a menu that is gone keeps no key";
}

TEST_F(HangarSceneTest, WhatThePlayerWritesStandsOnTheHullAtOnceAndStillInBattle) {
    enter();
    auto nameOn = [](ShipController& unit) { return unit.object().getInChildren<Lettering>()->text; };
    // The Orca comes last on purpose: it is the ship that is renamed below and then flies into
    // battle.
    for (const std::string& id :
         {"player_talon", "player_tiamat", "player_proteus", "player_ironclad", "player_orca"}) {
        tapAll({id});
        EXPECT_EQ(nameOn(*hangar().stand().unit()), ship().display.names.current()) << id;
    }
    tapAll({"shipName"});
    world.interface->handle({.kind = InputEvent::Text, .text = "Gull"});
    run(0.1);
    EXPECT_EQ(nameOn(*hangar().stand().unit()), "Gull");
    // Named with its class, since this fixture's own enter() hides the one that takes a mission.
    GameTest::enter(harmless({}), "BattleScene", 30);
    EXPECT_EQ(nameOn(*ShipInstanceManager::flagship()), "Gull");
}

TEST_F(HangarSceneTest, ALockedShipCanOnlyBeLookedAt) {
    params().set(SceneParameters::canLaunch, true);
    enter();
    tapAll({"player_talon"});
    EXPECT_EQ(hangar().stand().unit()->ship.prefabName, "player_talon");
    // Looking at a locked ship changes the stand but not the saved choice.
    EXPECT_EQ(PrefsService::currentPlayerShip().prefabName, "player_orca");
    for (const char* way : {"launch", "openAmmo", "resetAll"}) EXPECT_FALSE(tap(way)) << way;
    auto& picker = the<HangarPickerUIController>().model;
    // The text and the number are kept apart in the model; here they join to rank 8.
    EXPECT_EQ(picker.lock + picker.lockRank, "title_fleet_rank_unlock_at8");
    // Three steps from the Talon have to work. The fourth is tapped without a check of its own,
    // and the ship shown must still be the last in the list.
    tapAll({"nextShip", "nextShip", "nextShip"});
    tap("nextShip");
    EXPECT_EQ(hangar().stand().unit()->ship.prefabName, picker.ships.back().id) << "there is no next one";

    tapAll({"player_talon"});
    // This is still the Orca, although the Talon is on the stand. Seven levels written to its save
    // are enough to claim the rank that the lock named.
    Ship upgraded = PrefsService::currentPlayerShip();
    upgraded.statUpgradeLevels[ShipStat::MaxHp] = 7;
    PrefsService::updateInPlayableShips({upgraded});
    tapAll({"presentFleetRanks", "claimAll", "continue", "close"});
    EXPECT_TRUE(picker.canLaunch);
    // No further tap on the Talon is needed: the ship looked at becomes the chosen one as soon as
    // its lock is gone.
    EXPECT_EQ(PrefsService::currentPlayerShip().prefabName, "player_talon") << "it is the one that sets out";

    hangar().setAvailableShips({"player_orca"});
    run(0.1);
    EXPECT_EQ(picker.ships.size(), 1u);
    EXPECT_FALSE(tap("player_talon"));
}

TEST_F(HangarSceneTest, WhatARankUnlocksCanBeFittedAtOnce) {
    PrefsService::addToOwnedTurrets(newlyOwned(*Turret::named("player_turret_gatling_2")));
    Ship upgraded = PrefsService::currentPlayerShip();
    upgraded.statUpgradeLevels[ShipStat::MaxHp] = 1;
    PrefsService::updateInPlayableShips({upgraded});
    enter();
    tapAll({"openTurrets", "slot"});
    auto& screen = the<HangarLoadoutUIController>().model;
    // The gun is owned but its rank is not reached, so it is counted as locked and left out of
    // storage. Claiming the rank turns 1 locked and 1 stored into 0 and 2.
    EXPECT_EQ(screen.locked, 1);
    EXPECT_EQ(screen.storage.size(), 1u);
    tapAll({"presentFleetRanks", "claimAll", "continue", "close"});
    EXPECT_EQ(screen.locked, 0);
    EXPECT_EQ(screen.storage.size(), 2u);
}

TEST_F(HangarSceneTest, WhoOverclocksIsToldWhatTheNextLevelCosts) {
    PrefsService::updateCurrency(ResourceType::Money, 200'000);
    Ship upgraded = PrefsService::currentPlayerShip();
    upgraded.statUpgradeLevels[ShipStat::MaxHp] = 6;
    PrefsService::updateInPlayableShips({upgraded});
    enter();
    tapAll({"openUpgrades", "overclock"});
    // Copied before the answer closes the question. The last value in the text is the price, which
    // is compared below with what the first increase after overclocking really costs.
    const std::string told = dynamic_cast<ui::Label&>(*world.interface->find("Text")).values.back();
    tap("answer", 1);
    run(3);
    tapAll({"increase"});
    EXPECT_EQ(told, ui::formatted(double(the<HangarUpgradeUIController>().model.credits), "0,"));
}

TEST_F(HangarSceneTest, ACarelessHandLosesNothing) {
    PrefsService::updateCurrency(ResourceType::Money, 200'000);
    enter();
    const size_t guns = ship().turretLoadout.size();
    // Answer 0 cancels and answer 1 confirms, so a second tap on the same spot by habit does no
    // harm.
    tapAll({"reset", "resetAll", "answer"});
    EXPECT_EQ(ship().turretLoadout.size(), guns) << "the first answer is to cancel";
    tapAll({"reset", "resetAll"});
    tap("answer", 1);
    EXPECT_EQ(ship().turretLoadout.size(), 0u);

    const HangarBarModel& bar = the<HangarTabUIController>().model;
    tapAll({"openUpgrades", "increase", "back"});
    EXPECT_EQ(bar.alert, "msg_pending_upgrades_reset");
    // Gives the first alert time to go, so that the empty text below speaks for the second visit.
    run(3);
    tapAll({"openUpgrades", "back"});
    EXPECT_EQ(bar.alert, "") << "there was nothing to undo";

    tapAll({"openAmmo", "slot"});
    the<HangarLoadoutUIController>().model.page = CardPage::Upgrade;
    tapAll({"more"});
    // Read anew from the saves at each call, so that it counts upgrades that were really made and
    // not what the screen shows.
    auto level = [] { return PrefsService::playableProjectiles().front().display.level; };
    const int before = level();
    // Taps 0.2 apart instead of tap's 0.5, close enough to count as a double click. Only the first
    // of them may buy a level.
    for (int click = 0; click < 2; ++click) {
        world.interface->tap("upgrade");
        run(0.2);
    }
    EXPECT_EQ(level(), before + 1) << "a double click is one";
    tapAll({"upgrade"});
    EXPECT_EQ(level(), before + 2);

    auto press = [&](const char* key) {
        for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) world.interface->handle({.kind = kind, .key = key});
        run(0.25);
    };
    auto isMarked = [&] {
        const ui::Widget* marked = world.interface->hands().marked();
        return marked && marked->tap == "upgrade";
    };
    // Tab is pressed until the upgrade button is marked, at most 50 times, so that a missing
    // button fails the test instead of hanging it.
    for (int step = 0; step < 50 && !isMarked(); ++step) press("tab");
    // Three presses a quarter of a second apart count one each: 2 levels from the taps and 3 from
    // here make 5. If an upgrade moved the focus, the later presses would go elsewhere.
    for (int click = 0; click < 3; ++click) press("enter");
    EXPECT_EQ(level(), before + 5) << "the focus stays where it is";
}

TEST_F(HangarSceneTest, WhoPressesTheKeyTwiceStillHasWhatHeHasFitted) {
    PrefsService::addToOwnedAbilities(newlyOwned(PrefsService::playableAbilities().front()));
    enter();
    const HangarLoadoutModel& screen = the<HangarLoadoutUIController>().model;
    // The first pair is written with its type, from which the bare braces after it take theirs.
    // Modules use slot 2, as slot 0 holds a built-in one that cannot be taken off.
    for (auto [tab, slot] : {std::pair{"openTurrets", 0}, {"openAmmo", 0}, {"openModules", 2}}) {
        tapAll({tab});
        tap("slot", slot);
        tap("unequip");  // unless it is empty
        tapAll({"stored"});
        // The key both fits and takes off. The first press fits, a second one 0.3 later is taken
        // for a slip and changes nothing, and a third takes the item off.
        for (auto [pause, isFitted] : {std::pair{0., true}, {0.3, true}, {0.3, false}}) {
            run(pause);
            press("e");
            EXPECT_EQ(screen.canUnequip, isFitted) << tab << " " << pause;
        }
        tapAll({"back"});
    }
}

TEST_F(HangarSceneTest, WhatIsSoldIsNoLongerLookedAt) {
    PrefsService::addToOwnedTurrets(newlyOwned(*Turret::named("player_turret_flak")));
    enter();
    tapAll({"openTurrets", "slot"});
    // Number 1 in the list is the flak; it is only tried out, not fitted.
    world.interface->tap("stored", 1);
    run(0.5);
    auto& screen = the<HangarLoadoutUIController>().model;
    EXPECT_EQ(screen.card->item.kind, "player_turret_flak");
    // A change in the session makes the screens look again, which must not put the fitted gun back
    // while another is being tried.
    hangar().session.changed.raise();
    EXPECT_EQ(gunsOf(*hangar().stand().unit()).front(), "player_turret_flak 1") << "whatever changes meanwhile";
    // The gun on trial is sold from under the player, so card and stand have to fall back to the
    // fitted one, which cannot be equipped again.
    tapAll({"openShop", "owned", "sell"});
    tap("answer", 1);
    tapAll({"back"});
    EXPECT_EQ(screen.card->item.kind, "player_turret_gatling") << "but at what is fitted";
    EXPECT_FALSE(screen.canEquip);
    EXPECT_EQ(gunsOf(*hangar().stand().unit()).front(), "player_turret_gatling 1");
}

TEST_F(HangarSceneTest, AFreeportOpensItOverItsBattleWhichGoesOnWhereItWas) {
    GameTest::enter(harmless({}), "BattleScene", 30);
    Handle<Scene> battle = world.scene();
    Scope mission;
    SceneLoadingService& loader = *SceneLoadingService::instance();
    // This is called for any scene that gets loaded, so one without a hangar is passed over. The
    // list of ships waits until the hangar's screens are ready.
    loader.onSceneLoadedCallback.subscribe(mission, [&](Scene& scene) {
        HangarController* over = scene.first<HangarController>(Which::All);
        if (!over) return;
        over->onUIReady.subscribe(mission, [over] { over->setAvailableShips({"player_orca"}); });
        // Leaving takes only the hangar away, so that the battle beneath it wakes up instead of
        // being loaded anew.
        over->onExitHangar = [&] { loader.unloadScene(Constants::Scene::HangarScene); };
    });
    double before = world.clock.gameSeconds;
    Vector3 place = flagship().transform().position();
    params().set(SceneParameters::hangarRoom, HangarEnvironment::Simple);
    loader.loadScene(Constants::Scene::HangarScene, LoadSceneMode::Over);
    waitFor("HangarScene");
    EXPECT_TRUE(battle->asleep());
    EXPECT_EQ(the<HangarPickerUIController>().model.ships.size(), 1u);
    EXPECT_FALSE(tap("launch")) << "the battle waits for him";
    tapAll({"openTurrets", "slot", "unequip", "back", "back"});
    waitFor("BattleScene");
    // The very same scene and not a fresh copy, with the flagship where it stood.
    EXPECT_EQ(&world.scene(), battle.get());
    EXPECT_FALSE(battle->asleep());
    EXPECT_EQ(flagship().transform().position(), place);
    // The gun was taken off in the saves, but the ship in the battle was built before that. Only
    // setup and spawnTurrets bring it down from 4 guns to 3.
    EXPECT_EQ(gunsOf(flagship()).size(), 4u) << "until its mission fits it out anew";
    flagship().setup(PrefsService::currentPlayerShip());
    flagship().require<ShipTurretsManager>().spawnTurrets();
    EXPECT_EQ(gunsOf(flagship()).size(), 3u);
    EXPECT_GT(world.clock.gameSeconds, before);
}

TEST_F(HangarSceneTest, ANewRunSetsOutFromHereOrIsForgotten) {
    auto choose = [&] {
        params().set(SceneParameters::isNewRun, true);
        params().set(SceneParameters::runMode, OutlawsGameMode::Normal);
        params().set(SceneParameters::canLaunch, true);
        params().set(SceneParameters::previousScene, int(Constants::Scene::OutlawsMenuScene));
        enter();
        tapAll({"launch"});
    };
    choose();
    // Answer 0 refuses the new run, and leaving then has to drop the choice, or a later visit
    // would still find it. That is why choose() sets the parameters again.
    tapAll({"answer", "back"});
    waitFor("OutlawsMenuScene");
    for (const char* choice : {SceneParameters::isNewRun, SceneParameters::runMode})
        EXPECT_FALSE(params().has(choice)) << choice;
    choose();
    tap("answer", 1);
    waitFor("OutlawsMapScene");
}

TEST_F(HangarSceneTest, BetweenTwoBattlesOfAOneShotRunAllStaysInThatRun) {
    PrefsService::initOneShotData();
    PrefsService::updatePlayableOutlawsSession({.gameMode = OutlawsGameMode::OneShot});
    // Purse and guns are read before the launch, while the lasting saves are still in use. Once
    // the run is cleared at the end, both have to be as they were.
    const double purse = money();
    const std::vector<Turret> guns = PrefsService::playableTurretsOwned();
    Mission mission = harmless({});
    mission.outlawsMission = Outlaws::MissionType::Elimination;
    BattleLaunch{.mission = mission, .from = Constants::Scene::OutlawsMapScene, .stopsInHangar = true}.start();
    waitFor("HangarScene");
    EXPECT_TRUE(PrefsService::isOneShotContext());
    EXPECT_FALSE(tap("presentFleetRanks")) << "ranks are for the ships that last";
    EXPECT_STREQ(FleetRanks::lockText(1), "title_fleet_rank_unlock_at") << "so he cannot claim one here";
    // The run has a purse of its own with 3000; the gun bought below leaves 2640 in it.
    EXPECT_EQ(money(), 3000);
    tapAll({"openTurrets", "slot", "openShop", "goods", "buy"});
    tap("answer", 1);
    EXPECT_EQ(money(), 3000 - 360);
    // The bought gun stays in storage and slot 0 is emptied, so 3 of the 4 guns go into battle.
    tapAll({"back", "unequip", "back", "launch"});
    waitFor("BattleScene");
    EXPECT_EQ(gunsOf(flagship()).size(), 3u);

    PrefsService::updatePlayableOutlawsSession({});
    EXPECT_EQ(money(), purse);
    EXPECT_EQ(PrefsService::playableTurretsOwned().size(), guns.size());
    // That gun was taken off within the run only; in the lasting saves it is still on the Orca.
    EXPECT_EQ(PrefsService::playableTurretsOwned()[0].shipPrefabName, "player_orca");
}

TEST_F(HangarSceneTest, MissilesAreCountedBeforeTheyAreLoaded) {
    Projectile heavy = *Projectile::named("player_missile_heavy");
    heavy.isPurchased = true;
    PrefsService::updateInPlayableProjectiles({heavy});
    enter();
    tapAll({"openAmmo"});
    tap("slot", 2);
    auto& model = the<HangarLoadoutUIController>().model;
    // The place in the list is looked up by kind. Were the kind missing, this would be one past
    // the end and the tap below would fail.
    const int stored =
        int(std::ranges::find(model.storage, heavy.prefabName, &HangarItem::kind) - model.storage.begin());
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(tap("stored", stored));
    Ship before = ship();
    ASSERT_EQ(model.slots[2].kind, "player_missile_heavy");
    // The results are not checked, because the third tap is meant to be refused: the count stops
    // at 2.
    for (int i = 0; i < 3; ++i) tap("more", 2);
    EXPECT_EQ(model.slots[2].count, 2) << "there is no room for a third";
    tap("slot", 2);
    // Touching the stored item that is already on trial must not start its count afresh. The saved
    // ship is still unchanged, and only equip writes the 2 missiles to it.
    EXPECT_TRUE(tap("stored", stored));
    EXPECT_EQ(model.slots[2].count, 2) << "he has only touched again what he looks at";
    EXPECT_TRUE(equal(ship(), before));
    tapAll({"equip"});
    EXPECT_EQ(ship().ammoLoadout.at("player_missile_heavy").ammoCount, 2);
}

TEST_F(HangarSceneTest, TheShopShowsWhatFitsAndHidesNothing) {
    enter();
    tapAll({"openModules", "slot"});
    // Slot 0 holds a built-in module, so it can be neither emptied nor shopped for.
    for (const char* way : {"unequip", "openShop"}) EXPECT_FALSE(tap(way)) << way << ": it is built in";
    tap("slot", 3);
    tapAll({"openShop"});
    auto& shop = the<HangarShopViewController>().model;
    // The shop takes its filter from the slot it was opened for.
    EXPECT_EQ(shop.filter, ModuleFilter::Passive);
    for (const HangarItem& item : shop.goods) EXPECT_EQ(item.colour, "Passive");

    for (const char* kind : {"player_turret_flak", "player_turret_gatling"})
        PrefsService::addToOwnedTurrets(newlyOwned(*Turret::named(kind)));
    tapAll({"back", "back", "openTurrets", "slot"});
    auto& loadout = the<HangarLoadoutUIController>();
    // The model is changed directly, past the widget, so the screen has to be told by hand. The
    // count of 2 must then survive the way to the shop and back.
    loadout.model.order.wantedKind = 1;
    loadout.screen.send("changed", *loadout.screen.root);
    run(0.1);
    EXPECT_EQ(loadout.model.storage.size(), 2u);
    tapAll({"openShop"});
    EXPECT_EQ(shop.storage.size(), 2u);
    tapAll({"back"});
    EXPECT_EQ(loadout.model.storage.size(), 2u);
}

TEST_F(HangarSceneTest, TheShopSaysWhatTheShipHasNoRoomFor) {
    PrefsService::updateCurrency(ResourceType::Money, 100'000);
    enter();
    tapAll({"openTurrets", "slot"});
    tap("slot", 4);  // the free mount, with 1 of 15 left
    tapAll({"openShop", "goods"});
    const HangarShopModel& shop = the<HangarShopViewController>().model;
    // Of 15 there are 14 taken, and the goods chosen need more than the 1 that is left. The shop
    // warns but still sells.
    EXPECT_EQ(shop.taken, 14);
    EXPECT_EQ(shop.crowded, "hangar_msg_max_turret_capacity");
    EXPECT_TRUE(tap("buy")) << "he may want it for another mount";
    world.interface->tap("answer", 0);
    run(0.5);
    tapAll({"back"});
    // Taking the gun off slot 2 first frees its share, so the same goods no longer crowd the ship.
    tap("slot", 2);
    tapAll({"unequip", "openShop", "goods"});
    EXPECT_EQ(shop.crowded, "");
}

TEST_F(HangarSceneTest, AModuleForLaterIsBoughtAndWhatFitsNowStaysInSight) {
    PrefsService::updateCurrency(ResourceType::Money, 100'000);
    PrefsService::saveUnlocks({{"ability_emp_blast", UnlockableType::Ability}});
    enter();
    hangar().modules.buy("ability_power");
    tapAll({"openModules"});
    tap("slot", 3);
    tapAll({"openShop"});
    // Leaves the filter that the slot had set, so that the shop lists a module which does not fit
    // this slot now.
    tap("selectFilter", 1);
    auto& goods = the<HangarShopViewController>().model.goods;
    tap("goods", int(std::ranges::find(goods, "ability_emp_blast", &HangarItem::key) - goods.begin()));
    tapAll({"buy"});
    tap("answer", 1);
    tapAll({"back"});
    EXPECT_EQ(PrefsService::playableAbilitiesOwned().back().prefabName, "ability_emp_blast") << "the ship is too young";
    auto& storage = the<HangarLoadoutUIController>().model.storage;
    // The filter chosen in the shop must not follow the player back: only the module that fits now
    // is listed, though both are owned.
    ASSERT_EQ(storage.size(), 1u) << "whatever the shop has shown";
    EXPECT_EQ(storage[0].kind, "ability_power");
}

TEST_F(HangarSceneTest, EachGunIsInSightAtOnce) {
    enter();
    tapAll({"openTurrets", "slot"});
    for (int slot = 0; slot < 5; ++slot) {
        Vector2 gun = pixelOf(hangar().stand().unit()->turretSpawns().at(size_t(slot))->transform.position());
        EXPECT_LT(distance(gun, {640, 230}), 60) << slot;
        // Tapped directly and followed by three frames, since tap() would give the camera half a
        // second to get there.
        world.interface->tap("nextSlot");
        world.runFrames(3);
    }
}

TEST_F(HangarSceneTest, TheGunWhoseReachIsShownIsMarked) {
    enter();
    tapAll({"openTurrets"});
    auto& marks = the<HangarLoadoutUIController>().model.marks;
    // One mark for each of the five mounts while none is chosen.
    EXPECT_EQ(marks.size(), 5u);
    tap("slot", 2);
    EXPECT_TRUE(marks.empty()) << "the player stands before it";
    tapAll({"killboxes"});
    ASSERT_EQ(marks.size(), 1u);
    // Marks count from 1 and slots from 0, so slot 2 carries mark 3 and the next one mark 4.
    EXPECT_EQ(marks[0].slot, 3);
    tapAll({"nextSlot"});
    ASSERT_EQ(marks.size(), 1u);
    EXPECT_EQ(marks[0].slot, 4);
    tapAll({"close"});
    EXPECT_TRUE(marks.empty()) << "all arcs at once are enough";
}

TEST_F(HangarSceneTest, TheShipStaysInSightWhileThePlayerWalksAroundIt) {
    enter();
    auto place = [&] { return pixelOf(hangar().stand().unit()->transform().position()); };
    const Vector2 before = place(), pixel{640, 470};
    pointAt(pixel);
    send({.kind = InputEvent::KeyDown, .key = "left button", .pixel = pixel});
    Vector3 eye = world.cameras.main().transform.position();
    // Twelve steps drag the pointer 360 pixels aside and 96 up in all. The ship may stray 40
    // pixels at most from its place, while the camera itself has to move.
    for (int step = 1; step <= 12; ++step) {
        pointAt(pixel + Vector2(30, -8) * float(step));
        EXPECT_LT(distance(place(), before), 40) << step;
    }
    send({.kind = InputEvent::KeyUp, .key = "left button"});
    EXPECT_GT(distance(world.cameras.main().transform.position(), eye), 20);

    pointAt({100, 300});
    const float zoom = hangar().cameras().zoom();
    // The pointer is over a panel, so the wheel must not reach the camera.
    send({.kind = InputEvent::Wheel, .way = {0, 2}});
    EXPECT_EQ(hangar().cameras().zoom(), zoom) << "a panel lies there";
    pointAt({640, 470});
    // Far more notches than are needed, to show that the zoom stops at exactly 1.
    for (int notch = 0; notch < 30; ++notch) send({.kind = InputEvent::Wheel, .way = {0, 1}});
    EXPECT_EQ(hangar().cameras().zoom(), 1);

    constexpr float floor = -8;
    send({.kind = InputEvent::KeyDown, .key = "left button", .pixel = {640, 470}});
    // Drags 400 pixels up the screen to tilt the view. The camera then has to stay above the floor
    // for both ships, at zoom 1 and at 0.
    pointAt({640, 70}, 60);
    send({.kind = InputEvent::KeyUp, .key = "left button"});
    for (const char* id : {"player_orca", "player_proteus"})
        for (float zoom : {1.f, 0.f}) {
            tapAll({id});
            hangar().cameras().setZoom(zoom);
            run(1);
            EXPECT_GT(world.cameras.main().transform.position().y, floor) << id << zoom;
        }
}

TEST_F(HangarSceneTest, WhatIsOnlyTriedOutIsNotKept) {
    enter();
    Turret gun = newlyOwned(*Turret::named("player_turret_flak"));
    PrefsService::addToOwnedTurrets(gun);
    // A copy, against which the ship is compared once the trials are over.
    Ship before = ship();
    tapAll({"openTurrets"});
    tap("slot", 1);
    tap("stored", 1);
    EXPECT_EQ(gunsOf(*hangar().stand().unit())[1], "player_turret_flak 1");
    // Going on to the next slot ends the trial, so slot 1 shows its own gun again.
    tapAll({"nextSlot"});
    EXPECT_EQ(gunsOf(*hangar().stand().unit())[1], "player_turret_gatling 1");
    // The second trial is on slot 2 and ends by closing the card instead; the cannon has to be
    // back and the saved ship untouched.
    tap("stored", 1);
    tapAll({"close", "back"});
    EXPECT_EQ(gunsOf(*hangar().stand().unit())[2], "player_turret_cannon 1");
    EXPECT_TRUE(equal(ship(), before));
}
