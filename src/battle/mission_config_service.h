#pragma once

#include "foundation/records/mission.h"
#include "foundation/scenes/services.h"

class ShipInstanceManager;

/// The battle's mission, and the way to its units.
class MissionConfigService : public Component, public SceneService<MissionConfigService> {
public:
    Mission missionConfig;
    /// On the same object.
    ShipInstanceManager& shipManager() const;

    void fields(Fields& f) override { f("missionConfig", missionConfig); }
};
