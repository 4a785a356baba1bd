/*
 * Draws six closed rings on each collider in the scene, with points found by asking the collider
 * for its farthest point in a direction. This way one piece of code serves every shape.
 */
#include "devtools/collider_outlines.h"

#include "engine/drawing/line_renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "foundation/effects/projectile_debug_utils.h"

static const RegisterComponent<ColliderOutlines> registered;

Bounds ColliderOutlines::bounds() const {
    Bounds all;
    for (const Collider* collider : scene().all<Collider>()) all.include(collider->bounds());
    return all;
}

/// Two rings round each axis, leaning a little to either side of it: on a box they run along its edges.
void ColliderOutlines::draw(gfx::Frame& frame) const {
    constexpr int corners = 32;
    constexpr float lean = 0.02f;
    LineRenderer ring;
    for (const Collider* collider : scene().all<Collider>()) {
        ring.colour = collider->isTrigger ? ProjectileDebugUtils::yellow : ProjectileDebugUtils::green;
        const Quaternion turn = collider->transform().rotation();
        for (Vector3 axis : {rightward, upward, forward})
            for (float side : {-lean, lean}) {
                // One renderer serves all rings, so the points of the last one have to go.
                ring.positions.clear();
                // Runs to 32 inclusive: the 33rd point is at 360 degrees and closes the ring.
                for (int i = 0; i <= corners; ++i) {
                    // Moving the components round by one gives a direction at right angles to the
                    // axis: (1, 0, 0) becomes (0, 0, 1).
                    const Vector3 outward =
                        aroundAxis(axis, 360.f * float(i) / corners) * Vector3(axis.y, axis.z, axis.x);
                    // The direction turns with the collider. The small lean decides which of two
                    // equally far corners of a box is taken.
                    ring.positions.push_back(collider->farthest(turn * (outward + axis * side)));
                }
                ring.draw(frame);
            }
    }
}
