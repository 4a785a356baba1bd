/*
 * Appends quads of four vertices to one list, which begin() empties. What widgets draw ends in
 * quad() or, if aslant, in turned(); both put points through moved(), heed `clip` and store
 * colours premultiplied with the current alpha. displaced() and clipped() change this shared state
 * while their callback draws and put it back afterwards, so they can be nested. `scale` turns
 * units into pixels before that point; `zoom` and `shift` then work on pixels.
 */
#include "engine/interface/look/painter.h"

#include <algorithm>
#include <cmath>
#include <span>

#include <glm/trigonometric.hpp>

namespace ui {

void Painter::begin(float pixelsPerUnit, Vector2 screen) {
    vertices.clear();
    ++version;
    atlas.beginFrame();
    scale = pixelsPerUnit;
    clip = {{}, screen};
    alpha = zoom = 1;
    shift = {};
}

// Rounding edges instead of sizes lets neighbours that share an edge in units share it in pixels
// too.
Box Painter::pixels(const Box& units) const { return {glm::round(units.min * scale), glm::round(units.max * scale)}; }

void Painter::displaced(const Displacement& by, const Box& box, const std::function<void()>& draw) {
    float outerAlpha = alpha, outerZoom = zoom;
    Vector2 outerShift = shift;
    alpha *= by.alpha;
    // Keeps the box's middle in place: at 1 pixel per unit, middle 100 and scale 0.5 add 50, and
    // 100 * 0.5 + 50 is 100 again. This needs the outer zoom, so `zoom` changes only afterwards.
    shift += zoom * scale * (box.centre() * (1 - by.scale) + by.move);
    zoom *= by.scale;
    const size_t first = vertices.size();
    draw();
    // Must come before the shift is put back, since the centre moves along. Clipping is already
    // done by then, so cut edges turn too.
    if (by.turn != 0) turn(first, moved(box.centre() * scale), by.turn);
    alpha = outerAlpha;
    zoom = outerZoom;
    shift = outerShift;
}

/// Turns all that was drawn since the vertex `first`.
void Painter::turn(size_t first, Vector2 centre, float degrees) {
    const float angle = glm::radians(degrees), sine = std::sin(angle), cosine = std::cos(angle);
    for (Vertex& vertex : std::span(vertices).subspan(first)) {
        const Vector2 from = vertex.at - centre;
        vertex.at = centre + Vector2(from.x * cosine - from.y * sine, from.x * sine + from.y * cosine);
    }
}

void Painter::clipped(const Box& box, const std::function<void()>& draw) {
    Box outer = clip, inside = pixels(box);
    // Shared with the outer clip, so an inner box can only narrow it.
    clip = clip.shared({moved(inside.min), moved(inside.max)});
    draw();
    clip = outer;
}

uint32_t Painter::packed(Vector4 colour) const {
    colour.a *= alpha;
    // White at 0.5, drawn while `alpha` is 0.5, gives 0.25 * 255 + 0.5, so 64 in all four bytes.
    Vector4 bytes = glm::clamp(Vector4(Vector3(colour) * colour.a, colour.a), 0.f, 1.f) * 255.f + 0.5f;
    return uint32_t(bytes.r) | uint32_t(bytes.g) << 8 | uint32_t(bytes.b) << 16 | uint32_t(bytes.a) << 24;
}

void Painter::quad(const Box& box, Vector2 from, Vector2 to, const Gradient& gradient, Kind kind, float soft) {
    Box whole{moved(box.min), moved(box.max)}, seen = whole.shared(clip);
    if (seen.isEmpty()) return;
    // What is cut from the box is cut from texels and gradient as well: if only the right half of
    // a box with texels 0 to 50 is seen, it begins at texel 25.
    Vector2 texels = (to - from) / whole.size(), before = seen.min - whole.min, until = seen.max - whole.min;
    Vector2 first = from + before * texels, last = from + until * texels;
    auto colourAt = [&](Vector2 way) {
        // `!across` is 0, the x, for a gradient that runs across, and otherwise 1, the y.
        return packed(glm::mix(gradient.top, gradient.bottom, (way / whole.size())[!gradient.across]));
    };
    uint32_t begin = colourAt(before), end = colourAt(until);
    auto add = [&](Vector2 at, Vector2 texel, uint32_t colour) {
        vertices.push_back({at, texel, colour, float(kind), soft});
    };
    add(seen.min, first, begin);
    add({seen.max.x, seen.min.y}, {last.x, first.y}, gradient.across ? end : begin);
    add({seen.min.x, seen.max.y}, {first.x, last.y}, gradient.across ? begin : end);
    add(seen.max, last, end);
}

/// A picture that stands aslant is drawn whole or not at all.
void Painter::turned(Vector2 centre, Vector2 right, Vector2 down, Vector2 from, Vector2 to, Vector4 colour, Kind kind) {
    centre = moved(centre);
    // These are distances, so they are zoomed but not shifted.
    right *= zoom;
    down *= zoom;
    if (!clip.contains(centre)) return;
    auto add = [&](Vector2 at, Vector2 texel) { vertices.push_back({at, texel, packed(colour), float(kind), 0}); };
    add(centre - right - down, from);
    add(centre + right - down, {to.x, from.y});
    add(centre - right + down, {from.x, to.y});
    add(centre + right + down, to);
}

void Painter::fill(const Box& box, const Gradient& gradient) {
    if (!gradient.visible()) return;
    const Sprite& solid = atlas.at(images.shape({}));
    // The uncut shape is 8 texels wide and fully covered in its middle. With that one point for
    // all corners, the whole quad is solid.
    Vector2 middle = Vector2(solid.x, solid.y) + Vector2(solid.width, solid.height) / 2.f;
    quad(box, middle, middle, gradient, Mask);
}

/// A shape is drawn in nine parts, of which the corners are not stretched.
void Painter::shape(const Box& box, const Shape& shape, const Gradient& gradient) {
    if (!gradient.visible()) return;
    Sprite sprite = atlas.at(images.shape(shape));
    float outside = std::max(0.f, -shape.line), border = float(shape.border()) + outside;
    Box all = box.grown(outside);
    // In a small box the corners are cropped, not squeezed, as the texels below use the same
    // widths.
    float width = std::min(border, all.size().x / 2), height = std::min(border, all.size().y / 2);
    float x[] = {all.min.x, all.min.x + width, all.max.x - width, all.max.x};
    float y[] = {all.min.y, all.min.y + height, all.max.y - height, all.max.y};
    float u[] = {0, width, float(sprite.width) - width, float(sprite.width)};
    float v[] = {0, height, float(sprite.height) - height, float(sprite.height)};
    Vector2 corner(sprite.x, sprite.y);
    const int along = !gradient.across;
    auto colourAt = [&](Vector2 at) {
        return glm::mix(gradient.top, gradient.bottom, ((at - all.min) / all.size())[along]);
    };
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            if (i == 1 && j == 1 && shape.line != 0) continue;  // edges and glows are hollow
            const Box part{{x[i], y[j]}, {x[i + 1], y[j + 1]}};
            quad(part, corner + Vector2(u[i], v[j]), corner + Vector2(u[i + 1], v[j + 1]),
                 {colourAt(part.min), colourAt(part.max), gradient.across}, Mask);
        }
}

void Painter::panel(const Box& units, const PanelStyle& style, State state, Vector4 edge) {
    const PanelStyle::Look& look = style.looks[state];
    Box box = pixels(units);
    Shape body;
    for (int i = 0; i < 4; ++i) body.cut[size_t(i)] = std::round(style.cut[i] * scale);
    Shape rim = body, glow = body;
    rim.line = std::max(1.f, std::round(style.line * scale));
    // Whole pixels, because painted() counts the glow's room in whole ones.
    glow.line = -std::round(style.reach * scale);
    if (glow.line < 0) shape(box, glow, {look.glow, look.glow});
    shape(box, body, look.fill);
    shape(box, rim, edge.a > 0 && state != Disabled ? Gradient{edge, edge} : look.edge);
}

void Painter::sprite(const Box& box, Atlas::Id id, const Gradient& gradient, float degrees) {
    const Sprite& sprite = atlas.at(id);
    if (!sprite.width) return;
    Vector2 from(sprite.x, sprite.y), to = from + Vector2(sprite.width, sprite.height);
    Kind kind = sprite.page == Sprite::Masks ? Mask : Picture;
    // Upright sprites are cut at the clip; aslant ones take only the gradient's first colour.
    if (degrees == 0) return quad(box, from, to, gradient, kind);
    float angle = glm::radians(degrees);
    Vector2 half = box.size() / 2.f, right(std::cos(angle), std::sin(angle)), down(-right.y, right.x);
    turned(box.centre(), right * half.x, down * half.y, from, to, gradient.top, kind);
}

void Painter::text(Vector2 corner, const TextBlock& block, Vector4 colour, bool halo, size_t letters) {
    Vector2 at = corner * scale;
    for (const TextBlock::Ink& ink : block.glyphs) {
        // Counts glyphs, also those without a sprite. When the letters run out, it returns before
        // icons and underlines are drawn.
        if (!letters--) return;
        if (!ink.glyph->sprite) continue;
        const Sprite& sprite = atlas.at(ink.glyph->sprite);
        float size = ink.size * scale / Fonts::pixels;  // of a texel
        // Only y is put on whole pixels; x keeps its fraction, so rounding does not make the gaps
        // uneven.
        Vector2 from = Vector2(at.x + ink.at.x * scale, std::round(at.y + ink.at.y * scale)) + ink.glyph->offset * size;
        Vector2 texels(sprite.width, sprite.height), texel(sprite.x, sprite.y);
        Vector4 own = ink.isColoured ? ink.colour * Vector4(1, 1, 1, colour.a) : colour;
        // A texel covers size * zoom pixels of the screen, so the first part is half a pixel in
        // texels; the rest turns it into the field's unit.
        float soft = 0.5f / (size * zoom) / (2 * Fonts::reach);
        quad({from, from + texels * size}, texel, texel + texels, {own, own}, halo ? TextWithHalo : Text, soft);
    }
    for (const TextBlock::Picture& icon : block.icons) {
        Box box = pixels({corner + icon.at, corner + icon.at + icon.size});
        Vector4 own = icon.colour * Vector4(1, 1, 1, colour.a);
        sprite(box, images.icon(icon.icon, int(box.size().x)), {own, own});
    }
    for (const TextBlock::Underline& line : block.underlines) {
        Vector2 from = corner + line.from;
        fill(pixels({from, from + Vector2(line.length, 1)}), line.colour * Vector4(1, 1, 1, colour.a));
    }
}

void Painter::line(Vector2 from, Vector2 to, float width, Vector4 colour, float dash) {
    float length = distance(from, to);
    if (length < 0.5f) return;
    Vector2 along = (to - from) / length, across = Vector2(-along.y, along.x) * (width / 2 + 1);
    // One pixel more on either side takes in the soft edge: width 3 gives 5 pixels across, for the
    // 5 texels from y - 1 to y + 4.
    Sprite edge = atlas.at(images.shape({{}, width}));  // its top, cut across, is a soft line
    Vector2 top(float(edge.x) + float(edge.width) / 2, edge.y - 1), bottom(top.x, float(edge.y) + width + 1);
    float part = dash > 0 ? dash : length;
    // Dashes and gaps are equally long: a length of 10 with dash 4 draws 0 to 4 and 8 to 10.
    // Without a dash the first part is the whole line.
    for (float start = 0; start < length; start += 2 * part) {
        float end = std::min(start + part, length);
        turned(from + along * (start + end) / 2.f, along * (end - start) / 2.f, across, top, bottom, colour, Mask);
    }
}

}  // namespace ui
