/*
 * Splits the answers of a conversation into offers and others by the price placeholders in their
 * texts, fills in the prices and puts the offers first.
 */
#include "missions/frame/stall.h"

#include <algorithm>

#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "foundation/helpers/string_extensions.h"
#include "missions/frame/payment.h"

/// How the names of all prices begin.
static constexpr const char* anyPrice[]{"{$Cost_", "{$RepairCost_"};

static bool isOffer(const Scenario::DialogAction& answer) {
    return std::ranges::any_of(anyPrice,
                               [&](const char* price) { return answer.actionText.find(price) != std::string::npos; });
}

/// Fills prices into an answer, and says whether it has one.
static bool fillIn(Scenario::DialogAction& answer, const Prices& prices) {
    // A changed text is the sign that a price was found; an offer left as it was gets dropped by
    // showOffers.
    const std::string before = answer.actionText;
    for (auto& [name, price] : prices)
        answer.actionText = StringExtensions::fillIn(answer.actionText, {{name, priceTag(price)}});
    return answer.actionText != before;
}

bool showOffers(Conversation& talk, Scenario::ContentBlock& block, const Prices& prices) {
    std::vector<Scenario::DialogAction> offers, others;
    // With a price for Cost_A alone, the answers "Leave", "{$Cost_B}" and "{$Cost_A}" become the
    // offer for A, then "Leave".
    for (Scenario::DialogAction& answer : block.actions)
        if (!isOffer(answer)) others.push_back(answer);
        else if (fillIn(answer, prices)) offers.push_back(answer);
    talk.namesPrices = !offers.empty();
    // A block without offers allows pausing again, so call this for such blocks too.
    if (auto* pause = PauseMenuUIController::instance()) pause->setCanPause(talk, !talk.namesPrices);
    block.actions = offers;
    std::ranges::copy(others, std::back_inserter(block.actions));
    return talk.namesPrices;
}
