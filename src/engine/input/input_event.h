#pragma once

#include <string>

#include "engine/math/vector.h"

/// One thing that the player did, whatever window, phone or test it came from. Places are in pixels of the picture,
/// from the top left.
struct InputEvent {
    enum Kind { KeyDown, KeyUp, PointerMove, Wheel, FingerDown, FingerMove, FingerUp, Text, Composing };

    Kind kind;
    /// What is printed on the key, in small letters: "q", "1", "escape", "enter", "pageup", "shift"; of the mouse "left
    /// button", "middle button", "right button".
    std::string key = {};
    /// Which finger; the device numbers them.
    int64_t finger = 0;
    /// Where the finger or the pointer is.
    Vector2 pixel = {};
    /// How far the pointer moved by itself, also where the place is locked; or how many notches the wheel turned.
    Vector2 way = {};
    /// What was typed, or is still being put together in an input method.
    std::string text = {};

    bool isPress() const { return kind == KeyDown || kind == FingerDown || kind == Text; }
};
