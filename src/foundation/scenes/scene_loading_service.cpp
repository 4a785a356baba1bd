/*
 * Carries out one scene request at a time. A request sets `loading`, shows or hides the loading
 * screen and starts a routine that waits for a picture before it asks the engine for the change.
 * The engine answers through its loaded, unloaded and failed events, whose handlers clear
 * `loading`, pass the news on and take the screen away. The static queries at the end tell from
 * the open scenes and the parameters whether this is an Outlaws run.
 */
#include "foundation/scenes/scene_loading_service.h"

#include <algorithm>

#include "engine/data/per_value.h"
#include "engine/time/next_picture.h"
#include "foundation/constants.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<SceneLoadingService> registered;

void SceneLoadingService::onCreate() {
    Scenes& scenes = engine().scenes;
    scenes.loaded.subscribe(*this, &SceneLoadingService::onLoaded);
    scenes.unloaded.subscribe(*this, &SceneLoadingService::onUnloaded);
    scenes.failed.subscribe(*this, [this](std::string) { finish(); });
    // Passes the function itself and not its present answer, which changes with the scenes and the
    // parameters.
    PrefsService::setOutlawsContext(isOutlawsContext);
}

void SceneLoadingService::loadScene(int index, LoadSceneMode mode, bool enableLoadingScreen) {
    static constexpr PerValue<LoadSceneMode, What> changes{What::Change, What::Add, What::AddOver};
    start(changes[mode], index, enableLoadingScreen);
}

void SceneLoadingService::unloadScene(int index) { start(What::Remove, index); }
void SceneLoadingService::reloadCurrentScene() { start(What::Change, activeScene()); }

void SceneLoadingService::start(What what, int index, bool enableLoadingScreen) {
    if (loading) return;
    // Set before the routine first waits, so a second request in the same frame is already turned
    // away.
    loading = true;
    enableLoadingScreen ? spawnLoadingScreen() : removeLoadingScreen();
    perform(what, Constants::Scene::toString(index));
}

/// The loading screen is drawn once before the scene is made, because that takes one long frame.
Routine SceneLoadingService::perform(What what, std::string name) {
    Scenes& scenes = engine().scenes;
    co_await nextFrame();  // in which it is laid out
    co_await nextPicture();
    if (what == What::Change) {
        scenes.change(name);
    } else if (what == What::Remove) {
        auto open = std::ranges::find(scenes.all(), name, [](auto& scene) { return scene->name; });
        // Nothing would be unloaded, so no event would clear `loading`, and every later request
        // would be dropped.
        if (open == scenes.all().end()) co_return finish();
        // Has to be set before the removal: onUnloaded compares names with it to know that the
        // request is done.
        closing = name;
        scenes.remove(**open);
    } else {
        // Stays false when the scene could not be added; then the request ends here.
        bool isAdded = false;
        guarded([&] { return "scene " + name; },
                [&] {
                    what == What::Add ? scenes.add(name) : scenes.addOver(name);
                    isAdded = true;
                });
        if (!isAdded) finish();
    }
}

void SceneLoadingService::finish() {
    loading = false;
    removeLoadingScreen();
}

void SceneLoadingService::onLoaded(Scene& scene) {
    // Cleared before the handlers run, because start would drop a request that one of them makes.
    loading = false;
    onSceneLoadedCallback.raise(scene);
    // The list is emptied first, so an action that registers another one leaves it for the next
    // scene and does not disturb this loop.
    for (auto& action : std::exchange(doOnSceneLoaded, {}))
        guarded([&] { return "action for scene " + scene.name; }, [&] { action(scene); });
    if (!loading) removeLoadingScreen();  // a handler may have asked for the next one
    logInfo("OnSceneLoaded: " + scene.name);
    engine().sound.volume = PrefsService::gameSettings().audio.mute ? 0 : 1;
}

/// A scene that makes way for the next one leaves the loading screen where it is.
void SceneLoadingService::onUnloaded(std::string scene) {
    if (scene == closing) {
        closing.clear();
        loading = false;
    }
    onSceneUnloadedCallback.raise(scene);
    if (!loading) removeLoadingScreen();
    logInfo("onSceneUnloaded: " + scene);
}

// Searches all children, because the screen's object is inactive whenever it is not shown.
LoadingScreenViewHolder& SceneLoadingService::loadingScreen() const {
    return *object().getInChildren<LoadingScreenViewHolder>(Which::All);
}

void SceneLoadingService::spawnLoadingScreen() { loadingScreen().object().setActive(true); }
void SceneLoadingService::removeLoadingScreen() { loadingScreen().object().setActive(false); }

int SceneLoadingService::activeScene() {
    const std::string& name = Engine::current().scene().name;
    // Counts up until the name is "Unknown", so the scene numbers must begin at 0 and have no
    // gaps.
    for (int index = 0; Constants::Scene::toString(index) != "Unknown"; ++index)
        if (Constants::Scene::toString(index) == name) return index;
    return -1;
}

// The order of the checks decides: instant action rules out a run, then the menu, the map or an
// Outlaws mission in an open scene proves one. Only the hangar needs the parameters. There
// isNewRun wins if it is set, even to false; without it, a previousScene of OutlawsMapScene gives
// true.
bool SceneLoadingService::isOutlawsContext() {
    SceneLoadingService* service = instance();
    if (service && service->params.get(SceneParameters::isInstantAction, false)) return false;
    int scene = activeScene();
    if (scene == Constants::Scene::OutlawsMenuScene || scene == Constants::Scene::OutlawsMapScene) return true;
    if (missionIsOutlaws)
        for (auto& open : Engine::current().scenes.all())
            if (missionIsOutlaws(*open).value_or(false)) return true;
    if (!service || scene != Constants::Scene::HangarScene) return false;
    if (service->params.has(SceneParameters::isNewRun)) return service->params.get<bool>(SceneParameters::isNewRun);
    int previous = service->params.get(SceneParameters::previousScene, -1);
    return previous == Constants::Scene::OutlawsMenuScene || previous == Constants::Scene::OutlawsMapScene;
}

bool SceneLoadingService::isOutlawsOneShotContext() { return PrefsService::isOneShotContext(); }
