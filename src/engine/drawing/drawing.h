#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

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
/// screen. When there is one, a Renderer shows it.
class Drawing {
public:
    /// Of the sky among the resources, without its ending: "Skyboxes/Nebula_01_Cubemap".
    std::string sky = "Skyboxes/Space_Nebula_DeepBlack";
    Colour skyTint;
    /// Full-screen looks and how strong each is: those of resources/looks.json, or one of the values that these are
    /// made of.
    std::map<std::string, float> looks;
    /// A bit for each layer of objects that is not shown.
    uint32_t hiddenLayers = 0;
    DrawingQuality quality;

    // For drawables and the renderer.
    void add(Drawable& drawable);
    void remove(Drawable& drawable);
    const std::vector<Drawable*>& drawables() const { return all; }

private:
    std::vector<Drawable*> all;
};
