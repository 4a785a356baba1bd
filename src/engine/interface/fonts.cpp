/*
 * Turns text into placed glyphs: place() cuts it into runs that one font file can draw, HarfBuzz
 * shapes each run, and glyph() makes the pictures with FreeType. Files are opened and glyphs
 * rendered when first needed, and both are then kept until the end. The pictures are distance
 * fields of one fixed size in the atlas, which can ask for them again. All runs share one HarfBuzz
 * buffer, and each file has one FreeType glyph slot, so results have to be taken out before the
 * next use.
 */
#include "engine/interface/fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include <hb-ft.h>

#include "engine/files/resources.h"

namespace ui {
struct Fonts::Library {
    FT_Library ft = nullptr;
    hb_buffer_t* buffer = hb_buffer_create();
};
struct Fonts::Face {
    // FreeType reads the file from this memory without copying it, so it has to live as long as
    // the face.
    std::string content;
    FT_Face ft = nullptr;
    hb_font_t* hb = nullptr;
    // Callers keep pointers to these glyphs. An unordered_map does not move its elements when it
    // grows, so the pointers stay valid.
    std::unordered_map<uint32_t, Glyph> glyphs;
};

uint32_t nextCharacter(std::string_view& s) {
    const uint8_t c = uint8_t(s[0]);
    // The first byte tells the length, and its remaining low bits begin the number: E4 BD A0 has 3
    // bytes, E4 leaves 4, and six bits from each of the others make 0x4F60. The text must not be
    // empty; a sequence cut off at the end takes what is left.
    const size_t n = c < 0x80 ? 1 : c < 0xE0 ? 2 : c < 0xF0 ? 3 : 4;
    uint32_t character = n == 1 ? c : c & (0xFFu >> (n + 1));
    for (size_t i = 1; i < n && i < s.size(); ++i) character = character << 6 | (uint8_t(s[i]) & 0x3F);
    s.remove_prefix(std::min(n, s.size()));
    return character;
}

Fonts::Fonts(Atlas& atlas) : atlas(atlas), library(std::make_unique<Library>()) {
    if (FT_Init_FreeType(&library->ft)) throw std::runtime_error("FreeType does not start");
    const FT_Int spread = reach;
    // "bsdf" is FreeType's renderer from bitmap to distance field, the one that render() reaches
    // by drawing the plain bitmap first.
    FT_Property_Set(library->ft, "bsdf", "spread", &spread);
}

Fonts::~Fonts() {
    for (auto& [file, face] : faces) {
        // The HarfBuzz font holds a reference to the face, and faces belong to the library, so
        // they go in this order.
        hb_font_destroy(face->hb);
        FT_Done_Face(face->ft);
    }
    hb_buffer_destroy(library->buffer);
    FT_Done_FreeType(library->ft);
}

void Fonts::add(const std::string& name, const std::vector<std::string>& files) { fonts[name] = files; }

Fonts::Face& Fonts::face(const std::string& file) {
    std::unique_ptr<Face>& face = faces[file];
    if (face) return *face;
    face = std::make_unique<Face>();
    face->content = resources::require("Interface/fonts/" + file);
    auto* bytes = reinterpret_cast<const FT_Byte*>(face->content.data());
    if (FT_New_Memory_Face(library->ft, bytes, FT_Long(face->content.size()), 0, &face->ft)) throw ContentError(file + " is no font");
    FT_Set_Pixel_Sizes(face->ft, 0, pixels);
    // HarfBuzz takes its scale from the face, so the size must have been set before. The loading
    // flags match those in render(), so that advances and pictures both go without hinting.
    face->hb = hb_ft_font_create_referenced(face->ft);
    hb_ft_font_set_load_flags(face->hb, FT_LOAD_NO_HINTING);
    return *face;
}

/// The outline is rendered first and measured then: three times faster than from the outline itself.
static bool render(FT_Face face, uint32_t index) {
    // A blank has no outline points and gives false, as does any failure of FreeType.
    return !FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING) && face->glyph->outline.n_points &&
           !FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) && !FT_Render_Glyph(face->glyph, FT_RENDER_MODE_SDF);
}

static Image copied(const FT_Bitmap& b) {
    Image image{int(b.width), int(b.rows), std::vector<uint8_t>(size_t(b.width) * b.rows)};
    // Rows in the bitmap are pitch bytes apart, which may be more than the width, so they are
    // copied one by one.
    for (unsigned y = 0; y < b.rows; ++y) std::copy_n(b.buffer + int(y) * b.pitch, b.width, &image.pixels[size_t(y) * b.width]);
    return image;
}

const Glyph& Fonts::glyph(Face& f, uint32_t index) {
    const auto [it, fresh] = f.glyphs.try_emplace(index);
    // A glyph without a picture keeps its empty entry, so it is not rendered again for every text.
    if (!fresh || !render(f.ft, index)) return it->second;
    ++made;
    const FT_GlyphSlot slot = f.ft->glyph;
    // The next glyph overwrites the slot, hence the copy.
    const auto first = std::make_shared<Image>(copied(slot->bitmap));
    it->second = {atlas.add(Sprite::Masks,
                            [first, ft = f.ft, index] {
                                // The first request takes the finished picture and leaves an empty
                                // one behind, so it is not held in memory twice. Later requests
                                // find it empty and render again.
                                if (!first->pixels.empty()) return std::exchange(*first, Image());
                                return render(ft, index) ? copied(ft->glyph->bitmap) : Image();  // it had to make room, and is back
                            }),
                  {int(slot->bitmap.width), int(slot->bitmap.rows)},
                  {slot->bitmap_left, -slot->bitmap_top}};
    return it->second;
}

void Fonts::place(const std::string& font, std::string_view text, std::vector<PlacedGlyph>& out) {
    const auto chain = fonts.find(font);
    if (chain == fonts.end()) throw ContentError("no font named " + font);
    // Figures of equal width keep changing numbers from jittering; without ligatures, letters keep
    // glyphs of their own.
    static const hb_feature_t features[] = {{HB_TAG('t', 'n', 'u', 'm'), 1, 0, ~0u}, {HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u}};
    while (!text.empty()) {  // the longest run that one file can draw
        std::string_view rest = text;
        Face* chosen = nullptr;
        size_t length = 0;
        while (!rest.empty()) {
            const size_t before = text.size() - rest.size();
            const uint32_t c = nextCharacter(rest);
            // The file of the run is asked before the chain. A blank between Chinese characters
            // therefore stays in their file if it has one, and does not split the run.
            Face* f = chosen && FT_Get_Char_Index(chosen->ft, c) ? chosen : nullptr;
            for (size_t i = 0; !f && i < chain->second.size(); ++i)
                if (Face& candidate = face(chain->second[i]); FT_Get_Char_Index(candidate.ft, c)) f = &candidate;
            // No file has the character, so the first one draws its sign for missing glyphs.
            if (!f) f = &face(chain->second[0]);
            if (chosen && f != chosen) {
                length = before;
                break;
            }
            chosen = f;
            length = text.size() - rest.size();
        }
        hb_buffer_t* buffer = library->buffer;
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, text.data(), int(length), 0, int(length));
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(chosen->hb, buffer, features, 2);
        unsigned count;
        const hb_glyph_info_t* info = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* position = hb_buffer_get_glyph_positions(buffer, nullptr);
        for (unsigned i = 0; i < count; ++i) {
            // The cluster is the byte in the run where the glyph's character starts.
            std::string_view at = text.substr(info[i].cluster);
            // Advances are in 64ths of a pixel at a size of 48, so 1536 becomes half an em.
            out.push_back({&glyph(*chosen, info[i].codepoint), float(position[i].x_advance) / (64 * pixels), nextCharacter(at)});
        }
        text.remove_prefix(length);
    }
}

}  // namespace ui
