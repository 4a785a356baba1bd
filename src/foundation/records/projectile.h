#pragma once

#include "foundation/records/damage_utils.h"
#include "foundation/records/display_language.h"

/// A kind of missile. The player fires it from a magazine, other ships launch it, too.
struct Projectile {
    static constexpr const char* listName = "projectiles";
    /// A kind of the catalogue, the player's or another side's; null when there is none.
    static const Projectile* named(const std::string& prefabName);

    struct DisplayStats {
        int level = 0;
        LocalizedText names;
        LocalizedText descriptions;
        std::string iconPath;
        /// What each round takes of the ship's `maxAmmoCapacity`.
        int cost = 0;
        void fields(Fields& f);
    };

    /// What a level multiplies each value by; the magazine grows by `magSizeGrowth` rounds.
    struct UpgradeStats {
        int maxLevel = 0;
        int cost = 0;
        float critChanceGrowth = 0, critMultiplierGrowth = 0;
        float explosionRadiusGrowth = 0, reloadTimeGrowth = 0, speedGrowth = 0;
        float magSizeGrowth = 0;
        float dmgGrowth = 0, armorDmgGrowth = 0, subsystemDmgGrowth = 0;
        void fields(Fields& f);
    };

    bool isPurchased = false;
    bool isUnlocked = false;
    /// The kind, and the name of its template.
    std::string prefabName;
    DisplayStats display;
    /// Units a second.
    float initialSpeed = 0, maxSpeed = 0;
    float turnSpeed = 0;  // radians a second
    /// Units that it flies before it turns to its target.
    float minTurningDistance = 0;
    /// Units that it flies before it goes off at a hull.
    float minArmingDistance = 0;
    float acceleration = 0;
    float maxLifeTime = 0;  // seconds
    float evasion = 0;
    float armorDamage = 0;
    float minDamage = 0, maxDamage = 0;
    /// Damage that it takes to shoot it down.
    float maxHitPoints = 0;
    float explosionRadius = 0;
    float critChance = 0, critMultiplier = 0;
    /// Subsystems that every hit damages; the others only with `subsystemDmgChance`, each by itself.
    std::vector<SubsystemType> subsystemDmgBiases;
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;
    float subsystemDmgChance = 0;
    /// Rounds in the tubes. The fraction of a round adds up over the levels.
    float maxMagazineSizeF = 0;
    float reloadTime = 0;  // seconds
    UpgradeStats upgrade;
    /// How likely ships without a player choose it when its turn comes, from 0 to 1.
    float fireFrequency = 0;
    float range = 150;
    bool countAsCombo = true;

    int buyPrice() const;
    int sellPrice() const;
    int maxMagazineSize() const;
    int nextUpgradeCost() const { return display.level * upgrade.cost; }
    /// The cost of all upgrades from one level to another.
    int getTotalUpgradeCost(int from, int to) const { return (from + to - 1) * (to - from) * upgrade.cost / 2; }
    bool isMaxLevel() const { return display.level >= upgrade.maxLevel; }

    Projectile nextLevel() const;
    /// Raised `level` - 1 times, whatever level the given one says that it has: so give it one of level 1.
    /// Turret::getAtLevel counts otherwise.
    static Projectile getAtLevel(int level, Projectile level1);
    /// This kind as the catalogue has it, whichever side fires it; null when it does not.
    const Projectile* level1() const;

    DamageResult calculateFinalDamage() const;
    void fields(Fields& f);
};
