/*
 * Carries a turret's shot to its target and deals the damage on arrival. A beam strikes first and
 * is then left standing for a moment; other shots take one step each physics frame until the
 * target is within a step. If the target goes first, the shot ends without striking.
 */
#include "weapons/turret_bullet.h"

#include "engine/engine.h"
#include "ships/ship_controller.h"
#include "weapons/projectile_controller.h"

/// A beam stands for so many seconds.
static constexpr float beamLasts = 0.15f;

static void strike(Scene& scene, const TurretBullet::Shot& shot, Vector3 from, Vector3 place) {
    if (!shot.target) return;
    if (auto* missile = shot.target->get<ProjectileController>()) return missile->receiveDamage(shot.projectileDamage);
    auto* ship = shot.target->get<ShipController>();
    if (!ship) return;
    Damage damage = shot.damage;
    damage.position = place;
    bool hurt = ship->receive(damage) > 0;
    if (hurt)
        scene.engine.effects.play(damage.roll.isCrit ? "hit_hull" : "hit_armour",
                                  {.position = place, .rotation = looking(from - place), .scale = shot.scale});
}

// The shot is taken by value because the routine outlives the call that started it, and goal
// refers to this copy.
static Routine fly(Scene& scene, TurretBullet::Shot shot) {
    auto& effects = scene.engine.effects;
    // Remembers the last place of the target, so there is still a point to give when the target is
    // gone.
    auto goal = [&shot, last = shot.from]() mutable { return last = shot.target ? shot.target->transform.position() + shot.aside : last; };
    Vector3 place = shot.from;
    if (shot.speed == 0) {
        int beam = effects.play(
            shot.effect,
            {.position = place, .rotation = looking(goal() - place), .target = goal(), .scale = shot.scale, .tint = shot.tint});
        strike(scene, shot, place, goal());
        co_await seconds(beamLasts);
        effects.stop(beam);
        co_return;
    }
    int tracer =
        effects.play(shot.effect, {.position = place, .rotation = looking(goal() - place), .scale = shot.scale, .tint = shot.tint});
    for (float step = shot.speed * float(Clock::frameSeconds); shot.target && distance(place, goal()) > step;) {
        place = moveTowards(place, goal(), step);
        effects.change(tracer, {.position = place, .rotation = looking(goal() - place), .scale = shot.scale, .tint = shot.tint});
        co_await physicsStep();
    }
    effects.stop(tracer);
    // The muzzle is passed, not the tracer's place, which may be all but at the goal and give no
    // sure direction for the hit effect.
    strike(scene, shot, shot.from, goal());
}

void TurretBullet::fire(Scene& scene, const Shot& shot) { fly(scene, shot); }
