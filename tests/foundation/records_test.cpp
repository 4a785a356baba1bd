/*
 * Pins down the arithmetic and the saved form of the game's records: ship statistics, prices,
 * damage and reward draws, ranks, and the JSON they are written to and read from. The records are
 * built in place, without a running game. Random results are checked by their range over many
 * rounds or by a scripted draw. The current language is shared by the whole program, so the case
 * that changes it also puts it back.
 */
#include <gmock/gmock.h>

#include "engine/data/json.h"
#include "engine/interface/texts.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "foundation/records/fighter.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"

namespace records_test {
using namespace testing;

TEST(ShipRecord, UpgradesMultiplyItsStatistics) {
    struct Case {
        ShipStat stat;
        float Ship::* field;
        float base;
        int levels;
        float expected;
    };
    // Levels add up and do not compound: two levels of hit points at 7.5 % each make 1000 × 1.15 =
    // 1150, where compounding would give about 1156.
    for (auto& c : {Case{ShipStat::MaxHp, &Ship::maxHitPoints, 1000, 2, 1150},
                    {ShipStat::MaxForwardSpeed, &Ship::maxForwardSpeed, 10, 2, 10.5f},
                    {ShipStat::ForwardAccel, &Ship::forwardAcceleration, 10, 5, 11},
                    {ShipStat::RotateSpeed, &Ship::rotateSpeed, 1, 6, 1.06f},
                    {ShipStat::SubsystemsBoost, &Ship::subsystemsBoost, 1, 0, 1}}) {
        Ship ship;
        ship.*c.field = c.base;
        ship.statUpgradeLevels[c.stat] = c.levels;
        EXPECT_FLOAT_EQ(ship.getStat(c.stat), c.expected) << nameOf(c.stat);
        EXPECT_FLOAT_EQ(ship.getStat(c.stat, false), c.base) << nameOf(c.stat);
    }
    Ship ship{.maxAmmoCapacity = 10};
    for (int expected : {10, 11, 12}) {  // 10, 10.75, 11.5: halves go to the even number
        EXPECT_EQ(ship.getMaxAmmoCapacity(), expected);
        ++ship.statUpgradeLevels[ShipStat::MaxAmmoCapacity];
    }
}

TEST(ShipRecord, KnowsWhatItCanTake) {
    Ship ship{.maxHitPoints = 1000, .armorDamageResistance = 0.2f, .subsystemsHpMultiplier = 1.2f};
    // A resistance of 0.2 lets 0.8 of a hit through, so the ship lasts as long as one with 1000 /
    // 0.8 = 1250.
    EXPECT_FLOAT_EQ(ship.getEffectiveMaxHp(), 1250);
    EXPECT_FLOAT_EQ(ship.explosionDamage(), 250);
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}};
    ship.statUpgradeLevels[ShipStat::SubsystemsHp] = 1;
    // 100 × 1.2 for the ship × 1.075 for the one level = 129.
    EXPECT_EQ(ship.subsystemsMaxHp().at(SubsystemType::Engines), 129);
    ship.armorDamageResistance = 0.9f;
    ship.statUpgradeLevels[ShipStat::ArmorDmgResist] = 10;
    EXPECT_EQ(ship.getArmorDmgResist(), 1) << "more would make hits heal";
    // At full resistance the division would be by 1 - 1 = 0, so the result has to be bounded in
    // some other way.
    EXPECT_LT(ship.getEffectiveMaxHp(), 1e6f);
}

TEST(ShipRecord, IsCalledAsThePlayerSaysElseAsTheCatalogueDoes) {
    Ship::DisplayStats ship;
    EXPECT_EQ(ship.nameOrUnknown(), "Unknown");
    ship.names = {{DisplayLanguage::English, "Orca"}, {DisplayLanguage::ChineseSimplified, "虎鲸"}};
    currentLanguage = DisplayLanguage::ChineseSimplified;
    EXPECT_EQ(ship.nameOrUnknown(), "虎鲸");
    // The entry stays in the map with an empty text, which counts as no name.
    ship.names[currentLanguage].clear();
    EXPECT_EQ(ship.nameOrUnknown(), "Orca") << "English is better than nothing";
    ship.name = "Gull";
    EXPECT_EQ(ship.nameOrUnknown(), ui::plainText("Gull"));
    // Left on Chinese, the language would change the names that later tests get.
    currentLanguage = DisplayLanguage::English;
}

TEST(ShipRecord, FightsByItsOwnBehaviourWhenThatSaysSomething) {
    Ship ship{.npcBehaviorType = BehaviorType::Agile, .npcBehaviorOverride = NPCBehavior()};
    // The override is there but holds only defaults, which counts as saying nothing. Comparing
    // addresses shows that the shared profile itself is returned, not a copy.
    EXPECT_EQ(&ship.npcBehavior(), &NPCBehaviorProfile::getBehavior(BehaviorType::Agile));
    EXPECT_FLOAT_EQ(ship.npcBehavior().targetVariance.max, 80);
    // One field that is set is enough for the override to be used.
    ship.npcBehaviorOverride->aggression = 0.5f;
    EXPECT_EQ(ship.npcBehavior().minTargetRange, 0);
    EXPECT_EQ(ship.npcBehavior().aggression, 0.5f);
    EXPECT_EQ(NPCBehaviorProfile::getBehavior(BehaviorType::Rammer).minFireDelay, 9);
}

TEST(TurretRecord, CostsByRarityAndLevel) {
    struct Case {
        ItemRarity rarity;
        int baseCost, level, upgrade, lvl1Buy, sell, fullBuy, next;
    };
    // In the first case rarity doubles 1000 to 2000; 0.4 of that is 800 for level 1, and times
    // level 3 it is 2400. Selling brings 0.75 of this, 1800, and the next level costs 2000 × 3 =
    // 6000. In the second, 333 × 1.5 = 499.5 becomes 500 before the rest is worked out.
    for (auto& c : {Case{ItemRarity::Rare, 1000, 3, 2000, 800, 1800, 2400, 6000},
                    {ItemRarity::Uncommon, 333, 1, 500, 200, 150, 200, 500}}) {
        Turret turret{.display = {.rarity = c.rarity, .level = c.level}, .upgrade = {.baseCost = c.baseCost}};
        EXPECT_THAT((std::array{turret.upgradeCost(), turret.lvl1BuyPrice(), turret.sellPrice(), turret.fullBuyPrice(),
                                turret.nextUpgradeCost()}),
                    ElementsAre(c.upgrade, c.lvl1Buy, c.sell, c.fullBuy, c.next));
    }
}

TEST(TurretRecord, AnOwnedOneIsItsKindRaisedAndThenMadeRare) {
    const Turret& kind = DefaultsService::defaultTurrets().front();
    Turret owned = *Turret::fromOwnedTurret({kind.prefabName, "player_orca", "item", 2, ItemRarity::Elite, true});
    // Level 2 is one step of growth above the kind, and Elite then multiplies the ship damage by
    // 1.5. The reload time changes by level alone, the obstacle damage by neither.
    EXPECT_FLOAT_EQ(owned.shipMaxDamage, kind.shipMaxDamage * kind.upgrade.shipDmgGrowth * 1.5f);
    EXPECT_FLOAT_EQ(owned.reloadTime, kind.reloadTime * kind.upgrade.reloadTimeGrowth);
    EXPECT_EQ(owned.obstacleDamage, kind.obstacleDamage);
    EXPECT_TRUE(
        equal(owned.toOwnedTurret(), OwnedTurret{kind.prefabName, "player_orca", "item", 2, ItemRarity::Elite, true}));
    EXPECT_FALSE(Turret::fromOwnedTurret({.prefabName = "turret_of_another_version"}));
    // The kind has no item id to pass on, so each conversion makes a new one.
    EXPECT_NE(kind.toOwnedTurret().itemId, kind.toOwnedTurret().itemId);
}

TEST(ProjectileRecord, GrowsLevelByLevel) {
    Projectile missile{.display = {.level = 4}, .minDamage = 100, .maxMagazineSizeF = 4};
    missile.upgrade = {.cost = 500, .magSizeGrowth = 0.5f, .dmgGrowth = 1.1f};
    // At level 4 and a cost of 500, buying takes 500 × 0.4 × 4 = 800, selling brings 0.75 of that,
    // and the next level costs 500 × 4.
    EXPECT_THAT((std::array{missile.buyPrice(), missile.sellPrice(), missile.nextUpgradeCost()}),
                ElementsAre(800, 600, 2000));
    // The steps from 1 to 4 cost 500 × (1 + 2 + 3); leaving level 4 is not included.
    EXPECT_EQ(missile.getTotalUpgradeCost(1, 4), 3000);
    EXPECT_EQ(missile.getTotalUpgradeCost(4, 4), 0);
    missile.display.level = 1;
    // The magazine grows by adding 0.5 a level: 4.5 goes to the even 4, and level 3 has 5. Damage
    // multiplies instead: 100 × 1.1 × 1.1 = 121.
    EXPECT_EQ(Projectile::getAtLevel(2, missile).maxMagazineSize(), 4) << "4.5";
    EXPECT_EQ(Projectile::getAtLevel(3, missile).maxMagazineSize(), 5);
    EXPECT_FLOAT_EQ(Projectile::getAtLevel(3, missile).minDamage, 121);
    EXPECT_EQ((Projectile{.prefabName = "enemy_missile_fast"}.level1()->prefabName), "player_missile_fast");
    // The prefix does not matter to the lookup, but "player_" alone leaves nothing to look for.
    EXPECT_EQ(Fighter::findPlayableFighter("friendly_bomber"), Fighter::findPlayableFighter("bomber"));
    EXPECT_EQ(Fighter::findPlayableFighter("player_"), nullptr);
}

TEST(Chance, DecidesDamage) {
    for (int i = 0; i < 100; ++i) {
        DamageResult plain = DamageUtils::calculateDamageWithCrit(10, 10, 0, 2),
                     critical = DamageUtils::calculateDamageWithCrit(10, 20, 1, 2);
        EXPECT_TRUE(plain.value == 10 && !plain.isCrit);
        EXPECT_TRUE(critical.value >= 20 && critical.value <= 40 && critical.isCrit);
        auto subsystems = DamageUtils::calculateSubsystemDamage(5, 8, {SubsystemType::Weapons}, 0);
        ASSERT_EQ(subsystems.size(), 4);
        // The subsystem that is listed takes at least the lower bound of 5, the others less than
        // that.
        for (auto& [type, damage] : subsystems) EXPECT_EQ(damage >= 5, type == SubsystemType::Weapons);
        EXPECT_EQ(Reward(ResourceType::Money, 5).amount(), 5);
        Reward reward;
        // The upper bound itself is not drawn. The first draw is kept, so asking again gives the
        // same amount.
        reward.minAmount = 100;
        reward.maxAmount = 102;
        int amount = reward.amount();
        EXPECT_TRUE(amount == 100 || amount == 101) << amount;
        EXPECT_EQ(reward.amount(), amount);
    }
}

TEST(Chance, MakesRareThingsRare) {
    using enum ItemRarity;
    struct Case {
        ItemRarity least;
        double draw;
        ItemRarity rarity;
    };
    // The draws lie close to the limits: Elite below about 0.02, Rare up to about 0.095, Uncommon
    // up to about 0.345, and Common above. `least` lifts what would be poorer: 0.0951 is Uncommon
    // by itself, but Rare when that is the least.
    for (auto& c : {Case{Common, 0.0199, Elite},
                    {Common, 0.0201, Rare},
                    {Common, 0.0951, Uncommon},
                    {Common, 0.3451, Common},
                    {Uncommon, 0.0951, Uncommon},
                    {Rare, 0.0951, Rare},
                    {Elite, 0.9, Elite}}) {
        Random::script({c.draw});
        EXPECT_EQ(Loot::Turret::rollRarity(c.least), c.rarity) << nameOf(c.least) << " " << c.draw;
    }
}

TEST(FleetRankRecord, OwesWhatHasNotBeenClaimed) {
    FleetRank rank;
    rank.rewards = {Reward(ResourceType::Money, 500), Reward(ResourceType::UpgradeKit, 2)};
    rank.rewards[0].maxAmount = 900;
    EXPECT_EQ(rank.unclaimedRewards().size(), 2);
    rank.claimRewards();
    FleetRank next = fromJson<FleetRank>(toJson(rank));
    EXPECT_FALSE(next.hasUnclaimedRewards()) << "a new draw of the amount brings nothing";
    // Claims are remembered as amounts, not as a yes or no: 2 were claimed, so raising the reward
    // to 5 leaves 3 owed.
    next.rewards[1].setAmount(5);
    ASSERT_EQ(next.unclaimedRewards().size(), 1);
    EXPECT_EQ(next.unclaimedRewards()[0].amount(), 3);

    Ship a, b;
    a.statUpgradeLevels = {{ShipStat::MaxHp, 4}, {ShipStat::MaxAp, 1}};
    b.statUpgradeLevels = {{ShipStat::MaxHp, 5}};
    // 4 + 1 + 5 = 10 upgrades over both ships, and one more makes rank 11.
    EXPECT_EQ(FleetRank::calculateCurrentRank({a, b}), 11);
}

TEST(EpisodeRecord, CountsAndFindsWhatFollows) {
    // Both counts come to 2 although "two" is not done, so comparing them would not tell whether
    // the episode is completed.
    Episode first{
        .id = "a", .nextEpisode = "b", .missionItems = {{"one", 0, true, true}, {"", 0, false, true}, {"two"}}};
    std::vector<Episode> all{first, {.id = "b"}};
    EXPECT_EQ(first.missionTotalCount(), 2);
    EXPECT_EQ(first.missionCompletedCount(), 2);
    EXPECT_FALSE(first.isCompleted());
    // The result points into the list that was passed in, so it is valid only as long as that list
    // is.
    EXPECT_EQ(first.getNext(all), &all[1]);
    EXPECT_EQ(all[1].getNext(all), nullptr);
}

TEST(PlayerStatsRecord, KnowsTheFavourites) {
    PlayerStats stats;
    EXPECT_EQ(stats.favoriteShip(), "");
    EXPECT_EQ(stats.favoriteShipType(), std::nullopt);
    stats.shipsUsed = {{"player_orca", 2}, {"player_talon", 2}};
    EXPECT_EQ(stats.favoriteShipType(), ShipType::Destroyer);
}

/// How the records look in saves. Whoever changes this changes what players have on their disks.
TEST(Records, KeepTheirFormInSaves) {
    GameSettings chinese{.language = {DisplayLanguage::ChineseSimplified}};
    EXPECT_EQ(toJson(GameSettings(), JsonStyle::Compact), "{}");
    EXPECT_EQ(toJson(chinese, JsonStyle::Compact), R"({"language":{"displayLanguage":"zh_cn"}})");

    OwnedTurret stored{.prefabName = "player_turret_rail", .itemId = "1", .rarity = ItemRarity::Rare};
    // The compact style drops empty, zero and false values and writes the rarity as a number; the
    // readable one writes them too and gives the rarity by name.
    EXPECT_EQ(toJson(stored, JsonStyle::Compact), R"({"id":"player_turret_rail","itemId":"1","rarity":2})");
    EXPECT_EQ(toJson(stored), R"({
  "id": "player_turret_rail",
  "ownerId": null,
  "itemId": "1",
  "level": 0,
  "rarity": "Rare",
  "isNew": false
})");

    Ship ship{.prefabName = "player_orca", .maxHitPoints = 0, .collisionDamageMultiplier = 0};
    ship.statUpgradeLevels = {{ShipStat::MaxHp, 2}};
    ship.display.names = {{DisplayLanguage::ChineseSimplified, "虎鲸"}};
    std::string saved = toJson(ship, JsonStyle::Compact);
    // What is left out is what is zero or empty, not what equals the default of a new ship: the
    // multipliers of 1.0 are written though nobody set them here. So a missing number has to be
    // read as 0, as it is with `JsonSource::Game`.
    EXPECT_EQ(saved,
              R"({"statUpgrades":{"hangar_info_title_hp":2},"id":"player_orca","display":{"_name":{"zh_cn":"虎鲸"}},)"
              R"("subsystemsHpMultiplier":1.0,"subsystemsBoost":1.0,"lootLoadout":{"dropOnDeath":true}})");
    EXPECT_TRUE(equal(fromJson<Ship>(saved, "", JsonSource::Game), ship))
        << "0 stays 0 where a new ship has something else";

    PlayerProfile profile{.name = "OneShot",
                          .currencies = {{ResourceType::Money, 12.5}},
                          .fuel = {50, {*DateTime::fromText("2026-12-26T06:48:29.500Z")}}};
    EXPECT_EQ(
        toJson(profile, JsonStyle::Compact),
        R"({"name":"OneShot","currencies":{"Money":12.5},"fuel":{"balance":50.0,"timestamp":"2026-12-26T06:48:29.500Z"},"isOneShot":true})");
    EXPECT_EQ(
        toJson(Turret{.range = 0, .canDeflect = false, .upgrade = {.baseCost = 5}}, JsonStyle::Compact),
        R"({"obstacleDamage":1.0,"critMultiplier":1.0,"canTargetProjectiles":true,"canTargetShips":true,"upgrade":{"cost":5},"upgradeCost":5})");
}

TEST(Records, TellARunAsATree) {
    Outlaws::Session run{.gameMode = OutlawsGameMode::Hard};
    EXPECT_TRUE(run.isEmpty());
    EXPECT_TRUE(Outlaws::Sector().didReachEnd());
    Mission boss{.outlawsMission = Outlaws::MissionType::BossFight,
                 .display = {.code = "maxim"},
                 .applyDifficultyScaling = false};
    Outlaws::MapNode start{.nodeName = "0-0", .forwardNeighbors = {{"1-0", Vector3(1, 0, 2)}}};
    Outlaws::MapNode end{
        .nodeName = "1-0", .modifiers = {Outlaws::Modifier::Intel, Outlaws::Modifier::SOS}, .mission = boss};
    run.currentSector = Outlaws::Sector{.currentLocation = "0-0", .map = {start, end}};
    Outlaws::Session read = fromJson<Outlaws::Session>(toJson(run, JsonStyle::Compact), "", JsonSource::Game);
    EXPECT_TRUE(equal(read, run));
    EXPECT_FALSE(read.currentSector->didReachEnd());
    // The mission read back is a copy of `boss`, so the node has to be found by what the mission
    // holds, not by its address.
    EXPECT_EQ(read.currentSector->findNode(boss)->nodeName, "1-0");
    EXPECT_EQ(read.currentSector->findNode(Mission())->nodeName, "0-0") << "the start has no mission";
    // The compact text leaves false out, so the value has to come back from a missing entry.
    EXPECT_FALSE(read.currentSector->bossMission()->applyDifficultyScaling);
}
}  // namespace records_test
