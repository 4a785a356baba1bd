#pragma once

#include "engine/math/vector.h"
#include "foundation/records/subsystem_type.h"

class ShipController;
enum class SubsystemState;

/// What the rules of a battle ask of its screen, and tell it. Without a screen they get the obvious answers, and nobody
/// listens: so a battle runs, and is tested, by itself.
class BattleScreen {
public:
    virtual ~BattleScreen();
    /// The installed one, or one that does nothing.
    static BattleScreen& current();
    /// Until it is gone.
    void install();

    /// The unit that the player has chosen to fire at; null when there is none.
    virtual ShipController* target() const { return nullptr; }
    virtual void targetClosestEnemyTo(Vector3 /*point*/) {}
    virtual void addSupportPoints(float /*points*/) {}

    /// A blow to the player's ship: the picture shakes, the frame of the display flashes. Small ones are secondary, those that
    /// armour took are reduced.
    virtual void showBlow(bool /*isSecondary*/, bool /*isReduced*/) {}
    /// A room of a unit has got worse: impaired, or out of order.
    virtual void showTrouble(const ShipController& /*unit*/, SubsystemType /*room*/, SubsystemState /*state*/) {}
    /// A ship goes up somewhere.
    virtual void showExplosion() {}

    /// The units that the player can command have changed.
    virtual void unitsChanged() {}
    /// The player's ship begins to break apart, and there is nothing left to steer or to fire.
    virtual void playerShipLost() {}
};
