#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/owner.h"
#include "engine/data/fields.h"
#include "engine/math/vector.h"

class Engine;
class SceneObject;

/// What a round does where it ends, as one sees it.
enum class Impact { None, Armor, Ricochet, Hull, Burst };

/// How the rounds of a gun look and sound, from the muzzle to the hit. Effects go by their names; empty is none.
struct RoundLooks {
    std::string tracerEffect;
    /// Units a second. The damage is done when the gun fires, so a round should cross its range in the blink of an eye.
    /// Without a speed the tracer is a beam, which is there at once.
    float speed = 0;
    /// Seconds that the gun draws breath before the round leaves.
    float delay = 0;
    /// How large the tracer is, and what is seen where it ends.
    float scale = 1, impactScale = 1;
    /// It bursts at its target, also when it has missed.
    bool hasFuse = false;
    /// Where it strikes plates that hold.
    std::string armorEffect;
    /// Where it glances off plates.
    std::string ricochetEffect;
    /// Where it strikes a bare hull.
    std::string hullEffect;
    /// Where it strikes a missile, or bursts in the open.
    std::string burstEffect;
    /// Heard wherever it strikes.
    std::string impactSound;
    /// Heard instead of `impactSound` where it glances off.
    std::string ricochetSound;
    /// Heard with `impactSound` on a bare hull.
    std::string hullSound;

    void fields(Fields& f);
};

/// The rounds that are seen in flight. They are looks alone: what a shot does was settled when it was fired.
class Tracers {
public:
    struct Round {
        std::shared_ptr<const RoundLooks> looks;
        Vector3 tint;
        /// Both ends move along with their objects, while these are there.
        struct End {
            Handle<SceneObject> on;
            Vector3 local, place;

            static End at(Vector3 place, const SceneObject* on = nullptr);
            Vector3 now();
        } from, to;
        Impact impact = Impact::None;
        float impactVolume = 1;
    };
    void fire(Round round) { flying.push_back({.round = std::move(round)}); }
    /// Shows the end of a round alone, at once.
    static void showImpact(Engine& engine, const Round& round);

    void advance(Engine& engine, float seconds);

private:
    struct Flight {
        Round round;
        Quaternion heading;
        float age = 0;
        int effect = 0;
    };
    /// False when it has arrived.
    static bool fly(Engine& engine, Flight& flight);

    std::vector<Flight> flying;
};
