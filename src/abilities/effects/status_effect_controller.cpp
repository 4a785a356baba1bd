#include "abilities/effects/status_effect_controller.h"

#include "engine/engine.h"
#include "ships/ship_controller.h"

static const RegisterComponent<StatusEffectController> registered;

void StatusEffectController::fields(Fields& f) {
    BaseStatusEffectController::fields(f);
    f("effect", effect);
    f("strength", strength);
}

StatusEffectController* StatusEffectController::spawnEffect(StatusEffect effect, Vector3 location,
                                                            std::optional<float> duration, SceneObject* parent) {
    if (effect == StatusEffect::None) return nullptr;
    SceneObject& object = Engine::current().scene().instantiate(
        "status_effect", {.position = location, .parent = parent, .space = Space::World});
    if (duration) object.destroyAfter(*duration);
    auto& place = object.require<StatusEffectController>();
    place.effect = effect;
    place.isLoose = !parent;
    return &place;
}

void StatusEffectController::destroyAllEffects() {
    for (auto* place : Engine::current().scene().all<StatusEffectController>(Which::All))
        if (place->isLoose) place->object().destroy();
}

std::unique_ptr<UnitCondition> StatusEffectController::conditionFor(ShipController& unit) const {
    return std::make_unique<UnitCondition>(unit, effect, strength);
}

bool StatusEffectController::isOfSameKind(const BaseStatusEffectController& other) const {
    auto* place = dynamic_cast<const StatusEffectController*>(&other);
    return place && place->effect == effect;
}
