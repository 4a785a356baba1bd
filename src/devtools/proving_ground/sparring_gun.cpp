/*
 * Looks for a target now and then, turns towards where that will be when a shot arrives, and
 * starts a burst once it is aimed and loaded. The side is read from the parent's layer at the
 * start and decides whom the gun looks for, on which layer its shots fly and how they shine. A
 * burst runs on over several frames beside onFrame, so the target can change or vanish between two
 * of its shots.
 */
#include "devtools/proving_ground/sparring_gun.h"

#include "devtools/proving_ground/sparring_hull.h"
#include "devtools/proving_ground/sparring_shot.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"

static const RegisterComponent<SparringGun> registered;

static constexpr int framesBetweenLooks = 15;
static constexpr float aimedWithin = 3;

void SparringGun::fields(Fields& f) {
    f("shotTemplate", shotTemplate);
    f("beamEffect", beamEffect);
    f("muzzleEffect", muzzleEffect);
    f("shotSound", shotSound);
    f("beamDamage", beamDamage);
    f("range", range);
    f("mostTurn", mostTurn);
    f("turnRate", turnRate);
    f("reload", reload);
    f("pause", pause);
    f("burst", burst);
    f("spread", spread);
    f("antiMissile", antiMissile);
}

void SparringGun::onStart() {
    side = object().parent()->layer;
    // A gun with a beam and no template keeps a shotSpeed of 0, and so aims at where its target is
    // now.
    if (!shotTemplate.empty()) shotSpeed = engine().templates.get(shotTemplate).require<SparringShot>().speed;
    // A random first wait, so that guns made together do not all fire together.
    loaded = clock().gameSeconds + Random::real(0, reload);
}

void SparringGun::onFrame(float seconds) {
    if (clock().everyGameFrames(framesBetweenLooks, number())) chooseTarget();
    if (!target || target->destroyed()) return;
    Vector3 place = target->transform().position();
    // The lead: at 75 units and a speed of 150 the flight takes 0.5 seconds, so it aims where the
    // target will be by then. The distance is that of now, which makes this an estimate.
    float flight = shotSpeed > 0 ? distance(place, transform().position()) / shotSpeed : 0;
    bool aimed = turnTo(angleTo(target->placeIn(flight)), seconds);
    if (aimed && clock().gameSeconds >= loaded) fire();
}

void SparringGun::chooseTarget() {
    auto enemies = hullsWithin(engine(), enemiesOf(side), transform().position(), range, number());
    // Only the angle to the side counts here; turnTo deals with the height.
    std::erase_if(enemies, [&](SparringHull* hull) { return std::abs(angleTo(hull->transform().position()).x) > mostTurn; });
    auto isMissile = [](SparringHull* hull) { return hull->get<SparringShot>() != nullptr; };
    if (!antiMissile) std::erase_if(enemies, isMissile);
    auto first = std::ranges::find_if(enemies, isMissile);
    // Without antiMissile the missiles are already gone from the list, so first is its end and the
    // front one is taken.
    target = enemies.empty() ? nullptr : first != enemies.end() ? *first : enemies.front();
}

Vector2 SparringGun::angleTo(Vector3 point) const {
    // Measured from the mount at rest: a local point of (1, 0, 1) is 45 degrees to the right and 0
    // up.
    Vector3 way = transform().toLocal(point);
    return glm::degrees(Vector2{std::atan2(way.x, way.z), std::atan2(way.y, length(Vector2{way.x, way.z}))});
}

/// Gives true when it points there. What has no model, as a missile tube, always does.
bool SparringGun::turnTo(Vector2 angle, float seconds) {
    auto* model = get<ModelRenderer>();
    if (!model) return true;
    turned.x = moveTowards(turned.x, std::clamp(angle.x, -mostTurn, mostTurn), turnRate * seconds);
    turned.y = moveTowards(turned.y, std::clamp(angle.y, -10.f, 60.f), turnRate * seconds);
    model->turn("yaw", aroundAxis(upward, turned.x));
    model->turn("pitch", aroundAxis(rightward, -turned.y));
    // Compared with the angle before it was clamped, so a gun at its limit holds its fire: for a
    // target 70 degrees up the pitch stops at 60, which is 10 off.
    return distance(turned, angle) < aimedWithin;
}

Pose SparringGun::nextMuzzle() {
    auto* model = get<ModelRenderer>();
    if (!model) return transform().pose();
    size_t muzzles = model->shape().numbered("muzzle_").size();
    // Muzzles are numbered from 1 and take turns: two of them give 1, 2, 1.
    return model->placeOf("muzzle_" + std::to_string(muzzle++ % muzzles + 1));
}

Routine SparringGun::fire() {
    // Set before the first shot, or onFrame would start another burst in the next frame. The
    // reload thus counts from the start of a burst.
    loaded = clock().gameSeconds + reload;
    for (int i = 0; i < burst; ++i) {
        Pose from = nextMuzzle();
        engine().effects.play(muzzleEffect, {.position = from.position, .rotation = from.rotation, .tint = lightOf(side)});
        engine().sound.play(shotSound, {.position = from.position});
        if (beamEffect.empty()) shoot(from);
        else beam(from);
        co_await seconds(pause);
    }
}

void SparringGun::shoot(const Pose& from) {
    Quaternion off = fromAngles({spread * Random::real(-1, 1), spread * Random::real(-1, 1), 0});
    SceneObject& shot = scene().instantiate(shotTemplate, {.position = from.position, .rotation = from.rotation * off, .active = false});
    // Layer and target are set while the shot is inactive, since its onStart reads the layer for
    // its tint.
    shot.layer = side;
    shot.require<SparringShot>().target = target;
    shot.setActive(true);
}

void SparringGun::beam(const Pose& from) {
    // The target may have gone since the burst began.
    if (!target) return;
    Vector3 place = target->transform().position();
    engine().effects.play(beamEffect, {.position = from.position, .target = place, .tint = lightOf(side)});
    engine().effects.play("hit_armour", {.position = place, .rotation = looking(from.position - place)});
    target->hit(beamDamage);
}
