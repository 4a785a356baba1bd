/*
 * Starts, finds, steps and ends the running effects. Numbers only rise and new entries go to the
 * back, so the vector stays sorted and a search can halve it. Removing a single effect or those of
 * a scene only empties their pointers; step() sweeps out the empty entries after its loop. Calls
 * with the number of an effect that is gone find nothing and do nothing.
 */
#include "engine/effects/effects.h"

#include <algorithm>

#include "engine/effects/running.h"
#include "engine/scene/scene_object.h"
#include "engine/time/clock.h"

namespace fx {

Effects::Effects() = default;
Effects::~Effects() = default;

int Effects::play(const std::string& name, const Setting& setting) {
    return start(effect(name), setting, setting.on ? setting.on->home() : Home::current()).number;
}

Effects::Running& Effects::start(const Effect& effect, const Setting& setting, Home home) {
    // The first number is 1, which leaves 0 free to mean no effect.
    int number = ++lastNumber;
    return *running.emplace_back(number, std::make_unique<Running>(*this, effect, setting, home, number)).second;
}

/// The entry of that number, or the end.
static auto entryOf(auto& running, int number) {
    // The search gives the first entry not below the number: with 3 and 7 running, 5 finds 7,
    // hence the comparison after it.
    auto found = std::ranges::lower_bound(running, number, {}, [](auto& entry) { return entry.first; });
    return found != running.end() && found->first == number ? found : running.end();
}

Effects::Running* Effects::find(int number) const {
    auto found = entryOf(running, number);
    return found == running.end() ? nullptr : found->second.get();
}

void Effects::change(int number, const Setting& setting) {
    if (Running* effect = find(number)) effect->setting = setting;
}

void Effects::stop(int number) {
    if (Running* effect = find(number)) effect->stop();
}

void Effects::remove(int number) {
    if (auto found = entryOf(running, number); found != running.end()) found->second = nullptr;
}

void Effects::clear() { running.clear(); }

void Effects::clear(Home home) {
    for (auto& [number, effect] : running)
        if (effect && effect->home == home) effect = nullptr;
}

// alive() comes first, as it rules out the null that find() may return.
bool Effects::playing(int number) const { return alive(number) && !find(number)->stopped(); }

bool Effects::alive(int number) const {
    const Running* effect = find(number);
    return effect && effect->age < effect->end();
}

float Effects::age(int number) const {
    const Running* effect = find(number);
    return effect ? effect->age : 0;
}

int Effects::particleCount(int number) const {
    const Running* effect = find(number);
    return effect ? int(effect->particles.size()) : 0;
}

void Effects::step(const Clock& clock) {
    // A step may start effects and so move the vector's memory. The index and the fresh size()
    // survive that, and the reference below points to the effect itself, which does not move.
    for (size_t i = 0; i < running.size(); ++i) {  // what one starts comes behind it
        if (!running[i].second || running[i].second->home.asleep()) continue;
        Running& effect = *running[i].second;
        effect.step(clock);
        // Time alone does not end it: particles that are left keep it until they are gone.
        if (effect.age >= effect.end() && effect.particles.empty()) running[i].second = nullptr;
    }
    std::erase_if(running, [](auto& entry) { return !entry.second; });
}

/// Called some ten thousand times a second; the standard's generators take ten times as long.
float Effects::random(float from, float to) {
    // Unsigned overflow wraps, which this kind of generator needs.
    lastRandom = lastRandom * 1664525 + 1013904223;
    // The upper 24 bits fit a float exactly and give a share from 0 to just below 1; a share of
    // 0.5 between 2 and 6 gives 4.
    return from + (to - from) * float(lastRandom >> 8) / 16777216.f;
}

float Effects::random(const Range& range) { return random(range.from, range.to); }

}  // namespace fx
