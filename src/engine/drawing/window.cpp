/*
 * Makes an OpenGL context and passes the window's calls on to it. `Window` picks one of two kinds
 * by place: one behind an SDL window, which draws to framebuffer 0, and one from EGL without a
 * display, which draws to a texture in a framebuffer of its own. Either is current on the calling
 * thread once it is made. A null handle marks the one in memory, where calls that concern only a
 * desktop window do nothing.
 */
#include "engine/drawing/window.h"

#include <SDL.h>
#include <SDL_image.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <stdexcept>

/// Where the picture is kept, and the OpenGL that draws it.
struct Window::Context {
    virtual ~Context() = default;
    virtual glm::ivec2 size() const = 0;
    virtual void present() = 0;

    SDL_Window* window = nullptr;
    GLuint framebuffer = 0;
};

struct Window::ScreenContext : Context {
    explicit ScreenContext(const Options& options) {
        bool es = options.graphics == Graphics::OpenGlEs30;
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
            throw std::runtime_error("no screen: " + std::string(SDL_GetError()));
        if (isUnseen()) {
            // The destructor does not run when the constructor throws, so each failure has to
            // clean up itself.
            close();
            throw std::runtime_error("there is no screen to show the game on");
        }
        // SDL reads these attributes when it makes the window and the context, so they must be set
        // before both.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, es ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, es ? 0 : 3);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // the renderer has its own
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        if (options.fullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
        window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.size.x,
                                  options.size.y, flags);
        // Without a window the context stays null, so the one check below catches both failures.
        if (window) context = SDL_GL_CreateContext(window);
        if (!context) {
            // Copied before `close`, whose own calls to SDL could replace the message.
            std::string reason = SDL_GetError();
            close();
            throw std::runtime_error("the graphics card or its driver has no OpenGL " +
                                     std::string(es ? "ES 3.0" : "3.3") + ", which the game needs (" + reason + ")");
        }
        // A missing icon is no reason to stop; the window then keeps the system's.
        if (SDL_Surface* icon = IMG_Load(options.icon.c_str())) {
            SDL_SetWindowIcon(window, icon);
            SDL_FreeSurface(icon);
        }
    }
    ~ScreenContext() override { close(); }

    glm::ivec2 size() const override {
        glm::ivec2 size;
        SDL_GL_GetDrawableSize(window, &size.x, &size.y);
        return size;
    }
    void present() override { SDL_GL_SwapWindow(window); }

private:
    /// Without a screen SDL draws for nobody, which only those want who say so.
    static bool isUnseen() {
        // A driver named in the hint was asked for, so "offscreen" counts as unseen only when SDL
        // chose it by itself.
        return !SDL_GetHint(SDL_HINT_VIDEODRIVER) && SDL_GetCurrentVideoDriver() == std::string("offscreen");
    }
    // Also works on a half-made context, as it skips what is null. The context goes before its
    // window, and the last call matches the one that started video.
    void close() {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    SDL_GLContext context = nullptr;
};

struct Window::MemoryContext : Context {
    explicit MemoryContext(const Options& options) : pixels(options.size) {
        bool es = options.graphics == Graphics::OpenGlEs30;
        display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (!eglInitialize(display, nullptr, nullptr)) throw std::runtime_error("no graphics without a display");
        eglBindAPI(es ? EGL_OPENGL_ES_API : EGL_OPENGL_API);
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE,
                                 es ? EGL_OPENGL_ES3_BIT : EGL_OPENGL_BIT, EGL_NONE};
        EGLConfig config{};
        EGLint found = 0;
        eglChooseConfig(display, wanted, &config, 1, &found);
        const EGLint es30[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
        const EGLint core33[] = {
            EGL_CONTEXT_MAJOR_VERSION,           3,       EGL_CONTEXT_MINOR_VERSION, 3, EGL_CONTEXT_OPENGL_PROFILE_MASK,
            EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
        if (found) context = eglCreateContext(display, config, EGL_NO_CONTEXT, es ? es30 : core33);
        if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) {
            eglTerminate(display);
            throw std::runtime_error("no OpenGL " + std::string(es ? "ES 3.0" : "3.3") + " without a display");
        }
        // Without a surface there is no framebuffer 0 to draw on, so a texture of the wanted size
        // takes its place. It keeps that size for good.
        GLuint colour;
        glGenTextures(1, &colour);
        glBindTexture(GL_TEXTURE_2D, colour);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.x, pixels.y, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        // The default filter expects mipmaps, and this texture has none.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colour, 0);
    }
    ~MemoryContext() override {
        // EGL puts off destroying a context that is still current, so it is released first.
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(display, context);
        eglTerminate(display);
    }

    glm::ivec2 size() const override { return pixels; }
    // There is nothing to show; this waits until the GPU has drawn everything.
    void present() override { glFinish(); }

private:
    glm::ivec2 pixels;
    EGLDisplay display = nullptr;
    EGLContext context = nullptr;
};

Window::Window(const Options& options) {
    if (options.place == Place::Memory) context = std::make_unique<MemoryContext>(options);
    else context = std::make_unique<ScreenContext>(options);
    // The swap interval belongs to the current context, so this has to come after one is made.
    setWaiting(true);
}
Window::~Window() = default;

glm::ivec2 Window::size() const { return context->size(); }
SDL_Window* Window::handle() const { return context->window; }
unsigned Window::framebuffer() const { return context->framebuffer; }
void Window::present() { context->present(); }

// A window 1280 units wide with 2560 pixels gives 2. In memory units and pixels are the same,
// which gives 1; the `max` guards against a width of 0.
float Window::density() const {
    glm::ivec2 units = size();
    if (handle()) SDL_GetWindowSize(handle(), &units.x, &units.y);
    return float(size().x) / float(std::max(units.x, 1));
}

void Window::setFullScreen(bool fullScreen) {
    if (handle()) SDL_SetWindowFullscreen(handle(), fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Window::setSize(glm::ivec2 size) {
    if (!handle()) return;
    SDL_SetWindowSize(handle(), size.x, size.y);
    // Centres it on the display where it is now, not on the first one.
    const int centred = SDL_WINDOWPOS_CENTERED_DISPLAY(unsigned(SDL_GetWindowDisplayIndex(handle())));
    SDL_SetWindowPosition(handle(), centred, centred);
}

void Window::setWaiting(bool waiting) {
    if (handle()) SDL_GL_SetSwapInterval(waiting ? 1 : 0);
}

// Call it before `present`: after a swap the contents of the window's back buffer are undefined.
Pixels Window::picture() const {
    glm::ivec2 size = this->size();
    size_t line = size_t(size.x) * 4;
    Pixels picture{size, std::vector<uint8_t>(line * size_t(size.y))};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer());
    // Rows of four-byte pixels are multiples of 4 already, so no padding comes between them and
    // `line` holds.
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, picture.bytes.data());
    // Rows trade places from the outside in: of five, 0 goes with 4 and 1 with 3, while 2 stays.
    for (int top = 0, bottom = size.y - 1; top < bottom; ++top, --bottom)  // OpenGL begins at the bottom
        std::swap_ranges(&picture.bytes[size_t(top) * line], &picture.bytes[size_t(top) * line] + line,
                         &picture.bytes[size_t(bottom) * line]);
    return picture;
}
