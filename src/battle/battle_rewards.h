#pragma once

#include <vector>

enum class BattleEndResult;
struct Mission;
struct Reward;

/// What a battle pays.
namespace BattleRewards {

/// The share of a reward that is left after a defeat or a retreat, or in a mission that was completed before.
float getRewardMultiplier(BattleEndResult result, const Mission& mission);
/// Rolls for each reward of the mission and draws its amount, so it is called once for a battle. In the order of their
/// types.
std::vector<Reward> calculateFinalRewards(BattleEndResult result, const Mission& mission);
/// The rewards as the player is shown them: the items, then one sum for each currency. What has come to nothing is left
/// out.
std::vector<Reward> summedUp(const std::vector<Reward>& rewards);
/// The credits among them, with every bonus.
double moneyIn(const std::vector<Reward>& rewards);

}  // namespace BattleRewards
