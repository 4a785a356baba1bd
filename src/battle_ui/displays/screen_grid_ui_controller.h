#pragma once

#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

struct ScreenGridModel {
    Vector2 offset;
    /// Left, top, right and bottom of it, as parts of the screen.
    Vector4 frame{0, 0, 1, 1};
    void fields(Fields& f) {
        f("offset", offset);
        f("frame", frame);
    }
};

/// The faint marks behind all displays, as on the glass of a bridge. They drift and breathe, jump when the flagship is
/// struck, and sway when something large goes up.
class ScreenGridUIController : public UIController<ScreenGridModel>, public SceneService<ScreenGridUIController> {
public:
    ScreenGridUIController() : UIController("BattleGrid") {}

    /// Within so many units of its place, for so many seconds. A new one replaces the old.
    void shake(float amount, float duration);
    /// Farther and faster, until all is as before.
    void sway(Vector2 distance, float frequency, float duration);

    /// In units of the interface, and the seconds of one way there and back.
    Vector2 maxSwayDistance{10, 6};
    float swayFrequency = 9;
    /// Of its size, and the seconds of one breath.
    float minScale = 0.99f, maxScale = 1.03f, scaleFrequency = 7;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// On the way to somewhere and back, over and over, each time to another place.
    template <class T> struct Cycle {
        T goal{};
        double began = 0;
        T at(double now, float length, const std::function<T()>& next);
    };
    Cycle<Vector2> drift;
    Cycle<float> breath;
    float shakeAmount = 0;
    GameTimer shakeEnd, swayEnd;
    Vector2 swayDistance;
    float swayLength = 1;
};
