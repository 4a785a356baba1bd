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
        /// How much room it needs around it, in units.
        float radius = 0;

        void fields(Fields& f);
    };
    std::vector<Target> targets;

    void fields(Fields& f) override;
};

/// What a camera has to show: a middle, and balls around it that want to be in the picture.
struct Subject {
    struct Ball {
        Vector3 fromMiddle;
        float radius;
    };
    Vector3 middle;
    std::vector<Ball> balls;
};
/// An object, or its group, where it is drawn. None when nothing is left of it.
std::optional<Subject> subjectOf(const SceneObject* target);
