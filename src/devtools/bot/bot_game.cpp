#include "devtools/bot/bot_game.h"

#include <stdexcept>

#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/records/ability.h"
#include "foundation/records/episode.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/ship.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_data.h"
#include "foundation/saves/prefs_service.h"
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

std::string BotGame::progress(bool isOneShot) {
    PlayerProfile profile = PrefsService::playerProfile();
    profile.fuel = {.balance = 0, .timestamp = {}, .clockAhead = 0};
    std::string all = PrefsData::serialize(PrefsService::playableOutlawsSession()) + PrefsData::serialize(profile);
    for (const Episode& episode : PrefsService::playableEpisodes()) all += PrefsData::serialize(episode);
    for (bool ofRun : {false, isOneShot}) {
        for (const Ship& ship : PrefsService::loadPlayerShips(ofRun)) all += PrefsData::serialize(ship);
        for (const Turret& turret : PrefsService::loadTurretsOwned(ofRun)) all += PrefsData::serialize(turret);
        for (const Ability& module : PrefsService::loadAbilitiesOwned(ofRun)) all += PrefsData::serialize(module);
    }
    return all;
}
