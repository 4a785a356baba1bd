#include "engine/drawing/pixels.h"

#include <SDL_image.h>

#include <memory>
#include <stdexcept>

void Pixels::save(const std::filesystem::path& file) const {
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
