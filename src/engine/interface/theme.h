#pragma once

#include <array>

#include "engine/interface/motion.h"

namespace ui {
enum State { Normal, Hover, Pressed, Selected, Disabled, StateCount };

/// One colour for each state of what it colours.
struct Tint {
    std::array<Vector4, StateCount> of{};
    Vector4 operator[](State s) const { return of[s]; }
};

/// From top to bottom.
struct Gradient {
    Vector4 top{0}, bottom{0};
    bool visible() const { return top.a > 0 || bottom.a > 0; }
};

struct TextStyle {
    std::string font = "text", bold = "strong", colour = "text";
    /// Letter spacing is in ems, leading in sizes.
    float size = 13, spacing = 0, leading = 1.3f;
    bool capitals = false;
    void fields(Fields& f);
};

struct PanelStyle {
    struct Look {
        Gradient fill, edge;
        Vector4 glow{0};
    };
    /// The corners that are cut off: top left, top right, bottom right, bottom left.
    Vector4 cut{0};
    float line = 1, reach = 0;
    std::array<Look, StateCount> looks;
};

/// The look, in one file: colours, text and panel styles, distances, motions. Everything else names what stands there.
class Theme {
public:
    /// A block named like the variant ("touch") changes what it mentions.
    Theme(Json, const std::string& variant);

    /// "ice", "ice/40" (per cent), "#RRGGBB".
    Vector4 colour(std::string_view name) const;
    /// A colour, or an ink: a name with one colour for each state.
    Tint tint(const std::string& name) const;
    /// "health" at 0.3 is amber.
    Vector4 ramp(const std::string& name, float value) const;
    float space(const std::string& name) const;
    const TextStyle& text(const std::string& name) const;
    const PanelStyle& panel(const std::string& name) const;
    const Motion& motion(const std::string& name) const;

    std::map<std::string, std::vector<std::string>> fonts;

private:
    std::map<std::string, Vector4, std::less<>> colours;
    std::map<std::string, Tint> inks;
    std::map<std::string, std::vector<std::pair<float, Vector4>>> ramps;
    std::map<std::string, TextStyle> texts;
    std::map<std::string, PanelStyle> panels;
    std::map<std::string, Motion> motions;
    std::map<std::string, float> spaces;
};
}  // namespace ui
