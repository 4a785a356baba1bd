#pragma once

#include <array>
#include <compare>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include <glm/common.hpp>

#include "engine/interface/values.h"

namespace ui {
/// A size in whole pixels.
using Pixels = glm::ivec2;

/// A place on one of the atlas's two pages, in texels.
struct Sprite {
    enum Page : uint8_t { Masks, Pictures } page = Masks;
    int x = 0, y = 0, w = 0, h = 0;
};

/// Straight colours, 4 bytes a pixel; masks use 1 byte.
struct Image {
    int w = 0, h = 0;
    std::vector<uint8_t> pixels;
};

/// A rectangle with cut corners, in pixels: the base of every panel.
struct Shape {
    std::array<float, 4> cut{};  // top left, top right, bottom right, bottom left
    float line = 0;              // above 0: only an edge this wide; below 0: a soft glow this far around it
    auto operator<=>(const Shape&) const = default;
    /// The part that a nine-slice must not stretch.
    int border() const;
};

/// Every small picture of the interface: panel shapes, icons, glyphs, portraits. The processor paints them when they
/// are first drawn, exactly as large as the screen shows them, so they are always sharp. When a page is full, what was
/// not drawn lately makes room, and is painted again when somebody draws it. Needs no screen.
class Atlas {
public:
    using Id = uint32_t;  // 0: nothing
    using Paint = std::function<Image()>;
    struct Page {
        Page(int size, int channels);
        int size, channels;
        std::unique_ptr<uint8_t, void (*)(void*)> pixels;
        int dirtyFrom = 0, dirtyTo = 0;  // rows to upload
    };

    /// "hull" is Interface/ic_hull; "Turrets/ic_rail" is a path. What does not exist stays empty, and is logged once.
    Id icon(const std::string& name, int size);
    /// A portrait or photo, cut to the size; or a painter's, if the name begins with its word: "ship/player_orca".
    Id picture(const std::string& name, Pixels size);
    Id shape(const Shape&);
    Id add(Sprite::Page, Paint);
    /// Paints somebody else's pictures; `size` is in pixels.
    void paintWith(const std::string& word, std::function<Image(const std::string& name, Pixels size)> painter) {
        painters[word] = std::move(painter);
    }
    bool hasIcon(const std::string& name) const;
    bool hasPicture(const std::string& name) const;
    /// Where it is now. Valid until the next call.
    const Sprite& at(Id);
    void beginFrame() { ++frame; }
    /// How much of a page is taken, 0 to 1.
    float filled(Sprite::Page) const;

    std::array<Page, 2> pages{Page(2048, 1), Page(2048, 4)};

private:
    struct Entry {
        Sprite sprite;
        Paint paint;
        int used = 0;
        bool there = false;
    };
    struct Span {
        int x, w;
    };
    struct Shelf {
        int y, h;
        std::vector<Span> free;
    };
    bool place(Sprite&, int w, int h);
    bool findRoom(Sprite&, int w, int h);
    void freeUnused(Sprite::Page, int frames);
    void paint(Entry&);

    std::map<std::string, std::function<Image(const std::string&, Pixels)>> painters;
    std::unordered_map<std::string, Id> named;
    std::map<Shape, Id> shapes;
    std::vector<Entry> entries{1};
    std::array<std::vector<Shelf>, 2> shelves;
    int frame = 1;
};
}  // namespace ui
