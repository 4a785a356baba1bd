#include "missions/frame/stall.h"

#include "engine/engine.h"
#include "foundation/helpers/string_extensions.h"

/// All prices begin so.
static constexpr const char* anyPrice[]{"{$Cost_", "{$RepairCost_"};

static bool isOffer(const Scenario::DialogAction& answer) {
    return std::ranges::any_of(anyPrice,
                               [&](const char* price) { return answer.actionText.find(price) != std::string::npos; });
}

bool Stall::show(Scenario::ContentBlock& block, const Prices& prices) {
    std::vector<Scenario::DialogAction> offers, others;
    for (Scenario::DialogAction& answer : block.actions) {
        if (!isOffer(answer)) {
            others.push_back(answer);
            continue;
        }
        for (auto& [name, price] : prices) {
            const std::string before = answer.actionText;
            answer.actionText = StringExtensions::fillIn(before, {{name, StringExtensions::formatAsCurrency(price)}});
            if (answer.actionText == before) continue;
            offers.push_back(answer);
            break;
        }
    }
    const bool isOpen = !offers.empty();
    std::ranges::copy(others, std::back_inserter(offers));
    block.actions = offers;
    showMoney(isOpen);
    return isOpen;
}

void Stall::showMoney(bool isShown) {
    if (isShown == bool(purse)) return;
    if (isShown) purse = Engine::current().scene().instantiate("battle_purse");
    else purse->destroy();
}
