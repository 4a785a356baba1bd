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
    /// It looks for obstacles, too: one of the guns fires at them.
    bool seesObstacles = false;
    /// Whether anything within its reach can be on the screen: what the guns do elsewhere is only heard.
    bool isSeen = true;

private:
    float reach = 0;
    /// What the look itself needs, kept so that not every look asks for memory.
    std::vector<Collider*> found;
};
