/*
 * Runs the results screen when a battle ends. An end report from `BattleNews` starts one routine
 * that waits, fills the model from the battle services, turns the screen on, walks through the
 * stages Title, Glide and Score, and hands over to `scores` for the count. The handlers `skip` and
 * `next` move the same model on from outside that routine. `presenting` holds the running
 * sequence, so that a new presentation or a skip can stop it. `result` is stored before a sequence
 * starts, because title, music and scores all read it.
 */
#include "battle_ui/results/results_ui_controller.h"

#include "battle/battle_rewards.h"
#include "battle/battle_state_service.h"
#include "combat/battle_mission.h"
#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/fleet_rank.h"

static const RegisterComponent<ResultsUIController> registered;

/// The title appears, stands, and glides to its place.
static constexpr double titleAppears = 0.25, titleStands = 1.5, titleGlides = 0.5;
static constexpr double sparkleSeconds = 0.8;
static constexpr const char* backdropLook = "backdrop";

RewardItemViewHolder RewardItemViewHolder::of(const Reward& reward) {
    // Given a pointer, `std::any_cast` returns null instead of throwing when the data is of
    // another type, so this only tests whether the reward is an `Unlockable`.
    const bool isKind = std::any_cast<Unlockable>(&reward.data);
    return {.icon = reward.image(),
            .colour = reward.color(),
            .title = reward.typeLabel(),
            .description = reward.description(),
            .caption = reward.type == ResourceType::UpgradeKit ? StringExtensions::upgradeKitsFor(reward.amount())
                                                               : reward.typeLabel(),
            .amount = reward.amount(),
            .note = isKind ? "title_unlocked" : "title_kept"};
}

void RewardItemViewHolder::explain(Component& screen) const {
    screen.engine().interface->ask(screen,
                                   {.title = title, .text = description, .answers = {"btn_close"}, .icon = icon});
}

void ResultsModel::fields(Fields& f) {
    f("stage", stage);
    f("title", title);
    f("colour", colour);
    f("mission", mission);
    f("picture", picture);
    f("isSparkling", isSparkling);
    f("canSkip", canSkip);
    f("canRetry", canRetry);
    f("scores", scores);
    f("rewards", rewards);
}

void ResultsUIController::onCreate() {
    BattleNews::current().onResultsDue.subscribe(
        *this, [this](BattleEndResult ended, float delay) { presentResults(ended, delay); });
}

ResultsUIController::ResultsUIController() : UIController("Results") {
    on("skip", &ResultsUIController::skip);
    on("next", &ResultsUIController::next);
    screen.on("explain", [this](const RewardItemViewHolder& reward) { reward.explain(*this); });
    screen.on("retry", [] { BattleStateService::instance()->restart(); });
    screen.on("finish", [] { BattleStateService::instance()->finish(); });
}

namespace {
struct Outcome {
    const char *title, *colour, *music;
};
}  // namespace

// Results without a case of their own still get an outcome: they share colour and music with the
// retreat, under another title.
static Outcome outcomeOf(BattleEndResult result) {
    switch (result) {
    case BattleEndResult::Victory: return {"title_victory", "warn", "Music/victory"};
    case BattleEndResult::Defeat: return {"title_defeat", "dim", "Music/defeat"};
    case BattleEndResult::Retreat: return {"title_retreat", "text", "Music/mission_over"};
    default: return {"title_mission_over", "text", "Music/mission_over"};
    }
}

Routine ResultsUIController::presentResults(BattleEndResult ended, double delay) {
    result = ended;
    // The old sequence has to stop before the new one starts, or both would write to the same
    // model.
    presenting.stop();
    return presenting = presentAll(delay);
}

Routine ResultsUIController::presentTitleOnly(BattleEndResult ended, double delay) {
    result = ended;
    presenting.stop();
    return presenting = presentTitle(delay);
}

Routine ResultsUIController::presentTitle(double delay) {
    if (delay > 0) co_await seconds(delay);
    // A mission's own text replaces only the word, and the colour still follows the result. After
    // `closeChapter`, a victory reads "title_mission_over" in the colour "warn", and does not
    // sparkle.
    model.title = victoryTitleText.empty() ? outcomeOf(result).title : victoryTitleText;
    model.colour = outcomeOf(result).colour;
    model.stage = ResultsStage::Title;
    model.isSparkling = result == BattleEndResult::Victory && victoryTitleText.empty();
    // The timer runs beside this routine, which ends 0.25 seconds after the title appears, while
    // the sparkle lasts 0.8.
    after(*this, sparkleSeconds, [this] { model.isSparkling = false; });
    // Title, colour and stage are set by now, so the screen opens on the new values.
    setEnabled(true);
    engine().drawing.looks[backdropLook].set(*this, true, 1);
    playSound("Sound/ui_end_card");
    co_await seconds(titleAppears);
}

void ResultsUIController::onDisable() {
    UIController::onDisable();
    // The counterpart to the call in `presentTitle`, with the same look and the same owner.
    engine().drawing.looks[backdropLook].set(*this, false);
}

// Both strings are read while the results are being presented, so this has to be called before
// that.
void ResultsUIController::closeChapter() {
    victoryTitleText = "title_mission_over";
    victoryMusic = "Music/mission_over";
}

/// A fanfare, then something quiet for as long as the player reads.
Routine ResultsUIController::playMusic() {
    SoundSetting music{.channel = SoundChannel::Music, .owner = *this, .fadeOut = 1};
    const std::string fanfare = victoryMusic.empty() ? outcomeOf(result).music : victoryMusic;
    engine().sound.play(fanfare, music);
    // The wait is taken from the length of the piece itself. The same setting is then altered and
    // used again, so looping and the slow fade-in apply to the second piece only.
    co_await seconds(engine().sound.length(fanfare));
    music.loop = true;
    music.fadeIn = 2;
    engine().sound.play("Music/results", music);
}

Routine ResultsUIController::presentAll(double delay) {
    if (delay > 0) co_await seconds(delay);
    // Comes after the delay, so score and rewards are read as they stand when the screen comes up.
    bind();
    // Started without `co_await`, so the titles do not wait for the fanfare to end.
    playMusic();
    model.canSkip = true;
    // The delay has been waited out above, hence the 0. Glide follows after 0.25 + 1.5 = 1.75
    // seconds and Score half a second later, at 2.25.
    co_await presentTitle(0);
    co_await seconds(titleStands);
    model.stage = ResultsStage::Glide;
    co_await seconds(titleGlides);
    model.stage = ResultsStage::Score;
    model.canSkip = false;
    co_await scores.present();
}

void ResultsUIController::bind() {
    BattleStateService& battle = *BattleStateService::instance();
    const BattleMission& mission = *BattleMission::instance();
    model.mission = mission.missionName();
    model.picture = mission.missionConfig.display.imagePath;
    scores.bind(result, battle.score(), BattleTrackingService::instance()->session);
    // The loop below only adds tiles, so without this a second presentation would show the rewards
    // of the first one, too.
    model.rewards.clear();
    for (const Reward& reward : BattleRewards::summedUp(battle.finalRewards())) {
        RewardItemViewHolder& tile = model.rewards.emplace_back(RewardItemViewHolder::of(reward));
        // The bonus stands beside the pay, which is credits, too.
        if (reward.type == ResourceType::MoneyBonus)
            tile.caption = DefaultsService::getDefaultString("title_currency_credits_bonus");
    }
    model.canRetry = battle.canRetry();
}

void ResultsUIController::skip() {
    model.stage = ResultsStage::Score;
    model.canSkip = model.isSparkling = false;
    scores.presentAtOnce();
    // Without this the sequence would go on and could set the stage back from Score to Glide.
    presenting.stop();
    engine().interface->layOut();
    screen.settle();
}

void ResultsUIController::next() {
    // The count may still be running when the player moves on; this puts the final figures in
    // place first.
    scores.presentAtOnce();
    model.stage = ResultsStage::Rewards;
    if (!model.rewards.empty()) playSound("Sound/ui_claim_flourish");
}
