#include "battle_ui/controls/kbm_input_controller.h"

#include "battle_ui/battle_pointer.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/marks/objective_pointer_controller.h"
#include "battle_ui/movement_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "battle_ui/photo/free_camera_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_stage.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"
#include "ships/player_target.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<KBMInputController> registered;

static constexpr double panLookSeconds = 0.2;

static bool isPickerOpen() { return battleUI<WeaponSelectUIController>().isOverlayVisible(); }
static bool isMoveMode() { return PlayerCommand::current().isInMovementMode(); }

void KBMInputController::fields(Fields& f) { f("nonDragPanSpeed", nonDragPanSpeed); }

void KBMInputController::onStart() {
    if (auto* camera = BattleCameraService::instance())
        camera->onMoveModeCentred.subscribe(*this, [this] { hasPointerMoved = false; });
}

void KBMInputController::onFrame(float) {
    Input& input = engine().input;
    if (input.pressed("pause", Input::Always)) onPauseKeyPressed();
    if (!Constants::isPC()) return;
    readKeys();
    const bool pointsAtBattle = !input.mouseOff.held() && !input.pointerOverInterface();
    PlayerCommand::current().pointedAt =
        pointsAtBattle ? BattlePointer::project(engine(), input.pointer()) : std::nullopt;
    if (!input.mouseOff.held()) readMouse();
    showPointer();
}

void KBMInputController::onDisable() { engine().input.cursor.set(*this, false); }

/// A pop-up has taken the key before it comes here.
void KBMInputController::onPauseKeyPressed() {
    if (PlayerCommand::current().isAnyAwaitingInteraction()) PlayerCommand::current().cancelAwaited();
    else if (isPickerOpen()) battleUI<WeaponSelectUIController>().dismissPicker();
    else battleUI<PauseMenuUIController>().onPauseButtonPressed();
}

/// The key for waypoints is part of a click, so it works as long as the mouse does.
static bool isAddingWaypoints(const Input& input) { return input.held("waypoints", Input::Always); }

void KBMInputController::readKeys() {
    const Input& input = engine().input;
    MovementUIController& movement = battleUI<MovementUIController>();
    if (input.pressed("moveMode")) movement.onMoveButtonKeyPressed();
    movement.onMultiWaypointButtonPressed(isAddingWaypoints(input));
    if (!BattleStage::isFought()) return;
    if (isMoveMode()) {
        pan({input.held("right") - input.held("left"), input.held("down") - input.held("up")});
    } else if (!isPickerOpen()) {
        if (input.pressed("previousTarget")) PlayerTarget::previous();
        if (input.pressed("nextTarget")) PlayerTarget::next();
    }
}

/// An arrow at the edge of the screen stands for what it points at.
static std::optional<Vector3> arrowUnderMouse() {
    for (const PointerController* arrows : std::initializer_list<PointerController*>{
             ObjectivePointerController::instance(), EnemyShipPointerController::instance()})
        if (const Pointer* arrow = arrows ? arrows->underMouse() : nullptr) return arrow->point();
    return std::nullopt;
}

/// Buttons that go down over the interface do not come here.
void KBMInputController::readMouse() {
    const Input& input = engine().input;
    const auto point = BattlePointer::project(engine(), input.pointer());
    hasPointerMoved |= input.pointerMoved() != Vector2();

    readLeftButton(point);
    if (input.pressed("right button")) {
        const bool isSingle = !isAddingWaypoints(input);
        auto goal = arrowUnderMouse();
        if (!goal) goal = isSingle ? BattlePointer::goalAt(engine(), input.pointer()) : point;
        if (goal) battleUI<MovementUIController>().setWaypoint(*goal, isSingle);
    }
    if (input.wheel().y != 0) turnWheel(input.wheel().y);
    if (!isMoveMode()) {
        if (input.pressed("middle button"))
            if (const auto place = BattlePointer::aimAt(engine(), input.pointer()))
                battleUI<TargetUIController>().confirmPressAndHold(*place);
    } else if (input.held("middle button") || (chartPress && chartPress->isPull)) {
        BattlePointer::pull(engine(), input.pointerMoved());
        panLook = "drag_active";
        panLookUntil = clock().realSeconds + panLookSeconds;
    } else if (hasPointerMoved && !edgePanOff.held()) {
        panAtScreenEdge();
    }
}

static void click(Engine& engine, Vector2 pixel) {
    if (!BattlePointer::claim(engine, pixel)) BattlePointer::fire(engine, pixel);
}

/// In move mode a press may become a pull, so a click counts when it is let go. Anywhere else it counts at once.
void KBMInputController::readLeftButton(std::optional<Vector3> point) {
    constexpr float longestSlip = 0.025f;  // of a click, in heights of the picture
    const Input& input = engine().input;
    const bool isHeld = input.held("left button");
    if (!isHeld && !input.released("left button")) chartPress.reset();  // it was let go in a cut-scene
    if (input.pressed("left button")) {
        endChartPress();  // a hasty hand lets go and presses again within one frame
        if (isMoveMode() && point) chartPress = {*point, input.pointer()};
        else click(engine(), input.pointer());
    }
    if (chartPress)
        chartPress->isPull |= distance(input.pointer(), chartPress->pixel) > longestSlip * engine().cameras.size.y;
    if (!isHeld || !isMoveMode()) endChartPress();
}

/// A click is for the point that was pressed, wherever that is seen by now.
void KBMInputController::endChartPress() {
    const auto press = std::exchange(chartPress, std::nullopt);
    if (press && !press->isPull) click(engine(), engine().cameras.view().placeOf(press->point).pixel);
}

void KBMInputController::turnWheel(float notches) {
    constexpr float zoomByNotch = 7.5f;
    if (isPickerOpen()) battleUI<WeaponSelectUIController>().scrollWeaponList(notches);
    else BattleCameraService::instance()->applyZoom(notches * zoomByNotch);
}

/// The picture moves when the mouse is at the edge of the screen. But what can be pressed there, such as an arrow,
/// stays under the mouse.
void KBMInputController::panAtScreenEdge() {
    constexpr float band = 0.025f;
    const Vector2 pointer = engine().input.pointer(), at = pointer / engine().cameras.size;
    if (engine().interface && engine().interface->isAt(pointer)) return;
    const int x = (at.x > 1 - band) - (at.x < band), y = (at.y > 1 - band) - (at.y < band);
    if (!x && !y) return;
    pan({x, y});
    constexpr const char *upAndDown[]{"_top", "", "_bottom"}, *across[]{"_left", "", "_right"};
    panLook = std::string("edge") + upAndDown[y + 1] + across[x + 1];
    panLookUntil = clock().realSeconds + panLookSeconds;
}

void KBMInputController::pan(Vector2 direction) {
    if (direction == Vector2()) return;
    BattleCameraService::instance()->panCameraDirect(-direction * nonDragPanSpeed * float(Clock::frameSeconds));
}

/// Over the ice, whoever waits for the next click says how it looks. Over an enemy it shows whether a missile can
/// leave.
PointerType KBMInputController::pointerType() const {
    const PlayerCommand& command = PlayerCommand::current();
    const Input& input = engine().input;
    if (input.mouseOff.held() || input.pointerOverInterface()) return PointerType::Normal;
    if (const Aim* aim = command.awaited())
        return command.pointedAt && aim->reaches(*command.pointedAt) ? aim->cursor : PointerType::Disabled;
    if (!command.pointedAt || !BattlePointer::isOverPrey(engine(), input.pointer())) return PointerType::Normal;
    PlayerWeaponController* weapons = BattlePointer::flagshipWeapons();
    return weapons && !weapons->canFireAt(*command.pointedAt) ? PointerType::Disabled : PointerType::Attack;
}

/// Some pointers have five pictures, which follow one another.
static std::string pictureOf(PointerType type, double time) {
    constexpr int pictures = 5, picturesPerSecond = 5;
    const std::string number = "_" + std::to_string(int(time * picturesPerSecond) % pictures);
    switch (type) {
    case PointerType::Attack: return "attack" + number;
    case PointerType::Ability: return "ability" + number;
    case PointerType::Guard: return "guard";
    case PointerType::Disabled: return "disabled";
    case PointerType::None: return "none";
    default: return "normal";
    }
}

void KBMInputController::showPointer() {
    const bool pans = clock().realSeconds < panLookUntil && !engine().input.mouseOff.held();
    const std::string picture = pans ? panLook : pictureOf(pointerType(), clock().realSeconds);
    auto* photo = FreeCameraController::instance();
    const bool staysInside = (isMoveMode() && !engine().input.mouseOff.held()) || (photo && photo->isFreeCameraMode());
    engine().input.cursor.set(*this, true,
                              {.picture = "Images/Cursors/pointer_" + picture + ".svg",
                               .bounds = staysInside ? Cursor::Window : Cursor::Free});
}
