#pragma once

#include "engine/scene/component.h"
#include "foundation/records/projectile.h"
#include "ships/faction.h"

class Collider;
class ShipController;
struct MissileLaunch;

/// A missile in flight. It goes straight at first, gathers speed and comes round to its target. From its arming
/// distance on it goes off at any hull but that of its own ship; else at its point, at the end of its life, or when it
/// is shot down. Its blast then stands for a moment, and hits everybody in it once.
///
/// Its template gives it its looks, and its class: other kinds of missiles derive from this one.
class ProjectileController : public Component {
public:
    /// For WeaponSpawnController, before the object is active.
    void setup(MissileLaunch&& launch);
    Projectile projectile;

    // Whose it is, also when its ship is gone.

    /// The number of that unit's object; 0 for nobody.
    Number ownerId() const { return owner; }
    Faction faction() const { return side; }
    bool isPlayerOwned() const { return side == Faction::Friendly && !isFriendlyOwned; }
    bool isEnemyOwned() const { return side == Faction::Enemy; }

    // Its flight.

    /// The point that it was given; else where its target is; else its range ahead of it.
    Vector3 targetPoint() const;
    void setTargetPoint(std::optional<Vector3> point) { aimPoint = point; }
    Handle<SceneObject> targetTransform;
    float turnSpeedMultiplier = 1;
    /// Seconds since its launch.
    float lifeTime() const { return age; }
    float speed() const;
    Vector3 velocity() const { return transform().forward() * speed(); }
    /// In a straight line from its tube.
    float distanceTravelled() const { return distance(transform().position(), origin); }
    /// Before every step of turning, for whoever leads it on another path.
    Event<> onRotateToTarget;

    // Its end.

    float currentHitPoints() const { return hitPoints; }
    bool isDeadOrDestroyed() const { return hitPoints <= 0 || isDestroyed; }
    /// True when this was too much for it: then it goes off.
    bool receiveDamage(float damage);
    /// The same from a gun, for the statistics.
    bool onTurretDamageReceived(float damage);
    /// Goes off where it is. Harmless when repeated.
    virtual void onDestroyProjectile();
    Event<ShipController&> onDidCollideWithShip;

    // What its template says. Effects and sounds go by their names; empty is none.

    std::string launchEffect, trailEffect, impactEffect, explosionEffect, shotDownEffect;
    /// Units that `explosionEffect` reaches by itself. It is fitted to the blast.
    float explosionEffectReach = 1;
    std::string launchSound, explosionSound, impactSound;
    float launchSoundVolumeMultiplier = 1, explosionSoundVolumeMultiplier = 1;
    /// The template of the mark on its point.
    std::string cursor;
    /// Seconds until its motor is lit, and for which its blast stands.
    float trailEffectsStartDelay = 0, destroyDelay = 0.1f;
    bool debug = false;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onContactEnter(const Contact& contact) override;
    void onDestroy() override;

protected:
    virtual void rotateToTarget(float seconds);
    virtual bool hasReachedTarget() const;
    virtual void onHasReachedTarget() { onDestroyProjectile(); }
    void collideWithShip(ShipController& ship);
    void spawnExplosionEffect();

private:
    void addCursor();
    void drawDebugInfo();
    void lightMotor();
    /// Ships do not all lie equally high: a point over or under one moves to its height.
    void tryMatchShipElevationNearTarget();

    /// True only the first time that it is asked about this object.
    bool meetsFirst(const SceneObject& other);
    void hurt(ShipController& ship);
    void collideWithProjectile(ProjectileController& other);
    void registerAsCombo();
    void removeMarks();

    Number owner = 0;
    Faction side = Faction::Neutral;
    /// An ally's, and not the player's. Of the player's ship itself.
    bool isFriendlyOwned = false, isFlagshipOwned = false;

    Vector3 origin;
    std::optional<Vector3> aimPoint;
    float age = 0, hitPoints = 0;
    bool canRotate = false, isDestroyed = false, isComboRegistered = false;
    /// The objects that it has dealt with.
    std::vector<Number> excludeIds;

    int trail = 0;
    Handle<SceneObject> cursorInstance;
    /// For developers: its blast at its point, and the line from its tube to there.
    std::vector<Handle<SceneObject>> debugMarkers;
};
