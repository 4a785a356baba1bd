/*
 * Ties the members of an effect and its pieces to their keys in the data, and multiplies the
 * effect's scale, time and count into their numbers. The members are read first; then
 * Effect::measure() hands the effect itself, as a Measure, to its pieces. The numbers change in
 * place and the factors stay in the effect, so measuring twice would apply them twice. Quantities
 * follow their units: lengths take scale, seconds take time, speeds take scale / time.
 */
#include "engine/effects/effect.h"

#include "engine/data/fields.h"
#include "engine/effects/picture.h"

namespace fx {

void Emitter::fields(Fields& f) {
    f("name", name);
    f("look", look);
    f("delay", delay);
    f("duration", duration);
    f("rate", rate);
    f("perMetre", perMetre);
    f("burst", burst);
    f("life", life);
    f("speed", speed);
    f("size", size);
    f("spin", spin);
    f("angle", angle);
    f("grow", grow);
    f("drag", drag);
    f("erode", erode);
    f("colour", colour);
    f("spread", spread);
    f("stretch", stretch);
    f("inherit", inherit);
    f("lit", lit);
    f("wander", wander);
    f("nearer", nearer);
    f("flicker", flicker);
    f("out", out);
    f("pull", pull);
    f("extent", extent);
    f("at", at);
    f("shape", shape);
    f("face", face);
    f("local", local);
    f("side", side);
    f("outward", outward);
    f("fit", fit);
    f("wrap", wrap);
    f("rank", rank);
    f("then", then);
    f("every", every);
}

void Emitter::measure(const Measure& m) {
    for (float* seconds : {&delay, &duration, &out, &every}) *seconds *= m.time;
    // For a steady emitter stretch is a multiple of the particle's size; otherwise it is
    // multiplied by velocity and so counts as seconds. At time 2, speed 10 becomes 5 and stretch
    // 0.1 becomes 0.2: the streak stays 1 long.
    if (!steady()) stretch *= m.time;
    // A change of pace alone keeps the total: 30 a second for 2 seconds, at time 2, becomes 15 a
    // second for 4 seconds, 60 either way.
    rate *= m.count / m.time;
    perMetre *= m.count;
    burst.scale(m.count, m.time);
    // A low count can thin a point to less than one particle: 0.4 is raised to 1.
    for (auto& point : burst.points) point.value = std::max(1.f, point.value);
    life.scale(m.time);
    speed.scale(m.scale / m.time);
    size.scale(m.scale);
    spin.scale(1 / m.time);
    drag.scale(1 / m.time);
    float acceleration = m.scale / (m.time * m.time);
    wander *= acceleration;
    pull *= acceleration;
    nearer *= m.scale;
    if (!fit) {
        extent *= m.scale;
        at *= m.scale;
    }

    layer = spriteLook(look).first;
    layers = spriteLook(look).count;
    if (steady()) local = true;
    // From 0.02 at birth to 0.75 at death for a particle that ages; a graph from the data takes
    // precedence.
    if (look == "puff" && erode.points.empty()) erode.points = {{0, 0.02f}, {1, 0.75f}};
}

void Ribbon::fields(Fields& f) {
    f("name", name);
    f("look", look);
    f("kind", kind);
    f("delay", delay);
    f("duration", duration);
    f("life", life);
    f("length", length);
    f("repeat", repeat);
    f("scroll", scroll);
    f("wobble", wobble);
    f("flicker", flicker);
    f("width", width);
    f("shape", shape);
    f("power", power);
    f("run", run);
    f("count", count);
    f("colour", colour);
    f("side", side);
    f("arc", arc);
    f("wrap", wrap);
}

void Ribbon::measure(const Measure& m) {
    for (float* seconds : {&delay, &duration, &life}) *seconds *= m.time;
    for (float* metres : {&repeat, &wobble, &width}) *metres *= m.scale;
    // With wrap, the painter multiplies the length of cracks by the ship's extent, so here it
    // stays a plain factor.
    if (!wrap) length *= m.scale;
    layer = spriteLook(look).first;
}

void Lamp::fields(Fields& f) {
    f("name", name);
    f("colour", colour);
    f("power", power);
    f("delay", delay);
    f("duration", duration);
    f("reach", reach);
    f("flicker", flicker);
    f("at", at);
    f("side", side);
}

// The power graph needs no change, as the painter does not read it by seconds but by the share of
// the duration that has passed, or by the setting's power.
void Lamp::measure(const Measure& m) {
    delay *= m.time;
    duration *= m.time;
    reach *= m.scale;
    at *= m.scale;
}

void Wave::fields(Fields& f) {
    f("delay", delay);
    f("duration", duration);
    f("reach", reach);
    f("strength", strength);
}

void Wave::measure(const Measure& m) {
    delay *= m.time;
    duration *= m.time;
    reach *= m.scale;
}

void Part::fields(Fields& f) {
    f("name", name);
    f("effect", effect);
    f("delay", delay);
    f("over", over);
    f("chance", chance);
    f("count", count);
    f("scale", scale);
    f("within", within);
    f("at", at);
    f("turned", turned);
    f("fit", fit);
}

void Part::measure(const Measure& m) {
    delay *= m.time;
    over *= m.time;
    // The started effect takes over the size alone; findLengths() adds its length as it is,
    // without this effect's time.
    scale.scale(m.scale);
    if (!fit) {
        within *= m.scale;
        at *= m.scale;
    }
}

void LookCue::fields(Fields& f) {
    f("name", name);
    f("delay", delay);
}

void Effect::fields(Fields& f) {
    f("scale", scale);
    f("time", time);
    f("count", count);
    f("moment", moment);
    f("lasting", lasting);
    f("particles", particles);
    f("ribbons", ribbons);
    f("lights", lights);
    f("ripples", ripples);
    f("parts", parts);
    f("looks", looks);
}

void Effect::measure() {
    moment *= time;
    for (auto& cue : looks) cue.delay *= time;
    for (auto& piece : particles) piece.measure(*this);
    for (auto& piece : ribbons) piece.measure(*this);
    for (auto& piece : lights) piece.measure(*this);
    for (auto& piece : ripples) piece.measure(*this);
    for (auto& piece : parts) piece.measure(*this);
}

}  // namespace fx
