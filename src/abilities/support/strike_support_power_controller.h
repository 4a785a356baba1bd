#pragma once

#include "abilities/support/support_power_controller.h"
#include "foundation/records/projectile.h"
#include "foundation/records/target_variance.h"

class ProjectileController;

/// A flight of bombers crosses the point, and fires at it from not far away. What else a strike does, when the first of
/// its missiles goes off or with each of them, is up to those that derive from it.
class StrikeSupportPowerController : public SupportPowerController {
public:
    Projectile missile;
    /// How far beside the point missiles are aimed, in units.
    TargetVariance accuracy;
    /// As many volleys as there are craft, each of so many missiles.
    int attackShipCount = 3, attacksPerShip = 2;
    /// How near to the point a volley leaves, in units; anywhere in between. No craft comes nearer than about 35.
    float attackLaunchDistMin = 0, attackLaunchDistMax = 0;

    void fields(Fields& f) override;

protected:
    Routine deliver(Vector3 location) override;

    virtual void onMslLaunch(ProjectileController& /*missile*/, Vector3 /*location*/, bool /*isFirst*/) {}
    virtual void onMslExplode(Vector3 /*location*/, bool /*isFirst*/) {}

private:
    /// Each call has its own, however many are under way.
    struct Strike {
        Vector3 location;
        int volleys = 0, launched = 0, exploded = 0;
    };
    Routine spawnAttacks(std::shared_ptr<Strike> strike, Vector3 from);
    void launch(const std::shared_ptr<Strike>& strike, Vector3 from);
};
