/*
 * Answers what the displays ask about units: whose they are, what the flagship can tell about
 * them, and how much room they take on the screen. It keeps no state; answers are worked out from
 * the current flagship, selection, target and camera. The tests for the flagship build on one
 * another and decide what `knownTarget` gives away. The functions for signs share `scaleOnScreen`,
 * `upOnIce` and `reachUnder`, so places on the ice and heights on the screen follow from the same
 * outline of the hull.
 */
#include "battle_ui/unit_looks.h"

#include <limits>

#include "battle_ui/controls/unit_select_ui_controller.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/drawing/model_renderer.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

namespace UnitLooks {

/// A frame is no dot, and takes no more than half the screen.
static constexpr float leastReach = 16, mostReach = 180;

bool isFlagshipSelected() {
    const PlayerUnit* selected = PlayerCommand::current().selectedUnit();
    // No selection at all counts as the flagship, provided that there is one.
    return ShipInstanceManager::flagship() && (!selected || selected->isFlagship());
}

bool isFlagshipShown() {
    auto* list = UnitSelectUIController::instance();
    // Without a list the selection alone decides; a list that is there but has no rows hides the
    // displays.
    return isFlagshipSelected() && (!list || list->hasRows());
}

bool isFlagshipBlind() {
    ShipController* ship = ShipInstanceManager::flagship();
    // False when there is no flagship, so whoever needs a living one has to test for it
    // separately, as `knownTarget` does.
    return ship && isOutOfOrder(*ship, SubsystemType::Operations);
}

bool isFlagshipShortSighted() {
    ShipController* ship = ShipInstanceManager::flagship();
    return isFlagshipBlind() || (ship && ship->has(StatusEffect::ImpairOps));
}

ShipController* knownTarget() {
    const ShipController* flagship = ShipInstanceManager::flagship();
    ShipController* unit = PlayerTarget::unit();
    const bool isAimedAt = flagship && !flagship->isDeadOrDestroyed() && unit && !unit->isDeadOrDestroyed();
    const bool isKnown = isAimedAt && !isFlagshipBlind();
    return isKnown && !PlayerCommand::current().isInMovementMode() ? unit : nullptr;
}

ShipController* enemyAt(Vector3 point, float range) {
    ShipInstanceManager* units = ShipInstanceManager::instance();
    return units ? units->findClickedEnemyShip(point, range) : nullptr;
}

bool isMarked(const ShipController& unit) {
    bool isLarge = unit.unitType == UnitType::Ship || unit.unitType == UnitType::Structure;
    return isLarge && !unit.isDeadOrDestroyed() && unit.object().active();
}

Side sideOf(const ShipController& unit) {
    if (unit.isPlayerOwned()) return Side::Ours;
    // A disguised enemy is given out as a friend, so displays that go by the side do not betray
    // it.
    if (unit.isEnemyNPC()) return unit.isDisguised() ? Side::Friend : Side::Enemy;
    return unit.isFriendlyNPC() ? Side::Friend : Side::Nobody;
}

// The test keeps a maximum of 0 from being divided by. Values beyond the range are cut: 120 of 100
// gives 1.
float partOf(float current, float most) { return most > 0 ? std::clamp(current / most, 0.f, 1.f) : 0; }

float hullOf(const ShipController& unit) { return partOf(unit.currentHitPoints(), unit.ship.getMaxHp()); }

std::string modelOf(const ShipController& unit) {
    auto* shape = unit.get<ModelRenderer>();
    return shape ? shape->model : "";
}

float distanceTo(const ShipController& unit) {
    ShipController* ship = ShipInstanceManager::flagship();
    // Without a flagship the answer is 0, too.
    return ship ? distance(ship->transform().position(), unit.transform().position()) : 0;
}

/// How many units of the interface one unit of the ice takes where the ship lies.
static float scaleOnScreen(const ShipController& unit, const View& view) {
    // At a given depth the view is 2 * depth * `halfSize().y` high. With an interface 1080 high, a
    // half size of 0.5 and a depth of 100, that makes 10.8 units for each unit of the ice. The
    // lower limit on the depth covers ships beside or behind the camera. Callers make sure first
    // that there is an interface.
    const float depth = std::max(view.nearest, view.placeOf(unit.transform().position()).depth);
    return unit.engine().interface->size().y / (2 * depth * view.halfSize().y);
}

float reachOnScreen(const ShipController& unit) {
    auto* shape = unit.get<ModelRenderer>();
    if (!shape || !unit.engine().interface) return leastReach;
    const Vector3 half = unit.extent() * unit.transform().scale();
    // The longer half side counts, whichever way the ship is turned. At a scale of 5, a half
    // length of 20 gives 100, while 2 gives 10 and is raised to 16, and 50 gives 250 and is cut to
    // 180.
    const float reach = std::max(half.x, half.z) * scaleOnScreen(unit, unit.engine().cameras.view());
    return std::round(std::clamp(reach, leastReach, mostReach));
}

/// How far the box round a hull reaches from its middle along `up`, where a sign of that half width stands over it.
static float reachUnder(const ShipController& unit, Vector3 up, float halfSign) {
    constexpr float almostLevel = 0.001f;
    const Vector3 ahead = unit.transform().forward(), across = unit.transform().right(), half = unit.extent(),
                  aside = cross(upward, up),
                  corner =
                      ahead * std::copysign(half.z, dot(up, ahead)) + across * std::copysign(half.x, dot(up, across));
    // `corner` is the corner of the box that lies furthest along `up`. The reach is measured on
    // the line through it, but no further aside than the sign is wide, since a corner beyond that
    // does not touch the sign.
    const float column = std::clamp(dot(corner, aside), -halfSign, halfSign);
    auto toSide = [&](Vector3 axis, float halfSide) {
        const float slope = dot(up, axis);
        if (std::abs(slope) < almostLevel) return std::numeric_limits<float>::max();  // the way up never meets it
        // Solves for the distance along `up` at which that line crosses the side of the box facing
        // this way.
        return (halfSide - column * dot(aside, axis) * std::copysign(1.f, slope)) / std::abs(slope);
    };
    // The line leaves the box at the side it meets first. For a hull of half length 40 and half
    // width 8 that is 40 when she points up the screen, and 8 when she lies across it.
    return std::min(toSide(ahead, half.z), toSide(across, half.x));
}

/// How large the name and the bar over a ship are, in units of the interface.
static constexpr float halfBar = 22, signWidth = 60, signHeights[]{3, 27};

static Vector3 upOnIce(const View& view) {
    const Vector3 up = view.eye.rotation * upward;
    // Dropping the height keeps the direction level with the ice; what remains is shorter than 1
    // and has to be normalized again.
    return normalized({up.x, 0, up.z});
}

std::array<Vector3, 6> signPlace(const ShipController& unit, bool isBelow) {
    std::array<Vector3, 6> places;
    places.fill(unit.transform().position());
    if (!unit.engine().interface) return places;
    const View view = unit.engine().cameras.view();
    const float scale = scaleOnScreen(unit, view);
    const Vector3 up = upOnIce(view), aside = cross(upward, up);
    const float reach = reachUnder(unit, up, halfBar / scale);
    size_t next = 0;
    // Two rows of three points. Dividing by the scale turns interface units into those of the ice:
    // at a scale of 3 the rows lie 1 and 9 beyond the hull, with points at -10, 0 and 10 across.
    // The same reach serves below, as the box is symmetrical about its middle.
    for (float height : signHeights)
        for (float part : {-0.5f, 0.f, 0.5f})
            places[next++] += (isBelow ? -up : up) * (reach + height / scale) + aside * (part * signWidth / scale);
    return places;
}

float signHeight(const ShipController& unit) {
    constexpr float mostHeight = 240, roomForName = 32;
    const ui::Interface* interface = unit.engine().interface.get();
    if (!interface) return leastReach;
    const View view = unit.engine().cameras.view();
    const Vector3 up = upOnIce(view), middle = unit.transform().position(),
                  edge = middle + up * reachUnder(unit, up, halfBar / scaleOnScreen(unit, view));
    const float unitsByPixel = interface->size().y / view.size.y, shown = view.placeOf(middle).pixel.y * unitsByPixel,
                height = shown - view.placeOf(edge).pixel.y * unitsByPixel;
    // Pixels count downwards from the upper edge, so `shown` is the room above the middle of the
    // ship. With 100 units of room and a hull reaching 90, the sign stands at 68, which leaves 32
    // for the name.
    return std::clamp(std::min(height, shown - roomForName), leastReach, mostHeight);
}

bool isOutOfOrder(const ShipController& unit, SubsystemType room) {
    return unit.has(troubleOf(room, SubsystemState::Broken));
}

}  // namespace UnitLooks
