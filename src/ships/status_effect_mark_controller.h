#pragma once

#include "engine/scene/component.h"

NAMED_ENUM(MarkKind, Focus, Ricochet, Burn, MultiAttack, FactionBuff, FactionDebuff, Veteran);

/// A sign that somebody has hung on a unit. It does nothing by itself: whoever placed it counts them.
class StatusEffectMarkController : public Component {
public:
    /// From the template of that name, in the middle of the unit.
    static StatusEffectMarkController& spawn(const std::string& templateName, SceneObject& unit, SceneObject& placer);
    static std::vector<StatusEffectMarkController*> getExistingMarks(const SceneObject& unit, MarkKind kind);

    MarkKind kind = MarkKind::Focus;
    Handle<SceneObject> placer;

    void fields(Fields& f) override { f("kind", kind); }
};
