#pragma once

#include <string_view>

#include "engine/interface/atlas.h"

namespace ui {
struct Glyph {
    Atlas::Id sprite = 0;
    Pixels size{0};
    Vector2 offset{0};  // from the pen, in texels
};
struct PlacedGlyph {
    const Glyph* glyph;
    float advance;  // in ems
    uint32_t character;
};

/// Type. A font is a chain of files: the first that has a character draws it, so Chinese appears on demand in the middle
/// of a Latin text. HarfBuzz places the glyphs; each is kept once, as a signed distance field that serves every size.
class Fonts {
public:
    static constexpr int pixels = 48, reach = 6;  // size and reach of the distance fields

    explicit Fonts(Atlas&);
    ~Fonts();
    void add(const std::string& name, const std::vector<std::string>& files);
    void place(const std::string& font, std::string_view utf8, std::vector<PlacedGlyph>& out);

    int made = 0;

private:
    struct Face;
    struct Library;
    Face& face(const std::string& file);
    const Glyph& glyph(Face&, uint32_t index);
    Atlas& atlas;
    std::unique_ptr<Library> library;
    std::map<std::string, std::unique_ptr<Face>> faces;
    std::map<std::string, std::vector<std::string>, std::less<>> fonts;
};

/// Takes the first character off the text.
uint32_t nextCharacter(std::string_view& utf8);
}  // namespace ui
