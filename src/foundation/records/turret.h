#pragma once

#include "foundation/records/damage_utils.h"
#include "foundation/records/display_language.h"
#include "foundation/records/owned_items.h"

struct Reward;

/// A gun that picks its own targets: a kind of the catalogue, or one that the player owns. Its values come from the
/// kind, raised level by level, then multiplied by its rarity.
struct Turret {
    static constexpr const char* listName = "turrets";
    /// A kind of the catalogue, the player's or another side's; null when there is none.
    static const Turret* named(const std::string& prefabName);

    struct DisplayStats {
        /// The player has not looked at it yet.
        bool isNew = false;
        ItemRarity rarity = ItemRarity::Common;
        int level = 0;
        LocalizedText names;
        LocalizedText descriptions;
        std::string iconPath;
        /// What it takes of the ship's `maxTurretCapacity`.
        int powerCost = 0;
        void fields(Fields& f);
    };

    /// What a level multiplies each value by.
    struct UpgradeStats {
        int maxLevel = 0;
        int baseCost = 0;
        float critChanceGrowth = 0, critMultiplierGrowth = 0;
        float rangeGrowth = 0, accuracyGrowth = 0, reloadTimeGrowth = 0, turnRateGrowth = 0;
        float projectileDmgGrowth = 0, shipDmgGrowth = 0, armorDmgGrowth = 0;
        float powerCostGrowth = 0;
        void fields(Fields& f);
    };

    // Of an owned one. They are saved as an `OwnedTurret`.
    std::string itemId;
    /// The ship that carries it; none while it is in storage.
    std::string shipPrefabName;

    bool isUnlocked = false;
    /// The kind, and the name of its template.
    std::string prefabName;
    DisplayStats display;
    /// Chance to hit, before the target's evasion is taken off.
    float accuracy = 0;
    float turnSpeed = 0;  // radians a second
    float reloadTime = 0;  // seconds between two shots
    float range = 1;
    /// What a hit takes from a rock.
    float obstacleDamage = 1;
    /// What a hit takes from a missile.
    float projectileDamage = 0;
    /// What a hit takes from a hull: drawn between these.
    float shipMinDamage = 0, shipMaxDamage = 0;
    /// What a hit takes from armour.
    float armorDamage = 0;
    /// Part of the armour's resistance that a hit passes by; below 0 it meets more of it.
    float armorPenetration = 0;
    float critChance = 0, critMultiplier = 1;
    bool canDeflect = true;
    bool canTargetProjectiles = true;
    bool canTargetShips = true;
    bool canTargetObstacles = false;
    UpgradeStats upgrade;

    int upgradeCost() const;
    int lvl1BuyPrice() const;
    int sellPrice() const;
    int fullBuyPrice() const;
    int nextUpgradeCost() const { return display.level * upgradeCost(); }
    bool isMaxLevel() const { return display.level >= upgrade.maxLevel; }

    Turret nextLevel() const;
    Turret getAtRarity(ItemRarity rarity) const;
    /// Raised from the level that the given one has to this one; never lowered. Projectile::getAtLevel counts
    /// otherwise.
    static Turret getAtLevel(int level, Turret turret);
    /// This kind as the catalogue has it; null when it does not.
    const Turret* level1() const;

    /// The full record of an owned one; none when the catalogue does not have its kind any more.
    static std::optional<Turret> fromOwnedTurret(const OwnedTurret& owned);
    /// Gives it an identity when it has none.
    OwnedTurret toOwnedTurret() const;

    float calculateFinalProjectileDamage(float dmgMultiplier = 1) const { return projectileDamage * dmgMultiplier; }
    DamageResult calculateFinalShipDamage(float dmgMultiplier = 1) const;
    Reward asReward() const;
    void fields(Fields& f);
};
