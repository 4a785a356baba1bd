#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include <glm/vec2.hpp>

/// A picture in memory: red, green, blue and alpha, a byte each, from the top left.
struct Pixels {
    glm::ivec2 size;
    std::vector<uint8_t> bytes;

    static Pixels black(glm::ivec2 size);
    /// Copies a smaller picture into this one, with its top left there.
    void put(const Pixels& picture, glm::ivec2 at);
    /// Writes a PNG file, or what the ending .jpg asks for; throws when that fails.
    void save(const std::filesystem::path& file) const;
};
