/*
 * Paints surfaces, icons, pictures, bars and lines from what the theme and the image store of the
 * kit hold. In each widget changed() turns names into colours, styles or sizes to be fetched
 * again, and draw() works from these results, so changed() has to run after a field was set and
 * before the next picture. Icons and pictures keep their sprite until their size in pixels
 * changes. Only the bar moves by itself: changed() sets a new goal, step() lets time pass, and
 * draw() asks level() where it is by now.
 */
#include "engine/interface/widgets/pictures.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/kit.h"

namespace ui {

static const RegisterWidget<Panel> panelKind("panel");
static const RegisterWidget<Icon> iconKind("icon");
static const RegisterWidget<Picture> pictureKind("picture");
static const RegisterWidget<Bar> barKind("bar");
static const RegisterWidget<Line> lineKind("line");

void Panel::fields(Fields& f) {
    Widget::fields(f);
    f("panel", panel);
    f("edge", edge);
    f("hidesMarks", hidesMarks);
}

// Without a name the style is null, and draw() then paints nothing.
void Panel::changed() {
    Widget::changed();
    style = panel.empty() ? nullptr : &kit->theme.panel(panel);
    edgeColour = edge.empty() ? Vector4() : kit->theme.colour(edge);
}

void Panel::draw(Painter& painter, State state) {
    if (style) painter.panel(box, *style, state, edgeColour);
}

void Icon::fields(Fields& f) {
    Widget::fields(f);
    f("icon", icon);
    f("colour", colour);
    f("angle", angle);
    f("ramp", ramp);
    f("value", value);
}

void Icon::changed() {
    Widget::changed();
    tint = kit->theme.tint(colour.empty() ? "text" : colour);
    // The ramp puts one colour in place of the tints of all states, so a disabled icon looks like
    // any other.
    if (!ramp.empty()) tint.of.fill(kit->theme.ramp(ramp, value));
    // No side that draw() accepts is 0, so this makes it fetch the sprite again.
    drawnSize = 0;
    // The name is emptied while the message is built: later calls of draw() then stop at their
    // check for an empty name, instead of asking for an icon that does not exist.
    if (!icon.empty() && !kit->images.hasIcon(icon))
        throw std::runtime_error("there is no icon '" + std::exchange(icon, "") + "'");
}

void Icon::draw(Painter& painter, State state) {
    Box pixels = painter.pixels(box);
    int side = int(std::min(pixels.size().x, pixels.size().y));
    if (icon.empty() || side < 1) return;
    if (drawnSize != side) sprite = kit->images.icon(icon, drawnSize = side);
    // On whole pixels the sprite stays sharp: with its centre at 50.25 and a side of 24 it goes
    // from 38 to 62.
    Vector2 corner = glm::round(pixels.centre() - float(side) / 2);
    painter.sprite({corner, corner + float(side)}, sprite, {tint[state], tint[state]}, angle);
}

void Picture::fields(Fields& f) {
    Widget::fields(f);
    f("picture", picture);
    f("next", next);
    f("light", light);
}

void Picture::changed() {
    Widget::changed();
    drawnSize = {};
    shown = Images::pictureFor(kit->texts.language, picture);
    if (!picture.empty() && !kit->images.hasPicture(picture))
        throw std::runtime_error("there is no picture '" + std::exchange(picture, "") + "'");
}

void Picture::draw(Painter& painter, State state) {
    Box pixels = painter.pixels(box);
    glm::ivec2 now = pixels.size();
    if (picture.empty() || now.x < 1 || now.y < 1) return;
    if (drawnSize != now) sprite = kit->images.picture(shown, drawnSize = now);
    Vector4 white(Vector3(state == Disabled ? 0.45f : light), 1);
    painter.sprite(pixels, sprite, {white, white});
    // The next picture is painted with an alpha of 0, at the size of this one, so that its sprite
    // is asked for before it has to be seen.
    if (next.empty()) return;
    const Vector4 unseen(0);
    painter.sprite(pixels, kit->images.picture(Images::pictureFor(kit->texts.language, next), now), {unseen, unseen});
}

void Bar::fields(Fields& f) {
    Widget::fields(f);
    f("bar", value);
    f("count", count);
    f("cells", cells);
    f("space", space);
    f("upright", upright);
    f("notch", notch);
    f("ghost", ghost);
    f("colour", colour);
    f("ramp", ramp);
    f("back", back);
}

void Bar::changed() {
    Widget::changed();
    // A ramp goes by the share that is full: 3 of 4 cells give 0.75.
    fullColour = ramp.empty() ? kit->theme.colour(colour) : kit->theme.ramp(ramp, cells ? value / float(cells) : value);
    backColour = kit->theme.colour(back);
    // Other fields may change without starting the movement anew. When the value did, level() has
    // to be read before goal and since are set, so that a bar on its way goes on from where it is
    // seen.
    if (value == goal) return;
    before = level();
    goal = value;
    since = 0;
}

// With a count of 0 the condition is false from the start: the goal shows at once, and nothing is
// divided by 0.
float Bar::level() const {
    return since < count ? glm::mix(before, goal, along(Curve::ExponentialOut, since / count)) : goal;
}

void Bar::step(float seconds) {
    if (since < count) {
        since += seconds;
        kit->isChanged = true;
    }
    if (lost == value) return;
    // Below 0 there is nothing to compare with yet, so it starts at the value. Then it sinks by
    // 0.35 a second, from 0.8 to 0.45 in one second, and follows a rising value at once.
    lost = lost < 0 ? value : std::max(value, lost - seconds * 0.35f);
    kit->isChanged = true;
}

void Bar::renew() {
    Widget::renew();
    lost = -1;
    before = since = 0;
}

bool Bar::settle() {
    const bool wasMoving = since < count;
    since = count;
    // The base comes first, because || would skip it for a bar that was moving.
    return Widget::settle() || wasMoving;
}

void Bar::draw(Painter& painter, State state) {
    Box pixels = painter.pixels(box);
    Vector4 full = fullColour * Vector4(1, 1, 1, state == Disabled ? 0.4f : 1);
    Gradient lit{full, Vector4(Vector3(full) * 0.82f, full.a)};
    if (cells > 0) return drawCells(painter, pixels, lit);
    float length = pixels.size()[upright];
    // The part between two shares of the length. Upright it counts from the lower edge, as y grows
    // downwards: 0 to 0.25 of 200 pixels are the lowest 50.
    auto part = [&](float from, float to) {
        Box box = pixels;
        if (upright) {
            box.min.y = pixels.max.y - std::round(length * to);
            box.max.y = pixels.max.y - std::round(length * from);
        } else {
            box.min.x = pixels.min.x + std::round(length * from);
            box.max.x = pixels.min.x + std::round(length * to);
        }
        return box;
    };
    painter.fill(pixels, backColour);
    // The fill is painted after the ghost and covers it as far as level() still reaches.
    if (ghost && lost > value) painter.fill(part(value, std::min(1.f, lost)), Vector4(1, 1, 1, 0.55f));
    painter.fill(part(0, std::clamp(level(), 0.f, 1.f)), lit);
    if (notch < 0) return;
    float thick = std::round(2 * painter.pixelsPerUnit());
    Box line = part(notch, notch);
    painter.fill({line.min - Vector2(0, thick), line.max + thick}, Vector4(1));
}

void Bar::drawCells(Painter& painter, const Box& pixels, const Gradient& lit) const {
    float between = std::max(1.f, std::round(space * painter.pixelsPerUnit()));
    // One gap is added because none follows the last cell: 100 pixels with gaps of 4 and 4 cells
    // give steps of 26, so cells of 22, and the last one ends at exactly 100.
    float each = (pixels.size()[upright] + between) / float(cells);
    for (int i = 0; i < cells; ++i) {
        Box cell = pixels;
        cell.min[upright] = pixels.min[upright] + std::round(each * float(i));
        cell.max[upright] = pixels.min[upright] + std::round(each * float(i + 1)) - between;
        painter.fill(cell, backColour);
        // A value of 2.5 fills two cells, half of the third and none of the others.
        float full = std::clamp(value - float(i), 0.f, 1.f);
        cell.max[upright] = std::round(glm::mix(cell.min[upright], cell.max[upright], full));
        painter.fill(cell, lit);
    }
}

void Line::fields(Fields& f) {
    Widget::fields(f);
    f("line", line);
    f("width", width);
    f("dash", dash);
    f("colour", colour);
}

void Line::changed() {
    Widget::changed();
    tint = kit->theme.colour(colour);
}

void Line::draw(Painter& painter, State) {
    float scale = painter.pixelsPerUnit();
    // Both ends count from the corner of the box, in units; painter.line() gets them in pixels.
    Vector2 from = box.min + Vector2(line.x, line.y), to = box.min + Vector2(line.z, line.w);
    painter.line(from * scale, to * scale, std::round(width * scale), tint, dash * scale);
}

}  // namespace ui
