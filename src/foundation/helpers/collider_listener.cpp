/*
 * Finds an object's listener or adds one, so that all who ask share it.
 */
#include "foundation/helpers/collider_listener.h"

static const RegisterComponent<ColliderListener> registered;

ColliderListener& ColliderListener::of(SceneObject& object) {
    auto* known = object.get<ColliderListener>();
    return known ? *known : object.add<ColliderListener>();
}
