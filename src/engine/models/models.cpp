/*
 * Loads models on demand and keeps them in a map, so the references handed out stay valid as long
 * as the Models object.
 */
#include "engine/models/models.h"

#include <stdexcept>

#include "engine/files/resources.h"
#include "engine/models/gltf.h"

static const std::string folder = "Models/", ending = ".glb", far = "_far";

Models::Models() = default;
Models::~Models() = default;

const Model& Models::get(const std::string& name) {
    if (const Model* model = load(name)) return *model;
    throw std::runtime_error("there is no model '" + name + "'");
}

const Model* Models::load(const std::string& name) {
    // The slot is made before the file is read. When there is no file it stays null, and the next
    // call returns that without looking again. Loading the far model below adds to the map, which
    // does not disturb this slot.
    auto [slot, isNew] = loaded.try_emplace(name);
    if (!isNew) return slot->second.get();
    std::string path = folder + name + ending;
    auto content = resources::read(path);
    if (!content) return nullptr;
    slot->second = std::make_unique<Model>(readGltf(*content, path));
    slot->second->name = name;
    slot->second->number = count++;
    // The check ends the recursion: "orca" asks for "orca_far", which asks for nothing more.
    if (!name.ends_with(far)) slot->second->far = load(name + far);
    return slot->second.get();
}

std::vector<std::string> Models::names() {
    std::vector<std::string> names;
    for (const std::string& path : resources::list(folder, ending)) {
        std::string name = path.substr(folder.size(), path.size() - folder.size() - ending.size());
        if (!name.ends_with(far)) names.push_back(name);
    }
    return names;
}
