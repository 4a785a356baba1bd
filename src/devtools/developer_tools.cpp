#include "engine/scene/scene.h"
#include "foundation/constants.h"

/// Brings the tools of a scene's developers along. Players never have them.
class DeveloperTools : public Component {
public:
    /// The template of the tools.
    std::string tools;

    void fields(Fields& f) override { f("tools", tools); }
    void onCreate() override {
        if (Constants::isEditorOrDebug) scene().instantiate(tools, {.parent = &object()});
    }
};
static const RegisterComponent<DeveloperTools> registered;
