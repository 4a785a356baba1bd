/*
 * Plays one effect frame by frame. Each watched step first follows the carrying object, then moves
 * the particles that exist, and only then makes new ones, so that these do not age in the frame of
 * their birth. Parts and particles can start further effects, which get a copy of the setting with
 * the place fixed in the world. The count of particles is shared by all running effects and
 * decides what a crowded scene leaves out. While nobody watches, only the age advances, and a
 * lasting effect still stops when its object is lost.
 */
#include "engine/effects/running.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/scene_object.h"
#include "engine/time/clock.h"

namespace fx {

/// Effects are written in metres of the ship models.
static constexpr float unitsPerMetre = 0.4f;
static constexpr float fullTurn = 6.2832f;

// The effect is kept by reference, and particles and starts point into its lists, so it must
// outlive this and stay unchanged.
Effects::Running::Running(Effects& all, const Effect& effect, const Setting& setting, Home home, int number)
    : all(all), effect(effect), setting(setting), home(home), number(number) {
    if (all.watched) prepare();
}

void Effects::Running::prepare() {
    prepared = true;
    sources.resize(effect.particles.size());
    follow();
    // Without this the first frame would count the way from the default pose as movement.
    before = pose;
    for (const Part& part : effect.parts)
        for (int i = 0; i < part.count; ++i) {
            if (all.random(0, 1) > part.chance) continue;
            // The root shrinks the gaps: without the random part, 4 bursts come at 0, 0.5, 0.71
            // and 0.87 of the span. The random part stays below one place, so none overtakes the
            // next or leaves the span.
            float share = (float(i) + (i ? all.random(0, 0.6f) : 0)) / float(part.count);
            starts.push_back(
                {part.delay + part.over * std::sqrt(share), &part});  // a chain of bursts hurries towards its end
        }
    // `startParts` looks only at the front.
    std::ranges::sort(starts, {}, &Start::moment);
}

// `emit` and `fly` change the shared count one by one; this gives back what is left.
Effects::Running::~Running() { all.particles -= int(particles.size()); }

float Effects::Running::end() const {
    if (!stopped()) return effect.lasting ? INFINITY : effect.length;
    // Stopping never prolongs a short effect: with length 2 and fading 0.5, a stop at 1 ends it at
    // 1.5, but one at 1.8 still at 2.
    return effect.lasting ? stoppedAt + effect.fading : std::min(effect.length, stoppedAt + effect.fading);
}

float Effects::Running::metre() const { return unitsPerMetre * setting.scale * largest(pose.scale); }

Vector3 Effects::Running::turned(Vector3 place, bool inShipSizes) const {
    return pose.rotation * (place * (inShipSizes ? setting.extent : Vector3(metre())));
}

void Effects::Running::step(const Clock& clock) {
    seconds = setting.speed * (setting.timeline == Timeline::Game ? clock.frameTime : float(Clock::frameSeconds));
    if (!prepared && !all.watched) return stepUnseen();
    if (!prepared) prepare();
    follow();
    for (size_t i = 0; i < particles.size();) {
        if (fly(particles[i])) {
            ++i;
            continue;
        }
        // The last particle takes the free place and flies next, so the index must not advance.
        // The order of particles is not kept.
        particles[i] = particles.back();
        particles.pop_back();
        --all.particles;
    }
    float ageBefore = age;
    age += seconds;
    leaveTrail();
    // A stopped effect makes nothing new, but its particles have flown on and its trail has faded
    // by now.
    if (stopped()) return;
    makeParticles(ageBefore);
    startParts();
}

void Effects::Running::stepUnseen() {
    if (effect.lasting && hasLostObject()) stop();
    age += seconds;
}

bool Effects::Running::hasLostObject() const {
    // Number 0 means that there never was an object, which is no loss. An inactive object counts
    // as lost.
    return setting.on.number() != 0 && (!setting.on || !setting.on->active());
}

void Effects::Running::follow() {
    before = pose;
    Pose own{setting.position, setting.rotation};
    if (setting.on.number() == 0) {
        pose = own;
        velocity = setting.velocity;
    } else if (hasLostObject()) {
        // The pose stays where the object was last, so a short effect plays to its end there.
        if (effect.lasting) stop();
    } else {
        pose = setting.on->transform.drawn() * own;
        carrierLayer = setting.on->layer;
        // When time stands still, the last velocity is kept instead of dividing by zero.
        if (seconds > 0) velocity = (pose.position - before.position) / seconds;
    }
    // If the target's object is gone, the last target stays.
    if (setting.targetOn.number() == 0) target = setting.target;
    else if (setting.targetOn) target = setting.targetOn->transform.toWorld(setting.target);
}

void Effects::Running::leaveTrail() {
    auto ribbon = std::ranges::find(effect.ribbons, RibbonKind::Trail, &Ribbon::kind);
    if (ribbon == effect.ribbons.end()) return;
    constexpr float pieces = 24;  // enough for a smooth curve
    // While it runs, a point is due every 24th of the ribbon's life. After the stop, a single
    // closing point follows, dated at the stop itself.
    bool due = stopped() ? !trail.empty() && trail.back().age < stoppedAt
                         : trail.empty() || age - trail.back().age >= ribbon->life / pieces;
    if (due) trail.push_back({pose.position, stopped() ? stoppedAt : age});
    std::erase_if(trail, [&](const Trace& trace) { return age - trace.age >= ribbon->life; });
}

void Effects::Running::makeParticles(float ageBefore) {
    for (size_t i = 0; i < sources.size(); ++i) {
        const Emitter& emitter = effect.particles[i];
        auto& [due, bursts] = sources[i];
        // The index outlives the frame, so each burst comes once. Low density still leaves one
        // particle: 2 at density 0.2 rounds to 0 and becomes 1.
        for (; bursts < emitter.burst.points.size() && age >= emitter.delay + emitter.burst.points[bursts].time;
             ++bursts)
            for (int n = std::max(1, int(std::lround(emitter.burst.points[bursts].value * all.density))); n > 0; --n)
                emit(emitter, all.random(0, 1));
        bool endless = effect.lasting && emitter.duration <= 0;
        // The age before this frame counts, so that a frame in which the duration ends still makes
        // particles.
        if (age < emitter.delay || (!endless && ageBefore > emitter.delay + emitter.duration)) continue;
        constexpr float leastPower = 0.05f;  // an engine that idles still glimmers
        float fresh = seconds * emitter.rate * std::max(setting.power, leastPower);
        fresh += emitter.perMetre * distance(pose.position, before.position) / metre();
        due += fresh * all.density;
        // Spreads the whole particles over the way since the last frame and keeps the fraction:
        // 2.2 gives shares of 0.85 and 0.35, and 0.2 waits.
        for (float count = std::floor(due); due >= 1; --due) emit(emitter, (due - 0.5f) / count);
    }
}

void Effects::Running::startParts() {
    while (!starts.empty() && starts.front().moment <= age) {
        const Part& part = *starts.front().part;
        starts.erase(starts.begin());
        Vector3 aside(all.random(-1, 1), all.random(-1, 1), all.random(-1, 1));
        Setting other = here();
        other.position += turned(part.at + aside * part.within, part.fit);
        other.scale *= all.random(part.scale);
        if (part.turned) other.rotation = fromAngles({all.random(-90, 90), all.random(0, 360), all.random(0, 360)});
        all.start(fx::effect(part.effect), other, home);
    }
}

/// A place in a shape that reaches from -1 to 1.
static Vector3 placeIn(Shape shape, auto random) {
    float turn = random(0, fullTurn), height = random(-1, 1), round = std::sqrt(1 - height * height);
    Vector3 onBall(round * std::cos(turn), height, round * std::sin(turn)), onRing(std::cos(turn), 0, std::sin(turn));
    switch (shape) {
    case Shape::Point: return {};
    // The cube root fills the ball evenly, as volume grows with the cube of the radius; for the
    // disc the square root does the same.
    case Shape::Ball: return onBall * std::cbrt(random(0, 1));
    case Shape::Shell: return onBall;
    case Shape::Ring: return onRing;
    case Shape::Disc: return onRing * std::sqrt(random(0, 1));
    case Shape::Box: return {random(-1, 1), random(-1, 1), random(-1, 1)};
    case Shape::Line: return {0, 0, random(0, 1)};
    }
    return {};
}

/// A direction at most `spread` degrees away from straight ahead.
static Vector3 directionIn(float spread, auto random) {
    float tilt = glm::radians(spread) * std::sqrt(random(0, 1)), turn = random(0, fullTurn);
    // From 180 degrees on, an even draw of the height covers the whole ball evenly, where the tilt
    // would crowd the poles.
    float ahead = spread >= 180 ? random(-1, 1) : std::cos(tilt), aside = std::sqrt(std::max(0.f, 1 - ahead * ahead));
    return {aside * std::cos(turn), aside * std::sin(turn), ahead};
}

void Effects::Running::emit(const Emitter& emitter, float share) {
    auto random = [this](float from, float to) { return all.random(from, to); };
    // A crowded battle loses its decoration first, then ordinary particles, and the important ones only when nothing
    // more fits.
    float crowded = emitter.steady() ? 0 : float(all.particles) / float(mostParticles);
    // Rank 2 is never dropped below half of the limit and always above 0.85 of it; rank 1 begins
    // to go at 0.8. Steady emitters count as uncrowded and pass even a full limit.
    if (crowded >= 1 || (emitter.rank == 2 && random(0.5f, 0.85f) < crowded) ||
        (emitter.rank == 1 && random(0.8f, 1) < crowded))
        return;

    Vector3 offset = placeIn(emitter.shape, random) * emitter.extent;
    Vector3 heading = emitter.outward ? normalized(offset) : directionIn(emitter.spread, random);
    Vector3 unit = emitter.fit ? setting.extent : Vector3(metre());
    Particle p{.emitter = &emitter};
    p.position = (emitter.at + offset) * unit;
    p.velocity = heading * all.random(emitter.speed) * metre();
    // Local particles stay in the space of the effect and move with it; others are placed in the
    // world, set back by their share of the way.
    if (!emitter.local) {
        p.position = pose.position + pose.rotation * p.position - (pose.position - before.position) * share;
        p.velocity = pose.rotation * p.velocity + velocity * emitter.inherit;
    }
    p.life = emitter.steady() ? INFINITY : all.random(emitter.life);
    p.size = all.random(emitter.size) * (emitter.wrap ? setting.extent.z : metre());
    p.angle = glm::radians(all.random(emitter.angle));
    p.spin = glm::radians(all.random(emitter.spin)) * (random(0, 1) < 0.5f ? -1.f : 1.f);
    p.seed = random(0, 1);
    p.untilNext = emitter.every;
    // The 0.01 keeps the draw below the number of layers: with 3 it ends at 2.99, so 2 is the
    // last.
    p.layer = emitter.layer + int(random(0, float(emitter.layers) - 0.01f));
    particles.push_back(p);
    ++all.particles;
}

bool Effects::Running::fly(Particle& p) {
    const Emitter& emitter = *p.emitter;
    p.age += seconds;
    // A steady particle lives without end until the effect stops; then it gets a finite life,
    // once, to fade out.
    if (emitter.steady() && stopped() && p.life == INFINITY) p.life = p.age + emitter.out;
    if (p.age >= p.life) {
        if (!emitter.then.empty() && emitter.every <= 0) startAt(p);
        return false;
    }
    // The curves of steady particles run over the power, not over their age.
    float time = emitter.steady() ? setting.power : p.age / p.life, metreSeconds = metre() * seconds;
    // The exponential slows equally whether a span passes in one frame or in several.
    p.velocity *= std::exp(-emitter.drag.at(time, 0) * seconds);
    p.velocity += emitter.pull * metreSeconds;
    if (emitter.wander > 0) {
        float sway = p.age * 1.7f + p.seed * 40;
        Vector3 place = p.position * 0.5f;
        p.velocity += glm::sin(Vector3(1.3f, 1.1f, 0.9f) * sway + Vector3(place.z, place.x, place.y)) * emitter.wander *
                      metreSeconds;
    }
    p.position += p.velocity * seconds;
    p.angle += p.spin * seconds;
    if (emitter.every > 0 && (p.untilNext -= seconds) < 0) {
        // Adding keeps the overshoot: with an interval of 0.1, a rest of -0.02 becomes 0.08, so
        // the rhythm doesn't drift.
        p.untilNext += emitter.every;
        startAt(p);
    }
    return true;
}

void Effects::Running::startAt(const Particle& p) {
    Setting other = here();
    other.position = p.emitter->local ? pose.position + pose.rotation * p.position : p.position;
    other.velocity = p.velocity;
    all.start(fx::effect(p.emitter->then), other, home);
}

Setting Effects::Running::here() const {
    Setting result = setting;
    // Position and scale already contain the object's transform; keeping the object would apply it
    // twice. So the new effect does not follow it.
    result.on = result.targetOn = nullptr;
    result.position = pose.position;
    result.rotation = pose.rotation;
    result.scale *= largest(pose.scale);
    result.velocity = velocity;
    result.target = target;
    return result;
}

}  // namespace fx
