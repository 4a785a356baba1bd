#pragma once

#include "engine/physics/contact.h"
#include "engine/scene/component.h"

/// Tells others what touches an object, which hears of it alone: an area of a mission, the fuse of a mine.
///
///     ColliderListener::of(*wreckSite).onEnter.subscribe(*this, [this](const Contact& contact) {
///         if (ShipController* unit = ShipController::of(contact.other)) search(*unit);
///     });
/// Nothing in the game uses it at present.
class ColliderListener : public Component {
public:
    /// The listener of an object, which gets it now when it has none.
    static ColliderListener& of(SceneObject& object);

    /// Each time a collider comes. A ship may have several.
    Event<const Contact&> onEnter;
    /// Each time a collider leaves. Those that are destroyed or switched off do not.
    Event<const Contact&> onExit;

    void onContactEnter(const Contact& contact) override { onEnter.raise(contact); }
    void onContactExit(const Contact& contact) override { onExit.raise(contact); }
};
