/*
 * Checks the two sums drawn up when a battle ends: the score with its grade, and the rewards that
 * are paid. Both are worked out from plain records, a mission, a session and a result, so no scene
 * runs here. Rewards go through two steps: calculateFinalRewards settles what each one pays, then
 * summedUp merges them by type for the display.
 */
#include "battle/battle_rewards.h"
#include "battle/battle_score.h"
#include "combat/battle_state.h"
#include "foundation/records/mission.h"
#include "foundation/records/player_stats.h"
#include "tests/engine/recorder.h"

using enum BattleEndResult;

TEST(BattleScore, OfSomeBattles) {
    constexpr auto normal = MissionDifficulty::Normal;
    // The rows are meant to be compared. Hard pays half as much again as normal, 240000 against
    // 160000. Twice the par time and no par time at all both end at 70000, while a quarter of it
    // adds 45000. Zero missiles, zero par time and zero seconds must still give a number, for NaN
    // would fail the comparison.
    const struct {
        const char* what;
        BattleEndResult result;
        MissionDifficulty difficulty;
        int fired, hits, combo;
        float hull, seconds;
        int parTime;
        float score;
        ScoreGrade grade;
    } cases[] = {
        {"flawless, in par time", Victory, normal, 10, 10, 10, 500, 200, 200, 160000, ScoreGrade::SPlus},
        {"the same, lost", Defeat, normal, 10, 10, 10, 500, 200, 200, 6000, ScoreGrade::F},
        {"the same, hard", Victory, MissionDifficulty::Hard, 10, 10, 10, 500, 200, 200, 240000, ScoreGrade::SPlus},
        {"the same, unrated", Victory, MissionDifficulty::Unknown, 10, 10, 10, 500, 200, 200, 0, ScoreGrade::F},
        {"in a quarter of the time", Victory, normal, 10, 5, 2, 250, 50, 200, 115000, ScoreGrade::A},
        {"in twice the time", Victory, normal, 10, 5, 2, 250, 400, 200, 70000, ScoreGrade::C},
        {"without a par time", Victory, normal, 10, 5, 2, 250, 50, 0, 70000, ScoreGrade::C},
        {"no missile fired", Victory, normal, 0, 0, 0, 500, 200, 200, 110000, ScoreGrade::A},
        {"all missed, hull below nothing", Victory, normal, 5, 0, 0, -40, 200, 200, 10000, ScoreGrade::D},
        {"left before the clock ran", Retreat, normal, 0, 0, 0, 500, 0, 200, 100000, ScoreGrade::B},
    };
    for (auto& c : cases) {
        Mission mission{.parTime = c.parTime, .difficulty = c.difficulty};
        BattleSession session{.gameTime = c.seconds, .maxComboCount = c.combo, .projectileHits = c.hits};
        session.projectilesFired.resize(size_t(c.fired));
        BattleScore score = BattleScore::of(c.result, mission, session, c.hull, 500);
        EXPECT_NEAR(score.finalScore, c.score, 1) << c.what;
        EXPECT_EQ(score.grade(), c.grade) << c.what;
    }
    // The hull has lost 250 of 500, less than the 300 taken by the story. The difference of -50
    // counts as no damage, so the score for the hull is the full 50000.
    const BattleScore mended = BattleScore::of(Victory, {}, {.hullTakenByStory = 300}, 250, 500);
    EXPECT_EQ(mended.playerDamage, 0) << "some of what the story has taken was mended since";
    EXPECT_EQ(mended.damageScore, 50000);
    EXPECT_EQ(BattleScore::getGrade(0.22), ScoreGrade::C);
    EXPECT_EQ(BattleScore::getGrade(0.2199), ScoreGrade::D);
}

TEST(BattleRewards, WhatFiveHundredCreditsPay) {
    const struct {
        BattleEndResult result;
        bool isCompleted, victoryOnly, isRepeatable, ignoreMultipliers;
        // One credit comes on top of the share: a victory pays 500 + 1, a first retreat a quarter,
        // 125 + 1, and a defeat or a repeated retreat a tenth, 50 + 1. Ignoring the multipliers
        // gives a defeat the whole sum, but does not help a reward that is for victories only.
        int paid;
    } cases[] = {
        {Victory, false, false, true, false, 501}, {Defeat, false, false, true, false, 51},
        {Retreat, false, false, true, false, 126}, {Retreat, true, false, true, false, 51},
        {Defeat, true, false, true, true, 501},    {Retreat, false, true, true, true, 0},
        {Victory, true, false, false, false, 0},
    };
    for (auto& c : cases) {
        Reward reward(ResourceType::Money, 500, 1, c.isRepeatable, c.ignoreMultipliers);
        reward.victoryOnly = c.victoryOnly;
        EXPECT_EQ(reward.amount(), 500) << "somebody has looked at it before the battle";
        auto rewards =
            BattleRewards::calculateFinalRewards(c.result, {.isCompleted = c.isCompleted, .rewards = {reward}});
        // A reward that pays nothing stays in the list with an amount of 0, and it is summedUp
        // that leaves it out.
        EXPECT_EQ(rewards.at(0).amount(), c.paid) << &c - cases;
        EXPECT_EQ(BattleRewards::summedUp(rewards).size(), c.paid > 0) << &c - cases;
    }
}

TEST(BattleRewards, AreRolledSortedAndShownAsSums) {
    // The amount is drawn from 100 to 100000, so the test cannot know it. It compares the shown
    // sum with the drawn reward plus 80, which is the other 79 with its extra credit.
    Reward drawn(ResourceType::Money, 100);
    drawn.maxAmount = 100000;
    Mission mission{.rewards = {{ResourceType::MoneyBonus, 9},
                                drawn,
                                {ResourceType::UpgradeKit, 5, 0},
                                {ResourceType::Money, 79},
                                Reward::item(1)}};
    auto rewards = BattleRewards::calculateFinalRewards(Victory, mission);
    auto shown = BattleRewards::summedUp(std::vector(rewards));
    ASSERT_EQ(shown.size(), 3) << "a chance of 0 is none";
    EXPECT_EQ(shown[0].type, ResourceType::Generic);
    EXPECT_EQ(shown[1].amount(), rewards[1].amount() + 80) << "a copy shows what is paid";
    EXPECT_EQ(shown[2].amount(), 10);

    mission.isCompleted = true;
    shown = BattleRewards::summedUp(BattleRewards::calculateFinalRewards(Victory, mission));
    EXPECT_EQ(shown.at(0).type, ResourceType::Generic) << "what was found is listed the second time, too";
}
