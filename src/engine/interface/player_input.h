#pragma once

#include "engine/interface/interface.h"

union SDL_Event;

namespace ui {
/// Hands what SDL reports to the interface: mouse, touch, keys, gamepad, and text with its input methods.
class PlayerInput {
public:
    /// `pixelsPerPoint` is above 1 on dense screens.
    PlayerInput(Interface& interface, float pixelsPerPoint) : interface(interface), dense(pixelsPerPoint) {}
    /// False: the interface did not want it, so it is the game's.
    bool handle(const SDL_Event&);
    /// Once a frame: opens and closes the phone's keyboard, and tells input methods where the text stands.
    void update();

private:
    Interface& interface;
    float dense;
    bool writing = false;
};
}  // namespace ui
