#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/interface/painter.h"
#include "foundation/records/display_language.h"
#include "foundation/texts/interface_texts.h"
#include "tests/engine/recorder.h"

/// Every name in the templates is right, every text exists, and there is something to see.
TEST(ExampleScreens, OpenInBothLanguagesAndForTouch) {
    std::vector<std::string> log;
    auto usualSink = std::exchange(logSink, [&](LogLevel level, const std::string& line) {
        if (level != LogLevel::Info) log.push_back(line);
    });
    Engine game({resources::folder() / "Interface/examples"});
    game.interface = std::make_unique<ui::Interface>(game);
    for (bool touch : {false, true}) {
        game.interface->setTouch(touch);
        game.cameras.size = touch ? Vector2(2400, 1080) : Vector2(1280, 720);
        for (const std::string& name : game.templates.names()) {
            SceneObject& screen = game.scene().instantiate(name);
            for (DisplayLanguage language : {DisplayLanguage::English, DisplayLanguage::ChineseSimplified}) {
                currentLanguage = language;
                InterfaceTexts::provide(*game.interface);
                game.runFrames(60);
                EXPECT_GT(game.interface->paint().vertices.size(), 400u) << name;
            }
            screen.destroy();
            game.runFrames(1);
        }
    }
    currentLanguage = DisplayLanguage::English;
    logSink = usualSink;
    EXPECT_EQ(log, std::vector<std::string>{});
}
