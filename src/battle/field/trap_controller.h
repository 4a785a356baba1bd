#pragma once

#include "ships/hull/obstacle_controller.h"

class ShipController;

/// Lies on the ice and waits until somebody comes near. It warns him with light, sound and a ring, and after
/// `triggerDelay` does what it is for: that is decided by those that derive from it, among them all mines. A missile
/// that is aimed into its reach sets it off at once.
class TrapController : public ObstacleController {
public:
    /// Otherwise nobody wakes it; it can still be shot, pushed, and caught in a blast. Scripts may change it at any
    /// time. What has begun goes on.
    bool isArmed = false;
    /// From the first warning on.
    bool isTriggered() const { return triggered; }

    // What its template says.

    /// How near somebody has to come.
    float detectionRadius = 0;
    /// In seconds: from the warning to what it does, and from there until it waits again.
    float triggerDelay = 0, resetDelay = 0;
    /// It never waits again.
    bool triggerOnce = true;
    /// Otherwise the enemy knows where it lies, and passes.
    bool enemyCanTrigger = true;
    /// As long as it waits, and as long as it warns. They go by their names; empty is none. Rings below its object show
    /// how far it sees.
    std::string idleEffect, armingEffect, armingSound;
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
    /// Everybody but neutral boats, fighters and structures. One of the player's spares him and his allies.
    virtual bool canTrigger(const ShipController& unit) const;
    virtual bool canBeTriggeredByMissiles() const { return true; }
    /// The ring that warns of it.
    virtual float warningRadius() const { return detectionRadius; }
    /// What it is for. The target may be gone by now, and there is none when a missile has set it off; `lastSeen` is
    /// where it was, or the trap itself.
    virtual void onApplyTrapEffect(ShipController* target, Vector3 lastSeen) = 0;

    /// Whoever has set it off.
    Handle<ShipController> target;

private:
    void look();
    void showIdle();
    Routine countDown();
    Routine beep();

    bool triggered = false, isSpent = false;
    /// What is seen of it follows; without a value, that is as its template has it.
    std::optional<bool> isWaiting;
    Vector3 lastSeen;
    int idle = 0;
};
