#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct SupportModel {
    bool isShown = false;
    /// Whole points.
    int points = 0;
    /// `points` with what there is of the next one: all of it until that is counted, too.
    float filled = 0;
    /// There are points enough to call something.
    bool isReady = false;
    /// Soon there is no room for more points, and they are lost.
    bool isNearlyFull = false;
    /// The player has chosen a power, and not yet the place.
    bool isPlacing = false;
    void fields(Fields& f);
};

/// The player's support points, and the button that leads to what he can have for them. While he chooses a place, it
/// takes that back.
class SupportPowerUIController : public UIController<SupportModel>, public SceneService<SupportPowerUIController> {
public:
    SupportPowerUIController();

    /// Opens the picker. Whatever waited for a point of the ice does not any more.
    void onSupportPowerButtonPressed();

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void cancelPlacement();
    void countPoint();
};
