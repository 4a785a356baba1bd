#pragma once

#include "engine/drawing/renderer.h"
#include "engine/drawing/window.h"
#include "engine/engine.h"
#include "engine/input/devices.h"

/// The running program: a window, and the engine kept in step with the player's screen, hands and clock.
///
///     Application application({.title = "…"}, {"Prefabs", "Levels"});
///     application.engine.scenes.change("MenuScene");
///     application.run();
///
/// With a window in memory nobody plays; tests and tools run the engine's frames themselves.
class Application {
public:
    explicit Application(const Window::Options& options, const std::vector<std::string>& templateFolders = {});

    Window window;
    /// When the engine goes, the last hooks of all scenes run.
    Engine engine;

    /// Runs the game until the player or the game quits.
    void run();

private:
    void handle(const SDL_Event& event);
    void setUnattended(bool isUnattended);
    void askScreen();
    std::optional<Display::Mode> wantedMode() const;
    void followDisplay();
    /// Pictures a second; 0 when the screen itself sets the pace.
    int mostPictures();

    Renderer renderer{window, engine};
    Devices devices;
    bool hidden = false;
    /// What the system keeps of the picture, as Interface::unsafe has it.
    Vector4 notch;
    // What the window already does of what the game wants of the display.
    bool fullScreen = false, fewer = false;
    bool awake = true;  // as SDL begins
    std::optional<Display::Mode> chosen;
};
