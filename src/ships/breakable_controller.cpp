/*
 * Shows damage on an object as a lasting effect and blows the object up in two stages: the
 * secondary explosion at once, then the primary one with its wreckage and blast. triggerExplosion
 * starts this and explode carries it on over time, so the object has to last until the blast is
 * over. The explosion effect sets the timing: its moment is the delay, and the rest of its length
 * is the blast.
 */
#include "ships/breakable_controller.h"

#include "engine/drawing/model_renderer.h"
#include "engine/effects/effect.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/constants.h"

/// Pieces tumble, in degrees a second.
static constexpr float wreckageSpin = 40;
/// Seconds that they stay.
static float wreckageLifetime() { return Constants::isPC() ? 180 : 30; }

void BreakableController::fields(Fields& f) {
    f("explosionEffect", explosionEffect), f("explosionSound", explosionSound), f("secondaryExplosionSound", secondaryExplosionSound);
    f("explosionVolume", explosionVolume), f("secondaryExplosionVolume", secondaryExplosionVolume), f("explosionRadius", explosionRadius);
    f("wreckage", wreckage), f("explosionForce", explosionForce);
}

Vector3 BreakableController::extent() const {
    auto* model = get<ModelRenderer>();
    return model ? model->shape().bounds.size() / 2.f : Vector3{1, 1, 1};
}

void BreakableController::setDamageLevel(PersistentDamageLevel level) {
    // Setting the same level again neither restarts the effect nor raises the event.
    if (level == damageLevel) return;
    damageLevel = level;
    engine().effects.stop(fire);
    // Cleared here so that at None no number of a stopped effect is left behind to be stopped
    // again.
    fire = 0;
    if (level != PersistentDamageLevel::None)
        fire = engine().effects.play(level == PersistentDamageLevel::Low ? "damage_light" : "damage_heavy",
                                     {.on = object(), .extent = extent() / 2.f});
    onDamageLevelUpdate.raise(level);
}

float BreakableController::explosionDelay() const {
    return explosionEffect.empty() ? 0 : std::max(0.f, fx::effect(explosionEffect).moment);
}
float BreakableController::explosionDuration() const {
    // A length of 3 with the moment at 1 gives a delay of 1 and a blast of 2.
    return explosionEffect.empty() ? 0 : std::max(0.f, fx::effect(explosionEffect).length - explosionDelay());
}

void BreakableController::triggerExplosion() {
    onSecondaryExplosionStart.raise();
    sound(secondaryExplosionSound, secondaryExplosionVolume);
    // Without an effect it ends here: the model stays visible, and there is no primary explosion,
    // wreckage or blast.
    if (explosionEffect.empty()) return;
    engine().effects.play(explosionEffect, {.on = object(), .extent = extent()});
    if (running()) explode();
}

Routine BreakableController::explode() {
    co_await seconds(explosionDelay());
    setDamageLevel(PersistentDamageLevel::None);
    if (auto* model = get<ModelRenderer>()) model->setEnabled(false);
    onPrimaryExplosionStart.raise();
    sound(explosionSound, explosionVolume);
    for (const std::string& piece : wreckage) scatter(piece);
    // The blast reaches whoever comes into it while it burns, each once.
    std::vector<Number> reached;
    // The end is reckoned from after the delay. The position is read again at each step, so the
    // blast moves with the object; with a radius of 0 the loop makes no pass.
    for (double end = clock().gameSeconds + explosionDuration(); explosionRadius > 0 && clock().gameSeconds < end; co_await physicsStep())
        for (Collider* collider : engine().physics.overlap(transform().position(), explosionRadius, {.triggers = true})) {
            // Colliders are told apart by their numbers, so a thing with several of them raises
            // the event for each.
            if (std::ranges::find(reached, collider->number()) != reached.end()) continue;
            reached.push_back(collider->number());
            onPrimaryExplosionTriggerEnter.raise(*collider);
        }
}

void BreakableController::sound(const std::string& name, float volume) {
    if (!name.empty()) engine().sound.play("Sound/" + name, {.volume = volume, .position = transform().position()});
}

void BreakableController::scatter(const std::string& piece) {
    Vector3 way = fromAngles({Random::real(-20, 20), Random::real(0, 360), 0}) * forward;
    SceneObject& object = scene().instantiate(piece, {.position = transform().position() + way * extent().x, .rotation = looking(way)});
    object.destroyAfter(wreckageLifetime());
    auto& body = object.require<RigidBody>();
    // An explosionForce of 10 gives speeds from 3 to 10.
    body.setVelocity(way * Random::real(0.3f, 1) * explosionForce);
    body.setAngularVelocity(Vector3{Random::real(-1, 1), Random::real(-1, 1), Random::real(-1, 1)} * wreckageSpin);
}
