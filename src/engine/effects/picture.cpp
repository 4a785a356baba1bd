/*
 * Finds particle pictures by name in a short table, and empties the lists that describe one frame.
 */
#include "engine/effects/picture.h"

#include <stdexcept>

const fx::SpriteLook& fx::spriteLook(const std::string& name) {
    for (const SpriteLook& look : spriteLooks)
        if (name == look.name) return look;
    throw std::runtime_error("no picture of particles '" + name + "'");
}

/// Keeps the memory for the next frame.
void fx::Picture::clear() {
    // The hidden layers stay as they are.
    sprites.clear();
    nearer.clear();
    ribbons.clear();
    chunks.clear();
    lights.clear();
    ripples.clear();
    looks.clear();
}
