#include "weapons/target_prediction_controller.h"

#include <numeric>

#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_movement_controller.h"
#include "weapons/aim_bot.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<TargetPredictionController> registered;

static constexpr size_t solutionCount = 5;

ShipController* TargetPredictionController::aimedAt() const {
    const PlayerCommand& command = PlayerCommand::current();
    const PlayerUnit* selected = command.selectedUnit();
    ShipController* unit = PlayerTarget::unit();
    const bool isAiming = BattleView::current().fullMapInfo.held() && !command.isInMovementMode() && selected &&
                          selected->isFlagship() && !selected->isDead();
    return isAiming && unit && unit->unitType == UnitType::Ship && !unit->isDeadOrDestroyed() ? unit : nullptr;
}

void TargetPredictionController::onFrame(float seconds) {
    std::optional<Vector3>& shown = PlayerCommand::current().leadPoint;
    ShipController* unit = aimedAt();
    auto* weapons = PlayerWeaponController::instance();
    const WeaponMagazine* weapon = unit && weapons && weapons->ship() ? weapons->getCurrentWeapon() : nullptr;
    if (!weapon || target != unit) {
        solutions.clear();
        shown.reset();
    }
    target = unit;
    if (!weapon || seconds <= 0) return;

    Projectile missile = weapon->projectile;
    BaseWeaponController::applySpeedMultipliers(missile, *weapons->ship());
    const Vector3 there = unit->transform().position();
    const auto* pilot = unit->movementController();
    solutions.push_back(AimBot::calculateIntercept(missile, weapons->ship()->transform().position(), there,
                                                   unit->drift() + (pilot ? pilot->velocity() : Vector3())));
    if (solutions.size() > solutionCount) solutions.pop_front();
    if (solutions.size() < solutionCount) return;
    const Vector3 mean = std::accumulate(solutions.begin(), solutions.end(), Vector3()) / float(solutionCount);
    // Its ring leaves the ship, and does not jump.
    constexpr float smoothing = 0.1f, topSpeedShare = 2.5f;
    if (!shown) reticleVelocity = {};
    shown = follow(shown.value_or(there), mean, reticleVelocity, smoothing, seconds,
                   topSpeedShare * unit->ship.getMaxForwardSpeed());
}
