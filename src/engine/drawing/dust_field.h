#pragma once

#include "engine/drawing/drawable.h"

/// Specks that hang in space around the camera, so that one sees how it moves. They can also rush past.
class DustField : public Drawable {
public:
    DustField() { colour = Colour("8FB0D0 0.6"); }

    int count = 900;
    /// How far around the camera they are.
    float reach = 160;
    float size = 0.25f;
    /// Units a second at which they drift, against the z of the object.
    float speed = 1;
    /// How many times as fast they rush past now.
    float haste = 1;

    void fields(Fields& f) override;
    void onFrame(float seconds) override { drifted += speed * haste * seconds; }
    /// It has no place of its own.
    Bounds bounds() const override { return {}; }
    void draw(gfx::Frame& frame) const override;

private:
    double drifted = 0;
};
