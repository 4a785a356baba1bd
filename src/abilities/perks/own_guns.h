#pragma once

#include "ships/ship_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

/// Tells the owner of each shot that a gun of this ship fires at one of another side, also of guns that are still to
/// come. Those that mend their own side are not told of:
///
///     hearOwnGuns(*this, ship(), &RicochetMultiBuffAbilityController::onShot);
template <class Perk>
void hearOwnGuns(Perk& perk, ShipController& ship, void (Perk::*onShot)(TurretController&, ShipController&)) {
    auto hear = [&perk, onShot](TurretController& gun) {
        gun.onFiredAtShip.subscribe(perk, [&perk, &gun, onShot](ShipController& target) {
            if (target.faction() != gun.faction()) (perk.*onShot)(gun, target);
        });
    };
    auto& guns = ship.require<ShipTurretsManager>();
    for (TurretController* gun : guns.currentTurretControllers()) hear(*gun);
    guns.onTurretSpawned.subscribe(perk, hear);
}
