/*
 * Turns the saved fleet ranks into a row of cells, brings the player's own rank into view and pays
 * out what he has earned. refresh() rebuilds the cells from FleetRanks and PrefsService; onStart()
 * and claimAllRewards() both go through it, so the row follows the saves instead of being patched
 * cell by cell. Only onStart() scrolls, and it needs the finished row to find the rank.
 */
#include "hangar/screens/fleet_rank_view_controller.h"

#include <algorithm>

#include "foundation/records/fleet_rank.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/progress/fleet_ranks.h"

static const RegisterComponent<FleetRankViewController> registered;

void FleetRankViewHolder::fields(Fields& f) {
    f("rank", rank);
    f("currencyIcon", currencyIcon);
    f("unlocked", unlocked);
    f("unlockedIcon", unlockedIcon);
    f("description", description);
    f("amount", amount);
    f("isInactive", isInactive);
    f("isHighlighted", isHighlighted);
    f("isClaimed", isClaimed);
}

void FleetRanksModel::fields(Fields& f) {
    f("currentRank", currentRank);
    f("progress", progress);
    f("ranks", ranks);
    f("canClaim", canClaim);
    f("claimed", claimed);
}

FleetRankViewController::FleetRankViewController() : UIController("FleetRanks") {
    on("claimAll", &FleetRankViewController::claimAllRewards);
    on("explain", &FleetRankViewController::explain);
    screen.on("explainReward", [this](const RewardItemViewHolder& reward) { reward.explain(*this); });
    screen.on("continue", [this] { model.claimed.clear(); });
    screen.on("close", [this] { object().destroy(); });
}

void FleetRankViewController::onStart() {
    refresh();
    playSound("Sound/ui_rank_open");
    if (model.ranks.empty() || !engine().interface) return;
    engine().interface->layOut();  // the cells are made there
    auto distance = [this](const FleetRankViewHolder& rank) { return std::abs(rank.rank - model.currentRank); };
    // The current rank may have no cell, as rank 0 is left out, so the closest one is taken. With
    // ranks 1 to 10 and a current rank of 0, that is index 0.
    long nearest = std::ranges::min_element(model.ranks, {}, distance) - model.ranks.begin();
    // In the middle, with what is behind the player at its left and what is ahead of him at its right.
    constexpr long beside = 3;
    // Revealing a cell on each side keeps the nearest one between them. The clamp holds both
    // inside the row: for index 1 of 10 cells, -2 becomes 0 and 4 stays.
    for (long cell : {nearest - beside, nearest + beside})
        screen.reveal("rank " +
                      std::to_string(model.ranks[size_t(std::clamp(cell, 0L, std::ssize(model.ranks) - 1))].rank));
}

static FleetRankViewHolder bind(const FleetRank& rank, int current) {
    FleetRankViewHolder cell{.rank = rank.rank,
                             .isInactive = rank.rank > current,
                             .isHighlighted = rank.rank <= current && rank.hasUnclaimedRewards(),
                             .isClaimed = !rank.hasUnclaimedRewards()};
    // A cell has room for one payment, so the last reward that is not Generic decides.
    for (const Reward& reward : rank.rewards)
        if (reward.type != ResourceType::Generic) {
            cell.currencyIcon = reward.image();
            cell.amount = reward.amount();
            cell.description = reward.description();
        }
    // Runs after the rewards, so the description of an unlockable replaces that of a payment.
    for (const Unlockable& item : rank.unlockables) {
        cell.unlocked = item.getDisplayName();
        cell.unlockedIcon = item.getIcon();
        cell.description = item.getDescription() + "\n\n" + item.getItemDescription();
    }
    return cell;
}

void FleetRankViewController::refresh() {
    model.currentRank = FleetRanks::current();
    model.canClaim = FleetRanks::isAnythingToClaim();
    model.ranks.clear();
    for (const FleetRank& rank : PrefsService::playableFleetRanks())
        if (rank.rank > 0) model.ranks.push_back(bind(rank, model.currentRank));
    // The division below needs two different ends; with a shorter row, progress keeps its former
    // value.
    if (model.ranks.size() < 2) return;
    int first = model.ranks.front().rank, last = model.ranks.back().rank;
    // Front and back must be the lowest and the highest rank. For ranks 1 to 11 and a current rank
    // of 4 this gives 3 / 10 = 0.3; rank 0 would give -0.1 and is held at 0.
    model.progress = std::clamp(float(model.currentRank - first) / float(last - first), 0.f, 1.f);
}

void FleetRankViewController::claimAllRewards() {
    for (const Reward& reward : FleetRanks::claimAll()) model.claimed.push_back(RewardItemViewHolder::of(reward));
    playSound("Sound/ui_claim");
    playSound("Sound/ui_claim_flourish");
    refresh();
}

void FleetRankViewController::explain(const FleetRankViewHolder& rank) {
    std::string title = rank.unlocked.empty() ? "fleet_rank_title" : rank.unlocked;
    engine().interface->ask(*this, {.title = title, .text = rank.description, .answers = {"btn_close"}});
}
