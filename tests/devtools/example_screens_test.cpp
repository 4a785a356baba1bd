/*
 * Opens the example screens with the resources of the game, first one by one in two languages and
 * two sizes, then at random under random input. The fixture gathers what is logged and looks at it
 * in its destructor, so even a test without expectations in its body can fail. The language
 * belongs to the whole process, which is why the destructor goes back to English.
 */
#include "engine/files/resources.h"
#include "engine/input/input_event.h"
#include "engine/interface/interface.h"
#include "engine/interface/look/painter.h"
#include "engine/math/random.h"
#include "foundation/records/display_language.h"
#include "foundation/texts/interface_texts.h"
#include "tests/engine/recorder.h"

/// A game that shows the examples of screens. Also a warning fails the test.
struct ExampleScreens : testing::Test {
    ExampleScreens() {
        // usualSink already holds the former sink, as members are initialised before this body
        // runs.
        logSink = [this](LogLevel level, const std::string& line) {
            if (level != LogLevel::Info) log.push_back(line);
        };
        game.interface = std::make_unique<ui::Interface>(game);
        choose(DisplayLanguage::English);
    }
    ~ExampleScreens() override {
        choose(DisplayLanguage::English);
        // Stands after the last choose(), so that a complaint from there counts too.
        EXPECT_EQ(log, std::vector<std::string>{});
        logSink = usualSink;
    }
    void choose(DisplayLanguage language) {
        // Comes first, so that provide() runs under the new language.
        currentLanguage = language;
        InterfaceTexts::provide(*game.interface);
    }

    std::vector<std::string> log;
    std::function<void(LogLevel, const std::string&)> usualSink = logSink;
    // Has to stand above game, which takes it as a folder: members are initialised in the order of
    // their declaration.
    const std::string examples = resources::folder() / "Interface/examples";
    Engine game{{examples, resources::folder() / "Components", resources::folder() / "Prefabs"}};
};

/// Every name in the templates is right, every text exists, and there is something to see.
TEST_F(ExampleScreens, OpenInBothLanguagesAndForTouch) {
    for (bool touch : {false, true}) {
        game.interface->setTouch(touch);
        game.cameras.size = touch ? Vector2(2400, 1080) : Vector2(1280, 720);
        // Lists the examples folder alone, while game also knows components and prefabs.
        for (const std::string& name : Templates({examples}).names()) {
            SceneObject& screen = game.scene().instantiate(name);
            // The screen stays open between the languages, so the change has to reach texts that
            // are already on show.
            for (DisplayLanguage language : {DisplayLanguage::English, DisplayLanguage::ChineseSimplified}) {
                choose(language);
                game.runFrames(60);
                EXPECT_GT(game.interface->paint().vertices.size(), 400u) << name;
            }
            screen.destroy();
            game.runFrames(1);
        }
    }
}

/// Does at random what no player would think of.
TEST_F(ExampleScreens, SurviveWildHands) {
    // A fixed seed lets a failure be played again.
    Random::seed(7);
    const std::vector<std::string> names = Templates({examples}).names();
    const std::vector<std::string> keys{"tab",   "left",    "right", "up", "down",       "enter",     "escape",
                                        "space", "a",       "v",     "x",  "home",       "backspace", "delete",
                                        "shift", "control", "e",     "1",  "left button"};
    std::vector<Handle<SceneObject>> open(3);
    for (int i = 0; i < 3000; ++i) {
        // The fields are filled whatever the kind is, so a key event may also carry a finger and a
        // text with a line break.
        InputEvent event{.kind = InputEvent::Kind(Random::whole(0, InputEvent::Composing + 1)),
                         .key = Random::pick(keys),
                         .finger = Random::whole(0, 3),
                         .pixel = {Random::real(0, 1280), Random::real(0, 720)},
                         .way = {0, Random::real(-3, 3)},
                         .text = Random::chance(0.5f) ? "ab c" : "霜\n降"};
        game.input.add(event);
        if (Random::chance(0.03f)) {
            Handle<SceneObject>& screen = Random::pick(open);
            // The handle is empty while its slot is unused, and also once its screen has gone by
            // other ways.
            if (screen) screen->destroy();
            screen = game.scene().instantiate(Random::pick(names));
        }
        if (Random::chance(0.01f)) game.interface->reload();
        if (Random::chance(0.01f)) game.cameras.size = {Random::real(300, 3000), Random::real(300, 2000)};
        // About half of the steps run no frame, so the events of several steps meet in one.
        if (Random::chance(0.5f)) {
            game.runFrames(1);
            game.interface->paint();
        }
    }
}
