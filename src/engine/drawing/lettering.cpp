/*
 * Turns a line of text into one flat box per visible glyph, centred on the object, for the frame
 * to paint. The text is measured first, because both its size and the start of the pen depend on
 * the whole length. Glyph shapes come from the interface's fonts and atlas, so nothing is drawn
 * without an interface.
 */
#include "engine/drawing/lettering.h"

#include <algorithm>

#include "engine/drawing/painters/frame.h"
#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/interface/kit.h"

static const RegisterComponent<Lettering> registered;

/// How far letters reach from the line that they stand on, in ems.
struct Reach {
    // One em is the font size; `below` is positive downwards.
    float above, below;
};
static constexpr Reach capital{0.7f, 0}, chinese{0.86f, 0.1f};

void Lettering::fields(Fields& f) {
    Drawable::fields(f);
    f("text", text);
    f("font", font);
    f("height", height);
    f("longest", longest);
    f("depth", depth);
}

Bounds Lettering::bounds() const {
    // The box is that of the longest and highest line allowed, whatever the text is, so no font is
    // needed to know it.
    const Vector3 half{longest / 2, height / 2, depth};
    Bounds flat, box;
    flat.include(-half);
    flat.include(half);
    box.include(flat, transform().pose());
    return box;
}

void Lettering::draw(gfx::Frame& frame) const {
    const Pose place = transform().drawn();
    if (text.empty() || !engine().interface || !frame.heightOf(place.position, longest)) return;
    const std::vector<ui::PlacedGlyph> glyphs = engine().interface->kit().fonts.place(font, text);
    float ems = 0;
    for (const ui::PlacedGlyph& letter : glyphs) ems += letter.advance;
    const bool isChinese = std::ranges::any_of(glyphs, [](auto& letter) { return ui::isChinese(letter.character); });
    const auto [above, below] = isChinese ? chinese : capital;
    // The smaller of two sizes wins, that which fills the height and that which fits the length.
    // With capitals, height 1 and longest 10, five ems get min(1.43, 2) = 1.43 units an em, and
    // ten ems get 1. The lower limit of one em keeps a text without width from dividing by zero.
    const float size = std::min(height / (above + below), longest / std::max(ems, 1.f)),
                texel = size / ui::Fonts::pixels;
    // Starts half the length to the left, and puts the line so low that the letters' middle lies
    // at 0: capitals stand 0.35 ems below it, Chinese ones reach from -0.48 to 0.48.
    Vector2 pen{-ems * size / 2, -size * (above - below) / 2};
    for (const ui::PlacedGlyph& letter : glyphs) {
        const ui::Sprite sprite = engine().interface->atlas.at(letter.glyph->sprite);
        const Vector2 half = Vector2(sprite.width, sprite.height) * texel / 2.f;
        // Offsets in the atlas count downwards, while y in the world goes up, hence the minus.
        const Vector2 corner = pen + letter.glyph->offset * Vector2(texel, -texel);
        // The pen moves before the check for an empty sprite, so that a space still takes its
        // width.
        pen.x += letter.advance * size;
        if (sprite.width == 0) continue;
        const Pose box{.position = {corner.x + half.x, corner.y - half.y, 0}, .scale = {half, depth}};
        gfx::Letter& drawn = frame.letters.emplace_back();
        gfx::rowsOf((place * box).matrix(), drawn.rows);
        drawn.texels = {sprite.x, sprite.y, sprite.width, sprite.height};
        drawn.colour = Vector4(colour.light(), colour.a);
    }
}
