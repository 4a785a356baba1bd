/*
 * Hangs marks on a unit and finds them again. A mark is a child object made from a template, so no
 * list is kept beside the unit's children: spawn adds one and notes who placed it, and
 * getExistingMarks searches them by kind.
 */
#include "ships/status_effect_mark_controller.h"

#include "engine/scene/scene.h"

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
    // Marks of this kind are returned whoever placed them; a caller who wants only his own has to
    // compare placer.
    std::erase_if(marks, [&](auto* mark) { return mark->kind != kind; });
    return marks;
}
