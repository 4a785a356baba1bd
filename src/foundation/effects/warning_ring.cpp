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

Routine warn(Component& owner, WarningRing ring) {
    if (ring.templateName.empty() || ring.seconds <= 0) co_return;
    const Shown sign(owner.scene().instantiate(ring.templateName, {.position = ring.place}));
    sign->require<RingRenderer>().radius = ring.radius;
    co_await over(owner, ring.seconds, [ring, sign = Handle<SceneObject>(sign)](float part) {
        if (!sign) return;
        if (ring.around) sign->transform.setPosition(ring.around->transform.position());
        for (SceneObject* fuse : sign->children()) fuse->require<RingRenderer>().radius = ring.radius * part;
    });
}
