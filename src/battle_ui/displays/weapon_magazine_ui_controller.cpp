#include "battle_ui/displays/weapon_magazine_ui_controller.h"

#include "battle_ui/displays/unit_looks.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<WeaponMagazineUIController> registered;

void WeaponMagazineUIController::fields(Fields& f) {
    UIController::fields(f);
    f("picker", picker);
}

void WeaponMagazineUIController::onFrame(float) {
    model = {};
    PlayerWeaponController* weapons = UnitLooks::flagshipWeapons();
    if (!weapons || !picker->isUIVisible() || picker->isOverlayVisible()) return;
    const WeaponMagazine& magazine = *weapons->getCurrentWeapon();
    model.pips = magazine.projectile.maxMagazineSize();
    model.lit = std::min(magazine.currentAmmoCount, magazine.currentMagazineSize);
}
