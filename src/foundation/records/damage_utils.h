#pragma once

#include <optional>
#include <vector>

#include "engine/data/ordered_map.h"
#include "engine/math/vector.h"
#include "foundation/records/subsystem_type.h"

struct DamageResult {
    float value = 0;
    bool isCrit = false;
};

/// Told by a unit for each damage that it takes.
struct ShipDamageResult {
    enum class DamageType { Pure, Turret, Projectile, Collision, Obstacle, ShipExplosion };

    /// The number of the unit's scene object.
    Number shipId = 0;
    Vector3 position;
    /// Hit points that it lost in the end.
    float damageValue = 0;
    /// What the damage could have been.
    float minDamage = 0, maxDamage = 0;
    bool isCrit = false;
    /// Armour took a part of it, or the missile had lost some of its force.
    bool isReduced = false;
    /// One of many small ones.
    bool isSecondary = false;
    std::optional<Number> sourceId;
    DamageType type = DamageType::Pure;
};

/// The dice of a blow: whether it hits, how hard, and which subsystems it damages.
class DamageUtils {
public:
    /// The same as `Random::chance`. Nothing in the game uses it at present.
    static bool getRandomBool(float weight = 0.5f);
    static DamageResult calculateDamageWithCrit(float minDamage, float maxDamage, float critChance,
                                                float critMultiplier);
    /// For each of the four subsystems: those of `priorities` are always damaged, the others with a chance.
    static OrderedMap<SubsystemType, float> calculateSubsystemDamage(float minDamage, float maxDamage,
                                                                     const std::vector<SubsystemType>& priorities,
                                                                     float chance);
};
