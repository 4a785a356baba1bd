#pragma once

#include "engine/interface/ui_controller.h"

struct FPSCounterModel {
    bool isVisible = false;
    std::string text;
    void fields(Fields& f);
};

/// How many pictures a second the player gets, on every screen, while he has that set.
class FPSCounterController : public UIController<FPSCounterModel> {
public:
    FPSCounterController() : UIController("FrameRate") {}
    void onStart() override { count(); }
    void onFrame(float seconds) override;

private:
    Routine count();
};
