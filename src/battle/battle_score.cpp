/*
 * Turns the counts of a battle into points, and points into a grade. Accuracy, combo and hull are
 * scored first, then the time multiplier, victory bonus and difficulty are applied in that order.
 * Grades compare the result with the full score before bonuses, so a ratio can exceed 1.
 */
#include "battle/battle_score.h"

#include <algorithm>

#include "battle/mission_difficulty_service.h"
#include "combat/battle_state.h"
#include "engine/data/per_value.h"
#include "foundation/records/mission.h"
#include "foundation/records/player_stats.h"

static constexpr int third = BattleScore::baseMaxScore / 3;
static constexpr float lostTimeMultiplier = 0.2f;

static float timeMultiplierOf(bool isVictory, float gameTime, int parTime) {
    // Without any time played there is neither a bonus nor a cut, even after a defeat.
    if (gameTime <= 0) return 1;
    // With a par of 300, a victory after 150 gives 1.5; from 300 on it stays 1.
    return isVictory ? std::max(1.f, 2 - gameTime / float(std::max(1, parTime))) : lostTimeMultiplier;
}

BattleScore BattleScore::of(BattleEndResult result, const Mission& mission, const BattleSession& session,
                            float currentHp, float maxHp) {
    BattleScore score;
    bool isVictory = result == BattleEndResult::Victory;
    if (auto fired = int(session.projectilesFired.size())) {
        score.accuracy = std::clamp(float(session.projectileHits) / float(fired), 0.f, 1.f);
        // Multiplied before the whole-number division, which would otherwise lose the fraction: a
        // combo of 4 in 20 shots earns 10000.
        score.comboScore = std::max(0, session.maxComboCount) * third / fired;
    }
    score.accuracyScore = int(score.accuracy * third);
    // Hull taken by the story is not held against the player: 650 left of 1000, with 100 so taken,
    // counts as 250 lost and earns 37500.
    score.playerDamage = std::max(0.f, maxHp - std::max(0.f, currentHp) - session.hullTakenByStory);
    if (maxHp > 0) score.damageScore = int((1 - score.playerDamage / maxHp) * third);

    score.timeMultiplier = timeMultiplierOf(isVictory, session.gameTime, mission.parTime);
    if (isVictory) score.victoryBonus = baseVictoryBonus;
    else  // on each part, and once more on their sum
        for (int* points : {&score.accuracyScore, &score.comboScore, &score.damageScore})
            *points = int(score.timeMultiplier * float(*points));

    float sum = score.timeMultiplier * float(score.accuracyScore + score.comboScore + score.damageScore) +
                float(score.victoryBonus);
    score.difficultyBonus = int(sum * MissionDifficultyScoreMultiplier::getMultiplier(mission.difficulty) - sum);
    score.finalScore = sum + float(score.difficultyBonus);
    return score;
}

double BattleScore::threshold(ScoreGrade grade) {
    static constexpr PerValue<ScoreGrade, double> thresholds{0., 0., 0.06, 0.22, 0.48, 0.68, 0.84, 0.95};
    return thresholds[grade];
}

// Walks down from the top until a threshold is met: 0.7 passes SPlus and S and stops at A. F ends
// the walk, so even a negative ratio gets F.
ScoreGrade BattleScore::getGrade(double ratio) {
    ScoreGrade grade = ScoreGrade::SPlus;
    while (grade != ScoreGrade::F && ratio < threshold(grade)) grade = ScoreGrade(int(grade) - 1);
    return grade;
}
