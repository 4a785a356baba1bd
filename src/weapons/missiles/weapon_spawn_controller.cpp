/*
 * Creates missiles from their templates and keeps a handle to each in launch order. The searches
 * filter that list into fresh vectors of plain pointers, sorted by distance on request, and the
 * mass destructions work on such a vector too. Handles whose missile is gone are dropped once a
 * frame, so readers of the list must test them in between.
 */
#include "weapons/missiles/weapon_spawn_controller.h"

#include <algorithm>

#include "foundation/constants.h"
#include "weapons/missiles/projectile_controller.h"

static const RegisterComponent<WeaponSpawnController> registered;

ProjectileController& WeaponSpawnController::spawnProjectile(MissileLaunch launch) {
    // The object starts inactive so that `setup` can fill in the missile before it comes alive.
    // Name, place and heading are read here, because `launch` is moved away below.
    SceneObject& object = scene().instantiate(Constants::withoutPrefix(launch.projectile.prefabName),
                                              {.position = launch.from, .rotation = launch.heading, .active = false});
    auto& missile = object.require<ProjectileController>();
    missile.setup(std::move(launch));
    object.setActive(true);
    inFlight.push_back(missile);
    return missile;
}

WeaponSpawnController::Missiles WeaponSpawnController::select(
    const std::function<bool(const ProjectileController&)>& isWanted, bool includeDestroyed) const {
    // The pointers are for use at once: unlike the handles, they do not tell when a missile is
    // gone.
    Missiles found;
    for (Handle<ProjectileController> missile : inFlight)
        if (missile && isWanted(*missile) && (includeDestroyed || !missile->isDeadOrDestroyed()))
            found.push_back(missile.get());
    return found;
}

WeaponSpawnController::Missiles WeaponSpawnController::getAllPlayerProjectiles(bool includeDestroyed) const {
    return select(&ProjectileController::isPlayerOwned, includeDestroyed);
}

WeaponSpawnController::Missiles WeaponSpawnController::getAllEnemyProjectiles(bool includeDestroyed) const {
    return select(&ProjectileController::isEnemyOwned, includeDestroyed);
}

static WeaponSpawnController::Missiles byDistance(WeaponSpawnController::Missiles missiles, Vector3 point) {
    // The number breaks ties: of missiles 7 and 9, both 40 units away, 7 comes first.
    std::ranges::sort(missiles, {}, [&](auto* missile) {
        return std::pair(distance(missile->transform().position(), point), missile->number());
    });
    return missiles;
}

WeaponSpawnController::Missiles WeaponSpawnController::findPlayerProjectiles(Vector3 point,
                                                                             bool includeDestroyed) const {
    return byDistance(getAllPlayerProjectiles(includeDestroyed), point);
}

WeaponSpawnController::Missiles WeaponSpawnController::findEnemyProjectiles(Vector3 point,
                                                                            bool includeDestroyed) const {
    return byDistance(getAllEnemyProjectiles(includeDestroyed), point);
}

void WeaponSpawnController::destroyAllProjectiles(bool disableSound) {
    // Launches still waiting in routines are stopped first, or they would add missiles after the
    // sweep.
    stopRoutines();
    // Missiles that have ended are included, since one that splits may still have something to
    // come. The separate vector keeps the loop valid if `inFlight` changes meanwhile.
    for (ProjectileController* missile : select([](auto&) { return true; }, true)) {
        if (disableSound) missile->explosionSound.clear();
        missile->destroyForGood();
    }
}

void WeaponSpawnController::destroyProjectilesWithTag(const std::string& tag) {
    // This calls the plain ending, not `destroyForGood`, and leaves waiting launches alone.
    for (ProjectileController* missile : select([&](auto& missile) { return missile.object().tag == tag; }, true))
        missile->onDestroyProjectile();
}

void WeaponSpawnController::onFrame(float seconds) {
    std::erase_if(inFlight, [](Handle<ProjectileController> missile) { return !missile; });
    tracers.advance(engine(), seconds);
}
