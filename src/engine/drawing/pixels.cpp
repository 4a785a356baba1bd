/*
 * Makes, joins and writes pictures whose rows lie without gaps, so pixel (x, y) begins at byte (y
 * * width + x) * 4.
 */
#include "engine/drawing/pixels.h"

#include <SDL_image.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

// The bytes are all zero, alpha too.
Pixels Pixels::black(glm::ivec2 size) { return {size, std::vector<uint8_t>(size_t(size.x) * size_t(size.y) * 4)}; }

// Nothing is clipped: the caller must see to it that `at` plus the picture's size stays within
// this one.
void Pixels::put(const Pixels& picture, glm::ivec2 at) {
    const size_t width = size_t(picture.size.x) * 4;
    for (int y = 0; y < picture.size.y; ++y)
        std::copy_n(&picture.bytes[size_t(y) * width], width,
                    &bytes[(size_t(at.y + y) * size_t(size.x) + size_t(at.x)) * 4]);
}

void Pixels::save(const std::filesystem::path& file) const {
    // The surface only borrows `bytes`, so freeing it leaves them alone.
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> surface(
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(bytes.data()), size.x, size.y, 32, size.x * 4,
                                           SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    constexpr int quality = 90;
    bool photo = file.extension() == ".jpg";
    if (!surface ||
        (photo ? IMG_SaveJPG(surface.get(), file.c_str(), quality) : IMG_SavePNG(surface.get(), file.c_str())) != 0)
        throw std::runtime_error("cannot write " + file.string() + ": " + SDL_GetError());
}
