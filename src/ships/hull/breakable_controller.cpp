#include "ships/hull/breakable_controller.h"

#include "engine/drawing/model_renderer.h"
#include "engine/effects/effect.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/game_timer.h"
#include "foundation/constants.h"
#include "foundation/effects/warning_ring.h"

/// Pieces tumble, in degrees a second.
static constexpr float wreckageSpin = 60;
/// Seconds until the pieces have come clear of each other and of the hull.
static constexpr float partingSeconds = 0.5f;
/// How steeply the pieces go down: 1 is as fast as they fly apart.
static constexpr float sinking = 0.8f;
/// Seconds that the pieces stay.
static float wreckageLifetime() { return Constants::isPC() ? 180 : 30; }
/// The radius of the hull that smoke and fire are made for. On larger hulls they grow, but less than the hull.
static constexpr float usualRadius = 6;

void BreakableController::fields(Fields& f) {
    f("explosionEffect", explosionEffect);
    f("explosionSound", explosionSound);
    f("secondaryExplosionSound", secondaryExplosionSound);
    f("explosionVolume", explosionVolume);
    f("secondaryExplosionVolume", secondaryExplosionVolume);
    f("explosionRadius", explosionRadius);
    f("explosionDuration", explosionDuration);
    f("explosionIndicator", explosionIndicator);
    f("explosionEffectReach", explosionEffectReach);
    f("wreckage", wreckage);
    f("wreckageSize", wreckageSize);
    f("explosionForce", explosionForce);
}

Vector3 BreakableController::extent() const {
    auto* model = get<ModelRenderer>();
    return model ? model->shape().bounds.size() / 2.f : Vector3{1, 1, 1};
}

float BreakableController::radius() const {
    Vector3 half = extent();
    return length(Vector2(half.x, half.z));
}

void BreakableController::setDamageLevel(PersistentDamageLevel level) {
    if (std::exchange(damageLevel, level) == level) return;
    if (!isHullGone) showDamage(level);
    onDamageLevelUpdate.raise(level);
}

void BreakableController::showDamage(PersistentDamageLevel level) {
    engine().effects.stop(std::exchange(fire, 0));
    if (level == PersistentDamageLevel::None) return;
    fire = engine().effects.play(level == PersistentDamageLevel::Low ? "damage_light" : "damage_heavy",
                                 {.on = object(), .scale = std::sqrt(radius() / usualRadius), .extent = extent()});
}

void BreakableController::silence() {
    explosionSound.clear();
    secondaryExplosionSound.clear();
}

float BreakableController::explosionDelay() const {
    return explosionEffect.empty() ? 0 : std::max(0.f, fx::effect(explosionEffect).moment);
}

void BreakableController::triggerExplosion() {
    onSecondaryExplosionStart.raise();
    sound(secondaryExplosionSound, secondaryExplosionVolume);
    if (explosionEffect.empty()) return;
    // What is played on an object has its scale already.
    const float reach = explosionEffectReach * transform().scale().x;
    engine().effects.play(explosionEffect,
                          {.on = object(), .scale = reach > 0 ? explosionRadius / reach : 1, .extent = extent()});
    if (!running()) return;
    warn(explosionDelay(), explosionRadius);
    explode();
}

Routine BreakableController::warn(float seconds, float radius) {
    return ::warn(*this, {.templateName = explosionIndicator,
                          .place = transform().position(),
                          .around = object(),
                          .radius = radius,
                          .seconds = seconds});
}

Routine BreakableController::explode() {
    const GameTimer end(clock(), explosionDelay() + explosionDuration);
    co_await seconds(explosionDelay());
    isHullGone = true;
    showDamage(PersistentDamageLevel::None);
    if (auto* model = get<ModelRenderer>()) model->setEnabled(false);
    onPrimaryExplosionStart.raise();
    sound(explosionSound, explosionVolume);
    for (const std::string& piece : wreckage) scatter(piece);
    // The blast reaches whoever comes into it while it burns, each once.
    std::vector<Number> reached;
    for (; explosionRadius > 0 && !end.isDue(clock()); co_await physicsStep())
        for (Collider* collider :
             engine().physics.overlap(transform().position(), explosionRadius, {.triggers = true})) {
            if (std::ranges::find(reached, collider->number()) != reached.end()) continue;
            reached.push_back(collider->number());
            onPrimaryExplosionTriggerEnter.raise(*collider);
        }
}

void BreakableController::sound(const std::string& name, float volume) {
    if (!name.empty()) engine().sound.play("Sound/" + name, {.volume = volume, .position = transform().position()});
}

/// A piece flies freely at first, and then its drag comes back.
static Routine coast(RigidBody& body) {
    float drag = body.drag;
    body.drag = 0;
    co_await over(body, drag / 2, [&body, drag](float part) { body.drag = drag * along(Curve::ExponentialIn, part); });
}

/// A piece flies from somewhere in the hull, away from its middle.
void BreakableController::scatter(const std::string& piece) {
    auto any = [] { return Vector3{Random::real(-1, 1), Random::real(-1, 1), Random::real(-1, 1)}; };
    Vector3 within = any() * extent(), place = transform().toWorld(within);
    SceneObject& object = scene().instantiate("wreckage", {.position = place, .rotation = transform().rotation()});
    object.transform.setLocalScale(Vector3(wreckageSize));
    auto& look = object.require<ModelRenderer>();
    look.model = piece;
    auto& shape = object.require<SphereCollider>();
    const Vector3 size = look.shape().bounds.size();
    shape.radius = std::min({size.x, size.y, size.z}) / 2;
    after(object, partingSeconds, [&shape] { shape.setEnabled(true); });
    if (auto* whole = get<ModelRenderer>()) look.materials = whole->model;
    object.destroyAfter(wreckageLifetime());
    auto& body = object.require<RigidBody>();
    // Pieces fly downwards, so that wrecks hide no ships.
    Vector3 way = transform().rotation() * normalized(within / extent());
    body.setVelocity(Vector3{way.x, -sinking, way.z} * Random::real(0.5f, 1) * explosionForce);
    body.setAngularVelocity(any() * wreckageSpin);
    coast(body);
}
