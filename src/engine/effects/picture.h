#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/math/vector.h"

/// Effects: explosions, fire, trails, beams, sparks. What one looks like is data in resources/Effects; `Effects` plays
/// them.
namespace fx {

/// One particle, laid out as the shader reads it. Its colour is premultiplied: alpha is how much it hides, 0 is pure
/// light.
struct Sprite {
    Vector3 position;
    float size;
    /// Drawn that long in this direction; zero for a round one.
    Vector3 stretch;
    float angle;
    Vector4 colour;
    /// Number of its picture, see `spriteLooks`.
    float layer;
    /// A `Face`: what it turns to.
    float face;
    /// How much the sun lights it: smoke, not fire.
    float lit;
    /// How far it has burnt away from its edge, 0 to 1.
    float erode;
};

struct RibbonPoint {
    Vector3 position;
    float width;
    Vector4 colour;
    /// Where it is along the picture of the ribbon.
    float u;
};

/// A trail, a beam, a crack: a band through its points that always faces the eye.
struct RibbonLine {
    std::vector<RibbonPoint> points;
    float layer;
};

/// A torn plate that flies about, drawn as a mesh.
struct Chunk {
    Matrix4 world;
    /// How brightly it glows.
    float heat;
    /// Which of the plates.
    int shape;
};

struct PointLight {
    Vector3 position;
    float reach;
    Vector3 colour;
};

/// Bends what is seen behind a blast.
struct Ripple {
    Vector3 centre;
    float radius, strength;
};

/// A full-screen look that an effect asks for, and for how many seconds it has lasted.
struct ScreenLook {
    std::string name;
    float age;
};

/// All that is seen of the effects in one frame, in units of the world. The renderer shows it.
struct Picture {
    /// Which layers are hidden, by their numbers: what objects of such a layer carry is left out.
    std::array<bool, 32> isHidden{};

    std::vector<Sprite> sprites;
    /// For each sprite: how much closer to the eye it counts when they are sorted.
    std::vector<float> nearer;
    std::vector<RibbonLine> ribbons;
    std::vector<Chunk> chunks;
    std::vector<PointLight> lights;
    std::vector<Ripple> ripples;
    std::vector<ScreenLook> looks;

    void clear();
};

/// The pictures of particles: the first layer of each in the array texture, and how many variants it has.
struct SpriteLook {
    const char* name;
    int first, count;
};
inline constexpr SpriteLook spriteLooks[] = {{"glow", 0, 1},   {"puff", 1, 3},  {"streak", 4, 1}, {"ring", 5, 1},
                                             {"flare", 6, 1},  {"crack", 7, 2}, {"bolt", 9, 2},   {"hex", 11, 1},
                                             {"trail", 12, 1}, {"dash", 13, 1}, {"arrow", 14, 1}, {"shard", 15, 1},
                                             {"flame", 16, 1}, {"mist", 17, 2}, {"plate", -1, 3}};
inline constexpr int spriteLayers = 19;
/// Throws when there is none of that name.
const SpriteLook& spriteLook(const std::string& name);

}  // namespace fx
