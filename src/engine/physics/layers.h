#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <vector>

/// Which layers something looks at or touches: LayerMask{"EnemyShip", "Obstacle"}. Without a word, all.
struct LayerMask {
    uint32_t bits = ~0u;

    LayerMask() = default;
    LayerMask(int layer) : bits(1u << layer) {}
    LayerMask(std::initializer_list<std::string> names);
    explicit LayerMask(const std::vector<std::string>& names);
    bool has(int layer) const { return bits >> layer & 1; }
};

// The 32 layers of the game, their names and who touches whom, stand in resources/layers.json.

/// Throws when no layer has that name.
int layerNumber(const std::string& name);
/// Empty for a number without a name.
const std::string& layerName(int layer);
/// All layers that this one touches.
LayerMask layersTouching(int layer);
inline bool layersTouch(int layerA, int layerB) { return layersTouching(layerA).has(layerB); }
