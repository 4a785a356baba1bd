/*
 * Averages the picture rate over spans of about half a second, and goes on counting while the
 * display is hidden by the player's setting.
 */
#include "menus/fps_counter_controller.h"

#include <chrono>

#include "engine/interface/values.h"
#include "engine/time/next_picture.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<FPSCounterController> registered;

void FPSCounterModel::fields(Fields& f) {
    f("isVisible", isVisible);
    f("text", text);
}

void FPSCounterController::onFrame(float) { model.isVisible = PrefsService::gameSettings().gameplay.enableFpsCounter; }

/// Counts by the player's own clock: a slow machine skips frames of the game.
Routine FPSCounterController::count() {
    using Clock = std::chrono::steady_clock;
    constexpr double interval = 0.5;
    auto since = Clock::now();
    for (int pictures = 1;; ++pictures) {
        co_await nextPicture();
        const double passed = std::chrono::duration<double>(Clock::now() - since).count();
        if (passed < interval) continue;
        // With 25 pictures in 0.5 seconds this reads "50.0 fps (20 ms)". It divides by the time
        // that really passed, which may be longer than the interval.
        model.text =
            ui::formatted(pictures / passed, "0.0") + " fps (" + ui::formatted(1000 * passed / pictures, "0") + " ms)";
        since = Clock::now();
        // The step of the loop makes it 1 again for the next picture.
        pictures = 0;
    }
}
