#pragma once

#include "engine/scene/component.h"
#include "foundation/records/projectile.h"
#include "weapons/missiles/missile_owner.h"

class ObstacleController;
class PIDRotationController;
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

    const MissileOwner& owner() const { return firedBy; }
    Faction faction() const { return firedBy.side; }
    bool isPlayerOwned() const { return firedBy.isPlayerOwned; }
    bool isEnemyOwned() const { return firedBy.side == Faction::Enemy; }

    // Its flight.

    /// The point that it was given; else where its target is; else its range ahead of it.
    Vector3 targetPoint() const;
    void setTargetPoint(std::optional<Vector3> point) { aimPoint = point; }
    Handle<SceneObject> targetTransform;
    float turnSpeedMultiplier = 1;
    /// Units from its point at which it goes off.
    float targetErrorMargin = 0.5f;
    /// Whoever leads it on another path gives it one point after the other before every step of turning, and says here
    /// where that path ends.
    Event<> onRotateToTarget;
    std::optional<Vector3> finalTargetPoint;
    /// Seconds since its launch.
    float lifeTime() const { return age; }
    float speed() const;
    Vector3 velocity() const { return transform().forward() * speed(); }
    /// Where it left its tube.
    Vector3 startPoint() const { return origin; }
    /// How far it is from its tube in a straight line, in units.
    float distanceTravelled() const { return distance(transform().position(), origin); }

    // Its end.

    float currentHitPoints() const { return hitPoints; }
    bool isDeadOrDestroyed() const { return hitPoints <= 0 || isDestroyed; }
    /// True when this was too much for it: then it goes off.
    bool receiveDamage(float damage);
    /// Goes off where it is. Harmless when repeated.
    virtual void onDestroyProjectile();
    /// The same, and nothing comes after it.
    virtual void destroyForGood() { onDestroyProjectile(); }
    /// It goes off now, however that looks.
    Event<> onSpawnExplosionEffect;
    /// For one that splits: it goes off, flies on, and ends once more. One that has ended already flies on unseen, and
    /// touches nobody until then.
    void explodeAndFlyOn();
    /// It has hit this ship, by its nose or by its blast.
    Event<ShipController&> onDidCollideWithShip;
    void stopAllTrailEffects();
    /// Marks a place instead of its point, or with another template. Without one there is no mark.
    void addCursor(const std::string& templateName, Vector3 place);

    // What its template says. Effects and sounds go by their names; empty is none.

    std::string launchEffect, trailEffect, impactEffect, explosionEffect, shotDownEffect;
    /// Units that `explosionEffect` reaches by itself. It is fitted to the blast.
    float explosionEffectReach = 1;
    std::string launchSound, flightSound, explosionSound, impactSound;
    float launchSoundVolumeMultiplier = 1, explosionSoundVolumeMultiplier = 1;
    /// The template of the mark on its point.
    std::string cursor;
    /// Seconds from its launch until its motor is lit.
    float trailEffectsStartDelay = 0;
    /// Seconds for which its blast stands.
    float destroyDelay = 0.1f;
    /// The chart of move mode shows it. Those of racks would cover everything else there.
    bool isOnChart = true;
    bool debug = false;

    void fields(Fields& f) override;
    void onStart() override;
    void onPhysicsStep(float seconds) override;
    void onContactEnter(const Contact& contact) override;
    void onDestroy() override;

protected:
    virtual void rotateToTarget(float seconds);
    virtual void onHasReachedTarget() { onDestroyProjectile(); }
    void collideWithShip(ShipController& ship);
    void removeMarks();
    Handle<SceneObject> cursorInstance;
    float age = 0;

private:
    void drawDebugInfo();
    void lightMotor();
    bool hasReachedTarget() const;
    /// Ships do not all lie equally high: a point over or under one moves to its height.
    void tryMatchShipElevationNearTarget();

    /// True only the first time that it is asked about this object.
    bool meetsFirst(const SceneObject& other);
    void hurt(ShipController& ship);
    void spawnExplosionEffect();
    void showBlast();
    void soundBlast(float volume);
    void collideWithProjectile(ProjectileController& other);
    void collideWithObstacle(ObstacleController& obstacle);
    void registerAsCombo();

    MissileOwner firedBy;

    Vector3 origin;
    std::optional<Vector3> aimPoint;
    float hitPoints = 0;
    bool canRotate = false, isDestroyed = false, isBlastSeen = false, isComboRegistered = false;
    /// What is left of it, once its blast has stood.
    Routine removal;
    /// The objects that it has dealt with.
    std::vector<Number> excludeIds;

    /// What is seen and heard of its motor.
    int trail = 0, hum = 0;
    /// Turns it in its own way, if it has one.
    Handle<PIDRotationController> helmsman;
    /// For developers: its blast at its point, and the line from its tube to there.
    std::vector<Handle<SceneObject>> debugMarkers;
};
