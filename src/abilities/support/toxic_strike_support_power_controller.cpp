#include "abilities/support/strike_support_power_controller.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"

/// The first of its missiles leaves something at the point that stays for a while.
class ToxicStrikeSupportPowerController : public StrikeSupportPowerController {
public:
    std::string toxicHazard = "toxic_hazard";
    float hazardDuration = 3;  // seconds

    void fields(Fields& f) override {
        StrikeSupportPowerController::fields(f);
        f("toxicHazard", toxicHazard);
        f("hazardDuration", hazardDuration);
    }

protected:
    void onMslExplode(Vector3 location, bool isFirst) override {
        if (isFirst) scene().instantiate(toxicHazard, {.position = location}).destroyAfter(hazardDuration);
    }
};
static const RegisterComponent<ToxicStrikeSupportPowerController> registered;
