#include "abilities/modules/ability_controller.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/ship_controller.h"

/// Makes all other modules ready at once, and the next use of one cheaper. A use that costs nothing leaves the discount
/// to the next one.
class RefresherAbilityController : public AbilityController {
public:
    float nextAbilityApCostMultiplier = 1;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("nextAbilityApCostMultiplier", nextAbilityApCostMultiplier);
    }
    void onDisable() override {
        discount = {};
        AbilityController::onDisable();
    }

protected:
    Routine perform() override {
        for (auto* module : ship().object().allInChildren<AbilityController>())
            if (!module->isExactly<RefresherAbilityController>()) module->resetCooldown();
        discount = StatBuff(ship().buffController(), BuffType::AbilityApCost);
        discount.multiply(nextAbilityApCostMultiplier);
        if (auto* power = ship().apController())
            power->onSpendAp.subscribe(*this, [this](float amount) {
                if (amount > 0) discount = {};
            });
        return {};
    }

private:
    StatBuff discount;
};
static const RegisterComponent<RefresherAbilityController> registered;
