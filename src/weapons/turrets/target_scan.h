#pragma once

#include <vector>

#include "engine/base/owner.h"
#include "engine/math/vector.h"
#include "engine/time/game_timer.h"
#include "ships/faction.h"
#include "ships/hitbox.h"

class Collider;
class Component;
class ObstacleController;
class ProjectileController;
class ShipController;

/// What may be in reach of a unit, looked up a few times a second for all of its guns together.
class TargetScan {
public:
    /// From now on it looks at least this far from the unit's middle.
    void cover(float distance) { reach = std::max(reach, distance); }
    /// Looks again when it is time. The missiles of the own side are of no interest.
    void renew(const Component& unit, Faction side);
    /// The time between two looks is a little different each time, so that a fleet does not look in the same frame.
    GameTimer nextLook;

    struct Unit {
        Handle<ShipController> ship;
        Hitbox hitbox;
    };
    struct Missile {
        Handle<ProjectileController> missile;
        Vector3 position;
    };
    struct Rock {
        Handle<ObstacleController> obstacle;
        Vector3 position;
        float radius;
    };
    // What was there at the last look, and where.
    std::vector<Unit> units;
    std::vector<Missile> missiles;
    std::vector<Rock> obstacles;
    /// Upright boxes around what stands on the ice for good: guns fire past it, and craft fly round it.
    std::vector<Hitbox> scenery;
    /// It looks for obstacles and scenery, too: a gun fires at them, or craft fly round them.
    bool seesObstacles = false;
    /// Whether anything within its reach can be on the screen: what the guns do elsewhere is only heard.
    bool isSeen = true;

private:
    float reach = 0;
    /// What the look itself needs, kept so that not every look asks for memory.
    std::vector<Collider*> found;
};
