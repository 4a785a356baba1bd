#include "abilities/modules/ability_controller.h"
#include "ships/ship_controller.h"

/// Faster for a while, and harder to hurt: the faster and the stronger the ship is anyway, the more.
class SpeedArmorAbilityController : public AbilityController {
public:
    /// Below 0 the ship takes less damage, above 0 more.
    float baseDmgReductionScale = 1, collisionDmgReduction = 0;
    float speedBonusScale = 1;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("baseDmgReductionScale", baseDmgReductionScale);
        f("collisionDmgReduction", collisionDmgReduction);
        f("speedBonusScale", speedBonusScale);
    }

protected:
    StatChanges changesWhileActive() const override {
        constexpr float leastReduction = 0.35f, reductionByHitPoint = 0.0001f, leastSpeed = 0.75f;
        StatChanges changes = whileActive;
        changes.add[BuffType::ForwardSpeed] += speedBonus(leastSpeed) * speedBonusScale;
        changes.add[BuffType::BaseDamageReceived] +=
            baseDmgReductionScale * (leastReduction + reductionByHitPoint * ship().ship.getMaxHp());
        changes.add[BuffType::CollisionDamageReceived] += collisionDmgReduction;
        return changes;
    }
    Routine perform() override {
        const Afterburner hurry(ship());
        co_await seconds(duration());
    }
};
static const RegisterComponent<SpeedArmorAbilityController> registered;
