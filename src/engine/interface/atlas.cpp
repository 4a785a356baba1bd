/*
 * Hands out ids for small pictures and paints each into one of two pages in memory when at() first
 * needs it. icon(), picture() and shape() look a request up and, if it is new, add() an entry with
 * a closure that can make the picture. at() marks the entry as used in this frame; paint() runs
 * the closure, gets room from place() and copies the pixels in. Pages are cut into shelves from
 * top to bottom and shelves into free spans. When nothing fits, entries unused for a while give up
 * their room; beginFrame() counts the frames.
 */
#include "engine/interface/atlas.h"

#include <SDL_image.h>
#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/files/resources.h"

namespace ui {
Atlas::Page::Page(int size, int channels)
    : size(size),
      channels(channels),
      pixels(static_cast<uint8_t*>(std::calloc(size_t(size) * size_t(size), size_t(channels))), std::free) {}

// --- Files ---

/// `size` counts for drawings alone.
static Image load(const std::string& file, Pixels size) {
    std::string content = resources::require(file);
    // SDL reads straight from `content` without a copy, so the string has to live until the
    // picture is decoded.
    SDL_RWops* source = SDL_RWFromConstMem(content.data(), int(content.size()));
    SDL_Surface* raw = file.ends_with(".svg") ? IMG_LoadSizedSVG_RW(source, size.x, size.y) : IMG_Load_RW(source, 0);
    SDL_RWclose(source);
    if (!raw) throw ContentError(file + " is no picture: " + IMG_GetError());
    SDL_Surface* surface = SDL_ConvertSurfaceFormat(raw, SDL_PIXELFORMAT_RGBA32, 0);
    Image image{surface->w, surface->h, std::vector<uint8_t>(size_t(surface->w) * size_t(surface->h) * 4)};
    // Row by row, because a surface's pitch may be wider than its pixels.
    for (int y = 0; y < surface->h; ++y)
        std::copy_n(static_cast<uint8_t*>(surface->pixels) + y * surface->pitch, surface->w * 4, &image.pixels[size_t(y * surface->w) * 4]);
    SDL_FreeSurface(raw);
    SDL_FreeSurface(surface);
    return image;
}
/// Fills the size; what is too wide is cut at both sides, key art from the left, because its top left is calm.
static Image fitted(const Image& from, Pixels size, bool keyArt) {
    // Source texels per output pixel; the smaller ratio leaves no gap. 400 x 300 into 100 x 100
    // gives 3, so 100 texels of width are too many: `left` is 50, or 100 for key art.
    const float scale = std::min(float(from.w) / float(size.x), float(from.h) / float(size.y));
    const float left = (float(from.w) - float(size.x) * scale) * (keyArt ? 1.f : .5f), top = (float(from.h) - float(size.y) * scale) * .3f;
    Image out{size.x, size.y, std::vector<uint8_t>(size_t(size.x) * size_t(size.y) * 4)};
    const auto clamped = [](float v, int most) { return std::clamp(int(v), 0, most - 1); };
    for (int y = 0; y < size.y; ++y) {
        // y0 is at most from.h - 1 and y1 at least one more, so a pixel averages one texel or more
        // even when the picture is enlarged, and the division below is never by zero.
        const int y0 = clamped(top + float(y) * scale, from.h), y1 = std::max(y0 + 1, clamped(top + float(y + 1) * scale, from.h));
        for (int x = 0; x < size.x; ++x) {
            const int x0 = clamped(left + float(x) * scale, from.w), x1 = std::max(x0 + 1, clamped(left + float(x + 1) * scale, from.w));
            int sum[4] = {};
            for (int j = y0; j < y1; ++j)
                for (int i = x0; i < x1; ++i)
                    for (int c = 0; c < 4; ++c) sum[c] += from.pixels[(size_t(j) * size_t(from.w) + size_t(i)) * 4 + size_t(c)];
            for (int c = 0; c < 4; ++c)
                out.pixels[(size_t(y) * size_t(size.x) + size_t(x)) * 4 + size_t(c)] = uint8_t(sum[c] / ((y1 - y0) * (x1 - x0)));
        }
    }
    return out;
}

/// "hull" is an icon of the interface; "Turrets/ic_rail" is a path.
static std::string iconFile(const std::string& name) {
    return "Images/" + (name.find('/') == std::string::npos ? "Interface/ic_" + name : name) + ".svg";
}

static std::string pictureFile(const std::string& name) {
    // The order decides when several files share a name.
    for (const char* ending : {".png", ".jpg", ".svg"})
        if (std::string file = "Images/" + name + ending; !resources::find(file).empty()) return file;
    return "";
}

bool Atlas::hasIcon(const std::string& name) const { return !resources::find(iconFile(name)).empty(); }

bool Atlas::hasPicture(const std::string& name) const {
    return painters.contains(name.substr(0, name.find('/'))) || !pictureFile(name).empty();
}

Atlas::Id Atlas::icon(const std::string& name, int size) {
    // Icon keys end like "@24", picture keys like "@24x24", so both can share `named`. A new key
    // starts at 0, which means not added yet.
    Id& id = named[name + '@' + std::to_string(size)];
    if (id) return id;
    return id = add(Sprite::Masks, [file = iconFile(name), size] {
               Image i = load(file, {size, size});
               // Packs the alpha bytes to the front, one per pixel as the mask page wants them. In
               // place this works because the read position is ahead of the write position.
               for (size_t k = 0; k < size_t(i.w) * size_t(i.h); ++k) i.pixels[k] = i.pixels[k * 4 + 3];
               return i;
           });
}

Atlas::Id Atlas::picture(const std::string& name, Pixels size) {
    Id& id = named[name + '@' + std::to_string(size.x) + 'x' + std::to_string(size.y)];
    if (id) return id;
    // The closure refers to the painter inside the map, so a painter set later under the same word
    // also does the repainting.
    if (const auto painter = painters.find(name.substr(0, name.find('/'))); painter != painters.end())
        return id = add(Sprite::Pictures,
                        [&paint = painter->second, own = name.substr(name.find('/') + 1), size] { return paint(own, size); });
    return id = add(Sprite::Pictures, [name, size] { return fitted(load(pictureFile(name), size), size, name.starts_with("Levels/")); });
}

// --- Shapes ---

int Shape::border() const { return int(std::ceil(std::max({cut[0], cut[1], cut[2], cut[3], 1.f}) + std::abs(line))) + 2; }

static Image painted(const Shape& shape) {
    const float outside = std::max(0.f, -shape.line);  // a glow needs room around the shape
    // Both borders, the room for the glow and 2 texels of middle to stretch: a cut of 8 without a
    // line has a border of 10 and gives 22.
    const int n = shape.border() * 2 + int(outside) * 2 + 2;
    Image image{n, n, std::vector<uint8_t>(size_t(n) * size_t(n))};
    for (int y = 0; y < n; ++y)
        for (int x = 0; x < n; ++x) {
            // Distances from the pixel's centre to the four sides, negative outside the shape.
            const float l = float(x) + .5f - outside, t = float(y) + .5f - outside, r = float(n) - 2 * outside - l,
                        b = float(n) - 2 * outside - t;
            float inside = std::min({l, t, r, b});
            const float corner[] = {l + t, r + t, r + b, l + b};
            // The distance to the slanted edge, .7071 being the diagonal's share. With a cut of 8,
            // the point l = t = 3 gets -1.4 and so lies outside.
            for (size_t c = 0; c < 4; ++c) inside = std::min(inside, (corner[c] - shape.cut[c]) * .7071f);
            float mask = std::clamp(inside + .5f, 0.f, 1.f);
            // Takes away the same shape made smaller by the line's width, which leaves the ring.
            if (shape.line > 0) mask -= std::clamp(inside + .5f - shape.line, 0.f, 1.f);
            // Full at the edge, a quarter halfway out, nothing at the distance `outside`; the
            // shape itself stays empty.
            if (shape.line < 0) mask = (1 - mask) * std::pow(std::max(0.f, 1 + inside / outside), 2.f);
            image.pixels[size_t(y) * size_t(n) + size_t(x)] = uint8_t(mask * 255 + .5f);
        }
    return image;
}

Atlas::Id Atlas::shape(const Shape& shape) {
    Id& id = shapes[shape];
    return id ? id : id = add(Sprite::Masks, [shape] { return painted(shape); });
}

// --- Room ---

Atlas::Id Atlas::add(Sprite::Page page, Paint paint) {
    // `entries` begins with one blank entry, so the first id is 1 and 0 stays free for nothing.
    entries.push_back({{page}, std::move(paint), 0, false});
    return Id(entries.size() - 1);
}

const Sprite& Atlas::at(Id id) {
    Entry& e = entries[id];
    // Protects it for this frame: even the strictest pass of place() spares what was used in the
    // current one.
    e.used = frame;
    if (!e.there) paint(e);
    return e.sprite;
}

void Atlas::paint(Entry& e) {
    // `e` points into `entries`, so a painter must not add to this atlas while it runs.
    if (!e.paint) return;
    e.there = true;  // also when it fails: it is tried once
    Image image;
    guarded([] { return "interface picture"; }, [&] { image = e.paint(); });
    Sprite s{e.sprite.page};
    // The sprite keeps width 0, and freeUnused() passes over such entries, so this one is not
    // tried again.
    if (image.w <= 0 || !place(s, image.w, image.h)) return;
    Page& page = pages[s.page];
    const size_t texel = size_t(page.channels), row = size_t(image.w) * texel;
    for (int y = -1; y <= s.h; ++y) {  // with the empty frame around it, where something older may have been
        uint8_t* to = page.pixels.get() + (size_t(s.y + y) * size_t(page.size) + size_t(s.x - 1)) * texel;
        std::fill_n(to, row + 2 * texel, uint8_t(0));
        if (y >= 0 && y < s.h) std::copy_n(&image.pixels[size_t(y) * row], row, to + texel);
    }
    // Half open, and dirtyTo 0 means that no rows wait, so it is tested before the next line
    // raises it. A sprite at y 1, 10 high, marks rows 0 to 12.
    page.dirtyFrom = page.dirtyTo ? std::min(page.dirtyFrom, s.y - 1) : s.y - 1;
    page.dirtyTo = std::max(page.dirtyTo, s.y + s.h + 1);
    e.sprite = s;
}

bool Atlas::place(Sprite& s, int w, int h) {
    if (findRoom(s, w, h)) return true;
    // What has been idle longest goes first; recent pictures are given up when that was not
    // enough.
    for (int frames : {600, 60, 1}) {
        freeUnused(s.page, frames);
        if (findRoom(s, w, h)) return true;
    }
    logError("interface", "atlas page " + std::to_string(s.page) + " has no room for " + std::to_string(w) + " x " + std::to_string(h));
    return false;
}

/// Shelves hold things of about the same height. One texel around each stays empty, because filtering reads it.
bool Atlas::findRoom(Sprite& s, int w, int h) {
    std::vector<Shelf>& all = shelves[s.page];
    const int size = pages[s.page].size, wide = w + 2, high = h + 2;
    const auto take = [&](Shelf& shelf) {
        const auto span = std::find_if(shelf.free.begin(), shelf.free.end(), [&](const Span& f) { return f.w >= wide; });
        if (span == shelf.free.end()) return false;
        s = {s.page, span->x + 1, shelf.y + 1, w, h};
        span->x += wide;
        span->w -= wide;
        return true;
    };
    // A thing 20 high needs 22 and takes shelves of 22 to 29, so that small things do not waste
    // tall shelves.
    for (Shelf& shelf : all)
        if (shelf.h >= high && shelf.h <= high + high / 4 + 2 && take(shelf)) return true;
    // The new shelf goes below the last one, which relies on `all` being sorted by y. Heights are
    // rounded up to fours, 22 to 24.
    const int top = all.empty() ? 0 : all.back().y + all.back().h, height = (high + 3) / 4 * 4;
    if (top + height <= size && wide <= size) {
        all.push_back({top, height, {{0, size}}});
        return take(all.back());
    }
    for (size_t i = 0; i < all.size(); ++i)  // an empty shelf may be cut anew
        if (all[i].h >= high && all[i].free.size() == 1 && all[i].free[0].w == size) {
            if (all[i].h - high > 8) {
                // Inserted before the height shrinks, because the rest is computed from the old
                // height, and right behind its shelf to keep the order.
                all.insert(all.begin() + long(i) + 1, Shelf{all[i].y + high, all[i].h - high, {{0, size}}});
                all[i].h = high;
            }
            return take(all[i]);
        }
    return false;
}

void Atlas::freeUnused(Sprite::Page page, int frames) {
    std::vector<Shelf>& all = shelves[page];
    for (Entry& e : entries) {
        if (!e.there || !e.paint || e.sprite.page != page || !e.sprite.w || e.used + frames > frame) continue;
        // This finds one for every placed sprite: sprites start one texel below their shelf's top,
        // and shelves in use are neither cut nor merged.
        Shelf& shelf = *std::find_if(all.begin(), all.end(), [&](const Shelf& s) { return s.y + 1 == e.sprite.y; });
        shelf.free.push_back({e.sprite.x - 1, e.sprite.w + 2});
        e.there = false;
        e.sprite = {page};
    }
    for (Shelf& shelf : all) {  // neighbours become one
        std::sort(shelf.free.begin(), shelf.free.end(), [](const Span& a, const Span& b) { return a.x < b.x; });
        std::vector<Span> merged;
        for (const Span& span : shelf.free)
            if (span.w && !merged.empty() && merged.back().x + merged.back().w == span.x) merged.back().w += span.w;
            else if (span.w) merged.push_back(span);
        shelf.free = std::move(merged);
    }
    const auto empty = [&](const Shelf& s) { return s.free.size() == 1 && s.free[0].w == pages[page].size; };
    // Joins empty neighbours so that taller things fit. After a merge `i` stays, so that a whole
    // run of them collapses into one.
    for (size_t i = 1; i < all.size();)
        if (empty(all[i]) && empty(all[i - 1])) all[i - 1].h += all[i].h, all.erase(all.begin() + long(i));
        else ++i;
}

float Atlas::filled(Sprite::Page page) const {
    float free = float(pages[page].size) * float(pages[page].size);
    for (const Shelf& shelf : shelves[page]) {
        free -= float(shelf.h) * float(pages[page].size);
        for (const Span& span : shelf.free) free += float(span.w) * float(shelf.h);
    }
    return 1 - free / float(pages[page].size) / float(pages[page].size);
}
}  // namespace ui
