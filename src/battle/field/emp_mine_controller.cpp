#include "abilities/effects/emp_pulse.h"
#include "battle/field/proximity_mine_controller.h"
#include "weapons/in_area.h"

/// A mine whose blast also shuts down every ship that it catches, for as long as the explosion lasts.
class EMPMineController : public ProximityMineController {
public:
    /// In each room of a ship.
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;

    void fields(Fields& f) override {
        ProximityMineController::fields(f);
        f("minSubsystemDamage", minSubsystemDamage);
        f("maxSubsystemDamage", maxSubsystemDamage);
    }

protected:
    void applyExplosionDamageInRadius() override {
        // Ships wake a moment before the last spark, and the player sees his displays long before.
        constexpr float sooner = 0.1f, blackoutShare = 0.1f;
        ProximityMineController::applyExplosionDamageInRadius();
        EmpPulse{.position = transform().position(),
                 .radius = explosionRadius,
                 .disableTime = explosionDuration - sooner,
                 .blackout = explosionDuration * blackoutShare,
                 .minSubsystemDamage = minSubsystemDamage,
                 .maxSubsystemDamage = maxSubsystemDamage,
                 .isPlayerOwned = faction() == Faction::Friendly}
            .strike(InArea(transform().position(), explosionRadius).units);
    }
};
static const RegisterComponent<EMPMineController> registered;
