/*
 * Turns text in UTF-8 into glyphs with their advances, using HarfBuzz for the shaping and FreeType
 * for the shapes. place() cuts the text into runs that one file can draw, shapes each, and gets
 * its glyphs from glyph(), which registers a distance field with the atlas. Files are opened when
 * first needed and stay open until the destructor. The atlas paints later with these open faces,
 * so it must not paint such a glyph once Fonts is gone. set() has to name the fonts before place()
 * can find them.
 */
#include "engine/interface/look/fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ft.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <unordered_map>

#include "engine/files/resources.h"
#include "engine/interface/look/distance_field.h"

namespace ui {

struct Fonts::Library {
    FT_Library ft = nullptr;
    hb_buffer_t* buffer = hb_buffer_create();
};

// FreeType reads from `content` without copying it, so the bytes must live as long as `ft`. The
// glyphs lie in a map whose elements do not move as it grows, which keeps the pointers in
// PlacedGlyph valid.
struct Fonts::Face {
    std::string content;
    FT_Face ft = nullptr;
    hb_font_t* hb = nullptr;
    std::unordered_map<uint32_t, Glyph> glyphs;
};

// The text must not be empty. The first byte tells the length, and the mask leaves its payload:
// for the bytes C3 A9, C3 gives 3, and 3 << 6 | 0x29 is E9, "é". A character cut off by the end of
// the text takes only the bytes that are left.
uint32_t nextCharacter(std::string_view& text) {
    auto first = uint8_t(text[0]);
    size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    uint32_t character = length == 1 ? first : first & (0xFFu >> (length + 1));
    for (size_t i = 1; i < length && i < text.size(); ++i) character = character << 6 | (uint8_t(text[i]) & 0x3F);
    text.remove_prefix(std::min(length, text.size()));
    return character;
}

Fonts::Fonts(Atlas& atlas) : atlas(atlas), library(std::make_unique<Library>()) {
    if (FT_Init_FreeType(&library->ft)) throw std::runtime_error("FreeType does not start");
}

Fonts::~Fonts() {
    // The faces go before the library they belong to. The HarfBuzz font holds a reference of its
    // own to the face, so both must be given back.
    for (auto& [file, face] : faces) {
        hb_font_destroy(face->hb);
        FT_Done_Face(face->ft);
    }
    hb_buffer_destroy(library->buffer);
    FT_Done_FreeType(library->ft);
}

static std::string pathOf(const std::string& file) { return "Interface/fonts/" + file; }

void Fonts::set(std::map<std::string, std::vector<std::string>> files) {
    // All files are checked before anything is replaced, so after a throw the earlier fonts still
    // stand.
    for (auto& [font, chain] : files)
        for (const std::string& file : chain)
            if (resources::find(pathOf(file)).empty()) throw std::runtime_error("there is no font " + pathOf(file));
    fonts = std::move(files);
}

Fonts::Face& Fonts::face(const std::string& file) {
    if (auto known = faces.find(file); known != faces.end()) return *known->second;
    auto face = std::make_unique<Face>();
    face->content = resources::require(pathOf(file));
    auto* bytes = reinterpret_cast<const FT_Byte*>(face->content.data());
    if (FT_New_Memory_Face(library->ft, bytes, FT_Long(face->content.size()), 0, &face->ft))
        throw std::runtime_error(file + " is no font");
    // A width of 0 means the same as the height. The size must be set before the HarfBuzz font is
    // made, because that takes its scale from the face.
    FT_Set_Pixel_Sizes(face->ft, 0, pixels);
    face->hb = hb_ft_font_create_referenced(face->ft);
    // The glyphs are loaded without hinting too, so advances and shapes agree.
    hb_ft_font_set_load_flags(face->hb, FT_LOAD_NO_HINTING);
    return *(faces[file] = std::move(face));
}

static Image render(FT_Face face, uint32_t index) {
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING) || FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL))
        return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    // Copied row by row, since the rows of FreeType may be padded: pitch can differ from width.
    Image mask{int(bitmap.width), int(bitmap.rows), std::vector<uint8_t>(size_t(bitmap.width) * bitmap.rows)};
    for (size_t y = 0; y < bitmap.rows; ++y)
        std::copy_n(bitmap.buffer + long(y) * bitmap.pitch, bitmap.width, &mask.pixels[y * bitmap.width]);
    return distanceField(mask, Fonts::reach);
}

const Glyph& Fonts::glyph(Face& face, uint32_t index) {
    // A space gets an entry as well, with sprite 0, so it is not loaded again each time.
    auto [entry, isNew] = face.glyphs.try_emplace(index);
    Glyph& glyph = entry->second;
    if (!isNew) return glyph;
    if (FT_Load_Glyph(face.ft, index, FT_LOAD_NO_HINTING) || !face.ft->glyph->outline.n_points)
        return glyph;  // a space
    FT_BBox box;
    FT_Outline_Get_CBox(&face.ft->glyph->outline, &box);
    constexpr float unitsOfTexel = 64;
    // FreeType counts in 64ths of a texel with y upwards, here y goes down. With xMin 100 and yMax
    // 2200 the corner is at 1 and -35, and the reach of 6 around the letter moves it to -5 and
    // -41.
    glyph.offset =
        Vector2(std::floor(float(box.xMin) / unitsOfTexel), -std::ceil(float(box.yMax) / unitsOfTexel)) - float(reach);
    glyph.sprite = atlas.add(Sprite::Masks, [ft = face.ft, index] { return render(ft, index); });
    return glyph;
}

// Opens the files only as far as the search goes. If none has the character, the first file draws
// its sign for a missing one, so the chain must not be empty.
Fonts::Face& Fonts::faceFor(const std::vector<std::string>& files, uint32_t character) {
    for (const std::string& file : files)
        if (Face& candidate = face(file); FT_Get_Char_Index(candidate.ft, character)) return candidate;
    return face(files.front());
}

/// Marks that every font has: among Chinese characters they are as wide as those, and dots stand halfway up.
static bool isShared(uint32_t character) { return isOneOf(U"“”‘’…—", character); }

static uint32_t firstChinese(std::string_view text) {
    while (!text.empty())
        if (uint32_t character = nextCharacter(text); isChinese(character)) return character;
    return 0;
}

std::vector<PlacedGlyph> Fonts::place(const std::string& font, std::string_view text) {
    auto found = fonts.find(font);
    if (found == fonts.end()) throw std::runtime_error("there is no font '" + font + "'");
    // Figures of equal width on, ligatures off, both for the whole text.
    static const hb_feature_t features[] = {{HB_TAG('t', 'n', 'u', 'm'), 1, 0, ~0u},
                                            {HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u}};
    // Shared marks are looked up as if they were this character, so quotes around Chinese words
    // come from the same file as the words.
    const uint32_t chinese = firstChinese(text);
    std::vector<PlacedGlyph> placed;
    for (size_t from = 0, to = 0; from < text.size(); from = to) {  // the longest run that one file can draw
        Face* face = nullptr;
        for (std::string_view rest = text.substr(from); !rest.empty();) {
            // Set before the character is read, so that a change of file ends the run in front of
            // it. In "ab你" with two files, the runs are bytes 0 to 2 and 2 to 5. The first
            // character is always taken, so the outer loop moves on.
            to = text.size() - rest.size();
            uint32_t character = nextCharacter(rest);
            Face* next = &faceFor(found->second, chinese && isShared(character) ? chinese : character);
            if (face && next != face) break;
            face = next;
            to = text.size() - rest.size();
        }
        hb_buffer_clear_contents(library->buffer);
        // HarfBuzz gets the whole text and the range in it: it sees what stands around the run,
        // and its clusters are byte positions in the whole text.
        hb_buffer_add_utf8(library->buffer, text.data(), int(text.size()), unsigned(from), int(to - from));
        hb_buffer_guess_segment_properties(library->buffer);
        hb_shape(face->hb, library->buffer, features, 2);
        unsigned count;
        const hb_glyph_info_t* info = hb_buffer_get_glyph_infos(library->buffer, &count);
        const hb_glyph_position_t* position = hb_buffer_get_glyph_positions(library->buffer, nullptr);
        for (unsigned i = 0; i < count; ++i) {
            std::string_view character = text.substr(info[i].cluster);
            // Advances come in 64ths of a texel at 48 texels an em, so 1536 becomes 0.5 em.
            placed.push_back({&glyph(*face, info[i].codepoint), float(position[i].x_advance) / (64 * pixels),
                              nextCharacter(character), info[i].cluster});
        }
    }
    return placed;
}

}  // namespace ui
