#include "foundation/effects/warning_ring.h"

#include "engine/drawing/ring_renderer.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"

/// An object that is there as long as this is.
struct Shown : Handle<SceneObject> {
    using Handle::Handle;
    ~Shown() {
        if (*this) (*this)->destroy();
    }
};

/// In its last moments it blinks.
static bool isBlinkedOff(float part) {
    constexpr float firstBlink = 0.8f;
    constexpr int halves = 10;
    return part > firstBlink && int((part - firstBlink) / (1 - firstBlink) * halves) % 2 == 0;
}

Routine warn(Component& owner, WarningRing ring) {
    if (ring.templateName.empty() || ring.seconds <= 0) co_return;
    const Shown sign(owner.scene().instantiate(ring.templateName, {.position = ring.place}));
    sign->require<RingRenderer>().radius = ring.radius;
    co_await over(owner, ring.seconds, [ring, sign = Handle<SceneObject>(sign)](float part) {
        if (!sign) return;
        if (ring.around) sign->transform.setPosition(ring.around->transform.position());
        for (SceneObject* fuse : sign->children()) {
            auto& disc = fuse->require<RingRenderer>();
            disc.radius = ring.radius * part;
            disc.setEnabled(!isBlinkedOff(part));
        }
    });
}
