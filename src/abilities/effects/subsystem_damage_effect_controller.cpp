#include "ships/conditions/base_status_effect_controller.h"
#include "ships/ship_controller.h"

/// A place that damages the rooms of ships.
class SubsystemDamageEffectController : public BaseStatusEffectController {
public:
    /// The room that is always damaged, and how likely each of the others is.
    SubsystemType subsystemDmgBias = SubsystemType::None;
    float subsystemDmgChance = 0;
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;

    void fields(Fields& f) override {
        BaseStatusEffectController::fields(f);
        f("subsystemDmgBias", subsystemDmgBias);
        f("subsystemDmgChance", subsystemDmgChance);
        f("minSubsystemDamage", minSubsystemDamage);
        f("maxSubsystemDamage", maxSubsystemDamage);
    }

private:
    void applyEffect(ShipController& unit) override {
        unit.onSubsystemDamageReceived(DamageUtils::calculateSubsystemDamage(minSubsystemDamage, maxSubsystemDamage,
                                                                             {subsystemDmgBias}, subsystemDmgChance),
                                       unit.isPlayerOwned());
    }
    void removeEffect(Number) override {}
};
static const RegisterComponent<SubsystemDamageEffectController> registered;
