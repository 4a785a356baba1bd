#include "foundation/effects/destroy_by_boundary.h"

#include "engine/base/log.h"
#include "engine/physics/collider.h"

static const RegisterComponent<DestroyByBoundary> registered;

void DestroyByBoundary::onContactExit(const Contact& contact) {
    SceneObject& leaving = contact.other.object();
    // The object may only have lost its collider, or turned it, and still be inside.
    if (!running() || contact.own.bounds().contains(leaving.transform.position())) return;
    logWarning(title() + ": destroying " + leaving.title());
    leaving.destroy();
}
