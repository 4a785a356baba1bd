#pragma once

#include "engine/interface/ui_controller.h"

struct LoadingScreen {
    void fields(Fields&) {}
};

/// What covers the screen while a scene is made ready. It is shown while its object is active.
class LoadingScreenViewHolder : public UIController<LoadingScreen> {
public:
    LoadingScreenViewHolder() : UIController("LoadingScreen") {}
};
