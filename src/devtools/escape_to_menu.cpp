#include "foundation/constants.h"
#include "foundation/scenes/scene_loading_service.h"

/// The way out of a scene that has no menu of its own: Esc leads to the main menu.
class EscapeToMenu : public Component {
public:
    void onFrame(float) override {
        if (engine().input.pressed("escape")) SceneLoadingService::instance()->loadScene(Constants::Scene::MenuScene);
    }
};
static const RegisterComponent<EscapeToMenu> registered;
