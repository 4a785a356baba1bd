#pragma once

#include "engine/base/nearest.h"
#include "engine/data/json_values.h"

namespace ui {

/// What a word in the place of a number stands for: "xl", "center".
using NamedNumbers = std::function<float(const std::string& name)>;

/// JSON as people write screens and their look: one number for all sides, one word for a list of one.
void readWritten(const ValueType& type, void* value, const Json& json, const NamedNumbers& named = {});

/// The entry of that name; throws and says which one may be meant when there is none.
template <class Map> auto& named(Map& map, std::string_view name, const char* what) {
    if (auto found = map.find(name); found != map.end()) return found->second;
    std::vector<std::string> names;
    for (auto& entry : map) names.push_back(entry.first);
    throw std::runtime_error("there is no " + std::string(what) + " '" + std::string(name) + "'" +
                             nearest(std::string(name), names));
}

}  // namespace ui
