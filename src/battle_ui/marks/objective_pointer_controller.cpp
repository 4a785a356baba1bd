/*
 * Gathers what the mission's arrows lead to and leaves the rest to the base class, which places
 * the arrows and comes back to choose() after a double tap. The places come from
 * objectiveLocations when that is set, and otherwise from the listed objectives; guests are added
 * in both cases. While the flagship is short-sighted the list stays empty.
 */
#include "battle_ui/marks/objective_pointer_controller.h"

#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/marks/map_sign.h"
#include "battle_ui/movement_ui_controller.h"
#include "battle_ui/unit_looks.h"
#include "engine/scene/scene.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ObjectivePointerController> registered;

/// In units of the interface. The way to an objective is seen among the arrows of a whole fleet.
static constexpr float ringArrow = 12, objectiveArrow = 20;

static PointerKind kindOf(const Objective& objective) {
    return objective.type == ObjectiveType::Primary ? PointerKind::Primary : PointerKind::Secondary;
}

/// Enemies have pointers of their own.
static bool isEnemy(const SceneObject& target) {
    const auto* unit = target.get<ShipController>();
    return unit && unit->isEnemyNPC();
}

std::vector<Pointer> ObjectivePointerController::wanted() {
    std::vector<Pointer> pointers;
    if (UnitLooks::isFlagshipShortSighted()) return pointers;
    // An empty vector counts as set, too: then no objective has a pointer, and guests alone are
    // left.
    if (objectiveLocations) {
        for (auto [place, size, kind] : *objectiveLocations)
            pointers.push_back({.place = place, .kind = kind, .isOnlyOnRing = true, .size = ringArrow * size});
    } else if (auto* list = ObjectiveUIController::instance()) {
        // A target that is no enemy goes before the objective's places. With an enemy as target,
        // or with none, the places are used.
        for (const Objective& objective : list->data())
            if (objective.target && !isEnemy(*objective.target))
                pointers.push_back({.target = objective.target, .kind = kindOf(objective), .size = objectiveArrow});
            else
                for (Vector3 place : objective.places)
                    pointers.push_back(
                        {.place = place, .kind = kindOf(objective), .size = objectiveArrow, .name = nameOf(place)});
    }
    for (const GuestSign* guest : scene().all<GuestSign>())
        if (guest->isPointedAt || guest->canBeHailed())
            pointers.push_back({.target = guest->object(), .kind = PointerKind::Secondary});
    return pointers;
}

/// Buoys are told apart by their letters.
std::string ObjectivePointerController::nameOf(Vector3 place) {
    // The positions are compared with ==, so a sign lends its label only when it stands at exactly
    // that place.
    for (const MapSign* sign : scene().all<MapSign>())
        if (sign->transform().position() == place) return sign->label;
    return "";
}

void ObjectivePointerController::choose(const Pointer& pointer) {
    battleUI<MovementUIController>().onOffscreenIndicatorPressed(pointer.point());
}
