#include "devtools/bot/bot_game.h"

#include <stdexcept>

#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"

BotGame::BotGame() : engine(resources::templateFolders()) {
    engine.interface = std::make_unique<ui::Interface>(engine);
    OrvikApplication::BeforeSceneLoad(engine, {{"the first scene", [this] { engine.scenes.change("MenuScene"); }}});
    await("the start", OrvikApplication::isReady);
}

BotGame::~BotGame() = default;

void BotGame::await(const std::string& what, const std::function<bool()>& condition, double limit) {
    for (const double end = engine.clock.realSeconds + limit; !condition(); engine.runFrames(1))
        if (engine.clock.realSeconds > end)
            throw std::runtime_error("waited in vain for " + what + " in " + engine.scene().name);
}

bool BotGame::isIn(int scene) {
    return SceneLoadingService::activeScene() == scene && !SceneLoadingService::instance()->isLoadingScene();
}

void BotGame::awaitScene(int scene) {
    await(Constants::Scene::toString(scene), [=] { return isIn(scene); });
}

bool BotGame::tapIfThere(const std::string& button, int number) { return engine.interface->tap(button, number); }

void BotGame::tap(const std::string& button, int number) {
    constexpr int framesToShow = 20;
    await("the button " + button, [&] { return tapIfThere(button, number); });
    engine.runFrames(framesToShow);
}
