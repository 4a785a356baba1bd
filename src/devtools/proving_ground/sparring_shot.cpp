/*
 * Moves a round or a missile step by step, looking along the path of each step before it goes
 * there. It ends by a hit, by running out of time or, if it has a hull of its own, by being shot
 * down. Its layer has to be set before it starts, as that gives its tint and its enemies.
 */
#include "devtools/proving_ground/sparring_shot.h"

#include "devtools/proving_ground/sparring_hull.h"
#include "engine/effects/effect_player.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"

static const RegisterComponent<SparringShot> registered;

void SparringShot::fields(Fields& f) {
    f("speed", speed);
    f("turnRate", turnRate);
    f("secondsLeft", secondsLeft);
    f("damage", damage);
    f("blastRadius", blastRadius);
    f("hitEffect", hitEffect);
    f("hitSound", hitSound);
}

void SparringShot::onStart() {
    require<EffectPlayer>().tint = lightOf(object().layer);
    if (auto* hull = get<SparringHull>())
        hull->broken.subscribe(*this, [this] {
            engine().effects.play("missile_shot_down", {.position = transform().position()});
            object().destroy();
        });
}

void SparringShot::onPhysicsStep(float seconds) {
    // Once the target is gone it flies straight on.
    if (turnRate > 0 && target) transform().turnTowards(target->transform().position(), turnRate * seconds);
    static const int rocks = layerNumber("Obstacle");
    LayerMask touched = enemiesOf(object().layer);
    touched.bits |= LayerMask(rocks).bits;
    Vector3 from = transform().position(), way = transform().forward() * speed * seconds;
    // The ray covers the whole step, so that a fast shot cannot jump over a thin hull: at speed
    // 150 a step of 0.02 seconds is 3 units long.
    auto hit = engine().physics.ray(from, normalized(way), length(way), {.layers = touched, .triggers = true});
    secondsLeft -= seconds;
    // The hit comes before the time, so one in the very last step still counts. Out of time, a
    // shot with a blast goes off where it is; one without just vanishes.
    if (hit) burst(hit->point, hit->normal, hit->collider->object().getInParents<SparringHull>());
    else if (secondsLeft > 0) transform().move(way);
    else if (blastRadius > 0) burst(from, upward, nullptr);
    else object().destroy();
}

void SparringShot::burst(Vector3 at, Vector3 outwards, SparringHull* struck) {
    engine().effects.play(hitEffect, {.position = at, .rotation = looking(outwards)});
    engine().sound.play(hitSound, {.position = at});
    // A blast does its full damage to each enemy hull it finds, near or far. The one that was
    // struck is not hit separately, or it would suffer twice.
    if (blastRadius > 0)
        for (SparringHull* hull : hullsWithin(engine(), enemiesOf(object().layer), at, blastRadius)) hull->hit(damage);
    else if (struck) struck->hit(damage);
    object().destroy();
}
