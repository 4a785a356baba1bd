#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/interface/look/atlas.h"

namespace ui {

struct Glyph {
    Atlas::Id sprite = 0;
    /// From the pen to its top left, in texels.
    Vector2 offset;
};
struct PlacedGlyph {
    const Glyph* glyph;
    /// From this glyph to the next one, in ems.
    float advance;
    uint32_t character;
    /// Where its character begins in the text, in bytes.
    size_t from;
};

/// Type. A font is a chain of files: the first that has a character draws it, so Chinese can stand in the middle of a
/// Latin text. Each glyph is made when it is first used, as a signed distance field that serves every size. Figures are
/// all equally wide.
class Fonts {
public:
    /// The size of the type in the distance fields, in texels.
    static constexpr int pixels = 48;
    /// How far around a letter its distance field reaches, in texels.
    static constexpr int reach = 6;

    explicit Fonts(Atlas& atlas);
    ~Fonts();

    /// Says which files each font has. They lie in resources/Interface/fonts. Throws when one is missing: no text could
    /// be shown.
    void set(std::map<std::string, std::vector<std::string>> files);
    std::vector<PlacedGlyph> place(const std::string& font, std::string_view text);

private:
    struct Face;
    struct Library;
    Face& face(const std::string& file);
    Face& faceFor(const std::vector<std::string>& files, uint32_t character);
    const Glyph& glyph(Face& face, uint32_t index);

    Atlas& atlas;
    std::unique_ptr<Library> library;
    std::map<std::string, std::unique_ptr<Face>> faces;
    std::map<std::string, std::vector<std::string>> fonts;
};

/// Takes the first character off a text in UTF-8.
uint32_t nextCharacter(std::string_view& text);
inline bool isChinese(uint32_t character) { return character >= 0x2E80; }
inline bool isOneOf(std::u32string_view characters, uint32_t character) {
    return characters.find(char32_t(character)) != characters.npos;
}

}  // namespace ui
