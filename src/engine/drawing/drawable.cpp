/*
 * Enters a drawable in the engine's list while it is enabled, and tests the sphere around its box
 * against the main view; an empty box never counts as on screen.
 */
#include "engine/drawing/drawable.h"

#include "engine/engine.h"

void Drawable::onEnable() { engine().drawing.add(*this); }
void Drawable::onDisable() { engine().drawing.remove(*this); }

bool Drawable::isOnScreen() const {
    Bounds box = bounds();
    return !box.empty() && engine().cameras.view().sees(box.centre(), box.radius());
}
