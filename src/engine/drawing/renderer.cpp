/*
 * Draws a scene in a fixed order: it sizes the targets, brings the sky up to date, lets effects
 * and drawables fill the shared frame, uploads the uniform block, draws shadows, models, sky and
 * effects, and lays the looks over the result on its way to the window. What the scene needs on
 * the GPU lives in `Graphics`, made by the first draw; the canvas is kept apart, so the interface
 * can be drawn without it. Quality levels below 1 skip the shadows and the multisampled target.
 */
#include "engine/drawing/renderer.h"

#include <algorithm>
#include <cmath>
#include <set>

#include <glm/matrix.hpp>

#include "engine/drawing/drawable.h"
#include "engine/drawing/painters/canvas.h"
#include "engine/drawing/painters/effects_painter.h"
#include "engine/drawing/painters/looks.h"
#include "engine/drawing/painters/model_painter.h"
#include "engine/drawing/painters/resolve_painter.h"
#include "engine/drawing/painters/screen_painter.h"
#include "engine/drawing/painters/shadow_painter.h"
#include "engine/drawing/painters/sky_painter.h"
#include "engine/drawing/window.h"
#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/look/painter.h"

using namespace gfx;

struct Renderer::Graphics {
    /// What all shaders know: as in common.glsl.
    struct Block {
        // The block goes to the GPU byte for byte. It holds only matrices and vectors of four,
        // which need no padding in a uniform block; a lone float or a vector of three would shift
        // what follows.
        Matrix4 toScreen, fromScreen, toSky;
        Vector4 eye, sunFrom, sunLight, ambient, rimFrom, rimLight, fog, haze, picture, range;
        static constexpr size_t lamps = 8;
        Vector4 lampAt[lamps], lampLight[lamps];
        Matrix4 toShadow[ShadowPainter::cascades];
        Vector4 shadow;
    };

    Graphics();
    void resize(glm::ivec2 size, int level);
    void useSky(const std::string& path, int level, bool isAwaited);
    void collect(Engine& engine, const View& view);
    void addChunk(const Model& plate, const fx::Chunk& chunk);
    void describe(const View& view);
    void chooseLamps();
    void drawScene(Vector3 skyTint, const DrawingQuality& quality);
    /// The lowest quality draws each pixel once, at once, without shadows and details: the cost of all that is the same
    /// for every pixel, and weak machines have too many of those.
    bool isPlain() const { return targetLevel < 1; }

    Frame frame;
    Block block;
    std::string skyPath;
    // No sky has size 0 and no quality has level -1, so the first frame builds both.
    int skySize = 0, targetLevel = -1;
    double lastSeconds = 0;
    Number lastScene = 0;
    std::set<Number> broken;  // drawables that failed: once is enough for the log

    GLenum format;
    Buffer blockBuffer = makeBuffer();
    Target samples, scene;  // several for each pixel; and what comes out of them
    Framebuffer overScene;  // the same picture without its depth, which effects read
    Stream stream;
    ModelPainter models;
    ShadowPainter shadows;
    SkyPainter skies;
    ResolvePainter resolve;
    EffectsPainter effects;
    ScreenPainter screen;
    Looks looks;
};

Renderer::Renderer(Window& window, Engine& engine) : window(window), engine(engine) { engine.effects.watched = true; }
Renderer::~Renderer() { engine.effects.watched = false; }
int Renderer::drawCalls() { return gfx::drawCalls; }

void Renderer::draw() {
    draw(engine.cameras.view());
    drawInterface();
}

void Renderer::drawInterfaceAlone() {
    glBindFramebuffer(GL_FRAMEBUFFER, window.framebuffer());
    glViewport(0, 0, window.size().x, window.size().y);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    drawInterface();
}

// The interface and the letters within the scene share this canvas; whichever comes first makes
// it.
Canvas& Renderer::interfaceCanvas() {
    if (!canvas) canvas = std::make_unique<Canvas>();
    return *canvas;
}

void Renderer::drawInterface() {
    if (!engine.interface) return;
    interfaceCanvas().draw(engine.interface->paint(), engine.interface->atlas, window.size());
}

// With `Graphics` go the sky's path, the size of the targets and the list of broken drawables, so
// the next picture loads everything again and gives those drawables another try.
void Renderer::forget() {
    graphics = nullptr;
    canvas = nullptr;
}

void Renderer::draw(const View& seen) {
    if (!graphics) graphics = std::make_unique<Graphics>();
    Graphics& g = *graphics;
    constexpr const char* emptySky = "Skyboxes/Space_Nebula_DeepBlack";
    const Drawing& drawing = engine.drawing;
    const DrawingQuality& quality = drawing.quality;
    gfx::drawCalls = 0;
    // A window of 1920 x 1080 at scale 0.5 gives 960 x 540; one without any area still gets 8 x 8,
    // as targets cannot be empty.
    g.resize(glm::max(glm::ivec2(Vector2(window.size()) * quality.scale), 8), quality.level);
    // `exchange` stores the new number and hands back the old one, so this is true only in the
    // first picture after a change.
    const bool isNewScene = std::exchange(g.lastScene, engine.scene().number()) != engine.scene().number();
    g.useSky(drawing.sky.newest(emptySky), quality.level, isNewScene || !isHasty);
    View view = seen;
    // The matrices and the size of a pixel must fit the scaled target, not the window.
    view.size = g.scene.size;
    g.collect(engine, view);
    g.describe(view);
    if (!g.frame.letters.empty()) interfaceCanvas().bindLetters(engine.interface->atlas);
    g.drawScene(drawing.skyTint.newest({}).light(), quality);

    const double now = engine.clock.watchSeconds;  // which also passes between two frames
    float passed = float(now - std::exchange(g.lastSeconds, now));
    if (isNewScene) passed = 1e9f;  // the looks of the old one do not fade over it
    // This has to follow `collect`, which gathers the looks of the effects, and `useSky`, which
    // decides whose grade is taken.
    LookSum looks = g.looks.sum(g.skies.sky().grade, drawing.looks, g.frame.effects.looks, passed);
    g.screen.draw(g.frame, g.scene.colour, looks, quality, window.framebuffer(), window.size());
}

Renderer::Graphics::Graphics() {
    if (epoxy_is_desktop_gl()) {  // both are always on in OpenGL ES
        glEnable(GL_PROGRAM_POINT_SIZE);
        glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    }
    bool fine = epoxy_is_desktop_gl() || epoxy_has_gl_extension("GL_EXT_color_buffer_float") ||
                epoxy_has_gl_extension("GL_EXT_color_buffer_half_float");
    // Half floats keep light brighter than 1 for the screen pass; eight bits cut it off at 1.
    format = fine ? GL_RGBA16F : GL_RGBA8;
}

/// Phones may have fewer for fine colours than for others.
static int mostSamples(GLenum format) {
    // OpenGL ES lists the sample counts from the highest down, so one answer is enough. Without an
    // answer it stays 0.
    GLint most = 0;
    if (epoxy_is_desktop_gl()) glGetIntegerv(GL_MAX_SAMPLES, &most);
    else glGetInternalformativ(GL_RENDERBUFFER, format, GL_SAMPLES, 1, &most);
    return most;
}

void Renderer::Graphics::resize(glm::ivec2 size, int level) {
    if (scene.size == size && targetLevel == level) return;
    targetLevel = level;
    // A driver with 8 samples gives 4 here, one with 2 gives 2. The plain way draws straight into
    // `scene`, which therefore gets the depth instead.
    samples = isPlain() ? Target() : Target(size, format, Target::HiddenDepth, std::min(4, mostSamples(format)));
    scene = Target(size, format, isPlain() ? Target::DepthTexture : Target::NoDepth);
    // It holds on to the colour texture of `scene`, so it must be made anew after it.
    overScene = drawInto(scene.colour);
    resolve.resize(isPlain() ? glm::ivec2(1) : size, format);
    screen.resize(size, format);
    shadows.resize(level);
}

/// A sky that does not exist leaves the old one, and is named once in the log.
void Renderer::Graphics::useSky(const std::string& path, int level, bool isAwaited) {
    constexpr double pause = 0.02;  // hardly seen, even when each picture has it
    // Level 0 gives 256, level 1 gives 512, and all from 2 up give 1024.
    const int size = 256 << std::min(level, 2);
    if (skyPath != path || skySize != size) {
        // Noted before loading, so that a sky that fails is not tried again in each picture.
        skyPath = path;
        skySize = size;
        guarded([] { return "the sky"; }, [&] { skies.begin(readSky(path), size); });
    }
    isAwaited ? skies.paint() : skies.paint(pause);
}

// Everything must be in the frame before the painters prepare, because that is when its contents
// go into the stream. Chunks come from the effects, so they are added after these have drawn.
void Renderer::Graphics::collect(Engine& engine, const View& view) {
    frame.begin(view, engine.clock.gameSeconds);
    std::array<bool, 32>& isHidden = frame.effects.isHidden;
    // This writes into the frame itself, so the layers are known before the effects draw. There is
    // room for 32, which bounds both the list and each object's layer.
    std::ranges::transform(engine.drawing.hiddenLayers, isHidden.begin(), &Holds::held);
    engine.effects.draw(frame.effects);
    for (const Drawable* drawable : engine.drawing.drawables()) {
        if (isHidden[size_t(drawable->object().layer)] || drawable->asleep() || broken.contains(drawable->number()))
            continue;
        try {
            drawable->draw(frame);
        } catch (...) {
            // One failure does not stop the others. What the drawable added before it threw stays
            // in this frame; from the next one on it is left out.
            logCurrentException("drawing " + drawable->title());
            broken.insert(drawable->number());
        }
    }
    // Shapes count from 0 and the models from 1: shape 0 is plate_1.
    for (const fx::Chunk& chunk : frame.effects.chunks)
        addChunk(engine.models.get("plate_" + std::to_string(chunk.shape + 1)), chunk);
    stream.clear();
    models.prepare(frame, stream);
    effects.prepare(frame, stream);
}

/// The edges of a chunk glow as long as it is hot.
void Renderer::Graphics::addChunk(const Model& plate, const fx::Chunk& chunk) {
    // Heat 1 glows orange at (1, 0.5, 0.2), heat 0.5 half as bright, and heat 0 not at all.
    Finish finish{.glow = packed(Vector4(chunk.heat * Vector3(1, 0.5f, 0.2f), 1)),
                  .materials = float(frame.materials.row(plate, plate))};
    frame.add(plate, 0, chunk.world, finish);
}

// Needs the sky and a collected frame, from which it takes turn, haze, filters and lamps. Within
// it, `sunFrom` must be set before the shadows are aimed, and `eye` before the lamps are chosen.
void Renderer::Graphics::describe(const View& view) {
    // A light without keys counts as black; otherwise its first colour is taken.
    auto light = [](const fx::Colours& colour) { return colour.keys.empty() ? Vector4() : colour.at(0); };
    const Sky::Light& shed = skies.sky().light;
    block.toScreen = view.matrix();
    block.fromScreen = glm::inverse(block.toScreen);
    block.toSky = glm::mat4_cast(inverse(frame.skyTurn));
    block.eye = Vector4(view.eye.position, frame.seconds);
    block.sunFrom = Vector4(skyDirection(shed.from), 0);
    block.sunLight = light(shed.sun) * Vector4(frame.sunFilter, 1);
    block.ambient = light(shed.ambient) * Vector4(frame.ambientFilter, 1);
    block.rimFrom = Vector4(skyDirection(shed.rimFrom), 0);
    block.rimLight = light(shed.rim) * Vector4(frame.ambientFilter, 1);
    // The last number is one over the reach, so that shaders can multiply. Without a reach it is
    // 0, which also avoids dividing by zero.
    block.fog = Vector4(Vector3(light(shed.fog)), shed.fogReach > 0 ? 1 / (shed.fogReach * unitsPerMetre) : 0);
    block.haze = {frame.haze.top, frame.haze.density, frame.haze.veil, 0};
    // The third number is the view's height for each pixel: a half size of 0.5 over 1000 pixels
    // gives 0.001.
    block.picture = {view.size, 2 * view.halfSize().y / view.size.y, 0};
    // The 0 in third place is filled by `chooseLamps`, so that must run after this line and before
    // the upload.
    block.range = {view.nearest, view.farthest, 0, isPlain() ? 0.f : 1.f};
    shadows.aim(frame, block.sunFrom, block.toShadow);
    block.shadow = shadows.reaches();
    chooseLamps();
    glBindBuffer(GL_UNIFORM_BUFFER, blockBuffer);
    // Giving the buffer new storage each time lets the GPU go on reading the block of the picture
    // before.
    glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, blockBuffer);
}

/// Keeps the lamps that matter most from here.
void Renderer::Graphics::chooseLamps() {
    std::vector<fx::PointLight>& lamps = frame.effects.lights;
    // Brightness times the square of the reach, less with distance: colours that sum to 3, reach
    // 100 and distance 600 give 3 * 10000 / 1000 = 30. The 400 keeps a lamp right at the eye from
    // dividing by zero.
    auto weight = [&](const fx::PointLight& lamp) {
        return (lamp.colour.r + lamp.colour.g + lamp.colour.b) * lamp.reach * lamp.reach /
               (400 + distance(lamp.position, Vector3(block.eye)));
    };
    size_t count = std::min(lamps.size(), Block::lamps);
    // Only the first `count` are put in order, strongest first; of 20 lamps 8 are kept.
    std::ranges::partial_sort(lamps, lamps.begin() + long(count), std::greater(), weight);
    for (size_t i = 0; i < count; ++i) {
        block.lampAt[i] = Vector4(lamps[i].position, lamps[i].reach);
        block.lampLight[i] = Vector4(lamps[i].colour, 0);
    }
    // Places beyond the count keep lamps of earlier pictures, so this number says which are valid.
    block.range.z = float(count);
}

void Renderer::Graphics::drawScene(Vector3 skyTint, const DrawingQuality& quality) {
    // Before any painter reads from the stream, because this picks the part to which `point`
    // refers.
    stream.send();
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    // Clearing the depth obeys this mask, and the last picture left it off; without this line the
    // old depth would stay.
    glDepthMask(GL_TRUE);
    glDepthFunc(GL_LEQUAL);
    if (!isPlain()) shadows.draw(models, stream, frame);
    (isPlain() ? scene : samples).bind();
    glClear(GL_DEPTH_BUFFER_BIT);  // the sky covers the colour
    skies.bind();
    shadows.bind();
    models.draw(stream, !isPlain());
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    // After the models, so that the depth test spares it the pixels they cover.
    skies.draw(skyTint);

    glDisable(GL_DEPTH_TEST);
    if (isPlain()) {
        // Effects read the depth as a texture, which must not be attached to the target at the
        // same time; hence the framebuffer without it.
        glBindFramebuffer(GL_FRAMEBUFFER, overScene);
        scene.depth.bind(Unit::Depth);
    } else {
        resolve.draw(frame, samples, scene, quality.occlusion);
    }
    effects.draw(stream);
    stream.finish();
}
