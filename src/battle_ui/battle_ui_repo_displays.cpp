/*
 * Carries what the battle reports to the displays on the screen: blows and troubles, signs and
 * crates, the way to escape and the choice of a target. findDisplays() has to fill the members
 * first. The calls that need a display check for it, so a screen that lacks one just shows nothing
 * there. An explosion needs none of them, because it shakes the live camera instead.
 */
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/displays/armor_ui_controller.h"
#include "battle_ui/displays/aux_power_ui_controller.h"
#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/battle_warning_ui_controller.h"
#include "battle_ui/displays/enemy_ship_pointer_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/health_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/displays/ship_marks_ui_controller.h"
#include "battle_ui/displays/subsystem_status_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_magazine_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/displays/world_signs_ui_controller.h"
#include "foundation/cameras/virtual_camera_extensions.h"

static constexpr float explosionShake = 0.5f, explosionShakeFrequency = 100, explosionShakeSeconds = 5;

void BattleUIRepo::findDisplays() {
    find(targetUIController);
    find(weaponSelectUIController);
    find(weaponMagazineUIController);
    find(healthUIController);
    find(armorUIController);
    find(auxPowerUIController);
    find(subsystemStatusUIController);
    find(objectiveUIController);
    find(battleTimerUIController);
    find(escapeTimerUIController);
    find(warningUIController);
    find(shipMarksUIController);
    find(worldSignsUIController);
    find(enemyShipPointerController);
}

// Null also when the screen has no target display, so null alone does not say that there is nobody
// to aim at.
ShipController* BattleUIRepo::target() const { return targetUIController ? targetUIController->targetShipController() : nullptr; }

void BattleUIRepo::targetClosestEnemyTo(Vector3 point) {
    if (targetUIController) targetUIController->targetClosestEnemyTo(point);
}

/// A player without a target gets the first enemy.
void BattleUIRepo::unitsChanged() {
    // A target that is already chosen stays, so a change among the units does not take the
    // player's aim from him. Without a flagship nothing is chosen, and the next change of units
    // tries again.
    if (targetUIController && !targetUIController->target() && UnitLooks::flagship()) targetUIController->setNextEnemyAsTarget();
}

void BattleUIRepo::showBlow(bool isSecondary, bool isReduced) {
    if (healthUIController) healthUIController->shakeAndShowDmgFrameOnce(isSecondary, isReduced);
}

void BattleUIRepo::showTrouble(const ShipController& unit, SubsystemType room, SubsystemState state) {
    if (shipMarksUIController) shipMarksUIController->showSubsystemIndicator(unit, room, state);
}

// With no live camera the explosion simply does not shake anything.
void BattleUIRepo::showExplosion() {
    if (VirtualCamera* camera = engine().cameras.live())
        VirtualCameraExtensions::shakeFrom(*camera, explosionShake, explosionShakeFrequency, explosionShakeSeconds, true);
}

void BattleUIRepo::showSign(Vector3 place, const std::string& text, float seconds) {
    if (worldSignsUIController) worldSignsUIController->showSign(place, text, seconds);
}

void BattleUIRepo::offerCrate(PickupBundleController& crate) {
    if (worldSignsUIController) worldSignsUIController->offerCrate(crate);
}

void BattleUIRepo::enableEscape() {
    if (escapeTimerUIController) escapeTimerUIController->enableEscape();
}
