#pragma once

#include <vector>

#include "engine/base/owner.h"
#include "engine/math/vector.h"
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
    /// Game time of the next look. It is a little different each time, so that a fleet does not look in the same frame.
    double nextLook = 0;

    struct Unit {
        Handle<ShipController> ship;
        Hitbox hitbox;
    };
    struct Missile {
        Handle<ProjectileController> missile;
        Vector3 position;
    };
    /// As they were then.
    std::vector<Unit> units;
    std::vector<Missile> missiles;
    struct Rock {
        Handle<ObstacleController> obstacle;
        Vector3 position;
        float radius;
    };
    std::vector<Rock> obstacles;
    /// Of a unit with a gun that fires at them. Nobody else looks.
    bool seesObstacles = false;
    /// Whether anything within its reach can be on the screen: what the guns do elsewhere is only heard.
    bool isSeen = true;

private:
    float reach = 0;
    /// Kept for its memory.
    std::vector<Collider*> found;
};
