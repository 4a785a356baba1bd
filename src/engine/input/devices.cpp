/*
 * Translates SDL's events into those of the game, and sets the system's cursor and text input as
 * the game wants them. handle passes on at most one InputEvent for each SDL event, with places
 * converted to pixels of the picture; Input keeps it until its next frame. update goes the other
 * way: it compares what is wanted with what was last set and calls SDL for the difference, except
 * for the place of the text field, which it tells each time while somebody writes.
 */
#include "engine/input/devices.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <map>

#include "engine/base/log.h"
#include "engine/drawing/window.h"
#include "engine/files/resources.h"

/// Where the letters of the keyboard are Cyrillic, Greek or Hebrew, a key is called by what stands in its place on an
/// English one: most have those letters printed on them, too.
static std::string nameOf(const SDL_Keysym& pressed) {
    const SDL_Keycode key = pressed.sym;
    // Both keys of a pair get one name, so the game does not tell left from right. The back key of
    // a phone acts as escape.
    static const std::map<SDL_Keycode, std::string> others{
        {SDLK_RETURN, "enter"},  {SDLK_KP_ENTER, "enter"}, {SDLK_AC_BACK, "escape"},
        {SDLK_LCTRL, "control"}, {SDLK_RCTRL, "control"},  {SDLK_LSHIFT, "shift"},
        {SDLK_RSHIFT, "shift"},  {SDLK_LALT, "alt"},       {SDLK_RALT, "alt"},
    };
    if (auto found = others.find(key); found != others.end()) return found->second;
    // The key in the place of A tells the layout: a Latin "a" is 97, a Cyrillic letter there is
    // far above 127. On a Latin layout the key's own name counts, so a French keyboard goes by
    // what is printed on it.
    const bool hasLatinLetters = SDL_GetKeyFromScancode(SDL_SCANCODE_A) < 128;
    std::string name = hasLatinLetters ? SDL_GetKeyName(key) : SDL_GetScancodeName(pressed.scancode);
    // Bytes from 128 on are parts of UTF-8 characters and must stay as they are.
    std::ranges::transform(name, name.begin(),
                           [](unsigned char c) { return c < 128 ? char(std::tolower(c)) : char(c); });
    return name;
}

// Empty for other buttons, which handle then leaves out.
static std::string nameOfButton(int button) {
    return button == SDL_BUTTON_LEFT     ? "left button"
           : button == SDL_BUTTON_RIGHT  ? "right button"
           : button == SDL_BUTTON_MIDDLE ? "middle button"
                                         : "";
}

Devices::Devices(Window& w, Input& i) : window(w), input(i) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a finger is told as a finger only
    // SDL may begin with text input switched on; this makes it agree with isWriting, which begins
    // as false.
    SDL_StopTextInput();
}

Devices::~Devices() {
    // Cursors that could not be loaded are null here, which SDL_FreeCursor ignores.
    for (auto& [picture, cursor] : cursors) SDL_FreeCursor(cursor);
}

void Devices::handle(const SDL_Event& e) {
    const float density = window.density();
    const Vector2 size = window.size();
    auto finger = [&](InputEvent::Kind kind) {
        // SDL tells fingers as parts of the window from 0 to 1: 0.5 in a picture 1920 pixels wide
        // is pixel 960.
        input.add({.kind = kind, .finger = e.tfinger.fingerId, .pixel = Vector2(e.tfinger.x, e.tfinger.y) * size});
    };
    switch (e.type) {
    case SDL_KEYDOWN: input.add({.kind = InputEvent::KeyDown, .key = nameOf(e.key.keysym)}); break;
    case SDL_KEYUP: input.add({.kind = InputEvent::KeyUp, .key = nameOf(e.key.keysym)}); break;
    case SDL_MOUSEMOTION:
        // The mouse comes in window units, not pixels. With a density of 2, place 100 is pixel
        // 200, and the movement grows alike.
        input.add({.kind = InputEvent::PointerMove,
                   .pixel = Vector2(e.motion.x, e.motion.y) * density,
                   .way = Vector2(e.motion.xrel, e.motion.yrel) * density});
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (nameOfButton(e.button.button).empty()) break;
        input.add({.kind = e.type == SDL_MOUSEBUTTONDOWN ? InputEvent::KeyDown : InputEvent::KeyUp,
                   .key = nameOfButton(e.button.button),
                   .pixel = Vector2(e.button.x, e.button.y) * density});
        break;
    case SDL_MOUSEWHEEL:
        // The precise values keep parts of a notch, as touchpads send them.
        input.add({.kind = InputEvent::Wheel,
                   .pixel = Vector2(e.wheel.mouseX, e.wheel.mouseY) * density,
                   .way = {e.wheel.preciseX, e.wheel.preciseY}});
        break;
    case SDL_FINGERDOWN: finger(InputEvent::FingerDown); break;
    case SDL_FINGERMOTION: finger(InputEvent::FingerMove); break;
    case SDL_FINGERUP: finger(InputEvent::FingerUp); break;
    case SDL_TEXTINPUT: input.add({.kind = InputEvent::Text, .text = e.text.text}); break;
    case SDL_TEXTEDITING: input.add({.kind = InputEvent::Composing, .text = e.edit.text}); break;
    default: break;
    }
}

void Devices::update(const std::optional<ui::Box>& writing) {
    const Cursor wanted = input.cursor.newest({});
    const int cursorSide = cursorSize();
    // shownSize is replaced before showCursor runs, because load reads it. It begins as 0 and the
    // size is at least 48, so the first call always sets the cursor.
    if (std::exchange(shownSize, cursorSide) != cursorSide || shown != wanted) showCursor(wanted);
    // SDL is called only when writing begins or ends, not in each update.
    if (std::exchange(isWriting, writing.has_value()) != writing.has_value())
        isWriting ? SDL_StartTextInput() : SDL_StopTextInput();
    if (!writing) return;
    // Back from pixels to window units, in which SDL expects the field.
    const Vector2 place = writing->min / window.density(), size = writing->size() / window.density();
    const SDL_Rect field{int(place.x), int(place.y), int(size.x), int(size.y)};
    SDL_SetTextInputRect(&field);
}

void Devices::showCursor(const Cursor& wanted) {
    // Relative mode hides the pointer and holds it, while SDL goes on telling its movement.
    SDL_SetRelativeMouseMode(wanted.bounds == Cursor::Locked ? SDL_TRUE : SDL_FALSE);
    SDL_SetWindowMouseGrab(window.handle(), wanted.bounds == Cursor::Window ? SDL_TRUE : SDL_FALSE);
    SDL_ShowCursor(wanted.visible ? SDL_ENABLE : SDL_DISABLE);
    // For a picture that failed, load gives null, and SDL_SetCursor then keeps the cursor that is
    // already set.
    SDL_SetCursor(wanted.picture.empty() ? SDL_GetDefaultCursor() : load(wanted));
    shown = wanted;
}

/// The system draws it as large as it is, also on a screen with very small dots.
int Devices::cursorSize() const {
    constexpr int least = 48;
    constexpr float partOfHeight = 1 / 22.f;
    // Measured in window units: 2160 pixels at a density of 2 are 1080 units, and a 22nd of that
    // is 49. A height of 720 would give 32, so the least size counts.
    return std::max(least, int(float(window.size().y) / window.density() * partOfHeight));
}

/// Cursors may move, so each picture is read once.
SDL_Cursor* Devices::load(const Cursor& wanted) {
    // The entry is made before loading, so a failure is remembered as null and warned of once for
    // each picture and size. Cursors of earlier sizes stay until the destructor frees them.
    auto [entry, isNew] = cursors.try_emplace({wanted.picture, shownSize}, nullptr);
    if (!isNew) return entry->second;
    SDL_RWops* file = SDL_RWFromFile(resources::find(wanted.picture).c_str(), "rb");
    SDL_Surface* image = file ? IMG_LoadSizedSVG_RW(file, shownSize, shownSize) : nullptr;
    if (file) SDL_RWclose(file);
    if (image) {
        // The hot spot is a part of the picture: 0.5 of 48 is pixel 24.
        const Vector2 spot = wanted.hotSpot * Vector2(image->w, image->h);
        entry->second = SDL_CreateColorCursor(image, int(spot.x), int(spot.y));
        // SDL has copied the picture into the cursor, so the surface can go.
        SDL_FreeSurface(image);
    }
    if (!entry->second) logWarning("no picture for the cursor: " + wanted.picture);
    return entry->second;
}
