/*
 * Loads each model by its name and lists what is wrong with it: too many triangles, or nodes that
 * a ship, a gun or a missile lacks. The beginning of the name picks the limit and the further
 * checks, while certain words inside it make exceptions for structures, lamps and guns. The checks
 * of ships and guns do not touch the list of faults; they report through a function that puts the
 * model's name before the message.
 */
#include <algorithm>

#include "devtools/content/content_checks.h"
#include "engine/models/models.h"

static bool contains(const std::string& text, std::initializer_list<const char*> words) {
    return std::ranges::any_of(words, [&](const char* word) { return text.find(word) != text.npos; });
}

/// What kind of thing a model is, by how its name begins, and how many triangles are enough for one.
struct ModelKind {
    const char* beginning;
    size_t mostTriangles;
    bool isShip = false;
};
static constexpr size_t ofAStation = 15000, ofThings = 2400;
static const ModelKind kinds[] = {{"player_", 10000, true}, {"enemy_", 10000, true}, {"friendly_", 10000, true},
                                  {"base_", 14000},         {"launch_room", 14000},  {"turret_", 900},
                                  {"missile_", 200},        {"asteroid_", 2000}};

static bool isStructure(const std::string& name) {
    return contains(name, {"platform", "relay", "jammer", "lamphouse", "freeport"});
}
/// A ship without lamps: nobody is aboard, or nobody who would say so.
static bool isLampless(const std::string& name) { return contains(name, {"drone", "snuffer", "platform", "relay"}); }
/// The ship's record has no guns: the script of a battle around it chooses them, as many as there are mounts.
static bool isArmedByItsMission(const std::string& name) { return contains(name, {"lamphouse", "freeport"}); }

static void checkShip(const Model& ship, const std::function<void(const std::string&)>& wrong) {
    if (ship.numbered("engine_").empty() && !isStructure(ship.name)) wrong("no engine");
    // Both sides are yes or no: a usual ship must have a lamp_ node, a lampless one must have
    // none.
    if (ship.numbered("lamp_").empty() != isLampless(ship.name)) wrong("a lamp too few or too many");
    if (isArmedByItsMission(ship.name) && ship.numbered("turret_").empty()) wrong("no mount for the guns that it gets");
    // Indices divided by 12 are a quarter of the triangles: a ship of 10000 triangles has 30000
    // indices, so its far model may have 2500. Up to 2800 triangles the floor of 700 decides.
    if (!ship.far) wrong("no model for far eyes");
    else if (ship.far->indices.size() / 3 > std::max<size_t>(700, ship.indices.size() / 12))
        wrong("the model for far eyes is too fine");
}

static void checkGun(const Model& gun, const std::function<void(const std::string&)>& wrong) {
    auto hangsOn = [&](int node, const char* parent) {
        return node >= 0 && gun.nodes[node].parent >= 0 && gun.nodes[gun.nodes[node].parent].name == parent;
    };
    auto muzzles = gun.numbered("muzzle_");
    // all_of holds for an empty list, so a gun without muzzles is tested by itself. Parents are
    // compared one step up, so a node in between fails too.
    if (!hangsOn(gun.find("yaw"), "turret") || !hangsOn(gun.find("pitch"), "yaw") || muzzles.empty() ||
        !std::ranges::all_of(muzzles, [&](int muzzle) { return hangsOn(muzzle, "pitch"); }))
        wrong("needs turret > yaw > pitch > muzzle_*");
}

content::Faults content::checkModels() {
    Faults faults;
    Models models;
    for (auto& name : Models::names())
        collect(faults, [&] {
            const Model& model = models.get(name);
            auto wrong = [&](const std::string& what) { faults.push_back(name + ".glb: " + what); };
            auto kind = std::ranges::find_if(kinds, [&](const ModelKind& k) { return name.starts_with(k.beginning); });
            // The words of a structure go before the beginning: "enemy_platform" may have 15000
            // triangles instead of 10000, yet is still checked as a ship below.
            size_t most = isStructure(name) ? ofAStation : kind != std::end(kinds) ? kind->mostTriangles : ofThings;
            if (model.indices.size() / 3 > most)
                wrong(std::to_string(model.indices.size() / 3) + " triangles, at most " + std::to_string(most));
            if (kind != std::end(kinds) && kind->isShip) checkShip(model, wrong);
            if (name.starts_with("turret_")) checkGun(model, wrong);
            if (name.starts_with("missile_") && model.numbered("engine_").empty()) wrong("no engine");
        });
    return faults;
}
