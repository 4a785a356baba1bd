/*
 * Looks nodes up by name, one after the other; of two with the same name the earlier wins.
 */
#include "engine/models/model.h"

#include <algorithm>

int Model::find(const std::string& node) const {
    auto found = std::ranges::find(nodes, node, &Node::name);
    return found == nodes.end() ? -1 : int(found - nodes.begin());
}

// Stops at the first gap: with "turret_1" and "turret_3" only the first is found.
std::vector<int> Model::numbered(const std::string& prefix) const {
    std::vector<int> found;
    for (int node; (node = find(prefix + std::to_string(found.size() + 1))) >= 0;) found.push_back(node);
    return found;
}
