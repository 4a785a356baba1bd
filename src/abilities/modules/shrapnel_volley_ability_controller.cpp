/*
 * Replaces the damage of the turret's own shots with a roll by distance, and drops slowing hazards
 * ahead of the ship. onStart sets the turret's damage to zero and listens for hits, so that strike
 * deals what a hit costs. perform runs the base volley and scatterHazards side by side, and each
 * hazard dropped gets a leaveHazard routine of its own.
 */
#include "abilities/modules/shrapnel_volley_ability_controller.h"

#include "abilities/modules/shrapnel_hazard.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "ships/hull/damage.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<ShrapnelVolleyAbilityController> registered;

void ShrapnelVolleyAbilityController::fields(Fields& f) {
    AimedTurretFireAbilityController::fields(f);
    f("minDamage", minDamage);
    f("maxDamage", maxDamage);
    f("critChance", critChance);
    f("critMultiplier", critMultiplier);
    f("armorDamage", armorDamage);
    f("hazardTemplate", hazardTemplate);
    f("hazards", hazards);
}

void ShrapnelVolleyAbilityController::Hazards::fields(Fields& f) {
    f("hazardCount", hazardCount);
    f("hazardDuration", hazardDuration);
    f("hazardShipDmg", hazardShipDmg);
    f("hazardShipSpeedMultiplier", hazardShipSpeedMultiplier);
}

/// The gun itself only hits; what that does depends on the distance.
void ShrapnelVolleyAbilityController::onStart() {
    turret.shipMinDamage = turret.shipMaxDamage = turret.armorDamage = 0;
    AimedTurretFireAbilityController::onStart();
    gun->onFiredAtShip.subscribe(*this, &ShrapnelVolleyAbilityController::strike);
    onFired.subscribe(*this, [this](TurretController&) {
        constexpr float amplitude = 3.25f, frequency = 50, shakeSeconds = 0.25f;
        shakeView(amplitude, frequency, shakeSeconds);
    });
}

void ShrapnelVolleyAbilityController::strike(ShipController& unit) {
    constexpr float leastPart = 0.2f;
    const Vector3 place = gun->getImpactPoint(unit);
    // At 30 percent of the range 0.7 of the damage is left; from 80 percent on it stays at 0.2.
    const float part = std::clamp(1 - distance(gun->transform().position(), place) / gun->turret.range, leastPart, 1.f);
    DamageResult roll =
        DamageUtils::calculateDamageWithCrit(part * minDamage, part * maxDamage, critChance, critMultiplier);
    roll.value *= gun->strength();
    unit.receive({.type = ShipDamageResult::DamageType::Turret,
                  .roll = roll,
                  .position = place,
                  .sourceId = ship().object().number(),
                  .isPlayerOwned = ship().isPlayerPrimaryUnit,
                  .armorPenetration = 1,
                  .armorDamage = armorDamage});
}

Routine ShrapnelVolleyAbilityController::perform() {
    co_await allOf(AimedTurretFireAbilityController::perform(), scatterHazards());
}

/// The first hazard lies straight ahead, the others to the right and to the left in turn.
Routine ShrapnelVolleyAbilityController::scatterHazards() {
    constexpr float degreesAside = 27.5f, nearest = 1.25f, farthest = 2.5f;
    Hazards now = hazards;
    onScatter.raise(&now);
    for (int i = 0; i < now.hazardCount; ++i) {
        // With 3 hazards in 6 seconds they fall at 0, 2 and 4. The hull is read after the wait, so
        // each lies before the ship as it heads then.
        if (i > 0) co_await seconds(duration() / float(now.hazardCount));
        const Transform& hull = ship().transform();
        Vector3 way = hull.forward();
        if (i > 0) {
            isNextToTheLeft = !isNextToTheLeft;
            // After the flip, true means right. The field outlasts the use, so the sides go on
            // alternating from one use to the next.
            const float side = std::tan(glm::radians(degreesAside)) * (isNextToTheLeft ? 1.f : -1.f);
            // The random factor runs from 0 to 2, so the way turns aside by 0 to about 46 degrees.
            way += hull.right() * (1 + Random::inCircle(1).x) * side;
        }
        const Vector3 place = hull.position() + way * gun->turret.range * Random::real(nearest, farthest);
        // Not awaited, or the next hazard would have to wait until this one had ended. The values
        // go by copy, since now may be gone while that routine still sleeps.
        leaveHazard({place.x, 0, place.z}, now);
    }
}

/// The hazard outlives the ship.
Routine ShrapnelVolleyAbilityController::leaveHazard(Vector3 place, Hazards values) {
    auto& hazard = scene().instantiate(hazardTemplate, {.position = place}).require<ShrapnelHazard>();
    hazard.shipDmgPercent = values.hazardShipDmg;
    hazard.slowdown = values.hazardShipSpeedMultiplier;
    hazard.object().destroyAfter(values.hazardDuration);
    co_await seconds(values.hazardDuration);
    onHazardEnded.raise(place);
}
