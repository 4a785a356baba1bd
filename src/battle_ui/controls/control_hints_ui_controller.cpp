/*
 * Decides late in each frame whether the hints for steering and firing are shown, and moves the
 * line and the hand of the steering hint. onStart() marks both lessons as learnt for a player with
 * enough time in battle. After that the two flags can only become true, so a hint that has done
 * its work does not return in this battle.
 */
#include "battle_ui/controls/control_hints_ui_controller.h"

#include <algorithm>

#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/movement_ui_controller.h"
#include "battle_ui/controls/waypoint_cursor_controller.h"
#include "battle_ui/displays/unit_looks.h"
#include "combat/battle_tracking_service.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/time/tween.h"
#include "foundation/constants.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<ControlHintsUIController> registered;

void ControlHintsUIController::fields(Fields& f) {
    UIController::fields(f);
    f("line", line);
    f("hand", hand);
    f("newForSeconds", newForSeconds);
}

void ControlHintsUIController::onStart() {
    hasSteered = hasFired = PrefsService::playerProfile().stats.totalGametime >= newForSeconds;
}

void ControlHintsUIController::onLateFrame(float) {
    const PlayerCommand& command = PlayerCommand::current();
    const PlayerUnit* unit = command.selectedUnit();
    const bool mayShow = unit && isUIVisible() && !engine().input.mouseOff.held() &&
                         !command.isAnyAwaitingInteraction() && !battleUI<MovementUIController>().draggedUnit();
    // A way counts only while hints may be shown, so one that is still being dragged does not end
    // the lesson yet.
    hasSteered |= mayShow && !unit->way().empty();
    hasFired |= !BattleTrackingService::instance()->session.projectilesFired.empty();

    const PlayerWeaponController* weapons = UnitLooks::flagshipWeapons();
    const bool mayFire = weapons && weapons->isUserInteractionEnabled() && !command.isInMovementMode();
    model.fireAt = mayShow && !hasFired && mayFire ? command.target() : nullptr;
    // The unit may be null, but mayShow has ruled that out before it is used here and in the call
    // below.
    model.steerAt = mayShow && !hasSteered && command.takesOrders(*unit) ? hand : nullptr;
    if (model.steerAt) showSteering(*unit);
    else line->clear();
}

/// Past the target, or without one past the bow, so it is always in the picture. A finger draws the line, where a mouse
/// only clicks at its end.
void ControlHintsUIController::showSteering(const PlayerUnit& unit) {
    constexpr float degreesAside = 35, farByHeight = 0.27f;
    constexpr double drawnIn = 1.1, againAfter = 2;
    const Vector3 from = unit.transform().position();
    const SceneObject* target = PlayerCommand::current().target();
    // The height is taken out, so that a target above or below the ice does not tilt the way.
    const Vector3 ahead =
        target ? (target->transform.position() - from) * Vector3(1, 0, 1) : unit.transform().forward();
    // The length grows with the height of the eye, so the hint looks about equally long at each
    // zoom: from a height of 100 it is 27 long.
    const Vector3 way =
        aroundAxis(upward, degreesAside) * normalized(ahead) * engine().cameras.view().eye.position.y * farByHeight;
    // Runs from 0 to 1 in 1.1 seconds, then rests at 1 until the 2 seconds are over: 0.55 gives a
    // half, 1.5 gives 1.
    const float drawn = float(std::min(1., std::fmod(clock().realSeconds, againAfter) / drawnIn));
    const Vector3 to = from + way * (Constants::isMobilePlatform() ? along(Curve::QuadraticInOut, drawn) : 1);
    line->show(from, {&to, 1});
    hand->transform.setPosition({to.x, 0, to.z});
}
