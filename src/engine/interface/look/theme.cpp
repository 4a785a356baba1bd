/*
 * Reads the theme file into tables and answers lookups by name from them. The constructor does all
 * the reading: it parses the text, merges the changes for touch, then fills the tables, with the
 * colours before inks, ramps and panels, because these are resolved through colour(). Panels pass
 * through a written form in which a state may leave things out, and come out with a full look for
 * each state. Text styles keep their colours as names.
 */
#include "engine/interface/look/theme.h"

#include "engine/files/resources.h"
#include "engine/interface/templates/written.h"

namespace ui {

// In the order of State, which is the index here; the same words are the keys in the file.
static const char* const stateNames[] = {"normal", "hover", "pressed", "selected", "disabled"};

void TextStyle::fields(Fields& f) {
    f("font", font);
    f("bold", bold);
    f("colour", colour);
    f("size", size);
    f("spacing", spacing);
    f("leading", leading);
    f("capitals", capitals);
}

/// A panel as the file writes it. What a state leaves out is as in the normal one.
struct WrittenLook {
    std::vector<std::string> fill, edge;
    std::string glow;

    void fields(Fields& f) {
        f("fill", fill);
        f("edge", edge);
        f("glow", glow);
    }
};
struct WrittenPanel : WrittenLook {
    Vector4 cut;
    float line = 1, reach = 0;
    /// A bar is filled from the left to the right.
    bool across = false;
    std::array<WrittenLook, StateCount> states;

    void fields(Fields& f) {
        WrittenLook::fields(f);
        f("cut", cut);
        f("line", line);
        f("reach", reach);
        f("across", across);
        // The normal look is written in the panel itself, so the loop begins at Hover and
        // states[Normal] stays empty.
        for (int i = Hover; i < StateCount; ++i) f(stateNames[i], states[size_t(i)]);
    }
};

/// One style with all that it takes over by "like".
static Json inherited(const Json& group, const std::string& name) {
    if (!group.contains(name)) throw std::runtime_error("there is no style '" + name + "'");
    Json own = group[name];
    if (!own.contains("like")) return own;
    // The base is resolved first, with whatever it is like in turn, and the style's own entries
    // are laid over it. merge_patch goes into nested objects but replaces arrays whole, so a
    // "fill" here does not mix with the inherited one.
    Json all = inherited(group, own["like"]);
    own.erase("like");
    all.merge_patch(own);
    return all;
}

template <Record T> static void readAll(const Json& group, std::map<std::string, T, std::less<>>& all) {
    for (auto& [name, style] : group.items()) {
        try {
            readWritten(ValueTypeOf<T>::value, &all[name], inherited(group, name));
        } catch (const std::exception& e) {
            // Puts the style being read in front of the message, also when the error comes from a
            // style it is like.
            throw DataError("theme.json, " + name, e.what());
        }
    }
}

Theme::Theme(bool touch) {
    const std::string file = "Interface/theme.json", text = resources::require(file);
    requireJson(text, file);
    Json json = parseJson(text);
    // Has to happen before anything is read from json. The patch is copied because it is a part of
    // the object it changes.
    if (touch && json.contains("touch")) json.merge_patch(Json(json["touch"]));
    readWritten(ValueTypeOf<decltype(fonts)>::value, &fonts, json.at("fonts"));
    for (auto& [name, value] : json.at("distances").items()) distances[name] = value.get<float>();
    // colour() searches the table that is being filled, so a colour can refer only to one that was
    // read before it.
    for (auto& [name, value] : json.at("colours").items()) colours[name] = colour(value.get<std::string>());
    for (auto& [name, value] : json.at("inks").items())
        for (int i = 0; i < StateCount; ++i)
            inks[name].of[size_t(i)] = colour(value.value(stateNames[i], value.at("normal").get<std::string>()));
    // An entry is made with the first step, so a ramp in the table has at least one, which ramp()
    // relies on.
    for (auto& [name, steps] : json.at("ramps").items())
        for (const Json& step : steps)
            ramps[name].emplace_back(step[0].get<float>(), colour(step[1].get<std::string>()));
    readAll(json.at("text"), texts);
    readAll(json.at("motions"), motions);

    Named<WrittenPanel> written;
    readAll(json.at("panels"), written);
    auto gradient = [&](const std::vector<std::string>& names, Gradient& g) {
        // A single name gives an even colour, and of three or more only the first and last count.
        // The assignment also resets `across`, so that is set after it.
        if (!names.empty()) g = {colour(names.front()), colour(names.back())};
    };
    for (auto& [name, w] : written) {
        PanelStyle& panel = panels[name] = {w.cut, w.line, w.reach, {}};
        // Two layers for each state: the panel's own entries, then those of the state. A hover
        // that writes only a glow keeps the normal fill and edge.
        for (size_t i = 0; i < StateCount; ++i)
            for (const WrittenLook* look : {static_cast<const WrittenLook*>(&w), &std::as_const(w.states[i])}) {
                gradient(look->fill, panel.looks[i].fill);
                gradient(look->edge, panel.looks[i].edge);
                if (!look->glow.empty()) panel.looks[i].glow = colour(look->glow);
                panel.looks[i].fill.across = w.across;
            }
    }
}

Vector4 Theme::colour(std::string_view name) const {
    float alpha = 1;
    if (size_t slash = name.find('/'); slash != name.npos) {
        alpha = std::stof(std::string(name.substr(slash + 1))) / 100;
        name = name.substr(0, slash);
    }
    Vector4 colour;
    if (name.starts_with('#')) {
        // "#FFC24F" gives 255, 194 and 79, so about 1, 0.76 and 0.31.
        unsigned long rgb = std::stoul(std::string(name.substr(1)), nullptr, 16);
        colour = Vector4(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255, 255) / 255.f;
    } else {
        colour = named(colours, name, "colour");
    }
    // Multiplied, not replaced: a named colour with alpha 0.5 and "/40" behind it ends at 0.2.
    colour.a *= alpha;
    return colour;
}

Tint Theme::tint(std::string_view name) const {
    // Inks come first, so an ink hides a colour of the same name.
    if (auto ink = inks.find(name); ink != inks.end()) return ink->second;
    Tint tint;
    tint.of.fill(colour(name));
    return tint;
}

Vector4 Theme::ramp(std::string_view name, float value) const {
    auto& steps = named(ramps, name, "ramp");
    // Steps are upper bounds and must stand in rising order, as the first that fits wins; nothing
    // is blended between them. A value above the last bound gets the last colour.
    for (auto& [upTo, colour] : steps)
        if (value <= upTo) return colour;
    return steps.back().second;
}

float Theme::distance(std::string_view name) const { return named(distances, name, "distance"); }
const TextStyle& Theme::text(std::string_view name) const { return named(texts, name, "text style"); }
const PanelStyle& Theme::panel(std::string_view name) const { return named(panels, name, "panel"); }
const Motion& Theme::motion(std::string_view name) const { return named(motions, name, "motion"); }

}  // namespace ui
