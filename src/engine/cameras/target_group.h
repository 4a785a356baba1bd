#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"

/// Things that a camera keeps in the picture together. A camera whose target is the object with this component sees the
/// whole group instead of that object.
class TargetGroup : public Component {
public:
    struct Target {
        Handle<SceneObject> object;
        /// How much it counts beside the others; what weighs nothing may leave the picture.
        float weight = 1;
        /// How much room it needs around it.
        float radius = 0;

        void fields(Fields& f);
    };
    std::vector<Target> targets;

    void fields(Fields& f) override;
};

/// The room that a camera's target takes.
struct Ball {
    Vector3 centre;
    float radius = 0;
};
/// That of an object, or of its group; none when nothing is left of it. Where things are drawn is what counts.
std::optional<Ball> ballAround(const SceneObject* target);
