/*
 * Breaks a text into pieces, one for each glyph or icon, and sets them in lines, with all places
 * in units. read() splits at the tags, readTag() keeps a stack of manners, and add() gives each
 * glyph a copy of the topmost. Then set() shortens the text if asked and goes line by line through
 * lineEnd(), withoutOrphan() and setLine(). Typed text skips the tags and gets `stops`, which tie
 * byte offsets to places.
 */
#include "engine/interface/look/text_block.h"

#include <algorithm>

namespace ui {

static bool mayNotBeginALine(uint32_t character) { return isOneOf(U"，。！？、；：）》”’…—", character); }
static bool mayNotEndALine(uint32_t character) { return isOneOf(U"（《", character); }

/// The capitals of a text, for letters of ASCII and Latin-1. Units stay as they are: 892m.
static std::string capitals(std::string_view text) {
    std::string out(text);
    bool isUnit = false;
    for (size_t i = 0; i < out.size(); ++i) {
        const bool isLetter = out[i] >= 'a' && out[i] <= 'z';
        // A unit begins right behind a digit and lasts until the letters end: "5kg left" becomes
        // "5kg LEFT".
        isUnit = isLetter && i > 0 && (isUnit || (out[i - 1] >= '0' && out[i - 1] <= '9'));
        if (isLetter && !isUnit) out[i] -= 32;
        // In UTF-8 é is C3 A9 and É is C3 89; C3 B7 is the division sign. The length does not
        // change, so byte offsets into the original stay right.
        bool isLatin = uint8_t(out[i]) == 0xC3 && i + 1 < out.size();
        if (isLatin && uint8_t(out[i + 1]) >= 0xA0 && uint8_t(out[i + 1]) != 0xB7) out[i + 1] -= 32;
    }
    return out;
}

namespace {

/// What the tags that are open say.
struct Manner {
    float size;
    Vector4 colour;
    bool bold = false, underlined = false, isColoured = false;
    std::string link = {};
};

/// A character, or an icon among them.
struct Piece : Manner {
    // Null for an icon, which has its name in `icon` instead.
    const Glyph* glyph;
    float advance;
    uint32_t character;
    // An offset in bytes, which counts only for typed text.
    size_t from;
    std::string icon = {};
};

// Good for one text, as set() gives its block away. The arguments are kept by reference and must
// outlive it.
class Typesetter {
public:
    Typesetter(Fonts& fonts, const Theme& theme, const TextStyle& style, const TextRoom& room)
        : fonts(fonts),
          theme(theme),
          style(style),
          room(room),
          open{Manner{.size = style.size, .colour = theme.colour(style.colour)}} {}

    TextBlock set(std::string_view text) {
        // Typed text keeps its tags and blanks as they were written, or the stops would not match
        // it.
        if (room.typed) {
            add(text, 0);
        } else {
            read(text);
            joinChinese();
        }
        if (room.tooLong == TextRoom::Shorten && room.width > 0) makeFit();
        block.lineHeight = style.size * style.leading;
        float y = 0;
        // `isBroken` starts as true so that an empty text has one line. A newline at the end sets
        // it again, so "a\n" has two.
        for (size_t from = 0, isBroken = true; isBroken || from < pieces.size(); y += block.lineHeight) {
            size_t to = withoutOrphan(from, lineEnd(from));
            setLine(from, to, y);
            isBroken = to < pieces.size() && pieces[to].character == '\n';
            from = to + isBroken;
        }
        block.size.y = y;
        if (room.typed) block.stops.push_back({text.size(), endOfText});
        return std::move(block);
    }

private:
    void read(std::string_view text) {
        while (!text.empty()) {
            size_t begin = text.find('<'), end = text.npos;
            // Only a letter or a slash behind it makes a `<` begin a tag, so "a < b" stays text.
            // If the closing `>` is missing, the rest is shown as it is.
            while (begin != text.npos &&
                   (begin + 1 == text.size() || !(std::isalpha(uint8_t(text[begin + 1])) || text[begin + 1] == '/')))
                begin = text.find('<', begin + 1);
            if (begin != text.npos) end = text.find('>', begin);
            add(text.substr(0, end == text.npos ? end : begin), 0);
            if (end == text.npos) return;
            readTag(text.substr(begin + 1, end - begin - 1));
            text.remove_prefix(end + 1);
        }
    }

    void add(std::string_view text, size_t from) {
        if (text.empty()) return;
        const Manner& now = open.back();
        for (const PlacedGlyph& g :
             fonts.place(now.bold ? style.bold : style.font, style.capitals ? capitals(text) : std::string(text)))
            pieces.push_back({now, g.glyph, g.character == '\n' ? 0 : (g.advance + style.spacing) * now.size,
                              g.character, from + g.from});
    }

    /// Whoever joins words puts a blank between them. Between two Chinese characters there is none.
    void joinChinese() {
        auto isWritten = [&](size_t i) {
            return i < pieces.size() && pieces[i].glyph && isChinese(pieces[i].character);
        };
        // From the back, so that erasing moves only pieces already looked at. Icons have no glyph,
        // so blanks beside them stay.
        for (size_t i = pieces.size(); i-- > 1;)
            if (pieces[i].character == ' ' && isWritten(i - 1) && isWritten(i + 1))
                pieces.erase(pieces.begin() + long(i));
    }

    /// <size=18>, <link='ice'>, <link id='ice'>: what counts stands behind the equals sign.
    void readTag(std::string_view tag) {
        if (tag.starts_with('/')) {
            // Any closing tag ends the innermost one, whatever its name. The first manner stays,
            // because open.back() needs one.
            if (open.size() > 1) open.pop_back();
            return;
        }
        size_t equals = tag.find('=');
        std::string value(equals == tag.npos ? "" : tag.substr(equals + 1));
        std::erase_if(value, [](char c) { return c == '\'' || c == '"'; });
        Manner now = open.back();
        if (tag.starts_with("icon")) {
            constexpr uint32_t wide = 0x2E80;  // a line may break beside it, as beside a Chinese character
            pieces.push_back({now, nullptr, now.size * 1.25f, wide, 0, value});
            return;
        }
        if (tag == "b") now.bold = true;
        if (tag == "u") now.underlined = true;
        if (tag.starts_with("color")) {
            now.colour = theme.colour(value);
            now.isColoured = true;
        }
        if (tag.starts_with("link")) {
            now.link = value;
            now.colour = theme.colour("link");
            now.isColoured = now.underlined = true;
        }
        if (tag.starts_with("size")) {
            // Inside size 20, 1.5em and 150% both give 30, while 18 gives 18.
            float number = std::stof(value);
            now.size = value.ends_with("em")  ? now.size * number
                       : value.ends_with('%') ? now.size * number / 100
                                              : number;
        }
        // Unknown tags are pushed too, so that their closing tags do not end another one.
        open.push_back(now);
    }

    float length(size_t from, size_t to) const {
        float length = 0;
        for (size_t i = from; i < to; ++i) length += pieces[i].advance;
        return to > from ? length - style.spacing * pieces[to - 1].size : 0;  // no gap behind the last letter
    }

    /// Makes a text that is too long smaller, as far as that is allowed, and then ends it with an ellipsis.
    void makeFit() {
        float all = length(0, pieces.size());
        if (all <= room.width + 0.5f) return;
        // `leastSize` is a factor. A text of 120 in a room of 100 shrinks by 0.83 if 0.8 is
        // allowed; with 0.9 it is still 108 long and loses its end.
        float smaller = std::max(room.width / all, room.leastSize);
        for (Piece& piece : pieces) {
            piece.size *= smaller;
            piece.advance *= smaller;
        }
        if ((all *= smaller) <= room.width + 0.5f) return;
        PlacedGlyph dots = fonts.place(style.font, "…").at(0);
        // The dots look like the first piece. There is one, since an empty text has length 0 and
        // has returned above.
        Piece last = pieces.front();
        last.glyph = dots.glyph;
        last.icon.clear();
        last.advance = dots.advance * last.size;
        while (!pieces.empty() && all + last.advance > room.width) {
            all -= pieces.back().advance;
            pieces.pop_back();
        }
        pieces.push_back(last);
    }

    // An opening bracket stays with what follows it, and closing punctuation with what stands
    // before it.
    bool mayBreakAfter(size_t i) const {
        const uint32_t character = pieces[i].character;
        return (character == ' ' || (isChinese(character) && !mayNotEndALine(character))) &&
               (i + 1 == pieces.size() || !mayNotBeginALine(pieces[i + 1].character));
    }

    /// The last word of a paragraph does not stand alone: the one before it comes along, if enough is left above.
    size_t withoutOrphan(size_t from, size_t to) const {
        if (room.typed || to == pieces.size() || pieces[to].character == '\n') return to;
        size_t end = to;
        while (end < pieces.size() && pieces[end].character != '\n') {
            // Another break before the paragraph ends means that more than one word is left, so
            // none has to come down.
            if (mayBreakAfter(end) && end + 1 < pieces.size() && pieces[end + 1].character != '\n') return to;
            ++end;
        }
        // Goes back to the start of the line's last word: "aaa bbb ccc / dd" becomes "aaa bbb /
        // ccc dd", if the lower line fits and is no longer than the upper one.
        size_t earlier = to - 1;
        while (earlier > from && !mayBreakAfter(earlier - 1)) --earlier;
        const float below = length(earlier, end);
        return earlier > from && below <= room.width && below <= length(from, earlier) ? earlier : to;
    }

    size_t lineEnd(size_t from) const {
        float x = 0;
        size_t lastBreak = from;
        for (size_t i = from; i < pieces.size(); ++i) {
            const Piece& piece = pieces[i];
            if (piece.character == '\n') return i;
            bool tooLong = room.width > 0 && room.tooLong == TextRoom::Break && x + piece.advance > room.width + 0.5f;
            // Blanks may hang over the edge. A word wider than the room is split where the line is
            // full. `i > from` grants a line at least one piece, without which set() would never
            // come to an end.
            if (tooLong && i > from && piece.character != ' ') return lastBreak > from ? lastBreak : i;
            x += piece.advance;
            if (mayBreakAfter(i)) lastBreak = i + 1;
        }
        return pieces.size();
    }

    void setLine(size_t from, size_t to, float y) {
        size_t end = to;
        while (end > from && pieces[end - 1].character == ' ') --end;
        // Blanks at the end do not count: a line of 120 in a room of 200 with align 0.5 begins at
        // 40.
        float lineLength = length(from, end), x = room.width > 0 ? (room.width - lineLength) * room.align : 0;
        float base = y + block.lineHeight / 2 + style.size * 0.36f;  // capitals stand in the middle of the line
        for (size_t i = from; i < to; ++i) {
            const Piece& piece = pieces[i];
            if (room.typed) block.stops.push_back({piece.from, {x, y}});
            if (i < end) setPiece(piece, {x, base}, y);
            x += piece.advance;
        }
        // The loop stops before the newline, so that gets its stop here, at the end of the line.
        if (room.typed && to < pieces.size() && pieces[to].character == '\n')
            block.stops.push_back({pieces[to].from, {x, y}});
        endOfText = {x, y};
        block.size.x = std::max(block.size.x, lineLength);
    }

    void setPiece(const Piece& piece, Vector2 at, float top) {
        // An icon of size 20 reaches from 18.4 above the base line to 4.6 below it.
        if (piece.glyph) block.glyphs.push_back({piece.glyph, at, piece.size, piece.colour, piece.isColoured});
        else block.icons.push_back({piece.icon, {at.x, at.y - piece.size * 0.92f}, piece.size * 1.15f, piece.colour});
        float end = at.x + piece.advance;
        if (piece.underlined) {
            Vector2 under = at + Vector2(0, piece.size * 0.12f);
            auto& lines = block.underlines;
            // Goes on only at the same height and without a gap, so a piece of another size begins
            // a new underline.
            bool goesOn = !lines.empty() && lines.back().from.y == under.y &&
                          lines.back().from.x + lines.back().length > at.x - 0.01f;
            if (!goesOn) lines.push_back({under, 0, piece.colour});
            lines.back().length = end - lines.back().from.x;
        }
        if (piece.link.empty()) return;
        auto& links = block.links;
        // A link that runs over several lines gets a box in each, as high as the line.
        if (links.empty() || links.back().id != piece.link || links.back().from.y != top)
            links.push_back({piece.link, {at.x, top}, {}});
        links.back().to = {end, top + block.lineHeight};
    }

    Fonts& fonts;
    const Theme& theme;
    const TextStyle& style;
    const TextRoom& room;
    std::vector<Manner> open;
    std::vector<Piece> pieces;
    TextBlock block;
    Vector2 endOfText;
};

}  // namespace

TextBlock layOut(Fonts& fonts, const Theme& theme, const TextStyle& style, std::string_view text,
                 const TextRoom& room) {
    return Typesetter(fonts, theme, style, room).set(text);
}

}  // namespace ui
