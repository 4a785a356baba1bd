#include "battle/battle_rewards.h"

#include <algorithm>
#include <cmath>

#include "combat/battle_state.h"
#include "foundation/helpers/list_extensions.h"
#include "foundation/records/mission.h"

static constexpr float defeatRewardsMultiplier = 0.1f, escapeRewardsMultiplier = 0.25f,
                       alreadyCompletedRewardsMultiplier = 0.1f;

float BattleRewards::getRewardMultiplier(BattleEndResult result, const Mission& mission) {
    if (mission.isCompleted) return alreadyCompletedRewardsMultiplier;
    if (result == BattleEndResult::Retreat) return escapeRewardsMultiplier;
    return result == BattleEndResult::Defeat ? defeatRewardsMultiplier : 1;
}

std::vector<Reward> BattleRewards::calculateFinalRewards(BattleEndResult result, const Mission& mission) {
    std::vector<Reward> rewards;
    for (Reward reward : mission.rewards) {
        if (!reward.isAvailable()) continue;
        reward.drawAgain();
        float share = reward.ignoreMultipliers ? 1 : getRewardMultiplier(result, mission);
        // One more than the share: so no share rounds down to nothing, and an item, which has no amount, counts as one.
        // But who has found or bought one kit shall not get two.
        const int more = reward.type == ResourceType::UpgradeKit && reward.ignoreMultipliers ? 0 : 1;
        for (int* bound : {&reward.minAmount, &reward.maxAmount})
            *bound = int(std::nearbyint(share * float(*bound))) + more;
        // Items are what the player has found, and his already.
        const bool isHadBefore = mission.isCompleted && !reward.isRepeatable && reward.type != ResourceType::Generic;
        const bool isForfeit = isHadBefore || (reward.victoryOnly && result != BattleEndResult::Victory);
        if (isForfeit) reward.setAmount(0);
        reward.amount();  // drawn now, so that all copies agree
        rewards.insert(std::ranges::upper_bound(rewards, reward.type, {}, &Reward::type), reward);
    }
    return rewards;
}

std::vector<Reward> BattleRewards::summedUp(const std::vector<Reward>& rewards) {
    std::vector<Reward> sums = ListExtensions::aggregate(rewards);
    std::erase_if(sums, [](const Reward& reward) { return reward.minAmount <= 0 || reward.maxAmount <= 0; });
    return sums;
}

double BattleRewards::moneyIn(const std::vector<Reward>& rewards) {
    double sum = 0;
    for (const Reward& reward : rewards)
        if (reward.type == ResourceType::Money || reward.type == ResourceType::MoneyBonus) sum += reward.amount();
    return sum;
}
