#pragma once

#include "engine/interface/ui_controller.h"

struct LoadingScreen {
    std::string title, progress, image;
    bool enableProgressText = true, enableImage = false;
    float backgroundOpacity = 1;

    void fields(Fields& f) {
        f("title", title);
        f("progress", progress);
        f("image", image);
        f("enableProgressText", enableProgressText);
        f("enableImage", enableImage);
        f("backgroundOpacity", backgroundOpacity);
    }
};

/// What covers the screen while a scene is made ready: a title, how far it is, and perhaps a picture. It is shown while
/// its object is active.
class LoadingScreenViewHolder : public UIController<LoadingScreen> {
public:
    LoadingScreenViewHolder() : UIController("LoadingScreen") {}
    void reset() { model = {}; }
};
