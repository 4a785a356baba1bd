#include "foundation/scenes/scene_loading_service.h"

#include <algorithm>
#include <array>

#include "engine/time/next_picture.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<SceneLoadingService> registered;

void SceneLoadingService::onCreate() {
    Scenes& scenes = engine().scenes;
    scenes.loaded.subscribe(*this, &SceneLoadingService::onLoaded);
    scenes.unloaded.subscribe(*this, &SceneLoadingService::onUnloaded);
    scenes.failed.subscribe(*this, [this](std::string) { finish(); });
    PrefsService::setOutlawsContext(isOutlawsContext);
}

void SceneLoadingService::loadScene(int index, LoadSceneMode mode, std::function<void(float)> progress,
                                    bool enableLoadingScreen) {
    static constexpr std::array what{What::Change, What::Add, What::AddOver};
    start(what[size_t(mode)], index, std::move(progress), enableLoadingScreen);
}

void SceneLoadingService::unloadScene(int index, std::function<void(float)> progress, bool enableLoadingScreen) {
    start(What::Remove, index, std::move(progress), enableLoadingScreen);
}

void SceneLoadingService::reloadCurrentScene(std::function<void(float)> progress, bool enableLoadingScreen) {
    start(What::Change, activeScene(), std::move(progress), enableLoadingScreen);
}

void SceneLoadingService::start(What what, int index, std::function<void(float)> progress, bool enableLoadingScreen) {
    if (loading) return;
    loading = true;
    removeLoadingScreen();
    if (enableLoadingScreen) spawnLoadingScreen();
    perform(what, Constants::Scene::toString(index), std::move(progress));
}

/// The loading screen is drawn once before the scene is made, because that takes one long frame.
Routine SceneLoadingService::perform(What what, std::string name, std::function<void(float)> progress) {
    Scenes& scenes = engine().scenes;
    if (progress) progress(0);
    setLoadingScreenTitle(DefaultsService::getDefaultString("title_initializing"));
    co_await nextFrame();  // in which it is laid out
    co_await nextPicture();
    if (what == What::Change) {
        scenes.change(name);
        if (co_await firstOf(scenes.loaded, scenes.failed) != 0) co_return;
    } else if (what == What::Remove) {
        auto open = std::ranges::find(scenes.all(), name, [](auto& scene) { return scene->name; });
        if (open == scenes.all().end()) co_return finish();
        closing = name;
        scenes.remove(**open);
        co_await scenes.unloaded;
    } else {
        bool isAdded = false;
        guarded([&] { return "scene " + name; },
                [&] {
                    what == What::Add ? scenes.add(name) : scenes.addOver(name);
                    isAdded = true;
                });
        if (!isAdded) co_return finish();
    }
    if (progress) progress(1);
}

void SceneLoadingService::finish() {
    loading = false;
    removeLoadingScreen();
}

void SceneLoadingService::onLoaded(Scene& scene) {
    loading = false;
    onSceneLoadedCallback.raise(scene);
    for (auto& action : std::exchange(doOnSceneLoaded, {}))
        guarded([&] { return "action for scene " + scene.name; }, [&] { action(scene); });
    if (!loading) removeLoadingScreen();  // a handler may have asked for the next one
    logInfo("OnSceneLoaded: " + scene.name);
    engine().sound.volume = PrefsService::gameSettings().audio.mute ? 0 : 1;
}

/// One that makes way for the next leaves the loading screen where it is.
void SceneLoadingService::onUnloaded(std::string scene) {
    if (scene == closing) {
        closing.clear();
        loading = false;
    }
    onSceneUnloadedCallback.raise(scene);
    if (!loading) removeLoadingScreen();
    logInfo("onSceneUnloaded: " + scene);
}

LoadingScreenViewHolder& SceneLoadingService::loadingScreen() const {
    return *object().getInChildren<LoadingScreenViewHolder>(Which::All);
}

void SceneLoadingService::spawnLoadingScreen() {
    loadingScreen().reset();
    loadingScreen().object().setActive(true);
}
void SceneLoadingService::removeLoadingScreen() { loadingScreen().object().setActive(false); }
void SceneLoadingService::setLoadingScreenTitle(const std::string& text) { loadingScreen().model.title = text; }
void SceneLoadingService::setLoadingScreenProgressText(const std::string& text) {
    loadingScreen().model.progress = text;
}
void SceneLoadingService::setLoadingScreenImage(const std::string& path) { loadingScreen().model.image = path; }

int SceneLoadingService::activeScene() {
    const std::string& name = Engine::current().scene().name;
    for (int index = 0; Constants::Scene::toString(index) != "Unknown"; ++index)
        if (Constants::Scene::toString(index) == name) return index;
    return -1;
}

bool SceneLoadingService::isOutlawsContext() {
    SceneLoadingService* service = instance();
    if (service && service->params.get("is_instantAction", false)) return false;
    int scene = activeScene();
    if (scene == Constants::Scene::OutlawsMenuScene || scene == Constants::Scene::OutlawsMapScene) return true;
    if (missionIsOutlaws)
        for (auto& open : Engine::current().scenes.all())
            if (missionIsOutlaws(*open).value_or(false)) return true;
    if (!service || scene != Constants::Scene::HangarScene) return false;
    if (service->params.has("outlaws_newGame")) return service->params.get<bool>("outlaws_newGame");
    int previous = service->params.get("hangar_previousSceneIndex", -1);
    return previous == Constants::Scene::OutlawsMenuScene || previous == Constants::Scene::OutlawsMapScene;
}

bool SceneLoadingService::isOutlawsOneShotContext() { return PrefsService::isOneShotContext(); }
