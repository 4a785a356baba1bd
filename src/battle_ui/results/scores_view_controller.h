#pragma once

#include "battle/battle_score.h"
#include "engine/data/fields.h"
#include "engine/time/tween.h"

class AnyUIController;

/// What the score panel shows.
struct ScoreResultContainer {
    /// One thing that was measured, and what it earned.
    struct Block {
        std::string icon, title, value, points;
        bool isReached = false;
        void fields(Fields& f) {
            f("icon", icon);
            f("title", title);
            f("value", value);
            f("points", points);
            f("isReached", isReached);
        }
    };
    /// Where a grade begins on the bar.
    struct Step {
        std::string title, colour;
        Vector4 place;
        void fields(Fields& f) {
            f("title", title);
            f("colour", colour);
            f("place", place);
        }
    };
    std::vector<Block> blocks;
    std::vector<Step> steps;
    /// How much of the bar is filled, from 0 to 1.
    float bar = 0;
    std::string total, grade, gradeColour = "faint";
    bool isFinal = false, isFlaring = false, hasBonuses = false;
    int flares = 0, victoryBonus = 0, difficultyBonus = 0;
    void fields(Fields& f);
};

/// The first page of the results: accuracy, combo, damage and time count up one after the other and fill a bar, from
/// grade to grade, until the last one stands.
class ScoresViewController : public Scope {
public:
    ScoresViewController(AnyUIController& results, ScoreResultContainer& model) : results(results), model(model) {}
    ~ScoresViewController() override { end(); }

    /// Shows what was measured, and no points yet.
    void bind(BattleEndResult result, const BattleScore& score, const BattleSession& session);
    /// Ends when the final grade appears.
    Routine present();
    /// Shows all points and the final grade at once, also while `present` is under way.
    void presentAtOnce();

private:
    void moveBar(float ratio);
    void showGrade(ScoreGrade grade);
    void showEnd();
    /// Shows the points of a block.
    void showPoints(size_t block);
    void flare();

    AnyUIController& results;
    ScoreResultContainer& model;
    BattleScore score;
    /// Who leaves a battle undecided gets no grade.
    bool isGraded = false;
    std::array<int, 3> points{};
    ScoreGrade shownGrade = ScoreGrade::Unknown;
    Tween bar;
    Routine flaring;
};
