/*
 * Adds damage to the shots of the ship's own guns and turns the number of ships it has marked into
 * buffs for itself. onStart only subscribes; shots, missile hits and the volley's events then
 * drive the work. Shots and missile hits both end in mark, which keeps handles in placed, and
 * onFrame reads that list once a second to set the buffs. Bonus shots and hazard explosions share
 * strike, so both arrive as turret damage from this ship.
 */
#include "abilities/modules/shrapnel_volley_ability_controller.h"
#include "abilities/perks/counted_buffs.h"
#include "abilities/perks/own_guns.h"
#include "engine/engine.h"
#include "ships/hull/damage.h"
#include "ships/marks.h"
#include "weapons/in_area.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/player_weapon_controller.h"

/// For those who fight many at once, and close: guns hurt more at a short distance, each ship that was hit makes the
/// own one quicker and stronger for a while, and the clouds of a shrapnel volley are larger and go off in the end.
class CloseRangeMultiBuffAbilityController : public AbilityController {
public:
    struct ShrapnelHazardBonus {
        int bonusCount = 0;
        float durationMultiplier = 1, speedAdjust = 0, bonusDmg = 0;
        float explosionDmgMin = 0, explosionDmgMax = 0, explosionRadius = 0;
        void fields(Fields& f) {
            f("bonusCount", bonusCount);
            f("durationMultiplier", durationMultiplier);
            f("speedAdjust", speedAdjust);
            f("bonusDmg", bonusDmg);
            f("explosionDmgMin", explosionDmgMin);
            f("explosionDmgMax", explosionDmgMax);
            f("explosionRadius", explosionRadius);
        }
    } shrapnelHazard;
    /// Parts of a gun's usual damage that come on top: at its range, and at its muzzle.
    float turretBonusDmgMin = 0, turretBonusDmgMax = 0;
    /// What the ship gains for each marked ship, and how many of those count at most.
    OrderedMap<BuffType, float> multiAtk;
    int maxCount = 0;
    float markDuration = 0;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("shrapnelHazard", shrapnelHazard);
        f("turretBonusDmgMin", turretBonusDmgMin);
        f("turretBonusDmgMax", turretBonusDmgMax);
        f("multiAtk", multiAtk);
        f("maxCount", maxCount);
        f("markDuration", markDuration);
    }

    void onStart() override {
        AbilityController::onStart();
        if (auto* volley = ship().object().getInChildren<ShrapnelVolleyAbilityController>(Which::All)) improve(*volley);
        hearOwnGuns(*this, ship(), &CloseRangeMultiBuffAbilityController::onShot);
        // The weapon controller is one shared instance, so its missiles are heard only when this
        // is the player's primary ship; otherwise they would mark for the wrong one.
        auto* missiles = ship().isPlayerPrimaryUnit ? PlayerWeaponController::instance() : nullptr;
        if (missiles)
            missiles->onProjectileFired.subscribe(*this, [this](ProjectileController& missile) {
                missile.onDidCollideWithShip.subscribe(*this, [this](ShipController& unit) { mark(unit); });
            });
    }

    void onFrame(float) override {
        if (!nextCount.every(1, clock())) return;
        // Handles of marks that are gone equal an empty one and would count on without this step.
        // Five live marks with a maxCount of 3 and a value of 0.1 then give 0.3.
        std::erase(placed, Handle<StatusEffectMarkController>());
        buffs.set(ship(), multiAtk, float(std::min(int(placed.size()), maxCount)));
    }
    void onDisable() override {
        AbilityController::onDisable();
        buffs.clear();
    }

private:
    void improve(ShrapnelVolleyAbilityController& volley) {
        volley.onScatter.subscribe(*this, [this](ShrapnelVolleyAbilityController::Hazards* hazards) {
            hazards->hazardCount += shrapnelHazard.bonusCount;
            hazards->hazardDuration *= shrapnelHazard.durationMultiplier;
            hazards->hazardShipDmg += shrapnelHazard.bonusDmg;
            // Added to the multiplier, not multiplied with it: 0.7 and an adjustment of -0.2 make
            // 0.5.
            hazards->hazardShipSpeedMultiplier += shrapnelHazard.speedAdjust;
        });
        volley.onHazardEnded.subscribe(*this, &CloseRangeMultiBuffAbilityController::explode);
    }

    void explode(Vector3 place) {
        constexpr float effectReach = 7;
        engine().effects.play("explosion_2",
                              {.position = place, .scale = shrapnelHazard.explosionRadius / effectReach});
        engine().sound.play("Sound/mine_explosion", {.volume = 0.6f, .position = place});
        // Each ship gets its own roll between the two limits; a crit chance of 0 and a multiplier
        // of 1 rule out crits.
        for (ShipController* unit : InArea(place, shrapnelHazard.explosionRadius).units)
            strike(*unit, DamageUtils::calculateDamageWithCrit(shrapnelHazard.explosionDmgMin,
                                                               shrapnelHazard.explosionDmgMax, 0, 1));
    }

    void strike(ShipController& unit, DamageResult roll) {
        unit.receive({.type = ShipDamageResult::DamageType::Turret,
                      .roll = roll,
                      .position = unit.transform().position(),
                      .sourceId = ship().object().number(),
                      .isPlayerOwned = ship().isPlayerPrimaryUnit,
                      .armorPenetration = 1,
                      .isSecondary = true});
    }

    void onShot(TurretController& gun, ShipController& target) {
        // Damage of 40 to 60 makes the usual hit 50. At 25 units with a range of 100, near is
        // 0.75, and parts of 0.1 to 0.5 give 0.4, so the bonus is 20 before the gun's strength.
        // Beyond the range near stays at 0, which leaves the lower part.
        const float usual = (gun.turret.shipMinDamage + gun.turret.shipMaxDamage) / 2;
        const float away = distance(gun.transform().position(), target.transform().position());
        const float near = std::clamp(1 - away / gun.turret.range, 0.f, 1.f);
        const float bonus = std::lerp(turretBonusDmgMin, turretBonusDmgMax, near) * usual * gun.strength();
        // The bonus of a bullet waits for its flight time, while other guns strike at once. The
        // mark is placed at the shot in both cases.
        if (gun.useBullet) strikeLater(target, bonus, away / gun.bullet.speed);
        else strike(target, {bonus});
        mark(target);
    }

    /// Hurts the target when the bullet arrives.
    Routine strikeLater(Handle<ShipController> target, float damage, float flight) {
        // The target may be gone after the wait, so a handle is kept and tested again.
        co_await seconds(flight);
        if (target) strike(*target, {damage});
    }

    void mark(ShipController& unit) {
        const Marks marks{.markTemplate = "multi_attack_mark", .kind = MarkKind::MultiAttack, .duration = markDuration};
        if (!running()) return;
        // For a ship that already has its mark, placeOn renews it and returns null, so repeated
        // hits don't make placed grow.
        if (auto* mark = marks.placeOn(unit, ship().object())) placed.emplace_back(mark);
    }

    std::vector<Handle<StatusEffectMarkController>> placed;
    CountedBuffs buffs;
    GameTimer nextCount;
};
static const RegisterComponent<CloseRangeMultiBuffAbilityController> registered;
