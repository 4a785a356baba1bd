/*
 * Lays out a text with tags as glyphs, icons and link areas at fixed positions. cut() first turns
 * it into a flat row of pieces, each with its own look and advance; endWithDots() may shorten that
 * row; layOut() then breaks it into lines and places them. Since every piece carries its size,
 * colour and link, the later steps need not know about tags.
 */
#include "engine/interface/text_block.h"

#include <algorithm>

namespace ui {
// A line may break after such a character without a space. Icons carry 0x2E80 as their character
// and so count here too.
static bool isChinese(uint32_t c) { return c >= 0x2E80; }
/// What must not begin a line.
static bool clings(uint32_t c) { return std::u32string_view(U"，。！？、；：）》”’…—").find(char32_t(c)) != std::u32string_view::npos; }

static std::string capitals(std::string_view s) {  // ASCII and Latin-1
    std::string out(s);
    for (size_t i = 0; i < out.size(); ++i) {
        if (out[i] >= 'a' && out[i] <= 'z') out[i] -= 32;
        // In UTF-8 these letters are 0xC3 and a second byte: é is C3 A9 and becomes C3 89. C3 B7
        // is the division sign and stays.
        if (uint8_t(out[i]) == 0xC3 && i + 1 < out.size() && uint8_t(out[i + 1]) >= 0xA0 && uint8_t(out[i + 1]) != 0xB7) out[i + 1] -= 32;
    }
    return out;
}

namespace {
struct Now {
    bool bold = false, coloured = false;
    float size;
    Vector4 colour;
    std::string link;
};
struct Piece : Now {
    // Null for an icon; layOut() tells the two apart by this.
    const Glyph* glyph;
    std::string icon;
    float advance;
    uint32_t character;
};
}  // namespace

/// <size=18>, <link='lore'>, <link id='lore'>: what stands behind the equals sign, without quotes.
static std::string valueOf(std::string_view tag) {
    const size_t equals = tag.find('=');
    std::string value(equals == std::string_view::npos ? "" : tag.substr(equals + 1));
    std::erase_if(value, [](char c) { return c == '\'' || c == '"'; });
    return value;
}

static std::vector<Piece> cut(Fonts& fonts, const Theme& theme, const TextStyle& style, std::string_view text) {
    std::vector<Piece> pieces;
    // The lowest entry is the style's own look. It is never popped, so a surplus closing tag does
    // no harm to back().
    std::vector<Now> stack{{false, false, style.size, theme.colour(style.colour), {}}};
    std::vector<PlacedGlyph> placed;
    while (!text.empty()) {
        const size_t open = text.find('<'), close = open == std::string_view::npos ? open : text.find('>', open);
        // A '<' without a '>' is no tag: the whole rest is then written out as it stands, and the
        // loop ends.
        const std::string_view run = text.substr(0, close == std::string_view::npos ? close : open);
        if (!run.empty()) {
            const Now& now = stack.back();
            placed.clear();
            fonts.place(now.bold ? style.bold : style.font, style.capitals ? capitals(run) : std::string(run), placed);
            for (const PlacedGlyph& g : placed) pieces.push_back({now, g.glyph, {}, (g.advance + style.spacing) * now.size, g.character});
        }
        if (close == std::string_view::npos) break;
        const std::string_view tag = text.substr(open + 1, close - open - 1);
        const std::string value = valueOf(tag);
        text.remove_prefix(close + 1);
        // A closing tag ends the tag opened last, whatever its name. For this to match, unknown
        // tags are pushed too, while an icon, which has no closing tag, is not.
        if (tag.starts_with('/')) {
            if (stack.size() > 1) stack.pop_back();
            continue;
        }
        Now now = stack.back();
        if (tag.starts_with("icon")) {
            pieces.push_back({now, nullptr, value, now.size * 1.25f, 0x2E80});
            continue;
        }
        if (tag == "b") now.bold = true;
        // Inside size 18, "1.5em" gives 27 and "24" gives 24. The value has to begin with a
        // number, or std::stof throws.
        if (tag.starts_with("size")) now.size = value.ends_with("em") ? now.size * std::stof(value) : std::stof(value);
        if (tag.starts_with("color")) now.colour = theme.colour(value), now.coloured = true;
        if (tag.starts_with("link")) now.link = value, now.colour = theme.colour("link"), now.coloured = true;
        stack.push_back(now);
    }
    return pieces;
}

static void endWithDots(std::vector<Piece>& pieces, Fonts& fonts, const TextStyle& style, float width) {
    float total = 0;
    for (const Piece& p : pieces) total += p.advance;
    // The spacing behind the last piece is not seen, so it does not count; half a unit is allowed
    // for rounding.
    if (pieces.empty() || total - style.spacing * pieces.back().size <= width + .5f) return;
    std::vector<PlacedGlyph> placed;
    fonts.place(style.font, "…", placed);
    // Copied before pieces are dropped, so the dots have the look of the first piece. With a width
    // of 100 and dots of 12, pieces go until the rest takes at most 88; if none fits, the dots
    // stand alone.
    Piece dots = pieces.front();
    dots.glyph = placed[0].glyph, dots.icon.clear(), dots.advance = placed[0].advance * dots.size;
    while (!pieces.empty() && total + dots.advance > width) total -= pieces.back().advance, pieces.pop_back();
    pieces.push_back(dots);
}

TextBlock layOut(Fonts& fonts, const Theme& theme, const TextStyle& style, std::string_view text, float width, float align, bool shorten) {
    std::vector<Piece> pieces = cut(fonts, theme, style, text);
    if (shorten && width > 0) endWithDots(pieces, fonts, style, width);
    TextBlock block;
    const float lineHeight = style.size * style.leading;
    float y = 0;
    for (size_t from = 0; from < pieces.size();) {
        float x = 0;
        size_t to = from, lastBreak = 0;
        for (; to < pieces.size() && pieces[to].character != '\n'; ++to) {
            // `to > from` puts at least one piece on each line, or a piece wider than the line
            // would stop all progress. Spaces may run over the edge, as they are cut off below.
            // Without a break in the line, the word itself is split.
            if (width > 0 && !shorten && to > from && x + pieces[to].advance > width + .5f && pieces[to].character != ' ') {
                if (lastBreak > from) to = lastBreak;
                break;
            }
            x += pieces[to].advance;
            const bool here = pieces[to].character == ' ' || isChinese(pieces[to].character);
            // No break before a character that clings, so it moves to the next line together with
            // the one before it.
            if (here && (to + 1 == pieces.size() || !clings(pieces[to + 1].character))) lastBreak = to + 1;
        }
        size_t end = to;
        while (end > from && pieces[end - 1].character == ' ') --end;
        float length = 0;
        for (size_t i = from; i < end; ++i) length += pieces[i].advance;
        if (end > from) length -= style.spacing * pieces[end - 1].size;
        // With a width of 200, a length of 120 and an align of .5 the line begins at 40. Without a
        // width there is nothing to align to.
        float pen = width > 0 ? (width - length) * align : 0;
        // Uses the style's size, not the piece's, so all sizes in a line share one baseline.
        const float base = y + lineHeight * .5f + style.size * .36f;  // capitals stand in the middle of the line
        for (size_t i = from; i < end; ++i) {
            const Piece& p = pieces[i];
            if (p.glyph) block.glyphs.push_back({p.glyph, {pen, base}, p.size, p.colour, p.coloured});
            else block.icons.push_back({p.icon, {pen, base - p.size * .92f}, p.size * 1.15f, p.colour});
            // Neighbouring pieces of a link stretch one area. On a new line `y` differs, so a
            // wrapped link gets an area for each line.
            if (!p.link.empty()) {
                if (block.links.empty() || block.links.back().id != p.link || block.links.back().min.y != y)
                    block.links.push_back({p.link, {pen, y}, {}});
                block.links.back().max = {pen + p.advance, y + lineHeight};
            }
            pen += p.advance;
        }
        block.size.x = std::max(block.size.x, length);
        y += lineHeight;
        from = to;
        // Takes just one line break, so two in a row leave an empty line between them.
        if (from < pieces.size() && pieces[from].character == '\n') ++from;
    }
    // An empty text is still one line high.
    block.size.y = std::max(y, lineHeight);
    return block;
}
}  // namespace ui
