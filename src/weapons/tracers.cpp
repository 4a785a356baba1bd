/*
 * Flies the visible rounds from the muzzle to their end, and plays what is seen and heard there.
 * Each call of advance ages the flights and lets fly move them; one that has arrived shows its
 * impact and is erased in the same call. fly reads the looks of a round without a test, so whoever
 * fires one must set them.
 */
#include "weapons/tracers.h"

#include "engine/engine.h"

void RoundLooks::fields(Fields& f) {
    f("tracerEffect", tracerEffect);
    f("speed", speed);
    f("delay", delay);
    f("scale", scale);
    f("impactScale", impactScale);
    f("hasFuse", hasFuse);
    f("armorEffect", armorEffect);
    f("ricochetEffect", ricochetEffect);
    f("hullEffect", hullEffect);
    f("burstEffect", burstEffect);
    f("impactSound", impactSound);
    f("ricochetSound", ricochetSound);
    f("hullSound", hullSound);
}

Tracers::Round::End Tracers::Round::End::at(Vector3 place, const SceneObject* on) {
    return {on, on ? on->transform.toLocal(place) : place, place};
}

Vector3 Tracers::Round::End::now() {
    // Once the object is gone the last place stands, so a round still ends where its target was
    // last seen.
    if (on) place = on->transform.toWorld(local);
    return place;
}

static const std::string& effectOf(const RoundLooks& looks, Impact impact) {
    if (impact == Impact::Ricochet) return looks.ricochetEffect;
    return impact == Impact::Armor ? looks.armorEffect : impact == Impact::Hull ? looks.hullEffect : looks.burstEffect;
}

void Tracers::showImpact(Engine& engine, const Round& round) {
    if (round.impact == Impact::None) return;
    const RoundLooks& looks = *round.looks;
    // For a round that flies along +z and glances off right above the middle of the hull, back is
    // (0, 0, -1) and away becomes (0, 1.5, 0.7): up, and onward.
    Vector3 back = normalized(round.from.place - round.to.place), away = back;
    // What glances off goes on, up and away from the middle of the hull.
    if (round.impact == Impact::Ricochet && round.to.on)
        away = normalized(round.to.place - round.to.on->transform.position()) + upward * 0.5f - back * 0.7f;
    if (const std::string& effect = effectOf(looks, round.impact); !effect.empty())
        engine.effects.play(
            effect,
            {.position = round.to.place, .rotation = looking(away), .scale = looks.impactScale, .tint = round.tint});
    auto hear = [&](const std::string& sound) {
        if (!sound.empty()) engine.sound.play(sound, {.volume = round.impactVolume, .position = round.to.place});
    };
    hear(round.impact == Impact::Ricochet ? looks.ricochetSound : looks.impactSound);
    if (round.impact == Impact::Hull) hear(looks.hullSound);
}

void Tracers::advance(Engine& engine, float seconds) {
    // Nothing called in here may fire another round, since that would grow the vector while it is
    // being walked.
    std::erase_if(flying, [&](Flight& flight) {
        flight.age += seconds;
        if (fly(engine, flight)) return false;
        showImpact(engine, flight.round);
        return true;
    });
}

bool Tracers::fly(Engine& engine, Flight& flight) {
    Round& round = flight.round;
    const RoundLooks& looks = *round.looks;
    if (flight.age < looks.delay) return true;
    // The start follows the gun until the tracer exists and then stays put, while the end is
    // followed throughout. This comes before the test for an empty effect because now() also
    // refreshes the place that showImpact reads.
    Vector3 from = flight.effect ? round.from.place : round.from.now(), way = round.to.now() - from;
    if (looks.tracerEffect.empty()) return false;

    fx::Setting setting{.scale = looks.scale, .tint = round.tint};
    // A beam hangs on its objects: where there is one, the point is given in that object's own
    // space, otherwise in the world's.
    if (looks.speed <= 0) {
        setting.on = round.from.on.get();
        setting.position = round.from.on ? round.from.local : from;
        setting.targetOn = round.to.on.get();
        setting.target = round.to.on ? round.to.local : round.to.place;
        engine.effects.play(looks.tracerEffect, setting);
        return false;
    }
    // At speed 400, 0.1 seconds after the delay, a way of 100 units is 0.4 done. The floor of 1
    // keeps a target right at the muzzle from dividing by zero.
    float part = std::min((flight.age - looks.delay) * looks.speed / std::max(length(way), 1.f), 1.f);
    setting.position = from + way * part;
    // The heading is fixed once the tracer exists, so a target that moves aside does not swing it
    // round in flight.
    if (!flight.effect) flight.heading = looking(way);
    setting.rotation = flight.heading;
    if (flight.effect) engine.effects.change(flight.effect, setting);
    else flight.effect = engine.effects.play(looks.tracerEffect, setting);
    if (part < 1) return true;
    engine.effects.stop(flight.effect);
    return false;
}
