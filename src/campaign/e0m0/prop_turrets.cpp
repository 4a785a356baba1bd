/*
 * Fits guns to the model ships of a film and lets them and their missile tubes fire for show. On
 * creation it opens both fire methods to the timeline and builds a list of guns from the numbered
 * nodes of the hulls. The gun routine walks this list round by round, while missiles are spawned
 * straight from the tube nodes. Both aim at a scattered point around the target, so ships must be
 * set before creation and target before the first shot.
 */
#include "campaign/e0m0/prop_turrets.h"

#include "combat/battle_view.h"
#include "engine/drawing/model_renderer.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "foundation/records/ship.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<PropTurrets> registered;

void PropTurrets::fields(Fields& f) {
    f("ships", ships);
    f("target", target);
}

void PropTurrets::onCreate() {
    auto& timeline = require<TimelineDirector>();
    timeline.allow("firePropTurrets", *this, &PropTurrets::firePropTurrets);
    timeline.allow("firePropMslTurrets", *this, &PropTurrets::firePropMslTurrets);
    for (ModelRenderer* hull : ships->allInChildren<ModelRenderer>(Which::All)) {
        const Ship* record = Ship::named(hull->model);
        const std::vector<int> mounts = hull->shape().numbered("turret_");
        // The shorter list sets the end: six mounts and a loadout of four give four guns, and a
        // model without a record gets none. An unknown turret name leaves its own mount bare, and
        // the later ones keep their places.
        for (size_t i = 0; record && i < std::min(mounts.size(), record->turretLoadout.size()); ++i) {
            const Turret* kind = Turret::named(record->turretLoadout[i].prefabName);
            if (!kind) continue;
            SceneObject& made =
                scene().instantiate(Constants::withoutPrefix(kind->prefabName), {.parent = &hull->object()});
            const Pose& place = hull->shape().nodes[size_t(mounts[i])].inModel;
            made.transform.setLocalPosition(place.position);
            made.transform.setLocalRotation(place.rotation);
            made.require<ModelRenderer>().materials = hull->model;
            guns.push_back({made.require<TurretController>()});
            guns.back().turret->setup(*kind);
            guns.back().turret->setEnabled(false);  // it looks for no target of its own
        }
    }
}

void PropTurrets::firePropTurrets(float duration) {
    // A new signal replaces the volley that still runs, so the two do not walk the list together.
    // Reload times stay in the list and carry over.
    firing.stop();
    firing = fire(duration);
}

Routine PropTurrets::fire(double duration) {
    constexpr double interval = 0.5;
    // A duration of 4 gives eight rounds, from 4 down to 0.5; zero or less gives none.
    for (; duration > 0; duration -= interval) {
        const double now = clock().realSeconds;
        for (auto& [gun, isLoadedAt] : guns) {
            if (!gun || !gun->object().active() || now < isLoadedAt || !Random::chance(0.5f)) continue;
            isLoadedAt = now + gun->turret.reloadTime;
            fire(*gun);
        }
        co_await secondsWhile(*this, BattleView::isReadable, interval, Timeline::Real);
    }
}

void PropTurrets::fire(TurretController& gun) {
    // One point serves barrel and round. A second draw would send the round elsewhere than the
    // barrel points.
    const Vector3 place = placeToHit();
    auto& looks = gun.require<TurretEffects>();
    looks.showBarrel(normalized(gun.transform().toLocal(place)));
    looks.showShot();
    looks.showRound(place, nullptr, Impact::Hull);
}

void PropTurrets::firePropMslTurrets(float speedMultiplier) {
    constexpr float neverArmed = 1e6f;
    for (ModelRenderer* hull : ships->allInChildren<ModelRenderer>()) {
        const Ship* record = Ship::named(hull->model);
        if (!record || record->ammoLoadout.empty()) continue;
        // A copy, so the changed speeds and arming distance stay with these missiles. Only the
        // first kind of the loadout is used.
        Projectile kind = *Projectile::named(record->ammoLoadout.begin()->first);
        kind.initialSpeed *= speedMultiplier;
        kind.maxSpeed *= speedMultiplier;
        kind.minArmingDistance = neverArmed;
        for (int tube : hull->shape().numbered("missile_")) {
            const Pose place = hull->transform().pose() * hull->shape().nodes[size_t(tube)].inModel;
            WeaponSpawnController::current()
                .spawnProjectile({.projectile = kind,
                                  .from = place.position,
                                  .heading = place.rotation,
                                  .targetPoint = placeToHit()})
                .object()
                .setParent(&object());  // gone with the film
        }
    }
}

Vector3 PropTurrets::placeToHit() const {
    constexpr float spread = 45;
    // The circle lies level: its second coordinate goes to z, and the height stays the target's.
    const Vector2 aside = Random::inCircle(spread);
    return target->transform.position() + Vector3(aside.x, 0, aside.y);
}
