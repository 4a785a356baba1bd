/*
 * Converts abilities between three forms: the full record, the short OwnedAbility that is saved,
 * and the Reward that is shown. The full record of an owned one is its catalogue kind with the
 * player's own data laid over it.
 */
#include "foundation/records/ability.h"

#include <cmath>

#include "foundation/find_by.h"
#include "foundation/records/reward.h"
#include "foundation/records/ship.h"

void Ability::DisplayStats::fields(Fields& f) {
    f("isNew", isNew);
    f("_name", names);
    f("_descriptionActive", activeDescriptions);
    f("_descriptionPassive", passiveDescriptions);
    f("iconPath", iconPath);
}

void Ability::fields(Fields& f) {
    // The key "id" holds the kind, not itemId, which belongs to the owned record.
    f("id", prefabName);
    f("isUnlocked", isUnlocked);
    f("isUnique", isUnique);
    f("type", type);
    f("minShipLevel", minShipLevel);
    f("needsSquadrons", needsSquadrons);
    f("display", display);
    f("buyPrice", buyPrice);
    f("apCost", apCost);
    f("duration", duration);
    f("cdDuration", cdDuration);
}

// A fifth of the price, rounded to the nearest whole: 99 gives 19.8 and so 20.
int Ability::sellPrice() const { return int(std::lrint(buyPrice * 0.2)); }
bool Ability::isAvailable(const Ship& ship) const { return ship.display.level >= minShipLevel; }

std::string Ability::description() const {
    std::string all;
    for (auto& text : {display.activeDescriptions.current(), display.passiveDescriptions.current()})
        if (!text.empty()) all += text + "\n\n";
    // Each text that is there ends with a blank line, the last one too.
    return all;
}

std::optional<Ability> Ability::fromOwnedAbility(const std::vector<Ability>& playables, const OwnedAbility& owned) {
    const Ability* kind = findBy(playables, owned.prefabName, &Ability::prefabName);
    if (!kind) return {};
    Ability ability = *kind;
    ability.itemId = owned.itemId;
    ability.shipPrefabName = owned.shipPrefabName;
    ability.display.isNew = owned.isNew;
    return ability;
}

OwnedAbility Ability::toOwnedAbility() const {
    // This record stays unchanged, so without an itemId each call asks for a new one.
    return {prefabName, shipPrefabName, itemId.empty() ? newItemId() : itemId, display.isNew};
}

Reward Ability::asReward() const {
    Reward reward = Reward::item(*this);
    reward.itemImage = display.iconPath;
    reward.itemLabel = display.names.current();
    reward.itemDescription = description();
    return reward;
}
