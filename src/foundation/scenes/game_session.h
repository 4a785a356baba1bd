#pragma once

#include <map>
#include <optional>
#include <string>

#include "foundation/records/mission.h"
#include "foundation/scenes/services.h"

/// What outlives a scene besides the saves and the parameters of the next scene. It lies in the lasting scene, so a new
/// start begins with a new one.
class GameSession : public Component, public PersistentService<GameSession> {
public:
    /// What all battles play from now on. Without one, a scene plays its own.
    std::optional<Mission> missionOverride;
    /// The logo is shown once.
    bool didShowSplash = false;
    /// The clips that chance has chosen last, by their folders.
    std::map<std::string, std::string> lastClips;
};
