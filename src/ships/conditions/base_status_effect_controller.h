#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"

class ShipController;

/// Something that works on units for as long as it is there. As it stands here it is a place, as large as the collider
/// beside or above it, which several may share, and works on every unit in it: a storm, the blind spot of a jammer.
/// Where two of a kind overlap, the older one leaves the units to the newer one. A mark works on the unit that it hangs
/// on.
class BaseStatusEffectController : public Component {
public:
    /// It works once on each unit that comes. Otherwise again and again: on one unit a second, on each in its turn.
    bool applyOnce = true;
    /// The name of the effect that is seen at the unit each time; empty is none.
    std::string fxOnApply;

    bool hasAppliedEffect(const ShipController& unit) const;
    Event<ShipController&> onApplyEffect;
    /// It has let go of a unit. Not told for one that is gone.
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
    using Units = std::vector<Handle<ShipController>>;
    virtual Units unitsInReach() const;
    bool isAtWork() const { return !affected.empty(); }
    virtual void applyEffect(ShipController& unit) = 0;
    /// All that was applied to the unit of this number, which may be gone.
    virtual void removeEffect(Number unit) = 0;
    virtual bool isOfSameKind(const BaseStatusEffectController& other) const { return &other.type() == &type(); }

private:
    void doApplyEffect(ShipController& unit);
    void doRemoveEffect(Handle<ShipController> unit);

    /// The units on which it works. The one that has waited longest comes first.
    Units affected;
    GameTimer nextApplyEffect, nextLook;
};
