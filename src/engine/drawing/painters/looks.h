#pragma once

#include <array>
#include <map>
#include <string>

#include "engine/base/holds.h"
#include "engine/data/fields.h"
#include "engine/effects/graph.h"
#include "engine/effects/picture.h"

namespace gfx {

/// Something that the last step of a picture can do: see finish.glsl. It is 0 at rest, so looks are simply added.
struct LookValue {
    const char* name;
    /// The shader does it under SPECIAL, which costs more for every pixel and only runs while one of these is in use.
    bool isSpecial = false;
};
inline constexpr LookValue lookValues[] = {
    {"Exposure"},     {"Contrast"},   {"Saturation"}, {"ShadowRed"},  {"ShadowGreen"},      {"ShadowBlue"},
    {"LightRed"},     {"LightGreen"}, {"LightBlue"},  {"Bloom"},      {"Vignette"},         {"Grain"},
    {"Flash"},        {"Fade"},       {"Letterbox"},  {"Blur", true}, {"Aberration", true}, {"Pixels", true},
    {"Static", true}, {"Tear", true}, {"Chart", true}};
using LookSum = std::array<float, std::size(lookValues)>;

/// Full-screen looks, from resources/looks.json: hits that shake the picture, blind sensors, filters for photographs.
class Looks {
public:
    Looks();
    /// For a picture: the sky's own values, the looks that are asked for, which come and go softly, and those of
    /// effects.
    LookSum sum(const std::map<std::string, float>& grade, const std::map<std::string, Holds>& asked,
                const std::vector<fx::ScreenLook>& effects, float seconds);

private:
    struct Look {
        /// Seconds over which the values of an event change, and after which it is over; 0 for a look that stays.
        float duration = 0;
        /// Seconds in which a look comes in and goes.
        float in = 0;
        std::map<std::string, fx::Graph> values;
        void fields(Fields& f);
    };
    void add(LookSum& sum, const std::string& name, float age, float strength) const;

    std::map<std::string, Look> all;
    std::map<std::string, float> shown;
};

}  // namespace gfx
