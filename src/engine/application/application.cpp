#include "engine/application/application.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <thread>

#include "engine/application/picture_clock.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"

using Time = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;
static const Time::time_point programStart = Time::now();

Application::Application(const Window::Options& options, const std::vector<std::string>& templateFolders)
    : window(options), engine(templateFolders), devices(window, engine.input) {
    Display& display = engine.display;
    display.graphicsDevice = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    display.graphicsInterface = reinterpret_cast<const char*>(glGetString(GL_VERSION));
    display.picture = [this] { return window.picture(); };
    display.fullScreen = fullScreen = options.fullScreen;
    display.current = {options.size.x, options.size.y};
    if (window.handle()) {
        askScreen();
        engine.sound.openDevice();
    }
    engine.cameras.size = window.size();
    engine.interface = std::make_unique<ui::Interface>(engine);
    engine.interface->atlas.isHasty = renderer.isHasty = true;
    // Before the first scene there is no sky to paint, and the first picture comes the sooner.
    engine.draw = [this] { engine.scene().name.empty() ? renderer.drawInterfaceAlone() : renderer.draw(); };
}

/// Whoever closes the terminal in which the game runs quits it as SIGTERM does, of which SDL makes an event.
static void quitWithTerminal() {
#ifdef SIGHUP
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);  // by nohup
#endif
}

void Application::run() {
    quitWithTerminal();
    PictureClock pictures;
    auto last = Time::now();
    for (bool first = true; !engine.quitting; first = false) {
        for (SDL_Event event; SDL_PollEvent(&event);) handle(event);
        followDisplay();  // before it waits, so that the screen may go dark meanwhile
        if (hidden) engine.pausing.raise();
        engine.sound.setHushed(hidden);
        while (hidden && !engine.quitting) {  // the game stands still until the player comes back
            SDL_Event event;
            if (SDL_WaitEvent(&event)) handle(event);
            last = Time::now();
        }
        devices.update(engine.interface->writingPlace());
        engine.cameras.size = window.size();
        // On a desktop the task bar covers the edges of the screen, and the game lies over it.
        engine.interface->unsafe = engine.interface->kit().touch ? notch : Vector4();

        int most = mostPictures();
        if (most) std::this_thread::sleep_until(last + std::chrono::duration_cast<Time::duration>(Seconds(1.0 / most)));
        auto now = Time::now();
        const double elapsed = pictures.next(Seconds(now - last).count(), most ? 0 : engine.display.current.rate);
        engine.advance(first ? Clock::frameSeconds : elapsed);  // one frame lays out what the first picture shows
        last = now;
        window.present();
        if (first) logInfo("first picture after " + std::to_string(Seconds(Time::now() - programStart).count()) + " s");
    }
    engine.pausing.raise();
}

void Application::setUnattended(bool isUnattended) {
    engine.isUnattended = isUnattended;
    if (isUnattended) engine.leftUnattended.raise();
}

void Application::handle(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT: engine.quitting = true; break;
    case SDL_APP_WILLENTERBACKGROUND:
        hidden = true;
        setUnattended(true);
        break;
    case SDL_APP_DIDENTERFOREGROUND:
        hidden = false;
        setUnattended(false);
        break;
    case SDL_RENDER_DEVICE_RESET: renderer.forget(); break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) hidden = true;
        if (event.window.event == SDL_WINDOWEVENT_RESTORED) hidden = false;
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) askScreen();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) setUnattended(true);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) setUnattended(false);
        break;
    case SDL_KEYDOWN:
    case SDL_MOUSEBUTTONDOWN: setUnattended(false); [[fallthrough]];  // without a window manager, nobody tells it
    default: devices.handle(event);
    }
}

static Display::Mode toMode(const SDL_DisplayMode& mode) { return {mode.w, mode.h, mode.refresh_rate}; }

/// What the system keeps of the window, in units of the desktop: from the left, top, right and bottom.
static Vector4 keptEdges(SDL_Window* window, int screen) {
    SDL_Rect usable;
    glm::ivec2 place, size;
    if (SDL_GetDisplayUsableBounds(screen, &usable) < 0) return {};
    SDL_GetWindowPosition(window, &place.x, &place.y);
    SDL_GetWindowSize(window, &size.x, &size.y);
    const glm::ivec2 end = place + size;
    return glm::max(
        Vector4(usable.x - place.x, usable.y - place.y, end.x - usable.x - usable.w, end.y - usable.y - usable.h),
        Vector4(0));
}

void Application::askScreen() {
    Display& display = engine.display;
    int screen = std::max(0, SDL_GetWindowDisplayIndex(window.handle()));
    display.modes.clear();
    SDL_DisplayMode mode;
    for (int i = 0; SDL_GetDisplayMode(screen, i, &mode) == 0; ++i)  // colours make several of one
        if (display.modes.empty() || display.modes.back() != toMode(mode)) display.modes.push_back(toMode(mode));
    if (SDL_GetCurrentDisplayMode(screen, &mode) == 0) display.current = toMode(mode);
    if (!display.fullScreen) SDL_GetWindowSize(window.handle(), &display.current.width, &display.current.height);
    notch = keptEdges(window.handle(), screen) * window.density();
}

/// The mode that the player chose, if the screen has to change for it: where he sees that mode anyway, a window covers
/// it.
std::optional<Display::Mode> Application::wantedMode() const {
    const std::optional<Display::Mode>& chosen = engine.display.chosen;
    SDL_DisplayMode usual;
    if (!engine.display.fullScreen || !chosen ||
        SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window.handle()), &usual) != 0)
        return chosen;
    if (usual.refresh_rate == 0) usual.refresh_rate = chosen->rate;  // the screen does not say
    return chosen == toMode(usual) ? std::nullopt : chosen;
}

void Application::followDisplay() {
    const Display& display = engine.display;
    const bool isWatched = display.awake.held() && !hidden && !engine.isUnattended;
    if (std::exchange(awake, isWatched) != isWatched) awake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    bool changed = std::exchange(fullScreen, display.fullScreen) != display.fullScreen;
    const std::optional<Display::Mode> wanted = wantedMode();
    changed |= std::exchange(chosen, wanted) != wanted;
    if (!changed) return;

    window.setFullScreen(false);
    if (!chosen) return window.setFullScreen(fullScreen);
    if (!fullScreen) return window.setSize({chosen->width, chosen->height});
    SDL_DisplayMode mode{.w = chosen->width, .h = chosen->height, .refresh_rate = chosen->rate}, found;
    if (!SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window.handle()), &mode, &found))
        return window.setFullScreen(true);
    SDL_SetWindowDisplayMode(window.handle(), &found);
    SDL_SetWindowFullscreen(window.handle(), SDL_WINDOW_FULLSCREEN);
}

int Application::mostPictures() {
    constexpr int usualRate = 60;  // of screens that do not say
    const int rate = engine.display.current.rate ? engine.display.current.rate : usualRate,
              most = engine.display.mostPictures;
    const bool wantsFewer = most > 0 && most < rate;
    if (std::exchange(fewer, wantsFewer) != wantsFewer) window.setWaiting(!fewer);
    if (fewer) return most;
    return SDL_GL_GetSwapInterval() ? 0 : rate;  // not every driver waits
}
