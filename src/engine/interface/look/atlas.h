#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <future>
#include <optional>
#include <vector>

#include "engine/math/vector.h"

namespace ui {

/// A picture from the top left: 4 bytes a pixel or, for a mask, 1 byte. Colours are premultiplied: otherwise, what is
/// transparent would darken the edges of a picture that is shrunk or enlarged.
struct Image {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

/// A place on one of the atlas's two pages, in texels.
struct Sprite {
    enum Page : uint8_t { Masks, Pictures } page = Masks;
    int x = 0, y = 0, width = 0, height = 0;
};

/// All small pictures of the interface on two textures, so that one draw call shows everything. Each is painted by the
/// processor when it is first drawn. When a page is full, what was not drawn lately makes room, and is painted again
/// when somebody draws it. It needs no screen: a canvas copies what is new onto its textures.
class Atlas {
public:
    /// 0 is nothing.
    using Id = uint32_t;
    using Paint = std::function<Image()>;

    /// How long each side of a page is, in texels.
    static constexpr int pageSize = 2048;

    /// What is slow to paint may come a few frames late, if the game does not wait.
    Id add(Sprite::Page page, Paint paint, bool isSlow = false);
    /// Slow pictures are painted by a thread of their own, and the game goes on meanwhile.
    bool isHasty = false;
    /// Something that this frame draws is still on its way.
    bool isWaiting = false;
    /// Where the picture is now; of no size when it could not be painted. Valid until the next call.
    const Sprite& at(Id id);
    void beginFrame();
    /// For a canvas: calls it for each sprite that came since the last time, or for all that are there if the canvas is
    /// new. Their pixels include an empty frame of one texel, which a filtered texture reads.
    void copyNew(bool all, const std::function<void(const Sprite& framed, const uint8_t* pixels)>& copy);
    /// How much of a page is taken, 0 to 1.
    float filled(Sprite::Page page) const;

private:
    struct Entry {
        Sprite sprite;
        Paint paint;
        /// The pixels with their empty frame, as long as the sprite has a place.
        std::vector<uint8_t> pixels;
        int used = 0;
        bool there = false, isNew = false, isSlow = false;
        std::future<Image> coming;
    };
    struct Span {
        int x, width;
    };
    /// Things of about the same height stand side by side.
    struct Shelf {
        int y, height;
        std::vector<Span> free;
    };
    void paint(Entry& entry);
    /// The picture of an entry; none while it is on its way.
    std::optional<Image> painted(Entry& entry);
    static void leavePage(Entry& entry);
    bool place(Sprite& sprite);
    void tidy(Sprite::Page page);
    bool findRoom(Sprite& sprite);
    static bool isEmpty(const Shelf& shelf);
    void freeUnused(Sprite::Page page, int frames);

    std::vector<Entry> entries{1};
    std::array<std::vector<Shelf>, 2> shelves;
    /// Pages on which something found no room, because the rest lies too far apart.
    std::array<bool, 2> isScattered{};
    /// The frame in which each page was last tidied.
    std::array<int, 2> tidied{};
    int frame = 1;
    bool hasNew = false;
};

}  // namespace ui
