/*
 * Makes shots of the own guns damage rooms and hang marks, and lets later damage to a marked ship
 * repeat inside it. onShot places the mark and subscribes onDamage to the target; onDamage rolls
 * the chance from the current number of marks and starts rebound, which spreads the strikes over
 * time. Torpedoes are handled apart, by changing each spread in place when it is announced.
 */
#include "abilities/modules/torpedo_spread_ability_controller.h"
#include "abilities/perks/own_guns.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "ships/marks.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/inner_damage.h"

/// Rounds of the own guns also strike the rooms behind the plates, and mark the ship. Whatever hurts a marked ship may
/// rebound inside, once for each mark. Torpedoes are more, faster, and break heavier plates.
class RicochetMultiBuffAbilityController : public AbilityController {
public:
    int extraTorpedoes = 0;
    // Both are factors, not sums: 1.2 makes a torpedo a fifth faster, and 1 changes nothing.
    float torpedoSpeedAdjust = 1, torpedoArmorDmgAdjust = 1;
    /// The part of a gun's damage that each room takes.
    float turretSubsystemDmg = 0;
    float ricochetMarkDuration = 0;
    // At 0 placeOn never adds a mark, so onDamage is never subscribed and there are no rebounds.
    int maxRicochetMarks = 0;
    /// How likely a rebound is for each mark, and what part of the damage it does.
    float ricochetChance = 0, ricochetDmg = 0;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("extraTorpedoes", extraTorpedoes);
        f("torpedoSpeedAdjust", torpedoSpeedAdjust);
        f("torpedoArmorDmgAdjust", torpedoArmorDmgAdjust);
        f("turretSubsystemDmg", turretSubsystemDmg);
        f("ricochetMarkDuration", ricochetMarkDuration);
        f("maxRicochetMarks", maxRicochetMarks);
        f("ricochetChance", ricochetChance);
        f("ricochetDmg", ricochetDmg);
    }

    void onStart() override {
        AbilityController::onStart();
        hearOwnGuns(*this, ship(), &RicochetMultiBuffAbilityController::onShot);
        auto* torpedoes = ship().object().getInChildren<TorpedoSpreadAbilityController>(Which::All);
        if (!torpedoes) return;
        torpedoes->onSpread.subscribe(*this, [this](TorpedoSpreadAbilityController::Spread* spread) {
            spread->maxTorpedoCount += extraTorpedoes;
            spread->torpedo.initialSpeed *= torpedoSpeedAdjust;
            spread->torpedo.armorDamage *= torpedoArmorDmgAdjust;
        });
    }

private:
    Marks marks() const {
        return {.markTemplate = "ricochet_mark",
                .kind = MarkKind::Ricochet,
                .duration = ricochetMarkDuration,
                .most = maxRicochetMarks};
    }

    void onShot(TurretController& gun, ShipController& target) {
        if (!running()) return;
        // The same subscription again replaces the first.
        if (marks().placeOn(target, ship().object()))
            target.onDamageReceived.subscribe(*this, &RicochetMultiBuffAbilityController::onDamage);
        // Rooms are hurt by each shot, also when the ship has its full number of marks and placeOn
        // gave null.
        target.onSubsystemDamageReceived(
            DamageUtils::calculateSubsystemDamage(turretSubsystemDmg * gun.turret.shipMinDamage,
                                                  turretSubsystemDmg * gun.turret.shipMaxDamage, {}, 1),
            ship().isPlayerOwned());
    }

    void onDamage(const ShipDamageResult& blow) {
        // The blow carries only a number, so the ship has to be looked up again and may be gone by
        // now.
        auto* struck = dynamic_cast<SceneObject*>(Owner::find(blow.shipId));
        auto* unit = struck ? struck->get<ShipController>() : nullptr;
        if (!unit || unit->isDeadOrDestroyed()) return;
        // The subscription can outlast the marks; a count of 0 then makes the chance 0. With a
        // chance of 0.1 for each mark, three marks give 0.3.
        const int count = marks().countOn(*unit);
        if (!Random::chance(std::clamp(ricochetChance * float(count), 0.f, 1.f))) return;
        engine().effects.play("ricochet", {.position = blow.position, .scale = 2});
        const float damage = blow.damageValue * ricochetDmg;
        // Damage below 1 is dropped, though the effect has been played. A blow of 40 with a part
        // of 0.1 does 4 in each rebound, so 12 with three marks.
        if (damage >= 1) rebound(unit, blow.position, damage, count);
    }

    Routine rebound(Handle<ShipController> unit, Vector3 place, float damage, int count) {
        constexpr float spread = 7.5f;
        constexpr double interval = 0.15;
        // The number of strikes is fixed at the start: three come at 0, 0.15 and 0.3 seconds, even
        // if a mark runs out meanwhile.
        for (int i = 0; i < count; ++i) {
            if (i > 0) co_await seconds(interval);
            // Tested before each strike, since the ship can die during a wait or from the strike
            // before.
            if (!unit || unit->isDeadOrDestroyed()) co_return;
            const Vector3 point = BaseWeaponController::addVarianceToPoint(place, {-spread, spread});
            damageInside(*unit, damage, ship().isPlayerOwned(), point);
            engine().sound.play("Sound/round_ricochet", {.position = point});
        }
    }
};
static const RegisterComponent<RicochetMultiBuffAbilityController> registered;
