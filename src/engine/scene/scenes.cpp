/*
 * Opens, fills and closes scenes, whose places in the list carry meaning: 0 is the lasting one, 1
 * the one last changed to, and the rest lie beside it. Adding works at once, while a change or
 * removal just leaves a request that `changeIfAsked` serves between frames, removals first.
 */
#include "engine/scene/scenes.h"

#include "engine/engine.h"

Scenes::Scenes(Engine& e) : engine(e) {
    open("lasting");
    open("");
}

Scenes::~Scenes() = default;

Scene& Scenes::open(const std::string& name) { return *scenes.emplace_back(std::make_unique<Scene>(engine, name)); }

void Scenes::fill(Scene& scene) {
    guarded([&] { return "scene " + scene.name; }, [&] { scene.instantiate(scene.name); });
    loaded.raise(scene);
}

Scene& Scenes::add(const std::string& name) {
    engine.templates.get(name);
    Scene& scene = open(name);
    fill(scene);
    return scene;
}

Scene& Scenes::addOver(const std::string& name) {
    engine.templates.get(name);
    Scene &below = current(), &scene = open(name);
    below.sleep.hold(scene);
    // In front before it is filled, so that creation hooks already find it as the current one.
    bringToFront(scene);
    fill(scene);
    return scene;
}

bool Scenes::canOpen(const std::string& name) {
    bool can = false;
    guarded([&] { return "change to scene " + name; },
            [&] {
                engine.templates.get(name);
                can = true;
            });
    return can;
}

/// What still sounds or burns of a scene that sleeps would wake when it is gone, so it ends before.
void Scenes::unload(Scene& scene) {
    scene.unload();
    engine.effects.clear(scene.home());
    engine.sound.endScene(scene.home());
}

void Scenes::closeIfAsked() {
    // The list is emptied first, so a removal that hooks ask for meanwhile waits for the next
    // pass.
    for (auto& gone : std::exchange(toRemove, {})) {
        auto scene = std::ranges::find(scenes, gone.get(), &std::unique_ptr<Scene>::get);
        if (!gone || scene - scenes.begin() < 2) continue;  // the current one is changed, not removed
        const std::string name = gone->name;
        unload(*gone);
        scenes.erase(scene);
        settleSleep();
        unloaded.raise(name);
    }
    settleSleep();
}

void Scenes::changeIfAsked() {
    closeIfAsked();
    if (!asked) return;
    const std::string name = *std::exchange(asked, {});
    if (!canOpen(name)) return failed.raise(name);
    // Goes from the back and stops at the lasting scene, so that the new one lands at place 1.
    for (; scenes.size() > 1; scenes.pop_back()) {
        unload(*scenes.back());
        unloaded.raise(scenes.back()->name);
    }
    engine.clock.scale.clear();
    engine.effects.clear();
    engine.sound.endScene();
    fill(open(name));
}

void Scenes::each(void (Scene::*part)()) {
    // Counts by index, because a part of the frame may open a scene and so move the vector's
    // storage.
    for (size_t i = 0; i < scenes.size(); ++i) {
        Scene& scene = *scenes[i];
        if (scene.asleep()) continue;
        scene.followClock();
        Home::Stay here(scene.home());
        (scene.*part)();
    }
}

void Scenes::settleSleep() {
    for (auto& scene : scenes) scene->settleSleep();
}
