/*
 * Four components that change how things look. RendererBlinker runs a routine from enabling to
 * disabling, and MaterialColorChanger acts only when its colour is set. The other two work out a
 * sine of the game time in each frame, so they keep no phase of their own, and equal frequencies
 * swing in step.
 */
#include "foundation/motion/blinkers.h"

#include <cmath>

#include "engine/drawing/drawable.h"
#include "engine/effects/effect_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/timelines/animated_field.h"

static const RegisterComponent<RendererBlinker> blinker;
static const RegisterComponent<MaterialColorChanger> colorChanger;
static const RegisterComponent<MaterialFloatValuePulse> pulse;
static const RegisterComponent<ChromaticAberrationAnimator> aberration;

void RendererBlinker::fields(Fields& f) {
    f("intervalMin", intervalMin);
    f("intervalMax", intervalMax);
}

void RendererBlinker::onEnable() { flickering = flicker(); }
void RendererBlinker::onDisable() {
    flickering.stop();
    // The routine may have been stopped while the drawable was off, so it is switched on again.
    show(true);
}

Routine RendererBlinker::flicker() {
    // Begins with the dark half, and draws a new random pause for each switch.
    for (bool visible = false;; visible = !visible) {
        show(visible);
        co_await seconds(Random::real(intervalMin, intervalMax));
    }
}

void RendererBlinker::show(bool visible) {
    if (Drawable* drawable = get<Drawable>()) drawable->setEnabled(visible);
}

void MaterialColorChanger::fields(Fields& f) {
    f("color", shown);
    f("applyOnStart", applyOnStart);
    f("applyToParticleSystems", applyToParticleSystems);
}

void MaterialColorChanger::onCreate() {
    if (applyOnStart) setColor(shown);
}

void MaterialColorChanger::setColor(const Colour& color) {
    shown = color;
    // Reaches inactive objects as well, so that they have the colour when they appear later.
    for (Drawable* drawable : object().allInChildren<Drawable>(Which::All)) drawable->colour = color;
    if (!applyToParticleSystems) return;
    for (EffectPlayer* effect : object().allInChildren<EffectPlayer>(Which::All)) effect->tint = color.light();
}

void MaterialFloatValuePulse::fields(Fields& f) {
    f("floatValueName", floatValueName);
    f("offset", offset);
    f("strength", strength);
    f("frequency", frequency);
}

void MaterialFloatValuePulse::onStart() {
    // A wrong name in the data fails here at the start, since onFrame() passes over a missing
    // number in silence.
    if (!AnimatedField(object(), floatValueName))
        throw std::runtime_error("there is no number to pulse called " + floatValueName);
}

void MaterialFloatValuePulse::onFrame(float) {
    if (AnimatedField value(object(), floatValueName); value)
        value.set(offset + strength * float(std::sin(clock().gameSeconds * frequency)));
}

static constexpr const char* look = "aberration";

void ChromaticAberrationAnimator::fields(Fields& f) {
    f("frequency", frequency);
    f("strength", strength);
    f("minActiveTimescale", minActiveTimescale);
}

void ChromaticAberrationAnimator::onFrame(float) {
    // Tossed anew in each frame, so the effect is off in about half of them, which makes it
    // nervous. A time scale of exactly minActiveTimescale is calm, too.
    const bool calm =
        engine().clock.scale.lowest(engine().clock.normalScale) <= minActiveTimescale || Random::chance(0.5f);
    // Without its sign the sine peaks twice a turn: frequency 6 gives about 1.9 peaks a second.
    const float swing = float(std::abs(std::sin(clock().gameSeconds * frequency)));
    engine().drawing.looks[look].set(*this, !calm, strength * swing);
}

// No frame will come to take this component's share back, so it is done here.
void ChromaticAberrationAnimator::onDisable() { engine().drawing.looks[look].set(*this, false); }
