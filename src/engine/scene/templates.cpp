/*
 * Turns named JSON templates into finished object trees and keeps them for later requests. A
 * request merges the template with what it extends into one JSON, builds objects and components
 * from that, and then fills in the component fields in a second walk. Both walks follow the same
 * JSON in the same order, which ties components to their values. A bad value is thrown with its
 * path, by which the file that set it is looked up.
 */
#include "engine/scene/templates.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <span>

#include "engine/data/json_values.h"
#include "engine/physics/layers.h"
#include "engine/scene/object_paths.h"
#include "engine/scene/scene_object.h"

// Three stages by name: files found, JSON parsed, objects built. The later ones are filled on
// demand, and as map entries do not move, a reference to one source holds while `extends` loads
// others.
struct Templates::Content {
    struct Source {
        std::string file;
        Json json;
    };
    std::map<std::string, std::filesystem::path> files;
    std::map<std::string, Source> sources;
    std::map<std::string, std::unique_ptr<SceneObject>> objects;

    const Source& source(const std::string& name);
    void lay(Json& base, const Json& top, int depth = 0);
    std::string whoSays(const Source& source, const Json& json, std::span<const std::string> path);
};

Templates::Templates(const std::vector<std::string>& folders) : content(new Content) {
    for (auto& folder : folders)
        for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            if (entry.path().extension() != ".json") continue;
            // The key is the bare file name, so "ships/hull.json" and "parts/hull.json" clash as
            // "hull", even from different folders.
            auto [first, isNew] = content->files.emplace(entry.path().stem(), entry.path());
            if (!isNew)
                throw DataError(entry.path(), "there is another template of this name, " + first->second.string());
        }
}
Templates::~Templates() = default;

// Goes ahead of a file of the same name, as `source` looks here first. It has to come before the
// first `get` of that name, which keeps the object that it has built.
void Templates::add(const std::string& name, const std::string& json) {
    content->sources[name] = {name, parseJson(json)};
}

std::vector<std::string> Templates::names() const {
    std::set<std::string> names;
    for (auto& [name, file] : content->files) names.insert(name);
    for (auto& [name, source] : content->sources) names.insert(name);
    return {names.begin(), names.end()};
}

const Templates::Content::Source& Templates::Content::source(const std::string& name) {
    auto found = sources.find(name);
    if (found != sources.end()) return found->second;
    auto path = files.find(name);
    if (path == files.end()) throw std::runtime_error("no template '" + name + "'");
    std::string file = path->second.filename();
    try {
        std::ifstream in(path->second);
        // The right side is worked out first, so JSON that cannot be parsed leaves no entry
        // behind.
        return sources[name] = {file, parseJson({std::istreambuf_iterator(in), {}})};
    } catch (const Json::exception& e) {
        throw DataError(file, e.what());
    }
}

/// Lays `top` over `base`; an "extends" in it goes in between.
void Templates::Content::lay(Json& base, const Json& top, int depth) {
    // Steps into children count as well, so this also bounds how deep a tree may nest.
    if (depth > 50) throw std::runtime_error("extends itself");
    if (base.is_null()) base = Json::object();  // a child may say nothing
    if (top.contains("extends")) lay(base, source(top["extends"]).json, depth + 1);
    for (auto& [key, value] : top.items()) {
        if (key == "extends") continue;
        if (key != "children") {
            // Merges key by key: when the base gives a component a range and the top gives it a
            // rate, it has both. A null inside takes the inherited key away.
            base[key].merge_patch(value);
            continue;
        }
        for (auto& [name, child] : value.items()) {
            if (child.is_null()) base[key].erase(name);
            else lay(base[key][name], child, depth + 1);
        }
    }
}

/// The file that has the last word on a value: where somebody has to look when it is wrong. Empty when none says it.
std::string Templates::Content::whoSays(const Source& from, const Json& json, std::span<const std::string> path) {
    if (path.empty()) return from.file;
    if (!json.is_object()) return "";
    std::string who;
    if (json.contains(path[0])) who = whoSays(from, json[path[0]], path.subspan(1));
    // Own words count before extended ones, as in `lay`. Without an answer here, the full path is
    // searched again in the template below. The chain has an end, because `get` asks after `lay`
    // has gone through it.
    if (!who.empty() || !json.contains("extends")) return who;
    const Source& below = source(json["extends"]);
    return whoSays(below, below.json, path);
}

/// What a template says about the object itself.
struct Header {
    std::string tag, layer;
    bool active = true;
    Vector3 position, scale{1, 1, 1};
    Quaternion rotation;

    void fields(Fields& f) {
        f("tag", tag);
        f("layer", layer);
        f("active", active);
        f("position", position);
        f("rotation", rotation);
        f("scale", scale);
    }
};

using Path = std::vector<std::string>;

/// A wrong value, with the way to it through the template, so that the file which says it can be found.
struct ValueError {
    // Keys from the top of the template down, such as children, gun, layer.
    Path path;
    std::string message;
};

static Path operator+(Path path, const Path& steps) {
    path.insert(path.end(), steps.begin(), steps.end());
    return path;
}

static const Json& part(const Json& json, const char* name) {
    // Static, because a reference to it is returned. A missing section then reads as an empty one.
    static const Json none = Json::object();
    return json.contains(name) ? json[name] : none;
}

/// Reads fields; what is wrong with one is told with the name of the object.
static void read(const Fields& fields, void* object, const Json& json, const HandlePaths* paths,
                 const std::string& name, const Path& path) {
    try {
        readFields(fields, object, json, paths);
    } catch (const DataError& e) {
        // The place is cut to the field name, "points[2].x" to "points", since `whoSays` steps
        // through objects by key and not into arrays.
        throw ValueError{path + Path{e.place.substr(0, e.place.find_first_of(".["))}, name + ": " + e.what()};
    }
}

/// The class of a component: the word before a number, unless its values name another one.
static std::string classOf(const std::string& name, const Json& values) {
    return values.contains("class") ? values["class"].get<std::string>() : name.substr(0, name.find(' '));
}

/// What hangs on something that is only seen is only seen, too: below a layer that touches nothing, children without a
/// layer of their own are on that layer.
static int inherited(int layer) { return layersTouching(layer).bits ? 0 : layer; }

static std::unique_ptr<SceneObject> build(const std::string& name, const Json& json, const Path& path, int layer = 0) {
    auto object = std::make_unique<SceneObject>(name);
    object->layer = layer;
    auto checked = [&](const Path& steps, auto action) {
        try {
            action();
        } catch (const std::exception& e) {
            throw ValueError{path + steps, name + ": " + e.what()};
        }
    };
    // The two sections are no fields of `Header`; they are read on their own further down.
    Json own = json;
    own.erase("components");
    own.erase("children");
    Header header;
    read(fieldsOf<Header>(), &header, own, nullptr, name, path);
    // Left empty, it keeps the inherited layer. This is settled before the children are built, as
    // they inherit from it.
    if (!header.layer.empty()) checked({"layer"}, [&] { object->layer = layerNumber(header.layer); });
    for (auto& entry : part(json, "components").items())
        checked({"components", entry.key()},
                [&] { object->add(ComponentType::named(classOf(entry.key(), entry.value()))); });
    object->tag = header.tag;
    object->transform.setLocalPosition(header.position);
    object->transform.setLocalRotation(header.rotation);
    object->transform.setLocalScale(header.scale);
    object->setActive(header.active);
    for (auto& [childName, child] : part(json, "children").items())
        object->addChild(build(childName, child, path + Path{"children", childName}, inherited(object->layer)));
    return object;
}

/// Fields come last, because handles may point anywhere in the tree.
static void readComponents(SceneObject& object, const Json& json, const Path& path) {
    size_t i = 0;
    ObjectPaths paths(object);
    for (auto& [name, said] : part(json, "components").items()) {
        // Entry i belongs to component i, because `build` added them in the order of this same
        // section.
        Component& component = *object.components()[i++];
        Json values = said;
        values.erase("class");
        read(component.type().fields(), &component, values, &paths, object.name + "/" + name,
             path + Path{"components", name});
    }
    for (auto& child : object.children())
        readComponents(*child, json["children"][child->name], path + Path{"children", child->name});
}

// Null is for unknown names; a known template with a mistake in it still throws.
const SceneObject* Templates::find(const std::string& name) {
    return content->files.contains(name) || content->sources.contains(name) ? &get(name) : nullptr;
}

const SceneObject& Templates::get(const std::string& name) {
    // The slot stays empty until everything has worked, so a failed template is tried afresh at
    // the next call.
    auto& object = content->objects[name];
    if (object) return *object;
    const Content::Source& source = content->source(name);
    try {
        Json json = Json::object();
        content->lay(json, source.json);
        auto made = build(name, json, {});
        readComponents(*made, json, {});
        object = std::move(made);
    } catch (const ValueError& e) {
        // Asks the unmerged source, because the merged JSON no longer tells which file a value
        // came from.
        std::string file = content->whoSays(source, source.json, e.path);
        throw DataError(file.empty() ? source.file : file, e.message);
    } catch (const std::exception& e) {
        throw DataError(source.file, e.what());
    }
    return *object;
}
