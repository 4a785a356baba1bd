#include "engine/effects/effects.h"

#include <algorithm>

#include "engine/effects/running.h"
#include "engine/time/clock.h"

namespace fx {

Effects::Effects() = default;
Effects::~Effects() = default;

int Effects::play(const std::string& name, const Setting& setting) { return start(effect(name), setting).number; }

Effects::Running& Effects::start(const Effect& effect, const Setting& setting) {
    int number = ++lastNumber;
    return *(running[number] = std::make_unique<Running>(*this, effect, setting, number));
}

Effects::Running* Effects::find(int number) const {
    auto found = running.find(number);
    return found == running.end() ? nullptr : found->second.get();
}

void Effects::change(int number, const Setting& setting) {
    if (Running* effect = find(number)) effect->setting = setting;
}

void Effects::stop(int number) {
    if (Running* effect = find(number)) effect->stop();
}

void Effects::remove(int number) { running.erase(number); }

void Effects::clear() { running.clear(); }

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
    for (auto next = running.begin(); next != running.end();) {  // what one starts comes behind it
        Running& effect = *next->second;
        effect.step(clock);
        next = effect.age >= effect.end() && effect.particles.empty() ? running.erase(next) : std::next(next);
    }
}

/// Called some ten thousand times a second; the standard's generators take ten times as long.
float Effects::random(float from, float to) {
    lastRandom = lastRandom * 1664525 + 1013904223;
    return from + (to - from) * float(lastRandom >> 8) / 16777216.f;
}

}  // namespace fx
