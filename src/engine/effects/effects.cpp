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

void Effects::change(int number, const Setting& setting) {
    if (auto found = running.find(number); found != running.end()) found->second->setting = setting;
}

void Effects::stop(int number) {
    if (auto found = running.find(number); found != running.end()) found->second->stop();
}

void Effects::remove(int number) { running.erase(number); }

void Effects::clear() { running.clear(); }

bool Effects::playing(int number) const {
    auto found = running.find(number);
    return found != running.end() && !found->second->stopped() && found->second->age < found->second->end();
}

int Effects::particleCount(int number) const {
    auto found = running.find(number);
    return found == running.end() ? 0 : int(found->second->particles.size());
}

void Effects::step(const Clock& clock) {
    for (auto next = running.begin(); next != running.end();) {  // what one starts comes behind it
        Running& effect = *next->second;
        effect.step(clock);
        next = effect.age >= effect.end() && effect.particles.empty() ? running.erase(next) : std::next(next);
    }
}

float Effects::random(float from, float to) { return from + (to - from) * std::uniform_real_distribution<float>(0, 1)(generator); }

}  // namespace fx
