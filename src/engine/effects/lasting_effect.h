#pragma once

#include <utility>

#include "engine/engine.h"

/// An effect that lasts as long as this does.
///
///     const LastingEffect charging(engine().effects.play("cannon_charge", {.on = gun}));
class LastingEffect {
public:
    LastingEffect() = default;
    explicit LastingEffect(int number) : number(number) {}
    LastingEffect(LastingEffect&& other) noexcept : number(std::exchange(other.number, 0)) {}
    LastingEffect& operator=(LastingEffect&& other) noexcept {
        std::swap(number, other.number);
        return *this;
    }
    ~LastingEffect() {
        if (number) Engine::current().effects.stop(number);
    }

private:
    int number = 0;
};
