#pragma once

#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

struct ScreenGridModel {
    Vector2 offset;
    /// Left, top, right and bottom of the marks, as parts of the screen.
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

    /// Lets the marks jump within so many units of their place, for so many seconds. A new shake replaces the old one.
    void shake(float amount, float duration);
    /// Lets the marks drift farther and faster for `duration` seconds. The frequency is the seconds of one way there
    /// and back.
    void sway(Vector2 distance, float frequency, float duration);

    /// How far the marks drift, in units of the interface.
    Vector2 maxSwayDistance{10, 6};
    /// The seconds of one drift there and back.
    float swayFrequency = 9;
    /// Between which parts of their size the marks breathe.
    float minScale = 0.99f, maxScale = 1.03f;
    /// The seconds of one breath.
    float scaleFrequency = 7;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    /// A way to somewhere and back, over and over, each time to another place.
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
