/*
 * Looks up a component's field by its path and keeps the type and the address, through which `set`
 * writes. The address points into the component, so this must not be used after that one is gone.
 */
#include "engine/timelines/animated_field.h"

#include <algorithm>

#include "engine/scene/scene_object.h"

AnimatedField::AnimatedField(const SceneObject& object, const std::string& path, size_t count) {
    const size_t dot = path.find('.');
    if (dot == path.npos) return;
    for (auto& part : object.components()) {
        if (part->type().name != path.substr(0, dot)) continue;
        const Fields::Field* field = part->type().fields().find(path.substr(dot + 1));
        if (!field) continue;
        const ValueType& found = *field->type;
        const size_t values = found.floats ? size_t(found.floats) : found.setReal || found.setInteger ? 1 : 0;
        if (values != count) continue;
        // The search goes on, so the last match counts.
        type = &found;
        value = field->in(part);
    }
}

// Needs a field that was found, and as many values as the constructor was given.
void AnimatedField::set(std::span<const float> values) const {
    if (type->setReal) type->setReal(value, values[0]);
    else if (type->setInteger) type->setInteger(value, std::lround(values[0]));
    else std::ranges::copy(values, static_cast<float*>(value));
}
