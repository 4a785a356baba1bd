#include "engine/interface/look/distance_field.h"

#include <algorithm>
#include <cmath>

#include <glm/geometric.hpp>

namespace ui {

namespace {

/// The way from a texel to the nearest point of the edge, while that is unknown.
constexpr Vector2 unknown{1e4f, 1e4f};

class Field {
public:
    Field(const Image& mask, int reach)
        : width(mask.width + 2 * reach),
          height(mask.height + 2 * reach),
          covered(size_t(width * height)),
          toEdge(covered.size(), unknown) {
        for (int y = 0; y < mask.height; ++y)
            for (int x = 0; x < mask.width; ++x)
                covered[at(x + reach, y + reach)] = float(mask.pixels[size_t(y * mask.width + x)]) / 255;
    }

    /// Only covered texels that the edge crosses, or that have an empty neighbour, know by themselves how far the edge
    /// is.
    void findEdge() {
        for (int y = 1; y < height - 1; ++y)
            for (int x = 1; x < width - 1; ++x) {
                const float own = covered[at(x, y)];
                const bool isAtEdge = own < 1 || covered[at(x - 1, y)] <= 0 || covered[at(x + 1, y)] <= 0 ||
                                      covered[at(x, y - 1)] <= 0 || covered[at(x, y + 1)] <= 0;
                if (own <= 0 || !isAtEdge) continue;
                const Vector2 inwards = slope(x, y);
                if (inwards != Vector2()) toEdge[at(x, y)] = inwards * distanceTo(inwards, own);
            }
    }

    /// Texels that do not know the edge ask their neighbours: once down the picture and once up, along each row both
    /// ways.
    void spread() {
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x)
                for (glm::ivec2 way : {glm::ivec2(-1, 0), {-1, -1}, {0, -1}, {1, -1}}) ask(x, y, way);
            for (int x = width; x-- > 0;) ask(x, y, {1, 0});
        }
        for (int y = height; y-- > 0;) {
            for (int x = width; x-- > 0;)
                for (glm::ivec2 way : {glm::ivec2(1, 0), {1, 1}, {0, 1}, {-1, 1}}) ask(x, y, way);
            for (int x = 0; x < width; ++x) ask(x, y, {-1, 0});
        }
    }

    Image image(int reach) const {
        Image image{width, height, std::vector<uint8_t>(covered.size())};
        for (size_t i = 0; i < covered.size(); ++i) {
            const float away = glm::length(toEdge[i]) * (covered[i] >= 0.5f ? 1.f : -1.f);
            image.pixels[i] = uint8_t(std::clamp(128.5f + away / float(reach) * 128, 0.f, 255.f));
        }
        return image;
    }

private:
    size_t at(int x, int y) const { return size_t(y * width + x); }

    /// Where the shape gets denser; of length 1, or 0 where it is the same all around.
    Vector2 slope(int x, int y) const {
        auto sum = [&](glm::ivec2 middle, glm::ivec2 along) {
            const glm::ivec2 a = middle - along, b = middle + along;
            return covered[at(a.x, a.y)] + 1.4142f * covered[at(middle.x, middle.y)] + covered[at(b.x, b.y)];
        };
        const Vector2 change(sum({x + 1, y}, {0, 1}) - sum({x - 1, y}, {0, 1}),
                             sum({x, y + 1}, {1, 0}) - sum({x, y - 1}, {1, 0}));
        const float steep = glm::length(change);
        return steep > 0 ? change / steep : Vector2();
    }

    /// How far a straight edge lies from the middle of a texel of which it leaves so much covered: the corner that it
    /// cuts off is a triangle at first, then a strip comes to it.
    static float distanceTo(Vector2 inwards, float part) {
        const float more = std::max(std::abs(inwards.x), std::abs(inwards.y)),
                    less = std::min(std::abs(inwards.x), std::abs(inwards.y)), triangle = less / more / 2;
        if (part < triangle) return (more + less) / 2 - std::sqrt(2 * more * less * part);
        if (part > 1 - triangle) return std::sqrt(2 * more * less * (1 - part)) - (more + less) / 2;
        return (0.5f - part) * more;
    }

    void ask(int x, int y, glm::ivec2 way) {
        const glm::ivec2 other = glm::ivec2(x, y) + way;
        if (other.x < 0 || other.y < 0 || other.x >= width || other.y >= height) return;
        const Vector2 far = toEdge[at(other.x, other.y)] + Vector2(way);
        Vector2& own = toEdge[at(x, y)];
        if (dot(far, far) < dot(own, own)) own = far;
    }

    int width, height;
    std::vector<float> covered;
    std::vector<Vector2> toEdge;
};

}  // namespace

Image distanceField(const Image& mask, int reach) {
    Field field(mask, reach);
    field.findEdge();
    field.spread();
    return field.image(reach);
}

}  // namespace ui
