/*
 * Shows the state of a ship that its pilot and hull keep: flames and engines follow the throttle,
 * and smoke or fire follows the hit points. When the hull raises broken, breakApart takes over: it
 * stops guns and pilot, plays the blast, waits for its moment, throws out debris and removes the
 * ship. The hull only reports its end, so without this subscription a beaten ship would stay.
 */
#include "devtools/proving_ground/sparring_ship.h"

#include "devtools/proving_ground/sparring_gun.h"
#include "devtools/proving_ground/sparring_hull.h"
#include "devtools/proving_ground/sparring_pilot.h"
#include "engine/drawing/model_renderer.h"
#include "engine/effects/effect.h"
#include "engine/effects/effect_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"

static const RegisterComponent<SparringShip> registered;

static constexpr float debrisSpeed = 6, debrisSpin = 40;
/// Below these parts of its hit points it smokes, and burns.
static constexpr float smokesBelow = 0.65f, burnsBelow = 0.3f;

void SparringShip::fields(Fields& f) {
    f("deathEffect", deathEffect);
    f("deathSound", deathSound);
    f("debrisTemplates", debrisTemplates);
}

/// Its shape is as large as its model.
void SparringShip::onCreate() {
    auto& shape = require<CapsuleCollider>();
    // extent is half the size, hence the 2. A model 10 wide gets a radius of 4.
    shape.length = extent().z * 2;
    shape.radius = extent().x * 0.8f;
}

void SparringShip::onStart() {
    require<SparringHull>().broken.subscribe(*this, [this] { breakApart(); });
    for (auto* flame : object().allInChildren<EffectPlayer>()) {
        flame->tint = lightOf(object().layer);
        flames.push_back(flame);
    }
}

void SparringShip::onFrame(float) {
    auto& pilot = require<SparringPilot>();
    // breakApart switches the pilot off, and this puts the flames out while the ship is dying.
    float throttle = pilot.enabled() ? pilot.throttle() : 0;
    for (auto& flame : flames) flame->power = throttle;
    require<ModelRenderer>().engines = throttle;
    showDamage();
}

void SparringShip::showDamage() {
    auto& hull = require<SparringHull>();
    float left = hull.hitPoints / hull.fullHitPoints;
    const char* effect = left < burnsBelow ? "damage_heavy" : "damage_light";
    // A new effect starts only when the last one has ended, so a smoking ship that falls below 0.3
    // burns from the next start on.
    if (left < smokesBelow && !engine().effects.playing(fire))
        fire = engine().effects.play(effect, {.on = object(), .extent = extent() / 2.f});
}

Routine SparringShip::breakApart() {
    // Guns and pilot stop first, as the ship stays in the scene until the blast has reached its
    // moment.
    for (auto* gun : object().allInChildren<SparringGun>()) gun->setEnabled(false);
    require<SparringPilot>().setEnabled(false);
    engine().effects.play(deathEffect, {.on = object(), .extent = extent()});
    engine().sound.play(deathSound, {.on = object()});
    co_await seconds(fx::effect(deathEffect).moment);
    // Before the ship is destroyed, because scatter needs its place and size.
    for (auto& piece : debrisTemplates) scatter(piece);
    object().destroy();
}

void SparringShip::scatter(const std::string& templateName) {
    Vector3 way = fromAngles({0, Random::real(0, 360), 0}) * forward;
    // It starts half the ship's width from the middle and drifts level, away from it, at 1.8 to 6
    // units a second.
    SceneObject& piece =
        scene().instantiate(templateName, {.position = transform().position() + way * extent().x, .rotation = looking(way)});
    auto& body = piece.require<RigidBody>();
    body.setVelocity(way * Random::real(0.3f, 1) * debrisSpeed);
    body.setAngularVelocity(Vector3{Random::real(-1, 1), Random::real(-1, 1), Random::real(-1, 1)} * debrisSpin);
}

Vector3 SparringShip::extent() const { return require<ModelRenderer>().shape().bounds.size() / 2.f; }
