/*
 * The widgets that show something without text: panels, icons, pictures, bars and lines. fields()
 * ties their members to names, changed() turns names into colours, styles and checked pictures,
 * and draw() hands the result to the Painter. What draw() uses is therefore only as fresh as the
 * last changed(). Icons and pictures keep their sprite until their size in pixels changes, and a
 * bar also has a step() that moves its ghost over time.
 */
#include "engine/interface/pictures.h"

#include <algorithm>

namespace ui {
static const RegisterWidget<Panel> panel("panel");
static const RegisterWidget<Icon> icon("icon");
static const RegisterWidget<Picture> picture("picture");
static const RegisterWidget<Bar> bar("bar");
static const RegisterWidget<Line> line("line");

void Panel::fields(Fields& f) {
    Widget::fields(f);
    f("panel", style);
    f("edge", edge);
}

void Panel::changed() {
    Widget::changed();
    // Points into the theme, which has to outlive the widget. Without a style nothing is drawn.
    look = style.empty() ? nullptr : &kit->theme.panel(style);
    // An alpha of 0 tells Painter::panel to keep the edge of the style.
    edgeColour = edge.empty() ? Vector4(0) : kit->theme.colour(edge);
}

void Panel::draw(Painter& p, State state) {
    if (look) p.panel(box, *look, state, edgeColour);
}

void Icon::fields(Fields& f) {
    Widget::fields(f);
    f("icon", icon);
    f("colour", colour);
    f("angle", angle);
}

void Icon::changed() {
    Widget::changed();
    tint = kit->theme.tint(colour.empty() ? "text" : colour);
    // No drawn side is below 1, so 0 makes the next draw() fetch the sprite anew.
    drawnSize = 0;
    // The name is emptied while the message is built, so a later draw() returns early instead of
    // asking the atlas for an icon it doesn't have.
    if (!icon.empty() && !kit->atlas.hasIcon(icon)) throw ContentError("there is no icon '" + std::exchange(icon, "") + "'");
}

void Icon::draw(Painter& p, State state) {
    Box px = p.pixels(box);
    const int side = int(std::min(px.size().x, px.size().y));
    if (icon.empty() || side < 1) return;
    // The size leaves out the zoom of a motion, so an icon that grows or shrinks in one keeps its
    // sprite.
    if (drawnSize != side) sprite = kit->atlas.icon(icon, drawnSize = side);
    // A square on the shorter side, in the middle: in a box of 30 by 20 it is 20 wide and begins 5
    // from the left.
    px.min = glm::round(px.centre() - float(side) * .5f);
    px.max = px.min + float(side);
    p.sprite(px, sprite, {tint[state], tint[state]}, angle);
}

void Picture::fields(Fields& f) {
    Widget::fields(f);
    f("picture", picture);
    f("light", light);
}

void Picture::changed() {
    Widget::changed();
    drawnSize = Pixels(0);
    if (!picture.empty() && !kit->atlas.hasPicture(picture)) throw ContentError("there is no picture '" + std::exchange(picture, "") + "'");
}

void Picture::draw(Painter& p, State state) {
    const Box px = p.pixels(box);
    const Pixels now = px.size();
    if (picture.empty() || now.x < 1 || now.y < 1) return;
    if (drawnSize != now) sprite = kit->atlas.picture(picture, drawnSize = now);
    // Multiplies the picture's colours; when disabled, a fixed 0.45 takes the place of `light`.
    const Vector4 white(Vector3(state == Disabled ? .45f : light), 1);
    p.sprite(px, sprite, {white, white});
}

void Bar::fields(Fields& f) {
    Widget::fields(f);
    f("bar", value);
    f("ghost", ghost);
    f("mark", mark);
    f("cells", cells);
    f("space", space);
    f("upright", upright);
    f("colour", colour);
    f("back", back);
    f("ramp", ramp);
}

void Bar::changed() {
    Widget::changed();
    // With cells, the value counts cells, while a ramp gets a share: 3 of 5 cells is looked up at
    // 0.6.
    fullColour = ramp.empty() ? kit->theme.colour(colour) : kit->theme.ramp(ramp, cells ? value / float(cells) : value);
    backColour = kit->theme.colour(back);
}

void Bar::step(float seconds) {
    if (lost == value) return;
    // A negative `lost` takes the value at once, and so does one that is below it. Otherwise it
    // sinks by 0.35 a second: from 0.8 to 0.5 takes about 0.86 seconds. max() returns the value
    // itself in the end, so the exact comparison above does stop it.
    lost = lost < 0 ? value : std::max(value, lost - seconds * .35f);
    kit->changed = true;
}

void Bar::draw(Painter& p, State state) {
    const Box px = p.pixels(box);
    const Vector4 colour = fullColour * Vector4(1, 1, 1, state == Disabled ? .4f : 1);
    const Gradient lit{colour, Vector4(Vector3(colour) * .82f, colour.a)};
    const int axis = upright;
    const float length = px.size()[axis];
    const auto part = [&](float from, float to) {
        Box b = px;
        // An upright bar grows from the bottom, so it is measured back from max.y. Each end is
        // rounded from its own share, so parts that meet at the same share leave no gap.
        if (upright) b.min.y = px.max.y - std::round(length * to), b.max.y = px.max.y - std::round(length * from);
        else b.min.x = px.min.x + std::round(length * from), b.max.x = px.min.x + std::round(length * to);
        return b;
    };
    if (cells > 0) {
        // The gap is added once to the length, because the last cell has none behind it: 100
        // pixels, 5 cells and a gap of 5 give steps of 21, with cells from 0 to 16 up to 84 to
        // 100.
        const float between = std::max(1.f, std::round(space * p.scale)), cell = (length + between) / float(cells);
        for (int i = 0; i < cells; ++i) {
            Box b = px;
            b.min[axis] = px.min[axis] + std::round(cell * float(i));
            b.max[axis] = px.min[axis] + std::round(cell * float(i + 1)) - between;
            p.fill(b, backColour);
            // Each cell shows its own share of the value: at 2.5 the first two are full, the third
            // is half full and the rest are empty.
            b.max[axis] = std::round(glm::mix(b.min[axis], b.max[axis], std::clamp(value - float(i), 0.f, 1.f)));
            if (b.max[axis] > b.min[axis]) p.fill(b, lit);
        }
        // Ghost and mark belong to the bar without cells.
        return;
    }
    p.fill(px, backColour);
    // Begins where the lit part ends, and shows only while `lost` is still above the value.
    if (ghost && lost > value) p.fill(part(value, std::min(1.f, lost)), Vector4(1, 1, 1, .55f));
    p.fill(part(0, std::clamp(value, 0.f, 1.f)), lit);
    // A negative mark means none. part() gives a box without any width here, so it gets its own,
    // at least one pixel.
    if (mark >= 0) {
        Box m = part(mark, mark);
        m.max.x += std::max(1.f, std::round(p.scale * 2));
        m.min.y -= std::round(2 * p.scale), m.max.y += std::round(2 * p.scale);
        p.fill(m, Vector4(1));
    }
}

void Line::fields(Fields& f) {
    Widget::fields(f);
    f("line", line);
    f("width", width);
    f("dash", dash);
    f("colour", colour);
}

void Line::draw(Painter& p, State) {
    // The four numbers of `line` are its two ends, in units from the top left of the box.
    p.line((box.min + Vector2(line.x, line.y)) * p.scale, (box.min + Vector2(line.z, line.w)) * p.scale, std::round(width * p.scale), tint,
           dash * p.scale);
}
}  // namespace ui
