#include "engine/effects/picture.h"

/// Keeps the memory for the next frame.
void fx::Picture::clear() {
    sprites.clear();
    nearer.clear();
    ribbons.clear();
    chunks.clear();
    lights.clear();
    ripples.clear();
    looks.clear();
    shake = 0;
}
