#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include <glm/vec2.hpp>

/// A picture in memory: red, green, blue and alpha, a byte each, from the top left.
struct Pixels {
    glm::ivec2 size;
    std::vector<uint8_t> bytes;

    /// Writes a PNG file, or what the ending .jpg asks for; throws when that fails.
    void save(const std::filesystem::path& file) const;
};
