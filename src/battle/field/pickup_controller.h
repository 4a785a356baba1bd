#pragma once

#include "engine/math/colour.h"
#include "engine/scene/component.h"
#include "foundation/records/loot.h"

class ShipController;

NAMED_ENUM(PickupKind, Money, Energy, Ammo, Health, UpgradeKit, Turret, Module, EscapePod);

/// Something that drifts on the ice until a ship touches it and takes it aboard: what a wreck leaves behind, or a boat
/// with its crew. Anybody can take it, but most of it is of use to the player alone.
class PickupController : public Component {
public:
    PickupKind kind = PickupKind::Money;
    /// What it holds, at least the one and below the other: yen, power, missiles by their cost, kits, hit points a
    /// second.
    int minAmount = 0, maxAmount = 0;
    /// Of a turret.
    ItemRarity rarity = ItemRarity::Common;
    Pickup pickup;
    /// What it shines in, unless it is rare.
    Colour colour;
    /// When it is taken, by name.
    std::string sound;

    /// With the ship that has it now.
    Event<ShipController&> onPickupConsumed;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onContactEnter(const Contact& contact) override;
    void onContactStay(const Contact& contact) override { onContactEnter(contact); }

protected:
    Vector3 light() const;

private:
    /// Gives the words for what the unit has got; none when it is of no use to it.
    std::string give(ShipController& unit);

    bool isTaken = false;
    Vector3 drift, spin, sinking;
};
