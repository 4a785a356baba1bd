#include <algorithm>

#include "abilities/effects/emp_pulse.h"
#include "abilities/modules/ability_controller.h"
#include "foundation/effects/warning_ring.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/in_area.h"

/// Shuts down every ship around, after a warning: the own one and its friends for a moment, all others for longer. A
/// ship without a player takes twice as long, and does it only when somebody whom it fights is within reach. An ally
/// waits until the player's ship is not.
class EMPBlastAbilityController : public AbilityController {
public:
    /// In units and seconds.
    float radius = 0, startDelay = 0, disableTime = 0, selfDisableTime = 0;
    /// In each room of a hostile ship.
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;
    /// The ring that warns; its first child grows in it.
    std::string ringTemplate = "emp_ring";

    bool use() override { return (!isAutoUse || isWorthIt()) && AbilityController::use(); }

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("radius", radius);
        f("startDelay", startDelay);
        f("disableTime", disableTime);
        f("selfDisableTime", selfDisableTime);
        f("minSubsystemDamage", minSubsystemDamage);
        f("maxSubsystemDamage", maxSubsystemDamage);
        f("ringTemplate", ringTemplate);
    }

protected:
    Routine perform() override {
        const float delay = isAutoUse ? 2 * startDelay : startDelay;
        co_await warn(*this,
                      {.templateName = ringTemplate, .around = ship().object(), .radius = radius, .seconds = delay});
        blast();
    }

private:
    bool isWorthIt() const {
        const auto& units = ShipInstanceManager::current();
        const Vector3 here = ship().transform().position();
        if (ship().isEnemyNPC()) return units.findClosestFriendlyShip(here, radius);
        const ShipController* flagship = units.playerShip();
        const bool isPlayerNear = flagship && distance(flagship->transform().position(), here) <= radius;
        return !isPlayerNear && units.findClosestEnemyShip(here, radius);
    }

    void blast() {
        const Vector3 here = ship().transform().position();
        const InArea reached(here, radius);
        const std::vector<ShipController*> friends = reached.onSideOf(ship());
        std::vector<ShipController*> others = reached.units;
        std::erase_if(others, [&](ShipController* unit) { return std::ranges::count(friends, unit) > 0; });
        EmpPulse pulse{.position = here,
                       .radius = radius,
                       .disableTime = selfDisableTime,
                       .blackout = selfDisableTime,
                       .isPlayerOwned = ship().isPlayerOwned()};
        pulse.show();
        pulse.strike(friends);
        pulse.disableTime = disableTime;
        pulse.minSubsystemDamage = minSubsystemDamage;
        pulse.maxSubsystemDamage = maxSubsystemDamage;
        pulse.strike(others);
    }
};
static const RegisterComponent<EMPBlastAbilityController> registered;
