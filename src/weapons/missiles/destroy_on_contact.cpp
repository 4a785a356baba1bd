/*
 * Two answers to a touch: the first lets a missile end in its own way, with whatever its class
 * does then, the second removes the object outright.
 */
#include "weapons/missiles/destroy_on_contact.h"

#include "engine/base/log.h"
#include "engine/physics/collider.h"
#include "weapons/missiles/projectile_controller.h"

static const RegisterComponent<DestroyOnContact> registered;
static const RegisterComponent<DestroyAnyOnContact> registeredAny;

void DestroyOnContact::onContactEnter(const Contact& contact) {
    // What has no missile in it is left alone.
    if (auto* missile = contact.other.object().getInChildren<ProjectileController>()) missile->onDestroyProjectile();
}

void DestroyAnyOnContact::onContactEnter(const Contact& contact) {
    logWarning(title() + ": destroying " + contact.other.object().title());
    contact.other.object().destroy();
}
