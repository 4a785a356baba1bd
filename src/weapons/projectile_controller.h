#pragma once

#include "engine/scene/component.h"
#include "foundation/records/projectile.h"

class ShipController;

/// How a missile begins: whatever launches one fills this in.
struct MissileLaunch {
    /// Its own copy: changes reach this one alone.
    Projectile record;
    Handle<ShipController> owner;
    Vector3 from;
    Quaternion heading;
    /// A point on the ice, or somebody to follow.
    Vector3 target;
    Handle<SceneObject> follows;
    float speedFactor = 1, damageFactor = 1;
};

/// A missile in flight. It goes straight at first, gathers speed and comes round to its target; from its arming distance on it
/// goes off at the first hull of the other side. Guns can shoot it down.
class ProjectileController : public Component {
public:
    static ProjectileController& launch(const MissileLaunch& launch);

    const Projectile& projectile = setting.record;
    bool isPlayerOwned() const;
    bool isEnemyOf(const ShipController& unit) const;
    bool isDeadOrDestroyed() const { return ended || hitPoints <= 0; }
    /// At 0 it ends where it is.
    void receiveDamage(float damage);
    /// Goes off where it is, and hurts whoever is near.
    void explode(ShipController* touched = nullptr);
    /// When it hurts a ship.
    Event<ShipController&> onDidCollideWithShip;

    void onPhysicsStep(float seconds) override;

private:
    Vector3 targetPoint() const;
    void turn(float seconds);
    /// The first hull in the way of this step.
    ShipController* hullAhead(float way) const;
    void strike(ShipController& ship);
    void end();

    MissileLaunch setting;
    /// The side that it belongs to, also when its ship is gone.
    bool isEnemys = false, isPlayers = false;
    float hitPoints = 0, speed = 0, travelled = 0, age = 0;
    bool ended = false;
    int trail = 0;
};
