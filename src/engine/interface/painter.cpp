/*
 * Collects the rectangles of a frame as vertices, four for each. begin() resets the state, and
 * callers then draw from back to front, as later vertices come later in the list. Boxes arrive in
 * pixels without motion; quad() and turned() are the two places where vertices are made, and there
 * the current zoom, shift, alpha and clip are applied. displaced() and clipped() change that state
 * only for the length of their callback, so they can be nested.
 */
#include "engine/interface/painter.h"

#include <algorithm>
#include <cmath>

namespace ui {
void Painter::begin(float pixelsPerUnit, Vector2 screen) {
    vertices.clear();
    ++version;
    atlas.beginFrame();
    scale = pixelsPerUnit;
    clip = {Vector2(0), screen};
    alpha = zoom = 1;
    shift = Vector2(0);
}

// A point p ends at p * zoom + shift. Scaling around the middle m means m + (p - m) * s, which is
// p * s + m * (1 - s); with m = 100 and s = 0.5 the shift is 50, so 100 stays and 0 goes to 50.
void Painter::displaced(const Displacement& pose, const Box& units, const std::function<void()>& draw) {
    const float outerAlpha = alpha, outerZoom = zoom;
    const Vector2 outerShift = shift, middle = units.centre() * scale;
    alpha *= pose.alpha;
    // Needs the outer zoom, so it has to come before zoom is changed.
    shift += zoom * (middle * (1 - pose.scale) + pose.move * scale);
    zoom *= pose.scale;
    draw();
    alpha = outerAlpha, zoom = outerZoom, shift = outerShift;
}

void Painter::clipped(const Box& units, const std::function<void()>& draw) {
    const Box outer = clip, px = pixels(units);
    // The clip is kept in final pixels, so the box is moved with the current motion first. Sharing
    // it with the outer clip means that an inner one can only make it smaller; boxes that don't
    // meet give an empty one, in which nothing is drawn.
    clip = clip.shared({moved(px.min), moved(px.max)});
    draw();
    clip = outer;
}

uint32_t Painter::packed(Vector4 c) const {  // the canvas blends premultiplied colours
    c.a *= alpha;
    // Adding a half rounds when the float is cut to a whole number: white at alpha 0.5 becomes 128
    // in all four bytes. Red is in the lowest byte.
    const glm::uvec4 u = glm::clamp(Vector4(Vector3(c) * c.a, c.a), 0.f, 1.f) * 255.f + .5f;
    return u.r | u.g << 8 | u.b << 16 | u.a << 24;
}

void Painter::quad(Box d, Vector2 a, Vector2 b, const Gradient& g, Kind kind, float soft) {
    d = {moved(d.min), moved(d.max)};
    const Box c = d.shared(clip);
    // Also keeps the divisions below from dividing by zero, as what is left lies within d.
    if (c.max.x <= c.min.x || c.max.y <= c.min.y) return;
    const Vector2 k = (b - a) / d.size();
    // Texels are cut in step with the pixels: 100 pixels showing 50 texels, cut by 40 on the left,
    // begin 20 texels further in. b is computed before a changes, since it needs the old one.
    b = a + (c.max - d.min) * k;
    const float t = (c.min.y - d.min.y) / d.size().y, u = (c.max.y - d.min.y) / d.size().y;
    a += (c.min - d.min) * k;
    // The gradient is taken at the cut heights, so a clipped box shows the same colours as the
    // whole one did there.
    const uint32_t top = packed(glm::mix(g.top, g.bottom, t)), bottom = packed(glm::mix(g.top, g.bottom, u));
    const float n = float(kind);
    vertices.push_back({c.min, a, top, n, soft});
    vertices.push_back({{c.max.x, c.min.y}, {b.x, a.y}, top, n, soft});
    vertices.push_back({{c.min.x, c.max.y}, {a.x, b.y}, bottom, n, soft});
    vertices.push_back({c.max, b, bottom, n, soft});
}

void Painter::turned(Vector2 centre, Vector2 x, Vector2 y, Vector2 a, Vector2 b, Vector4 colour, Kind kind) {
    centre = moved(centre), x *= zoom, y *= zoom;
    // Turned rectangles are not cut: the centre decides whether the whole of it is drawn. x and y
    // are half sides, so they are zoomed but not shifted.
    if (!clip.contains(centre)) return;
    const uint32_t c = packed(colour);
    const float n = float(kind);
    vertices.push_back({centre - x - y, a, c, n, 0});
    vertices.push_back({centre + x - y, {b.x, a.y}, c, n, 0});
    vertices.push_back({centre - x + y, {a.x, b.y}, c, n, 0});
    vertices.push_back({centre + x + y, b, c, n, 0});
}

void Painter::fill(const Box& d, const Gradient& g) {
    if (!g.visible()) return;
    const Sprite& s = atlas.at(atlas.shape({}));  // its middle is solid
    const Vector2 middle = Vector2(s.x, s.y) + Vector2(s.w, s.h) * .5f;
    // Both corners are the same texel, so the whole box is covered by that one.
    quad(d, middle, middle, g, Mask);
}

void Painter::shape(const Box& px, const Shape& shape, const Gradient& g) {
    if (!g.visible()) return;
    const Sprite s = atlas.at(atlas.shape(shape));
    // A negative line is a glow, which reaches that far beyond the box; the box and the border
    // grow by it.
    const float out = std::max(0.f, -shape.line), b = float(shape.border()) + out;
    const Box d = px.grown(out);
    // In a box smaller than two borders, the corners stop at its middle instead of overlapping.
    // They show fewer texels then, and are not squeezed: with a border of 10, a box 4 wide shows 2
    // texels on each side.
    const float w = std::min(b, d.size().x / 2), h = std::min(b, d.size().y / 2);
    const float dx[] = {d.min.x, d.min.x + w, d.max.x - w, d.max.x}, dy[] = {d.min.y, d.min.y + h, d.max.y - h, d.max.y};
    const float sx[] = {0, w, float(s.w) - w, float(s.w)}, sy[] = {0, h, float(s.h) - h, float(s.h)};
    // The colours at the cuts between rows, so that one gradient runs through all three.
    const auto at = [&](float y) { return glm::mix(g.top, g.bottom, (y - d.min.y) / d.size().y); };
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            if (i == 1 && j == 1 && shape.line != 0) continue;  // edges and glows are hollow
            quad({{dx[i], dy[j]}, {dx[i + 1], dy[j + 1]}}, Vector2(float(s.x) + sx[i], float(s.y) + sy[j]),
                 Vector2(float(s.x) + sx[i + 1], float(s.y) + sy[j + 1]), {at(dy[j]), at(dy[j + 1])}, Mask);
        }
}

void Painter::panel(const Box& units, const PanelStyle& style, State state, Vector4 edge) {
    const PanelStyle::Look& look = style.looks[state];
    const Box px = pixels(units);
    Shape body;
    for (int i = 0; i < 4; ++i) body.cut[size_t(i)] = std::round(style.cut[i] * scale);
    Shape rim = body, glow = body;
    // At least one pixel, so that a thin edge does not vanish at a small scale.
    rim.line = std::max(1.f, std::round(style.line * scale));
    glow.line = -std::round(style.reach * scale);
    // From back to front: glow, body, rim. A reach that rounds to 0 must be skipped, because a
    // line of 0 means a solid shape.
    if (glow.line < 0) shape(px, glow, {look.glow, look.glow});
    shape(px, body, look.fill);
    shape(px, rim, edge.a > 0 && state != Disabled ? Gradient{edge, edge} : look.edge);
}

void Painter::sprite(const Box& d, Atlas::Id id, const Gradient& g, float degrees) {
    const Sprite& s = atlas.at(id);
    if (!s.w) return;
    const Vector2 a(s.x, s.y), b = a + Vector2(s.w, s.h);
    const Kind kind = s.page == Sprite::Masks ? Mask : Picture;
    if (degrees == 0) return quad(d, a, b, g, kind);
    const float r = glm::radians(degrees);
    const Vector2 half = d.size() * .5f;
    // The axes are turned with y pointing down, so positive degrees go clockwise. Only the top
    // colour of the gradient is used here.
    turned(d.centre(), Vector2(std::cos(r), std::sin(r)) * half.x, Vector2(-std::sin(r), std::cos(r)) * half.y, a, b, g.top, kind);
}

void Painter::text(Vector2 at, const TextBlock& block, Vector4 colour, bool halo, size_t letters) {
    for (const TextBlock::Ink& i : block.glyphs) {
        // Counted before the test for a sprite, so glyphs without one use up a letter too. Icons
        // come after the loop, so they appear only when the letters suffice for all glyphs.
        if (!letters--) return;
        if (!i.glyph->sprite) continue;
        const Sprite& s = atlas.at(i.glyph->sprite);
        const float k = i.size * scale / Fonts::pixels;
        const Vector2 pen = Vector2(at.x + i.at.x * scale, std::round(at.y + i.at.y * scale)) + i.glyph->offset * k;
        const Vector4 c = i.coloured ? Vector4(Vector3(i.colour), i.colour.a * colour.a) : colour;
        // Half a screen pixel, in the distance field's own unit.
        quad({pen, pen + Vector2(s.w, s.h) * k}, {s.x, s.y}, {s.x + s.w, s.y + s.h}, {c, c}, halo ? TextWithHalo : Text,
             .5f / (k * zoom) / (2 * Fonts::reach));
    }
    for (const TextBlock::Picture& p : block.icons) {
        const Vector2 from = glm::round(at + p.at * scale);
        const float size = std::round(p.size * scale);
        const Vector4 c = p.colour * Vector4(1, 1, 1, colour.a);
        sprite({from, from + size}, atlas.icon(p.icon, int(size)), {c, c});
    }
}

void Painter::line(Vector2 from, Vector2 to, float width, Vector4 colour, float dash) {
    const Vector2 way = to - from;
    const float length = glm::length(way);
    if (length < .5f) return;
    // One pixel more on each side leaves room for the soft edge; the texels below span the same
    // width + 2.
    const Vector2 x = way / length, y = Vector2(-x.y, x.x) * (width * .5f + 1);
    const Sprite s = atlas.at(atlas.shape({{}, width}));  // its top edge, cut across, is a soft line
    const Vector2 a(float(s.x) + float(s.w) / 2, float(s.y) - 1), b(a.x, float(s.y) + width + 1);
    // A dash is followed by a gap of its own length: 25 pixels with a dash of 10 give 0 to 10 and
    // 20 to 25. Without a dash, one step covers it all.
    const float step = dash > 0 ? dash * 2 : length;
    for (float t = 0; t < length; t += step) {
        const float end = std::min(t + (dash > 0 ? dash : length), length);
        turned(from + x * (t + end) * .5f, x * (end - t) * .5f, y, a, b, colour, Mask);
    }
}
}  // namespace ui
