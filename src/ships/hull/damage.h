#pragma once

#include "foundation/records/damage_utils.h"

/// One blow on its way to the hull of a unit. Whoever strikes fills it in, and the unit sends it through the same
/// stages whatever it is: credit, subsystems, armour, hit points, and those who watch.
struct Damage {
    ShipDamageResult::DamageType type = ShipDamageResult::DamageType::Turret;
    DamageResult roll;
    /// What the roll could have been. Without them it had no choice.
    float minDamage = 0, maxDamage = 0;
    /// On top of the roll, whatever changes the damage that the unit takes.
    float fixedDamage = 0;
    /// Where it strikes. Without a place no armour helps, and nobody is told. Armour stops only shots and missiles.
    std::optional<Vector3> position;

    /// The unit that struck: it gains experience, and the player's ship its statistics.
    std::optional<Number> sourceId;
    /// Counts for the player, also when it was not the ship itself.
    bool isPlayerOwned = false;

    /// Part of the armour's resistance that it goes through; below 0, armour helps even more.
    float armorPenetration = 0;
    /// What the armour itself loses.
    float armorDamage = 0;
    /// To each of the four.
    OrderedMap<SubsystemType, float> subsystemDamage;

    /// What is left of it for other reasons, such as who fired it.
    float share = 1;
    bool isReduced = false;
    /// One of many small ones.
    bool isSecondary = false;
};
