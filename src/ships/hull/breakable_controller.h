#pragma once

#include "engine/scene/component.h"

class Collider;

/// How badly something is hurt, as one sees it: from 60 % of its hit points on it smokes, below 25 % it burns.
NAMED_ENUM(PersistentDamageLevel, None, Low, High);

/// What can be hurt and blown apart: ships, obstacles, pickups. It shows the damage and the explosion in its stages;
/// when it is hurt, and when it ends, is decided by those that derive from it.
///
/// The explosion begins with fires along the hull, in a ring that shows its reach. Its moment comes a little later: the
/// hull is gone, wreckage flies, and whatever the blast touches is told.
class BreakableController : public Component {
public:
    PersistentDamageLevel currentDamageLevel() const { return damageLevel; }
    void setDamageLevel(PersistentDamageLevel level);
    Event<PersistentDamageLevel> onDamageLevelUpdate;

    void triggerExplosion();
    /// From now on it breaks without a sound.
    void silence();
    /// From the first fire to the moment of the blast, in seconds.
    float explosionDelay() const;
    Event<> onSecondaryExplosionStart;
    Event<> onPrimaryExplosionStart;
    /// For each collider that the blast touches while it burns.
    Event<Collider&> onPrimaryExplosionTriggerEnter;

    // What its template says. Effects and sounds go by their names; empty is none.
    std::string explosionEffect, explosionSound, secondaryExplosionSound;
    float explosionVolume = 1, secondaryExplosionVolume = 0.5f;
    /// Units that the blast reaches; 0 hurts nobody.
    float explosionRadius = 0;
    /// Seconds that the blast burns.
    float explosionDuration = 0;
    /// The template of the ring that warns of it.
    std::string explosionIndicator;
    /// Units that `explosionEffect` reaches by itself. With it, the effect is fitted to the blast.
    float explosionEffectReach = 0;
    /// The models of the pieces that fly away. After a moment they bump into things.
    std::vector<std::string> wreckage;
    /// The pieces are so many times as large as their models.
    float wreckageSize = 1;
    /// How fast the fastest pieces fly, in units a second.
    float explosionForce = 6;

    /// Half the size of the hull on each axis.
    Vector3 extent() const;
    /// The radius of a circle on the ice around the hull.
    float radius() const;

    void fields(Fields& f) override;

protected:
    /// The hull is gone after `explosionDelay`, and the blast stands for `explosionDuration`.
    Routine explode();
    /// A ring of that radius goes with it for so many seconds, or until the routine is stopped.
    Routine warn(float seconds, float radius);

private:
    void showDamage(PersistentDamageLevel level);
    void scatter(const std::string& piece);
    void sound(const std::string& name, float volume);

    PersistentDamageLevel damageLevel = PersistentDamageLevel::None;
    int fire = 0;
    bool isHullGone = false;
};
