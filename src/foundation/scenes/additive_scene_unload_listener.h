#pragma once

#include "foundation/scenes/scene_loading_service.h"

/// Stands in a scene that steps back while another one is opened over it, as a battle does for the hangar of a
/// freeport. When that other scene is closed, it gives every object at the top of its own scene the active state back
/// that it had.
class AdditiveSceneUnloadListener : public Component {
public:
    /// Remembers the states, before the scene of that number is opened.
    void save(int index);

private:
    void onUnloaded(Scene& scene);

    std::map<Number, bool> activeStates;
    std::string opened;
};
