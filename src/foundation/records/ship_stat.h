#pragma once

#include "engine/data/value_type.h"

/// The statistics of a ship that the player can upgrade, in the order in which the hangar shows them. Their codes are
/// the keys of their labels among the texts.
NAMED_ENUM(ShipStat, MaxHp, MaxAp, ApRegen, CollisionDmgResist, ArmorHpForward, ArmorHpBack, ArmorHpLeft, ArmorHpRight,
           ArmorDmgResist, SubsystemsHp, SubsystemsRepair, SubsystemsBoost, ForwardAccel, MaxForwardSpeed, RotateSpeed,
           MaxAmmoCapacity, MaxTurretCapacity);
inline const char* enumCodes(ShipStat) {
    return "hangar_info_title_hp, hangar_info_title_ap, hangar_info_title_ap_regen, hangar_info_title_collision_dmg, "
           "hangar_info_title_armor_front_full, hangar_info_title_armor_back_full, hangar_info_title_armor_left_full, "
           "hangar_info_title_armor_right_full, hangar_info_title_dmg_resist, hangar_info_title_subsystem_hp, "
           "hangar_info_title_subsystem_repair, hangar_info_title_subsystem_boost, hangar_info_title_acceleration, "
           "hangar_info_title_speed, hangar_info_title_turn_rate, hangar_info_title_max_ammo, "
           "hangar_info_title_max_turret";
}

/// What upgrades of a ship's statistics change and cost.
struct StatChange {
    struct SingleUpgrade {
        static constexpr int upgradeKitCost = 1;
        static constexpr int moneyCost = 15000;
        /// Added for each upgrade, as a part of the ship's own value.
        static float getChangePercent(ShipStat stat);
    };
    /// The step past a statistic's limit, and what all further ones cost more.
    struct Overclock {
        static constexpr int level = 7;
        static constexpr int upgradeKitCostMultiplier = 2;
        static constexpr int moneyCostMultiplier = 3;
        static constexpr int cost = 75000;
    };
    struct Retrofit {
        static constexpr int cost = 85000;
        static constexpr int levelIncrease = 15;
    };
};
