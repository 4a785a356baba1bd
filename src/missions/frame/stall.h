#pragma once

#include <map>

#include "battle_ui/dialogue/scenario.h"
#include "engine/base/owner.h"

/// Somebody who sells in a conversation. Answers of a choice that name a price, "{$Cost_RepairKit_1}", are his offers.
/// They stand first, each with what it costs now, and the player sees beside them what he has. What has no price today
/// is not for sale.
///
///     talk.onContentBlock.subscribe(stall, [&](Scenario::ContentBlock& block) {
///         stall.show(block, block.currentId == "buy" ? prices() : Stall::Prices());
///     });
class Stall : public Scope {
public:
    /// Of what stands behind the dollar, in credits.
    using Prices = std::map<std::string, int>;
    /// False when nothing is for sale: then the player's money goes out of sight again.
    bool show(Scenario::ContentBlock& block, const Prices& prices);
    ~Stall() override { showMoney(false); }

private:
    void showMoney(bool isShown);

    Handle<class SceneObject> purse;
};
