/*
 * Pays out currencies and items through one type. A currency draws its amount between its bounds
 * and then keeps it, while an item travels in `data` together with its own picture and texts. What
 * an item says of itself comes first; failing that, the picture and the texts follow from the
 * type.
 */
#include "foundation/records/reward.h"

#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "foundation/text_injector.h"

Reward::Reward(ResourceType type, int amount, float chance, bool isRepeatable, bool ignoreMultipliers)
    : type(type),
      minAmount(amount),
      maxAmount(amount),
      isRepeatable(isRepeatable),
      ignoreMultipliers(ignoreMultipliers),
      chance(chance) {}

Reward Reward::item(std::any data) {
    Reward reward(ResourceType::Generic, 0, 1, false, true);
    reward.data = std::move(data);
    return reward;
}

// The drawn amount is not among the fields, so a reward that is read afresh draws again within its
// bounds.
void Reward::fields(Fields& f) {
    f("type", type);
    f("min", minAmount);
    f("max", maxAmount);
    f("isRepeatable", isRepeatable);
    f("victoryOnly", victoryOnly);
    f("ignoreMultipliers", ignoreMultipliers);
    f("chance", chance);
}

int Reward::amount() const {
    // The draw is kept in a mutable member so that this const getter can fill it. Bounds changed
    // afterwards have no effect until the draw is reset.
    if (!drawnAmount) drawnAmount = Random::whole(minAmount, maxAmount);
    return *drawnAmount;
}

bool Reward::isAvailable() const { return Random::chance(chance); }
/// The name of the colour in the theme.
std::string Reward::color() const { return itemColor.empty() ? nameOf(rarity()) : itemColor; }

std::string Reward::image() const {
    if (!itemImage.empty()) return itemImage;
    switch (type) {
    case ResourceType::Generic: return "";
    case ResourceType::Money: return "Rewards/ic_reward_money";
    case ResourceType::MoneyBonus: return "Rewards/ic_reward_money_bonus";
    case ResourceType::UpgradeKit: return "Rewards/ic_reward_upgrade_kit";
    }
    return "";
}

/// What an item says of itself, or else the text of its currency.
static std::string text(const Reward& reward, const std::string& own, const char* moneyKey, const char* upgradeKitKey) {
    // A Generic reward stays with its own text even when that is empty. Bonus money shares the
    // texts of money, as only UpgradeKit is told apart.
    if (!own.empty() || reward.type == ResourceType::Generic) return TextInjector::getInjectedText(own);
    return DefaultsService::getDefaultString(reward.type == ResourceType::UpgradeKit ? upgradeKitKey : moneyKey);
}

std::string Reward::typeLabel() const {
    return text(*this, itemLabel, "title_currency_credits", "title_currency_upgrade_kit");
}
std::string Reward::description() const {
    return text(*this, itemDescription, "description_money", "description_upgrade_kit");
}
