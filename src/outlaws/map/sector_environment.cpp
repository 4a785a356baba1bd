/*
 * Shows one of the child objects and feeds the fog that drifts over the map. draw picks both at
 * random, storeIn writes that choice into the sector's record, and restore brings it back, so
 * storeIn has to follow draw if a sector is to keep its look. The fog reads its params in every
 * frame, so new values count at once for the clouds still to come.
 */
#include "outlaws/map/sector_environment.h"

#include "engine/engine.h"
#include "engine/math/random.h"

static const RegisterComponent<SectorEnvironment> registered;
static const RegisterComponent<SectorFog> registeredFog;

static constexpr int fewestClouds = 50, mostClouds = 100;

void SectorEnvironment::show(const std::string& name) {
    for (SceneObject* child : object().children()) child->setActive(child->name == name);
}

void SectorEnvironment::restore(const Outlaws::Sector& sector) {
    show(sector.environmentFxName);
    auto* fog = object().getInChildren<SectorFog>();
    if (!fog || !sector.envParams) return;
    fog->params = *sector.envParams;
    // A stored 300 becomes 100, which bounds the effects started per second.
    fog->params.maxParticles = std::min(fog->params.maxParticles, mostClouds);
}

void SectorEnvironment::draw() {
    constexpr int fastest = 20;
    constexpr float fastestTurn = 0.1f;
    const std::vector<SceneObject*> children = object().children();
    show(Random::pick(children)->name);
    if (auto* fog = object().getInChildren<SectorFog>()) {
        auto drift = [] { return float(Random::whole(-fastest, fastest)); };
        fog->params = {.maxParticles = Random::whole(fewestClouds, mostClouds),
                       .orbitalYConstant = Random::real(-fastestTurn, fastestTurn),
                       .velocityOverLifeTimeConstant = Vector3(drift(), drift(), drift())};
    }
}

void SectorEnvironment::storeIn(Outlaws::Sector& sector) const {
    // With no active child, the name already in the record stays.
    for (SceneObject* child : object().children())
        if (child->active()) sector.environmentFxName = child->name;
    auto* fog = object().getInChildren<SectorFog>();
    sector.envParams = fog ? std::optional(fog->params) : std::nullopt;
}

void SectorFog::fields(Fields& f) {
    f("effect", effect);
    f("params", params);
    f("cloudLife", cloudLife);
    f("reach", reach);
}

void SectorFog::onFrame(float seconds) {
    constexpr float calm = 0.1f;
    // Fractions carry over in due: 70 clouds of 12 seconds make about 5.8 a second, one in roughly
    // ten frames at 60 a second.
    for (due += seconds * float(params.maxParticles) / cloudLife; due >= 1; --due) {
        const Vector2 place = Random::inCircle(reach);
        const Vector3 point{place.x, 0, place.y};
        // At right angles to the line from the middle, so speed grows with distance: 0.1 at 90
        // units gives 9.
        const Vector3 turn = cross(Vector3(0, params.orbitalYConstant, 0), point);
        // A drift of 20 becomes 2, and its height is dropped, so clouds start without rising or
        // sinking.
        const Vector3 drift = Vector3(params.velocityOverLifeTimeConstant) * Vector3(calm, 0, calm);
        engine().effects.play(effect, {.position = transform().position() + point, .velocity = drift + turn});
    }
}
