#pragma once

#include "engine/scene/component.h"

class ShipController;

/// A place that does something to every unit in it, for as long as that is there: a storm, the blind spot of a jammer.
/// It is as large as the collider beside it. Where two of a kind overlap, the older one leaves the units to the newer
/// one.
class BaseStatusEffectController : public Component {
public:
    /// Once to each unit that comes. Otherwise again and again, to one unit a second.
    bool applyOnce = true;
    /// The effect that is seen at the unit each time; empty is none.
    std::string fxOnApply;

    bool hasAppliedEffect(const ShipController& unit) const;
    Event<ShipController&> onApplyEffect;
    Event<ShipController&> onRemoveEffect;
    /// Takes it off all units.
    void dispose();

    void fields(Fields& f) override {
        f("applyOnce", applyOnce);
        f("fxOnApply", fxOnApply);
    }
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onDisable() override { dispose(); }

protected:
    virtual void applyEffect(ShipController& unit) = 0;
    /// All that was applied to the unit of this number, which may be gone.
    virtual void removeEffect(Number unit) = 0;
    virtual bool isOfSameKind(const BaseStatusEffectController& other) const { return &other.type() == &type(); }

private:
    std::vector<Handle<ShipController>> unitsInReach() const;
    void doApplyEffect(ShipController& unit);
    void doRemoveEffect(Handle<ShipController> unit);

    std::vector<Handle<ShipController>> affected;
    double nextApplyEffect = 0;
};
