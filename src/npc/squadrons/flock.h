#pragma once

#include <optional>
#include <vector>

#include "engine/time/game_timer.h"
#include "ships/hitbox.h"

/// How small craft fly together, in plain numbers: what each of them is after goes in, and one pass over all of them
/// tells where everybody is a step later. It asks nobody anything.
///
/// A craft goes where its nose points and leans into its turns. In a swarm each decides a few times a second, in its
/// own time, by five urges: to the middle of the flock, along with it, to the lure, away from those beside it, and
/// anywhere. None of them flies into what is large.
class Flock {
public:
    enum class Flight {
        /// It flies to its place, and stays there.
        Place,
        Swarm,
        /// It flies straight on along `goal`, faster than usual.
        BreakAway,
        /// Somebody else moves it.
        Carried,
    };
    struct Craft {
        Vector3 position, velocity;
        Quaternion rotation;
        /// Units a second.
        float topSpeed = 0;
        /// Units a second that it gains in each second.
        float acceleration = 0;
        /// Radians a second.
        float turnRate = 0;

        Flight flight = Flight::Place;
        /// Its place, or the direction in which it breaks away.
        Vector3 goal;
        /// How fast its place moves.
        Vector3 goalVelocity;
        /// Where its nose points once it is in its place, or even on the way there.
        Vector3 heading = forward;
        bool keepsHeading = false;
        /// Its speed is multiplied by this.
        float haste = 1;

        /// The velocity on which it has decided in the swarm.
        Vector3 wish;
        /// When it decides again.
        GameTimer nextWish;
        /// Degrees that it leans to the right.
        float bank = 0;
    };
    std::vector<Craft> craft;

    // What moves the swarm.

    /// What the swarm flies to. It pulls those most who turn fast.
    Vector3 lure;
    /// How hard a craft is pushed away by those beside it.
    float separation = 1;
    /// How much chance counts.
    float randomness = 1;

    /// What nobody flies into.
    std::vector<Hitbox> hulls;
    /// The place itself, or the nearest one above or below what stands there.
    Vector3 clearOfHulls(Vector3 place) const;
    /// Whether something large lies before a craft, within so many units.
    bool isBlocked(const Craft& flyer, float range) const;

    // The mean of all craft.
    Vector3 centre() const;
    Vector3 velocity() const;

    void step(float seconds, const Clock& clock);

private:
    void decide(Craft& flyer, Vector3 middle, Vector3 drift, const Clock& clock) const;
    static Vector3 wayToPlace(const Craft& flyer);
    Vector3 steerClear(const Craft& flyer, Vector3 way) const;
    void keepOut(Craft& flyer, float seconds) const;
    static void fly(Craft& flyer, Vector3 way, float seconds);
};
