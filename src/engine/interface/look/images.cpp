/*
 * Hands out atlas ids for icons, pictures and cut-corner shapes. The first request for a name and
 * size, or for a shape, gives the atlas a function that makes the image; later ones get the
 * remembered id. Pictures from files go through load() and fitted() and stay premultiplied RGBA,
 * while icons and shapes end as one byte of cover per pixel. Which files exist is kept in static
 * maps until the program ends, so a file added later under a name already asked for goes
 * unnoticed.
 */
#include "engine/interface/look/images.h"

#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <stdexcept>

#include "engine/base/log.h"
#include "engine/files/resources.h"

namespace ui {

/// The size counts for drawings alone.
static Image load(const std::string& file, glm::ivec2 size) {
    std::string content = resources::require(file);
    SDL_RWops* source = SDL_RWFromConstMem(content.data(), int(content.size()));
    // The 0 leaves the source open, so it is closed by hand below for both kinds of file. It reads
    // straight from `content`, which must live until then.
    SDL_Surface* raw = file.ends_with(".svg") ? IMG_LoadSizedSVG_RW(source, size.x, size.y) : IMG_Load_RW(source, 0);
    SDL_RWclose(source);
    if (!raw) throw std::runtime_error(file + " is no picture: " + IMG_GetError());
    SDL_Surface* surface = SDL_ConvertSurfaceFormat(raw, SDL_PIXELFORMAT_RGBA32, 0);
    SDL_FreeSurface(raw);
    // A surface may pad its rows, so they are copied one by one: `pitch` steps through the source,
    // `row` through the packed image.
    size_t row = size_t(surface->w) * 4;
    Image image{surface->w, surface->h, std::vector<uint8_t>(row * size_t(surface->h))};
    for (int y = 0; y < surface->h; ++y)
        std::copy_n(static_cast<uint8_t*>(surface->pixels) + y * surface->pitch, row, &image.pixels[size_t(y) * row]);
    SDL_FreeSurface(surface);
    // Premultiplies: `i | 3` is the alpha of the same pixel, which is left as it is. 200 at alpha
    // 128 becomes (200 * 128 + 127) / 255 = 100. So averages in fitted() take no colour from clear
    // pixels.
    for (size_t i = 0; i < image.pixels.size(); ++i)
        if (i % 4 < 3) image.pixels[i] = uint8_t((image.pixels[i] * image.pixels[i | 3] + 127) / 255);
    return image;
}

/// Cut to the form of the size, and made smaller; drawing makes it larger. Faces are in the upper part of a portrait.
/// Of key art, which has them in the middle and whose left is calm, the right side goes first.
static Image fitted(const Image& from, glm::ivec2 size, bool isKeyArt) {
    // Source pixels for one of the result; the smaller ratio cuts away the least. 1000x800 for
    // 200x400 gives min(5, 2) = 2, so 400x800 is kept and 300 go on the left and on the right.
    float scale = std::min(float(from.width) / float(size.x), float(from.height) / float(size.y));
    Vector2 part = Vector2(size) * scale, left = Vector2(from.width, from.height) - part;
    Vector2 start = left * (isKeyArt ? Vector2(0, 0.5f) : Vector2(0.5f, 0.3f));
    // A source that is too small is only cut: 100x100 for 200x100 has scale 0.5 and comes out as
    // 100x50.
    if (scale < 1) {
        size = part;
        scale = 1;
    }
    Image out{size.x, size.y, std::vector<uint8_t>(size_t(size.x) * size_t(size.y) * 4)};
    auto texel = [](float at, int most) { return std::clamp(int(at), 0, most - 1); };
    for (int y = 0; y < size.y; ++y) {
        int top = texel(start.y + float(y) * scale, from.height),
            bottom = texel(start.y + float(y + 1) * scale, from.height);
        for (int x = 0; x < size.x; ++x) {
            int first = texel(start.x + float(x) * scale, from.width),
                last = texel(start.x + float(x + 1) * scale, from.width);
            int sum[4] = {}, count = 0;
            // At least one row and one column are taken, so `count` is never 0.
            for (int j = top; j < std::max(bottom, top + 1); ++j)
                for (int i = first; i < std::max(last, first + 1); ++i, ++count)
                    for (int c = 0; c < 4; ++c) sum[c] += from.pixels[size_t((j * from.width + i) * 4 + c)];
            for (int c = 0; c < 4; ++c) out.pixels[size_t((y * size.x + x) * 4 + c)] = uint8_t(sum[c] / count);
        }
    }
    return out;
}

static std::string iconFile(const std::string& name) {
    return "Images/" + (name.find('/') == name.npos ? "Interface/ic_" + name : name) + ".svg";
}

// Widgets ask again whenever anything about them changes, so the disk is asked once for each name.

static const std::string& pictureFile(const std::string& name) {
    // A name without a file is kept too, as an empty string. Of several endings the first in the
    // list wins.
    static std::unordered_map<std::string, std::string> files;
    auto [known, isNew] = files.try_emplace(name);
    std::string& file = known->second;
    if (isNew)
        for (const char* ending : {".png", ".jpg", ".svg"})
            if (file.empty() && !resources::find("Images/" + name + ending).empty()) file = "Images/" + name + ending;
    return file;
}

bool Images::hasIcon(const std::string& name) const {
    static std::unordered_map<std::string, bool> known;
    auto [icon, isNew] = known.try_emplace(name);
    if (isNew) icon->second = !resources::find(iconFile(name)).empty();
    return icon->second;
}

bool Images::hasPicture(const std::string& name) const {
    return painters.contains(name.substr(0, name.find('/'))) || !pictureFile(name).empty();
}

/// What the head of a PNG or JPEG file says of its size; to read all of it would take too long. A drawing has any.
static glm::ivec2 sizeOf(const std::string& file, glm::ivec2 otherwise) {
    std::ifstream in(resources::find(file), std::ios::binary);
    auto number = [&](int bytes) {
        int value = 0;
        while (bytes-- > 0) value = value << 8 | in.get();
        return value;
    };
    constexpr int pngSizeAt = 16, jpegFirstSegment = 2, frameMarker = 0xFFC0, lastFrameMarker = 0xFFC2;
    if (file.ends_with(".png")) {
        in.seekg(pngSizeAt);
        const int width = number(4);
        return {width, number(4)};
    }
    if (!file.ends_with(".jpg")) return otherwise;
    in.seekg(jpegFirstSegment);
    while (in) {
        // A segment's length includes its own two bytes, so length - 2 more lead to the next
        // marker. If no frame comes, reading fails at the end of the file and that ends the loop.
        const int marker = number(2), length = number(2);
        if (marker < frameMarker || marker > lastFrameMarker) {
            in.seekg(length - 2, std::ios::cur);
            continue;
        }
        in.get();  // bits of a colour
        const int height = number(2);
        return {number(2), height};
    }
    return otherwise;
}

Vector2 Images::fitInto(Vector2 room, const std::string& picture) {
    const std::string file = pictureFile(picture);
    if (file.empty()) return room;
    // The smaller scale shows it whole: 800x400 in a room of 400x300 gives min(0.5, 0.75), so
    // 400x200.
    const Vector2 size = sizeOf(file, room), scale = room / size;
    return size * std::min(scale.x, scale.y);
}

std::string Images::pictureFor(const std::string& language, const std::string& name) {
    std::string twin = name + "_" + language;
    return pictureFile(twin).empty() ? name : twin;
}

Atlas::Id Images::icon(const std::string& name, int size) {
    Atlas::Id& id = known[name + '@' + std::to_string(size)];
    if (id) return id;
    return id = atlas.add(Sprite::Masks, [file = iconFile(name), size] {
        Image image = load(file, {size, size});
        size_t count = image.pixels.size() / 4;
        // Only alpha counts in a mask. It can be gathered in place because i is never beyond i * 4
        // + 3, the byte being read.
        for (size_t i = 0; i < count; ++i) image.pixels[i] = image.pixels[i * 4 + 3];
        return image;
    });
}

Atlas::Id Images::picture(const std::string& name, glm::ivec2 size) {
    // The x in the key keeps pictures apart from icons, which share the map.
    Atlas::Id& id = known[name + '@' + std::to_string(size.x) + 'x' + std::to_string(size.y)];
    if (id) return id;
    if (auto found = painters.find(name.substr(0, name.find('/'))); found != painters.end()) {
        Atlas::Paint paint;
        // The painter is called here; what goes to the atlas is the function it returns. A name
        // without a slash reaches it whole, since npos + 1 is 0.
        guarded([&] { return "picture " + name; },
                [&] { paint = found->second(name.substr(name.find('/') + 1), size); });
        return id = atlas.add(Sprite::Pictures, paint, true);
    }
    auto paint = [file = pictureFile(name), size] {
        return fitted(load(file, size), size, file.starts_with("Images/Levels/"));
    };
    return id = atlas.add(Sprite::Pictures, paint, true);
}

int Shape::border() const {
    // Cuts of 8 with a line of 1 need 8 + 1 + 2 = 11. A glow's reach is not included; painted()
    // and Painter::shape() add it themselves.
    return int(std::ceil(std::max({cut[0], cut[1], cut[2], cut[3], 1.f}) + std::max(0.f, line))) + 2;
}

static Image painted(const Shape& shape) {
    float outside = std::max(0.f, -shape.line);  // a glow needs room around the shape
    // The last 2 are the pixels between the borders, which may be stretched.
    int side = shape.border() * 2 + int(outside) * 2 + 2;
    float inner = float(side) - 2 * outside;
    Image image{side, side, std::vector<uint8_t>(size_t(side * side))};
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            float left = float(x) + 0.5f - outside, top = float(y) + 0.5f - outside, right = inner - left,
                  bottom = inner - top;
            float inside = std::min({left, top, right, bottom});
            // left + top = cut is the slanted edge, and 0.7071 turns the difference into a
            // distance at right angles to it. With a cut of 8, the point 2.5, 2.5 gives (5 - 8) *
            // 0.7071 = -2.1, which is outside.
            float corner[] = {left + top, right + top, right + bottom, left + bottom};
            for (size_t i = 0; i < 4; ++i) inside = std::min(inside, (corner[i] - shape.cut[i]) * 0.7071f);
            float mask = std::clamp(inside + 0.5f, 0.f, 1.f);
            // Takes away the same shape made smaller by the line's width, which leaves the rim.
            if (shape.line > 0) mask -= std::clamp(inside + 0.5f - shape.line, 0.f, 1.f);
            // The glow lies outside the shape and fades with the square: halfway out it is at a
            // quarter.
            if (shape.line < 0) mask = (1 - mask) * std::pow(std::max(0.f, 1 + inside / outside), 2.f);
            image.pixels[size_t(y * side + x)] = uint8_t(mask * 255 + 0.5f);
        }
    return image;
}

Atlas::Id Images::shape(const Shape& shape) {
    Atlas::Id& id = shapes[shape];
    return id ? id : id = atlas.add(Sprite::Masks, [shape] { return painted(shape); });
}

}  // namespace ui
