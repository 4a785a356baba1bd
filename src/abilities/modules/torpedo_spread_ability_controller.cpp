#include "abilities/modules/torpedo_spread_ability_controller.h"

#include <cmath>

#include "combat/battle_view.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

static const RegisterComponent<TorpedoSpreadAbilityController> registered;

void TorpedoSpreadAbilityController::fields(Fields& f) {
    InteractiveAbilityController::fields(f);
    f("shotSpawns", shotSpawns);
    f("spread", spread);
}

void TorpedoSpreadAbilityController::onStart() {
    InteractiveAbilityController::onStart();
    for (Handle<SceneObject> place : shotSpawns)
        place->transform.setLocalPosition(place->transform.localPose().position * ship().extent());
}

/// Fires at half of the places at once, an exact half rounded to an even number, and at the others a moment later.
Routine TorpedoSpreadAbilityController::perform() {
    constexpr double betweenSalvoes = 0.5;
    shakeViewAtSalvo();
    Spread now = spread;
    onSpread.raise(&now);
    const size_t firstSalvo = size_t(std::lrint(double(shotSpawns.size()) / 2));
    for (size_t i = 0; i < shotSpawns.size() && int(i) < now.maxTorpedoCount; ++i) {
        if (i == firstSalvo) co_await seconds(betweenSalvoes);
        launchFrom(*shotSpawns[i], now.torpedo);
    }
}

void TorpedoSpreadAbilityController::launchFrom(const SceneObject& place, const Projectile& torpedo) {
    constexpr float longestWay = 1.1f, volume = 0.2f;
    MissileLaunch launch = BaseWeaponController::launchFrom(place, torpedo, ship());
    launch.projectile.maxLifeTime *= Random::real(1, longestWay);
    WeaponSpawnController::current().spawnProjectile(std::move(launch)).launchSoundVolumeMultiplier = volume;
}

/// On the torpedo in the film, the crew has written a few words to its victim.
void TorpedoSpreadAbilityController::onFilmReady(SceneObject& film) {
    constexpr int texts = 25;
    BattleView::current().inscription = {film.at("torpedo/words"),
                                         "ability_torpedo_text_" + std::to_string(Random::whole(1, texts + 1))};
}
