#pragma once

#include "engine/interface/box.h"
#include "engine/interface/look/images.h"
#include "engine/interface/look/text_block.h"

namespace ui {

/// Turns what widgets show into one list of textured rectangles, in pixels. Clipping and motion are done here, on the
/// numbers, so the whole interface stays one draw call. Knows nothing of any graphics library.
class Painter {
public:
    /// A canvas blends the colour as it is: premultiplied, a byte for each of red, green, blue and alpha.
    struct Vertex {
        Vector2 at, texel;
        uint32_t colour;
        /// A `Kind`.
        float kind;
        /// For texts: half a pixel of the screen, in the unit of the distance field.
        float soft;
    };
    enum Kind { Mask, Picture, Text, TextWithHalo };

    /// Four for each rectangle: top left, top right, bottom left, bottom right.
    std::vector<Vertex> vertices;
    /// Grows whenever the vertices are others: a canvas may keep the old ones until then.
    unsigned version = 0;

    Painter(Atlas& atlas, Images& images) : atlas(atlas), images(images) {}
    void begin(float pixelsPerUnit, Vector2 screen);
    float pixelsPerUnit() const { return scale; }
    /// A box in pixels. It lies on whole ones, so that edges are sharp.
    Box pixels(const Box& units) const;

    // All of these take pixels.
    void fill(const Box& box, const Gradient& gradient);
    void fill(const Box& box, Vector4 colour) { fill(box, {colour, colour}); }
    void shape(const Box& box, const Shape& shape, const Gradient& gradient);
    void sprite(const Box& box, Atlas::Id id, const Gradient& gradient, float degrees = 0);
    void line(Vector2 from, Vector2 to, float width, Vector4 colour, float dash = 0);

    // These take units.
    void panel(const Box& box, const PanelStyle& style, State state, Vector4 edge = {});
    /// Draws a text from its block's top left; only the first letters, while it is typed.
    void text(Vector2 at, const TextBlock& block, Vector4 colour, bool halo, size_t letters = ~size_t(0));

    /// Everything until the end of the call is moved, scaled and turned around the box's middle, and faded.
    void displaced(const Displacement& by, const Box& box, const std::function<void()>& draw);
    /// Everything until the end of the call is cut off at the box.
    void clipped(const Box& box, const std::function<void()>& draw);

private:
    void quad(const Box& box, Vector2 fromTexel, Vector2 toTexel, const Gradient& gradient, Kind kind, float soft = 0);
    void turned(Vector2 centre, Vector2 right, Vector2 down, Vector2 fromTexel, Vector2 toTexel, Vector4 colour,
                Kind kind);
    void turn(size_t first, Vector2 centre, float degrees);
    uint32_t packed(Vector4 straight) const;
    Vector2 moved(Vector2 pixel) const { return pixel * zoom + shift; }

    Atlas& atlas;
    Images& images;
    Box clip;
    float scale = 1, alpha = 1, zoom = 1;
    Vector2 shift;
};

}  // namespace ui
