#include "engine/math/random.h"
#include "ships/marks.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/inner_damage.h"
#include "weapons/turrets/turret_controller.h"

/// A gun that sets hulls alight. Whatever it fires at burns for a while, behind its plates, and each further shot keeps
/// the fires going.
class FlameTurretController : public TurretController {
public:
    std::string burnMarkTemplate = "burn_mark";
    /// How many fires burn on one ship at most, whoever has lit them.
    int maxBurnMarks = 3;
    /// In seconds, from the last shot on.
    float burnMarkDuration = 0;
    /// What a fire takes each second, as a part of the gun's damage.
    float burnMarkDmg = 0;

    void fields(Fields& f) override {
        TurretController::fields(f);
        f("burnMarkTemplate", burnMarkTemplate);
        f("maxBurnMarks", maxBurnMarks);
        f("burnMarkDuration", burnMarkDuration);
        f("burnMarkDmg", burnMarkDmg);
    }
    void onCreate() override {
        TurretController::onCreate();
        onFiredAtShip.subscribe(*this, &FlameTurretController::applyBurnMark);
    }

private:
    /// The fire goes on when the gun is gone.
    void applyBurnMark(ShipController& ship) {
        const Marks fires{.markTemplate = burnMarkTemplate,
                          .kind = MarkKind::Burn,
                          .duration = burnMarkDuration,
                          .most = maxBurnMarks,
                          .renewsAll = true};
        auto* fire = fires.placeOn(ship, owner() ? owner()->object() : object());
        if (!fire) return;
        const float least = turret.shipMinDamage * burnMarkDmg, most = turret.shipMaxDamage * burnMarkDmg;
        const bool isPlayers = owner() && owner()->isPlayerOwned();
        fire->onApplyEffect.subscribe(
            *fire, [=](ShipController& burning) { burn(burning, Random::real(least, most), isPlayers); });
    }

    static void burn(ShipController& ship, float damage, bool isPlayers) {
        constexpr float beside = 5;
        damageInside(ship, damage, isPlayers,
                     BaseWeaponController::addVarianceToPoint(ship.transform().position(), {-beside, beside}));
    }
};
static const RegisterComponent<FlameTurretController> registered;
