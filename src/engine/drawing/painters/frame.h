#pragma once

#include <map>
#include <vector>

#include "engine/cameras/view.h"
#include "engine/effects/picture.h"
#include "engine/math/colour.h"
#include "engine/models/model.h"

/// What passes between the things that can be seen and the renderer.
namespace gfx {

/// How a part of a model looks besides its shape, packed as the shader reads it.
struct Finish {
    /// Multiplies everything; its opacity makes the whole part fade.
    uint32_t colour = ~0u;
    /// Takes the place of the accents' and the signs' own colour, as far as it is opaque.
    uint32_t accent = 0, glow = 0;
    /// See ModelRenderer.
    uint32_t highlight = 0;
    /// How brightly engines, windows and lamps shine: 64 is their normal strength.
    uint8_t engines = 64, windows = 64, lamps = 64;
    /// Which of the frame's outlines it has; 0 is none.
    uint8_t outline = 0;
    /// Row of the table of materials.
    float materials = 0;
};
uint32_t packed(const Vector4& colour);

/// A ring that lies flat in its own x and z, or a piece of one around z: ranges, firing arcs, progress, areas.
struct Ring {
    Vector4 rows[3];
    Vector4 colour, restColour;
    /// How wide the line is, in units.
    float width;
    /// The part of the arc that is filled, from 0 to 1.
    float fill;
    /// Half the arc, in radians.
    float halfArc;
    /// Opacity of the area within.
    float inside;
    /// Where it is cut off at its sides, as a share of its radius.
    float breadth;
    /// How much around its middle is left out, as a share of its radius.
    float hole;
};

/// A letter that colours what lies in its box.
struct Letter {
    /// Leads from a box that reaches from -1 to 1 on each axis to the letter's box in the world.
    Vector4 rows[3];
    /// Its top left and its size on the interface's page of masks.
    Vector4 texels;
    Vector4 colour;
};

/// Materials of models in the clothes of others: a row for each pair that is seen.
class MaterialTable {
public:
    static constexpr int mostMaterials = 16;
    /// `wearer` is drawn with the materials of `other`, where that one has some of the same name.
    int row(const Model& wearer, const Model& other);

    /// For each material: its colour and whether it is metal, its glow and how rough it is.
    std::vector<Vector4> values;

private:
    std::map<std::pair<int, int>, int> rows;
};

/// All that is seen in one picture.
class Frame {
public:
    void begin(const View& view, double seconds);

    View view;
    /// For what moves by itself, such as the pictures on lines.
    float seconds = 0;
    /// How the sky is turned, with its stars; its light stays as it is.
    Quaternion skyTurn;
    /// What the light of the sky's sun is multiplied by.
    Vector3 sunFilter{1};
    /// What the light that comes from all around is multiplied by.
    Vector3 ambientFilter{1};
    /// The Haze in this picture: the height at which it begins, how dense it is for each unit below that, and its veil.
    struct {
        float top = 0, density = 0, veil = 0;
    } haze;

    /// How many pixels high a ball is; 0 when it is out of the picture.
    float heightOf(Vector3 centre, float radius) const;
    void add(const Model& model, int node, const Matrix4& place, const Finish& finish);
    /// It will be seen later: the graphics card gets it now.
    void expect(const Model& model) { crowdOf(model); }
    std::vector<Ring> rings;
    std::vector<Letter> letters;
    fx::Picture effects;
    MaterialTable materials;
    /// Colours of lines around models; at most 7 in one picture.
    std::vector<Vector4> outlines;
    uint8_t outlineOf(const Colour& colour);

    struct Instance {
        Vector4 rows[3];
        Finish finish;
    };
    /// All instances of one model that are seen, by node. The crowds stand by the numbers of their models.
    struct Crowd {
        const Model* model = nullptr;
        std::vector<std::vector<Instance>> nodes;
    };
    std::vector<Crowd> crowds;
    Crowd& crowdOf(const Model& model);
    /// Distances from the eye: where the first model begins, and where the last one ends.
    float nearest = 0, farthest = 0;
    /// The box around all models.
    Bounds bounds;
};

/// The first three rows of a matrix: the last is always the same.
void rowsOf(const Matrix4& matrix, Vector4 (&rows)[3]);

}  // namespace gfx
