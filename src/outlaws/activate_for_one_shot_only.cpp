#include "engine/time/clock.h"
#include "foundation/scenes/scene_loading_service.h"

/// Its object is there only while a one-shot run is played. Once it has gone, somebody else has to show it again.
class ActivateForOneShotOnly : public Component {
public:
    void onCreate() override { decide(); }
    void onEnable() override { decide(); }
    void onFrame(float) override {
        constexpr int framesBetweenLooks = 60;
        if (clock().everyFrames(framesBetweenLooks)) decide();
    }

private:
    void decide() { object().setActive(SceneLoadingService::isOutlawsOneShotContext()); }
};
static const RegisterComponent<ActivateForOneShotOnly> registered;
