#pragma once

#include "engine/data/value_type.h"
#include "engine/effects/graph.h"

namespace fx {

NAMED_ENUM(Shape, Point, Ball, Shell, Ring, Disc, Box, Line);
/// What a particle turns to: the eye, flat on the plane of the battle, or along the effect.
NAMED_ENUM(Face, Eye, Ice, Ahead);
NAMED_ENUM(RibbonKind, Trail, Beam, Streak, Circle, Cracks);

/// An effect may be another one at another size, pace and density.
struct Measure {
    float scale = 1, time = 1, count = 1;
};

// What an effect is made of. The names are those of the data; art/effects/README.md tells what each does.
// Lengths are metres of the ship models, times are seconds.

/// A source of particles.
struct Emitter {
    std::string name, look = "glow";
    float delay = 0, duration = 0, rate = 0, perMetre = 0;
    /// How many particles come at which moments.
    Graph burst;
    /// Seconds that a particle lives. 0: one that stays until the effect is stopped, and follows its power.
    Range life{1, 1};
    Range speed, size{1, 1}, spin, angle{0, 360};
    Graph grow, drag, erode;
    Colours colour;
    float spread = 180, stretch = 0, inherit = 0, lit = 0, wander = 0, nearer = 0, flicker = 0;
    float out = 0.25f;
    Vector3 pull, extent{1, 1, 1}, at;
    Shape shape = Shape::Point;
    Face face = Face::Eye;
    bool local = false, side = false, outward = false, fit = false, wrap = false;
    /// The higher, the earlier it is left out of a crowded battle.
    int rank = 1;
    /// An effect at its death, or each `every` seconds on its way.
    std::string then;
    float every = 0;

    void fields(Fields& f);
    void measure(const Measure& m);
    bool steady() const { return life.to <= 0; }
    /// When it has made its last particle.
    float lastMoment() const { return delay + std::max(duration, burst.lastTime()); }

    /// The first picture of its `look`.
    int layer = 0;
    /// How many pictures its `look` has.
    int layers = 1;
};

/// A band in space.
struct Ribbon {
    std::string name, look = "trail";
    RibbonKind kind = RibbonKind::Trail;
    float delay = 0, duration = 0, life = 1, length = 1, repeat = 0, scroll = 0, wobble = 0, flicker = 0;
    float width = 1;
    /// Its width along its length.
    Graph shape;
    /// Its brightness over its time.
    Graph power;
    /// How far cracks have run, over their time.
    Graph run;
    int count = 8;
    Colours colour;
    bool side = false, arc = false, wrap = false;

    void fields(Fields& f);
    void measure(const Measure& m);

    int layer = 0;
};

struct Lamp {
    std::string name;
    Colours colour;
    Graph power;
    float delay = 0, duration = 0, reach = 20, flicker = 0;
    Vector3 at;
    bool side = false;

    void fields(Fields& f);
    void measure(const Measure& m);
};

/// Bends the picture.
struct Wave {
    float delay = 0, duration = 0.5f, reach = 20, strength = 0.02f;

    void fields(Fields& f);
    void measure(const Measure& m);
};

/// Another effect that it starts.
struct Part {
    std::string name, effect;
    float delay = 0, over = 0, chance = 1;
    int count = 1;
    Range scale{1, 1};
    Vector3 within, at;
    bool turned = false, fit = false;

    void fields(Fields& f);
    void measure(const Measure& m);
};

/// A full-screen look that it asks for.
struct LookCue {
    std::string name;
    float delay = 0;

    void fields(Fields& f);
};

struct Effect : Measure {
    /// Seconds until it really happens: the shot leaves, the ship is gone. Rules wait for this.
    float moment = 0;
    /// Goes on until it is stopped.
    bool lasting = false;
    std::vector<Emitter> particles;
    std::vector<Ribbon> ribbons;
    std::vector<Lamp> lights;
    std::vector<Wave> ripples;
    std::vector<Part> parts;
    std::vector<LookCue> looks;

    void fields(Fields& f);
    /// Makes its size, pace and density part of all its numbers.
    void measure();

    /// What is cut short dims over these seconds: lights, beams.
    static constexpr float fadeOut = 0.08f;
    /// Seconds until the last particle is gone, at the latest; of a lasting one, from when it is stopped.
    float length = -1;
    /// The longest that anything of it stays when it is stopped early.
    float fading = 0;
};

/// The effect of this name, from resources/Effects. Throws when there is none.
const Effect& effect(const std::string& name);
std::vector<std::string> effectNames();

/// More effects, written as in resources/Effects, for as long as this lives. None of them may play longer.
class AddedEffects {
public:
    explicit AddedEffects(const std::string& json);
    AddedEffects(const AddedEffects&) = delete;
    ~AddedEffects();

private:
    std::vector<std::string> names;
};

}  // namespace fx
