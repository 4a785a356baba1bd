#include "engine/scene/component.h"
#include "foundation/constants.h"

/// Removes its object on machines that it is not meant for.
class PlatformObjectDestroy : public Component {
public:
    bool destroyOnPC = false, destroyOnMobile = false;

    void fields(Fields& f) override {
        f("destroyOnPC", destroyOnPC);
        f("destroyOnMobile", destroyOnMobile);
    }
    void onCreate() override {
        if (Constants::isPC() ? destroyOnPC : destroyOnMobile) object().destroy();
    }
};
static const RegisterComponent<PlatformObjectDestroy> registered;
