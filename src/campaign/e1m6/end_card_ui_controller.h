#pragma once

#include "engine/interface/ui_controller.h"

/// The last picture of an episode. The component is off until then.
class EndCardUIController : public UIController<NoModel> {
public:
    EndCardUIController() : UIController("EndCard") {}
    void onEnable() override;
};
