#pragma once

#include "foundation/records/subsystem_type.h"
#include "npc/squadrons/fighter_controller.h"

/// A craft full of people. Whoever its squadron was sent at is boarded: it flies onto the hull, clings to it while they
/// are inside, out of everybody's reach, and leaves damaged rooms behind.
class BoardingShuttleController : public FighterController {
public:
    /// Whom it boards, from its first shot at the squadron's target until some time after it has let go.
    ShipController* boardingTarget() const { return target.get(); }
    /// Whether it clings to the hull.
    bool hasBoarded() const { return isAboard; }
    void boardTarget(ShipController& ship);
    /// It boards, and leaves the rest to others.
    bool isDogfighting() const override { return false; }

    // What its template says.

    /// Seconds that it clings to the hull. Half of that later it can board again.
    float boardingDuration = 5;
    /// Hit points that its people take from a room of the ship: drawn between these.
    float minSubsystemDamage = 30, maxSubsystemDamage = 45;
    /// How likely they come to each room.
    float subsystemDmgChance = 0.5f;
    /// The room to which they always come, if any.
    std::optional<SubsystemType> subsystemDmgBias;
    /// Its people hurt the hull so many times as much as one shot of its gun.
    float hullDamageMultiplier = 1;
    /// What joins it to the hull: shown while it clings there.
    Handle<SceneObject> tube;

    void fields(Fields& f) override;
    void onCreate() override;

protected:
    void chooseFlight(Flock::Craft& craft) override;
    void setupWeapons() override;

private:
    Routine board(Handle<ShipController> ship);
    Routine cling(Handle<ShipController> ship);
    void playDockingSound() const;
    void plunder(ShipController& ship);

    Handle<ShipController> target;
    bool isAboard = false;
};
