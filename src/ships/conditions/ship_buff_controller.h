#pragma once

#include "engine/data/per_value.h"
#include "engine/scene/component.h"

/// What can be changed about a unit in battle. The five counts are squadrons a carrier has more; all others multiply a
/// statistic.
NAMED_ENUM(BuffType, ForwardSpeed, RotateSpeed, TurretReload, TurretDamage, TurretRange, TurretAccuracy,
           TurretArmorPenetration, TurretArmorDmg, ApRegen, ApMax, SpRegen, SpDelay, WeaponReload, WeaponDamage,
           WeaponSpeed, WeaponCritChance, WeaponSubsystemDmg, BaseDamageReceived, CollisionDamageReceived, ArmorHpMax,
           ArmorDmgResist, InterceptorCount, BomberCount, ShuttleCount, DroneCount, AdvDroneCount, ItemGrabberSpeed,
           ItemGrabberRange, AbilityCooldown, AbilityApCost, Evasion, SubsystemRepair);
NAMED_ENUM(BuffUpdateMethod, Add, Multiply);

/// All changes of a unit's statistics in a battle go through here: those of modules, damaged subsystems, veterans,
/// difficulty and missions. Whoever uses a statistic asks for its present value, `ship.buff(BuffType::TurretRange)`,
/// each time.
class ShipBuffController : public Component {
public:
    /// Changes a statistic for good. A change that ends again is a StatBuff.
    void applyBuff(BuffType type, float value, BuffUpdateMethod method);
    /// What was added times what was multiplied; never below 0.01.
    float getValue(BuffType type) const;
    /// This statistic has changed: for the few who have to work something out anew.
    Event<BuffType> changed;

    static bool isFighterCountBuff(BuffType type) {
        return type >= BuffType::InterceptorCount && type <= BuffType::AdvDroneCount;
    }

    ShipBuffController();

private:
    friend class StatBuff;
    friend class UnitCondition;
    struct BuffValue {
        float multiplier = 1, baseValue = 1;
        /// What StatBuffs have added, and multiplied the rest with. It is kept apart, so that they take back exactly
        /// that, also from a sum of 0.
        double lent = 0, lentFactor = 1;
        /// What the newest trouble of the unit adds.
        float impairment = 0;
        /// What was changed for good and has come to exactly 0 counts as untouched.
        bool coerceZeros = true;
        float read(float stored) const { return stored == 0 && coerceZeros ? 1 : stored; }
    };
    void lend(BuffType type, double amount, double factor = 1);
    void impair(const Owner& cause, BuffType type, float amount);
    void relieve(const Owner& cause);
    void followNewest(BuffType type);
    void tellChange(BuffType type, float before);

    PerValue<BuffType, BuffValue> buffs;
    struct Impairment {
        Number cause;
        BuffType type;
        float amount;
    };
    /// The newest last.
    std::vector<Impairment> impairments;
};

/// A change that lasts as long as its owner wants it: the owner says how much it is now, and all of it is taken back
/// when this goes, or when it is set to 0. It survives the unit.
class StatBuff {
public:
    StatBuff() = default;
    StatBuff(ShipBuffController* store, BuffType type) : store(store), type(type) {}
    StatBuff(StatBuff&& other) noexcept { *this = std::move(other); }
    StatBuff& operator=(StatBuff&& other) noexcept;
    ~StatBuff() { takeBack(); }

    /// Added to the statistic's 1: 0.2 makes it a fifth better, -0.2 a fifth worse.
    void set(float amount);
    /// The statistic is multiplied by this, whatever else changes it. Above 0; 1 is no change.
    void multiply(float factor);

private:
    void takeBack();

    Handle<ShipBuffController> store;
    BuffType type{};
    float amount = 0, factor = 1;
};
