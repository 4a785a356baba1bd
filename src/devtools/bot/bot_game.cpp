/*
 * Starts the game inside its own Engine and drives it from outside by running frames. The waiting
 * all goes through await: the constructor waits for the startup, awaitScene for a scene and tap
 * for a button. progress stands apart, as it is static and reads the player's records from
 * PrefsService.
 */
#include "devtools/bot/bot_game.h"

#include <stdexcept>

#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "foundation/records/ability.h"
#include "foundation/records/episode.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/ship.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_data.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"

BotGame::BotGame() : engine(resources::templateFolders()) {
    engine.interface = std::make_unique<ui::Interface>(engine);
    // The change to the menu is handed over as a step of the startup. The constructor returns only
    // when the application reports that it is ready, and throws if that takes too long.
    OrvikApplication::BeforeSceneLoad(engine, {{"the first scene", [this] { engine.scenes.change("MenuScene"); }}});
    await("the start", OrvikApplication::isReady);
}

BotGame::~BotGame() = default;

void BotGame::await(const std::string& what, const std::function<bool()>& condition, double limit) {
    // The condition is asked before the clock, so one that already holds costs no frame, and one
    // that comes true in the last frame still counts. Called at second 100 with a limit of 60, it
    // throws once the clock is past 160.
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
    // The condition does the tapping itself: it is repeated until one tap succeeds, and that ends
    // the wait.
    await("the button " + button, [&] { return tapIfThere(button, number); });
    engine.runFrames(framesToShow);
}

std::string BotGame::progress(bool isOneShot) {
    PlayerProfile profile = PrefsService::playerProfile();
    // Changes only this local copy, so that two texts do not differ merely because time has
    // passed.
    profile.fuel = {.balance = 0, .timestamp = {}, .clockAhead = 0};
    std::string all = PrefsData::serialize(PrefsService::playableOutlawsSession()) + PrefsData::serialize(profile);
    auto add = [&](const auto& records) {
        for (auto& record : records) all += PrefsData::serialize(record);
    };
    add(PrefsService::playableEpisodes());
    add(PrefsService::playableFleetRanks());
    add(PrefsService::playableTurrets());
    add(PrefsService::playableAbilities());
    // Without a one-shot run the lasting records are added twice, so only texts made with the same
    // flag can be compared.
    for (bool ofRun : {false, isOneShot}) {
        add(PrefsService::loadPlayerShips(ofRun));
        add(PrefsService::loadPlayerProjectiles(ofRun));
        add(PrefsService::loadTurretsOwned(ofRun));
        add(PrefsService::loadAbilitiesOwned(ofRun));
    }
    return all;
}
