#pragma once

#include "engine/interface/look/fonts.h"
#include "engine/interface/look/theme.h"

namespace ui {

/// A text that is broken into lines and ready to be drawn, in units from its top left.
struct TextBlock {
    struct Ink {
        const Glyph* glyph;
        /// Where the glyph begins on the base line.
        Vector2 at;
        float size;
        Vector4 colour;
        /// Whether that colour counts, or the one of the whole text.
        bool isColoured;
    };
    struct Picture {
        std::string icon;
        Vector2 at;
        float size;
        Vector4 colour;
    };
    /// What can be tapped to have it explained; it is underlined.
    struct Link {
        std::string id;
        Vector2 from, to;
    };
    struct Underline {
        Vector2 from;
        float length;
        Vector4 colour;
    };
    /// Where a caret can stand: before the character that begins with this byte.
    struct Stop {
        size_t from;
        Vector2 at;
    };

    Vector2 size;
    float lineHeight = 0;
    std::vector<Ink> glyphs;
    std::vector<Picture> icons;
    std::vector<Link> links;
    std::vector<Underline> underlines;
    std::vector<Stop> stops;
};

/// The room for a text, and what to do when it is too small.
struct TextRoom {
    /// 0 for one line that is as long as it needs to be.
    float width = 0;
    /// 0 left, 0.5 centre, 1 right.
    float align = 0;
    /// `Exceed`: it stays one line, and reaches beyond its room.
    enum { Break, Shorten, Exceed } tooLong = Break;
    /// Before it is shortened, it may become smaller, down to this part of its size.
    float leastSize = 1;
    /// What the player writes: no tags, and `stops` for the caret.
    bool typed = false;
};

/// Understands <b> <u> <color=name> <color=#FFC24F> <size=18> <size=1.25em> <size=80%> <link=id> <icon=name> and their
/// ends. Chinese breaks anywhere, other texts at spaces.
TextBlock layOut(Fonts& fonts, const Theme& theme, const TextStyle& style, std::string_view text,
                 const TextRoom& room = {});

}  // namespace ui
