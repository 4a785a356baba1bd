#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct GaugeModel {
    bool isShown = false, hasBar = false;
    std::string text;
    /// How much of the bar is filled, from 0 to 1.
    float part = 0;
    /// The countdown stands above the gauge.
    bool isBelowTimer = false;
    void fields(Fields& f) {
        f("isShown", isShown);
        f("hasBar", hasBar);
        f("text", text);
        f("part", part);
        f("isBelowTimer", isBelowTimer);
    }
};

/// One thing that the mission measures for the player: how near the missiles are, how much of a trap is laid. See
/// missions/frame/gauge.h.
class GaugeUIController : public UIController<GaugeModel>, public SceneService<GaugeUIController> {
public:
    GaugeUIController() : UIController("BattleGauge") {}

    void onFrame(float seconds) override;
};
