#pragma once

#include "engine/math/colour.h"
#include "engine/scene/component.h"

/// Flickers like a bad contact: switches the lamp, model or sign on its object off and on at random.
class RendererBlinker : public Component {
public:
    /// Seconds from one switch to the next.
    float intervalMin = 0.5f, intervalMax = 2.5f;

    void fields(Fields& f) override;
    void onEnable() override;
    void onDisable() override;

private:
    Routine flicker();
    void show(bool visible);

    Routine flickering;
};

/// Gives one colour to all that can be seen of its object and below it.
/// Nothing in the game uses it at present.
class MaterialColorChanger : public Component {
public:
    void setColor(const Colour& color);
    const Colour& color() const { return shown; }

    bool applyOnStart = false, applyToParticleSystems = false;

    void fields(Fields& f) override;
    void onCreate() override;

private:
    Colour shown;
};

/// Lets one number of another component on its object swing: the glow of a ring, the power of a lamp.
class MaterialFloatValuePulse : public Component {
public:
    /// "RingRenderer.inside"
    std::string floatValueName;
    /// The number around which it swings.
    float offset = 0;
    /// How far it swings to either side.
    float strength = 1;
    /// How fast it swings, in radians a second.
    float frequency = 1;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
};

/// Splits the colours of the whole picture in a nervous rhythm: sensors that are disturbed.
class ChromaticAberrationAnimator : public Component {
public:
    float frequency = 6, strength = 0.6f;
    /// The picture is calm while the battle is slower than this, so that orders can be given.
    float minActiveTimescale = 0.25f;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
    void onDisable() override;
};
