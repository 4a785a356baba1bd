#pragma once

#include "engine/interface/text_block.h"

namespace ui {
struct Box {
    Vector2 min{0}, max{0};
    Vector2 size() const { return max - min; }
    Vector2 centre() const { return (min + max) * .5f; }
    bool contains(Vector2 p) const { return p.x >= min.x && p.y >= min.y && p.x < max.x && p.y < max.y; }
    Box shared(const Box& b) const { return {glm::max(min, b.min), glm::min(max, b.max)}; }
    Box grown(float d) const { return {min - d, max + d}; }
    bool operator==(const Box&) const = default;
};

/// Turns shapes into one list of textured rectangles, in pixels. Clipping and motion are done here, on the numbers, so
/// the whole interface stays one draw call. Knows nothing of any graphics library.
class Painter {
public:
    struct Vertex {
        Vector2 at, texel;
        uint32_t colour;
        float kind, soft;
    };
    enum Kind { Mask, Picture, Text, TextWithHalo };
    explicit Painter(Atlas& a) : atlas(a) {}

    void begin(float pixelsPerUnit, Vector2 screen);
    Box pixels(const Box& units) const { return {glm::round(units.min * scale), glm::round(units.max * scale)}; }
    /// A nine-slice.
    void shape(const Box& px, const Shape&, const Gradient&);
    void panel(const Box& units, const PanelStyle&, State, Vector4 edge = Vector4(0));
    void sprite(const Box& px, Atlas::Id, const Gradient&, float degrees = 0);
    void fill(const Box& px, const Gradient&);
    void fill(const Box& px, Vector4 colour) { fill(px, {colour, colour}); }
    /// The first `letters` glyphs, from the block's top left.
    void text(Vector2 px, const TextBlock&, Vector4 colour, bool halo, size_t letters = ~size_t(0));
    void line(Vector2 fromPx, Vector2 toPx, float width, Vector4 colour, float dash = 0);

    /// Everything until the end of the call is moved, scaled around the box's middle, and faded.
    void displaced(const Displacement&, const Box& units, const std::function<void()>& draw);
    /// Everything until the end of the call is cut off at the box.
    void clipped(const Box& units, const std::function<void()>& draw);

    float scale = 1;
    std::vector<Vertex> vertices;
    /// Grows whenever the vertices are others: a canvas may keep the old ones until then.
    unsigned version = 0;

private:
    void quad(Box px, Vector2 from, Vector2 to, const Gradient&, Kind, float soft = 0);
    void turned(Vector2 centre, Vector2 right, Vector2 down, Vector2 from, Vector2 to, Vector4 colour, Kind);
    uint32_t packed(Vector4 straight) const;
    Vector2 moved(Vector2 px) const { return px * zoom + shift; }
    Atlas& atlas;
    Box clip;
    float alpha = 1, zoom = 1;
    Vector2 shift{0};
};
}  // namespace ui
