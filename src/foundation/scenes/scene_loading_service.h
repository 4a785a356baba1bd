#pragma once

#include "foundation/scenes/loading_screen_view_holder.h"
#include "foundation/scenes/scene_parameters.h"
#include "foundation/scenes/services.h"

/// Where a new scene opens: instead of the present one, beside it, or over it: then that one sleeps until the new one
/// is closed.
NAMED_ENUM(LoadSceneMode, Single, Additive, Over);

/// The one way from scene to scene. It covers the change with a loading screen, carries what a screen leaves for the
/// next one, and knows whether the game is inside an Outlaws run, which decides where progress is saved.
class SceneLoadingService : public Component, public PersistentService<SceneLoadingService> {
public:
    /// Scenes are numbered as in Constants::Scene. A request during another one is dropped.
    void loadScene(int index, LoadSceneMode mode = LoadSceneMode::Single, bool enableLoadingScreen = true);
    /// Closes one that was opened beside the others.
    void unloadScene(int index);
    void reloadCurrentScene();
    bool isLoadingScene() const { return loading; }

    /// Runs once, with the next scene that is loaded, also one beside the others.
    void registerActionOnNextScene(std::function<void(Scene&)> action) { doOnSceneLoaded.push_back(std::move(action)); }
    Event<Scene&> onSceneLoadedCallback;
    /// A scene was unloaded: its name, when its last hooks have run. A scene that slept beneath it is awake again.
    Event<std::string> onSceneUnloadedCallback;

    SceneParameters params;

    void spawnLoadingScreen();
    void removeLoadingScreen();

    /// The number of the scene that the game is in; -1 for one that is not the game's.
    static int activeScene();
    static bool isOutlawsContext();
    static bool isOutlawsOneShotContext();
    /// Battles install this: whether the mission of a loaded scene belongs to an Outlaws run; nothing without a
    /// mission.
    static inline std::function<std::optional<bool>(Scene&)> missionIsOutlaws;

    void onCreate() override;

private:
    enum class What { Change, Add, AddOver, Remove };
    void start(What what, int index, bool enableLoadingScreen = true);
    Routine perform(What what, std::string name);
    void onLoaded(Scene& scene);
    void onUnloaded(std::string scene);
    void finish();
    LoadingScreenViewHolder& loadingScreen() const;

    std::vector<std::function<void(Scene&)>> doOnSceneLoaded;
    bool loading = false;
    /// The scene that is being unloaded by itself.
    std::string closing;
};
