#pragma once

#include "engine/base/owner.h"

class SceneObject;

/// An object that is there, or is seen, as long as this lives.
class Prop {
public:
    enum class Kind { Made, Shown };
    /// A made one is destroyed in the end, a shown one only hidden.
    explicit Prop(SceneObject* object, Kind kind = Kind::Made);
    Prop(const Prop&) = delete;
    ~Prop();
    SceneObject* get() const { return object.get(); }

private:
    Handle<SceneObject> object;
    Kind kind;
};
