#include "abilities/effects/emp_pulse.h"
#include "abilities/support/strike_support_power_controller.h"
#include "weapons/in_area.h"

/// The first of its missiles shuts down all ships around the point, whosever they are.
class EMPStrikeSupportPowerController : public StrikeSupportPowerController {
public:
    /// In seconds; the second is for the player's displays, when his ship is among them.
    float disableTime = 0, selfDisableTime = 0;
    /// In each of a ship's rooms.
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;

    void fields(Fields& f) override {
        StrikeSupportPowerController::fields(f);
        f("disableTime", disableTime);
        f("selfDisableTime", selfDisableTime);
        f("minSubsystemDamage", minSubsystemDamage);
        f("maxSubsystemDamage", maxSubsystemDamage);
    }

protected:
    void onMslExplode(Vector3 location, bool isFirst) override {
        if (!isFirst) return;
        const EmpPulse pulse{.position = location,
                             .radius = radius,
                             .disableTime = disableTime,
                             .blackout = selfDisableTime,
                             .minSubsystemDamage = minSubsystemDamage,
                             .maxSubsystemDamage = maxSubsystemDamage,
                             .isPlayerOwned = true};
        pulse.show();
        pulse.strike(InArea(location, radius).units);
    }
};
static const RegisterComponent<EMPStrikeSupportPowerController> registered;
