#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct AuxPowerModel {
    bool isShown = false;
    /// The reactor gives nothing.
    bool isOff = false;
    int current = 0, most = 0;
    float ratio = 0;
    void fields(Fields& f) {
        f("isShown", isShown);
        f("isOff", isOff);
        f("current", current);
        f("most", most);
        f("ratio", ratio);
    }
};

/// The power that the flagship has for its modules.
class AuxPowerUIController : public UIController<AuxPowerModel>, public SceneService<AuxPowerUIController> {
public:
    AuxPowerUIController() : UIController("BattlePower") {}

    void onFrame(float seconds) override;
};
