/*
 * Makes pointers from the places the mission has set or, without these, from the listed objectives
 * that have a location. A chosen pointer becomes the waypoint of the selected unit, if there is
 * one.
 */
#include "battle_ui/displays/objective_pointer_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/player_command.h"

static const RegisterComponent<ObjectivePointerController> registered;

std::vector<Pointer> ObjectivePointerController::wanted() {
    std::vector<Pointer> pointers;
    // A list that is present but empty still counts as set: it turns the screen indicators off and
    // keeps the objectives' own pointers away.
    screenIndicatorsOff.set(*this, objectiveLocations.has_value());
    if (objectiveLocations) {
        for (Vector3 place : *objectiveLocations) pointers.push_back({.place = place, .kind = PointerKind::Primary});
    } else if (auto* list = ObjectiveUIController::instance()) {
        for (const Objective& objective : list->data())
            if (objective.location)
                pointers.push_back(
                    {.place = *objective.location,
                     .kind = objective.type == ObjectiveType::Primary ? PointerKind::Primary : PointerKind::Secondary});
    }
    return pointers;
}

void ObjectivePointerController::choose(const Pointer& pointer) {
    PlayerCommand& command = PlayerCommand::current();
    if (PlayerUnit* unit = command.selectedUnit()) command.setWaypoint(*unit, pointer.point());
}
