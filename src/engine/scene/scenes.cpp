#include "engine/scene/scenes.h"

#include "engine/engine.h"

Scenes::Scenes(Engine& e) : engine(e) {
    open.push_back(make("lasting", {}));
    open.push_back(make("", {}));
}

Scenes::~Scenes() = default;

std::unique_ptr<Scene> Scenes::make(std::string name, std::any parameters) {
    return std::make_unique<Scene>(engine, std::move(name), std::move(parameters));
}

void Scenes::fill(Scene& scene) {
    guarded([&] { return "scene " + scene.name; }, [&] { scene.instantiate(scene.name); });
    loaded.raise(scene);
}

void Scenes::unload(Scene& scene) {
    unloading.raise(scene);
    scene.unload();
}

void Scenes::change(const std::string& name, std::any parameters) { asked = Request{name, std::move(parameters)}; }

Scene& Scenes::add(const std::string& name, std::any parameters) {
    engine.templates.get(name);
    Scene& scene = *open.emplace_back(make(name, std::move(parameters)));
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

void Scenes::changeIfAsked() {
    for (auto& gone : std::exchange(toRemove, {})) {
        auto scene = std::ranges::find(open, gone.get(), &std::unique_ptr<Scene>::get);
        if (!gone || scene - open.begin() < 2) continue;  // the current one is changed, not removed
        unload(**scene);
        open.erase(scene);
    }
    if (!asked) return;
    Request request = *std::exchange(asked, {});
    if (!canOpen(request.name)) return failed.raise(request.name);
    for (; open.size() > 1; open.pop_back()) unload(*open.back());
    engine.clock.scale.clear();
    engine.effects.clear();
    engine.sound.endScene();
    Scene& scene = *open.emplace_back(make(request.name, std::move(request.parameters)));
    fill(scene);
    for (auto& action : std::exchange(forNext, {}))
        guarded([&] { return "action for scene " + request.name; }, [&] { action(scene); });
}

void Scenes::each(void (Scene::*part)()) {
    for (size_t i = 0; i < open.size(); ++i) ((*open[i]).*part)();
}
