/*
 * Ties an object to one running effect through the number in `played`, where 0 means none. Each
 * frame passes the current fields on to the effect, then raises happened once and ended when
 * nothing is visible any more. stop() keeps the number, so the fading is still followed to its
 * end.
 */
#include "engine/effects/effect_player.h"

#include "engine/effects/effect.h"
#include "engine/engine.h"

static const RegisterComponent<EffectPlayer> registered;

void EffectPlayer::fields(Fields& f) {
    f("effect", effect);
    f("playsOnEnable", playsOnEnable);
    f("destroysObject", destroysObject);
    f("power", power);
    f("scale", scale);
    f("speed", speed);
    f("extent", extent);
    f("tint", tint);
    f("target", target);
    f("timeline", timeline);
}

fx::Setting EffectPlayer::setting() const {
    fx::Setting result{
        .on = object(), .targetOn = target, .power = power, .scale = scale, .extent = extent, .tint = tint};
    result.speed = speed;
    result.timeline = timeline;
    return result;
}

void EffectPlayer::play() {
    if (playing() && fx::effect(effect).lasting) return;
    stop();
    played = engine().effects.play(effect, setting());
    hasHappened = false;
}

void EffectPlayer::stop() { engine().effects.stop(played); }
void EffectPlayer::clear() { engine().effects.remove(played); }
bool EffectPlayer::playing() const { return engine().effects.playing(played); }
bool EffectPlayer::visible() const { return engine().effects.alive(played); }
int EffectPlayer::particleCount() const { return engine().effects.particleCount(played); }

void EffectPlayer::onEnable() {
    if (playsOnEnable) play();
}

void EffectPlayer::onDisable() { stop(); }

void EffectPlayer::onFrame(float) {
    if (played == 0) return;
    engine().effects.change(played, setting());
    // An effect that is gone before its moment has age 0, so without the test of visible()
    // happened would never come.
    if (!hasHappened && (!visible() || engine().effects.age(played) >= fx::effect(effect).moment)) {
        hasHappened = true;
        happened.raise();
    }
    if (visible()) return;
    // Reset before the event: a handler that calls play() stores a new number, which a later reset
    // would wipe out.
    played = 0;
    ended.raise();
    if (destroysObject) object().destroy();
}
