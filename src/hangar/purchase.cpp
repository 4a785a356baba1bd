/*
 * Compares a price with the player's balances, and takes the money before it runs the change that
 * was paid for.
 */
#include "hangar/purchase.h"

#include "foundation/records/reward.h"
#include "foundation/saves/prefs_service.h"

bool Price::isAffordable() const {
    auto balances = PrefsService::playerCurrencies();
    return balances[ResourceType::Money] >= double(credits) &&
           balances[ResourceType::UpgradeKit] >= double(upgradeKits);
}

bool spend(const Price& price, const std::function<void()>& change) {
    // Both currencies must suffice before either is touched.
    if (!price.isAffordable()) return false;
    // A negative price pays out: -500 credits raise the balance by 500.
    if (price.credits) PrefsService::updateCurrency(ResourceType::Money, -double(price.credits));
    if (price.upgradeKits) PrefsService::updateCurrency(ResourceType::UpgradeKit, -double(price.upgradeKits));
    change();
    return true;
}
