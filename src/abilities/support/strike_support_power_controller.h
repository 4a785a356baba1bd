#pragma once

#include "abilities/support/support_power_controller.h"
#include "foundation/records/projectile.h"
#include "foundation/records/target_variance.h"

class ProjectileController;

/// A flight of bombers crosses the point, and fires at it from not far away. Its missiles are all there when the ring
/// closes. What else a strike does, when the first of them goes off or with each, is up to those that derive from it.
class StrikeSupportPowerController : public SupportPowerController {
public:
    /// What the craft fire. A missile leaves when its way, at its `maxSpeed`, takes as long as is left. Where a craft
    /// comes too late for that, it flies faster.
    Projectile missile;
    /// How far beside the point missiles are aimed, in units.
    TargetVariance accuracy;
    /// Craft that come. Each fires one volley.
    int attackShipCount = 3;
    /// Missiles in one volley.
    int attacksPerShip = 2;
    /// Units from the point at which a volley leaves: drawn between these. No craft comes nearer than about 35.
    float attackLaunchDistMin = 0, attackLaunchDistMax = 0;

    void fields(Fields& f) override;

protected:
    Routine deliver(Vector3 location) override;

    virtual void onMslLaunch(ProjectileController& /*missile*/, Vector3 /*location*/, bool /*isFirst*/) {}
    virtual void onMslExplode(Vector3 /*location*/, bool /*isFirst*/) {}
    /// Seconds from the arrival of a missile until it hurts.
    virtual float blastDelay() const { return 0; }

private:
    /// Each call has its own, however many are under way.
    struct Strike {
        Vector3 location;
        /// Game time at which all of its missiles are there.
        double arrival;
        int volleys = 0, launched = 0, exploded = 0;
    };
    bool isDue(const Strike& strike, Vector3 craft) const;
    Routine spawnAttacks(std::shared_ptr<Strike> strike, Vector3 from);
    void launch(const std::shared_ptr<Strike>& strike, Vector3 from);
};
