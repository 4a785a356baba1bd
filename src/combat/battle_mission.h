#pragma once

#include "engine/scene/component.h"
#include "foundation/records/mission.h"
#include "foundation/scenes/services.h"

/// The mission that is being fought, for the rules that depend on it. Who picks it and sets its stage is the
/// MissionConfigService, which is one.
class BattleMission : public Component, public SceneService<BattleMission> {
public:
    /// This battle's own copy: scripts may change it.
    Mission missionConfig;

    /// As headings show it. Most battles of a run have no name of their own, but that of their sector.
    std::string missionName() const;

    /// Unknown without a mission.
    static MissionDifficulty difficulty() {
        return instance() ? instance()->missionConfig.difficulty : MissionDifficulty::Unknown;
    }
};
