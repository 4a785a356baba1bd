#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>

#include "engine/effects/picture.h"
#include "engine/effects/running.h"
#include "engine/scene/scene_object.h"

namespace fx {
namespace {

constexpr float fullTurn = 6.2832f;

/// 0 to 1, the same for the same number: what flickers needs no memory.
float noise(float number) {
    uint32_t bits = std::bit_cast<uint32_t>(number + 0.f) * 2654435761u;
    bits = (bits ^ bits >> 15) * 2246822519u;
    return float((bits ^ bits >> 13) >> 8) / 16777216.f;
}

/// As `noise`, from -1 to 1.
float eitherWay(float number) { return 2 * noise(number) - 1; }

/// Jumps so many times a second, and takes away at most that share.
float flickering(float share, float age, float perSecond, float seed) {
    return share > 0 ? 1 - share * noise(std::floor(age * perSecond) + seed) : 1;
}

}  // namespace

/// Draws one running effect as it is between the last two frames.
struct Effects::Painter {
    const Running& from;
    Picture& picture;
    /// How far drawing is behind the last frame.
    float behind;
    float age;
    Pose pose;
    Vector3 target;
    /// How much is left of the effect: one that lasts dims when it has been stopped.
    float left = 1;

    Painter(const Running& from, Picture& picture);

    std::optional<float> progress(float delay, float duration) const;
    Vector3 tint(bool side) const { return side ? from.setting.tint : Vector3(1); }

    void paint(const Particle& particle) const;
    void paint(const Ribbon& ribbon) const;
    void paint(const Lamp& lamp) const;
    void paint(const Wave& wave) const;
};

Effects::Painter::Painter(const Running& from, Picture& picture) : from(from), picture(picture) {
    behind = from.seconds * (1 - DrawTime::sinceFrame);
    age = std::max(0.f, from.age - behind);
    const Setting& setting = from.setting;
    pose = from.pose;
    if (setting.on) pose = setting.on->transform.drawn() * Pose{setting.position, setting.rotation};
    else pose.position = mix(from.before.position, pose.position, DrawTime::sinceFrame);
    target = setting.targetOn ? setting.targetOn->transform.drawn().toWorld(setting.target) : from.target;
    if (from.stopped()) left = std::clamp(1 - (age - from.stoppedAt) / Effect::fadeOut, 0.f, 1.f);
}

/// How far a piece is in its time, 0 to 1; one without end goes by the power instead. None when it is not to be seen.
std::optional<float> Effects::Painter::progress(float delay, float duration) const {
    if (age < delay || left == 0) return {};
    if (from.effect.lasting && duration <= 0) return from.setting.power;
    return age < delay + duration ? std::optional((age - delay) / duration) : std::nullopt;
}

void Effects::Painter::paint(const Particle& p) const {
    const Emitter& emitter = *p.emitter;
    bool steady = emitter.steady();
    float particleAge = std::max(0.f, p.age - behind), time = steady ? from.setting.power : particleAge / p.life;
    float fade = flickering(emitter.flicker, age, 24, p.seed * 91);
    constexpr float fadeIn = 0.12f;
    if (steady)
        fade *= std::min(1.f, particleAge / fadeIn) * std::clamp((p.life - particleAge) / emitter.out, 0.f, 1.f);

    Vector4 colour = emitter.colour.at(time) * fade * Vector4(tint(emitter.side), 1);
    float size = p.size * emitter.grow.at(time);
    Vector3 position = p.position - p.velocity * behind, velocity = p.velocity;
    if (emitter.local) {
        position = pose.position + pose.rotation * position;
        velocity = pose.rotation * velocity;
    }

    if (emitter.layer < 0) {
        Vector3 axis = Vector3(noise(p.seed), noise(p.seed + 1), noise(p.seed + 2)) - 0.5f;
        Pose plate{position, glm::angleAxis(p.angle, normalized(axis)), Vector3(size)};
        picture.chunks.push_back({plate.matrix(), colour.r, p.layer + 1});
        return;
    }
    Vector3 stretch;
    if (emitter.face == Face::Ahead) stretch = pose.rotation * forward;
    else if (emitter.stretch != 0)
        stretch = steady ? pose.rotation * forward * emitter.stretch * size : velocity * emitter.stretch;
    if (steady && emitter.stretch != 0)
        position += stretch + normalized(stretch) * size * 0.85f;  // it begins at the nozzle
    float erode = emitter.erode.points.empty() ? 0 : std::max(emitter.erode.at(time), 0.002f);
    picture.sprites.push_back(
        {position, size, stretch, p.angle, colour, float(p.layer), float(int(emitter.face)), emitter.lit, erode});
    picture.nearer.push_back(emitter.nearer * from.metre());
}

namespace {

/// Collects the points of a ribbon.
struct Band {
    const Ribbon& ribbon;
    float age, metre;
    Vector4 colour;

    /// `part`: 0 at its head, 1 at its end; `way` is the length from there.
    RibbonPoint point(Vector3 position, float part, float way) const {
        float u = ribbon.repeat > 0 ? way / (ribbon.repeat * metre) - age * ribbon.scroll : part;
        return {position, ribbon.width * ribbon.shape.at(part) * metre, ribbon.colour.at(part) * colour, u};
    }
};

void add(Picture& picture, RibbonLine line) {
    if (line.points.size() > 1) picture.ribbons.push_back(std::move(line));
}

RibbonLine circleLine(const Band& band, Vector3 centre, float power) {
    constexpr int corners = 72;
    RibbonLine line;
    float radius = band.ribbon.length * band.metre;
    for (int i = 0, count = std::max(2, int(corners * (band.ribbon.arc ? power : 1))); i <= count; ++i) {
        float part = float(i) / corners, turn = part * fullTurn;
        line.points.push_back(
            band.point(centre + Vector3(std::sin(turn), 0, std::cos(turn)) * radius, part, turn * radius));
    }
    return line;
}

/// A beam; with a wobble it is lightning, which jumps from shape to shape while its ends stand still.
RibbonLine straightLine(const Band& band, Vector3 from, Vector3 to, float seed) {
    constexpr int stepsOfABeam = 6, stepsOfLightning = 24;
    constexpr float shapesPerSecond = 30;
    constexpr float nextShape = 7, nextPoint = 3.1f;  // so far apart are the numbers that their noise is made of
    constexpr float slack = 8;                        // how soon after an end it swings freely
    const Vector3 aslant(0.3f, 1, 0.2f);              // hardly any beam points there

    const Vector3 way = to - from;
    const Vector3 x = normalized(cross(way, aslant)), y = normalized(cross(x, way));
    const float shape = std::floor(band.age * shapesPerSecond) * nextShape;
    const int steps = band.ribbon.wobble > 0 ? stepsOfLightning : stepsOfABeam;

    RibbonLine line;
    for (int i = 0; i <= steps; ++i) {
        const float part = float(i) / float(steps);
        const float number = shape + float(i) * nextPoint + seed;
        const float wobble = band.ribbon.wobble * band.metre * std::min(1.f, slack * part * (1 - part));
        const Vector3 aside = (x * eitherWay(number) + y * eitherWay(number + 1)) * wobble;
        line.points.push_back(band.point(from + way * part + aside, part, length(way) * part));
    }
    return line;
}

/// Cracks run outwards over the ice and fork.
struct Crack {
    const Band& band;
    Picture& picture;
    /// The longest way that one can get, and how far they are.
    float reach, run;

    void draw(Vector3 from, float turn, float length, float start, float seed, bool forks) const {
        constexpr int steps = 7;
        constexpr float bendsOff = 0.45f, bendsBack = 0.35f;  // radians, at most: a step, and the next one after it
        constexpr float nextStep = 3.7f;  // so far apart are the numbers that their noise is made of

        RibbonLine line{{}, float(band.ribbon.layer)};
        for (int i = 0; i <= steps; ++i) {
            const float way = start + length * float(i) / steps;
            if (way > run) break;
            line.points.push_back(band.point(from, way / reach, way));
            if (forks && (i == 2 || i == 4)) drawFork(from, turn, length, way, seed, float(i));

            const float bend = eitherWay(seed + float(i) * nextStep);
            turn += bendsOff * bend;
            from += Vector3(std::sin(turn), 0, std::cos(turn)) * (length / steps);
            turn -= bendsBack * bend;
        }
        add(picture, std::move(line));
    }

    /// Draws a fork to the left or to the right, a third to a half as long.
    void drawFork(Vector3 from, float turn, float length, float start, float seed, float step) const {
        constexpr float radiansAside = 0.7f, shortest = 0.3f, longer = 0.25f;
        constexpr float ofLength = 9, nextFork = 17;  // added to the seed, so that no two forks are alike

        const float aside = noise(seed + step) < 0.5f ? -radiansAside : radiansAside;
        const float ownLength = length * (shortest + longer * noise(seed + ofLength));
        draw(from, turn + aside, ownLength, start, seed + nextFork * step, false);
    }
};

}  // namespace

void Effects::Painter::paint(const Ribbon& ribbon) const {
    bool trail = ribbon.kind == RibbonKind::Trail;
    std::optional<float> time = trail ? from.setting.power : progress(ribbon.delay, ribbon.duration);
    if (!time) return;
    float seed = float(from.number % 997), metre = from.metre();
    float power = ribbon.power.at(*time) * flickering(ribbon.flicker, age, 30, seed) * (trail ? 1 : left);
    Band band{ribbon, age, metre, Vector4(tint(ribbon.side), 1) * power};
    RibbonLine line;
    switch (ribbon.kind) {
    case RibbonKind::Trail: {
        line.points.reserve(from.trail.size() + 1);
        if (!from.stopped()) line.points.push_back(band.point(pose.position, 0, 0));
        float way = 0;
        Vector3 last = pose.position;
        for (auto trace = from.trail.rbegin(); trace != from.trail.rend(); ++trace) {
            if (trace->age > age) continue;  // drawing has not come there yet
            way += distance(last, trace->position);
            line.points.push_back(band.point(trace->position, std::max(0.f, age - trace->age) / ribbon.life, way));
            last = trace->position;
        }
        break;
    }
    case RibbonKind::Circle: line = circleLine(band, pose.position, from.setting.power); break;
    case RibbonKind::Beam: line = straightLine(band, pose.position, target, seed); break;
    case RibbonKind::Streak:
        line = straightLine(band, pose.position, pose.position - pose.rotation * forward * ribbon.length * metre, seed);
        break;
    case RibbonKind::Cracks: {
        float reach = ribbon.length * (ribbon.wrap ? from.setting.extent.z : metre);
        Crack crack{band, picture, reach, reach * ribbon.run.at(*time)};
        for (int i = 0; i < ribbon.count; ++i) {
            float own = seed * 7.3f + float(i) * 1.9f,
                  turn = fullTurn * (float(i) + 0.8f * noise(own)) / float(ribbon.count);
            crack.draw(pose.position, turn, reach * (0.55f + 0.45f * noise(own + 2)), 0, own, true);
        }
        return;
    }
    }
    line.layer = float(ribbon.layer);
    add(picture, std::move(line));
}

void Effects::Painter::paint(const Lamp& lamp) const {
    auto time = progress(lamp.delay, lamp.duration);
    if (!time) return;
    float power = lamp.power.at(*time) * left * flickering(lamp.flicker, age, 20, float(from.number % 997));
    Vector3 position = pose.position + from.turned(lamp.at, false);
    picture.lights.push_back(
        {position, lamp.reach * from.metre(), Vector3(lamp.colour.at(0)) * power * tint(lamp.side)});
}

void Effects::Painter::paint(const Wave& wave) const {
    float time = (age - wave.delay) / wave.duration;
    if (time <= 0 || time >= 1) return;
    picture.ripples.push_back(
        {pose.position, wave.reach * from.metre() * (1 - (1 - time) * (1 - time)), wave.strength * (1 - time)});
}

void Effects::draw(Picture& picture) const {
    for (auto& [number, from] : running) {
        if (!from || !from->prepared || from->home.asleep()) continue;
        if (from->carrierLayer && picture.isHidden[size_t(*from->carrierLayer)]) continue;
        Painter painter(*from, picture);
        const Effect& effect = from->effect;
        for (const Particle& particle : from->particles) painter.paint(particle);
        for (const Ribbon& ribbon : effect.ribbons) painter.paint(ribbon);
        for (const Lamp& lamp : effect.lights) painter.paint(lamp);
        for (const Wave& wave : effect.ripples) painter.paint(wave);
        for (const LookCue& cue : effect.looks)
            if (painter.age >= cue.delay) picture.looks.push_back({cue.name, painter.age - cue.delay});
    }
}

}  // namespace fx
