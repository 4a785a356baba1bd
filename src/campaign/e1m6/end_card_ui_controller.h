#pragma once

#include "engine/interface/ui_controller.h"

struct EndCardModel {
    void fields(Fields&) {}
};

/// The last picture of an episode. The component is off until then.
class EndCardUIController : public UIController<EndCardModel> {
public:
    EndCardUIController() : UIController("EndCard") {}
    void onEnable() override;
};
