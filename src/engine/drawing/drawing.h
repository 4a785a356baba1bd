#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/base/holds.h"
#include "engine/math/colour.h"

class Drawable;

/// What the player may choose, for machines of different strength.
struct DrawingQuality {
    /// From 0, for phones, to 3: how finely shadows, edges and skies are drawn.
    int level = 2;
    static constexpr int levels = 4;
    /// How many pixels are drawn for one of the screen, along each side.
    float scale = 1;
    /// 1 is as it was meant.
    float brightness = 1;
    bool bloom = true, sharpening = true, occlusion = true;

    /// Which share of an effect's particles is shown.
    float particles() const { return std::min(1.f, 0.175f + float(level) / (levels - 1)); }

    bool operator==(const DrawingQuality&) const = default;
};

/// What there is to see besides the effects. Components and controllers fill it; they never ask whether there is a
/// screen. When there is one, a Renderer shows it. Whatever somebody asks for here ends with him:
///
///     engine().drawing.sky.hold(*this, "Skyboxes/Nebula_01_Cubemap");
///     engine().drawing.looks["letterbox"].set(*this, isTold, 1);
class Drawing {
public:
    /// The path of the sky among the resources, without its ending. The one that was asked for last is seen.
    HoldsOf<std::string> sky;
    /// What the light of the sky is multiplied by. The tint that was asked for last counts.
    HoldsOf<Colour> skyTint;
    /// Full-screen looks and how strong each is: those of resources/looks.json, or one of the values that these are
    /// made of. The strongest request counts.
    std::map<std::string, Holds> looks;
    /// For each layer of objects: while anybody holds it, they are not seen.
    std::array<Holds, 32> hiddenLayers;
    DrawingQuality quality;

    // For drawables and the renderer.
    void add(Drawable& drawable);
    void remove(Drawable& drawable);
    const std::vector<Drawable*>& drawables() const { return all; }

private:
    std::vector<Drawable*> all;
};
