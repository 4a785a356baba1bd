#pragma once

#include <array>
#include <map>

#include "engine/interface/look/motion.h"

namespace ui {

enum State { Normal, Hover, Pressed, Selected, Disabled, StateCount };

/// One colour for each state of what it colours.
struct Tint {
    std::array<Vector4, StateCount> of{};
    Vector4 operator[](State state) const { return of[state]; }
};

/// Two colours that pass into each other from top to bottom.
struct Gradient {
    Vector4 top, bottom;
    /// From the left to the right instead.
    bool across = false;
    bool visible() const { return top.a > 0 || bottom.a > 0; }
};

struct TextStyle {
    std::string font = "text", bold = "strong", colour = "text";
    float size = 13;
    /// The space between letters, in ems.
    float spacing = 0;
    /// From one line to the next, as a multiple of `size`.
    float leading = 1.3f;
    bool capitals = false;

    void fields(Fields& f);
};

struct PanelStyle {
    struct Look {
        Gradient fill, edge;
        Vector4 glow;
    };
    /// The corners that are cut off: top left, top right, bottom right, bottom left.
    Vector4 cut;
    /// How wide the edge is, in units.
    float line = 1;
    /// How far the edge glows, in units.
    float reach = 0;
    std::array<Look, StateCount> looks;
};

/// How the interface looks, in one file, resources/Interface/theme.json: colours, text and panel styles, distances,
/// motions. Everything else names what stands there. Wrong names throw.
class Theme {
public:
    /// On a touchscreen, what stands under "touch" changes the rest.
    explicit Theme(bool touch);

    /// "ice", "ice/40" for 40 per cent of it, "#74D2F6".
    Vector4 colour(std::string_view name) const;
    /// A colour, or a name with one colour for each state.
    Tint tint(std::string_view name) const;
    /// The colour of a ramp at a value: "health" at 0.3 is amber.
    Vector4 ramp(std::string_view name, float value) const;
    float distance(std::string_view name) const;
    const TextStyle& text(std::string_view name) const;
    const PanelStyle& panel(std::string_view name) const;
    const Motion& motion(std::string_view name) const;

    /// The files of each font; the first that has a character draws it.
    std::map<std::string, std::vector<std::string>> fonts;

private:
    template <class T> using Named = std::map<std::string, T, std::less<>>;

    Named<Vector4> colours;
    Named<Tint> inks;
    Named<std::vector<std::pair<float, Vector4>>> ramps;
    Named<TextStyle> texts;
    Named<PanelStyle> panels;
    Named<Motion> motions;
    Named<float> distances;
};

}  // namespace ui
