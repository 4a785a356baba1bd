#pragma once

#include "engine/data/value_type.h"

enum class BattleEndResult;
struct BattleSession;
struct Mission;

NAMED_ENUM(ScoreGrade, Unknown, F, D, C, B, A, S, SPlus);

/// How well a battle was fought. Missiles that hit, missiles that hit in a row and a whole hull each earn a third of
/// the full score; a quick victory multiplies it, and anything but a victory leaves little of it.
struct BattleScore {
    static constexpr int baseMaxScore = 150000, baseVictoryBonus = 10000;

    /// The hit points are those of the flagship at the end.
    static BattleScore of(BattleEndResult result, const Mission& mission, const BattleSession& session, float currentHp,
                          float maxHp);
    /// The grade for a part of the full score, 0 to 1 or more.
    static ScoreGrade getGrade(double ratio);
    /// The least part of the full score that earns this grade.
    static double threshold(ScoreGrade grade);

    float ratio() const { return finalScore / baseMaxScore; }
    ScoreGrade grade() const { return getGrade(double(finalScore) / baseMaxScore); }

    /// The part of the missiles that have hit, from 0 to 1.
    float accuracy = 1;
    /// Hit points that the flagship has lost.
    float playerDamage = 0;
    int accuracyScore = 0, comboScore = 0, damageScore = 0;
    float timeMultiplier = 1;
    int victoryBonus = 0, difficultyBonus = 0;
    float finalScore = 0;
};
