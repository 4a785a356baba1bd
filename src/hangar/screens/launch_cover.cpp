#include "engine/interface/ui_controller.h"

struct LaunchCoverModel {
    void fields(Fields&) {}
};

/// Lies over the whole hangar while the ship sets out, so that nothing can be changed any more.
class LaunchCover : public UIController<LaunchCoverModel> {
public:
    LaunchCover() : UIController("LaunchCover") {}
};
static const RegisterComponent<LaunchCover> registered;
