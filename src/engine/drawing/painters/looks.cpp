/*
 * Adds up the full-screen looks of a picture into one number for each entry of lookValues. sum()
 * takes the sky's grade first, then the effects at their own age, then the looks asked for, whose
 * strength is kept in shown from one picture to the next so that they can fade.
 */
#include "engine/drawing/painters/looks.h"

#include <algorithm>
#include <cctype>
#include <stdexcept>

#include "engine/data/json.h"
#include "engine/files/resources.h"

namespace gfx {

void Looks::Look::fields(Fields& f) {
    f("duration", duration);
    f("in", in);
    f("values", values);
}

Looks::Looks() : all(fromJson<std::map<std::string, Look>>(resources::require("looks.json"), "looks.json")) {}

/// The value of a look by its name, which begins with a small letter in data.
static float& value(LookSum& sum, const std::string& name) {
    auto found = std::ranges::find_if(lookValues, [&](const LookValue& value) {
        std::string known = value.name;
        // So ShadowRed in the table answers to shadowRed in data.
        known[0] = char(std::tolower(known[0]));
        return known == name;
    });
    if (found == std::end(lookValues)) throw std::runtime_error("there is no full-screen look '" + name + "'");
    // The sum has the order of lookValues, so a place in one is a place in the other.
    return sum[size_t(found - lookValues)];
}

void Looks::add(LookSum& sum, const std::string& name, float age, float strength) const {
    auto found = all.find(name);
    // A name that is no look is taken for a single value, which gets the strength as it is.
    if (found == all.end()) {
        value(sum, name) += strength;
        return;
    }
    const Look& look = found->second;
    if (look.duration > 0 && age >= look.duration) return;
    // Graphs run over the share of the duration that has passed: at age 0.5 of 2 seconds they are
    // read at 0.25. A look that stays is read at 0.
    for (auto& [name, graph] : look.values)
        value(sum, name) += strength * graph.at(look.duration > 0 ? age / look.duration : 0);
}

LookSum Looks::sum(const std::map<std::string, float>& grade, const std::map<std::string, Holds>& asked,
                   const std::vector<fx::ScreenLook>& effects, float seconds) {
    LookSum sum{};
    for (auto& [name, amount] : grade) value(sum, name) += amount;
    for (const fx::ScreenLook& look : effects) add(sum, look.name, look.age, 1);
    // A new look starts at 0 and rises from there; one already shown keeps its strength.
    for (auto& [name, holds] : asked)
        if (holds.held()) shown.try_emplace(name, 0);
    for (auto& [name, strength] : shown) {
        auto wanted = asked.find(name);
        auto look = all.find(name);
        float in = look == all.end() ? 0 : look->second.in;
        // With an in of 0.5, a picture that took 0.1 seconds moves the strength by 0.2 at most.
        // Without one, the step is so large that the look switches at once.
        strength =
            moveTowards(strength, wanted == asked.end() ? 0 : wanted->second.highest(0), in > 0 ? seconds / in : 1e9f);
        add(sum, name, 0, strength);
    }
    std::erase_if(shown, [](auto& look) { return look.second == 0; });
    return sum;
}

}  // namespace gfx
