#pragma once

#include "battle_ui/displays/pointer_controller.h"
#include "foundation/scenes/services.h"

/// Points at the places to which the mission sends the player: those of the objectives that are listed, each in the
/// look of its type. A double tap sends the selected unit there.
class ObjectivePointerController : public PointerController, public SceneService<ObjectivePointerController> {
public:
    /// Instead of the objectives' own: zones to hold, piles to search. They have arrows on the ring only.
    std::optional<std::vector<Vector3>> objectiveLocations;

private:
    std::vector<Pointer> wanted() override;
    void choose(const Pointer& pointer) override;
};
