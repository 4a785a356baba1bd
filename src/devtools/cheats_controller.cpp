/*
 * Turns a set of strong multipliers on the flagship on and off. Taps on the armour display are
 * counted in onArmorPressed(), and the last of a quick series calls setGodMode(), which other code
 * may also call directly. The flag godMode keeps switching on and off in strict turns, on which
 * the undoing of the multipliers depends.
 */
#include "devtools/cheats_controller.h"

#include "battle_ui/displays/armor_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/player_command.h"
#include "foundation/constants.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/conditions/ship_buff_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<CheatsController> registered;

/// What a god's ship has its statistics multiplied by.
static constexpr std::pair<BuffType, float> multipliers[]{{BuffType::ForwardSpeed, 5},
                                                          {BuffType::RotateSpeed, 5},
                                                          {BuffType::TurretReload, 0.5f},
                                                          {BuffType::TurretDamage, 5},
                                                          {BuffType::TurretRange, 2},
                                                          {BuffType::TurretAccuracy, 2},
                                                          {BuffType::BaseDamageReceived, 0.01f},
                                                          {BuffType::CollisionDamageReceived, 0.1f},
                                                          {BuffType::AbilityCooldown, 0.1f},
                                                          {BuffType::ApRegen, 10},
                                                          {BuffType::ApMax, 10},
                                                          {BuffType::WeaponDamage, 5},
                                                          {BuffType::WeaponReload, 0.1f},
                                                          {BuffType::WeaponCritChance, 2},
                                                          {BuffType::WeaponSpeed, 5},
                                                          {BuffType::ArmorHpMax, 10},
                                                          {BuffType::ArmorDmgResist, 10},
                                                          {BuffType::ItemGrabberSpeed, 2},
                                                          {BuffType::ItemGrabberRange, 2},
                                                          {BuffType::SpRegen, 100}};

void CheatsController::onStart() {
    auto* armor = ArmorUIController::instance();
    // Without an armour display, or outside the editor and debug builds, the taps do nothing.
    // setGodMode() itself has no such limit.
    if (armor && Constants::isEditorOrDebug)
        armor->onContainerPressed.subscribe(*this, &CheatsController::onArmorPressed);
}

void CheatsController::onArmorPressed() {
    // Measured in the game's seconds, so time in a pause does not count between two taps.
    if (taps.add(clock().gameSeconds)) setGodMode(!godMode);
}

void CheatsController::setGodMode(bool on) {
    ShipController* ship = ShipInstanceManager::flagship();
    // Asking for the state that it already has must change nothing: a second "on" would multiply
    // the speed by 25, and one "off" would only bring that down to 5. Without a flagship the flag
    // stays as it was.
    if (!ship || on == godMode) return;
    godMode = on;
    // Taken back by the inverse factor and not by a reset, so other buffs on the ship stay. The
    // turret reload is multiplied by 0.5 and later by 2, which makes 1 again. Factors below 1 are
    // for what should be small, such as damage received.
    for (auto [type, factor] : multipliers)
        ship->buffController()->applyBuff(type, on ? factor : 1 / factor, BuffUpdateMethod::Multiply);
    // After the multipliers, since ApMax and ArmorHpMax are among them. Switching off takes
    // nothing away from what was filled.
    if (on) refill(*ship);
    engine().sound.play("Sound/ui_level_up", {.channel = SoundChannel::Interface});
    if (auto* alerts = AlertUIController::instance())
        alerts->presentQuickAlert(on ? "God mode activated!" : "God mode deactivated!", 1);
}

void CheatsController::refill(ShipController& ship) {
    PlayerWeaponController::instance()->refillAllWeapons();
    // A ship without auxiliary power is passed over.
    if (ShipAuxPowerController* power = ship.apController()) power->addAp(ship.ship.getMaxAp());
    ship.setHitPoints(ship.ship.getMaxHp());
    // Adds the whole maximum, which is enough even when there were no points at all.
    PlayerCommand::current().addSupportPoints(PlayerCommand::maxSupportPoints);
}
