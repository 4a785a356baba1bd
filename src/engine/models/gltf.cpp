/*
 * Turns the bytes of a binary glTF into a Model. readGltf lets tinygltf parse the container, then
 * a Reader takes in the materials and walks the node tree of one scene, depth first, appending to
 * the one Model it carries. Triangles are added in the order of that walk, so a node can own a
 * plain range of `indices`. Positions, normals and rotations are mirrored, and lengths scaled, as
 * they are read. Whatever throws during the walk is caught at the top and thrown again with the
 * name of the place.
 */
#include "engine/models/gltf.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <stdexcept>

namespace {

// Mirrors left and right: the file's x points to port.
Vector3 mirrored(Vector3 v) { return {-v.x, v.y, v.z}; }
// Mirroring x keeps turns about x and reverses those about y and z: w 0.71, y 0.71 becomes w 0.71,
// y -0.71.
Quaternion mirrored(Quaternion q) { return {q.w, q.x, -q.y, -q.z}; }

// Ignores numbers after the third, so a base colour loses its alpha. tinygltf leaves translation
// and scale empty when the file has none; then `otherwise` counts.
Vector3 vector(const std::vector<double>& numbers, Vector3 otherwise = {}) {
    return numbers.size() < 3 ? otherwise : Vector3(numbers[0], numbers[1], numbers[2]);
}

struct Reader {
    const tinygltf::Model& file;
    Model model;

    /// Calls `take` with the bytes of each element.
    void each(int accessor, const std::function<void(const unsigned char* element, int componentType)>& take) {
        // What the file leaves out is -1 in tinygltf. As a size_t that is huge, so `at` throws;
        // this is how a primitive without indices is refused.
        const tinygltf::Accessor& a = file.accessors.at(size_t(accessor));
        const tinygltf::BufferView& view = file.bufferViews.at(size_t(a.bufferView));
        const std::vector<unsigned char>& data = file.buffers.at(size_t(view.buffer)).data;
        // The offsets of view and accessor add up. The stride is the view's own, or the size of
        // one element when the view names none, so interleaved and packed data are read alike.
        size_t start = view.byteOffset + a.byteOffset, stride = size_t(a.ByteStride(view));
        if (start + stride * a.count > data.size()) throw std::runtime_error("an accessor reaches beyond the data");
        for (size_t i = 0; i < a.count; ++i) take(&data[start + i * stride], a.componentType);
    }

    // Whole numbers stand for fractions of their largest value: the byte 51 gives 51 / 255 = 0.2.
    static float component(const unsigned char* element, int type, int index) {
        uint16_t word;
        float real;
        switch (type) {
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return float(element[index]) / 255;
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            std::memcpy(&word, element + index * 2, 2);
            return float(word) / 65535;
        case TINYGLTF_COMPONENT_TYPE_FLOAT: std::memcpy(&real, element + index * 4, 4); return real;
        default: throw std::runtime_error("numbers of an unknown kind");
        }
    }

    // Fills one member of the vertices from `first` on; `first` is a copy that runs along with the
    // elements. Vertices that do not exist yet are appended, so the first attribute read creates
    // them and the later ones fill them in. A missing attribute leaves the member as it was.
    void readVectors(const tinygltf::Primitive& primitive, const char* attribute, Vector3 Model::Vertex::* member,
                     size_t first) {
        auto found = primitive.attributes.find(attribute);
        if (found == primitive.attributes.end()) return;
        each(found->second, [&](const unsigned char* element, int type) {
            // White, so that without COLOR_0 the colour of the material shows unchanged.
            if (first >= model.vertices.size()) model.vertices.push_back({.shade = {1, 1, 1}});
            model.vertices[first++].*
                member = {component(element, type, 0), component(element, type, 1), component(element, type, 2)};
        });
    }

    void readTriangles(const tinygltf::Primitive& primitive, Bounds& bounds) {
        // Taken before anything is appended, because the indices of a primitive count from its own
        // first vertex.
        size_t first = model.vertices.size();
        readVectors(primitive, "POSITION", &Model::Vertex::position, first);
        readVectors(primitive, "NORMAL", &Model::Vertex::normal, first);
        readVectors(primitive, "COLOR_0", &Model::Vertex::shade, first);
        for (size_t i = first; i < model.vertices.size(); ++i) {
            Model::Vertex& v = model.vertices[i];
            v.position = mirrored(v.position) * unitsPerMetre;
            v.normal = mirrored(v.normal);
            // No material is -1 in tinygltf and becomes 0, which exists because readMaterials
            // never leaves the list empty.
            v.material = std::max(primitive.material, 0);
            bounds.include(v.position);
        }
        // The order of the corners stays. As the positions are mirrored, triangles that run
        // counter-clockwise in the file run clockwise in the model.
        each(primitive.indices, [&](const unsigned char* element, int type) {
            uint32_t index = 0;  // the file's bytes are in the order of all machines that the game runs on
            std::memcpy(&index, element, size_t(tinygltf::GetComponentSizeInBytes(uint32_t(type))));
            // With 100 vertices before the primitive and 4 of its own, index 3 becomes 103, while
            // 4 throws, as there is no vertex 104.
            if (first + index >= model.vertices.size()) throw std::runtime_error("a triangle without a corner");
            model.indices.push_back(uint32_t(first) + index);
        });
    }

    void readNode(int number, int parent) {
        const tinygltf::Node& source = file.nodes.at(size_t(number));
        Model::Node node{.name = source.name, .parent = parent, .first = model.indices.size()};
        node.pose.position = mirrored(vector(source.translation)) * unitsPerMetre;
        // Neither mirrored nor in game units: a scale has no side, and the vertices are converted
        // already.
        node.pose.scale = vector(source.scale, {1, 1, 1});
        // The file puts w last, the Quaternion takes it first.
        if (source.rotation.size() == 4)
            node.pose.rotation = mirrored(Quaternion(float(source.rotation[3]), float(source.rotation[0]),
                                                     float(source.rotation[1]), float(source.rotation[2])));
        if (source.mesh >= 0)
            for (const tinygltf::Primitive& primitive : file.meshes.at(size_t(source.mesh)).primitives)
                readTriangles(primitive, node.bounds);
        node.count = model.indices.size() - node.first;
        node.inModel = parent < 0 ? node.pose : model.nodes[size_t(parent)].inModel * node.pose;
        model.bounds.include(node.bounds, node.inModel);
        // The node is stored before its children are read, since they look up its `inModel`; so a
        // parent always has a lower number than its children. They get that number and not a
        // reference, because push_back may move the nodes.
        int self = int(model.nodes.size());
        model.nodes.push_back(std::move(node));
        for (int child : source.children) readNode(child, self);
    }

    void readMaterials() {
        for (const tinygltf::Material& source : file.materials) {
            const tinygltf::PbrMetallicRoughness& surface = source.pbrMetallicRoughness;
            model.materials.push_back({source.name, vector(surface.baseColorFactor), vector(source.emissiveFactor),
                                       float(surface.metallicFactor), float(surface.roughnessFactor)});
        }
        if (model.materials.empty()) model.materials.push_back({"hull", Vector3(0.5f), {}, 0, 0.5f});
    }
};

}  // namespace

Model readGltf(const std::string& content, const std::string& place) {
    tinygltf::Model file;
    tinygltf::TinyGLTF loader;
    std::string error, warning;
    const auto* bytes = reinterpret_cast<const unsigned char*>(content.data());
    if (!loader.LoadBinaryFromMemory(&file, &error, &warning, bytes, unsigned(content.size())))
        throw std::runtime_error(place + ": " + error);
    try {
        Reader reader{file, {}};
        Model& model = reader.model;
        constexpr size_t bytesOfCorner = 24, bytesOfIndex = 4;  // the file cannot have more of either
        model.vertices.reserve(content.size() / bytesOfCorner);
        model.indices.reserve(content.size() / bytesOfIndex);
        reader.readMaterials();
        // A file that names no default scene has -1 here and gets scene 0; one without scenes
        // throws.
        for (int node : file.scenes.at(size_t(std::max(file.defaultScene, 0))).nodes) reader.readNode(node, -1);
        model.vertices.shrink_to_fit();  // models stay for as long as the game runs
        model.indices.shrink_to_fit();
        // `model` refers to a member of the reader, so without the move it would be copied.
        return std::move(model);
    } catch (const std::exception& problem) {
        throw std::runtime_error(place + ": " + problem.what());
    }
}
