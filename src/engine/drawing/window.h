#pragma once

#include <memory>
#include <string>

#include "engine/drawing/pixels.h"

struct SDL_Window;

/// What the game draws on: a window on the player's screen or, for tests and tools, a picture in memory that needs no
/// display. There is one at a time; the renderer works on it from the thread that made it.
class Window {
public:
    enum class Graphics { OpenGl33, OpenGlEs30 };
    enum class Place { Screen, Memory };
    struct Options {
        std::string title;
        /// The file of the picture that stands for it on the desktop.
        std::string icon = {};
        /// The size of the window in units of the desktop; in memory, in pixels.
        glm::ivec2 size{1280, 720};
        bool fullScreen = false;
        Place place = Place::Screen;
        Graphics graphics = Graphics::OpenGl33;
    };
    /// Throws and says why when there is no such graphics.
    explicit Window(const Options& options);
    ~Window();

    /// The size of the picture, in pixels. It changes when the player pulls at the window.
    glm::ivec2 size() const;
    /// How many pixels there are to a unit in which the pointer's place is told: above 1 on dense screens.
    float density() const;

    /// Covers the whole screen without an edge, or stands on the desktop again.
    void setFullScreen(bool fullScreen);
    /// For a window on the desktop.
    void setSize(glm::ivec2 size);
    /// Whether pictures wait for the screen's own beat.
    void setWaiting(bool waiting);

    /// Shows what was drawn.
    void present();
    /// What was drawn, before it is shown.
    Pixels picture() const;

    /// For input and the cursor; null in memory.
    SDL_Window* handle() const;
    /// Where the finished picture goes: a framebuffer of OpenGL.
    unsigned framebuffer() const;

private:
    struct Context;
    struct ScreenContext;
    struct MemoryContext;
    std::unique_ptr<Context> context;
};
