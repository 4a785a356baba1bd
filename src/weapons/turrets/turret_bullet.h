#pragma once

#include "engine/scene/component.h"
#include "foundation/records/damage_utils.h"
#include "ships/faction.h"

class ShipController;
class TurretController;

/// A shot that takes its time. It flies along the barrel to the end of the range, through rocks and everybody whom it
/// is not meant for, and is a sure hit when it touches its target. It still hurts when its gun is gone.
class TurretBullet : public Component {
public:
    /// Without a target it is meant for the first unit of another side.
    static TurretBullet& create(TurretController& gun, const ShipController* intendedTarget);

    void onPhysicsStep(float seconds) override;

private:
    bool isMeantFor(const ShipController& unit) const;
    void hit(ShipController& unit);
    void end();

    Handle<TurretController> turretController;
    Handle<ShipController> intendedTarget;
    Faction side = Faction::Neutral;
    /// Rolled when it was fired, for the case that its gun does not live to see the hit.
    DamageResult damage;
    /// In units, and units a second.
    float radius = 0, speed = 0;
    /// Seconds until it leaves the barrel.
    float delay = 0;
    /// Units that it has left to fly.
    float wayLeft = 0;
    bool debug = false;
};
