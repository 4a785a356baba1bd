#include "ships/conditions/base_status_effect_controller.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/ship_controller.h"

/// A place that draws power from units, or gives them some.
class DrainPowerEffectController : public BaseStatusEffectController {
public:
    /// The power that a unit gets each time. Below 0 it loses some.
    float amount = 0;

    void fields(Fields& f) override {
        BaseStatusEffectController::fields(f);
        f("amount", amount);
    }

private:
    void applyEffect(ShipController& unit) override {
        if (auto* power = unit.apController()) power->setCurrentAp(power->currentAp() + amount);
    }
    void removeEffect(Number) override {}
};
static const RegisterComponent<DrainPowerEffectController> registered;
