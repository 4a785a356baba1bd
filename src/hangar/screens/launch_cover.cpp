#include "engine/interface/ui_controller.h"

/// Lies over the whole hangar while the ship sets out, so that nothing can be changed any more.
class LaunchCover : public UIController<NoModel> {
public:
    LaunchCover() : UIController("LaunchCover") {}
};
static const RegisterComponent<LaunchCover> registered;
