#include "engine/interface/ui_controller.h"
#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"

struct OutlawsContext {
    bool isOutlaws = false, isOneShot = false;
    void fields(Fields& f) {
        f("isOutlaws", isOutlaws);
        f("isOneShot", isOneShot);
    }
};

/// For developers: shows at the top of the screen that the game is inside an Outlaws run, because that decides which
/// saves it reads and writes.
class OutlawsContextLabel : public UIController<OutlawsContext> {
public:
    OutlawsContextLabel() : UIController("OutlawsContext") {}

    void onStart() override {
        if (!Constants::isEditorOrDebug) return object().setActive(false);
        every(
            *this, 1,
            [this] {
                model = {SceneLoadingService::isOutlawsContext(), SceneLoadingService::isOutlawsOneShotContext()};
            },
            Timeline::Real);
    }
};

static const RegisterComponent<OutlawsContextLabel> registered;
