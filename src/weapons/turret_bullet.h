#pragma once

#include "ships/damage.h"

class Scene;
class SceneObject;

/// A shot on its way. Who is hit was decided when it was fired; it does its damage when it is there, also when its gun is gone.
namespace TurretBullet {

struct Shot {
    Vector3 from;
    Handle<SceneObject> target;
    /// From the middle of the target.
    Vector3 aside;
    /// Units a second; 0 is a beam, which is there at once.
    float speed = 0;
    std::string effect;
    Vector3 tint{1, 1, 1};
    float scale = 1;
    /// For a ship.
    Damage damage;
    /// For a missile.
    float projectileDamage = 0;
};
void fire(Scene& scene, const Shot& shot);

}  // namespace TurretBullet
