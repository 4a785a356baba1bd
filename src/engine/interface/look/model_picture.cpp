/*
 * Paints a model on the processor: its triangles go through a depth buffer 2 or 4 times finer than
 * the picture, lit by one fixed light, and are averaged down to premultiplied RGBA. paintModel()
 * turns and scales the model and calls triangle() for every three indices. brighten() must wait
 * until all are painted, as it needs their average, and shrunk() comes last.
 */
#include "engine/interface/look/model_picture.h"

#include <algorithm>
#include <cmath>

#include <glm/common.hpp>

#include "engine/models/model.h"

namespace ui {

namespace {

/// Paints triangles several times larger than asked, because that is shrunk to soft edges.
class Raster {
public:
    // Up to 128 * 128 pixels are painted 4 times finer each way, more than that 2 times. Members
    // are set in the order of their declaration, so `finer` must stay before `fine`, and `depth`
    // before `colour`.
    explicit Raster(glm::ivec2 size)
        : finer(size.x * size.y > 128 * 128 ? 2 : 4),
          size(size),
          fine(size * finer),
          depth(size_t(fine.x * fine.y), nothing),
          colour(depth.size()) {}

    const int finer;
    struct Corner {
        /// x and y on the picture, z towards the eye.
        Vector3 at, normal;
    };
    void triangle(const Corner (&corners)[3], Vector3 own, Vector3 glow, Vector3 light) {
        auto& [a, b, c] = corners;
        // Twice the area, with a sign. Dividing by it makes u, v and w positive inside for either
        // winding, so both sides of a triangle are painted.
        float area = (b.at.x - a.at.x) * (c.at.y - a.at.y) - (c.at.x - a.at.x) * (b.at.y - a.at.y);
        if (std::abs(area) < 1e-6f) return;
        glm::ivec2 from = glm::max(glm::ivec2(0), glm::ivec2(glm::min(glm::min(a.at, b.at), c.at)));
        glm::ivec2 to = glm::min(fine - 1, glm::ivec2(glm::max(glm::max(a.at, b.at), c.at)));
        for (int y = from.y; y <= to.y; ++y)
            for (int x = from.x; x <= to.x; ++x) {
                float px = float(x) + 0.5f, py = float(y) + 0.5f;
                // The shares of the corners in this point. For (0, 0), (4, 0), (0, 4) and the
                // point 1.5, 1.5 they are 4 / 16, 6 / 16 and 6 / 16.
                float u = ((b.at.x - px) * (c.at.y - py) - (c.at.x - px) * (b.at.y - py)) / area;
                float v = ((c.at.x - px) * (a.at.y - py) - (a.at.x - px) * (c.at.y - py)) / area, w = 1 - u - v;
                float high = u * a.at.z + v * b.at.z + w * c.at.z;
                size_t at = size_t(y * fine.x + x);
                // At equal height the one painted first stays.
                if (u < 0 || v < 0 || w < 0 || high <= depth[at]) continue;
                depth[at] = high;
                float lit = std::max(0.f, dot(normalized(u * a.normal + v * b.normal + w * c.normal), light));
                colour[at] = own * (0.45f + 0.75f * lit) + glow;
            }
    }

    /// Dark paint would be lost on a dark panel: it is shown in more light.
    void brighten() {
        constexpr float leastAverage = 0.2f;
        float sum = 0, count = 0;
        for (size_t at = 0; at < depth.size(); ++at) {
            if (depth[at] == nothing) continue;
            sum += std::min(1.f, std::max({colour[at].x, colour[at].y, colour[at].z}));
            ++count;
        }
        // An average of 0.05 is lifted by 4. A black or empty picture stays as it is, which also
        // avoids dividing by 0.
        if (sum == 0 || sum >= leastAverage * count) return;
        for (Vector3& light : colour) light *= leastAverage * count / sum;
    }

    Image shrunk() const {
        Image image{size.x, size.y, std::vector<uint8_t>(size_t(size.x * size.y) * 4)};
        for (int y = 0; y < size.y; ++y)
            for (int x = 0; x < size.x; ++x) {
                Vector3 sum;
                int count = 0;
                for (int i = 0; i < finer * finer; ++i) {
                    // With `finer` at 4, i = 6 is row 1, column 2 of the block.
                    size_t at = size_t((y * finer + i / finer) * fine.x + x * finer + i % finer);
                    if (depth[at] > nothing) {
                        sum += colour[at];
                        ++count;
                    }
                }
                // Colour is averaged over the painted samples alone and then multiplied by the
                // cover, so an edge is not darkened twice.
                const float cover = 255.f * float(count) / float(finer * finer);
                uint8_t* pixel = &image.pixels[size_t(y * size.x + x) * 4];
                // The eye and its screen: light adds up as it is, bytes stand for what is seen.
                for (int i = 0; i < 3 && count; ++i)
                    pixel[i] = uint8_t(cover * std::pow(std::min(1.f, sum[i] / float(count)), 1 / 2.2f));
                pixel[3] = uint8_t(cover);
            }
        return image;
    }

private:
    static constexpr float nothing = -1e9f;
    glm::ivec2 size, fine;
    std::vector<float> depth;
    std::vector<Vector3> colour;
};

}  // namespace

Image paintModel(const Model& model, glm::ivec2 size, bool noseRight) {
    Raster raster(size);
    Vector3 extent = model.bounds.size(), middle = model.bounds.centre(),
            light = normalized({noseRight ? -0.45f : -0.5f, 0.5f, 1});
    // One pixel stays free on each side. For 66x66 the room is 64 * 4 = 256; a model 10 wide and
    // 20 long, nose up, then gets min(25.6, 12.8).
    Vector2 room = Vector2(size - 2) * float(raster.finer),
            needed = noseRight ? Vector2(extent.z, extent.x) : Vector2(extent.x, extent.z);
    float scale = std::min(room.x / needed.x, room.y / needed.y);
    auto seen = [&](Vector3 v) { return noseRight ? Vector3(v.z, v.x, v.y) : Vector3(v.x, -v.z, v.y); };  // y is down
    Vector3 centre(Vector2(size) * float(raster.finer) / 2.f, 0);
    for (const Model::Node& node : model.nodes) {
        const Pose& pose = node.inModel;
        for (size_t i = node.first; i < node.first + node.count; i += 3) {
            Raster::Corner corners[3];
            for (size_t c = 0; c < 3; ++c) {
                const Model::Vertex& vertex = model.vertices[model.indices[i + c]];
                // Positions have y down but the light has it up, so the normal's y is turned round
                // below.
                Vector3 normal = seen(pose.rotation * vertex.normal);
                corners[c] = {centre + seen(pose.toWorld(vertex.position) - middle) * scale,
                              {normal.x, -normal.y, normal.z}};
            }
            // The first corner gives material and shade for the whole triangle; only the normals
            // are blended.
            const Model::Vertex& first = model.vertices[model.indices[i]];
            const Model::Material& material = model.materials[size_t(first.material)];
            raster.triangle(corners, material.colour * first.shade, material.glow, light);
        }
    }
    raster.brighten();
    return raster.shrunk();
}

}  // namespace ui
