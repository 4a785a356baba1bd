#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct CruiseModel {
    bool isShown = false, isCruising = false;
    /// How near the selected unit is to cruising, from 0 to 1.
    float progress = 0;
    void fields(Fields& f) {
        f("isShown", isShown);
        f("isCruising", isCruising);
        f("progress", progress);
    }
};

/// Tells whether the selected unit cruises, or will soon: see CruiseService.
class CruiseUIController : public UIController<CruiseModel>, public SceneService<CruiseUIController> {
public:
    CruiseUIController() : UIController("BattleCruise") {}

    void onFrame(float seconds) override;
};
