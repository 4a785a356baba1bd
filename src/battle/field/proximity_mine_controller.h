#pragma once

#include "battle/field/trap_controller.h"

/// A mine. It belongs to a side, and lets those of that side pass. Any other ship that comes near wakes it; it beeps,
/// follows the ship if it can, and goes off. Its blast does not ask for sides: it hurts every unit once, sweeps
/// missiles out of the air, breaks rocks and sets off other mines.
class ProximityMineController : public TrapController {
public:
    /// Units a second with which it follows whoever has woken it; 0 is not at all.
    float homingForwardSpeed = 0;

    void resize(float newExplosionRadius) override;
    bool isAimed() const override { return true; }

    void fields(Fields& f) override;
    void onCreate() override;
    void onPhysicsStep(float seconds) override;

protected:
    bool canTrigger(const ShipController& unit) const override;
    bool canBeTriggeredByMissiles() const override { return false; }
    float warningRadius() const override { return explosionRadius; }
    void onApplyTrapEffect(ShipController*, Vector3) override { onDestroyObstacle(); }
    /// Hurts whatever is in reach at the moment of the blast.
    virtual void applyExplosionDamageInRadius();
};
