#pragma once

#include <optional>

#include "engine/effects/effect.h"
#include "engine/effects/effects.h"

namespace fx {

struct Particle {
    const Emitter* emitter;
    Vector3 position, velocity;
    float age, life, size, angle, spin;
    /// Seconds until it starts its next effect on the way.
    float untilNext;
    /// A number from 0 to 1 by which it differs from others.
    float seed;
    int layer;
};

/// One effect that plays.
struct Effects::Running {
    Effects& all;
    const Effect& effect;
    Setting setting;
    Home home;
    int number;

    /// Where the effect is in the world at this frame, and at the one before.
    Pose pose, before;
    Vector3 velocity, target;
    /// The layer of the object that carries it, or last did: what is left of a hidden one stays hidden.
    std::optional<int> carrierLayer;
    /// How long this frame is on the effect's own clock.
    float seconds = 0;
    /// Seconds since its beginning, on its own clock.
    float age = 0;
    float stoppedAt = -1;
    /// Whether `prepare` has run: at the first moment at which somebody watches.
    bool prepared = false;

    std::vector<Particle> particles;
    struct Source {
        /// Particles that are due, with fractions.
        float due = 0;
        size_t bursts = 0;
    };
    std::vector<Source> sources;
    struct Start {
        float moment;
        const Part* part;
    };
    std::vector<Start> starts;
    struct Trace {
        Vector3 position;
        float age;
    };
    std::vector<Trace> trail;

    Running(Effects& all, const Effect& effect, const Setting& setting, Home home, int number);
    ~Running();

    bool stopped() const { return stoppedAt >= 0; }
    void stop() { stoppedAt = stopped() ? stoppedAt : age; }
    /// The age at which nothing of it is left.
    float end() const;

    /// How long a metre of the models is here.
    float metre() const;
    /// The way in the world to a place that is given in half sizes of the ship, or in metres.
    Vector3 turned(Vector3 place, bool inShipSizes) const;

    void step(const Clock& clock);

private:
    /// Nobody sees it: all that counts is whether what carries it is still there.
    void stepUnseen();
    /// Makes the sources of its particles, and finds out when it starts its parts.
    void prepare();
    bool hasLostObject() const;
    /// Goes to where its object is.
    void follow();
    void leaveTrail();
    void makeParticles(float before);
    void startParts();
    /// `share`: how far back on the way since the last frame, 0 to 1.
    void emit(const Emitter& emitter, float share);
    /// False when its life is over.
    bool fly(Particle& particle);
    void startAt(const Particle& particle);
    /// The setting for another effect that it starts where it is.
    Setting here() const;
};

}  // namespace fx
