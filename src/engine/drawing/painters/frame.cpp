/*
 * Gathers what one picture shows, sorted so that many instances of a part can be drawn at once.
 * begin() has to come first: it empties the lists of the last picture and sets the view that
 * distances are measured from. add() then files each part under its model's number and node, and
 * widens the range of distances and the box around everything. Crowds keep pointers to their
 * models from picture to picture, so a model has to outlive the frame.
 */
#include "engine/drawing/painters/frame.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include <glm/common.hpp>
#include <glm/matrix.hpp>

namespace gfx {

uint32_t packed(const Vector4& colour) {
    // The added half rounds to the nearest step, so 0.5 becomes 128. Red ends up in the lowest
    // byte.
    glm::uvec4 bytes(glm::clamp(colour, 0.f, 1.f) * 255.f + 0.5f);
    return bytes.x | bytes.y << 8 | bytes.z << 16 | bytes.w << 24;
}

int MaterialTable::row(const Model& wearer, const Model& other) {
    auto [slot, isNew] = rows.try_emplace({wearer.number, other.number}, int(rows.size()));
    if (!isNew) return slot->second;
    if (wearer.materials.size() > mostMaterials)
        throw std::runtime_error("model '" + wearer.name + "' has too many materials");
    for (const Model::Material& own : wearer.materials) {
        auto found = std::ranges::find(other.materials, own.name, &Model::Material::name);
        const Model::Material& worn = found == other.materials.end() ? own : *found;
        values.push_back(Vector4(worn.colour, worn.metal));
        values.push_back(Vector4(worn.glow, worn.rough));
    }
    // A row takes 32 values however few materials its wearer has, so row 2 begins at value 64.
    values.resize(rows.size() * mostMaterials * 2);
    return slot->second;
}

void Frame::begin(const View& view, double seconds) {
    this->view = view;
    this->seconds = float(std::fmod(seconds, 3600));  // a float would tremble after hours
    nearest = std::numeric_limits<float>::infinity();
    farthest = 0;
    skyTurn = {};
    sunFilter = ambientFilter = Vector3(1);
    haze = {};
    bounds = {};
    effects.clear();
    rings.clear();
    letters.clear();
    outlines.clear();
    for (Crowd& crowd : crowds)
        for (auto& instances : crowd.nodes) instances.clear();
}

float Frame::heightOf(Vector3 centre, float radius) const {
    if (!view.sees(centre, radius)) return 0;
    float depth = dot(centre - view.eye.position, view.eye.rotation * forward);
    // A radius of 10 at depth 100, with a half height of 0.5 and 1000 pixels, gives 200. The depth
    // counts as at least the radius, which keeps a ball around the eye from dividing by zero.
    return radius / view.halfSize().y / std::max(depth, radius) * view.size.y;
}

uint8_t Frame::outlineOf(const Colour& colour) {
    constexpr size_t most = 7;
    if (colour.w <= 0) return 0;
    Vector4 light(colour.light() * 2.f, colour.w);
    size_t place = size_t(std::ranges::find(outlines, light) - outlines.begin());
    if (place == outlines.size() && place < most) outlines.push_back(light);
    // With seven colours taken, a new one is not stored: its place is 7, and it shares number 7
    // with the last.
    return uint8_t(std::min(place + 1, most));
}

Frame::Crowd& Frame::crowdOf(const Model& model) {
    if (crowds.size() <= size_t(model.number)) crowds.resize(size_t(model.number) + 1);
    Crowd& crowd = crowds[size_t(model.number)];
    if (!crowd.model) crowd = {&model, std::vector<std::vector<Instance>>(model.nodes.size())};
    return crowd;
}

void Frame::add(const Model& model, int node, const Matrix4& place, const Finish& finish) {
    Instance& instance = crowdOf(model).nodes[size_t(node)].emplace_back();
    rowsOf(place, instance.rows);
    instance.finish = finish;
    Vector3 at = place[3];
    // The length of the first column serves as the scale, so a part should be scaled alike on all
    // axes.
    float far = distance(at, view.eye.position), radius = model.bounds.radius() * length(Vector3(place[0]));
    nearest = std::min(nearest, far - radius);
    farthest = std::max(farthest, far + radius);
    bounds.include(at - radius);
    bounds.include(at + radius);
}

void rowsOf(const Matrix4& matrix, Vector4 (&rows)[3]) {
    Matrix4 turned = glm::transpose(matrix);
    for (int i = 0; i < 3; ++i) rows[i] = turned[i];
}

}  // namespace gfx
