#pragma once

#include "foundation/records/subsystem_type.h"
#include "npc/squadrons/fighter_controller.h"

/// A craft full of people. Whoever its squadron was sent at is boarded: it flies onto the hull, clings to it while they
/// are inside, out of everybody's reach, and leaves damaged rooms behind.
class BoardingShuttleController : public FighterController {
public:
    /// From its first shot at the squadron's target until some time after it has let go.
    ShipController* boardingTarget() const { return target.get(); }
    /// It clings to the hull.
    bool hasBoarded() const { return isAboard; }
    void boardTarget(ShipController& ship);
    /// It boards, and leaves the rest to others.
    bool isDogfighting() const override { return false; }

    // What its template says.

    /// Seconds on the hull. Half of that later it can board again.
    float boardingDuration = 5;
    /// What its people do to the rooms of a ship, to which of them always, and how likely to each of the others.
    float minSubsystemDamage = 30, maxSubsystemDamage = 45, subsystemDmgChance = 0.5f;
    std::optional<SubsystemType> subsystemDmgBias;
    /// They do to the hull what its gun does in one shot, so many times.
    float hullDamageMultiplier = 1;
    /// Shown while it clings there.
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
