/*
 * Works out where a missile would meet the player's target, and moves the lead mark there. Each
 * frame onFrame adds a fresh meeting point for the flagship's current weapon to a short queue, and
 * once that is full its mean draws PlayerCommand::leadPoint along. getPredictionSolution answers
 * for a single shooter with the same helpers, but neither reads nor changes the queue.
 */
#include "weapons/target_prediction_controller.h"

#include <numeric>

#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "weapons/aim_bot.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<TargetPredictionController> registered;

static constexpr size_t solutionCount = 5;

/// Null while there is nothing to predict.
static ShipController* aimedAt() {
    ShipController* unit = PlayerTarget::unit();
    const bool isAiming = BattleView::current().fullMapInfo.held() && !PlayerCommand::current().isInMovementMode();
    return isAiming && unit && unit->unitType == UnitType::Ship && !unit->isDeadOrDestroyed() ? unit : nullptr;
}

static bool isFlagshipSelected() {
    const PlayerUnit* selected = PlayerCommand::current().selectedUnit();
    return selected && selected->isFlagship() && !selected->isDead();
}

// The missile comes by value, so the shooter's multipliers change this copy and not the caller's
// record.
static Vector3 meetingPoint(const ShipController& shooter, const ShipController& unit, Projectile missile) {
    BaseWeaponController::applySpeedMultipliers(missile, shooter);
    const auto* pilot = unit.movementController();
    return AimBot::calculateIntercept(missile, shooter.transform().position(), unit.transform().position(),
                                      unit.drift() + (pilot ? pilot->velocity() : Vector3()));
}

std::optional<Vector3> TargetPredictionController::getPredictionSolution(const ShipController& shooter,
                                                                         const ShipController& unit,
                                                                         const Projectile& kind) {
    // With nothing aimed at, the pointer is null and differs from the unit too, so this one test
    // covers both cases.
    if (aimedAt() != &unit) return {};
    return meetingPoint(shooter, unit, kind);
}

void TargetPredictionController::onFrame(float seconds) {
    std::optional<Vector3>& shown = PlayerCommand::current().leadPoint;
    ShipController* unit = isFlagshipSelected() ? aimedAt() : nullptr;
    auto* weapons = PlayerWeaponController::instance();
    const WeaponMagazine* weapon = unit && weapons && weapons->ship() ? weapons->getCurrentWeapon() : nullptr;
    // Points of another ship must not enter the mean, or the mark would hang between the two. A
    // change of weapon alone clears nothing; the older points drop out within five frames.
    if (!weapon || target != unit) {
        solutions.clear();
        shown.reset();
    }
    target = unit;
    if (!weapon || seconds <= 0) return;

    solutions.push_back(meetingPoint(*weapons->ship(), *unit, weapon->projectile));
    if (solutions.size() > solutionCount) solutions.pop_front();
    // The first four frames after a change show nothing; the fifth gives the first mean, and from
    // the sixth on the oldest point goes as a new one comes.
    if (solutions.size() < solutionCount) return;
    const Vector3 mean = std::accumulate(solutions.begin(), solutions.end(), Vector3()) / float(solutionCount);
    // The ring that shows where to aim glides there from the ship, and does not jump.
    constexpr float smoothing = 0.1f;
    // Speed left over from an earlier target would throw the mark off as it sets out from the new
    // ship.
    if (!shown) reticleVelocity = {};
    shown = follow(shown.value_or(unit->transform().position()), mean, reticleVelocity, smoothing, seconds);
}
