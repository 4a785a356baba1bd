#include "combat/battle_news.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

/// A gun that mends the other ships of its own side, by as much as the damage in its record is below zero.
class RepairTurretController : public TurretController {
public:
    void fireAtShip(ShipController& ship, bool) override {
        // The sign of one repair is gone a little before the next one comes.
        constexpr float signShare = 0.8f;
        Vector3 place = ship.transform().position();
        const float mended = ship.mend(-Random::real(turret.shipMinDamage, turret.shipMaxDamage));
        effects->showRound(place, &ship.object(), Impact::None);
        if (rounded(mended) > 0)
            BattleNews::current().onSign.raise(place, "+" + std::to_string(rounded(mended)) + " HP",
                                               turret.reloadTime * signShare);
    }

protected:
    bool canFireAtShip(const ShipController& ship) const override {
        return turret.canTargetShips && &ship != owner() && ship.faction() == faction() && ship.running() &&
               ship.unitType != UnitType::EscapePod && !ship.isDeadOrDestroyed() &&
               ship.currentHitPoints() < ship.ship.getMaxHp();
    }
    bool canFireAtProjectile(const ProjectileController&) const override { return false; }
};
static const RegisterComponent<RepairTurretController> registered;
