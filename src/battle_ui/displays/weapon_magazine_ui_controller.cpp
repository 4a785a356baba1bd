/*
 * Copies the size and load of the current weapon's magazine into pips while the weapon picker
 * shows a current card without its overlay.
 */
#include "battle_ui/displays/weapon_magazine_ui_controller.h"

#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<WeaponMagazineUIController> registered;

void WeaponMagazineUIController::onFrame(float) {
    // Emptied first, so that the early return leaves no pips.
    model = {};
    auto* picker = WeaponSelectUIController::instance();
    if (!picker || !picker->isUIVisible() || !picker->model.current || picker->isOverlayVisible()) return;
    const WeaponMagazine& magazine = *PlayerWeaponController::current().getCurrentWeapon();
    model.pips = magazine.projectile.maxMagazineSize();
    model.lit = std::min(magazine.currentAmmoCount, magazine.currentMagazineSize);
}
