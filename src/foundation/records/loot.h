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
        /// How likely each throw of the dice brings one, from 0 to 1.
        float chance = 0;
        /// How often the dice are thrown.
        int count = 0;
        /// A turret is at least so rare.
        std::optional<ItemRarity> minRarity;
        void fields(Fields& f);
    };

    /// What may fall, by the template of its pickup.
    OrderedMap<std::string, Item> items;
    bool dropOnDeath = true;
    /// All of it lies in one crate.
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
    /// Units a second.
    float initialSpeed = 0, maxSpeed = 0;
    /// Degrees a second, on each axis: drawn between these.
    float minSpin = 0, maxSpin = 0;

    float getRandomSpinValue() const;
    void fields(Fields& f);
};
