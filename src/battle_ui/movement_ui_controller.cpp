/*
 * Passes the player's move orders to the current PlayerCommand, answers them with sounds and
 * marks, and redraws on each late frame what concerns movement on the ice. Orders reach
 * setWaypoint directly, from an offscreen indicator or from a finished drag; the command's answer
 * decides which sound and mark follow. onLateFrame reads the command's state afresh, fills the
 * model and then draws ways, chart and edge. That order matters, because showEdge uses the
 * isChartShown that showChart has just set. The order methods leave only dragged, dragEnd and
 * lastAtEdge behind for the drawing.
 */
#include "battle_ui/movement_ui_controller.h"

#include <algorithm>

#include "battle_ui/battle_pointer.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/ice_grid.h"
#include "battle_ui/controls/waypoint_cursor_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/drawing/ring_renderer.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"

static const RegisterComponent<MovementUIController> registered;

static PlayerCommand& command() { return PlayerCommand::current(); }

MovementUIController::MovementUIController() : UIController("BattleMovement") {
    screen.on("moveMode", [this] { pressModeButton(true); });
    screen.on("shootMode", [this] { pressModeButton(false); });
}

void MovementUIController::fields(Fields& f) {
    UIController::fields(f);
    f("moveModeOverlay", moveModeOverlay);
    f("maxRadiusRing", maxRadiusRing);
    f("dragLine", dragLine);
}

void MovementUIController::onStart() {
    // The overlay takes its radius once, here. The ring gets its own in showEdge each frame,
    // because an aim can borrow it.
    moveModeOverlay->radius = BattleEnvironmentService::current().playerMoveField;
    BattleNews::current().onEdgeReached.subscribe(*this, &MovementUIController::showMaxRadius);
    command().onMovementModeChanged.subscribe(*this, &MovementUIController::onMovementModeChanged);
}

void MovementUIController::onMovementModeChanged(bool isMoveMode) {
    if (PlayerUnit* unit = command().selectedUnit(); unit && isMoveMode)
        engine().effects.play("move_mode", {.position = unit->object().transform.position()});
}

void MovementUIController::pressModeButton(bool isMoveMode) {
    // The mode is compared before and after, so a press that changes nothing, such as the button
    // of the mode already on, stays silent.
    const bool before = command().isInMovementMode();
    command().setMovementMode(isMoveMode);
    if (command().isInMovementMode() != before) playSound(isMoveMode ? "Sound/ui_map_open" : "Sound/ui_attack");
}

void MovementUIController::onMoveButtonKeyPressed() {
    if (!isUsable() || battleUI<WeaponSelectUIController>().isOverlayVisible()) return;
    pressModeButton(!command().isInMovementMode());
}

void MovementUIController::setWaypoint(Vector3 point, bool isSingle) {
    // Late orders are refused here, for the selected unit. The overload below goes by the
    // command's answer alone.
    if (command().areOrdersLate()) return playSound("Sound/ui_not_ready");
    if (PlayerUnit* unit = command().selectedUnit()) setWaypoint(*unit, point, isSingle);
}

void MovementUIController::setWaypoint(PlayerUnit& unit, Vector3 point, bool isSingle) {
    // An empty answer means that no order was given. An end other than the point asked for lights
    // up the edge of the field, and the mark is set at that end, not where the player pointed.
    const auto end = command().setWaypoint(unit, point, isSingle);
    if (!end) return playSound("Sound/ui_not_ready");
    if (*end != point) showMaxRadius();
    engine().effects.play("order_given", {.position = *end});
    // The first waypoint of a way sounds like a move; from the second on, it sounds like an
    // addition.
    playSound(unit.way().size() > 1 ? "Sound/ui_waypoint" : "Sound/ui_move");
    BattleChatterService::play({unit.speaker(), ChatterInfo::Situation::UnitMove});
}

void MovementUIController::onOffscreenIndicatorPressed(Vector3 location) {
    // The unit stops only if orders are still taken. Otherwise a late press would halt it, and
    // setWaypoint would then refuse to send it anywhere.
    if (PlayerUnit* unit = command().selectedUnit(); unit && !command().areOrdersLate()) unit->stop();
    setWaypoint(location, true);
    BattleCameraService::instance()->setCameraDirect(location);
}

void MovementUIController::beginDrag(PlayerUnit& unit) {
    dragged = unit;
    // Until dragTo gives a point there is no end, so merely touching a unit draws no line and
    // gives no order in endDrag.
    dragEnd.reset();
}

void MovementUIController::endDrag() {
    if (dragged && dragEnd) setWaypoint(*dragged, *dragEnd);
    cancelDrag();
}

void MovementUIController::cancelDrag() {
    dragged = nullptr;
    dragEnd.reset();
}

PlayerUnit* MovementUIController::draggedUnit() const { return dragged.get(); }

void MovementUIController::onLateFrame(float) {
    screen.hidden.set(*this, command().isFlagshipLost());
    model.isMoveMode = command().isInMovementMode();
    model.isPickerOpen = battleUI<WeaponSelectUIController>().isOverlayVisible();
    updateLegend();
    showWays();
    showChart();
    showEdge();
}

void MovementUIController::updateLegend() {
    const bool hasMouse = !engine().input.mouseOff.held();
    const PlayerWeaponController* weapons = BattlePointer::flagshipWeapons();
    const PlayerUnit* unit = command().selectedUnit();
    const Aim* aim = command().awaited();
    model.isAiming = aim;
    // The last hint stays in the model when the aim is over; isAiming tells whether it counts.
    if (aim) model.aimHint = aim->hint;
    // An awaited aim claims the next click, so the guns do not get it.
    model.canFire = hasMouse && !model.isAiming && weapons && weapons->isUserInteractionEnabled();
    model.canSteer = hasMouse && unit && command().takesOrders(*unit);
}

void MovementUIController::showWays() {
    model.isDragging = dragged && dragEnd;
    if (model.isDragging) dragLine->show(dragged->object().transform.position(), {&*dragEnd, 1});
    else dragLine->clear();

    // Lines are carried over by unit number. With lines for 1, 2 and 3 and only units 1 and 3
    // left, those two move into the new map, and 2 stays in `former` to be destroyed below.
    auto former = std::exchange(ways, {});
    // When the flagship is lost, the ways of all units go.
    const auto shown = command().isFlagshipLost() ? std::vector<PlayerUnit*>() : command().units();
    for (PlayerUnit* unit : shown) {
        // Taking the line out leaves an empty handle in `former`, so the last loop spares it. A
        // new unit finds an empty one there and gets a fresh line.
        auto& way = ways[unit->number()] = std::exchange(former[unit->number()], nullptr);
        if (!way) way = scene().instantiate("waypoint_line", {.parent = &object()}).get<WaypointCursorController>();
        const Vector3 from = unit->object().transform.position();
        const PlayerUnit::Pursuit pursuit = unit->pursuit();
        // A pursuit is drawn instead of the way, from the unit to where its target is now.
        if (pursuit.whom) way->showPursuit(from, pursuit.whom->transform.position(), pursuit.isAttack);
        else way->show(from, unit->way());
    }
    for (auto& [unit, way] : former)
        if (way) way->object().destroy();
}

static void showReach(const Component& unit, bool ofEachGun, bool ofTheLongest) {
    auto* guns = unit.get<ShipTurretsManager>();
    if (!guns) return;
    guns->visualizeKillboxes(ofEachGun);
    guns->visualizeMaxRange(ofTheLongest);
}

void MovementUIController::showChart() {
    constexpr int flickers = 3;
    const bool isShown = command().isInMovementMode();
    // Goes on only when the mode has changed since the last frame. fullMapInfo therefore counts as
    // it stands at that moment.
    if (std::exchange(isChartShown, isShown) == isShown) return;
    const bool isAllKnown = isShown && BattleView::current().fullMapInfo.held();
    if (auto* registry = ShipInstanceManager::instance())
        for (Faction side : {Faction::Enemy, Faction::Friendly, Faction::Neutral})
            for (ShipController* unit : registry->units(side)) showReach(*unit, isAllKnown, isAllKnown);
    // Comes after the loop over the sides, so that the rule for the player's units has the last
    // word where a unit is in both lists. In move mode without fullMapInfo, they show the reach of
    // each gun, but only the flagship shows its longest.
    for (PlayerUnit* unit : command().units()) showReach(*unit, isShown, isAllKnown || (isShown && unit->isFlagship()));
    // The blink is read against the goal: while the chart opens, isOn shows the overlay; while it
    // closes, isOn hides it. One blink thus serves both directions.
    overlayFlicker.blink(*this, flickers, {.seconds = 0.05, .timeline = Timeline::Real},
                         [this](bool isOn) { moveModeOverlay->setEnabled(isOn == isChartShown); });
}

void MovementUIController::showEdge() {
    constexpr float whilePlanning = 0.5f;
    constexpr double staysSeconds = 2, fadesSeconds = 1;
    // Falls from 3 at the moment of the warning to 1 after two seconds, 0.5 after two and a half
    // and 0 after three, and then below zero. The clamp makes of this a full ring for two seconds
    // and a fade of one.
    const double warning = lastAtEdge ? 1 - (clock().gameSeconds - *lastAtEdge - staysSeconds) / fadesSeconds : 0;
    const Aim* aim = command().awaited();
    // An aim without a finite range leaves the ring at the edge of the field.
    const bool isPlacing = aim && std::isfinite(aim->farthest);
    maxRadiusRing->radius = isPlacing ? aim->farthest : BattleEnvironmentService::current().playerMoveField;
    // While the chart is shown or an aim is placed, the ring never sinks below 0.5; otherwise it
    // may fade to 0, which switches it off.
    maxRadiusRing->colour.w = std::clamp(float(warning), isChartShown || isPlacing ? whilePlanning : 0, 1.f);
    maxRadiusRing->setEnabled(maxRadiusRing->colour.w > 0);
}
