/*
 * Keeps a gas pocket's sight, blast and collider at one size, and burns what is inside it. A ship
 * sets it off by its presence only when it is dead. The start of the primary explosion begins a
 * loop that looks around every quarter second and remembers whom it has burnt.
 */
#include "battle/field/gas_pocket_trap_controller.h"

#include <algorithm>

#include "engine/physics/collider.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"

static const RegisterComponent<GasPocketTrapController> registered;

/// Seconds between two looks at who is in the fire.
static constexpr float burnInterval = 0.25f;

/// Blasts find it by its collider, which is as large as the gas.
void GasPocketTrapController::onCreate() {
    TrapController::onCreate();
    setScaleMultiplier(1);
    onPrimaryExplosionStart.subscribe(*this, [this] { burn(); });
}

void GasPocketTrapController::setScaleMultiplier(float scale) {
    // The factor works on the present radius, so calls add up: 2 and then 3 make it 6 times as
    // large. onCreate passes 1 just to bring the three sizes into line.
    detectionRadius *= scale;
    explosionRadius = detectionRadius;
    require<SphereCollider>().radius = detectionRadius;
}

bool GasPocketTrapController::canTrigger(const ShipController& unit) const { return unit.isDeadOrDestroyed(); }

Routine GasPocketTrapController::burn() {
    auto isNew = [&](const Component& thing) {
        bool isKnown = std::ranges::count(burnt, thing.number()) > 0;
        if (!isKnown) burnt.push_back(thing.number());
        return !isKnown;
    };
    for (;; co_await seconds(burnInterval)) {
        const InArea fire(transform().position(), explosionRadius);
        for (ShipController* unit : fire.units)
            if (isNew(*unit)) unit->onObstacleCollisionReceived(*this, false);
        for (ProjectileController* missile : fire.missiles)
            if (isNew(*missile)) missile->onDestroyProjectile();
    }
}
