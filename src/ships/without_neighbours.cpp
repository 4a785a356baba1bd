/*
 * Hides the drawables of ships whose radius touches or overlaps that of the chosen one, and shows
 * them again when it is destroyed.
 */
#include "ships/without_neighbours.h"

#include "engine/drawing/drawable.h"
#include "engine/scene/scene.h"
#include "ships/ship_controller.h"

WithoutNeighbours::WithoutNeighbours(const ShipController& star) {
    const Vector3 here = star.transform().position();
    for (const ShipController* other : star.scene().all<ShipController>()) {
        if (other == &star || distance(other->transform().position(), here) > star.radius() + other->radius()) continue;
        // Only parts that are enabled now are remembered, so that the destructor does not show
        // what was hidden before.
        for (Drawable* part : other->object().allInChildren<Drawable>())
            if (part->enabled()) hidden.emplace_back(*part);
    }
    for (Handle<Drawable> part : hidden) part->setEnabled(false);
}

WithoutNeighbours::~WithoutNeighbours() {
    // A part may have been destroyed in the meantime; its handle is then empty.
    for (Handle<Drawable> part : hidden)
        if (part) part->setEnabled(true);
}
