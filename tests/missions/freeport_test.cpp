/*
 * Plays battles at a freeport node and checks what a visit costs, what it changes and what the
 * saved run keeps of it. The fixture starts a battle with a chosen hull and purse and waits until
 * the harbour can be hailed. A test then raises the hail, passes the lines up to the answers and
 * picks one by the id of the block it leads to. Results are read from the live flagship, the
 * player's money and the saved session, because the hull in battle and the hull of the run can
 * differ.
 */
#include "battle/field/pickup_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/guest_sign.h"
#include "foundation/cameras/skybox.h"
#include "foundation/constants.h"
#include "foundation/records/reward.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/hangar_controller.h"
#include "hangar/progress/ship_upgrades.h"
#include "missions/generated/freeport_mission_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/missions/generated_fixture.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"

struct FreeportTest : GeneratedFixture {
    // The flagship cannot be hurt after this, since play() holds its damage off; a test that needs
    // wounds from fire clears that hold. Where the harbour does not open by itself the wait would
    // fail, so such a test calls play() directly.
    void begin(float hull = 600, double money = 20000) {
        openInterface();
        setMoney(money);
        play(atNode(MissionType::Freeport, OutlawsGameMode::Normal, {Modifier::Freeport}, hull), "BattleScene");
        ASSERT_TRUE(waitFor([&] { return !sign().hail.empty(); }));
    }
    FreeportMissionController& script() { return the<FreeportMissionController>(); }
    GuestSign& sign() { return script().structure()->require<GuestSign>(); }
    /// To the answers.
    void hail() {
        // The half second lets the conversation come up before it is read. Needs a conversation
        // that reaches answers, as the loop below has no other end.
        sign().onHailed.raise();
        run(0.5);
        while (talk().shown().actions.empty()) talk().proceed();
    }
    // The hull that the run keeps, not the one the flagship has at this moment.
    float savedHull() { return PrefsService::playableOutlawsSession().currentShipHp; }
};

TEST_F(FreeportTest, RepairsCostWhatIsMissingAndAreKeptForTheRun) {
    begin();
    hail();
    const auto& answers = talk().shown().actions;
    ASSERT_GE(answers.size(), 3u);
    // A point of hull costs 50: the 400 missing from 1000 make 20,000, and the 150 up to 750 make
    // 7,500. At 600 the smaller repairs would add nothing, so the hangar comes third.
    EXPECT_NE(answers[0].actionText.find("¥20,000"), std::string::npos);
    EXPECT_NE(answers[1].actionText.find("¥7,500"), std::string::npos);
    EXPECT_EQ(answers[2].nextId, "hangar") << "what would not heal is not offered";
    choose("repair_75");
    EXPECT_EQ(std::tuple(flagship().currentHitPoints(), money(), savedHull()), std::tuple(750.f, 12500., 750.f));
    hail();
    choose("repair_all");
    EXPECT_EQ(money(), 0);
    hail();
    EXPECT_EQ(talk().shown().actions[0].nextId, "hangar");
    choose("talk");
    while (talk().shown().currentId != "talk.2") talk().proceed();
    const std::string& notice = talk().shown().text;
    EXPECT_TRUE(notice.find('$') == notice.npos && notice.find("“”") == notice.npos) << notice;
}

TEST_F(FreeportTest, ARepairThatOutlivesItsVisitTakesNoHull) {
    begin();
    flagship().setHitPoints(150);  // by an ambush, which the closed window undoes
    // The first repair lifts 150 to 250, and the run gains the same 100: 600 becomes 700. The
    // second mends 750 in battle, but the run has room for only 300 more.
    for (auto [repair, hull] : {std::pair{"repair_25", 700.f}, {"repair_all", 1000.f}}) {
        setMoney(50000);
        hail();
        choose(repair);
        EXPECT_EQ(savedHull(), hull);
    }
    state().quit();
    // The purse was set to 50,000 before the second repair, and 300 points at 50 each are 15,000.
    EXPECT_EQ(money(), 35000) << "he pays for the 300 that the run keeps, and not for all 750";
}

TEST_F(FreeportTest, WhoHasTooLittleKeepsHisMoneyAndHisHoles) {
    // One short of the 7,500 that the repair costs.
    begin(600, 7499);
    hail();
    choose("repair_75");
    EXPECT_EQ(std::tuple(flagship().currentHitPoints(), money()), std::tuple(600.f, 7499.));
}

TEST_F(FreeportTest, TakesWhatThePlayerHasReadAndNothingForWhatMendsByItself) {
    begin();
    world.scene().instantiate("pickup_health", {.position = flagship().transform().position()});
    run(0.5);
    hail();
    // The repair kit accounts for 150 points, so only 250 of the missing 400 are charged: 250
    // times 50 is 12,500.
    EXPECT_NE(talk().shown().actions[0].actionText.find("¥12,500"), std::string::npos);
    run(2);
    // Three points mended while the question is open would lower a price worked out anew; the
    // player still pays the 12,500 he has read, which leaves 7,500 of 20,000.
    flagship().mend(3);
    choose("repair_all");
    EXPECT_EQ(money(), 7500);
    run(10);
    EXPECT_EQ(flagship().currentHitPoints(), 1000);
}

TEST_F(FreeportTest, TheHangarStandsInsideTheBattleWhichGoesOnWhereItWas) {
    begin();
    putFlagship({30, 0, 20});
    flagship().damageOff.clear();
    // Lower than the 600 of the saved run, so that the checks after the return can tell the two
    // hulls apart.
    flagship().setHitPoints(480);
    const std::string sky = "Skyboxes/Nebula_01_Cubemap";
    setSky(script(), sky);
    run(3);  // the rooms appear one after the other
    press("engines");
    EXPECT_TRUE(flagship().subsystemsController()->isBoosted(SubsystemType::Engines));
    hail();
    choose("hangar");
    talk().proceed();
    auto isIn = [&](int scene) { return SceneLoadingService::activeScene() == scene; };
    ASSERT_TRUE(world.runUntil([&] { return isIn(Constants::Scene::HangarScene); }, 20));
    run(2);
    auto& hangar = the<HangarController>();
    EXPECT_EQ(hangar.availableShips().size(), 1u);
    EXPECT_EQ(world.drawing.sky.newest(""), sky) << "its deck lies in the open";
    Ship ship = PrefsService::currentPlayerShip();
    // One turret less, a single kind of missile and a larger hull: each change must be found on
    // the flagship after the return.
    ship.turretLoadout[0] = {};
    ship.ammoLoadout = {{"player_missile_fast", {.ammoCount = 7}}};
    PrefsService::setCurrentPlayerShip(ship);
    PrefsService::updateCurrency(ResourceType::UpgradeKit, 1);
    ShipUpgrades upgrades(hangar.session);
    upgrades.increase(ShipStat::MaxHp);
    EXPECT_EQ(upgrades.apply(), "");
    hangar.switchToShipPicker();
    hangar.back();
    ASSERT_TRUE(world.runUntil([&] { return isIn(Constants::Scene::BattleScene); }, 20));
    run(1);
    EXPECT_NEAR(distance(flagship().transform().position(), Vector3(30, 0, 20)), 0, 2);
    // The upgrade adds 75 to the largest hull, and both the battle's and the run's current hull
    // rise by that amount.
    EXPECT_EQ(std::tuple(flagship().currentHitPoints(), savedHull()), std::tuple(480 + 75.f, 600 + 75.f))
        << "a larger hull has no more holes than before";
    EXPECT_EQ(flagship().get<ShipTurretsManager>()->currentTurretControllers().size(), ship.turretLoadout.size() - 1);
    const auto& magazines = the<PlayerWeaponController>().magazines;
    ASSERT_EQ(magazines.size(), 1u);
    EXPECT_EQ(magazines[0].currentAmmoCount, 7);
    EXPECT_TRUE(flagship().subsystemsController()->isBoosted(SubsystemType::Engines)) << "the crew has not moved";
    EXPECT_TRUE(waitFor([&] { return !sign().hail.empty(); }, 5)) << "he may come again";
}

TEST_F(FreeportTest, WhatIsFoundInAHarbourIsPaid) {
    begin(600, 0);
    mission().skipResults = true;
    mission().rewards = {{ResourceType::Money, 9000}};
    auto& find = world.scene()
                     .instantiate("pickup_money", {.position = flagship().transform().position()})
                     .require<PickupController>();
    // With equal bounds the find is worth exactly 1000. The 9000 among the mission's rewards must
    // not be added to it.
    find.minAmount = find.maxAmount = 1000;
    run(1);
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
    EXPECT_NEAR(money(), 1000, 1);
}

TEST_F(FreeportTest, OnHardTheHarbourIsClosedUntilAnAmbushHasComeAndGone) {
    // Uses play() and not begin(), which would wait for a hail that stays empty until the ambush
    // is over.
    openInterface();
    Mission battle = atNode(MissionType::Freeport, OutlawsGameMode::Hard, {Modifier::Freeport}, 600, 10);
    battle.difficulty = MissionDifficulty::Hard;
    battle.canEscape = true;
    battle.escapeTimerSeconds = 600;
    play(battle, "BattleScene");
    // Without places to appear the ambush cannot come, and the harbour must stay closed meanwhile.
    // Putting the places back lets it begin.
    const Handle<SceneObject> places = std::exchange(script().enemyShipSpawns, {});  // there is no room for them yet
    run(6);
    EXPECT_TRUE(sign().hail.empty() && !units().hasEnemies());
    script().enemyShipSpawns = places;
    ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }, 5));
    EXPECT_FALSE(the<ObjectiveUIController>().data().empty()) << "he is told what to do";
    EXPECT_GT(the<EscapeTimerUIController>().remainingTimeSeconds(), 500);
    sinkEnemies();
    EXPECT_TRUE(waitFor([&] { return !sign().hail.empty(); }, 20));
    EXPECT_EQ(the<EscapeTimerUIController>().remainingTimeSeconds(), 0) << "there is nobody left to flee from";
}

TEST_F(FreeportTest, AHarbourThatWasFiredAtTooOftenIsAnEnemyAndFiresBack) {
    begin();
    flagship().damageOff.clear();
    const float hull = flagship().currentHitPoints();
    const ShipController& harbour = *script().structure();
    auto isProvoked = [&] {
        // Each poll asks for another shot, so the condition itself does the provoking. waitFor()
        // asks once more after success, and the harbour must still be an enemy then.
        the<PlayerWeaponController>().fireCurrentWeapon(harbour.transform().position());
        return harbour.faction() == Faction::Enemy;
    };
    EXPECT_TRUE(waitFor(isProvoked, 300)) << "by the missiles of a new player";
    EXPECT_TRUE(waitFor([&] { return flagship().currentHitPoints() < hull; }, 30));
    EXPECT_TRUE(sign().hail.empty());
}
