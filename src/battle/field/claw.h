#pragma once

#include "engine/base/owner.h"
#include "engine/math/vector.h"

class SceneObject;

/// A claw on a rope, for as long as this lives. It points away from whoever holds the rope.
class Claw {
public:
    explicit Claw(const SceneObject& holder);
    Claw(const Claw&) = delete;
    ~Claw();

    void moveTo(Vector3 place);
    Vector3 place() const { return now; }
    /// The point so many units in front of it.
    Vector3 ahead(float distance) const;

private:
    Vector3 direction() const;

    Handle<SceneObject> holder, claw;
    Vector3 now;
};
