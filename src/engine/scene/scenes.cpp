#include "engine/scene/scenes.h"

#include "engine/engine.h"

Scenes::Scenes(Engine& e) : engine(e) {
    open.push_back(make({}));
    open.push_back(make({}));
}

Scenes::~Scenes() {
    for (auto scene = open.rbegin(); scene != open.rend(); ++scene) (*scene)->unload();  // while all of them are still there
}

std::unique_ptr<Scene> Scenes::make(std::any parameters) { return std::make_unique<Scene>(engine, std::move(parameters)); }

void Scenes::fill(Scene& scene, const std::string& name) {
    guarded([&] { return "scene " + name; }, [&] { scene.instantiate(name); });
    loaded.raise(scene);
}

void Scenes::change(const std::string& name, std::any parameters) { asked = Request{name, std::move(parameters)}; }

Scene& Scenes::add(const std::string& name, std::any parameters) {
    Scene& scene = *open.emplace_back(make(std::move(parameters)));
    fill(scene, name);
    return scene;
}

void Scenes::changeIfAsked() {
    for (auto& gone : std::exchange(toRemove, {})) {
        auto scene = std::ranges::find(open, gone.get(), &std::unique_ptr<Scene>::get);
        if (!gone || scene - open.begin() < 2) continue;  // the current one is changed, not removed
        (*scene)->unload();
        open.erase(scene);
    }
    if (!asked) return;
    Request request = *std::exchange(asked, {});
    for (; open.size() > 1; open.pop_back()) open.back()->unload();
    engine.clock.scale.clear();
    Scene& scene = *open.emplace_back(make(std::move(request.parameters)));
    fill(scene, request.name);
    for (auto& action : std::exchange(forNext, {})) guarded([&] { return "action for scene " + request.name; }, [&] { action(scene); });
}

void Scenes::each(void (Scene::*part)()) {
    for (size_t i = 0; i < open.size(); ++i) ((*open[i]).*part)();
}
