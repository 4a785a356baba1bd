#pragma once

#include "engine/base/holds.h"
#include "foundation/records/damage_utils.h"
#include "ships/faction.h"
#include "ships/hull/breakable_controller.h"

/// How a kind of obstacle drifts and what it does to a hull, as its template has it. Each obstacle has a copy of its
/// own.
struct Obstacle {
    /// How likely it comes when its kind was drawn, from 0 to 1.
    float spawnFrequency = 1;
    /// Hit points that it takes from a hull, drawn between these.
    float minDamage = 0, maxDamage = 0;
    /// The part of the hull's own hit points that comes on top of that, from 0 to 1.
    float percentDmg = 0;
    float critChance = 0, critMultiplier = 1;
    /// What missiles and guns have to wear down.
    float maxHitPoints = 1;
    /// Its speed at first, and the speed at which it stops gaining more, in units a second.
    float initialSpeed = 0, maxSpeed = 0;
    /// Units a second that it gains in each second.
    float acceleration = 0;
    /// Degrees a second, on each axis.
    float minSpin = 0, maxSpin = 0;
    /// Seconds until it breaks by itself.
    float maxLifeTime = 999;

    DamageResult calculateFinalDamage(float multiplier) const;
    /// From here on only the percentage is left.
    void disableDamage() { minDamage = maxDamage = 0; }
    float getRandomSpinValue() const;
    void fields(Fields& f);
};

/// Something solid that drifts on the ice: a rock, a lump of ice, a wreck. It breaks on the first thing that it meets,
/// and hurts the ship that this is. Missiles and guns can break it before. Traps and mines derive from it.
///
/// Missiles and modules that lay one know it by its template: see `lay`.
class ObstacleController : public BreakableController {
public:
    /// The obstacle whose body this is; null for anything else.
    static ObstacleController* of(const Collider& collider);
    /// Makes one that belongs to a side, which it spares.
    static ObstacleController& lay(const std::string& templateName, Vector3 place, Faction side);
    /// The side that it spares. Rocks are Neutral.
    Faction faction() const;

    Obstacle obstacle;
    /// Its blast reaches that far, and all that goes with it changes, too: from where it is set off, how fast it
    /// follows.
    virtual void resize(float newExplosionRadius);

    float currentHitPoints() const { return hitPoints; }
    /// True when this was too much for it: then it breaks.
    bool receiveDamage(float damage);
    /// It breaks, and its blast comes after `finalDelay`. Harmless when repeated.
    void onDestroyObstacle();
    /// Seconds from its breaking to its blast.
    float finalDelay = 0;
    bool isAlreadyDestroyed() const { return isDestroyed; }
    /// It breaks now: what hangs on it has to let go.
    Event<> onBreaking;
    /// Neither guns nor missiles see it while anybody holds this.
    Holds damageOff;

    // It can be pushed and pulled.

    /// Whoever pushes or pulls it holds this: a rock that somebody sends hurts enemies in full, one that drifts by
    /// half.
    Holds pushed;
    virtual bool isAimed() const { return pushed.held(); }
    /// It has no way of its own any more.
    void slowToStop();
    /// Pushes it for one physics step; heavy ones feel it less.
    void applyForce(Vector3 force);

    /// Seconds that it has been there.
    float lifeTime = 0;
    /// The name of the sound of a blow that it withstands.
    std::string hitSound;
    /// Shows developers where it drifts.
    bool debug = false;

    void fields(Fields& f) override;
    /// Its body has the shape of its model.
    void onCreate() override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onContactEnter(const Contact& contact) override;

protected:
    /// What it pays no heed to: scenery, the edge of the battle.
    static bool isInvalidCollision(const Collider& other);

private:
    Routine blowUp();

    Vector3 direction;
    float hitPoints = 0;
    bool isDestroyed = false;
};
