#pragma once

#include "engine/effects/effects.h"
#include "engine/scene/component.h"
#include "engine/time/timeline.h"

/// Plays an effect on its object, and lets it fade out when one of them is no longer active: the flame of an engine,
/// the trail of a missile, the fire on a hull. Its fields may change while it plays.
///
/// An explosion is a template of its own with `destroysObject`: `scene().instantiate("explosion_2", {.position =
/// place})`.
class EffectPlayer : public Component {
public:
    /// Its name in resources/Effects.
    std::string effect;
    bool playsOnEnable = true;
    /// Destroys its object when nothing of the effect is left.
    bool destroysObject = false;

    /// See fx::Setting for these.
    float power = 1, scale = 1, speed = 1;
    Vector3 extent{1, 1, 1}, tint{1, 1, 1};
    /// The other end of a beam or rope.
    Handle<SceneObject> target;
    Timeline timeline = Timeline::Game;

    /// Plays the effect from its beginning. What still flies from the last time flies on; a lasting one that plays goes
    /// on.
    void play();
    /// The effect makes nothing new; what flies, flies on.
    void stop();
    /// The effect is gone at once, with all that flies.
    void clear();

    bool playing() const;
    /// Whether anything of the effect may still be seen.
    bool visible() const;
    int particleCount() const;

    /// What the effect stands for comes to pass: the shot leaves, the hull is gone.
    Event<> happened;
    Event<> ended;

    void fields(Fields& f) override;
    void onEnable() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    fx::Setting setting() const;

    int played = 0;
    bool hasHappened = false;
};
