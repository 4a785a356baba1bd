#include "ships/hitbox.h"

#include "engine/drawing/model_renderer.h"
#include "engine/models/model.h"
#include "ships/ship_controller.h"

Hitbox Hitbox::of(const ShipController& unit) {
    Pose pose = unit.transform().pose();
    auto* model = unit.get<ModelRenderer>();
    Bounds hull = model ? model->shape().bounds : Bounds();
    return {pose.toWorld(hull.centre()), pose.rotation, hull.size() * pose.scale / 2.f};
}

float Hitbox::distanceTo(Vector3 point) const {
    return length(max(abs(conjugate(rotation) * (point - centre)) - halfSize, Vector3()));
}

float Hitbox::reachAlong(Vector3 direction) const { return dot(abs(conjugate(rotation) * direction), halfSize); }

/// The line crosses the box, unless a plane lies between the two: one of the box's own, or one along the line and an
/// edge of the box.
bool Hitbox::isCrossed(Vector3 from, Vector3 to) const {
    Vector3 middle = conjugate(rotation) * ((from + to) / 2.f - centre),
            half = conjugate(rotation) * ((to - from) / 2.f);
    for (Vector3 edge : {rightward, upward, forward})
        for (Vector3 across : {edge, cross(edge, half)})
            if (std::abs(dot(middle, across)) > dot(halfSize, abs(across)) + std::abs(dot(half, across))) return false;
    return true;
}
