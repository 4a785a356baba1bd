/*
 * Checks what the generators of an Outlaws run produce: sectors, names, maps, modifiers, missions,
 * rewards, veterans and loot. The results are random, so a test repeats a draw and compares the
 * set of what came out, counts over many draws within a tolerance, or scripts the random number.
 * Sessions and maps are mostly built by hand and passed to the generators directly. Which ships
 * and bosses come up also depends on the story progress in the saves.
 */
#include <gmock/gmock.h>

#include <regex>
#include <set>

#include "engine/math/random.h"
#include "foundation/records/episode.h"
#include "outlaws/outlaws_content_generator.h"
#include "outlaws/outlaws_run.h"
#include "tests/foundation/saves_fixture.h"

using namespace OutlawsContentGenerator;
using enum Outlaws::Modifier;
using Mode = OutlawsGameMode;
using Outlaws::HazardType, Outlaws::MissionType, testing::ElementsAre, testing::IsSupersetOf;

struct OutlawsContentTest : SavesTest {
    static Outlaws::Session run(Mode mode, int threat = 0, int sectors = 0) {
        return {.gameMode = mode, .totalSectors = sectors, .currentSector = Outlaws::Sector{.threatLevel = threat}};
    }
    static Map mapOf(size_t size) {
        Map map(size);
        for (size_t i = 0; i < size; ++i) map[i].nodeName = std::to_string(i) + "-0";
        return map;
    }
    /// All that comes out in so many draws.
    template <class Draw> static auto drawn(int times, Draw draw) {
        // A set sorts and drops duplicates, so expectations list values in ascending order,
        // enumerators in the order of their declaration. A value that comes up with chance p is
        // missed with (1 - p)^times: at one in four and 100 draws that is about 3 in 10^13.
        std::set<decltype(draw())> seen;
        for (int i = 0; i < times; ++i) seen.insert(draw());
        return seen;
    }
    static void completeStory() {
        // The list and each episode in it are copies, so the flag reaches the saves through
        // saveMissionProgress and not by being set here.
        for (Episode episode : std::vector(PrefsService::playableEpisodes()))
            for (Mission& mission : episode.missions()) {
                mission.isCompleted = true;
                PrefsService::saveMissionProgress(mission);
            }
    }
};

TEST_F(OutlawsContentTest, SectorsHaveTheThreatOfTheirModeAndNamesTheirForm) {
    auto threats = [](Mode mode) { return drawn(100, [=] { return generateSector(mode).initialThreatLevel; }); };
    EXPECT_THAT(threats(Mode::Tutorial), ElementsAre(2));
    EXPECT_THAT(threats(Mode::Normal), ElementsAre(3, 4, 5, 6));
    EXPECT_THAT(threats(Mode::OneShot), ElementsAre(7, 8, 9));
    const std::pair<std::function<std::string()>, std::regex> names[]{
        {[] { return generateSector(Mode::Normal).name; }, std::regex("[0-8]{4}-[A-Z]{2} sector_[a-z_]+")},
        {generateFreeportName, std::regex("\\w+ \\w+ [A-Z][a-z]+-\\d{1,2}")},
        {generateBaseDefenseStructureName, std::regex("(\\w+ )?\\w+ [A-Z]-\\d{1,3}")}};
    for (auto& [generate, form] : names)
        for (const std::string& name : drawn(100, generate)) EXPECT_TRUE(std::regex_match(name, form)) << name;
    // The language changes only after the patterns above were checked. In them \w need not match
    // the bytes of Chinese characters, so here just the spaces are counted: the words run
    // together, and one space is left.
    currentLanguage = DisplayLanguage::ChineseSimplified;
    for (const std::string& name : drawn(100, generateBaseDefenseStructureName))
        EXPECT_EQ(std::ranges::count(name, ' '), 1) << name << ": only before its number";
}

TEST_F(OutlawsContentTest, EveryNodeOfAMapLiesOnAWayToItsBoss) {
    const std::tuple<Mode, size_t, size_t> sizes[]{
        {Mode::Tutorial, 6, 6}, {Mode::Normal, 5, 8}, {Mode::Hard, 6, 10}, {Mode::OneShot, 5, 11}};
    for (auto& [mode, least, most] : sizes)
        for (int i = 0; i < 1000; ++i) {
            const Map map = generateMap(mode);
            ASSERT_TRUE(map.size() >= least && map.size() <= most) << nameOf(mode) << " " << map.size();
            ASSERT_TRUE(map.front().nodeName == "0-0" && map.front().backwardNeighbors.empty());
            ASSERT_TRUE(map.back().nodeName.ends_with("-0") && map.back().forwardNeighbors.empty());
            for (const Outlaws::MapNode& node : map) {
                // Just the first node may lack a way in and just the last a way out. As each
                // forward link leads to a later node, checked below, whoever keeps going forward
                // must end at the boss.
                ASSERT_TRUE(&node == &map.front() || !node.backwardNeighbors.empty());
                ASSERT_TRUE(&node == &map.back() || !node.forwardNeighbors.empty());
                for (auto& [name, place] : node.forwardNeighbors) {
                    auto next = std::ranges::find(map, name, &Outlaws::MapNode::nodeName);
                    // The subtraction gives the node's own index: from map[2] a link may lead to
                    // map[3] or later, never back or to itself, which rules out circles.
                    ASSERT_TRUE(next != map.end() && next > map.begin() + (&node - map.data()));
                    ASSERT_TRUE(next->backwardNeighbors.contains(node.nodeName));
                    ASSERT_EQ(Vector3(place), Vector3(next->nodePos));
                    const Vector3 from(node.nodePos), to(place);
                    for (const Outlaws::MapNode& other : map) {
                        // How much longer the way becomes if it passes through the other node; 0
                        // means that the node lies right on the line. For a way from (0, 0) to
                        // (20, 0), a node at (10, 3) adds 0.88 and fails, one at (10, 4) adds 1.54
                        // and passes.
                        const float detour = distance(from, Vector3(other.nodePos)) +
                                             distance(Vector3(other.nodePos), to) - distance(from, to);
                        ASSERT_TRUE(&other == &node || &other == &*next || detour > 1)
                            << "the way lies under another node, and seems to lead there";
                    }
                }
                for (const Outlaws::MapNode* other = map.data(); other != &node; ++other)
                    ASSERT_GE(distance(Vector3(node.nodePos), Vector3(other->nodePos)), 11.9f)
                        << "they cover each other";
            }
        }
}

TEST_F(OutlawsContentTest, EverySectorCanBeFoughtThroughAlsoWhenItWasSaved) {
    for (Mode mode : {Mode::Tutorial, Mode::Normal, Mode::Hard, Mode::OneShot}) {
        Outlaws::Session session = OutlawsRun::begin(mode);
        for (int i = 0; i < 100; ++i) {
            OutlawsRun::enterNextSector(session);
            const std::string text = PrefsData::serialize(session);
            session = fromJson<Outlaws::Session>(text, "a saved run");
            ASSERT_TRUE(OutlawsRun::isWhole(*session.currentSector)) << text;
            // Writing the loaded run again must give the same text, which shows that reading
            // dropped or changed nothing of what is written.
            ASSERT_EQ(PrefsData::serialize(session), text);
        }
    }
}

TEST_F(OutlawsContentTest, ModifiersKeepTheirCapsAndNeverMeetTheirOpposites) {
    // In the order of the enumeration.
    const std::pair<Mode, std::array<int, 8>> caps[]{{Mode::Normal, {1, 2, 2, 1, 1, 1, 1, 1}},
                                                     {Mode::Hard, {1, 2, 2, 3, 3, 2, 2, 2}},
                                                     {Mode::OneShot, {2, 2, 2, 3, 3, 2, 2, 2}}};
    for (auto& [mode, cap] : caps) {
        // The highest count of each modifier in any of the 200 maps. It must equal the cap in the
        // end, so a modifier that never reaches its cap fails just like one that exceeds it.
        std::array<int, 8> most{};
        for (int i = 0; i < 200; ++i) {
            Map map = mapOf(11);
            generateMapModifiers(map, mode);
            ASSERT_TRUE(map.front().modifiers.empty() && map.back().modifiers.empty());
            ASSERT_TRUE(has(map[1].modifiers, Freeport));
            std::array<int, 8> counts{};
            for (auto& node : map) {
                auto both = [&](auto a, auto b) { return has(node.modifiers, a) && has(node.modifiers, b); };
                ASSERT_FALSE(both(SOS, HighRisk) || both(SOS, Intel) || both(Hazard, Merchant));
                if (has(node.modifiers, Freeport))
                    ASSERT_EQ(node.modifiers.size(), both(Freeport, ArmedTransport) ? 2u : 1u);
                for (auto modifier : node.modifiers)
                    most[size_t(modifier)] = std::max(most[size_t(modifier)], ++counts[size_t(modifier)]);
            }
            // The other modifiers may stay below their cap in a single map; the count of freeports
            // is fixed.
            ASSERT_EQ(counts[size_t(Freeport)], cap[size_t(Freeport)]) << "a map has all its freeports";
        }
        EXPECT_EQ(most, cap) << nameOf(mode);
    }
}

TEST_F(OutlawsContentTest, ModifiersDecideWhatIsPlayed) {
    using enum MissionType;
    auto types = [](Modifiers modifiers) { return drawn(60, [&] { return getMissionType(modifiers); }); };
    // MissionType is opened in this block and hides modifiers of the same name, such as Freeport,
    // so these are written in full.
    EXPECT_THAT(types({Outlaws::Modifier::SOS}), ElementsAre(BaseDefense, Fetch));
    EXPECT_THAT(types({Outlaws::Modifier::Intel, HighRisk}), ElementsAre(ConvoyAttack, Fetch));
    EXPECT_THAT(types({Outlaws::Modifier::Freeport}), ElementsAre(MissionType::Freeport));
    EXPECT_THAT(types({Hazard}), IsSupersetOf({Elimination, TimedElimination, ZoneAssault, Assassination}));
    EXPECT_THAT(getAvailableHazards(ConvoyAttack), ElementsAre(HazardType::ToxicSpill, HazardType::FastAsteroids,
                                                               HazardType::EMStorm, HazardType::GasNebula));
}

TEST_F(OutlawsContentTest, AMapGetsItsCostsAndBattles) {
    Map map = mapOf(5);
    map[1].modifiers = {Freeport};
    map[2].modifiers = {HighRisk, Hazard};
    generateMapCosts(map);
    generateMapMissions(map, run(Mode::Normal, 4));

    EXPECT_FALSE(map[0].mission);
    EXPECT_EQ(map[0].cost + map[3].cost + map[4].cost, 8 + 8 + 15);
    // Nodes 1 to 4 must have got a battle, for each is dereferenced here; only the start goes
    // without.
    const Mission &port = *map[1].mission, &risky = *map[2].mission, &plain = *map[3].mission, &boss = *map[4].mission;
    EXPECT_TRUE(port.skipResults && port.rewards.empty() && !port.pickup);
    EXPECT_EQ(
        std::ranges::count_if(risky.enemies, [](auto& ship) { return ship.display.veterancy == Veterancy::Seasoned; }),
        1);
    EXPECT_EQ(risky.escapeTimerSeconds, 25);
    EXPECT_EQ(plain.escapeTimerSeconds, 15);
    EXPECT_EQ(plain.display.code, "3-0");
    EXPECT_EQ(plain.difficulty, MissionDifficulty::Normal);
    EXPECT_TRUE(plain.pickup && plain.enemies.size() == 5 && plain.friendlies.size() == 3);
    EXPECT_EQ(boss.outlawsMission, MissionType::BossFight);
    for (const Mission* mission : {&port, &risky, &plain, &boss}) {
        EXPECT_THAT(mission->mapPaths, testing::Contains("Components/OutlawsMissionController"));
        EXPECT_EQ(mission->objective, MissionObjective::None) << "its script decides when it ends";
        EXPECT_EQ(mission->enemies.front().display.level, 4);
    }
}

TEST_F(OutlawsContentTest, TheModeScalesTheMoney) {
    for (auto [mode, least, most, bounty] : {std::tuple{Mode::Normal, 24375, 31875, 45000},
                                             {Mode::Hard, 32500, 42500, 60000},
                                             {Mode::OneShot, 40625, 53125, 75000}}) {
        Reward money = getMissionReward(MissionType::Elimination, mode).value();
        // Hard is the measure: Normal gives 3/4 of it and OneShot 5/4, so 32500 becomes 24375 and
        // 40625, and the bounty of 60000 becomes 45000 and 75000.
        EXPECT_EQ(std::pair(money.minAmount, money.maxAmount), std::pair(least, most));
        const Mission boss = generateBossMission(run(mode));
        EXPECT_EQ(boss.rewards.at(0).minAmount, bounty) << "it pays 1 more";
        EXPECT_EQ(boss.rewards.at(1).minAmount, 1) << "kits are no money";
        EXPECT_EQ(boss.difficulty, mode == Mode::Normal ? MissionDifficulty::Normal : MissionDifficulty::Hard)
            << "without one it would score nothing";
    }
    // Pickups scale differently: from Normal to Hard they grow by half, 6250 to 9375, where
    // mission rewards grow by a third.
    EXPECT_EQ(generateMoneyPickupAmount(Mode::Normal, {HighRisk}), std::pair(6250, 18750));
    EXPECT_EQ(generateMoneyPickupAmount(Mode::Hard, {HighRisk}), std::pair(9375, 28125));
}

TEST_F(OutlawsContentTest, TheStoryOpensHeavyShipsAndTheLastBoss) {
    auto bosses = [] {
        Outlaws::Session next = run(Mode::Normal);
        // Written in capitals although the codes are in small letters: firebird is still missing
        // from both results below, so the comparison ignores case.
        next.previousBoss = "FIREBIRD";
        return drawn(60, [&] { return generateBossMission(next).display.code; });
    };
    auto heavyShips = [] {
        return std::ranges::count_if(generateEnemyShips(300), [](auto& ship) {
            return std::regex_search(ship.prefabName, std::regex("hawk|condor|buzzard|drone"));
        });
    };
    auto neighbours = [] {
        return std::ranges::count_if(generateEnemyShips(1000), [](auto& ship) {
            return std::ranges::count(ship.abilityLoadout, "ability_perk_aura", &AbilityInventoryItem::prefabName) > 0;
        });
    };
    // The lambdas draw anew at each call, so the same ones sample the game before the story is
    // complete and after it.
    EXPECT_THAT(bosses(), ElementsAre("barracuda", "el_trio"));
    EXPECT_EQ(heavyShips(), 0);
    completeStory();
    EXPECT_THAT(bosses(), ElementsAre("barracuda", "el_trio", "maxim"));
    EXPECT_GT(heavyShips(), 0);
    EXPECT_GT(neighbours(), 10) << "the Escort who strengthens those around him is hardly ever met";
}

TEST_F(OutlawsContentTest, ASectorGetsItsLastBattleHoweverFewBossesThereAre) {
    Outlaws::Session next = run(Mode::Hard);
    // The previous boss is matched as a part of the code: barracuda, el_trio and firebird contain
    // an r and would be excluded, and maxim is still locked. With nobody left, the draw goes back
    // to those that are open.
    next.previousBoss = "r";  // it is in the code of all but the one whom the story has not opened
    EXPECT_THAT(drawn(60, [&] { return generateBossMission(next).display.code; }),
                ElementsAre("barracuda", "el_trio", "firebird"));
    EXPECT_TRUE(generateBossMission(next, "Levels/Outlaws").enemies.empty());
}

TEST_F(OutlawsContentTest, NoArmourTurnsMissilesIntoRepairsHoweverLongTheRun) {
    for (const Ship& enemy : generateMission(MissionType::Elimination, {}, run(Mode::Hard, 9, 500)).enemies) {
        // A resistance of 1 would cancel the damage and more would turn its sign, so after 500
        // sectors it must still lie below. Hit points have no such limit here and exceed 50 times
        // the normal hull.
        EXPECT_LT(enemy.armorDamageResistance, 1);
        EXPECT_GT(enemy.maxHitPoints, 50 * Ship::named(enemy.prefabName)->maxHitPoints);
    }
}

TEST_F(OutlawsContentTest, VeteransComeWithThreatAndProgress) {
    using enum Veterancy;
    // With a threat of 8 after 2 sectors, 30 of 100 are regulars, 18 seasoned, and in a one-shot run 13.5 aces.
    for (auto [mode, minimum, lot, level] : {std::tuple{Mode::Hard, Rookie, 0.29, Regular},
                                             {Mode::Hard, Rookie, 0.31, Seasoned},
                                             {Mode::Hard, Rookie, 0.49, Rookie},
                                             {Mode::OneShot, Rookie, 0.49, Ace},
                                             {Mode::OneShot, Seasoned, 0.19, Ace},
                                             {Mode::Normal, Regular, 0.31, Regular}}) {
        Ship ship;
        // The next random number is fixed to the lot, which is compared with the shares added up:
        // regulars below 0.30, seasoned below 0.48, and in a one-shot run aces below 0.615. From
        // Rookie upwards, 0.29 is a Regular, 0.31 Seasoned, and 0.49 stays a Rookie in Hard but
        // becomes an Ace in OneShot.
        Random::script({lot});
        // The minimum shifts the result as well: 0.19 gives an Ace from Seasoned upwards, though
        // it would be a Regular from Rookie upwards.
        generateVeterancy({&ship, 1}, run(mode, 8, 2), minimum);
        EXPECT_EQ(ship.display.veterancy, level) << nameOf(mode) << " " << lot;
    }
}

TEST_F(OutlawsContentTest, LootFollowsTheMode) {
    Ship carrier;
    carrier.lootLoadout.items = {{"pickup_turret", Ship::named("enemy_hawk")->lootLoadout.items.at("pickup_turret")},
                                 {"pickup_ammo", {0.5f, 1, {}}}};
    for (auto [mode, turretChance, withAmmo, withMoney, uncommon] : {std::tuple{Mode::Normal, 0.05f, 650, 0, 0},
                                                                     {Mode::Hard, 0.07f, 500, 500, 100},
                                                                     {Mode::OneShot, 0.32f, 500, 500, 200}}) {
        std::vector<Ship> ships(1000, carrier);
        // The sample is 1000 equal ships, so the expected numbers are thousandths. If ships are
        // drawn independently, a share of one half spreads by about 16, which makes the tolerance
        // of 80 roughly five times that.
        generateLoot(ships, mode, {}, true);
        auto count = [&](auto holds) { return double(std::ranges::count_if(ships, holds, &Ship::lootLoadout)); };
        EXPECT_FLOAT_EQ(ships[0].lootLoadout.getDropChance("pickup_turret"), turretChance);
        EXPECT_NEAR(count([](auto& loot) { return loot.getDropChance("pickup_ammo") == 1; }), withAmmo, 80);
        EXPECT_NEAR(count([](auto& loot) { return loot.getDropChance("pickup_money") == 1; }), withMoney, 80);
        EXPECT_NEAR(count([](auto& loot) { return loot.items.at("pickup_turret").minRarity == ItemRarity::Uncommon; }),
                    uncommon, 60);
    }
}

TEST_F(OutlawsContentTest, ARunPaysForSectorsKillsAndVictories) {
    for (auto [mode, sectors, kills, victories, money, kits] : {std::tuple{Mode::Normal, 3, 10, 5, 49500, 3},
                                                                {Mode::Hard, 2, 15, 6, 52800, 2},
                                                                {Mode::OneShot, 0, 0, 0, 0, 0}}) {
        // A sector pays 10000, a kill 200 and a victory 3500: 30000 + 2000 + 17500 = 49500. In
        // Hard the sum grows by a fifth: 20000 + 3000 + 21000 = 44000 becomes 52800.
        auto rewards = generateSessionRewards(
            {.gameMode = mode, .totalSectors = sectors, .shipKills = kills, .completeMissions = victories});
        EXPECT_EQ(std::pair(rewards.at(0).type, rewards.at(0).amount()), std::pair(ResourceType::MoneyBonus, money));
        // One kit for each sector. The entry is there even with an amount of 0, so money stays
        // first and kits second.
        EXPECT_EQ(std::pair(rewards.at(1).type, rewards.at(1).amount()), std::pair(ResourceType::UpgradeKit, kits));
    }
}
