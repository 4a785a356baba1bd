/*
 * Reads the layers from layers.json at the first lookup and answers from that one table
 * afterwards. Each layer has a 32-bit mask of those it touches, filled in both directions, so the
 * file need name a pair only once.
 */
#include "engine/physics/layers.h"

#include <algorithm>
#include <array>
#include <map>

#include "engine/data/json.h"
#include "engine/files/resources.h"

namespace {

/// As layers.json has it.
struct LayerFile {
    std::map<std::string, int> numbers;
    std::map<std::string, std::vector<std::string>> touching;
    void fields(Fields& f) {
        f("numbers", numbers);
        f("touching", touching);
    }
};

struct Table {
    std::array<std::string, 32> names;
    std::array<uint32_t, 32> touches{};

    Table() {
        auto file = fromJson<LayerFile>(resources::require("layers.json"), "layers.json");
        // Names come first, because the pairs below are looked up by name. A number outside 0 to
        // 31 throws.
        for (auto& [name, number] : file.numbers) names.at(number) = name;
        for (auto& [name, others] : file.touching)
            for (auto& other : others) {
                int a = number(name), b = number(other);
                // With a = 3 and b = 5, layer 3 gets bit 5 and layer 5 gets bit 3.
                touches[a] |= 1u << b;
                touches[b] |= 1u << a;
            }
    }
    int number(const std::string& name) const {
        auto found = std::ranges::find(names, name);
        // Numbers without a name hold an empty string, which an empty name would otherwise match.
        if (name.empty() || found == names.end()) throw std::runtime_error("there is no layer '" + name + "'");
        return int(found - names.begin());
    }
};

const Table& table() {
    static const Table instance;
    return instance;
}

}  // namespace

LayerMask::LayerMask(std::initializer_list<std::string> names) : LayerMask(std::vector<std::string>(names)) {}
// Starts from 0, not from the default of all layers, so an empty list matches none.
LayerMask::LayerMask(const std::vector<std::string>& names) : bits(0) {
    for (auto& name : names) bits |= 1u << layerNumber(name);
}

int layerNumber(const std::string& name) { return table().number(name); }
const std::string& layerName(int layer) { return table().names.at(layer); }

LayerMask layersTouching(int layer) {
    LayerMask mask;
    // The index is not checked: the layer must be 0 to 31.
    mask.bits = table().touches[layer];
    return mask;
}
