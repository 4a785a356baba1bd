#pragma once

#include "engine/scene/component.h"

/// While the flagship's sensors are out, the picture hisses, its colours split, and every few seconds it falls apart
/// for a moment.
class SensorBlackoutController : public Component {
public:
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    Routine disturb();

    Routine disturbance;
};
