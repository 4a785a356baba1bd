// What each kind of scattered hazard does to its pieces. Their looks, effects and numbers are in their templates.

#include "battle/field/gas_pocket_trap_controller.h"
#include "battle/field/proximity_mine_controller.h"
#include "battle/field/scattering_hazard_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"

/// Makes a piece larger, with all that is seen of it and the areas in which it works.
static void grow(SceneObject& piece, float size) {
    piece.transform.setLocalScale(piece.transform.localPose().scale * size);
}

/// Clouds in which a ship stops answering.
class EMStormHazardController : public ScatteringHazardController {
    void setup(SceneObject& cloud, float size) override { grow(cloud, size); }
};
static const RegisterComponent<EMStormHazardController> registeredStorm;

/// Tanks that leak, and spray whoever comes near. It eats the armour on all sides at once.
class ToxicSpillHazardController : public ScatteringHazardController {
    void setup(SceneObject& tank, float size) override {
        constexpr float normalDamage = 0.5f, normalReload = 1.5f;
        grow(tank, size);
        auto* spout = tank.getInChildren<TurretController>(Which::All);
        if (!spout) return;
        if (!isHardDifficulty()) {
            spout->turret.shipMinDamage *= normalDamage;
            spout->turret.shipMaxDamage *= normalDamage;
            spout->turret.reloadTime *= normalReload;
        }
        spout->rangeMultiplier = size;
        spout->onFiredAtShip.subscribe(*spout, [spout](ShipController& unit) { corrode(unit, spout->turret); });
    }

    static void corrode(ShipController& unit, const Turret& spout) {
        constexpr float armourShare = 0.5f;
        ArmorController* plates = unit.armorController();
        if (!plates) return;
        float damage =
            DamageUtils::calculateDamageWithCrit(spout.shipMinDamage, spout.shipMaxDamage, 0, 1).value * armourShare;
        for (ArmorSector& sector : plates->sectors) plates->applyDamage(sector, damage);
    }
};
static const RegisterComponent<ToxicSpillHazardController> registeredSpill;

/// Marsh gas, in pockets.
class GasNebulaHazardController : public ScatteringHazardController {
    void setup(SceneObject& piece, float size) override {
        constexpr float hardCritChance = 0.5f;
        auto* pocket = piece.getInChildren<GasPocketTrapController>();
        if (!pocket) return;
        pocket->setScaleMultiplier(size);
        pocket->obstacle.minDamage *= size;
        pocket->obstacle.maxDamage *= size;
        if (isHardDifficulty()) pocket->obstacle.critChance *= hardCritChance;
    }
};
static const RegisterComponent<GasNebulaHazardController> registeredGas;

/// Old mines. On hard they see farther and follow faster.
class MinefieldHazardController : public ScatteringHazardController {
    void setup(SceneObject& piece, float) override {
        constexpr float hardHoming = 1.35f, hardDetection = 1.5f;
        auto* mine = piece.getInChildren<ProximityMineController>();
        if (!mine || !isHardDifficulty()) return;
        mine->homingForwardSpeed *= hardHoming;
        mine->detectionRadius *= hardDetection;
    }
};
static const RegisterComponent<MinefieldHazardController> registeredMines;
