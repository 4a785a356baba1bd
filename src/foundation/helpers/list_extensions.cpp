/*
 * Passes generic rewards through in their order, then appends one sum for each other type: 5 and 7
 * of one type become a single 12.
 */
#include "foundation/helpers/list_extensions.h"

std::vector<Reward> ListExtensions::aggregate(const std::vector<Reward>& rewards) {
    std::vector<Reward> result;
    OrderedMap<ResourceType, int> sums;
    for (const Reward& reward : rewards) {
        if (reward.type == ResourceType::Generic) result.push_back(reward);
        else sums[reward.type] += reward.amount();
    }
    for (auto& [type, amount] : sums) result.push_back(Reward(type, amount));
    return result;
}
