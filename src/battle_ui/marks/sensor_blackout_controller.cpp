/*
 * Runs one routine for as long as the flagship is blind. onFrame() acts only when that state and
 * the routine disagree; disturb() switches the lasting effects on once and then loops over short
 * failures at random intervals.
 */
#include "battle_ui/marks/sensor_blackout_controller.h"

#include "battle_ui/unit_looks.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/motion/blinkers.h"

static const RegisterComponent<SensorBlackoutController> registered;

static constexpr const char *hiss = "sensor_hiss", *failure = "sensor_blackout";
/// In seconds: between two failures, and of each.
static constexpr float intervalMin = 2, intervalMax = 5, durationMin = 0.1f, durationMax = 0.5f;

void SensorBlackoutController::onFrame(float) {
    if (UnitLooks::isFlagshipBlind() == disturbance.running()) return;
    if (disturbance.running()) onDisable();
    else disturbance = disturb();
}

Routine SensorBlackoutController::disturb() {
    auto& looks = engine().drawing.looks;
    looks[hiss].set(*this, true, 1);
    require<ChromaticAberrationAnimator>().setEnabled(true);
    while (true) {
        co_await seconds(Random::real(intervalMin, intervalMax));
        looks[failure].set(*this, true, Random::real(0.5f, 1));
        co_await seconds(Random::real(durationMin, durationMax));
        looks[failure].release(*this);
    }
}

// The routine can be stopped in the middle of a failure, before it releases that look, so both
// looks are taken back here.
void SensorBlackoutController::onDisable() {
    disturbance.stop();
    require<ChromaticAberrationAnimator>().setEnabled(false);
    for (const char* look : {hiss, failure}) engine().drawing.looks[look].set(*this, false);
}
