/*
 * Raises ships and the fleet's rank, and checks what that costs and pays. Upgrades are first
 * chosen with increase, can be looked at through planned, and are paid and written together by
 * apply; overclock and retrofit take their price at once. The rank follows from upgrade levels, so
 * its tests write levels straight into the preferences and then claim the rewards. Restarts
 * between claims show that a paid reward stays paid.
 */
#include "foundation/records/fleet_rank.h"
#include "foundation/records/outlaws_session.h"
#include "hangar/progress/fleet_ranks.h"
#include "hangar/progress/ship_upgrades.h"
#include "tests/hangar/hangar_fixture.h"

struct UpgradesTest : HangarTest {
    // Writes the level directly, past prices and limits, and leaves the ship's own display level
    // as it was.
    void setLevel(ShipStat stat, int level) {
        session.change([&](Ship& ship) { ship.statUpgradeLevels[stat] = level; });
    }
    // A statistic without upgrades may have no entry, and at would throw for it.
    int level(ShipStat stat) { return ship().statUpgradeLevels.contains(stat) ? ship().statUpgradeLevels.at(stat) : 0; }

    // Refers to the session of the base class, which is constructed before this member.
    ShipUpgrades upgrades{session};
};

TEST_F(UpgradesTest, CostMoreOnceAStatisticIsOverclocked) {
    struct Case {
        int from, to, kits, credits;
    };
    // An ordinary level costs 15,000 and one kit, so 4 to 6 costs 30,000 and 2. Beyond six, each
    // added level is charged at 45,000 and 2 kits, even the sixth when bought along: 5 to 7 costs
    // 2 x 45,000 and 2 x 2.
    for (auto [from, to, kits, price] : {Case{0, 0, 0, 0}, {0, 1, 1, 15'000}, {4, 6, 2, 30'000}, {5, 7, 4, 90'000}}) {
        Ship ship;
        ship.statUpgradeLevels[ShipStat::MaxHp] = to;
        // The ship passed in already stands at the planned level, and the map says how many of its
        // levels are new. The 3 for MaxAp add nothing, because this ship has been given no level
        // of it.
        Price costs = calculateUpgradeCosts(ship, {{ShipStat::MaxHp, to - from}, {ShipStat::MaxAp, 3}});
        EXPECT_EQ(costs.upgradeKits, kits) << from << " to " << to;
        EXPECT_EQ(costs.credits, price) << from << " to " << to;
    }
}

TEST_F(UpgradesTest, AreWorthWhatEachLevelHasCost) {
    Ship ship;
    ship.statUpgradeLevels = {{ShipStat::MaxHp, 8}, {ShipStat::MaxAp, 2}};
    const Price spent = spentOnUpgrades(ship);
    // Six ordinary levels, the overclock to the seventh for 75,000 without a kit, the eighth at
    // the raised price, and two ordinary levels of the other statistic.
    EXPECT_EQ(spent.credits, 6 * 15'000 + 75'000 + 45'000 + 2 * 15'000);
    EXPECT_EQ(spent.upgradeKits, 6 + 0 + 2 + 2);
}

TEST_F(UpgradesTest, ArePaidTogether) {
    // Three levels need 45,000 and 3 kits. The money suffices but one kit is lacking, so none of
    // the three is applied, not even the two that could be paid.
    setPurse(45'000, 2);
    for (ShipStat stat : {ShipStat::MaxHp, ShipStat::MaxHp, ShipStat::MaxForwardSpeed}) upgrades.increase(stat);
    EXPECT_EQ(upgrades.planned().display.level, 4);
    EXPECT_EQ(upgrades.apply(), "hangar_upgrades_insufficient_resources") << "a kit is missing";
    EXPECT_EQ(ship().display.level, 1);
    setPurse(45'000, 3);
    // Changes the ship between choosing and paying. If apply wrote back a ship copied when the
    // levels were chosen, the new name would be lost.
    session.change([](Ship& ship) { ship.display.name = "Gull"; });
    EXPECT_EQ(upgrades.apply(), "");
    EXPECT_EQ(money() + upgradeKits(), 0);
    restart();
    EXPECT_EQ(ship().display.name, "Gull") << "what was changed meanwhile stays";
    EXPECT_EQ(ship().display.level, 4);
    EXPECT_EQ(ship().getMaxHp(), 1150);
    upgrades.decrease(ShipStat::MaxHp);
    EXPECT_EQ(upgrades.planned().getMaxHp(), 1150) << "what is paid stays";
}

TEST_F(UpgradesTest, OfTheHullCountAtOnceAlsoInTheMiddleOfARun) {
    // Two levels add 150 to the hull, so a running game goes from 400 to 550. A hull of 0 stays 0,
    // or the purchase would revive a lost ship.
    for (auto [mode, hull, expected] : {std::tuple{OutlawsGameMode::Normal, 400.f, 550.f},
                                        {OutlawsGameMode::Normal, 0, 0},
                                        {OutlawsGameMode::OneShot, 400, 400}}) {  // its ships are others
        // The ship keeps its levels from one case to the next, so it climbs to 2, 4 and 6 and
        // stays within the ordinary limit.
        setPurse(30'000, 2);
        PrefsService::updatePlayableOutlawsSession({.gameMode = mode,
                                                    .currentShip = "player_orca",
                                                    .currentShipHp = hull,
                                                    .currentSector = Outlaws::Sector{}});
        for (int level = 0; level < 2; ++level) upgrades.increase(ShipStat::MaxHp);
        EXPECT_EQ(upgrades.apply(), "");
        EXPECT_EQ(PrefsService::playableOutlawsSession().currentShipHp, expected) << nameOf(mode);
    }
}

TEST_F(UpgradesTest, EndAtTheLimitUntilAnOverclockLeadsOn) {
    setPurse(75'000);
    for (ShipStat stat : {ShipStat::MaxHp, ShipStat::MaxForwardSpeed, ShipStat::RotateSpeed}) {
        setPurse(75'000);
        setLevel(stat, 5);
        EXPECT_FALSE(upgrades.canOverclock(stat));
        EXPECT_TRUE(upgrades.canIncrease(stat));
        upgrades.increase(stat);
        EXPECT_FALSE(upgrades.canOverclock(stat)) << "the sixth is not paid";
        EXPECT_FALSE(upgrades.canIncrease(stat));
        setLevel(stat, 6);
        upgrades.forget();
        // This choice is left unpaid on purpose: the overclock must charge only its own 75,000 and
        // keep the choice as it is.
        upgrades.increase(ShipStat::MaxAp);
        EXPECT_TRUE(upgrades.canOverclock(stat));
        EXPECT_EQ(upgrades.overclock(stat), "");
        EXPECT_EQ(level(stat), 7);
        // The seventh level does not count towards the ship's level, unlike those bought through
        // apply.
        EXPECT_EQ(ship().display.level, 1);
        EXPECT_EQ(money(), 0);
        EXPECT_EQ(level(ShipStat::MaxAp), 0) << "what was only chosen is not given away";
        EXPECT_EQ(upgrades.chosen(ShipStat::MaxAp), 1);
        EXPECT_TRUE(upgrades.canIncrease(stat));
        // Drops the remaining MaxAp choice, so that the next statistic starts with nothing chosen.
        upgrades.forget();
    }
    setLevel(ShipStat::MaxHp, 99);
    // Showing the ship brings an excessive level back down.
    session.show("player_orca");
    EXPECT_LT(level(ShipStat::MaxHp), 99);
    EXPECT_FALSE(upgrades.canIncrease(ShipStat::MaxHp)) << "stronger than any ship may get";
}

TEST_F(UpgradesTest, ARetrofitMakesRoomForMore) {
    setPurse(85'000);
    EXPECT_NE(upgrades.retrofit(), "");
    // One level of room is left, so the first increase is accepted and the second asks for a
    // retrofit.
    session.change([](Ship& ship) { ship.display.level = ship.display.maxLevel - 1; });
    EXPECT_EQ(upgrades.increase(ShipStat::MaxHp), "");
    EXPECT_EQ(upgrades.increase(ShipStat::MaxHp), "warning_retrofit_needed");
    EXPECT_FALSE(upgrades.canRetrofit()) << "something is chosen";
    upgrades.forget();
    session.change([](Ship& ship) { ++ship.display.level; });
    EXPECT_EQ(upgrades.retrofit(), "");
    EXPECT_EQ(ship().display.maxLevel, 45);
    EXPECT_EQ(money(), 0);
}

struct FleetRanksTest : HangarTest {
    // Without upgrades the rank is 1 and each level adds one, so rank 5 takes four levels on the
    // third ship.
    static void reach(int rank) {
        Ship ship = PrefsService::playableShips()[2];
        ship.statUpgradeLevels[ShipStat::MaxAp] = rank - 1;
        PrefsService::updateInPlayableShips({ship});
    }
    static bool isUnlocked(const std::string& ship) {
        return findBy(PrefsService::playableShips(), ship, &Ship::prefabName)->isUnlocked;
    }
};

TEST_F(FleetRanksTest, EachPaysOnce) {
    EXPECT_EQ(FleetRanks::current(), 1);
    reach(5);
    FleetRanks::claimAll();
    EXPECT_EQ(upgradeKits(), 4);
    EXPECT_EQ(money(), 10'000);
    EXPECT_FALSE(FleetRanks::isAnythingToClaim());
    EXPECT_TRUE(FleetRanks::claimAll().empty());

    reach(8);
    // If the claims were not kept, ranks up to 5 would pay again after this and the purse would
    // exceed 18,000.
    restart();
    EXPECT_TRUE(FleetRanks::isAnythingToClaim());
    EXPECT_FALSE(isUnlocked("player_talon"));
    std::vector<Reward> shown = FleetRanks::claimAll();
    // The kits of the two ranks are shown as one reward, next to the money and three unlocked
    // things.
    EXPECT_EQ(shown.size(), 2u + 3) << "the money of rank 6, the kits of 7 and 8, and what they unlock";
    EXPECT_EQ(money(), 18'000);
    EXPECT_EQ(upgradeKits(), 6);
    restart();
    EXPECT_TRUE(isUnlocked("player_talon"));
    EXPECT_FALSE(FleetRanks::isAnythingToClaim());
}

TEST_F(FleetRanksTest, ARewardThatHasGrownOwesTheRest) {
    FleetRank rank = PrefsService::playableFleetRanks()[0];
    // Records one kit as already paid. Claiming adds the one still owed, not the whole reward
    // again.
    rank.claimedRewards = {{ResourceType::UpgradeKit, 1}};
    PrefsService::updateFleetRanks({rank});
    FleetRanks::claimAll();
    EXPECT_EQ(upgradeKits(), 1);
}
