/*
 * Checks the statistics screen from both ends: that each row shows the right figure of the
 * player's profile, and that a battle puts those figures there. The rows of the model are
 * flattened into a map from title to text, which both fixtures compare. StatsTest opens the screen
 * in its constructor, so a test that stores another profile must bind the screen again.
 * StatsOfABattleTest plays a whole battle instead, ends it, and only then creates the screen in
 * the same world.
 */
#include "menus/stats_ui_controller.h"

#include "foundation/records/player_profile.h"
#include "ships/hull/damage.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/menus/menu_fixture.h"
#include "tests/missions/whole_game_fixture.h"
#include "weapons/player_weapon_controller.h"

// Rows of the runs get a suffix, so that a title used in both parts doesn't overwrite the other.
// Their value and best are joined into one text, as in "7 | 2". Two profile rows with the same
// title would fall together and make the map smaller.
static std::map<std::string, std::string> rowsOf(const StatsModel& model) {
    std::map<std::string, std::string> rows;
    for (auto* groups : {&model.profileLeft, &model.profileRight})
        for (auto& group : *groups)
            for (auto& item : group) rows[item.title] = item.value;
    for (auto& item : model.outlaws) rows[item.title + " of runs"] = item.value + " | " + item.best;
    return rows;
}

struct StatsTest : MenuTest {
    StatsTest() {
        menuGame.scene().create("statistics").add<StatsUIController>();
        menuGame.runFrames(60);
    }
    // Built afresh from the model at each call, so it shows the rows as last bound.
    std::map<std::string, std::string> shown() { return rowsOf(the<StatsUIController>().model); }
};

TEST_F(StatsTest, ANewPlayerHasDoneNothing) {
    auto rows = shown();
    // 21 rows of the profile and 6 of the runs. The count also fails if two rows share a title.
    EXPECT_EQ(rows.size(), 27u);
    // With nothing fired the accuracy has to be 0% and not the outcome of a division by zero, and
    // a favourite that doesn't exist shows a text in its place.
    for (auto [row, value] : {std::pair{"stat_playTime", "0 h"},
                              {"stat_favorite_ship", "title_not_available"},
                              {"stat_msl_favorite", "title_not_available"},
                              {"stat_msl_accuracy", "0%"},
                              {"stat_dmg_hull", "0"},
                              {"stat_revenue of runs", "¥0 | ¥0"}})
        EXPECT_EQ(rows[row], value) << row;
}

TEST_F(StatsTest, EveryRowShowsItsOwnFigure) {
    PlayerProfile profile = PrefsService::playerProfile();
    // Neighbouring fields get different figures, so that a row which reads the wrong one is found
    // out. Play time is in seconds: 3600 * 12.5 must come out as 12.5 h.
    profile.stats = {.totalGametime = 3600 * 12.5,
                     .escapePodsCaptured = 1,
                     .projectileHits = 5,
                     .projectilesFired = {{"player_missile_standard", 8}, {"player_missile_fast", 3}},
                     .projectilesIntercepted = 3,
                     .damageDealt = 1234567.89,
                     .damageTaken = 5,
                     .enemyShipKills = 6,
                     .enemyFighterKills = 7,
                     .escapePodKills = 8,
                     .structureKills = 9,
                     .armorDamageDealt = 10.5,
                     .armorsBroken = 12,
                     .subsystemDamageDealt = 13,
                     .subsystemsDisabled = 14,
                     .subsystemsImpaired = 15,
                     .pickupsCollected = 16,
                     .highestCombo = 17,
                     .shipsUsed = {{"player_orca", 1}, {"player_tiamat", 2}}};
    // No best is given for the repair costs, and that column stays empty, while the revenue of a
    // new player reads ¥0.
    profile.outlaws = {.best = {.sectors = 1, .missions = 2, .completeMissions = 3, .shipKills = 4, .earnings = 5},
                       .lifetime = {.sectors = 6,
                                    .repairCosts = 1234,
                                    .missions = 7,
                                    .completeMissions = 8,
                                    .shipKills = 9,
                                    .earnings = 98765}};
    PrefsService::setPlayerProfile(profile);
    // The screen was filled in the constructor with the former profile, so it must read the new
    // one before it is compared.
    the<StatsUIController>().bind();
    // Some figures are worked out: 8 and 3 missiles make 11 fired, and 5 hits of 11 are 45.45,
    // shown as 45.5%. The favourites are the entries with the highest count, here the standard
    // missile with 8 and the Tiamat with 2. Hull damage is rounded to one decimal and grouped,
    // from 1234567.89 to 1,234,567.9. Comparing the whole map also catches a row too many.
    EXPECT_EQ(
        shown(),
        (std::map<std::string, std::string>{
            {"stat_playTime", "12.5 h"},
            {"stat_favorite_ship", Ship::named("player_tiamat")->display.shipClass.current()},
            {"stat_favorite_ship_class", Ship::DisplayStats::getTypeLabel(Ship::named("player_tiamat")->display.type)},
            {"stat_pickups", "16"},
            {"stat_kills_ship", "6"},
            {"stat_kills_strikecraft", "7"},
            {"stat_kills_structure", "9"},
            {"stat_escape_pods_destroyed", "8"},
            {"stat_escape_pods_captured", "1"},
            {"stat_msl_accuracy", "45.5%"},
            {"stat_msl_fired", "11"},
            {"stat_msl_intercepted", "3"},
            {"stat_msl_favorite", "Stone"},
            {"stat_msl_combo", "17"},
            {"stat_dmg_hull", "1,234,567.9"},
            {"stat_dmg_armor", "10.5"},
            {"stat_dmg_subsystems", "13"},
            {"stat_subsystems_disabled", "14"},
            {"stat_subsystems_impaired", "15"},
            {"stat_armor_broken", "12"},
            {"stat_dmg_received", "5"},
            {"stat_location of runs", "7 | 2"},
            {"stat_bounties of runs", "6 | 1"},
            {"stat_kills of runs", "9 | 4"},
            {"stat_mission_complete of runs", "8 | 3"},
            {"stat_revenue of runs", "¥98,765 | ¥5"},
            {"stat_repair_cost of runs", "¥1,234 | "}}));
}

TEST_F(StatsTest, LeadBackToTheMenuThatHasOpenedThem) {
    tap("back");
    EXPECT_FALSE(find<StatsUIController>());
    open("OutlawsMenuScene");
    menuGame.runFrames(200);  // its name stands there first
    // Opened from this menu for the first time, the statistics begin with the runs. The first
    // round then switches to the profile, which the second must find again after closing and
    // reopening.
    for (StatMenuTab left : {StatMenuTab::Outlaws, StatMenuTab::Profile}) {
        ASSERT_TRUE(tap("stats"));
        EXPECT_EQ(the<StatsUIController>().model.tab, left) << "as the player has left them";
        the<StatsUIController>().onTabChanged(StatMenuTab::Profile);
        EXPECT_TRUE(tap("back"));
    }
    // The menu beneath must take taps again once the statistics are closed.
    EXPECT_TRUE(tap("newRun"));
}

struct StatsOfABattleTest : WholeGameTest {
    /// By missiles of the player's that nothing survives; the armour may stop the first.
    static void sink(ShipController& unit) {
        // The hits are marked as the player's own, so that the losses enter the player's figures.
        for (int missile = 0; missile < 2; ++missile)
            unit.receive({.type = ShipDamageResult::DamageType::Projectile,
                          .roll = {1e6f},
                          .position = unit.transform().position(),
                          .isPlayerOwned = true,
                          .armorDamage = 1e6f});
    }
    ShipController& enemy(UnitType type, float x) {
        // A copy, so the changed chance doesn't reach the shared record of the ship. Only the unit
        // of type Ship gets a chance of 1, the others 0, so one escape pod is to be expected.
        Ship record = *Ship::named("enemy_hawk");
        record.escapePodChance = type == UnitType::Ship;
        auto& unit = ShipSpawnService::spawnUnit(Faction::Enemy, record, {.position = {x, 0, 200}}, {});
        // One hull serves for all three kinds: the type is set after spawning, and it decides in
        // which row the loss is counted.
        unit.unitType = type;
        return unit;
    }
};

TEST_F(StatsOfABattleTest, WhatThePlayerDoesInABattleStandsThereAfterwards) {
    open(harmless({}));
    ASSERT_TRUE(reach(BattleState::DidStart));
    // The test ends the battle itself further down, so no objective may do so when the enemies
    // sink.
    mission().objective = MissionObjective::None;
    const std::array ships{&enemy(UnitType::Ship, 0), &enemy(UnitType::Fighter, 60), &enemy(UnitType::Structure, 120)};
    run(0.1);
    auto& rooms = *ships[0]->subsystemsController();
    // The full strength of the engines disables them, while half of the reactor's only impairs it,
    // which feeds two different rows. It must happen before the ship is sunk.
    rooms.applySubsystemDamages({{SubsystemType::Engines, rooms.of(SubsystemType::Engines).max}}, true);
    rooms.applySubsystemDamages({{SubsystemType::Reactor, rooms.of(SubsystemType::Reactor).max / 2}}, true);
    for (ShipController* ship : ships) sink(*ship);
    // Time for the wreck to release its pod, which is then found among the neutral units.
    run(6);
    for (ShipController* unit : units().units(Faction::Neutral))
        if (unit->unitType == UnitType::EscapePod) sink(*unit);
    PlayerWeaponController::current().fireCurrentWeapon({0, 0, 60});
    // Not marked as the player's, so this hit counts as damage received. The pickup below is laid
    // where the flagship already is, to be collected without flying.
    flagship().receive({.roll = {5}});
    world.scene().instantiate("pickup_money", {.position = flagship().transform().position()});
    run(1);
    // The end of the battle comes before the screen is made, with a second in between for the
    // figures to reach the profile.
    state().notifyGameDidEnd(BattleEndReason::AllEnemiesDestroyed);
    run(1);

    auto rows = rowsOf(world.scene().create("statistics").add<StatsUIController>().model);
    // Exact figures would hang on the balance of the weapons, so a row needs only to hold
    // something. An unknown title gives an empty text from the map and fails as well.
    for (const char* row :
         {"stat_favorite_ship", "stat_favorite_ship_class", "stat_pickups", "stat_kills_ship", "stat_kills_strikecraft",
          "stat_kills_structure", "stat_escape_pods_destroyed", "stat_msl_fired", "stat_msl_favorite", "stat_dmg_hull",
          "stat_dmg_armor", "stat_dmg_subsystems", "stat_subsystems_disabled", "stat_subsystems_impaired",
          "stat_armor_broken", "stat_dmg_received"})
        EXPECT_TRUE(rows[row] != "0" && rows[row] != "title_not_available" && rows[row] != "") << row;
    // Fighter, structure and pod were sunk too, so a 1 here shows that they aren't counted as
    // ships.
    EXPECT_EQ(rows["stat_kills_ship"], "1");
}
