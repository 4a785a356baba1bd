#pragma once

#include "ships/hull/obstacle_controller.h"

class ShipController;

/// Lies on the ice and waits until somebody comes near. It warns him with light, sound and a ring, and after
/// `triggerDelay` does what it is for: that is decided by those that derive from it, among them all mines. A missile
/// that is aimed into its reach sets it off at once.
class TrapController : public ObstacleController {
public:
    /// Whoever comes near wakes it. A trap that is not armed can still be shot, pushed, and caught in a blast. Scripts
    /// may change this at any time; what has begun goes on.
    bool isArmed = false;
    /// Whether somebody has woken it: true from the first warning on.
    bool isTriggered() const { return triggered; }

    // What its template says.

    /// Units within which it notices somebody.
    float detectionRadius = 0;
    /// Seconds from the first warning to what it does.
    float triggerDelay = 0;
    /// Seconds from there until it waits for the next one.
    float resetDelay = 0;
    /// It works once, and never waits for a next one.
    bool triggerOnce = true;
    /// The enemy can wake it, too. Otherwise he knows where it lies, and passes.
    bool enemyCanTrigger = true;
    // Effects and sounds go by their names; empty is none. Rings below its object show how far it sees.

    /// Seen as long as it waits.
    std::string idleEffect;
    /// Seen and heard as long as it warns.
    std::string armingEffect, armingSound;
    /// Units that `idleEffect` covers by itself. With it, the effect is fitted to where somebody is noticed.
    float idleEffectReach = 0;
    float armingSoundVolume = 0.15f;
    /// How often it is heard during the warning.
    int armingSoundCount = 1;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    /// Nobody breaks it by touching it.
    void onContactEnter(const Contact&) override {}

protected:
    /// Whether this unit wakes it: everybody does but neutral boats, fighters and structures. A trap of the player's
    /// spares him and his allies.
    virtual bool canTrigger(const ShipController& unit) const;
    virtual bool canBeTriggeredByMissiles() const { return true; }
    /// The radius of the ring that warns of it, in units.
    virtual float warningRadius() const { return detectionRadius; }
    /// Does what the trap is for. The target may be gone by now, and there is none when a missile has set it off;
    /// `lastSeen` is where it was, or the trap itself.
    virtual void onApplyTrapEffect(ShipController* target, Vector3 lastSeen) = 0;

    /// Whoever has set it off.
    Handle<ShipController> target;

private:
    void look();
    void showIdle();
    Routine countDown();
    Routine beep();

    bool triggered = false, isSpent = false;
    /// Whether it is seen to wait; without a value it looks as its template has it.
    std::optional<bool> isWaiting;
    Vector3 lastSeen;
    int idle = 0;
};
