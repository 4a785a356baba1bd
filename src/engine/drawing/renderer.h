#pragma once

#include <memory>

#include "engine/cameras/view.h"

class Engine;
class Window;
namespace gfx {
class Canvas;
}

/// Shows on a window what there is to see in the game: its sky, models, effects and looks. The game runs without it
/// just the same. Everything that it keeps in the memory of the graphics is made in one place, when it is first needed.
class Renderer {
public:
    Renderer(Window& window, Engine& engine);
    ~Renderer();

    /// Draws what the main camera sees, and the interface over it.
    void draw();
    /// Draws only the scene, from anywhere.
    void draw(const View& view);
    /// Draws only the interface, on black. It needs none of what takes a moment to make.
    void drawInterfaceAlone();
    /// Forgets its graphics after the system has taken them all away, as phones do with games in the background. The
    /// next picture makes them anew.
    void forget();

    /// The game does not wait: a new sky in the same scene may come some pictures late.
    bool isHasty = false;

    /// How many draw calls the last picture took, with those of the interface; for the benchmark.
    static int drawCalls();

private:
    struct Graphics;
    void drawInterface();
    gfx::Canvas& interfaceCanvas();

    Window& window;
    Engine& engine;
    std::unique_ptr<Graphics> graphics;
    std::unique_ptr<gfx::Canvas> canvas;
};
