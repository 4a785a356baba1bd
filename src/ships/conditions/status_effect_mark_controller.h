#pragma once

#include "ships/conditions/base_status_effect_controller.h"

NAMED_ENUM(MarkKind, Focus, Ricochet, Burn, MultiAttack, FactionBuff, FactionDebuff, Veteran);

/// A sign that somebody has hung on a unit. It does nothing by itself: whoever placed it counts the marks of its kind,
/// and hears through `onApplyEffect` when it works, and through `onRemoveEffect` when it is gone and counts no more.
class StatusEffectMarkController : public BaseStatusEffectController {
public:
    /// Hangs a mark from the template of that name in the middle of the unit.
    static StatusEffectMarkController& spawn(const std::string& templateName, SceneObject& unit, SceneObject& placer);
    static std::vector<StatusEffectMarkController*> getExistingMarks(const SceneObject& unit, MarkKind kind);

    MarkKind kind = MarkKind::Focus;
    /// Who has hung it there.
    Handle<SceneObject> placer;
    /// The mark is gone after so many seconds, counted from the last call.
    void renew(float seconds);

    void fields(Fields& f) override {
        BaseStatusEffectController::fields(f);
        f("kind", kind);
    }
    void onStart() override {}
    void onPhysicsStep(float seconds) override;

protected:
    Units unitsInReach() const override;
    void applyEffect(ShipController&) override {}
    void removeEffect(Number) override {}
};
