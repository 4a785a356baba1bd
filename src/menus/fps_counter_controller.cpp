#include <chrono>

#include "engine/interface/ui_controller.h"
#include "engine/interface/values.h"
#include "engine/time/next_picture.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"

struct FPSCounterModel {
    bool isVisible = false;
    std::string text;
    void fields(Fields& f) {
        f("isVisible", isVisible);
        f("text", text);
    }
};

/// How many pictures a second the player gets, on every screen, while he has that set.
class FPSCounterController : public UIController<FPSCounterModel> {
public:
    FPSCounterController() : UIController("FrameRate") {}
    void onStart() override { count(); }
    void onFrame(float) override { model.isVisible = PrefsService::gameSettings().gameplay.enableFpsCounter; }

private:
    /// By the player's own clock: a slow machine skips frames of the game.
    Routine count() {
        using Clock = std::chrono::steady_clock;
        constexpr double interval = 0.5;
        auto since = Clock::now();
        for (int pictures = 1;; ++pictures) {
            co_await nextPicture();
            const double passed = std::chrono::duration<double>(Clock::now() - since).count();
            if (passed < interval) continue;
            model.text = ui::formatted(pictures / passed, "0.0") + " fps (" +
                         ui::formatted(1000 * passed / pictures, "0") + " ms)";
            since = Clock::now();
            pictures = 0;
        }
    }
};
static const RegisterComponent<FPSCounterController> registered;
