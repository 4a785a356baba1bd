#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/owner.h"
#include "engine/math/vector.h"
#include "engine/time/timeline.h"

class SceneObject;
struct Clock;

namespace fx {

struct Effect;
struct Picture;
struct Range;

/// Where an effect happens, and what drives it. Lengths are units of the world.
struct Setting {
    /// The z axis of the rotation is the effect's direction: of fire, of the exhaust, away from the hull that was hit.
    Vector3 position;
    Quaternion rotation;
    /// It follows this object, place and rotation are relative to it. When the object is gone or inactive, what lasts
    /// fades out and anything else goes on in that place: a ship's death is seen to its end.
    Handle<SceneObject> on;
    /// The other end of beams and ropes, relative to the object there if one is named.
    Vector3 target;
    Handle<SceneObject> targetOn;

    /// Throttle, charge or damage: what lasts follows it.
    float power = 1;
    float scale = 1;
    /// Half the size of the ship, for effects that cover it.
    Vector3 extent{1, 1, 1};
    /// Colour of the side, for the pieces that take it.
    Vector3 tint{1, 1, 1};
    /// For flying debris. What follows an object has the object's own.
    Vector3 velocity;

    float speed = 1;
    Timeline timeline = Timeline::Game;
};

/// Plays the effects of the game, and collects what is seen of them for the renderer. Without a screen they run and end
/// alike. Rules may wait for `moment` and `length` of an effect (effect.h); they never depend on its single particles,
/// which are random and fewer in a crowded battle. An effect belongs to the scene whose code plays it: it stands still
/// while that sleeps, and nobody sees it then.
///
///     engine().effects.play("explosion_2", {.position = place});
///
/// What belongs to an object is mostly an EffectPlayer of its template.
class Effects {
public:
    Effects();
    ~Effects();

    /// Starts an effect and gives its number. All calls with a number are harmless when that effect has ended.
    int play(const std::string& name, const Setting& setting);
    void change(int number, const Setting& setting);
    /// The effect makes nothing new; what flies, flies on.
    void stop(int number);
    /// The effect is gone at once, with all that flies.
    void remove(int number);
    void clear();
    /// Removes all effects of one scene.
    void clear(Home home);

    /// Whether the effect is neither stopped nor at its end.
    bool playing(int number) const;
    /// Whether anything of the effect may still be seen.
    bool alive(int number) const;
    /// Seconds since its beginning, on its own clock.
    float age(int number) const;
    int particleCount(int number) const;
    int particleCount() const { return particles; }

    /// A renderer sets this. While nobody watches, effects only grow older: they make no particles and leave no trails.
    bool watched = false;
    /// The share of the particles that is made, by the quality of drawing. No time depends on it.
    float density = 1;

    // For the frame loop, once a frame and once a picture.
    void step(const Clock& clock);
    void draw(Picture& picture) const;

private:
    struct Running;
    struct Painter;

    Running& start(const Effect& effect, const Setting& setting, Home home);
    Running* find(int number) const;
    float random(float from, float to);
    float random(const Range& range);

    static constexpr int mostParticles = 6000;
    /// The effects by rising numbers, which stand beside them so that a search stays in one piece of memory. Null has
    /// been removed.
    std::vector<std::pair<int, std::unique_ptr<Running>>> running;
    int lastNumber = 0, particles = 0;
    uint32_t lastRandom = 7;
};

}  // namespace fx
