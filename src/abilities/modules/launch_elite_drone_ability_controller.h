#pragma once

#include "abilities/modules/interactive_ability_controller.h"
#include "engine/time/game_timer.h"

class FighterController;
class FighterGroupController;
class ProjectileController;
class ShipCarrierController;

/// A few drones leave the carrier and stay with it for a while, between it and its nearest enemy. Whenever the player
/// fires a missile, one of them fires the same at the same point. They take no orders.
class LaunchEliteDroneAbilityController : public InteractiveAbilityController {
public:
    /// The drones that are out, in the order in which they left.
    std::vector<FighterController*> drones() const;
    /// This drone leaves its hangar.
    Event<FighterController&> onEliteDroneLaunched;

    // What its template says.

    /// The kind of the drones.
    std::string eliteDrone;
    /// Drones in one use.
    int spawnCount = 2;
    /// Units from the ship at which they stay.
    float orbitRadius = 20;
    /// Degrees a second around the ship, when no enemy is left.
    float orbitSpeed = 20;
    /// Seconds between two missiles that they copy.
    float syncAttackCooldown = 1.5f;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    void activate() override;
    Routine perform() override;

private:
    void launch(FighterController& drone, ShipCarrierController& carrier);
    void escort(float seconds);
    void onProjectileFired(ProjectileController& missile);

    /// A squadron that nobody knows.
    Handle<FighterGroupController> swarm;
    GameTimer nextSyncAttack;
    /// Degrees that they have gone round the ship.
    float orbit = 0;
};
