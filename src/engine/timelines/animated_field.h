#pragma once

#include <span>
#include <string>

#include "engine/data/value_type.h"

class SceneObject;

/// A number, switch or vector of one of an object's components, by its name: "VirtualCamera.degreesHigh".
class AnimatedField {
public:
    /// Empty when there is none that takes so many values.
    AnimatedField(const SceneObject& object, const std::string& path, size_t count = 1);
    explicit operator bool() const { return type; }

    void set(std::span<const float> values) const;
    void set(float value) const { set({&value, 1}); }

private:
    const ValueType* type = nullptr;
    void* value = nullptr;
};
