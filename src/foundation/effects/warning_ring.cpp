/*
 * Shows a ring for a time while the discs on its children grow from nothing to its full radius,
 * following an object if one is given. Without a template or a time it does nothing.
 */
#include "foundation/effects/warning_ring.h"

#include "engine/drawing/ring_renderer.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "foundation/effects/prop.h"

/// In its last moments the ring blinks.
static bool isBlinkedOff(float part) {
    constexpr float firstBlink = 0.8f;
    constexpr int halves = 10;
    // Each half blink takes 0.02 of the whole time: at 0.81 the count is 0 and the disc is off, at
    // 0.83 it is 1 and on.
    return part > firstBlink && int((part - firstBlink) / (1 - firstBlink) * halves) % 2 == 0;
}

Routine warn(Component& owner, WarningRing ring) {
    if (ring.templateName.empty() || ring.seconds <= 0) co_return;
    const Handle<SceneObject> sign = owner.scene().instantiate(ring.templateName, {.position = ring.place});
    // Lives in the routine's frame, so the ring is destroyed however the routine ends.
    const Prop shown(sign.get());
    sign->require<RingRenderer>().radius = ring.radius;
    co_await over(owner, ring.seconds, [ring, sign](float part) {
        if (!sign) return;
        if (ring.around) sign->transform.setPosition(ring.around->transform.position());
        for (SceneObject* fuse : sign->children()) {
            auto& disc = fuse->require<RingRenderer>();
            disc.radius = ring.radius * part;
            disc.setEnabled(!isBlinkedOff(part));
        }
    });
}
