/*
 * Ties an effect to the unit above it in the scene instead of to a place. A mark is found through
 * the unit's children and sorted by kind, and it can be given a lifetime that each renewal starts
 * afresh.
 */
#include "ships/conditions/status_effect_mark_controller.h"

#include "engine/scene/scene.h"
#include "foundation/effects/destroy_by_time.h"
#include "ships/ship_controller.h"

static const RegisterComponent<StatusEffectMarkController> registered;

StatusEffectMarkController& StatusEffectMarkController::spawn(const std::string& templateName, SceneObject& unit,
                                                              SceneObject& placer) {
    auto& mark = unit.scene().instantiate(templateName, {.parent = &unit}).require<StatusEffectMarkController>();
    mark.placer = placer;
    return mark;
}

std::vector<StatusEffectMarkController*> StatusEffectMarkController::getExistingMarks(const SceneObject& unit,
                                                                                      MarkKind kind) {
    auto marks = unit.allInChildren<StatusEffectMarkController>(Which::All);
    std::erase_if(marks, [&](auto* mark) { return mark->kind != kind; });
    return marks;
}

void StatusEffectMarkController::renew(float seconds) {
    // Reuses the timer that is there, so a mark has one end: renew(5), called again after 3
    // seconds, ends it 8 seconds after the first call.
    auto* known = get<DestroyByTime>();
    DestroyByTime& end = known ? *known : object().add<DestroyByTime>();
    end.maxLifeTime = seconds;
    end.reset();
}

/// Most marks have nothing more to do after their first step.
void StatusEffectMarkController::onPhysicsStep(float seconds) {
    // A mark that works once stops looking as soon as it has its unit.
    if (applyOnce && isAtWork()) return;
    BaseStatusEffectController::onPhysicsStep(seconds);
}

// Newer marks are not considered here, so several of a kind can work on one unit.
BaseStatusEffectController::Units StatusEffectMarkController::unitsInReach() const {
    auto* unit = object().getInParents<ShipController>(Which::All);
    return unit && !unit->isDeadOrDestroyed() ? Units{unit} : Units{};
}
