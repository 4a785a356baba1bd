/*
 * Reads the look from JSON and then answers for the names in it. The constructor applies the
 * variant first, then reads the colours before the inks, ramps and panels, as those resolve their
 * colours through colour(). Text styles, motions and panels may build on another of their group by
 * "like", which is merged before the record is read. Looking up an unknown name throws a
 * ContentError.
 */
#include "engine/interface/theme.h"

namespace ui {
// In the order of State, because the loops below use a state as the index.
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

/// A panel as the theme writes it. What a state leaves out is as in the normal one.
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
    Vector4 cut{0};
    float line = 1, reach = 0;
    std::array<WrittenLook, StateCount> states;
    void fields(Fields& f) {
        WrittenLook::fields(f);
        f("cut", cut);
        f("line", line);
        f("reach", reach);
        // Starts after Normal, whose look is the panel's own fill, edge and glow.
        for (int i = Hover; i < StateCount; ++i) f(stateNames[i], states[size_t(i)]);
    }
};

template <class Map> static auto& named(Map& map, const std::string& name, const char* what) {
    if (const auto it = map.find(name); it != map.end()) return it->second;
    std::vector<std::string> names;
    for (auto& entry : map) names.push_back(entry.first);
    throw ContentError("the theme has no " + std::string(what) + " '" + name + "'" + nearest(name, names));
}

/// Follows "like".
static Json withBase(const Json& group, const std::string& name) {
    if (!group.contains(name)) throw ContentError("the theme has no style '" + name + "'");
    Json own = group[name];
    if (!own.contains("like")) return own;
    // The base is read first and the own values go over it: "size" 20 over a base with size 18 and
    // spacing 0.1 gives 20 and 0.1. A base may have a base, too, but the chain has to end.
    Json all = withBase(group, own["like"]);
    own.erase("like");
    all.merge_patch(own);
    return all;
}

template <Record T> static std::map<std::string, T> readAll(const Json& group) {
    std::map<std::string, T> all;
    for (const auto& [name, unused] : group.get_ref<const Json::object_t&>()) {
        try {
            readRecord(fieldsOf<T>(), &all[name], withBase(group, name));
        } catch (const std::exception& e) {
            throw ContentError("theme, " + name + ": " + e.what());
        }
    }
    return all;
}

Theme::Theme(Json j, const std::string& variant) {
    // The patch is copied first, since it lies inside the very object that the merge changes.
    if (!variant.empty() && j.contains(variant)) j.merge_patch(Json(j[variant]));
    readValue(ValueTypeOf<decltype(fonts)>::value, &fonts, j.at("fonts"));
    readValue(ValueTypeOf<decltype(spaces)>::value, &spaces, j.at("spacing"));
    // A colour may name another one, provided that one was read before it.
    for (const auto& [name, value] : j.at("colours").items()) colours[name] = colour(value.get<std::string>());
    for (const auto& [name, value] : j.at("inks").items()) {
        const std::string normal = value.at("normal");
        for (int i = 0; i < StateCount; ++i) inks[name].of[size_t(i)] = colour(value.value(stateNames[i], normal));
    }
    for (const auto& [name, steps] : j.at("ramps").items())
        for (const Json& step : steps) ramps[name].push_back({step[0], colour(step[1].get<std::string>())});
    texts = readAll<TextStyle>(j.at("text"));
    motions = readAll<Motion>(j.at("motions"));
    const auto gradient = [&](const std::vector<std::string>& names, Gradient& g) {
        // A single name gives both ends the same colour; of three or more, those in the middle do
        // not count.
        if (!names.empty()) g = {colour(names.front()), colour(names.back())};
    };
    for (const auto& [name, written] : readAll<WrittenPanel>(j.at("panels"))) {
        PanelStyle& panel = panels[name] = {written.cut, written.line, written.reach, {}};
        // Each look is filled twice, from the normal one and then from its state, so an empty
        // entry leaves the normal value. A state therefore cannot remove a glow by leaving it out;
        // it has to name a colour with "/0".
        for (size_t i = 0; i < StateCount; ++i)
            for (const WrittenLook* look : {static_cast<const WrittenLook*>(&written), &written.states[i]}) {
                gradient(look->fill, panel.looks[i].fill);
                gradient(look->edge, panel.looks[i].edge);
                if (!look->glow.empty()) panel.looks[i].glow = colour(look->glow);
            }
    }
}

Vector4 Theme::colour(std::string_view name) const {
    float alpha = 1;
    if (const size_t slash = name.find('/'); slash != std::string_view::npos) {
        // The per cent multiply the alpha that the colour already has: "ice/40" is 0.2 when ice
        // itself is "#RRGGBB/50".
        alpha = std::stof(std::string(name.substr(slash + 1))) / 100;
        name = name.substr(0, slash);
    }
    Vector4 c;
    if (name.starts_with('#')) {
        // "#FF8000" gives 255, 128 and 0, so about 1, 0.5 and 0.
        const unsigned long v = std::stoul(std::string(name.substr(1)), nullptr, 16);
        c = Vector4(v >> 16 & 255, v >> 8 & 255, v & 255, 255) / 255.f;
    } else {
        c = named(colours, std::string(name), "colour");
    }
    c.a *= alpha;
    return c;
}

Tint Theme::tint(const std::string& name) const {
    // An ink goes before a colour of the same name. With a slash, as in "name/40", the ink is not
    // found and the name has to be that of a colour.
    if (const auto ink = inks.find(name); ink != inks.end()) return ink->second;
    Tint t;
    t.of.fill(colour(name));
    return t;
}

Vector4 Theme::ramp(const std::string& name, float value) const {
    const auto& steps = named(ramps, name, "ramp");
    // The steps have to rise. With steps up to 0.25, 0.6 and 1, the value 0.3 takes the second,
    // 0.25 still the first, and 2 the last. A ramp without steps never gets into the map, so there
    // is a last one.
    for (const auto& [upTo, colour] : steps)
        if (value <= upTo) return colour;
    return steps.back().second;
}

float Theme::space(const std::string& name) const { return named(spaces, name, "distance"); }
const TextStyle& Theme::text(const std::string& name) const { return named(texts, name, "text style"); }
const PanelStyle& Theme::panel(const std::string& name) const { return named(panels, name, "panel"); }
const Motion& Theme::motion(const std::string& name) const { return named(motions, name, "motion"); }
}  // namespace ui
