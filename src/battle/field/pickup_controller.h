#pragma once

#include <optional>

#include "engine/base/holds.h"
#include "engine/math/colour.h"
#include "foundation/records/loot.h"
#include "ships/hull/breakable_controller.h"

class ProjectileController;
class ShipController;

NAMED_ENUM(PickupKind, Money, Energy, Ammo, Health, UpgradeKit, Turret, Module, EscapePod, Errand);

/// Something that drifts on the ice until a ship touches it and takes it aboard: what a wreck leaves behind, or a boat
/// with its crew. Anybody can take it, but most of it is of use to the player alone, and what a mission sends him for
/// is of none: its script hears who has it. A missile that strikes it is spent, and may break it, unless it is the
/// player's.
class PickupController : public BreakableController {
public:
    PickupKind kind = PickupKind::Money;
    /// How much it holds, drawn from the one to below the other: yen, power, missiles by their cost, kits, hit points a
    /// second.
    int minAmount = 0, maxAmount = 0;
    /// How rare the turret in it is.
    ItemRarity rarity = ItemRarity::Common;
    /// The kinds that a turret or a module may be; without any, all.
    std::vector<std::string> prefabNameDropList;
    Pickup pickup;
    /// The colour in which it shines, unless it is rare.
    Colour colour;
    /// An icon of the interface, by which the player knows from afar what is in it, also when he cannot tell its
    /// colour.
    std::string icon;
    /// The name of the sound that is heard when it is taken.
    std::string sound;

    /// Whether it was taken or broken.
    bool isOver() const { return isGone; }
    /// This ship has taken it.
    Event<ShipController&> onPickupConsumed;
    /// Nobody takes it any more: it bursts, or is just gone.
    void onDestroyPickup(bool withEffect);

    /// While anybody holds this, missiles do nothing to it.
    Holds damageOff;
    /// The claw that has caught it holds this: it goes where that goes.
    Holds grabbed;
    /// Only the player's claw may fetch it.
    bool isPlayerOnly = false;
    /// The player's allies do not take it: he needs it himself. Enemies do.
    bool isLeftByAllies = false;
    /// The player has bought it: no missile breaks it, and when he leaves the battle, it comes aboard from wherever it
    /// lies.
    bool isPaidFor = false;
    /// Whether another repair kit would still mend anything, once those that she has taken have done their work, and
    /// those that are to come have mended so much.
    static bool needsRepairs(const ShipController& unit, float coming = 0);
    /// Whether that ship has any use for it and may have it.
    bool isOfUseTo(const ShipController& unit) const;
    /// Whether that ship takes it when she touches it.
    bool canBeTakenBy(const ShipController& unit) const;
    /// Whether it is worth something after the battle: money, an upgrade kit, a gun or a module.
    virtual bool isTreasure() const;
    /// Hit points that a repair kit mends; 0 for everything else.
    float hullMended() const;
    /// The flagship has what is in it, as far as that outlasts the battle, though nobody has touched it, and nobody
    /// makes a fuss about it. What a kit mends is due to her. It still lies there: whoever goes on with the battle sees
    /// to it that she gets it once.
    virtual void giveQuietly(ShipController& flagship);
    /// Shows developers where it drifts.
    bool debug = false;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onContactEnter(const Contact& contact) override;
    void onContactStay(const Contact& contact) override { onContactEnter(contact); }

protected:
    Vector3 light() const;

private:
    void takeHit(ProjectileController& missile);
    /// Gives the words for what the unit has got: none when there is nothing to tell. Without an answer it was of no
    /// use, and is wasted. The player is shown what he has found for the hangar, unless it comes quietly.
    std::optional<std::string> give(ShipController& unit, bool isQuiet = false);

    bool isGone = false;
    float hitPoints = 0;
    Vector3 drift, spin, sinking;
};
