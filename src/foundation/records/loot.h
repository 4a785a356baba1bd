#pragma once

#include "engine/data/fields.h"
#include "foundation/records/item_rarity.h"

/// What a unit leaves behind when it is destroyed.
struct Loot {
    static constexpr const char* moneyPickup = "pickup_money";
    static constexpr const char* turretPickup = "pickup_turret";
    static constexpr const char* modulePickup = "pickup_module";
    /// Outside of one-shot runs, so many turrets and modules turn into money.
    static constexpr float OneShotItemToMoneyChance = 0.9f;

    struct Item {
        /// Of each try.
        float chance = 0;
        /// Tries.
        int count = 0;
        /// Of a turret.
        std::optional<ItemRarity> minRarity;
        void fields(Fields& f);
    };

    /// By the name of the pickup.
    OrderedMap<std::string, Item> items;
    bool dropOnDeath = true;
    /// All in one crate.
    bool dropAsBundle = false;

    std::vector<std::string> prefabNames() const;
    /// -1 when there is no such item.
    float getDropChance(const std::string& pickup) const;
    int getDropCount(const std::string& pickup) const;

    struct Turret {
        static ItemRarity rollRarity(ItemRarity minRarity);
    };
    void fields(Fields& f);
};

/// How a pickup drifts, and how often it is found.
struct Pickup {
    float spawnFrequency = 0;
    float maxHitPoints = 0;
    float initialSpeed = 0, maxSpeed = 0;
    /// On each axis.
    float minSpin = 0, maxSpin = 0;

    float getRandomSpinValue() const;
    void fields(Fields& f);
};
