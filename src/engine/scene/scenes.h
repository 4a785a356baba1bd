#pragma once

#include <functional>
#include <optional>

#include "engine/scene/scene.h"

/// Which scenes are open, and the way from one to the next. A scene is a template whose objects fill it.
class Scenes {
public:
    explicit Scenes(Engine& engine);
    ~Scenes();

    /// The one that the game is in: the one last changed to, unless one beside it was brought to the front.
    Scene& current() { return inFront ? *inFront : *scenes[1]; }
    void bringToFront(Scene& scene) { inFront = scene; }
    /// All that are open: the lasting one, the one last changed to, those beside it.
    const std::vector<std::unique_ptr<Scene>>& all() const { return scenes; }
    /// Always there, and empty at first: for the few objects that outlive a change of scene.
    Scene& lasting() { return *scenes[0]; }

    /// Happens between this frame and the next; the last call of a frame counts. Order: disable and destroy hooks of
    /// the old scene and of those beside it, creation hooks of the new one, `loaded`, its first frame. All holds on the
    /// clock are gone then. When it has no sound template, the old scene stays and `failed` tells so.
    void change(const std::string& name) { asked = name; }
    Event<Scene&> loaded;
    /// After the last hooks of a scene, with its name.
    Event<std::string> unloaded;
    Event<std::string> failed;

    /// Opens another one beside the current, at once. Nothing else changes. Throws when it has no sound template.
    Scene& add(const std::string& name);
    /// Opens another one over the current: that sleeps until this one is closed, and is the current one again then.
    Scene& addOver(const std::string& name);
    /// Closes it between this frame and the next.
    void remove(Scene& scene) { toRemove.push_back(scene); }

    // For the frame loop.
    void changeIfAsked();
    /// Calls a part of the frame for those that are awake.
    void each(void (Scene::*part)());
    /// Who falls asleep does so when a frame is complete, and who wakes does so before the next.
    void settleSleep();

private:
    Scene& open(const std::string& name);
    void fill(Scene& scene);
    void unload(Scene& scene);
    void closeIfAsked();
    bool canOpen(const std::string& name);

    Engine& engine;
    std::vector<std::unique_ptr<Scene>> scenes;
    Handle<Scene> inFront;
    std::optional<std::string> asked;
    std::vector<Handle<Scene>> toRemove;
};
