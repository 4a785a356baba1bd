/*
 * Translates SDL events into calls on the interface and returns whether it took them. Mouse
 * positions arrive in window points and finger positions as fractions of the screen; both are
 * turned into pixels first. Gamepad buttons become the same key names that the keyboard gives, so
 * the interface has one path for both. update() goes the other way and turns the interface's units
 * into points for SDL.
 */
#include "engine/interface/player_input.h"

#include <SDL.h>
#include <map>

namespace ui {
// Gives SDL's own name in lower case, such as "up" for SDLK_UP, except for the keys in the table:
// both Enter keys become "enter", for example.
static std::string nameOf(SDL_Keycode key) {
    const std::map<SDL_Keycode, std::string> others{{SDLK_RETURN, "enter"}, {SDLK_KP_ENTER, "enter"}, {SDLK_LCTRL, "control"},
                                                    {SDLK_LSHIFT, "shift"}, {SDLK_LALT, "alt"},       {SDLK_AC_BACK, "escape"}};
    if (const auto found = others.find(key); found != others.end()) return found->second;
    std::string name = SDL_GetKeyName(key);
    for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
    return name;
}

bool PlayerInput::handle(const SDL_Event& e) {
    using Touch = Interface::Touch;
    const Vector2 screen = interface.size * interface.pixelsPerUnit();
    const auto mouse = [&](Touch phase, int x, int y) { return interface.touch(phase, Vector2(x, y) * dense); };
    switch (e.type) {
    // SDL also reports touches as mouse events, marked with SDL_TOUCH_MOUSEID. They are dropped
    // here and at the buttons, or one tap would arrive twice.
    case SDL_MOUSEMOTION: return e.motion.which != SDL_TOUCH_MOUSEID && mouse(Touch::Move, e.motion.x, e.motion.y);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (e.button.which == SDL_TOUCH_MOUSEID || e.button.button != SDL_BUTTON_LEFT) return false;
        return mouse(e.type == SDL_MOUSEBUTTONDOWN ? Touch::Down : Touch::Up, e.button.x, e.button.y);
    case SDL_FINGERDOWN: return interface.touch(Touch::Down, Vector2(e.tfinger.x, e.tfinger.y) * screen);
    case SDL_FINGERMOTION: return interface.touch(Touch::Move, Vector2(e.tfinger.x, e.tfinger.y) * screen);
    case SDL_FINGERUP: return interface.touch(Touch::Up, Vector2(e.tfinger.x, e.tfinger.y) * screen);
    case SDL_MOUSEWHEEL: return interface.wheel(Vector2(e.wheel.mouseX, e.wheel.mouseY) * dense, e.wheel.preciseY);
    case SDL_KEYDOWN: return interface.key(nameOf(e.key.keysym.sym));
    case SDL_TEXTINPUT: return interface.type(e.text.text);
    case SDL_TEXTEDITING: return interface.compose(e.edit.text);
    case SDL_CONTROLLERBUTTONDOWN: {
        const std::map<int, const char*> keys{{SDL_CONTROLLER_BUTTON_A, "enter"},        {SDL_CONTROLLER_BUTTON_B, "escape"},
                                              {SDL_CONTROLLER_BUTTON_DPAD_UP, "up"},     {SDL_CONTROLLER_BUTTON_DPAD_DOWN, "down"},
                                              {SDL_CONTROLLER_BUTTON_DPAD_LEFT, "left"}, {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, "right"}};
        const auto key = keys.find(e.cbutton.button);
        return key != keys.end() && interface.key(key->second);
    }
    default: return false;
    }
}

void PlayerInput::update() {
    const Box* place = interface.writingPlace();
    // SDL is called only when the state changes, not in each frame.
    if (bool(place) != writing) (writing = place) ? SDL_StartTextInput() : SDL_StopTextInput();
    if (!place) return;
    // Units become pixels, then points: 100 units at 3 pixels each are 300 pixels, or 150 points
    // where `dense` is 2.
    const Box px{place->min * interface.pixelsPerUnit() / dense, place->max * interface.pixelsPerUnit() / dense};
    const SDL_Rect rect{int(px.min.x), int(px.min.y), int(px.size().x), int(px.size().y)};
    SDL_SetTextInputRect(&rect);
}
}  // namespace ui
