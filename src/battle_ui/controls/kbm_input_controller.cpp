#include "battle_ui/controls/kbm_input_controller.h"

#include "battle/battle_state_service.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/battle_pointer.h"
#include "battle_ui/controls/movement_ui_controller.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/unit_looks.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "foundation/constants.h"

static const RegisterComponent<KBMInputController> registered;

static constexpr double panLookSeconds = 0.2;

static bool isPickerOpen() { return battleUI().weaponSelectUIController->isOverlayVisible(); }

void KBMInputController::fields(Fields& f) {
    f("pauseKey", pauseKey);
    f("moveToggleKey", moveToggleKey);
    f("prevTargetKey", prevTargetKey);
    f("nextTargetKey", nextTargetKey);
    f("nonDragPanSpeed", nonDragPanSpeed);
}

void KBMInputController::onFrame(float) {
    if (!Constants::isPC()) return;
    Input& input = engine().input;
    if (input.pressed(pauseKey, Input::Always)) onPauseKeyPressed();
    readKeys();
    const bool pointsAtBattle = !input.mouseOff.held();
    if (pointsAtBattle) readMouse();
    input.cursor = {.picture = "Images/Cursors/pointer_" + (pointsAtBattle ? pointerLook() : "normal") + ".svg",
                    .bounds = pointsAtBattle && UnitLooks::isMoveMode() ? Cursor::Window : Cursor::Free};
}

void KBMInputController::onDisable() { engine().input.cursor = {}; }

/// A pop-up has taken the key before it comes here.
void KBMInputController::onPauseKeyPressed() {
    if (isPickerOpen()) battleUI().weaponSelectUIController->dismissPicker();
    else battleUI().pauseUIController->onPauseButtonPressed();
}

void KBMInputController::readKeys() {
    const Input& input = engine().input;
    MovementUIController& movement = *battleUI().movementUIController;
    if (input.pressed(moveToggleKey)) movement.onMoveButtonKeyPressed();
    movement.onMultiWaypointButtonPressed(input.held("shift"));
    if (!BattleStateService::instance()->gameDidStart()) return;
    if (UnitLooks::isMoveMode()) {
        pan({input.held("right") - input.held("left"), input.held("down") - input.held("up")});
    } else if (!isPickerOpen()) {
        if (input.pressed(prevTargetKey)) battleUI().targetUIController->targetPrevEnemy();
        if (input.pressed(nextTargetKey)) battleUI().targetUIController->targetNextEnemy();
    }
}

/// Buttons that go down over the interface do not come here.
void KBMInputController::readMouse() {
    const Input& input = engine().input;
    const auto point = BattlePointer::project(engine(), input.pointer());
    hasPointerMoved |= input.pointer() != Vector2() || input.pointerMoved() != Vector2();

    if (input.pressed("left button")) BattlePointer::click(engine(), input.pointer());
    if (input.pressed("right button") && point)
        battleUI().movementUIController->setWaypoint(*point, !input.held("shift"));
    if (input.wheel().y != 0) turnWheel(input.wheel().y);
    if (!UnitLooks::isMoveMode()) {
        if (input.pressed("middle button") && point) battleUI().targetUIController->confirmPressAndHold(*point);
    } else if (input.held("middle button")) {
        BattlePointer::pull(engine(), input.pointerMoved());
        panLook = "drag_active";
        panLookUntil = clock().realSeconds + panLookSeconds;
    } else if (hasPointerMoved) {
        panAtScreenEdge();
    }
}

void KBMInputController::turnWheel(float notches) {
    constexpr float zoomByNotch = 7.5f;
    if (isPickerOpen()) battleUI().weaponSelectUIController->scrollWeaponList(notches);
    else BattleCameraService::instance()->applyZoom(notches * zoomByNotch);
}

void KBMInputController::panAtScreenEdge() {
    constexpr float band = 0.025f;
    const Vector2 at = engine().input.pointer() / engine().cameras.size;
    const int x = (at.x > 1 - band) - (at.x < band), y = (at.y > 1 - band) - (at.y < band);
    if (!x && !y) return;
    pan({x, y});
    panLook = std::string("edge") +
              (y < 0   ? "_top"
               : y > 0 ? "_bottom"
                       : "") +
              (x < 0   ? "_left"
               : x > 0 ? "_right"
                       : "");
    panLookUntil = clock().realSeconds + panLookSeconds;
}

void KBMInputController::pan(Vector2 direction) {
    if (direction == Vector2()) return;
    BattleCameraService::instance()->panCameraDirect(-direction * nonDragPanSpeed * float(Clock::frameSeconds));
}

std::string KBMInputController::pointerLook() const {
    constexpr int attackPictures = 5, picturesPerSecond = 5;
    if (clock().realSeconds < panLookUntil) return panLook;
    const Input& input = engine().input;
    if (input.pointerOverInterface() || !BattlePointer::isOverEnemy(engine(), input.pointer())) return "normal";
    return "attack_" + std::to_string(int(clock().realSeconds * picturesPerSecond) % attackPictures);
}
