/*
 * Turns the score of a finished battle into the model of the score page and plays the count.
 * `bind` has to run first: it stops what is still moving, copies the score and sets up blocks and
 * grade steps. `present` then goes from block to block and moves the bar, whose callback also
 * updates the grade, while `presentAtOnce` skips all that. Both close with `showEnd`, which takes
 * its figures from `score` and not from the running sum.
 */
#include "battle_ui/results/scores_view_controller.h"

#include <algorithm>
#include <cmath>

#include "battle_ui/clock_texts.h"
#include "combat/battle_state.h"
#include "engine/interface/ui_controller.h"
#include "engine/interface/values.h"
#include "foundation/defaults_service.h"
#include "foundation/records/player_stats.h"

using ui::formatted;

static constexpr double blockSeconds = 0.35, flareSeconds = 0.5;
static constexpr Course barCourse{.seconds = 0.25, .curve = Curve::Linear};

void ScoreResultContainer::fields(Fields& f) {
    f("blocks", blocks);
    f("steps", steps);
    f("bar", bar);
    f("total", total);
    f("grade", grade);
    f("gradeColour", gradeColour);
    f("isFinal", isFinal);
    f("isFlaring", isFlaring);
    f("hasBonuses", hasBonuses);
    f("flares", flares);
    f("victoryBonus", victoryBonus);
    f("difficultyBonus", difficultyBonus);
}

static std::string titleOf(ScoreGrade grade) { return grade == ScoreGrade::SPlus ? "SS" : nameOf(grade); }
static std::string colourOf(ScoreGrade grade) { return "Grade" + nameOf(grade); }

void ScoresViewController::bind(BattleEndResult result, const BattleScore& battleScore, const BattleSession& session) {
    // Comes before the reset below, because a bar or flare still running would write into the
    // fresh model.
    stopRoutines();
    score = battleScore;
    points = {score.accuracyScore, score.comboScore, score.damageScore};
    isGraded = result == BattleEndResult::Victory || result == BattleEndResult::Defeat;
    shownGrade = ScoreGrade::Unknown;
    // Rounds to two places of a percentage: an accuracy of 0.87654 becomes 8765.4, then 8765, then
    // 87.65.
    double percent = std::nearbyint(double(score.accuracy) * 10000) / 100;
    model = {};
    // The order matters: the first three blocks share their index with `points`. The fourth has no
    // entry there and shows the time multiplier instead.
    model.blocks = {{"accuracy", "results_title_accuracy", formatted(percent, "") + "%", ""},
                    {"combo", "results_title_combo", std::to_string(session.maxComboCount), ""},
                    {"hull", "results_title_hull", std::to_string(int(score.playerDamage)), ""},
                    {"clock", "results_title_time", ClockTexts::formatSecondsToDisplay(session.gameTime), ""}};
    for (ScoreGrade grade :
         {ScoreGrade::D, ScoreGrade::C, ScoreGrade::B, ScoreGrade::A, ScoreGrade::S, ScoreGrade::SPlus}) {
        auto from = float(BattleScore::threshold(grade));
        model.steps.push_back({titleOf(grade), colourOf(grade), {from, 0, from, 1}});
    }
    model.total = "0";
    model.victoryBonus = score.victoryBonus;
    model.difficultyBonus = score.difficultyBonus;
}

/// While the points of one block count up, bar and total take in those of the block before.
Routine ScoresViewController::present() {
    int sum = 0;
    for (size_t i = 0; i < model.blocks.size(); ++i) {
        model.blocks[i].isReached = true;
        results.playSound("Sound/ui_grade_tick");
        moveBar(float(sum) / BattleScore::baseMaxScore);
        co_await seconds(blockSeconds);
        showPoints(i);
        // `sum` grows only after the total is shown. With points of 100, 200 and 300 the total
        // reads 0, 100, 300 and, at the time block, the final score.
        model.total = formatted(i < points.size() ? sum : int(score.finalScore), ",");
        if (i < points.size()) sum += points[i];
    }
    moveBar(score.ratio());
    // The callback of the bar would otherwise go on writing bar and grade after `showEnd` has set
    // the final ones.
    co_await bar.running();

    showEnd();
    // Only a graded F goes without bonuses and flare; a result without a grade is presented like a
    // passed one.
    model.hasBonuses = !isGraded || score.grade() != ScoreGrade::F;
    results.playSound(model.hasBonuses ? "Sound/ui_grade_victory" : "Sound/ui_grade_defeat");
    if (model.hasBonuses) flare();
}

void ScoresViewController::presentAtOnce() {
    stopRoutines();
    // The timer that would have ended the flare has just been stopped, so it is ended here.
    model.isFlaring = false;
    model.hasBonuses = true;
    showEnd();
}

/// The last block, the time, multiplies the others.
void ScoresViewController::showPoints(size_t block) {
    model.blocks[block].isReached = true;
    model.blocks[block].points =
        block < points.size() ? DefaultsService::getDefaultString("results_points", {formatted(points[block], ",")})
                              : "x " + formatted(score.timeMultiplier, "0.00");
}

// Sets each value outright instead of adding to it, so it may run again after a finished count.
void ScoresViewController::showEnd() {
    for (size_t i = 0; i < model.blocks.size(); ++i) showPoints(i);
    model.bar = std::clamp(score.ratio(), 0.f, 1.f);
    model.total = formatted(int(score.finalScore), ",");
    model.isFinal = true;
    showGrade(score.grade());
}

void ScoresViewController::moveBar(float ratio) {
    // Starts from where the bar stands. A move takes 0.25 seconds and a block 0.35, so one move is
    // over before the next begins.
    bar.start(*this, model.bar, std::clamp(ratio, 0.f, 1.f), barCourse, [this](float now) {
        model.bar = now;
        ScoreGrade reached = BattleScore::getGrade(now);
        // Has to be asked before `showGrade`, which overwrites `shownGrade`. The comparison relies
        // on the grades being declared in rising order: reaching D does not flare, reaching C
        // does.
        if (reached != shownGrade && reached >= ScoreGrade::C) flare();
        showGrade(reached);
    });
}

void ScoresViewController::showGrade(ScoreGrade grade) {
    shownGrade = grade;
    model.grade = isGraded ? titleOf(grade) : "results_no_grade";
    model.gradeColour = isGraded ? colourOf(grade) : "faint";
}

void ScoresViewController::flare() {
    model.isFlaring = true;
    ++model.flares;
    // The timer of an earlier flare would otherwise cut this one short.
    flaring.stop();
    flaring = after(*this, flareSeconds, [this] { model.isFlaring = false; });
}
