/*
 * Checks trading, the figures that describe an item and the order in which turrets are listed. The
 * shop tests go through the fixture's loadouts, whose forSale and sellable lists carry prices and
 * hindrances for the player to read. The figure tests compare texts, since differences are taken
 * between rounded values. The sorting tests need no fixture and work on turrets made up on the
 * spot.
 */
#include "foundation/defaults_service.h"
#include "hangar/items/figure_format.h"
#include "hangar/progress/fleet_ranks.h"
#include "tests/hangar/hangar_fixture.h"

struct ShopTest : HangarTest {};

TEST_F(ShopTest, TheLastCreditBuys) {
    // Enough for exactly two at 360, so the second purchase spends the last credit and the third
    // must fail.
    setPurse(360 * 2);
    size_t before = PrefsService::playableTurretsOwned().size();
    EXPECT_EQ(turrets.buy("player_turret_gatling"), "");
    EXPECT_EQ(turrets.buy("player_turret_gatling"), "");
    EXPECT_EQ(turrets.buy("player_turret_gatling"), "not_enough_credits_buy");
    // The purse is empty as well, but the lock is what the player is told.
    EXPECT_EQ(turrets.buy("player_turret_rail"), "title_locked");
    EXPECT_EQ(money(), 0);
    std::vector<HangarItem> mine = turrets.sellable();
    ASSERT_EQ(mine.size(), 2u) << "what is aboard a ship is not for sale";
    // Two purchases of one kind are separate items, each with its own id, so one can be sold or
    // fitted without the other.
    EXPECT_NE(mine[0].key, mine[1].key);
    restart();
    EXPECT_EQ(PrefsService::playableTurretsOwned().size(), before + 2);
}

TEST_F(ShopTest, WhatIsSoldIsGoneOnce) {
    std::string rare = own("player_turret_cannon", 3, ItemRarity::Rare), gift = ship().turretLoadout[0].itemId;
    EXPECT_EQ(turrets.sellable()[0].price, 2160) << "0.3 of 2 x 1200, for each of its levels";
    EXPECT_TRUE(turrets.sell(rare));
    EXPECT_FALSE(turrets.sell(rare));
    EXPECT_FALSE(turrets.sell(gift)) << "it is aboard";
    // Only once it is off the ship can the gun be sold, for 270 more.
    turrets.unequip(0);
    EXPECT_TRUE(turrets.sell(gift));
    EXPECT_EQ(money(), 2160 + 270);
    restart();
    EXPECT_FALSE(turrets.sell(gift)) << "what came with the ship does not come back";
}

TEST_F(ShopTest, MarksTheMissilesThatAreAboard) {
    // The standard missile cannot be sold, so the fast one from slot 1 comes first in this list.
    // Should the list be empty, at throws instead of reading past the end.
    auto isAboard = [&] { return ammo.sellable().at(0).isEquipped; };
    EXPECT_TRUE(isAboard());
    ammo.unequip(1);
    EXPECT_FALSE(isAboard());
}

TEST_F(ShopTest, SaysWhenAKindCanBeHad) {
    std::vector<HangarItem> goods = turrets.forSale();
    auto rail = std::ranges::find(goods, "player_turret_gatling_2", &HangarItem::kind);
    EXPECT_EQ(rail->hindrance, "title_fleet_rank_unlock_at");
    EXPECT_EQ(rail->hindranceNumber, 2);
    // A rank that is already reached gets another text, as only its reward has yet to be claimed.
    EXPECT_EQ(FleetRanks::lockText(FleetRanks::current()), std::string("title_fleet_rank_to_claim"));
    // What can be bought at once stands before all that is held up by something.
    EXPECT_TRUE(std::ranges::is_partitioned(goods, [](auto& item) { return item.hindrance.empty(); }));
    own("player_turret_gatling_2");
    EXPECT_EQ(turrets.sellable()[0].hindranceNumber, 2) << "also of one that he has found";
    std::map<std::string, int> hindrances;
    // Counts the goods by hindrance and compares with the default kinds, so that the test holds
    // when kinds are added: each purchased one must be sold out and each locked one must name a
    // rank.
    for (const HangarItem& item : ammo.forSale()) ++hindrances[item.hindrance];
    const std::vector<Projectile>& kinds = DefaultsService::defaultProjectiles();
    EXPECT_EQ(hindrances["title_sold_out"], std::ranges::count(kinds, true, &Projectile::isPurchased));
    EXPECT_EQ(hindrances["title_fleet_rank_unlock_at"], std::ranges::count(kinds, false, &Projectile::isUnlocked));
    EXPECT_EQ(std::ranges::count(kindsOf(modules.forSale()), "ability_perk_close"), 0) << "built into a ship";
}

TEST(Figures, AreRoundedToTheEvenNeighbour) {
    auto text = [](ShipStat stat, float value) { return formatOf(stat).text(value); };
    EXPECT_EQ(text(ShipStat::SubsystemsRepair, 0.05f), "5%/s");
    EXPECT_EQ(text(ShipStat::SubsystemsRepair, 0.0234f), "2.3%/s") << "an upgrade is less than one";
    // 12.5 lies halfway and goes to the even 12, not to 13.
    EXPECT_EQ(text(ShipStat::ArmorDmgResist, 0.125f), "12%");
    EXPECT_EQ(text(ShipStat::MaxForwardSpeed, 0.6f), "120m/s");
    // The value is in radians, and one radian is about 57.3 degrees.
    EXPECT_EQ(text(ShipStat::RotateSpeed, 1), "57.3deg/s");
    EXPECT_EQ(text(ShipStat::MaxHp, 12.6f), "13");
    EXPECT_EQ(text(ShipStat::MaxHp, 10), "10");
    // A small hull figure keeps its decimal, while 12.6 above becomes 13.
    EXPECT_EQ(text(ShipStat::MaxHp, 2.5f), "2.5");
    EXPECT_EQ(FigureFormat().text(15.85f), "15.9");
    EXPECT_FLOAT_EQ(FigureFormat().shown(15.85f), 15.9f) << "differences are those of the texts";
    currentLanguage = DisplayLanguage::ChineseSimplified;
    EXPECT_EQ(text(ShipStat::RotateSpeed, 1), "57.3°/s");
}

TEST(Figures, CompareWhatThePlayerReads) {
    Turret now{.accuracy = 1.2f, .reloadTime = 2, .range = 2.5f, .shipMinDamage = 10, .shipMaxDamage = 14},
        before = now;
    before.range = 4.1f;
    before.shipMaxDamage = 13.98f;
    std::map<std::string, ItemFigure> figures;
    // Collected by name, so the test does not depend on the order in which the figures are listed.
    for (const ItemFigure& figure : figuresOf(now, &before)) figures[figure.name] = figure;
    EXPECT_EQ(figures["item_title_accuracy"].value, "99%");
    EXPECT_EQ(figures["item_title_fire_rate"].value, "300RPM");
    // One unit of range is shown as 15 m: 2.5 gives 37.5 and reads 38, 4.1 gives 61.5 and reads
    // 62, hence the difference of -24.
    EXPECT_EQ(figures["item_title_range"].value, "38m");
    EXPECT_EQ(figures["item_title_range"].difference, "−24");
    EXPECT_EQ(figures["item_title_range"].change, Change::Worse);
    // The means are 12 and 11.99. Since both are shown as 12, the player is told of no difference.
    EXPECT_EQ(figures["item_title_hull_dmg"].difference, "") << "both read 12";

    Projectile slow{.reloadTime = 9}, fast{.reloadTime = 8.5f};
    for (const ItemFigure& figure : figuresOf(fast, &slow))
        if (figure.name == "item_title_reload") {
            EXPECT_EQ(figure.difference, "−0.5");
            // For a reload time less is better, so the negative difference counts as a gain.
            EXPECT_EQ(figure.change, Change::Better);
        }
}

TEST(Figures, SayWhatAnItemReallyDoes) {
    const Turret weak = *Turret::named("player_turret_repair"), strong = Turret::getAtLevel(4, weak);
    EXPECT_EQ(figuresOf(strong, &weak).front().change, Change::Better) << "it mends more";
    auto names = [](const char* kind) {
        std::set<std::string> all;
        for (const ItemFigure& figure : figuresOf(*Projectile::named(kind))) all.insert(figure.name);
        return all;
    };
    for (const char* figure : {"item_title_armor_dmg", "item_title_subsystem_dmg"}) {
        EXPECT_TRUE(names("player_missile_standard").contains(figure));
        EXPECT_FALSE(names("player_missile_mine").contains(figure)) << "a mine only hurts the hull";
    }
}

TEST(TurretSort, OrdinaryHitsCount) {
    const Turret strong{.reloadTime = 1, .shipMinDamage = 40, .shipMaxDamage = 60, .critMultiplier = 1.5f},
        lucky{.reloadTime = 1, .shipMinDamage = 10, .shipMaxDamage = 10, .critChance = 0.5f, .critMultiplier = 2};
    // The mean of 40 and 60 once a second. The critical multiplier alone adds nothing without a
    // chance for it.
    EXPECT_FLOAT_EQ(TurretSort::calculateDps(strong), 50);
    // Half of the hits count double: 10 x (1 + 0.5 x (2 - 1)) = 15.
    EXPECT_FLOAT_EQ(TurretSort::calculateDps(lucky), 15);
}

TEST(TurretSort, KeepsTheOrderOfEqualsBothWaysRound) {
    std::vector<Turret> guns(4);
    for (auto [i, name, level] : {std::tuple(0, "A", 3), {1, "B", 1}, {2, "C", 3}, {3, "D", 2}}) {
        guns[size_t(i)].prefabName = name;
        guns[size_t(i)].display.level = level;
        guns[size_t(i)].reloadTime = float(i % 2);  // without any it is infinitely fast, or no number at all
    }
    // Gives A some damage with no reload time, while C has neither and so divides zero by zero.
    // Such a value compares false with every number and would upset a plain comparison.
    guns[0].armorDamage = 1;
    auto order = [&](SortType type, bool isDescending) {
        std::string names;
        for (const Turret& gun : TurretSort::sort(type, guns, isDescending)) names += gun.prefabName;
        return names;
    };
    EXPECT_EQ(order(SortType::Level, false), "BDAC");
    // A and C share level 3 and stay in that order here too. Merely reversing the ascending list
    // would give CADB.
    EXPECT_EQ(order(SortType::Level, true), "ACDB");
    // B and D do no damage and keep their order, then come A and C, which have no reload time.
    EXPECT_EQ(order(SortType::DPS, false), "BDAC");
    EXPECT_EQ(TurretSort::sort(SortType::Range, {}, true).size(), 0u);
}
