#pragma once

#include "foundation/records/ability.h"
#include "foundation/records/display_language.h"
#include "foundation/records/loot.h"
#include "foundation/records/npc_behavior.h"
#include "foundation/records/ship_stat.h"
#include "foundation/records/subsystem_type.h"

NAMED_ENUM(ShipType, Unknown, Carrier, Battlecruiser, Destroyer, Frigate);
NAMED_ENUM(Veterancy, Rookie, Regular, Seasoned, Ace);

/// One kind of missile aboard a ship.
struct AmmoInventoryItem {
    int ammoCount = 0;
    /// The weapon slot in which it is.
    int index = 0;
    void fields(Fields& f);
};

/// A turret slot with what is fitted in it; both names are empty when nothing is.
struct TurretInventoryItem {
    std::string itemId;
    std::string prefabName;
    void fields(Fields& f);
};

/// A slot for an ability module, which takes only modules of its type. Unique ones are built into the ship.
struct AbilityInventoryItem {
    bool isUnique = false;
    AbilityModuleType type = AbilityModuleType::Active;
    std::string itemId;
    std::string prefabName;
    void fields(Fields& f);
};

/// What the player has made of a ship. Saves keep this, whole; all else comes from today's catalogue.
struct ShipProgress {
    /// The part that stands in the ship's `display`.
    struct Display {
        /// Given by the player. Until then it is called by one of `names`.
        std::string name;
        int level = 0;
        int maxLevel = 0;
        Veterancy veterancy = Veterancy::Rookie;
    };

    OrderedMap<ShipStat, int> statUpgradeLevels;
    bool isUnlocked = false;
    /// The missiles aboard, by the names of their kinds.
    OrderedMap<std::string, AmmoInventoryItem> ammoLoadout;
    std::vector<TurretInventoryItem> turretLoadout;
    std::vector<AbilityInventoryItem> abilityLoadout;
};

/// A ship: an entry of the catalogue, one of the player's, or what a unit in battle is built from. The player's
/// upgrades are kept as levels, and the getters work them in; the fields themselves never change.
struct Ship : ShipProgress {
    static constexpr const char* listName = "ships";
    /// A kind of the catalogue, the player's or another side's; null when there is none.
    static const Ship* named(const std::string& prefabName);

    struct DisplayStats : ShipProgress::Display {
        LocalizedText shipClass;
        LocalizedText names;
        LocalizedText descriptions;
        ShipType type = ShipType::Unknown;
        std::string spritePath;
        /// Ratings from 0 to 1, for the hangar.
        float statAttack = 0, statDefense = 0, statMobility = 0, statSupport = 0;

        /// Ready to be shown: what the player typed is never read as markup or as a key.
        std::string nameOrUnknown() const;
        bool hasName() const { return !name.empty() || !names.current().empty(); }
        bool isMaxLevel() const { return level == maxLevel; }
        /// The name of a type, in the player's language.
        static std::string getTypeLabel(ShipType type);
        static std::string getTypeIcon(ShipType type);
        void fields(Fields& f);
    };

    /// Its identity, and the name of its template.
    std::string prefabName;
    DisplayStats display;

    float maxHitPoints = 1;
    float maxAuxPower = 0;
    float apRecoveryRate = 0;  // per second
    /// Part of its own hit points that a collision costs it.
    float collisionDamageMultiplier = 0.01f;
    float collisionDmgResist = 0;
    float armorMaxHpForward = 0, armorMaxHpBack = 0, armorMaxHpLeft = 0, armorMaxHpRight = 0;
    /// Part of the damage that the hull does not take while the armour on that side holds.
    float armorDamageResistance = 0;
    float escapePodChance = 0;
    int escapePodCount = 0;
    float subsystemsHpMultiplier = 1;
    float subsystemsRepair = 0;
    float subsystemsBoost = 1;
    OrderedMap<SubsystemType, int> subsystemsBaseMaxHp;
    float forwardAcceleration = 0;
    float maxForwardSpeed = 0;
    float rotateSpeed = 0;  // radians per second
    /// This is taken off the accuracy of turrets that fire at it.
    float evasion = 0;
    BehaviorType npcBehaviorType = BehaviorType::None;
    std::optional<NPCBehavior> npcBehaviorOverride;
    Loot lootLoadout;
    int ammoSlots = 0;
    int turretSlots = 0;
    int maxAmmoCapacity = 0;
    int maxTurretCapacity = 0;
    int maxSquadronCapacity = 0;

    /// What the player's upgrades multiply a statistic by.
    float getStatLevelMultiplier(ShipStat stat) const;
    float getStat(ShipStat stat, bool withStatLevel = true) const;

    float getMaxHp(bool withStatLevel = true) const { return getStat(ShipStat::MaxHp, withStatLevel); }
    float getMaxAp(bool withStatLevel = true) const { return getStat(ShipStat::MaxAp, withStatLevel); }
    float getApRegen(bool withStatLevel = true) const { return getStat(ShipStat::ApRegen, withStatLevel); }
    float getCollisionDmgResist(bool withStatLevel = true) const;
    float getArmorMaxHpForward(bool withStatLevel = true) const {
        return getStat(ShipStat::ArmorHpForward, withStatLevel);
    }
    float getArmorMaxHpBack(bool withStatLevel = true) const { return getStat(ShipStat::ArmorHpBack, withStatLevel); }
    float getArmorMaxHpLeft(bool withStatLevel = true) const { return getStat(ShipStat::ArmorHpLeft, withStatLevel); }
    float getArmorMaxHpRight(bool withStatLevel = true) const { return getStat(ShipStat::ArmorHpRight, withStatLevel); }
    float getArmorDmgResist(bool withStatLevel = true) const;
    float getSubsystemsHpMultiplier(bool withStatLevel = true) const {
        return getStat(ShipStat::SubsystemsHp, withStatLevel);
    }
    float getSubsystemsRepair(bool withStatLevel = true) const {
        return getStat(ShipStat::SubsystemsRepair, withStatLevel);
    }
    float getSubsystemsBoost(bool withStatLevel = true) const {
        return getStat(ShipStat::SubsystemsBoost, withStatLevel);
    }
    float getForwardAccel(bool withStatLevel = true) const { return getStat(ShipStat::ForwardAccel, withStatLevel); }
    float getMaxForwardSpeed(bool withStatLevel = true) const {
        return getStat(ShipStat::MaxForwardSpeed, withStatLevel);
    }
    float getRotateSpeed(bool withStatLevel = true) const { return getStat(ShipStat::RotateSpeed, withStatLevel); }
    int getMaxAmmoCapacity(bool withStatLevel = true) const;
    int getMaxTurretCapacity(bool withStatLevel = true) const;

    /// The damage it survives: hull behind armour.
    float getEffectiveMaxHp(bool withStatLevel = true) const;
    /// What its explosion costs others nearby.
    float explosionDamage() const;
    OrderedMap<SubsystemType, int> subsystemsMaxHp() const;
    /// Its own behaviour when it has one that says anything, else that of its type.
    const NPCBehavior& npcBehavior() const;
    bool hasAmmo(const std::string& missile) const;
    /// Makes levels and counts such that a battle can reckon with them: a save may say anything.
    void limitCounts();

    void fields(Fields& f);
};
