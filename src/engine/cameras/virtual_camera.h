#pragma once

#include "engine/scene/component.h"
#include "engine/time/tween.h"

/// One way to look at a scene. It stands where its object stands and looks where that looks, or is moved and turned by
/// its targets. Of all that are switched on, the player looks through the one that was switched on last: see cameras.h.
///
/// A target is an object, or a group of them: see target_group.h.
class VirtualCamera : public Component {
public:
    /// The target that it frames: it keeps that in the picture, large enough to be seen whole, by moving without
    /// turning. So one sees a battle from above.
    Handle<SceneObject> frames;
    /// The target that it follows instead, at `offset`, which turns with the target. So one sees a ship from behind.
    Handle<SceneObject> follows;
    Vector3 offset{0, 5, -20};
    /// The target towards which it turns.
    Handle<SceneObject> looksAt;

    /// About how many seconds it lags behind what it frames or follows: sideways, upwards and in depth of the picture.
    Vector3 damping{0.5f, 0.5f, 0.5f};
    /// About how many seconds it lags behind what it looks at: sideways and upwards.
    Vector2 turnDamping{0.3f, 0.3f};

    /// Where in the picture the framed target stands, as parts of it from the top left.
    Vector2 place{0.5f, 0.5f};
    /// How far it may lag behind that place, as parts of the picture; at 0 it is nailed to it.
    Vector2 softZone{2, 2};
    /// It comes no nearer to the framed target than this, however small that is.
    float nearest = 10;

    /// The angle from the lower to the upper edge of the picture.
    float degreesHigh = 50;
    /// Degrees by which it leans its head to the left.
    float roll = 0;

    /// How strongly it trembles, and how fast: 0.5 is a distant blow and 15 the end of the world, 1 sways like a breath
    /// and 100 rattles.
    struct Noise {
        float amplitude = 0, frequency = 1;
        void fields(Fields& f);
    };
    /// How it trembles at rest.
    Noise noise;
    /// Trembles for a while, from one strength to another; then it is at rest again. A new shake replaces the old one.
    void shake(Noise from, Noise to, const Course& course);
    Noise noiseNow() const { return shaken.value_or(noise); }

    void fields(Fields& f) override;
    void onEnable() override;
    void onDisable() override;

    // For the main camera.
    /// Moves and turns it, after the frame's motion. `fresh`: it is looked through from now on, and has nothing to lag
    /// behind.
    void update(float seconds, bool fresh);

private:
    void turn(float seconds, bool fresh);
    void frame(float seconds, bool fresh);
    void moveTo(Vector3 goal, float seconds, bool fresh);

    Vector3 speed, seenPoint, seenSpeed;
    Tween shaking;
    std::optional<Noise> shaken;
};
