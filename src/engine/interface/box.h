/*
 * Rectangle arithmetic on two corners, where each operation returns a new value and leaves its
 * operands alone. Nothing puts the corners in order: a box whose max is not beyond its min counts
 * as empty, and the overlap tests rest on that.
 */
#pragma once

#include <algorithm>
#include <vector>

#include <glm/common.hpp>

#include "engine/math/vector.h"

namespace ui {

/// A rectangle from its top left to its bottom right.
struct Box {
    Vector2 min, max;

    bool operator==(const Box&) const = default;
    Vector2 size() const { return max - min; }
    Vector2 centre() const { return (min + max) / 2.f; }
    // A point on the border between two adjoining boxes belongs to just one of them, the right or
    // lower one.
    bool contains(Vector2 point) const {
        return point.x >= min.x && point.y >= min.y && point.x < max.x && point.y < max.y;
    }
    // Edges that only meet do not count: 0 to 10 and 10 to 20 share 10 to 10, which is empty.
    bool touches(const Box& other) const { return !shared(other).isEmpty(); }
    bool isClearOf(const std::vector<Box>& others) const {
        return std::ranges::none_of(others, [this](const Box& other) { return touches(other); });
    }
    bool isEmpty() const { return max.x <= min.x || max.y <= min.y; }
    Box shared(const Box& other) const { return {glm::max(min, other.min), glm::min(max, other.max)}; }
    Box joined(const Box& other) const { return {glm::min(min, other.min), glm::max(max, other.max)}; }
    Box grown(float by) const { return {min - by, max + by}; }
    Box movedBy(Vector2 way) const { return {min + way, max + way}; }
};

}  // namespace ui
