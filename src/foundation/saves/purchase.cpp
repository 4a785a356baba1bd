/*
 * Adds up prices in credits and upgrade kits, tells whether and by how much the player falls
 * short, and pays. Balances come from playerCurrencies, so money already spent in the current
 * battle does not count as available.
 */
#include "foundation/saves/purchase.h"

#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/reward.h"
#include "foundation/saves/prefs_service.h"

Price& Price::operator+=(const Price& other) {
    credits += other.credits;
    upgradeKits += other.upgradeKits;
    return *this;
}

bool Price::isAffordable() const {
    auto balances = PrefsService::playerCurrencies();
    return balances[ResourceType::Money] >= double(credits) &&
           balances[ResourceType::UpgradeKit] >= double(upgradeKits);
}

std::string Price::missing() const {
    auto balances = PrefsService::playerCurrencies();
    const double money = double(credits) - balances[ResourceType::Money];
    // The balance is cut to whole kits: with 2.7 against a price of 3, one is missing.
    const auto kits = upgradeKits - int64_t(balances[ResourceType::UpgradeKit]);
    std::string text = money > 0 ? StringExtensions::formatAsCurrency(money) : "";
    if (money > 0 && kits > 0) text += " + ";
    if (kits <= 0) return text;
    return text + DefaultsService::getDefaultString("item_amount",
                                                    {std::to_string(kits), StringExtensions::upgradeKitsFor(kits)});
}

bool spend(const Price& price, const std::function<void()>& change) {
    if (!price.isAffordable()) return false;
    if (price.credits) PrefsService::updateCurrency(ResourceType::Money, -double(price.credits));
    if (price.upgradeKits) PrefsService::updateCurrency(ResourceType::UpgradeKit, -double(price.upgradeKits));
    // Runs after the payment, so it sees the reduced balance; when the price is not affordable,
    // neither happens.
    change();
    return true;
}
