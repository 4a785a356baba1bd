#pragma once

#include "engine/interface/ui_controller.h"

/// What covers the screen while a scene is made ready. It is shown while its object is active.
class LoadingScreenViewHolder : public UIController<NoModel> {
public:
    LoadingScreenViewHolder() : UIController("LoadingScreen") {}
    void onDisable() override;
};
