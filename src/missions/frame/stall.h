#pragma once

#include <map>

#include "battle_ui/dialogue/conversation.h"

/// Somebody sells in a conversation. Answers that name a price, "{$Cost_RepairKit_1}", are his offers. They stand
/// first, each with what it costs now, and the player sees beside them what he has; he cannot pause meanwhile. What has
/// no price today is not for sale.
///
///     talk.onContentBlock.subscribe(talk, [&](Scenario::ContentBlock& block) {
///         showOffers(talk, block, block.currentId == "buy" ? prices() : Prices());
///     });

/// What each offer costs in credits, by what stands behind its dollar: "Cost_RepairKit_1".
using Prices = std::map<std::string, int>;
/// Shows what each answer costs. False when nothing is for sale.
bool showOffers(Conversation& talk, Scenario::ContentBlock& block, const Prices& prices);
