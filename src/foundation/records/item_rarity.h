#pragma once

#include <string>

#include "engine/data/value_type.h"

/// How good a turret of its kind is. Rarer ones hit harder, and cost more to upgrade.
NAMED_ENUM(ItemRarity, Common, Uncommon, Rare, Elite);

namespace ItemRarityExtensions {
std::string getColorHex(ItemRarity rarity);
float getStatMutiplier(ItemRarity rarity);
float getPriceMutiplier(ItemRarity rarity);
/// The key of its name among the texts.
std::string getDisplayTextId(ItemRarity rarity);
}  // namespace ItemRarityExtensions
