/*
 * Throws random input at the gallery of widgets, with reloads, changes of size and changes between
 * touch and mouse in between, and then checks that a newly opened gallery still works. The first
 * part has no expectations of its own; it is there to be survived and to leave the interface in a
 * wild state for the second.
 */
#include "engine/files/resources.h"
#include "engine/input/input_event.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"
#include "foundation/interface_texts.h"
#include "tests/engine/recorder.h"

struct WidgetGalleryTest : EngineTest {
    WidgetGalleryTest() : EngineTest(resources::templateFolders()) {}
};

/// Does at random what no player would think of, with every widget that there is. Then somebody else sits down.
TEST_F(WidgetGalleryTest, SurvivesWildHands) {
    game.interface = std::make_unique<ui::Interface>(game);
    InterfaceTexts::provide(*game.interface);
    // The same seed gives the same hands in each run, so a failure can be repeated.
    Random::seed(7);
    const std::vector<std::string> keys{"tab",   "left",    "right", "up", "down",       "enter",     "escape",
                                        "space", "a",       "v",     "x",  "home",       "backspace", "delete",
                                        "shift", "control", "e",     "1",  "left button"};
    // Up to three galleries are open together, so widgets of the same names compete for the input.
    std::vector<Handle<SceneObject>> open(3);
    for (int i = 0; i < 3000; ++i) {
        game.input.add({.kind = InputEvent::Kind(Random::whole(0, InputEvent::Composing + 1)),
                        .key = Random::pick(keys),
                        .finger = Random::whole(0, 3),
                        .pixel = {Random::real(0, 1280), Random::real(0, 720)},
                        .way = {0, Random::real(-3, 3)},
                        .text = Random::chance(0.5f) ? "ab c" : "霜\n降"});
        if (Random::chance(0.03f)) {
            Handle<SceneObject>& screen = Random::pick(open);
            if (screen) screen->destroy();
            screen = game.scene().instantiate("gallery");
        }
        if (Random::chance(0.01f)) game.interface->reload();
        if (Random::chance(0.01f)) game.interface->setTouch(Random::chance(0.5f));
        if (Random::chance(0.01f)) game.cameras.size = {Random::real(300, 3000), Random::real(300, 2000)};
        // Steps without a frame let events gather, so one frame may get several.
        if (Random::chance(0.5f)) {
            game.runFrames(1);
            game.interface->paint();
        }
    }
    // The old galleries go first, so that the taps below are meant for the new one. Size and touch
    // stay as the loop left them.
    for (Handle<SceneObject> screen : open)
        if (screen) screen->destroy();
    game.scene().instantiate("gallery");
    // The order counts: "answer" is tapped 60 frames after "ask".
    for (const char* widget : {"ask", "answer"}) {
        game.runFrames(60);
        EXPECT_TRUE(game.interface->tap(widget)) << "the next player finds it working: " << widget;
    }
}
