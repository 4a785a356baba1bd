/*
 * Turns each owner's wish into a hold on the game clock's scale and, for a freeze, a second one on
 * the effects channel.
 */
#include "combat/time_scale_service.h"

#include "engine/engine.h"

static GameClock& gameClock() { return Engine::current().clock; }
static Holds& silence() { return Engine::current().sound.channel(SoundChannel::Effects).lowered; }

float TimeScaleService::timeScale() { return gameClock().scale.lowest(gameClock().normalScale); }
void TimeScaleService::setTimeScale(const Owner& owner, float scale) { gameClock().scale.set(owner, true, scale); }

void TimeScaleService::freezeTime(const Owner& owner) {
    setTimeScale(owner, 0);
    silence().set(owner, true);
}

void TimeScaleService::setToLastTime(const Owner& owner) {
    // Both holds go, whichever call made them, so this ends a plain setTimeScale as well.
    gameClock().scale.set(owner, false);
    silence().set(owner, false);
}

void TimeScaleService::setToBaseTime() {
    gameClock().scale.clear();
    silence().clear();
}
