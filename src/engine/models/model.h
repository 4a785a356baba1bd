#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/math/bounds.h"

/// Models are made in metres. This is the one place that says how large they are in the game.
inline constexpr float unitsPerMetre = 0.4f;

/// The shape of a ship, a gun, a rock: triangles with their materials, and named nodes that say where its guns, nozzles
/// and lamps are and which parts of it can turn. Rules ask it for places, the renderer for triangles.
struct Model {
    struct Vertex {
        Vector3 position, normal;
        /// How light the plate is that it belongs to; multiplies the colour of the material.
        Vector3 shade;
        int material;
    };
    struct Material {
        std::string name;
        Vector3 colour, glow;
        float metal, rough;
    };
    /// A place or a part that has a name. It may hang on an earlier one. Its z shows where a gun rests, a missile
    /// leaves, an engine blows.
    struct Node {
        std::string name;
        int parent = -1;
        /// Where it is in its parent while nothing is turned.
        Pose pose;
        /// Where it is in the model while nothing is turned.
        Pose inModel;
        /// Its triangles, in its own space: a range of `indices`.
        size_t first = 0, count = 0;
        Bounds bounds;
    };

    std::string name;
    /// Counts the models up from 0.
    int number = 0;
    std::vector<Node> nodes;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Material> materials;
    /// The box around the whole model at rest.
    Bounds bounds;
    /// A simpler model of the same thing, for eyes that are far away; null when there is none.
    const Model* far = nullptr;

    /// The number of a node; -1 when there is none of that name.
    int find(const std::string& node) const;
    /// The numbers of the nodes "turret_1", "turret_2", … in this order; the prefix is "turret_".
    std::vector<int> numbered(const std::string& prefix) const;
};
