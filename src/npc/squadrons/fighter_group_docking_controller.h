#pragma once

#include "engine/math/vector.h"
#include "engine/time/game_timer.h"

class FighterGroupController;
class ShipController;

/// The way home of a squadron. Modules and carriers call it back. The player sends it to its carrier like to any other
/// place, and is asked for a moment whether it shall land there. And once, when all its rounds are spent, it leaves
/// whatever it was sent to do and comes by itself.
class FighterGroupDockingController {
public:
    explicit FighterGroupDockingController(FighterGroupController& squadron) : squadron(squadron) {}

    /// It flies home, and is taken aboard there. Nothing happens to one that has nowhere to land, or is being taken
    /// aboard already.
    void startDocking();
    /// It does not fly home any more: it has other orders.
    void cancelDock();
    /// Whether it is on its way home.
    bool isDocking() const { return isOrdered; }
    /// Whether its carrier is taking it aboard: it takes no orders any more.
    bool isComingAboard() const { return isLanding; }
    /// The place at which it lands.
    Vector3 home() const;

    // The question to the player.

    /// Asks the player when the point to which he sends it means the carrier.
    void offerAt(Vector3 point);
    bool isOffered() const;
    void acceptOffer();
    void forgetOffer() { offerEnd = {}; }

    /// To be called in each frame, with the place to which the squadron has come.
    void update(Vector3 station);

    // What the template of the squadron says.

    bool dockWhenOutOfAmmo = true;
    /// Units from its carrier at which it is taken aboard.
    float autoDockDistance = 20;

private:
    friend class ShipCarrierController;
    ShipController* carrier() const;
    bool canDock() const;

    FighterGroupController& squadron;
    bool isOrdered = false, isLanding = false, hasComeForAmmo = false;
    GameTimer offerEnd;
};
