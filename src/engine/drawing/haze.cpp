/*
 * Writes the haze of the frame from the height of its object; it assigns rather than adds, so of
 * several the one drawn last counts.
 */
#include "engine/drawing/haze.h"

#include "engine/drawing/painters/frame.h"

static const RegisterComponent<Haze> registered;

void Haze::fields(Fields& f) {
    f("reach", reach);
    f("veil", veil);
}

void Haze::draw(gfx::Frame& frame) const { frame.haze = {transform().drawn().position.y, 1 / reach, veil}; }
