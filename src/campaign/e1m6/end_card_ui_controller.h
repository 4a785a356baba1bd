#pragma once

#include "engine/interface/ui_controller.h"

struct EndCardModel {
    bool isRead = false;
    void fields(Fields& f) { f("isRead", isRead); }
};

/// The last picture of an episode. The component is off until then. Once its words are read, the night behind
/// them stays for the results.
class EndCardUIController : public UIController<EndCardModel> {
public:
    EndCardUIController() : UIController("EndCard") {}
    void onEnable() override;
};
