#pragma once

#include "engine/math/vector.h"
#include "engine/time/routine.h"
#include "foundation/records/subsystem_type.h"

class PickupBundleController;
class ShipController;
enum class BattleEndResult;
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

    /// A blow to the player's ship: the picture shakes, the frame of the display flashes. Small ones are secondary,
    /// those that armour took are reduced.
    virtual void showBlow(bool /*isSecondary*/, bool /*isReduced*/) {}
    /// A room of a unit has got worse: impaired, or out of order.
    virtual void showTrouble(const ShipController& /*unit*/, SubsystemType /*room*/, SubsystemState /*state*/) {}
    /// A ship goes up somewhere.
    virtual void showExplosion() {}
    /// A few words over a place on the ice, for so many seconds: what was picked up, who was promoted.
    virtual void showSign(Vector3 /*place*/, const std::string& /*text*/, float /*seconds*/) {}
    /// A crate waits for the player to open it.
    virtual void offerCrate(PickupBundleController& /*crate*/) {}
    /// A ship of the player's is being turned back at the edge of the battle, in this frame.
    virtual void showMaxRadius() {}

    /// The player's ship begins to break apart, and there is nothing left to steer or to fire.
    virtual void playerShipLost() {}

    // The course of the battle.
    /// Whether somebody has something to say before the battle. Once that is presented and over, or skipped, the screen
    /// tells the BattleStateService.
    virtual bool hasValidScenario() const { return false; }
    virtual void presentScenario() {}
    /// All that the player fights with is there from the start of the fight to its end.
    virtual void toggleGameplayCanvas(bool /*visible*/) {}
    virtual void presentRedAlert() {}
    /// The player may leave the battle now.
    virtual void enableEscape() {}
    /// The flagship is on its way out.
    virtual void playerEscapes() {}
    /// The battle is over: whatever still speaks or warns falls silent.
    virtual void dismissAlerts() {}
    /// After so many seconds. The player leaves them through BattleStateService::finish.
    virtual void presentResults(BattleEndResult /*result*/, float /*delay*/) {}
    /// "Victory" or "Defeat" and nothing else. It ends when that has been shown.
    virtual Routine presentTitleOnly(BattleEndResult /*result*/, float /*delay*/) { return {}; }
};
