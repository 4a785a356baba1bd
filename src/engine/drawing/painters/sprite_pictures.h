#pragma once

#include <cstdint>
#include <vector>

namespace gfx {

inline constexpr int spritePictureSize = 256;
/// Paints the pictures of particles, one after the other in the order of fx::spriteLooks, four bytes a pixel. Red is
/// the shape (its root, except for puffs, which burn away by it); green and blue are the slope, for the sun on smoke.
std::vector<uint8_t> spritePictures();

}  // namespace gfx
