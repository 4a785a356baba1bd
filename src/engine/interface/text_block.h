#pragma once

#include "engine/interface/fonts.h"
#include "engine/interface/theme.h"

namespace ui {
/// A text that is broken into lines and ready to be drawn. All numbers are units.
struct TextBlock {
    struct Ink {
        const Glyph* glyph;
        Vector2 at;
        float size;
        Vector4 colour;
        bool coloured;
    };  // `at` on the base line
    struct Picture {
        std::string icon;
        Vector2 at;
        float size;
        Vector4 colour;
    };
    struct Link {
        std::string id;
        Vector2 min, max;
    };
    Vector2 size{0};
    std::vector<Ink> glyphs;
    std::vector<Picture> icons;
    std::vector<Link> links;
};

/// Understands <b> <color=name> <size=18> <size=1.25em> <link=id> <icon=name> and their ends. Chinese breaks anywhere,
/// other texts at spaces. align: 0 left, 0.5 centre, 1 right. Width 0: one line that is as long as it needs to be.
/// `shorten`: one line, and an ellipsis for what does not fit.
TextBlock layOut(Fonts&, const Theme&, const TextStyle&, std::string_view tagged, float width, float align, bool shorten);
}  // namespace ui
