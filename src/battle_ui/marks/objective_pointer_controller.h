#pragma once

#include "battle_ui/marks/pointer_controller.h"
#include "foundation/scenes/services.h"

/// Points at the places to which the mission sends the player: those of the objectives that are listed, each in the
/// look of its type. A double tap sends the selected unit there.
class ObjectivePointerController : public PointerController, public SceneService<ObjectivePointerController> {
public:
    ObjectivePointerController() : PointerController("tip_pointer_place") {}

    struct Location {
        Location(Vector3 place, float size = 1, PointerKind kind = PointerKind::Primary)
            : place(place), size(size), kind(kind) {}
        Vector3 place;
        /// The size of its arrow: what matters more has a larger one.
        float size;
        PointerKind kind;
    };
    /// Places to point at instead of the objectives' own, such as wrecks to search. They have no arrow at the edge of
    /// the screen.
    std::optional<std::vector<Location>> objectiveLocations;

private:
    std::vector<Pointer> wanted() override;
    std::string nameOf(Vector3 place);
    void choose(const Pointer& pointer) override;
};
