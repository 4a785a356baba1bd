/*
 * Keeps the model of the weapon button and its list in step with the flagship's magazines. Each
 * frame copies them into the rows, while the two handlers named in the constructor react to taps.
 * Opening and closing both go through setOpen, which also changes the pace of the battle and
 * raises the events. The list is dismissed as soon as the flagship's weapons or the controller
 * itself cannot be used.
 */
#include "battle_ui/displays/weapon_select_ui_controller.h"

#include "battle_ui/battle_pointer.h"
#include "battle_ui/unit_looks.h"
#include "combat/player_command.h"
#include "combat/time_scale_service.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<WeaponSelectUIController> registered;

/// Less of a reload is not worth a bar.
static constexpr float leastReload = 0.05f;
/// The rows of the list, in units of the interface.
static constexpr float rowHeight = 52, rowGap = 3;

/// How many rows are seen, so that the list stays below the buttons at the top. Half a row shows that there are more.
static float rowsInSight(const ui::Interface* interface) {
    // A row takes 55 units with its gap. At a height of 500, (500 - 174) / 55 - 0.5 is about 5.4,
    // which gives 5.5 rows; from about 587 upwards the limit of 7.5 holds.
    constexpr float most = 7.5f, aroundList = 174;
    if (!interface) return most;
    return std::min(most, std::floor((interface->size().y - aroundList) / (rowHeight + rowGap) - 0.5f) + 0.5f);
}

void WeaponItem::fields(Fields& f) {
    f("index", index);
    f("id", id);
    f("icon", icon);
    f("level", level);
    f("ammo", ammo);
    f("reload", reload);
}

void WeaponSelectModel::fields(Fields& f) {
    f("isOpen", isOpen);
    f("current", current);
    f("weapons", weapons);
    f("chosen", chosen);
    f("listHeight", listHeight);
}

WeaponSelectUIController::WeaponSelectUIController() : UIController("BattleWeapons") {
    on("pickWeapon", &WeaponSelectUIController::onWeaponSelectButtonPressed);
    on("chooseWeapon", &WeaponSelectUIController::choose);
}

void WeaponSelectUIController::onWeaponSelectButtonPressed() {
    if (isUsable() && model.current) setOpen(!model.isOpen);
}

void WeaponSelectUIController::choose(const WeaponItem& item) {
    PlayerCommand::current().cancelAwaitedByOrder();
    if (PlayerWeaponController* weapons = BattlePointer::flagshipWeapons()) weapons->setCurrentWeaponIndex(item.index);
    setOpen(false);
}

void WeaponSelectUIController::setOpen(bool open) {
    // A call that changes nothing ends here, so halfTime and setToLastTime come in pairs and no
    // event is raised twice. dismissPicker relies on this, since onFrame may call it in every
    // frame.
    if (std::exchange(model.isOpen, open) == open) return;
    if (open) TimeScaleService::halfTime(*this);
    else TimeScaleService::setToLastTime(*this);
    (open ? onWeaponSelectOpened : onWeaponSelectClosed).raise();
}

void WeaponSelectUIController::onFrame(float) {
    PlayerWeaponController* weapons = UnitLooks::isFlagshipShown() ? BattlePointer::flagshipWeapons() : nullptr;
    if (!weapons || !isUsable()) dismissPicker();
    // Without a current weapon the button cannot open the list either, because
    // onWeaponSelectButtonPressed asks for one.
    if (!weapons) return model.current.reset();
    model.weapons.resize(weapons->magazines.size());
    for (size_t i = 0; i < model.weapons.size(); ++i) {
        const WeaponMagazine& magazine = weapons->magazines[i];
        WeaponItem& item = model.weapons[i];
        item.index = int(i);
        item.id = magazine.projectile.prefabName;
        item.icon = magazine.projectile.display.iconPath;
        item.level = magazine.projectile.display.level;
        item.ammo = magazine.currentAmmoCount;
        // The bar is hidden while the list is open, and for progress under 0.05.
        item.reload = model.isOpen || magazine.reloadProgress < leastReload ? 0 : magazine.reloadProgress;
    }
    // Copied after the loop, so that the button has the ammo and reload of this same frame.
    model.current = model.weapons[size_t(weapons->currentWeaponIndex())];
    model.chosen = model.current->id;
    // The last row has no gap below it: three rows need 3 * 55 - 3 = 162 units.
    model.listHeight =
        std::min(float(model.weapons.size()), rowsInSight(engine().interface.get())) * (rowHeight + rowGap) - rowGap;
}

void WeaponSelectUIController::onDisable() {
    // While the scene unloads, neither the time scale nor the subscribers of the closing event are
    // touched.
    if (!scene().unloading()) dismissPicker();
    UIController::onDisable();
}
