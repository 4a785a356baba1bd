/*
 * Draws small scenes into windows kept in memory and judges the pictures by their bytes: single
 * values, sums of brightness, or the share that differs between two pictures drawn in different
 * ways. A typical test builds an engine, fills a scene, draws through a Renderer and reads the
 * result with window.picture(), which gives four bytes for a pixel from the top row down. The
 * tests named Drawing need no window; they ask the engine for such things as places, lists and
 * held settings. The limits on the OpenGL versions are set while the program starts, before any
 * window is made.
 */
#include <epoxy/gl.h>

#include <cstdlib>

#include "engine/drawing/dust_field.h"
#include "engine/drawing/haze.h"
#include "engine/drawing/line_renderer.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/painters/canvas.h"
#include "engine/drawing/painters/frame.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/drawing/window.h"
#include "engine/interface/look/images.h"
#include "engine/interface/look/painter.h"
#include "tests/engine/recorder.h"

/// Drivers give newer versions than they are asked for. These limits show what would fail on older machines.
static const int capped = setenv("MESA_GL_VERSION_OVERRIDE", "3.3", 1) + setenv("MESA_GLES_VERSION_OVERRIDE", "3.0", 1);

static constexpr Window::Graphics bothGraphics[] = {Window::Graphics::OpenGl33, Window::Graphics::OpenGlEs30};

TEST(Window, DrawsInMemoryWithoutADisplay) {
    for (auto graphics : bothGraphics) {
        Window window({.size = {40, 30}, .place = Window::Place::Memory, .graphics = graphics});
        glBindFramebuffer(GL_FRAMEBUFFER, window.framebuffer());
        glEnable(GL_SCISSOR_TEST);
        // OpenGL counts rows from the bottom, the picture from the top, so this third appears in
        // the last ten of 30 rows.
        glScissor(0, 0, 40, 10);
        glClearColor(1, 0.2f, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        window.present();
        Pixels picture = window.picture();
        EXPECT_EQ(picture.size, glm::ivec2(40, 30));
        EXPECT_EQ(picture.bytes[(size_t(29) * 40 + 39) * 4], 255) << "the lower part is red";
        EXPECT_EQ(picture.bytes[0], 0) << "the upper part is not";
    }
}

/// A ship with a gun, under fire, in front of a planet.
static void fill(Engine& engine, int quality) {
    engine.drawing.quality.level = quality;
    engine.drawing.sky.hold(engine.scene(), "Skyboxes/Starfield_And_Jupiter_Skybox");
    SceneObject& ship = engine.scene().create("ship", {.rotation = fromAngles({0, 150, 0})});
    ship.add<ModelRenderer>().model = "player_orca";
    ModelRenderer& gun = engine.scene().create("gun", {.position = {0, 3, 5}, .parent = &ship}).add<ModelRenderer>();
    gun.model = "turret_rail";
    gun.materials = "player_orca";
    gun.turn("yaw", aroundAxis(upward, 40));
    ship.add<RingRenderer>().radius = 15;
    ship.add<LineRenderer>().positions = {{0, 0, 0}, {12, 4, 0}};
    engine.effects.play("explosion_1", {.position = {-5, 3, 0}});
    engine.runFrames(8);
}

static Pixels pictureOf(Engine& engine, Window& window, bool phone) {
    Renderer renderer(window, engine);
    View view{.size = window.size()};
    view.eye = {.position = {8, 12, -25}, .rotation = looking({-8, -12, 25})};
    renderer.draw(view);
    if (phone) {  // it may take everything away while the game is in the background
        // The second draw must rebuild what the first had loaded; the picture read below is the
        // second one.
        renderer.forget();
        renderer.draw(view);
    }
    // glGetError keeps an error until it is asked, so one look at the end covers all the drawing
    // above.
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
    return window.picture();
}

/// The share of values that differ by more than this.
static double difference(const Pixels& a, const Pixels& b, int allowed) {
    // Both pictures must have the same size, as the loop indexes b with the places in a. Opacity
    // bytes count like the colours.
    size_t different = 0;
    for (size_t i = 0; i < a.bytes.size(); ++i) different += std::abs(a.bytes[i] - b.bytes[i]) > allowed;
    return double(different) / double(a.bytes.size());
}

TEST(Renderer, DrawsTheSameWithBothKindsOfOpenGlAndAlmostWithTheLowestQuality) {
    std::vector<Pixels> pictures;
    for (auto [graphics, quality] : {std::pair{Window::Graphics::OpenGl33, 1},
                                     {Window::Graphics::OpenGlEs30, 1},
                                     {Window::Graphics::OpenGlEs30, 0}}) {
        Engine engine;
        fill(engine, quality);
        Window window({.size = {320, 180}, .place = Window::Place::Memory, .graphics = graphics});
        // True in the second round alone, so the OpenGL ES picture at the same quality is the one
        // drawn after forget().
        pictures.push_back(pictureOf(engine, window, pictures.size() == 1));
    }
    auto& bytes = pictures[0].bytes;
    // Leaves out black and the full 255 of opacity; a fiftieth of 320 * 180 * 4 bytes is 4608.
    EXPECT_GT(std::ranges::count_if(bytes, [](int value) { return value > 100 && value < 255; }), bytes.size() / 50)
        << "there is something to see";
    EXPECT_LT(difference(pictures[0], pictures[1], 4), 0.0001) << "but for a few points at edges";
    EXPECT_LT(difference(pictures[0], pictures[2], 40), 0.05);
}

TEST(Renderer, StarsBeforeABrightSkyAreNoBrighterWithSeveralSamples) {
    std::vector<Pixels> pictures;
    for (int quality : {0, 1}) {
        Engine engine;
        engine.drawing.quality.level = quality;
        engine.drawing.sky.hold(engine.scene(), "Skyboxes/Nebula_01_Cubemap");
        Window window({.size = {320, 180}, .place = Window::Place::Memory});
        Renderer renderer(window, engine);
        renderer.draw({.eye = {.rotation = fromAngles({10, 180, 0})}, .size = window.size()});
        pictures.push_back(window.picture());
    }
    // Both pictures show the same sky from the same eye, so what differs comes from the quality
    // level alone; halos around the stars would push more than 1.5 percent of the values apart by
    // over 20.
    EXPECT_LT(difference(pictures[0], pictures[1], 20), 0.015) << "no halos";
}

TEST(Renderer, SharpeningDrawsNoBlackLines) {
    std::vector<Pixels> pictures;
    for (bool isSharp : {false, true}) {
        Engine engine;
        fill(engine, 0);
        engine.drawing.quality.sharpening = isSharp;
        Window window({.size = {320, 180}, .place = Window::Place::Memory});
        pictures.push_back(pictureOf(engine, window, false));
    }
    int black = 0;
    // Looks for values that sharpening cuts to less than half. Those up to 30 are left out, since
    // so near to black a small dip would already count.
    for (size_t i = 0; i < pictures[0].bytes.size(); ++i)
        black += pictures[0].bytes[i] > 30 && pictures[1].bytes[i] < pictures[0].bytes[i] / 2;
    EXPECT_EQ(black, 0);
    EXPECT_GT(difference(pictures[0], pictures[1], 5), 0.01) << "it is sharper";
}

TEST(Canvas, AShrunkPictureHasNoDarkEdges) {
    double brightness[2];  // for each unit of its area
    for (int shrunk : {0, 1}) {
        const glm::ivec2 size = glm::ivec2(800, 284) / (shrunk ? 4 : 1);
        Window window({.size = size, .place = Window::Place::Memory});
        ui::Atlas atlas;
        ui::Images images(atlas);
        ui::Painter painter(atlas, images);
        painter.begin(1, size);
        painter.sprite({{}, size}, images.picture("Logo/logo", size), {Vector4(1), Vector4(1)});
        // No Renderer is at work here to choose the target, so the test binds the framebuffer and
        // sets the viewport itself.
        glBindFramebuffer(GL_FRAMEBUFFER, window.framebuffer());
        glViewport(0, 0, size.x, size.y);
        gfx::Canvas().draw(painter, atlas, size);
        const Pixels picture = window.picture();
        double sum = 0;
        for (size_t i = 0; i < picture.bytes.size(); ++i) sum += i % 4 < 3 ? picture.bytes[i] : 0;
        brightness[shrunk] = sum / double(picture.bytes.size());
    }
    // Guards the division below: a black picture would have no ratio to compare.
    EXPECT_GT(brightness[0], 10);
    EXPECT_NEAR(brightness[1] / brightness[0], 1, 0.01);
}

/// Each pixel has several samples here, and from afar most triangles cover only some of them.
TEST(Renderer, NoEdgeOfAHullFlashes) {
    for (Window::Graphics graphics : bothGraphics) {
        Engine engine;
        engine.drawing.quality.level = 1;
        Window window({.size = {160, 90}, .place = Window::Place::Memory, .graphics = graphics});
        Renderer renderer(window, engine);
        ModelRenderer& hull = engine.scene().create("hull").add<ModelRenderer>();
        hull.model = "enemy_lancer_firebird";
        // Without its own lights the hull is bright through the sun alone, so a value near white
        // points to a flashing edge.
        hull.engines = hull.windows = hull.lamps = 0;
        engine.runFrames(2);
        int brightest = 0;
        // Sixteen attitudes, tilted by 0 to 48 degrees and turned by 190 to 265, as an edge may
        // flash from some angles and not from others.
        for (int turn = 38; turn < 54; ++turn) {
            hull.transform().jumpTo({}, fromAngles({float(turn % 7) * 8, float(turn) * 5, 0}));
            renderer.draw({.eye = {.position = {0, 0, -250}}, .degreesHigh = 8, .size = window.size()});
            const Pixels picture = window.picture();
            for (size_t green = 1; green < picture.bytes.size(); green += 4)
                brightest = std::max<int>(brightest, picture.bytes[green]);
        }
        EXPECT_GT(brightest, 150) << "the sun shines on it";
        EXPECT_LT(brightest, 235);
    }
}

TEST(Renderer, ASkyThatComesBitByBitIsTheSameInTheEnd) {
    Engine engine;
    engine.drawing.quality.level = 0;
    Window window({.size = {160, 90}, .place = Window::Place::Memory});
    Renderer patient(window, engine), hasty(window, engine);
    hasty.isHasty = true;
    auto pictureBy = [&](Renderer& renderer) {
        renderer.draw({.size = window.size()});
        return window.picture();
    };
    const Pixels empty = pictureBy(hasty);
    engine.drawing.sky.hold(engine.scene(), "Skyboxes/Starfield_And_Jupiter_Skybox");
    const Pixels full = pictureBy(patient);
    // Without a clear difference between no sky and a sky, the loop below could end at once and
    // prove nothing.
    EXPECT_GT(difference(empty, full, 4), 0.2);
    // The limit ends the loop if the sky stays unfinished, and the last check then fails. Each
    // round draws one more picture with the hasty renderer.
    constexpr int mostPictures = 100;
    int pictures = 0;
    while (difference(pictureBy(hasty), full, 4) > 0.0001 && pictures < mostPictures) ++pictures;
    EXPECT_LT(pictures, mostPictures);
}

TEST(Renderer, ALineMayEndBehindTheEye) {
    Engine engine;
    engine.drawing.quality.level = 0;
    Window window({.size = {40, 30}, .place = Window::Place::Memory});
    Renderer renderer(window, engine);
    auto& line = engine.scene().create("way").add<LineRenderer>();
    line.startWidth = line.endWidth = 4;
    // Runs from 20 units ahead of the eye to 20 behind it, where a point cannot be projected and
    // the line has to be cut.
    line.positions = {{0, -1, 20}, {0, -1, -20}};
    renderer.draw({.size = window.size()});
    EXPECT_GT(window.picture().bytes[(size_t(20) * 40 + 20) * 4], 100) << "below the middle";
}

/// A raider from above, so near that it fills the picture. It outlives a change of scene.
struct RaiderFromAbove {
    // The order of these members matters: the renderer refers to the window and the engine, so
    // both must be built before it and destroyed after it.
    Engine engine;
    Window window{{.size = {160, 90}, .place = Window::Place::Memory}};
    Renderer renderer{window, engine};
    ModelRenderer& hull = engine.scenes.lasting().create("raider").add<ModelRenderer>();

    RaiderFromAbove() {
        engine.drawing.quality.level = 0;
        hull.model = "enemy_raider";
        hull.engines = hull.windows = hull.lamps = 0;
    }
    double brightness() {
        // Two frames let changed settings reach the picture. They also move time on, which counts
        // for looks that come softly.
        engine.runFrames(2);
        renderer.draw({.eye = {.position = {0, 100, 0}, .rotation = fromAngles({90, 0, 0})},
                       .degreesHigh = 6,
                       .size = window.size()});
        Pixels picture = window.picture();
        double sum = 0;
        for (size_t green = 1; green < picture.bytes.size(); green += 4) sum += picture.bytes[green];
        return sum;
    }
};

TEST(Renderer, HazeDimsWhatLiesDeepInItAndAHighlightBrightensDarkPaint) {
    RaiderFromAbove raider;
    Engine& engine = raider.engine;
    const double plain = raider.brightness();
    raider.hull.highlight = Colour("FF0000");
    const double highlighted = raider.brightness();
    // The highlight is pure red but green is what gets summed, so it must lighten the paint and
    // not merely tint it.
    EXPECT_GT(highlighted, plain * 1.3);

    // The raider is at height 0, 20 above this haze and thus beyond its reach of 10. With the haze
    // at 50 it will lie deep below.
    SceneObject& haze = engine.scene().create("haze", {.position = {0, -20, 0}});
    haze.add<Haze>().reach = 10;
    EXPECT_NEAR(raider.brightness(), highlighted, highlighted / 100) << "above the haze";
    haze.transform.setPosition({0, 50, 0});
    EXPECT_LT(raider.brightness(), highlighted * 0.6);
}

TEST(Renderer, LooksComeAndGoSoftlyButNotOverAChangeOfScene) {
    RaiderFromAbove raider;
    Engine& engine = raider.engine;
    engine.templates.add("next", "{}");
    const double plain = raider.brightness();
    engine.drawing.looks["letterbox"].hold(engine.scene(), 1);
    // Two frames after the look was asked for it has hardly begun; a second later it must take
    // more than a tenth of the light.
    EXPECT_GT(raider.brightness(), plain * 0.95);
    engine.runFrames(60);
    EXPECT_LT(raider.brightness(), plain * 0.9);
    // The look is held by the scene and ends with it, at once instead of fading, while the raider
    // stays in the lasting one.
    engine.scenes.change("next");
    EXPECT_NEAR(raider.brightness(), plain, plain / 1000);
}

TEST(Renderer, TheBarsOfACutSceneMoveWithEveryPicture) {
    Engine engine;
    engine.drawing.quality.level = 0;
    // So many rows that even 1/144 of a second moves the bars by one or more; a row has 8 * 4 = 32
    // bytes.
    Window window({.size = {8, 1440}, .place = Window::Place::Memory});
    Renderer renderer(window, engine);
    std::vector<long> bars;  // bytes from the top to the first that is neither black nor opacity
    engine.draw = [&] {
        renderer.draw({.size = window.size()});
        const Pixels picture = window.picture();
        bars.push_back(std::ranges::find_if(picture.bytes, [](int value) { return value > 0 && value < 255; }) -
                       picture.bytes.begin());
    };
    engine.advance(1 / 144.0);
    engine.drawing.looks["letterbox"].hold(engine.scene(), 1);
    for (int i = 0; i < 12; ++i) engine.advance(1 / 144.0);
    // The first picture came before the look and the second is the first with it, so comparing
    // starts at the third. Pictures between two steps must differ too.
    for (size_t i = 2; i < bars.size(); ++i) EXPECT_GT(bars[i], bars[i - 1]) << "picture " << i;
}

TEST(Drawing, ModelsKnowTheirPlacesWithoutAScreen) {
    Engine engine;
    SceneObject& ship = engine.scene().create("ship", {.position = {100, 0, 0}, .rotation = fromAngles({0, 90, 0})});
    ModelRenderer& gun = ship.add<ModelRenderer>();
    gun.model = "turret_rail";
    EXPECT_GT(gun.placeOf("muzzle_1").position.x, 101) << "it shoots ahead, which is along x";
    // Turned with its object the gun points along x; a further quarter turn points it along
    // negative z.
    gun.turn("yaw", aroundAxis(upward, 90));
    EXPECT_LT(gun.placeOf("muzzle_1").position.z, -1) << "now it shoots to the right";
    EXPECT_NEAR(gun.placeOf("muzzle_1").position.x, 100, 0.1f);
    EXPECT_THROW(gun.placeOf("muzzle_9"), std::runtime_error);

    // The main camera looks along z, so from -50 it has the gun before it and from 50 behind it.
    engine.cameras.main().transform.jumpTo({100, 0, -50}, {});
    EXPECT_TRUE(gun.isOnScreen());
    engine.cameras.main().transform.jumpTo({100, 0, 50}, {});
    EXPECT_FALSE(gun.isOnScreen());
}

TEST(Drawing, OnlyWhatIsActiveIsInTheList) {
    Engine engine;
    std::vector<SceneObject*> lines;
    for (int i = 0; i < 4; ++i) lines.push_back(&engine.scene().create("line"));
    for (SceneObject* line : lines) line->add<LineRenderer>();
    lines[0]->setActive(false);
    lines[1]->get<LineRenderer>()->setEnabled(false);
    lines[2]->destroy();
    engine.runFrames(1);
    EXPECT_EQ(engine.drawing.drawables(), std::vector<Drawable*>{lines[3]->get<LineRenderer>()});
}

TEST(Drawing, SkyLooksAndHiddenLayersEndWithWhoAskedForThem) {
    Engine engine;
    engine.templates.add("next", "{}");
    Drawing& drawing = engine.drawing;
    SceneObject &first = engine.scene().create("first"), &second = engine.scene().create("second");
    // Both ask for the same three things with different values; the younger sky wins, but the
    // higher blur.
    for (auto [asker, sky, strength] : {std::tuple(&first, "day", 0.9f), {&second, "night", 0.2f}}) {
        drawing.sky.hold(*asker, sky);
        drawing.looks["blur"].hold(*asker, strength);
        drawing.hiddenLayers[3].hold(*asker);
    }
    EXPECT_EQ(drawing.sky.newest(""), "night");
    EXPECT_EQ(drawing.looks["blur"].highest(0), 0.9f) << "the strongest counts";
    second.destroy();
    EXPECT_EQ(drawing.sky.newest(""), "day");
    engine.scenes.change("next");
    engine.runFrames(1);
    EXPECT_FALSE(drawing.sky.held() || drawing.looks["blur"].held() || drawing.hiddenLayers[3].held());
}

TEST(Drawing, ObjectsGoWithTheNodesOfAModelAndMoveThem) {
    Engine engine;
    engine.templates.add("dock", R"({
        "components": {"ModelRenderer": {"model": "launch_room"},
                       "TimelineDirector": {"playAtOnce": true, "cues": [
                           {"animate": "door", "position": [[0, 0, 0, 0], [1, 3, 0, 0]]}]}},
        "children": {"lamp": {"components": {"ModelNode": {"node": "door_L"}}},
                     "door": {"components": {"ModelNode": {"node": "door_L", "moves": true}}}}})");
    SceneObject& dock = engine.scene().instantiate("dock", {.position = {50, 0, 0}});
    const Model& room = dock.get<ModelRenderer>()->shape();
    const Vector3 rest = Vector3(50, 0, 0) + room.nodes[size_t(room.find("door_L"))].inModel.position;
    Transform& lamp = dock.at("lamp")->transform;
    EXPECT_EQ(lamp.position(), rest) << "from the first moment on";
    // The door takes 60 frames for its 3 units; 70 make sure it has arrived.
    engine.runFrames(70);
    EXPECT_NEAR(distance(lamp.position(), rest), 3, 1e-4f) << "the door has slid, and its lamp with it";
    EXPECT_EQ(lamp.position(), dock.get<ModelRenderer>()->placeOf("door_L").position);
    // Nothing moves the node any more, so it returns to its rest and takes the lamp along.
    dock.at("door")->destroy();
    engine.runFrames(2);
    EXPECT_EQ(lamp.position(), rest);
}

TEST(Drawing, DustRushesOnWithEveryPicture) {
    Engine engine;
    auto& dust = engine.scene().create("dust").add<DustField>();
    dust.count = 1;
    dust.haste = 50;
    std::vector<float> places;
    engine.draw = [&] {
        // A Frame gathers the sprites without OpenGL, so no window is needed.
        gfx::Frame frame;
        frame.begin({.eye = {.position = {dust.reach, dust.reach, -dust.reach - 60}}}, 0);  // before the first speck
        dust.draw(frame);
        for (auto& speck : frame.effects.sprites) places.push_back(speck.position.z);
    };
    for (int i = 0; i < 50; ++i) engine.advance(1 / 144.0);
    // Without this the loop could pass on an empty list. At 50 units a second the speck comes 50 /
    // 144 = 0.35 nearer in a picture.
    ASSERT_GT(places.size(), 20u);
    for (size_t i = 3; i < places.size(); ++i) EXPECT_NEAR(places[i - 1] - places[i], 50 / 144.f, 0.001f);
}
