#include "battle_ui/controls/touch_input_controller.h"

#include <algorithm>

#include "battle_ui/battle_pointer.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/movement_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_stage.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "combat/time_scale_service.h"
#include "foundation/constants.h"

static const RegisterComponent<TouchInputController> registered;

void TouchInputController::fields(Fields& f) {
    f("holdStartTime", holdStartTime);
    f("holdEndTime", holdEndTime);
    f("tapMaxDist", tapMaxDist);
    f("holdMaxDist", holdMaxDist);
    f("pinchZoomMultiplier", pinchZoomMultiplier);
}

void TouchInputController::onStart() { engine().input.fingers.swiped.subscribe(*this, &TouchInputController::swipe); }

void TouchInputController::swipe(const Finger& finger) {
    const bool isPlayed = running() && Constants::isMobilePlatform() && BattleStage::isFought() &&
                          !engine().input.touchOff.held() && TimeScaleService::timeScale() > 0;
    const bool isForOthers = finger.startedOverInterface || finger.overInterface ||
                             PlayerCommand::current().isInMovementMode() ||
                             battleUI<WeaponSelectUIController>().isOverlayVisible();
    if (isPlayed && !isForOthers)
        onSwipeGesture.raise(finger.movedSinceDown.x < 0 ? SwipeDirection::Left : SwipeDirection::Right);
}

void TouchInputController::onFrame(float) {
    const Input& input = engine().input;
    if (!Constants::isMobilePlatform() || input.touchOff.held()) return dropGesture();
    std::vector<Finger> fingers = input.fingers.all();
    std::erase_if(fingers, [this](const Finger& finger) { return !isInPlay(finger); });
    if (fingers.size() != 1) endHold();
    else if (fingers[0].age == 0) begin(fingers[0]);
    if (const float zoom = fingers.size() == 2 ? input.fingers.spread() - 1 : 0; zoom != 0) {
        BattleCameraService::instance()->applyZoom(zoom * pinchZoomMultiplier);
        dropGesture();
    }
    for (const Finger& finger : fingers) {
        if (gesture && finger.number == gesture->finger) follow(finger);
        if (gesture && finger.lifted) lift(finger, fingers.size() == 1);
    }
}

/// Those that came down on the ice, and the one that draws from a row of the list, or may begin to. As long as that one
/// has not been on the ice, it makes way for any that is.
bool TouchInputController::isInPlay(const Finger& finger) const {
    if (!finger.startedOverInterface) return true;
    const bool isDrawing = gesture && gesture->finger == finger.number;
    if (isDrawing && gesture->strayed >= tapMaxDist) return true;
    const bool isIceTouched = !std::ranges::all_of(engine().input.fingers.all(), &Finger::startedOverInterface);
    return !isIceTouched && (gesture ? isDrawing : finger.age == 0);
}

/// Where it came down, although it may have moved within its first frame.
void TouchInputController::begin(const Finger& finger) {
    dropGesture();
    const Vector2 start = finger.lastPosition;
    const UnitSelectUIController& list = battleUI<UnitSelectUIController>();
    PlayerUnit* unit = nullptr;
    if (finger.startedOverInterface) {
        unit = list.unitOfRowAt(start);
        if (unit) gesture = {finger.number, Kind::DragRow, false};
    } else {
        if (auto point = BattlePointer::project(engine(), start)) unit = list.unitNear(*point);
        gesture = {finger.number, unit ? Kind::DragUnit : Kind::Pan, true};
    }
    if (unit) battleUI<MovementUIController>().beginDrag(*unit);
}

void TouchInputController::follow(const Finger& finger) {
    if (finger.overInterface) return endHold();
    gesture->strayed = std::max(gesture->strayed, length(finger.movedSinceDown));
    const auto point = BattlePointer::project(engine(), finger.position);
    if (gesture->kind == Kind::Pan) BattlePointer::pull(engine(), finger.position - finger.lastPosition);
    if (gesture->kind != Kind::Pan && point && isDrag(finger)) battleUI<MovementUIController>().dragTo(*point);
    if (gesture->mayHold) hold(finger, point);
}

bool TouchInputController::isInPlace(const Finger& finger) const {
    return std::max(std::abs(finger.movedSinceDown.x), std::abs(finger.movedSinceDown.y)) <= holdMaxDist;
}

void TouchInputController::hold(const Finger& finger, std::optional<Vector3> point) {
    TargetUIController& targets = battleUI<TargetUIController>();
    if (!isInPlace(finger)) return endHold();
    if (finger.age > holdStartTime && point)
        targets.onPressAndHoldCallback(finger.age / holdEndTime - holdStartTime, point);
    if (finger.age <= holdEndTime) return;
    targets.onPressAndHoldConfirmCallback();
    endHold();
}

/// Nothing comes of it when another finger than the one of the gesture is lifted, when a row is dropped on the
/// interface, or when the interface has used a tap.
void TouchInputController::lift(const Finger& finger, bool isAlone) {
    const bool isTakenBack = finger.overInterface && (gesture->kind == Kind::DragRow || gesture->strayed < tapMaxDist);
    if (finger.number == gesture->finger && !isTakenBack) {
        const bool isTap =
            isAlone && !finger.overInterface && finger.age < holdStartTime && gesture->strayed < tapMaxDist;
        const bool isClaimed = isTap && BattlePointer::claim(engine(), finger.position);
        if (isTap && !isClaimed) tap(finger.position);
        if (!isClaimed && isDrag(finger)) battleUI<MovementUIController>().endDrag();
    }
    dropGesture();
}

/// In move mode a tap beside the selected unit is the shortest way to draw, and one on another unit selects that.
void TouchInputController::tap(Vector2 pixel) {
    if (!PlayerCommand::current().isInMovementMode()) return attack(pixel);
    if (PlayerUnit* unit = anotherUnit()) {
        lastSelection = clock().realSeconds;
        return PlayerCommand::current().selectUnit(*unit);
    }
    const auto point = BattlePointer::project(engine(), pixel);
    if (point && gesture->kind == Kind::Pan) battleUI<MovementUIController>().setWaypoint(*point, true);
}

/// The one under the finger, unless the player has turned to it already. The second half of a double tap is no order.
PlayerUnit* TouchInputController::anotherUnit() const {
    constexpr double doubleTap = 0.3;
    const PlayerCommand& command = PlayerCommand::current();
    PlayerUnit* unit = battleUI<MovementUIController>().draggedUnit();
    const bool isKnown = unit == command.markedUnit() && !command.areOrdersLate();
    return isKnown && clock().realSeconds - lastSelection > doubleTap ? nullptr : unit;
}

void TouchInputController::attack(Vector2 pixel) {
    PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    const auto goal = BattlePointer::goalAt(engine(), pixel);
    SceneObject* enemy = unit && goal ? unit->targetAt(*goal) : nullptr;
    if (enemy) unit->attack(*enemy);
    else BattlePointer::fire(engine(), pixel);
}

/// In shoot mode a finger that stays where it came down fires, or locks a target, and steers nobody. On an enemy
/// alongside it may slip, too: nobody means to ram him. In move mode it steers the selected unit alone.
bool TouchInputController::isDrag(const Finger& finger) const {
    const bool hasStrayed = gesture->strayed >= tapMaxDist;
    if (PlayerCommand::current().isInMovementMode()) return hasStrayed || !anotherUnit();
    return hasStrayed && !(isInPlace(finger) && BattlePointer::isOverPrey(engine(), finger.position));
}

void TouchInputController::endHold() {
    if (gesture && std::exchange(gesture->mayHold, false)) battleUI<TargetUIController>().onPressAndHoldCallback(0, {});
}

void TouchInputController::dropGesture() {
    if (gesture && !scene().unloading()) {
        endHold();
        battleUI<MovementUIController>().cancelDrag();
    }
    gesture.reset();
}
