/*
 * Keeps the effect records as Json and builds an Effect from one when it is first asked for.
 * effect() merges the record with its parents, reads the result into the struct, measures it and
 * then finds its length, in that order, since the lengths must be in measured seconds. Finding the
 * length calls effect() again for whatever the effect starts, so those are built and checked along
 * with it. A length below 0 marks an effect that is still being built.
 */
#include <algorithm>
#include <map>
#include <unordered_map>

#include "engine/data/json_values.h"
#include "engine/effects/effect.h"
#include "engine/files/resources.h"

namespace fx {
namespace {

// Adding to either map leaves references to its other elements valid. effect() relies on this, as
// it fills one element while nested calls insert more.
struct Library {
    std::map<std::string, Json> records;
    /// The effects that were asked for.
    std::unordered_map<std::string, Effect> effects;

    /// Adds the effects of a file, and gives their names.
    std::vector<std::string> add(const std::string& text, const std::string& place) {
        std::vector<std::string> names;
        Json all = parseJson(text);
        for (auto& [name, record] : all.items()) {
            if (!records.emplace(name, record).second) throw DataError(place, "there is another effect '" + name + "'");
            names.push_back(name);
        }
        return names;
    }
};

Library& library() {
    // Files are read at the first call. If that throws, the next call tries again.
    static Library all = [] {
        Library files;
        for (auto& file : resources::list("Effects", ".json")) files.add(resources::require(file), file);
        return files;
    }();
    return all;
}

/// An effect with all that it takes over from its parent: pieces of the same name are changed, others added, and
/// measures multiply.
Json inherited(const std::string& name, int depth = 0) {
    auto found = library().records.find(name);
    if (found == library().records.end()) throw std::runtime_error("there is no effect '" + name + "'");
    const Json& own = found->second;
    if (!own.contains("extends")) return own;
    // Nine parents in a row still pass; if the ninth extends another, the chain counts as a
    // circle.
    if (depth > 8) throw std::runtime_error("it extends itself");
    Json result = inherited(own["extends"], depth + 1);
    for (auto& [key, value] : own.items()) {
        if (key == "extends") continue;
        bool measure = key == "scale" || key == "time" || key == "count";
        // Only a filled list of objects is merged piece by piece. An empty list replaces the
        // parent's, which is how a child drops all inherited lights, for instance.
        bool pieces = value.is_array() && !value.empty() && value[0].is_object();
        // A parent's scale of 2 and an own one of 1.5 give 3.
        if (measure && result.contains(key)) result[key] = result[key].get<float>() * value.get<float>();
        else if (!pieces || !result.contains(key)) result[key] = value;
        else
            for (const Json& piece : value) {
                std::string called = piece.value("name", "");
                auto same = std::ranges::find_if(result[key],
                                                 [&](const Json& other) { return other.value("name", "") == called; });
                // Pieces without a name are added, never matched; otherwise they would change the
                // first nameless piece of the parent.
                if (called.empty() || same == result[key].end()) result[key].push_back(piece);
                else same->merge_patch(piece);
            }
    }
    return result;
}

/// Finds how long an effect lasts, and sees to it that whatever it starts exists.
void findLengths(Effect& e) {
    float length = 0, fading = Effect::fadeOut;
    for (const Emitter& emitter : e.particles) {
        if (emitter.steady() && !e.lasting) throw std::runtime_error("a particle without end needs \"lasting\"");
        // A steady particle has no life to count, only the seconds it takes to fade after the
        // stop.
        float life = emitter.steady() ? emitter.out : emitter.life.to;
        // The last particle may start another effect as it dies: delay 0.5, duration 1, life 2 and
        // a started length of 3 make 6.5.
        if (!emitter.then.empty()) life += effect(emitter.then).length;
        fading = std::max(fading, life);
        length = std::max(length, emitter.lastMoment() + life);
    }
    for (const Ribbon& ribbon : e.ribbons) {
        if (ribbon.kind == RibbonKind::Trail && !e.lasting) throw std::runtime_error("a trail needs \"lasting\"");
        if (ribbon.kind == RibbonKind::Trail) fading = std::max(fading, ribbon.life);
        length = std::max(length, ribbon.delay + ribbon.duration);
    }
    for (const Lamp& lamp : e.lights) length = std::max(length, lamp.delay + lamp.duration);
    for (const Wave& wave : e.ripples) length = std::max(length, wave.delay + wave.duration);
    for (const Part& part : e.parts) {
        const Effect& inner = effect(part.effect);
        if (inner.lasting) throw std::runtime_error("nobody would stop '" + part.effect + "'");
        length = std::max(length, part.delay + part.over + inner.length);
        fading = std::max(fading, inner.length);
    }
    e.fading = fading;
    // A lasting effect has no end of its own, so its length counts from the stop.
    e.length = e.lasting ? fading : length;
}

}  // namespace

const Effect& effect(const std::string& name) {
    auto& effects = library().effects;
    // The entry goes in before it is built. If A starts B and B starts A, the inner call for A
    // finds it with length -1 and throws.
    auto [found, isNew] = effects.try_emplace(name);
    Effect& result = found->second;
    if (!isNew && result.length < 0) throw std::runtime_error("'" + name + "' starts itself");
    if (isNew) try {
            readFields(fieldsOf<Effect>(), &result, inherited(name), nullptr);
            result.measure();
            findLengths(result);
        } catch (const std::exception& e) {
            // A half-built entry left here would make the next call report that the effect starts
            // itself.
            effects.erase(name);
            throw DataError("effect " + name, e.what());
        }
    return result;
}

std::vector<std::string> effectNames() {
    std::vector<std::string> names;
    for (auto& [name, record] : library().records) names.push_back(name);
    return names;
}

AddedEffects::AddedEffects(const std::string& json) : names(library().add(json, "added effects")) {}

AddedEffects::~AddedEffects() {
    for (const std::string& name : names) {
        // References that effect() gave out for these names end here.
        library().records.erase(name);
        library().effects.erase(name);
    }
}

}  // namespace fx
