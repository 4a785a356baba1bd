/*
 * Builds a small binary glTF file in memory and checks what the reader makes of it. The good file
 * exercises the change of handedness and scale, the chain of node poses and the bounds; damaged
 * variants must raise an error that starts with the file's name. The index bytes are the one part
 * a caller can replace.
 */
#include "engine/models/gltf.h"
#include "tests/engine/recorder.h"

/// A file with one triangle, its corner at 5 m to port, 2 m up and 10 m ahead, on a gun that is turned 90° to port.
static std::string file(const std::string& indices = std::string("\0\1\2", 3)) {
    float corners[9] = {5, 2, 10, 0, 0, 0, 0, 0, 1};
    std::string data(reinterpret_cast<char*>(corners), sizeof corners);
    // The 36 bytes of corners, 3 indices and this zero make 40, as chunks must end on a multiple
    // of 4; the buffer itself still declares 39.
    data += indices + '\0';
    std::string json = R"({
        "asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}],
        "nodes": [{"name": "ship", "children": [1]},
                  {"name": "gun_1", "mesh": 0, "translation": [10, 0, 0], "rotation": [0, 0.70710678, 0, 0.70710678], "scale": [2, 2, 2], "children": [2]},
                  {"name": "muzzle", "translation": [0, 0, 5]}],
        "materials": [{"name": "hull", "pbrMetallicRoughness": {"baseColorFactor": [0.1, 0.2, 0.3, 1], "metallicFactor": 0.5}}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "indices": 1, "material": 0}]}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}, {"bufferView": 1, "componentType": 5121, "count": 3, "type": "SCALAR"}],
        "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36, "byteLength": 3}],
        "buffers": [{"byteLength": 39}]})";
    json.resize((json.size() + 3) / 4 * 4, ' ');
    auto word = [](size_t n) { return std::string(reinterpret_cast<char*>(&n), 4); };
    // The 28 bytes are the file header of 12 and two chunk headers of 8 each.
    return "glTF" + word(2) + word(28 + json.size() + data.size()) + word(json.size()) + "JSON" + json +
           word(data.size()) + std::string("BIN\0", 4) + data;
}

#define EXPECT_NEAR_VECTOR(a, b) EXPECT_LT(distance(a, b), 1e-4f) << (a).x << " " << (a).y << " " << (a).z

TEST(Models, ComeFromRightHandedMetres) {
    Model model = readGltf(file(), "test");
    ASSERT_EQ(model.indices.size(), 3u);
    // Lengths shrink to 0.4 and x changes sign: 5, 2, 10 becomes -2, 0.8, 4. The gun's own scale
    // of 2 is not in the vertices.
    EXPECT_NEAR_VECTOR(model.vertices[0].position, Vector3(-2, 0.8f, 4));
    EXPECT_NEAR_VECTOR(model.vertices[0].shade, Vector3(1, 1, 1)) << "it has no plates";
    EXPECT_NEAR_VECTOR(model.materials[0].colour, Vector3(0.1f, 0.2f, 0.3f));

    ASSERT_EQ(model.numbered("gun_"), std::vector{1});
    Pose gun = model.nodes[1].inModel, muzzle = model.nodes[size_t(model.find("muzzle"))].inModel;
    EXPECT_NEAR_VECTOR(gun.position, Vector3(-4, 0, 0));
    EXPECT_NEAR_VECTOR(gun.rotation * forward, -rightward) << "port is left";
    EXPECT_NEAR_VECTOR(muzzle.position, Vector3(-8, 0, 0)) << "the gun is twice as large";
    // In the file the corner doubles to 10, 4, 20, turns to 20, 4, -10 and moves to 30, 4, -10;
    // times 0.4 with x mirrored that is -12, 1.6, -4. The lowest y of 0 comes from the other
    // corners.
    EXPECT_NEAR_VECTOR(model.bounds.lowest, Vector3(-12, 0, -4)) << "and so is its triangle";
    EXPECT_EQ(model.find("gun_2"), -1);
}

TEST(Models, WrongFilesAreNamed) {
    // The three are a bare signature, a file shorter than its header states, and an index of 7
    // where there are just three vertices.
    for (const std::string& wrong : {std::string("glTF"), file().substr(0, 900), file(std::string("\0\1\7", 3))}) try {
            readGltf(wrong, "broken.glb");
            ADD_FAILURE() << "read a wrong file of " << wrong.size() << " bytes";
        } catch (const std::runtime_error& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with("broken.glb: ")) << error.what();
        }
}
