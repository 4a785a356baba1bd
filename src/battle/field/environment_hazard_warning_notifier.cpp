#include "combat/battle_view.h"
#include "engine/engine.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// Warns the player while his ship is in a hazard: within so many units of this object. He hears when it comes in.
class EnvironmentHazardWarningNotifier : public Component {
public:
    float radius = 0;
    std::string sound;

    void fields(Fields& f) override {
        f("radius", radius);
        f("sound", sound);
    }

    void onFrame(float) override {
        constexpr int framesBetweenLooks = 20;
        if (!clock().everyGameFrames(framesBetweenLooks, ordinal())) return;
        const ShipController* flagship = ShipInstanceManager::flagship();
        bool isInside = flagship && !flagship->isDeadOrDestroyed() &&
                        !flagship->isPointOutsideShip(transform().position(), radius * transform().scale().x);
        BattleView::current().hazards.set(*this, isInside);
        if (!std::exchange(wasInside, isInside) && isInside && !sound.empty())
            engine().sound.play(sound, {.on = flagship->object()});
    }

private:
    bool wasInside = false;
};
static const RegisterComponent<EnvironmentHazardWarningNotifier> registered;
