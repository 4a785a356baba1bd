#pragma once

#include "foundation/records/damage_utils.h"

/// One blow on its way to the hull of a unit. Whoever strikes fills it in, and the unit sends it through the same
/// stages whatever it is: credit, subsystems, armour, hit points, and those who watch.
struct Damage {
    ShipDamageResult::DamageType type = ShipDamageResult::DamageType::Turret;
    /// Hit points, as the dice have them. The unit's buffs change them.
    DamageResult roll;
    /// The least and the most that the roll could have been; both are 0 when it had no choice.
    float minDamage = 0, maxDamage = 0;
    /// Hit points on top of the roll, which no buff changes.
    float fixedDamage = 0;
    /// Where it strikes. Without a place no armour helps, and nobody is told. Armour stops only shots and missiles.
    std::optional<Vector3> position;

    /// The unit that struck: it gains experience, and the player's ship its statistics.
    std::optional<Number> sourceId;
    /// It counts in the player's statistics: damage, kills. Whoever strikes decides that, and it is not the same as the
    /// unit's own `isPlayerOwned`: of most guns, only the flagship's count.
    bool isPlayerOwned = false;

    /// Part of the armour's resistance that it goes through; below 0, armour helps even more.
    float armorPenetration = 0;
    /// Hit points that the armour itself loses.
    float armorDamage = 0;
    /// Hit points that each of the four rooms loses.
    OrderedMap<SubsystemType, float> subsystemDamage;

    /// The part of it that is left for other reasons than armour, such as who fired it.
    float share = 1;
    /// It is shown as a reduced one, whether armour has helped or not.
    bool isReduced = false;
    /// It is shown as one of many small ones.
    bool isSecondary = false;
};
