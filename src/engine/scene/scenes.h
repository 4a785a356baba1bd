#pragma once

#include <functional>
#include <optional>

#include "engine/scene/scene.h"

/// Which scenes are open, and the way from one to the next. A scene is a template whose objects fill it; its
/// `…SceneController` reads the parameters:
///
///     scene().scenes.change("battle", BattleParameters{.pirates = 3});
///     int pirates = scene().parameters<BattleParameters>().pirates;
class Scenes {
public:
    explicit Scenes(Engine& engine);
    ~Scenes();

    /// The one that the game is in: the one last changed to, unless one beside it was brought to the front.
    Scene& current() { return inFront ? *inFront : *open[1]; }
    void bringToFront(Scene& scene) { inFront = scene; }
    /// All that are open: the lasting one, the one last changed to, those beside it.
    const std::vector<std::unique_ptr<Scene>>& all() const { return open; }
    /// Always there, and empty at first: for the few objects that outlive a change of scene.
    Scene& lasting() { return *open[0]; }

    /// Happens between this frame and the next; the last call of a frame counts. Order: disable and destroy hooks of
    /// the old scene and of those beside it, creation hooks of the new one, `loaded`, the actions that were left for
    /// it, its first frame. All holds on the clock are gone then. When it has no sound template, the old scene stays
    /// and `failed` tells so.
    void change(const std::string& name, std::any parameters = {});
    /// Left for the next scene, in this order.
    void whenChanged(std::function<void(Scene&)> action) { forNext.push_back(std::move(action)); }
    Event<Scene&> loaded;
    /// The last moment of a scene, before its hooks run.
    Event<Scene&> unloading;
    Event<std::string> failed;

    /// Opens another one beside the current, at once. Nothing else changes. Throws when it has no sound template.
    Scene& add(const std::string& name, std::any parameters = {});
    /// Closes it between this frame and the next.
    void remove(Scene& scene) { toRemove.push_back(scene); }

    // For the frame loop.
    void changeIfAsked();
    void each(void (Scene::*part)());

private:
    struct Request {
        std::string name;
        std::any parameters;
    };
    std::unique_ptr<Scene> make(std::string name, std::any parameters);
    void fill(Scene& scene);
    void unload(Scene& scene);
    bool canOpen(const std::string& name);

    Engine& engine;
    std::vector<std::unique_ptr<Scene>> open;
    Handle<Scene> inFront;
    std::optional<Request> asked;
    std::vector<Handle<Scene>> toRemove;
    std::vector<std::function<void(Scene&)>> forNext;
};
