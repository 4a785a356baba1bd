/*
 * Launches the bombs lying on the hull one by one and hides each as it goes. The base class
 * supplies attackLocation and target; perform() picks and orders the places by the former, and
 * launch() aims at the latter if there is one. The places are scaled to the hull once, in
 * onStart(), and a second call would scale them again.
 */
#include "abilities/modules/bomb_launch_ability_controller.h"

#include <algorithm>

#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<BombLaunchAbilityController> registered;

void BombLaunchAbilityController::fields(Fields& f) {
    InteractiveAbilityController::fields(f);
    f("bomb", bomb);
    f("count", count);
    f("interval", interval);
    f("spread", spread);
    f("bombs", bombs);
}

void BombLaunchAbilityController::onStart() {
    InteractiveAbilityController::onStart();
    for (SceneObject* place : bombs->children())
        place->transform.setLocalPosition(place->transform.localPose().position * ship().extent());
}

void BombLaunchAbilityController::showAll() {
    for (SceneObject* place : bombs->children()) place->setActive(true);
}

Routine BombLaunchAbilityController::perform() {
    // A use that was cut short may have left some places hidden.
    showAll();
    std::vector<SceneObject*> places = bombs->children();
    std::ranges::sort(places, {}, [this](const SceneObject* place) {
        return std::pair(distance(place->transform.position(), attackLocation), place->siblingIndex());
    });
    // Sorted first, then cut, so the nearest ones remain.
    places.resize(std::min(places.size(), size_t(count)));
    for (Handle<SceneObject> place : std::vector<Handle<SceneObject>>(places.begin(), places.end())) {
        launch(*place);
        co_await seconds(interval);
    }
    showAll();
}

void BombLaunchAbilityController::launch(SceneObject& from) {
    constexpr float steepness = 1.4f;
    from.setActive(false);
    // The enemy's position is read anew for each bomb, so later ones allow for his movement.
    const Vector3 enemy = target ? target->transform().position() : attackLocation,
                  point = BaseWeaponController::addVarianceToPoint(enemy, {-spread, spread}),
                  place = from.transform.position();
    // For a point at the same height the heading climbs 1.4 for each 1 forward, about 54 degrees.
    WeaponSpawnController::current().spawnProjectile(
        {.projectile = bomb,
         .owner = ship(),
         .from = place,
         .heading = looking(normalized(point - place) + upward * steepness),
         .targetPoint = point,
         .showsCursor = true});
}
