#pragma once

#include <string>

#include "engine/math/vector.h"
#include "engine/time/routine.h"

class Component;
class SceneObject;

/// A ring on the ice that tells how far something will reach. A second one grows in it, and meets it at the moment.
struct WarningRing {
    /// A template with a RingRenderer, and one on each child that grows.
    std::string templateName = "blast_ring";
    /// Where it lies.
    Vector3 place;
    /// An object that it goes with, instead.
    Handle<SceneObject> around;
    float radius = 0, seconds = 0;
};

/// It is gone when its time is up, when the routine is stopped, and with its owner.
Routine warn(Component& owner, WarningRing ring);
