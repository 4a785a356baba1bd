/*
 * Packs small pictures onto two pages and paints each one when at() first asks for it. A page is
 * cut into shelves from top to bottom, and each shelf keeps a list of its free spans. at() marks
 * an entry as used in this frame, which protects its place when place() must clear others away.
 * beginFrame() has to run before the pictures of a frame are asked for: it moves the count on by
 * which age is measured, and tidies pages that had no room. copyNew() then hands the fresh pixels
 * to a canvas.
 */
#include "engine/interface/look/atlas.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/base/log.h"

namespace ui {

// The list starts with one empty entry, so the first Id is 1. Entries are not removed, and an Id
// stays good even while its picture has no place.
Atlas::Id Atlas::add(Sprite::Page page, Paint paint, bool isSlow) {
    entries.push_back({.sprite = {page}, .paint = std::move(paint), .pixels = {}, .isSlow = isSlow, .coming = {}});
    return Id(entries.size() - 1);
}

const Sprite& Atlas::at(Id id) {
    Entry& entry = entries[id];
    entry.used = frame;
    if (!entry.there && entry.paint) paint(entry);
    return entry.sprite;
}

void Atlas::beginFrame() {
    ++frame;
    isWaiting = false;
    // Done between frames, because sprites already handed out for a frame must not move.
    for (Sprite::Page page : {Sprite::Masks, Sprite::Pictures})
        if (std::exchange(isScattered[page], false)) tidy(page);
}

/// All sprites of the page that are still drawn find their places anew.
void Atlas::tidy(Sprite::Page page) {
    // The shelves and the entries must be reset together, or an entry would claim a place that is
    // given to another.
    shelves[page].clear();
    for (Entry& entry : entries)
        if (entry.sprite.page == page) leavePage(entry);
    tidied[page] = frame;
}

void Atlas::leavePage(Entry& entry) {
    entry.there = entry.isNew = false;
    entry.sprite = {entry.sprite.page};
    entry.pixels = {};
}

std::optional<Image> Atlas::painted(Entry& entry) {
    if (entry.isSlow && isHasty) {
        // The thread gets its own copy of the function, so add() may move the entries meanwhile.
        // Later calls only look whether it is ready, without waiting.
        if (!entry.coming.valid()) entry.coming = std::async(std::launch::async, entry.paint);
        if (entry.coming.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return {};
    }
    Image image;
    // A painting already begun is used even if isHasty was switched off since; get() then waits
    // for it. It also empties the future, so the picture can be painted again later.
    guarded([] { return "picture of the interface"; },
            [&] { image = entry.coming.valid() ? entry.coming.get() : entry.paint(); });
    return image;
}

/// The image with an empty frame around it, because something older may have been there.
static std::vector<uint8_t> framed(const Image& image, Sprite::Page page) {
    // For a picture 3 texels wide, a row has 12 bytes and a framed row 20. The vector starts as
    // zeros, which makes the frame empty.
    const size_t texel = page == Sprite::Pictures ? 4 : 1, row = size_t(image.width) * texel,
                 framedRow = row + 2 * texel;
    std::vector<uint8_t> pixels(framedRow * size_t(image.height + 2));
    for (size_t y = 0; y < size_t(image.height); ++y)
        std::copy_n(&image.pixels[y * row], row, &pixels[(y + 1) * framedRow + texel]);
    return pixels;
}

void Atlas::paint(Entry& entry) {
    const std::optional<Image> ready = painted(entry);
    isWaiting = isWaiting || !ready;
    // `there` is still false, so the next at() asks again.
    if (!ready) return;
    entry.there = true;  // also when it fails: it is tried once
    const Image& image = *ready;
    Sprite sprite{entry.sprite.page, 0, 0, image.width, image.height};
    if (image.width <= 0) return;
    if (!place(sprite)) {
        // If the page is going to be tidied, the entry is tried again afterwards. If not, it
        // counts as there, without a size, so the failure does not repeat with every call.
        entry.there = !isScattered[sprite.page];
        return;
    }
    entry.sprite = sprite;
    entry.pixels = framed(image, sprite.page);
    entry.isNew = hasNew = true;
}

void Atlas::copyNew(bool all, const std::function<void(const Sprite& framed, const uint8_t* pixels)>& copy) {
    // The exchange stands first so that the flag is cleared for a new canvas too.
    if (!std::exchange(hasNew, false) && !all) return;
    for (Entry& entry : entries) {
        if (!std::exchange(entry.isNew, false) && !all) continue;
        const auto& [page, x, y, width, height] = entry.sprite;
        if (width) copy({page, x - 1, y - 1, width + 2, height + 2}, entry.pixels.data());
    }
}

bool Atlas::place(Sprite& sprite) {
    if (findRoom(sprite)) return true;
    // Clears away as little as possible: first what was not drawn for 600 frames, and in the end
    // all that this frame has not drawn.
    for (int frames : {600, 60, 1}) {
        freeUnused(sprite.page, frames);
        if (findRoom(sprite)) return true;
    }
    // Tidying waits for the next beginFrame(). If the page was tidied in this very frame, it would
    // not help again.
    if (tidied[sprite.page] != frame) {
        isScattered[sprite.page] = true;
        return false;
    }
    logError("interface",
             "no room for a picture of " + std::to_string(sprite.width) + " x " + std::to_string(sprite.height));
    return false;
}

// Relies on freeUnused() joining neighbouring spans; a shelf in several pieces would not count as
// empty.
bool Atlas::isEmpty(const Shelf& shelf) { return shelf.free.size() == 1 && shelf.free[0].width == pageSize; }

/// One texel around each thing stays empty, because a filtered texture reads it.
bool Atlas::findRoom(Sprite& sprite) {
    std::vector<Shelf>& all = shelves[sprite.page];
    const int size = pageSize, width = sprite.width + 2, height = sprite.height + 2;
    auto take = [&](Shelf& shelf) {
        auto span = std::ranges::find_if(shelf.free, [&](const Span& free) { return free.width >= width; });
        if (span == shelf.free.end()) return false;
        sprite.x = span->x + 1;
        sprite.y = shelf.y + 1;
        span->x += width;
        span->width -= width;
        return true;
    };
    // A shelf may be a little too high, but not much: for a height of 20, from 20 to 27.
    for (Shelf& shelf : all)
        if (shelf.height >= height && shelf.height <= height + height / 4 + 2 && take(shelf)) return true;

    // New shelves are rounded up to a multiple of 4, 22 to 24, so that similar heights can share
    // them.
    int top = all.empty() ? 0 : all.back().y + all.back().height, newHeight = (height + 3) / 4 * 4;
    if (top + newHeight <= size && width <= size) {
        all.push_back({top, newHeight, {{0, size}}});
        return take(all.back());
    }
    for (size_t i = 0; i < all.size(); ++i) {  // an empty shelf may be cut anew
        if (all[i].height < height || !isEmpty(all[i])) continue;
        // A rest of up to 8 stays with the shelf. A larger one becomes a shelf right below, which
        // keeps the list in order from top to bottom, as all.back() and the joining of shelves
        // need it.
        if (int rest = all[i].height - height; rest > 8) {
            all.insert(all.begin() + long(i) + 1, Shelf{all[i].y + height, rest, {{0, size}}});
            all[i].height = height;
        }
        return take(all[i]);
    }
    return false;
}

void Atlas::freeUnused(Sprite::Page page, int frames) {
    std::vector<Shelf>& all = shelves[page];
    for (Entry& entry : entries) {
        const Sprite& sprite = entry.sprite;
        // With `frames` 60, something last drawn in frame 100 stays through frame 159 and goes in
        // 160.
        if (!entry.there || sprite.page != page || !sprite.width || entry.used + frames > frame) continue;
        // The shelf is surely found by its top, since only empty shelves are joined or cut.
        std::ranges::find(all, sprite.y - 1, &Shelf::y)->free.push_back({sprite.x - 1, sprite.width + 2});
        leavePage(entry);
    }
    for (Shelf& shelf : all) {  // neighbours become one
        std::ranges::sort(shelf.free, {}, &Span::x);
        std::vector<Span> merged;
        for (const Span& span : shelf.free) {
            if (!span.width) continue;
            if (!merged.empty() && merged.back().x + merged.back().width == span.x) merged.back().width += span.width;
            else merged.push_back(span);
        }
        shelf.free = std::move(merged);
    }
    // After joining, i stays, so that a whole row of empty shelves becomes one.
    for (size_t i = 1; i < all.size();) {
        if (isEmpty(all[i]) && isEmpty(all[i - 1])) {
            all[i - 1].height += all[i].height;
            all.erase(all.begin() + long(i));
        } else ++i;
    }
}

float Atlas::filled(Sprite::Page page) const {
    float all = float(pageSize) * float(pageSize), taken = 0;
    for (const Shelf& shelf : shelves[page]) {
        int free = 0;
        for (const Span& span : shelf.free) free += span.width;
        // Counts the full height of a shelf, also above sprites that are lower than it.
        taken += float(shelf.height) * float(pageSize - free);
    }
    return taken / all;
}

}  // namespace ui
