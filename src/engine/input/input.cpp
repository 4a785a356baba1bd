/*
 * Turns the events that wait into the state of one frame. beginFrame clears what lasts for a frame
 * only, sends the waiting events in their order through handle, and then lets the fingers raise
 * theirs. Whether a key is held outlives the frame, until its KeyUp. Questions about keys all end
 * in has, which picks one of the three states by a member pointer.
 */
#include "engine/input/input.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/base/log.h"
#include "engine/input/keys.h"

static bool isButton(const std::string& key) { return key.ends_with(" button"); }

bool Input::has(const std::string& name, Ask ask, bool Key::* state) const {
    const std::string& key = keyFor(name);
    // Checked before the holds, so a wrong name throws even while the keyboard is off.
    if (!isKey(key)) throw std::invalid_argument("no key is called \"" + key + "\"");
    if (ask == WhenOn && (isButton(key) ? mouseOff : keyboardOff).held()) return false;
    auto found = keys.find(key);
    // A key that was never touched has no entry and counts as false.
    return found != keys.end() && found->second.*state;
}

/// A frame sees one place of the pointer. So where it goes after a click waits for the next frame, or a hasty hand
/// would click where it is going.
static std::vector<InputEvent> takeUntilPointerLeavesClick(std::vector<InputEvent>& waiting) {
    bool clicked = false;
    auto later = std::ranges::find_if(waiting, [&](const InputEvent& event) {
        clicked |= isButton(event.key);
        // Of move, button down, button up, move, "q" down, the first three are taken; the second
        // move and all after it wait, so the order is kept.
        return clicked && event.kind == InputEvent::PointerMove;
    });
    std::vector<InputEvent> taken(waiting.begin(), later);
    // They leave the queue before the first is handled, so what is added meanwhile waits for the
    // next frame and does not disturb the loop.
    waiting.erase(waiting.begin(), later);
    return taken;
}

// Releases and movements stay in the queue; without its KeyUp a key would remain held.
void Input::forgetPresses() { std::erase_if(waiting, &InputEvent::isPress); }

void Input::beginFrame(float seconds, float pictureHeight) {
    constexpr float unitsHigh = 720;
    // held is left alone. A key that goes down and up within one frame is both pressed and
    // released, but not held.
    for (auto& [name, key] : keys) key.pressed = key.released = false;
    way = notches = {};
    fingers.beginFrame(seconds);
    for (const InputEvent& event : takeUntilPointerLeavesClick(waiting)) handle(event, unitsHigh / pictureHeight);
    // Touches are followed even while they are held off; only their events are withheld, so the
    // list is right when the hold ends.
    if (!touchOff.held()) fingers.raiseEvents();
}

void Input::handle(const InputEvent& event, float unitsPerPixel) {
    bool used = false;
    if (first) guarded([] { return "interface"; }, [&] { used = first(event); });
    auto touch = [&](InputEvent::Kind kind, int64_t finger, Vector2 pixel) {
        // A touch that the interface used still reaches the fingers, but marked as over the
        // interface.
        bool overInterface = used || (interfaceAt && interfaceAt(pixel));
        fingers.handle({.kind = kind, .finger = finger, .pixel = pixel}, overInterface, unitsPerPixel);
    };
    constexpr int64_t mouse = -1;
    const bool isMouseFinger = mouseIsFinger && event.key == "left button";
    switch (event.kind) {
    case InputEvent::KeyDown:
        if (isMouseFinger) touch(InputEvent::FingerDown, mouse, place);
        // A held key repeats its KeyDown. In a later frame that finds held already true, so it is
        // no new press.
        if (!used) keys[event.key].pressed = !std::exchange(keys[event.key].held, true);
        break;
    case InputEvent::KeyUp:
        if (isMouseFinger) touch(InputEvent::FingerUp, mouse, place);
        // This does not ask whether the interface used the event: a key held by the game must come
        // up in any case. If the interface used the press, held was not set and no release is
        // told.
        if (std::exchange(keys[event.key].held, false)) keys[event.key].released = true;
        break;
    case InputEvent::PointerMove:
        place = event.pixel;
        way += event.way;
        // Told with or without the button; Fingers drops it when no mouse finger is down.
        touch(InputEvent::FingerMove, mouse, place);
        break;
    case InputEvent::Wheel:
        if (!used) notches += event.way;
        break;
    case InputEvent::FingerDown:
    case InputEvent::FingerMove:
    case InputEvent::FingerUp: touch(event.kind, event.finger, event.pixel); break;
    case InputEvent::Text:
    case InputEvent::Composing: break;  // only the interface writes
    }
}
