#pragma once

#include <any>

#include "engine/data/fields.h"
#include "foundation/records/item_rarity.h"

/// What the player is paid with. Generic stands for an item; bonus money is money that is shown by itself.
NAMED_ENUM(ResourceType, Generic, Money, MoneyBonus, UpgradeKit);

/// What a mission, a rank or a run gives: an amount of a currency, or an item.
struct Reward {
    ResourceType type = ResourceType::Generic;
    /// The amount is at least `minAmount` and below `maxAmount`, or exactly both.
    int minAmount = 0, maxAmount = 0;
    /// The player gets it also when he had completed the mission before.
    bool isRepeatable = true;
    bool victoryOnly = false;
    bool ignoreMultipliers = false;
    /// How likely he gets it at all, from 0 to 1.
    float chance = 1;

    // Of an item: a Turret, an Ability or an Unlockable, and how it is shown. They are not saved.
    std::any data;
    ItemRarity itemRarity = ItemRarity::Common;
    std::string itemColor, itemImage, itemLabel, itemDescription;

    Reward() = default;
    Reward(ResourceType type, int amount, float chance = 1, bool isRepeatable = true, bool ignoreMultipliers = false);
    static Reward item(std::any data);

    void setAmount(int amount) {
        minAmount = maxAmount = amount;
        drawnAmount = amount;
    }
    /// The amount is drawn when it is first asked for, and then stays the same.
    int amount() const;
    /// For whoever changes the bounds of one that somebody may have asked already.
    void drawAgain() { drawnAmount.reset(); }
    /// Whether he gets it: throws the dice for `chance` anew each time.
    bool isAvailable() const;

    ItemRarity rarity() const { return type == ResourceType::UpgradeKit ? ItemRarity::Elite : itemRarity; }
    std::string color() const;
    std::string image() const;
    std::string typeLabel() const;
    std::string description() const;
    void fields(Fields& f);

private:
    mutable std::optional<int> drawnAmount;
};
