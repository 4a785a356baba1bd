/*
 * Keeps the text key, colour and multipliers of each rarity in one place, from which the four
 * getters take their part.
 */
#include "foundation/records/item_rarity.h"

#include "foundation/constants.h"

struct Rarity {
    const char *textId, *color;
    float stats, price;
};

static Rarity of(ItemRarity rarity) {
    using Hex = Constants::Color::Hex;
    switch (rarity) {
    // Common shares the row below the switch with any value that is not in the enum. It is the
    // base of the others: a stat of 100 becomes 125 for a rare turret, and a price of 100 becomes
    // 200.
    case ItemRarity::Common: break;
    case ItemRarity::Uncommon: return {"item_rarity_uncommon", Hex::RarityUncommon, 1.1f, 1.5f};
    case ItemRarity::Rare: return {"item_rarity_rare", Hex::RarityRare, 1.25f, 2};
    case ItemRarity::Elite: return {"item_rarity_elite", Hex::RarityElite, 1.5f, 2.75f};
    }
    return {"item_rarity_common", Hex::RarityCommon, 1, 1};
}

std::string ItemRarityExtensions::getColorHex(ItemRarity rarity) { return of(rarity).color; }
float ItemRarityExtensions::getStatMutiplier(ItemRarity rarity) { return of(rarity).stats; }
float ItemRarityExtensions::getPriceMutiplier(ItemRarity rarity) { return of(rarity).price; }
std::string ItemRarityExtensions::getDisplayTextId(ItemRarity rarity) { return of(rarity).textId; }
