/*
 * Turns presses, drags, taps and keys into the values of four controls and keeps their parts in
 * line with them. Input ends in choose(), lean() or tapped(), which store the value, call
 * changed() to update the look and then tell() to pass it to the model. A value set from outside
 * needs changed() alone, so it is shown without being sent back.
 */
#include "engine/interface/widgets/controls.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/interface.h"
#include "engine/interface/kit.h"
#include "engine/interface/popups.h"
#include "engine/interface/widgets/label.h"

namespace ui {

static const RegisterWidget<Slider> sliderKind("slider");
static const RegisterWidget<Toggle> toggleKind("toggle");
static const RegisterWidget<Joystick> joystickKind("joystick");
static const RegisterWidget<Choice> choiceKind("choice");

/// Moves a part of a control along it.
static void movePart(Widget& control, const char* name, Vector4 anchor, Vector2 pivot) {
    Widget* part = control.find(name);
    // changed() runs for other properties too, so a part that already stands right must not cause
    // a new layout.
    if (!part || (part->anchor == anchor && part->pivot == pivot)) return;
    part->anchor = anchor;
    part->pivot = pivot;
    part->changed();
    part->invalidate();
}

void Slider::fields(Fields& f) {
    Widget::fields(f);
    f("slider", value);
    f("from", from);
    f("to", to);
    f("step", interval);
    f("done", done);
}

void Slider::changed() {
    Widget::changed();
    float part = std::clamp((value - from) / (to - from), 0.f, 1.f);
    movePart(*this, "Fill", {0, 0.5f, part, 0.5f}, {0, 0.5f});
    // The pivot moves with the anchor: with 15 between 10 and 30 part is 0.25, and a quarter of
    // the knob lies left of that point.
    movePart(*this, "Knob", {part, 0.5f, part, 0.5f}, {part, 0.5f});
}

void Slider::choose(float wanted) {
    // Steps count from `from`, and the clamp comes last: from 0 to 10 by 4, a wish for 10 rounds
    // to 12 and ends at 10.
    if (interval > 0) wanted = from + std::round((wanted - from) / interval) * interval;
    wanted = std::clamp(wanted, from, to);
    if (wanted == value) return;
    value = wanted;
    changed();
    tell(&value);
}

bool Slider::follows(Vector2 way) const { return std::abs(way.x) > std::abs(way.y); }

void Slider::press(Vector2 at) {
    // Kept before drag() moves the value, so that release() can tell whether the whole gesture
    // changed it.
    atPress = value;
    drag(at, at);
}

void Slider::release() {
    if (value == atPress) return;
    send(done);
    kit->interface.playSound(sound);
}

void Slider::drag(Vector2, Vector2 at) { choose(glm::mix(from, to, (at.x - box.min.x) / box.size().x)); }

bool Slider::keyDown(const std::string& key) {
    if (key != "left" && key != "right") return false;
    float way = interval > 0 ? interval : (to - from) / 20;
    const float before = value;
    choose(key == "left" ? value - way : value + way);
    // At the end of the range nothing is sent, but the key still counts as used.
    if (value == before) return true;
    send(done);
    kit->interface.playSound(sound);
    return true;
}

void Toggle::fields(Fields& f) {
    Widget::fields(f);
    f("toggle", on);
}

void Toggle::changed() {
    Widget::changed();
    selected = on;
    if (sound.starts_with("toggle_")) sound = on ? "toggle_off" : "toggle_on";  // what the next tap does
}

void Toggle::tapped() {
    on = !on;
    changed();
    tell(&on);
}

void Toggle::renew() {
    Widget::renew();
    // Below 0 means no place yet: the next step() puts the knob at its end without a glide.
    shown = -1;
}

void Toggle::step(float seconds) {
    float wanted = on;
    if (shown == wanted) return;
    shown = shown < 0 ? wanted : moveTowards(shown, wanted, seconds * 8);
    movePart(*this, "Knob", {shown, 0.5f, shown, 0.5f}, {shown, 0.5f});
}

void Joystick::fields(Fields& f) {
    Widget::fields(f);
    f("joystick", value);
}

void Joystick::changed() {
    Widget::changed();
    const Vector2 place = Vector2(1 + value.x, 1 - value.y) / 2.f;
    movePart(*this, "Knob", {place, place}, place);
}

/// The rim is a circle, and no finger leads beyond it.
void Joystick::drag(Vector2, Vector2 at) {
    // Measured in half sizes of the box, so the rim is at length 1: (3, -4) has length 5 and
    // becomes (0.6, 0.8).
    const Vector2 way = (at - box.centre()) / (box.size() / 2.f);
    lean(Vector2(way.x, -way.y) / std::max(1.f, glm::length(way)));
}

void Joystick::lean(Vector2 way) {
    if (way == value) return;
    value = way;
    changed();
    tell(&value);
}

void Choice::fields(Fields& f) {
    Widget::fields(f);
    f("choice", value);
    f("options", options);
}

void Choice::changed() {
    Widget::changed();
    auto* label = dynamic_cast<Label*>(find("Text"));
    if (!label) return;
    label->text = value >= 0 && size_t(value) < options.size() ? options[size_t(value)] : "";
    label->changed();
    label->invalidate();
}

void Choice::choose(int option) {
    // Numbers outside the list are dropped, so the keys stop at both ends.
    if (option < 0 || option >= int(options.size()) || option == value) return;
    value = option;
    changed();
    tell(&value);
}

void Choice::tapped() {
    kit->interface.popups().choose(*this, options, value, [this](int option) { choose(option); });
}

bool Choice::keyDown(const std::string& key) {
    if (key != "left" && key != "right") return false;
    choose(key == "left" ? value - 1 : value + 1);
    return true;
}

}  // namespace ui
