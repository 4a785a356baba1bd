/*
 * Fills the screen that closes a run, first with its totals and then with its rewards.
 * presentResults sets the totals and turns the screen on, bindRewards supplies the list, and
 * presentRewards switches from one to the other. The buttons only raise events, so whoever listens
 * decides when to take the next step.
 */
#include "outlaws/results/outlaws_result_ui_controller.h"

#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<OutlawsResultUIController> registered;

void RunTotal::fields(Fields& f) {
    f("name", name);
    f("value", value);
    f("isMoney", isMoney);
    f("isBest", isBest);
}

void OutlawsResultModel::fields(Fields& f) {
    f("title", title);
    f("mode", mode);
    f("colour", colour);
    f("totals", totals);
    f("showsRewards", showsRewards);
    f("rewards", rewards);
}

OutlawsResultUIController::OutlawsResultUIController() : UIController("OutlawsResults") {
    screen.on("next", [this] { onNextPressed.raise(); });
    screen.on("finish", [this] { onFinishPressed.raise(); });
    screen.on("explain", [this](const RewardItemViewHolder& reward) { reward.explain(*this); });
}

static std::string titleOf(const Outlaws::Session& run) {
    // OneShot has one title, whatever is left of the hull. In other modes, hull left at the end
    // means a completed tutorial.
    if (run.gameMode == OutlawsGameMode::OneShot) return "outlaws_map_result_game_over_alt";
    return run.currentShipHp > 0 ? "outlaws_map_result_tutorial_complete" : "outlaws_map_result_game_over";
}

void OutlawsResultUIController::presentResults(const Outlaws::Session& run) {
    const OutlawsStats::Best& best = PrefsService::playerProfile().outlaws.best;
    auto total = [](const char* name, double value, double before) {
        // An equal total is no best: 12 kills against 12 is not marked, 13 is.
        return RunTotal{.name = std::string("outlaws_map_result_") + name, .value = value, .isBest = value > before};
    };
    model.title = titleOf(run);
    model.mode = OutlawsGameModeExtensions::getLabel(run.gameMode);
    model.colour = run.gameMode == OutlawsGameMode::OneShot ? "Unique" : "warn";
    model.totals = {total("locations", run.missions, best.missions),
                    total("missions", run.completeMissions, best.completeMissions),
                    total("bounties", run.totalSectors, best.sectors), total("kills", run.shipKills, best.shipKills),
                    total("earnings", run.totalMoney, best.earnings)};
    // Earnings have to stay last in the list, or another total would be marked as money.
    model.totals.back().isMoney = true;
    // The rewards are left alone here, so they can be bound before or after this call.
    model.showsRewards = false;
    setEnabled(true);
    playSound("Sound/ui_grade_defeat");
}

void OutlawsResultUIController::bindRewards(const std::vector<Reward>& rewards) {
    model.rewards.clear();
    for (const Reward& reward : rewards)
        if (reward.type == ResourceType::Generic || reward.amount() > 0)
            model.rewards.push_back(RewardItemViewHolder::of(reward));
}

void OutlawsResultUIController::presentRewards() {
    // Changes only the view, so the rewards should be bound by now, or the list shows what it held
    // before.
    model.showsRewards = true;
    playSound("Sound/ui_claim_flourish");
}
