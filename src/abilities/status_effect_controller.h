#pragma once

#include <map>

#include "abilities/unit_condition.h"

class ShipController;
struct Contact;

/// A place that does something to every unit in it, for as long as that is there: a storm, a mark of a missile, the blind spot
/// of a jammer. Its object has a trigger. Where several of them overlap, each does its part, and the unit is well again when it
/// has left the last one.
class StatusEffectController : public Component {
public:
    StatusEffect effect = StatusEffect::None;
    /// 1 is as bad as the rules have it.
    float strength = 1;

    bool hasAppliedEffect(const ShipController& unit) const;
    Event<ShipController&> onApplyEffect;
    Event<ShipController&> onRemoveEffect;

    void fields(Fields& f) override { f("effect", effect), f("strength", strength); }
    void onContactEnter(const Contact& contact) override;
    void onContactStay(const Contact& contact) override { onContactEnter(contact); }
    void onContactExit(const Contact& contact) override;
    void onDestroy() override { affected.clear(); }

private:
    /// By the numbers of the units.
    std::map<Number, UnitCondition> affected;
};
