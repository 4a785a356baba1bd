/*
 * Turns the player's wishes to move into orders for units, and draws the result. Clicks, arrows at
 * the edge of the screen and finished drags all end in order(), which refuses or bounds the point,
 * gives the feedback and sends the unit on its new way. The mode is changed in setMovementMode(),
 * which tells the camera and the listeners. Nothing is drawn at that moment: on each late frame
 * the ways, the chart and the edge of the field are brought in line with the units, the mode and
 * the time of the last warning.
 */
#include "battle_ui/controls/movement_ui_controller.h"

#include <algorithm>

#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/ice_grid.h"
#include "battle_ui/controls/waypoint_cursor_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/math/random.h"
#include "weapons/ship_turrets_manager.h"

static const RegisterComponent<MovementUIController> registered;

static PlayerCommand& command() { return PlayerCommand::current(); }

MovementUIController::MovementUIController() : UIController("BattleMovement") {
    screen.on("moveMode", [this] { pressModeButton(true); });
    screen.on("shootMode", [this] { pressModeButton(false); });
}

void MovementUIController::fields(Fields& f) {
    UIController::fields(f);
    f("randomElevationMin", randomElevationMin);
    f("randomElevationMax", randomElevationMax);
    f("moveModeOverlay", moveModeOverlay);
    f("maxRadiusRing", maxRadiusRing);
    f("dragLine", dragLine);
}

void MovementUIController::onStart() {
    moveModeOverlay->radius = maxRadiusRing->radius = BattleEnvironmentService::instance()->playerMoveField;
    BattleNews& news = BattleNews::current();
    news.onEdgeReached.subscribe(*this, &MovementUIController::showMaxRadius);
    news.onFlagshipLost.subscribe(*this, [this] { setMovementMode(false); });
    news.onPlayerEscaping.subscribe(*this, [this] {
        clearAllWayPoints();
        setMovementMode(false);
    });
}

void MovementUIController::setMovementMode(bool isMoveMode) {
    BattleCameraService& camera = *BattleCameraService::instance();
    // Leaves before anything is changed, so that the model, the camera and the listeners stay in
    // step. A caller cannot count on the mode having been taken.
    if (camera.isBlending()) return;
    model.isMoveMode = isMoveMode;
    camera.setMoveMode(isMoveMode);
    onMovementModeChanged.raise(isMoveMode);

    if (PlayerUnit* unit = command().selectedUnit(); unit && isMoveMode)
        engine().effects.play("move_mode", {.position = unit->transform().position()});
}

void MovementUIController::pressModeButton(bool isMoveMode) {
    // The call below may be refused, or may ask for the mode that is on already. Comparing before
    // and after keeps both cases silent.
    const bool before = isInMovementMode();
    setMovementMode(isMoveMode);
    if (isInMovementMode() != before) playSound(isMoveMode ? "Sound/ui_map_open" : "Sound/ui_attack");
}

void MovementUIController::onMoveButtonKeyPressed() {
    if (!isUsable() || battleUI().weaponSelectUIController->isOverlayVisible()) return;
    pressModeButton(!isInMovementMode());
}

bool MovementUIController::takesOrders(const PlayerUnit& unit) const { return !ordersOff.held() && unit.takesOrders(); }

void MovementUIController::setWaypoint(Vector3 point, bool isSingle) {
    PlayerUnit* unit = command().selectedUnit();
    if (!unit) return;
    if (isSingle) setSingleWaypoint(point, *unit);
    else addMultiWaypoint(point, *unit);
}

// With nothing before it, the point becomes the whole way, and the limit on the count cannot
// refuse it.
void MovementUIController::setSingleWaypoint(Vector3 point, PlayerUnit& unit) { order(unit, {}, point); }

void MovementUIController::addMultiWaypoint(Vector3 point, PlayerUnit& unit) { order(unit, unit.way(), point); }

void MovementUIController::order(PlayerUnit& unit, std::span<const Vector3> before, Vector3 point) {
    // The limit is checked before the point is added: a way of 19 still takes its 20th, and a way
    // of 20 is refused.
    if (!takesOrders(unit) || before.size() >= maxMultiWaypointCount) return playSound("Sound/ui_not_ready");
    std::vector<Vector3> way(before.begin(), before.end());
    way.push_back(BattleEnvironmentService::instance()->getClosestPointInPlayerMoveField(point));
    // A point that comes back changed was not in the field as asked. This has to be tested before
    // the heights are drawn below, which would make the points differ anyway.
    if (way.back() != point) showMaxRadius();
    engine().effects.play("order_given", {.position = way.back()});
    // It is the length of the new way that counts, so a point added to an empty way sounds like a
    // single order.
    playSound(way.size() == 1 ? "Sound/ui_move" : "Sound/ui_waypoint");
    BattleChatterService::play({unit.speaker(), ChatterInfo::Situation::UnitMove});
    for (Vector3& waypoint : way) waypoint.y = Random::real(randomElevationMin, randomElevationMax);
    unit.go(way);
}

void MovementUIController::onOffscreenIndicatorPressed(Vector3 location) {
    if (PlayerUnit* unit = command().selectedUnit()) unit->stop();
    setWaypoint(location, true);
    BattleCameraService::instance()->setCameraDirect(location);
}

void MovementUIController::clearAllWayPoints() {
    // Without this, a finger still on the screen would send its unit off again when it lets go.
    cancelDrag();
    for (PlayerUnit* unit : command().units()) unit->stop();
}

void MovementUIController::beginDrag(PlayerUnit& unit) {
    dragged = unit;
    // A hold that never moves leaves this empty, and endDrag() then sends nobody.
    dragEnd.reset();
}

void MovementUIController::endDrag() {
    if (dragged && dragEnd) setSingleWaypoint(*dragEnd, *dragged);
    cancelDrag();
}

void MovementUIController::cancelDrag() {
    dragged = nullptr;
    dragEnd.reset();
}

PlayerUnit* MovementUIController::draggedUnit() const { return dragged.get(); }

void MovementUIController::onLateFrame(float) {
    showWays();
    // Must come before showEdge(), which reads the isChartShown that is set here.
    showChart();
    showEdge();
}

void MovementUIController::showWays() {
    if (dragged && dragEnd) dragLine->show(dragged->transform().position(), {&*dragEnd, 1});
    else dragLine->clear();

    // The map is built anew from the units of now. Lines that exist are moved over and leave null
    // behind, so what is not null in the former map at the end belongs to units that are gone.
    auto former = std::exchange(ways, {});
    for (PlayerUnit* unit : command().units()) {
        auto& way = ways[unit->number()] = std::exchange(former[unit->number()], nullptr);
        if (!way) way = scene().instantiate("waypoint_line", {.parent = &object()}).get<WaypointCursorController>();
        // While the screen is hidden the line gets an empty way, but is kept for later.
        way->show(unit->transform().position(), isUIVisible() ? unit->way() : std::span<const Vector3>());
    }
    for (auto& [unit, way] : former)
        if (way) way->object().destroy();
}

/// It goes with the rest of the screen, as in a cut-scene.
void MovementUIController::showChart() {
    constexpr int flickers = 3;
    const bool isShown = isInMovementMode() && isUIVisible();
    // Goes on only in the frame in which the chart opens or closes; otherwise the flicker would
    // start again each frame.
    if (std::exchange(isChartShown, isShown) == isShown) return;
    for (PlayerUnit* unit : command().units())
        if (auto* guns = unit->get<ShipTurretsManager>()) {
            guns->visualizeKillboxes(isShown);
            if (unit->isFlagship()) guns->visualizeMaxRange(isShown);
        }
    // One blink serves both directions: while the chart opens, "on" shows the grid, and while it
    // closes, "on" hides it.
    overlayFlicker.blink(*this, flickers, {.seconds = 0.05, .timeline = Timeline::Real},
                         [this](bool isOn) { moveModeOverlay->setEnabled(isOn == isChartShown); });
}

void MovementUIController::showEdge() {
    constexpr float inMoveMode = 0.5f;
    constexpr double staysSeconds = 2, fadesSeconds = 1;
    // Full for two seconds, then down to nothing within one: 2.5 seconds after the warning this is
    // 0.5, after 3 it is 0. The clamp below cuts the larger values of the first seconds to 1, and
    // in move mode lets the ring fall no lower than 0.5.
    const double warning =
        lastAtEdge && isUIVisible() ? 1 - (clock().gameSeconds - *lastAtEdge - staysSeconds) / fadesSeconds : 0;
    maxRadiusRing->colour.w = std::clamp(float(warning), isChartShown ? inMoveMode : 0, 1.f);
    maxRadiusRing->setEnabled(maxRadiusRing->colour.w > 0);
}
