/*
 * Enlarges the flagship's magazines from the start on, and at each use sends a quick row of
 * missiles from the ship's tubes to points around the chosen one. The film that comes before is
 * only a show, with its own props and in real time; perform() launches the missiles that count.
 * Their number follows from the ship's ammunition capacity.
 */
#include "abilities/modules/missile_barrage_ability_controller.h"

#include "combat/battle_view.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/prop.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<MissileBarrageAbilityController> registered;

/// Seconds from one missile to the next.
static constexpr double interval = 0.025;

void MissileBarrageAbilityController::fields(Fields& f) {
    InteractiveAbilityController::fields(f);
    f("missile", missile);
    f("accuracyVariance", accuracyVariance);
    f("magSizeBonus", magSizeBonus);
    f("filmCamera", filmCamera);
}

int MissileBarrageAbilityController::attackCount() const {
    constexpr int least = 10, roomForEach = 3;
    // Whole numbers: a capacity of 100 gives 33 + 10 = 43 missiles, which take about a second to
    // leave. Without any capacity there are still 10.
    return ship().ship.getMaxAmmoCapacity() / roomForEach + least;
}

/// The magazines are built anew whenever the flagship is fitted out.
void MissileBarrageAbilityController::onStart() {
    InteractiveAbilityController::onStart();
    auto* weapons = PlayerWeaponController::instance();
    if (!weapons || weapons->ship() != &ship()) return;
    // Once for the magazines that are there already, and again for each new set, which comes
    // without the bonus.
    enlargeMagazines(*weapons);
    weapons->onWeaponsBuilt.subscribe(*this, [this] { enlargeMagazines(PlayerWeaponController::current()); });
}

// Adds to the present values, so it may run only once for each set of magazines.
void MissileBarrageAbilityController::enlargeMagazines(PlayerWeaponController& weapons) const {
    for (WeaponMagazine& magazine : weapons.magazines) {
        magazine.projectile.maxMagazineSizeF += float(magSizeBonus);
        // The extra rounds are loaded at once, but not more than the ship has: with 6 loaded, 7
        // left and a bonus of 2, it becomes 7.
        magazine.currentMagazineSize = std::min(magazine.currentMagazineSize + magSizeBonus, magazine.currentAmmoCount);
    }
}

Routine MissileBarrageAbilityController::playFilm() {
    constexpr double secondsForEach = 0.125;
    auto isGoingOn = [] { return !BattleView::current().paused.held(); };
    const Prop eye(filmCamera.get(), Prop::Kind::Shown);
    auto& camera = filmCamera->require<VirtualCamera>();
    // Keeps the missiles in the picture until the routine ends; they go with it, also when the
    // film is skipped.
    std::vector<std::unique_ptr<Prop>> missiles;
    const std::vector<Handle<SceneObject>> tubes = ship().shotSpawns();
    for (size_t i = 0; i < tubes.size(); ++i) {
        // Real time, because the battle stands still during the film. A pause holds up the count
        // as well.
        if (i > 0) co_await secondsWhile(*this, isGoingOn, secondsForEach, Timeline::Real);
        const Handle<SceneObject> tube = tubes[i];
        const Pose mouth = tube->transform.pose();
        playSound("Sound/missile_standard_launch");
        BaseWeaponController::tryPlayShotSpawnAnimator(*tube, Timeline::Real);
        engine().effects.play(
            "muzzle_msl",
            {.position = mouth.position, .rotation = mouth.rotation, .scale = 2, .timeline = Timeline::Real});
        missiles.push_back(std::make_unique<Prop>(
            &scene().instantiate("film_missile", {.position = mouth.position, .rotation = mouth.rotation})));
        // The camera moves on at every second tube, so each view lasts for two launches, a quarter
        // of a second.
        if (i % 2 == 0) camera.follows = camera.looksAt = tube;
    }
}

/// First one missile leaves from each tube, and then all others from any.
Routine MissileBarrageAbilityController::perform() {
    Projectile kind = missile;
    onBarrage.raise(&kind);
    shakeViewAtSalvo();
    const std::vector<Handle<SceneObject>> tubes = ship().shotSpawns();
    for (int i = 0; i < attackCount() && !tubes.empty(); ++i) {
        if (i > 0) co_await seconds(interval);
        // With 4 tubes and 43 missiles, the first 4 leave one from each, and the other 39 from
        // tubes picked at random.
        fireFrom(i < int(tubes.size()) ? *tubes[size_t(i)] : *Random::pick(tubes), kind);
    }
}

void MissileBarrageAbilityController::fireFrom(const SceneObject& tube, const Projectile& kind) {
    // Both directions are drawn separately, so the missiles fall in a square: with a variance of
    // 10, a corner is about 14 units from the point.
    const Vector2 aside{Random::real(-accuracyVariance, accuracyVariance),
                        Random::real(-accuracyVariance, accuracyVariance)};
    MissileLaunch launch = BaseWeaponController::launchFrom(tube, kind, ship());
    launch.targetPoint = attackLocation + Vector3{aside.x, 0, aside.y};
    WeaponSpawnController::current().spawnProjectile(std::move(launch));
}
