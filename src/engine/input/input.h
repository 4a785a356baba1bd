#pragma once

#include <functional>
#include <map>

#include "engine/base/holds.h"
#include "engine/input/cursor.h"
#include "engine/input/fingers.h"

/// The player's hands in this frame. What they do arrives as events, from the window or from a test; the interface gets
/// each one first, and what it uses is not told to the game.
class Input {
public:
    /// While something is held, the game sees nothing of it: a cut-scene holds all three. A pause key asks `Always`.
    Holds keyboardOff, mouseOff, touchOff;
    enum Ask { WhenOn, Always };

    /// In the frame in which a key or mouse button went down. Names are those of InputEvent; a wrong one throws.
    bool pressed(const std::string& key, Ask ask = WhenOn) const { return has(key, ask, &Key::pressed); }
    bool held(const std::string& key, Ask ask = WhenOn) const { return has(key, ask, &Key::held); }
    bool released(const std::string& key, Ask ask = WhenOn) const { return has(key, ask, &Key::released); }

    /// The mouse pointer, in pixels from the top left, and its movement in this frame.
    Vector2 pointer() const { return place; }
    Vector2 pointerMoved(Ask ask = WhenOn) const { return ask == WhenOn && mouseOff.held() ? Vector2{} : way; }
    bool pointerOverInterface() const { return interfaceAt && interfaceAt(place); }
    /// In notches; up and right are positive.
    Vector2 wheel() const { return mouseOff.held() ? Vector2{} : notches; }
    /// How the mouse pointer looks and where it may go. The cursor that was asked for last counts.
    HoldsOf<Cursor> cursor;

    Fingers fingers;
    /// The mouse with its left button down counts as a finger, too.
    bool mouseIsFinger = true;

    /// Takes what the player did. It reaches the game in the next frame.
    void add(InputEvent event) { waiting.push_back(std::move(event)); }
    /// What has been pressed and has reached nobody yet never does.
    void forgetPresses();

    // For the interface.
    /// Gets every event first; true when it used it.
    std::function<bool(const InputEvent&)> first;
    /// Whether it has something for hands at this pixel.
    std::function<bool(Vector2 pixel)> interfaceAt;

    // For the frame loop.
    void beginFrame(float seconds, float pictureHeight);

private:
    struct Key {
        bool pressed = false, held = false, released = false;
    };
    bool has(const std::string& key, Ask ask, bool Key::* state) const;
    void handle(const InputEvent& event, float unitsPerPixel);

    std::vector<InputEvent> waiting;
    std::map<std::string, Key> keys;
    Vector2 place, way, notches;
};
