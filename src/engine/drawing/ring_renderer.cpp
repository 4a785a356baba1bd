/*
 * Turns a ring's settings into one entry of the frame's list of rings, which is drawn later with
 * the others.
 */
#include "engine/drawing/ring_renderer.h"

#include "engine/drawing/painters/frame.h"

static const RegisterComponent<RingRenderer> registered;

void RingRenderer::fields(Fields& f) {
    Drawable::fields(f);
    f("radius", radius);
    f("width", width);
    f("arc", arc);
    f("breadth", breadth);
    f("hole", hole);
    f("fill", fill);
    f("restColour", restColour);
    f("inside", inside);
}

Bounds RingRenderer::bounds() const {
    Bounds flat, box;
    // A flat square around the ring, of no height until the pose tilts it.
    flat.include({-radius, 0, -radius});
    flat.include({radius, 0, radius});
    box.include(flat, transform().pose());
    return box;
}

void RingRenderer::draw(gfx::Frame& frame) const {
    Pose place = transform().drawn();
    // From here the ring has radius 1 in its own space, so `hole` becomes a share: 4 of 10 is 0.4.
    place.scale *= radius;
    if (!frame.heightOf(place.position, std::max(std::abs(place.scale.x), std::abs(place.scale.z)))) return;
    // The rest fades along with the line, because its opacity is multiplied by that of `colour`.
    gfx::Ring ring{.colour = Vector4(colour.light(), colour.w),
                   .restColour = Vector4(restColour.light(), restColour.w * colour.w),
                   .width = width,
                   .fill = fill,
                   .halfArc = glm::radians(arc / 2),
                   .inside = inside,
                   .breadth = breadth,
                   .hole = hole / radius};
    gfx::rowsOf(place.matrix(), ring.rows);
    frame.rings.push_back(ring);
}
