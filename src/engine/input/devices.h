#pragma once

#include <optional>

#include "engine/input/input.h"
#include "engine/interface/box.h"

class Window;
struct SDL_Cursor;
union SDL_Event;

/// The keyboard, mouse and touch screen that belong to a window: tells the game what they do, and shows the cursor and
/// the phone's keyboard as the game wants them.
class Devices {
public:
    Devices(Window& window, Input& input);
    ~Devices();

    void handle(const SDL_Event& event);
    /// Once for each picture. `writing` is the field that is being written in, in pixels.
    void update(const std::optional<ui::Box>& writing);

private:
    void showCursor(const Cursor& wanted);
    SDL_Cursor* load(const Cursor& wanted);
    int cursorSize() const;

    Window& window;
    Input& input;
    std::optional<Cursor> shown;
    int shownSize = 0;
    /// By the picture and its size.
    std::map<std::pair<std::string, int>, SDL_Cursor*> cursors;
    bool isWriting = false;
};
