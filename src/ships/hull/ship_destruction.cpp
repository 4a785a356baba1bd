// The end of a unit: from the last hit point to the wreck that is swept away.

#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "combat/battle_stage.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/unit_voice.h"

using namespace ChatterInfo;

void ShipController::breakApart() {
    isDestroyed = true;
    damageOff.hold(*this);
    followSwitches();
    if (isPlayerOwned()) BattleChatterService::play({speakerOf(*this), Situation::CriticalDamage});
    if (isPlayerPrimaryUnit) BattleNews::current().onFlagshipLost.raise();
    onBreakingApart.raise();

    // Only the hull of the wreck and what burns on it are left. Pods have gone, and what hung on it is dead weight.
    for (SceneObject* child : object().children()) child->setActive(false);
    if (auto* engines = thrusterController()) engines->setEnabled(false);
    // Nobody holds the wreck level any more, but it glides on until it goes up.
    if (auto* pilot = movementController()) pilot->shouldAutoAlign = false;
    triggerExplosion();
    // Without fires to wait for, the wreck breaks at once, and nobody beside it is hurt.
    if (explosionEffect.empty()) {
        explosionDuration = 0;
        explode();
    }

    const auto* registry = ShipInstanceManager::instance();
    const bool isLastEnemy = registry && registry->units(Faction::Enemy) == std::vector{this};
    if (isEnemyNPC())
        BattleChatterService::playAny(isLastEnemy ? Situation::AllEnemiesDestroyed : Situation::EnemyShipDestroyed);
    if (isLastEnemy) leaveBattle();
    burnOut({*this});
}

/// The wreck burns out also while it is hidden: a battle must not wait for it for ever.
Routine ShipController::burnOut(EvenInactive wreck) {
    auto& unit = static_cast<ShipController&>(wreck.owner);
    co_await seconds(unit.explosionDelay());
    if (auto* pilot = unit.movementController()) pilot->setEnabled(false);
    for (Collider* collider : unit.object().allInChildren<Collider>(Which::All)) collider->setEnabled(false);
    if (unit.unitType == UnitType::Ship || unit.unitType == UnitType::Structure)
        BattleNews::current().onGreatBlast.raise();
    co_await seconds(unit.explosionDuration);
    unit.leaveBattle();
    unit.object().destroy();
}

void ShipController::leaveBattle() {
    auto* registry = ShipInstanceManager::instance();
    auto* stage = BattleStage::instance();
    if (std::exchange(hasLeft, true) || !registry || !stage || stage->gameDidEnd()) return;
    object().name = "[Destroyed] " + object().name;
    bool wasTarget = PlayerTarget::is(*this), wasEnemy = isEnemyNPC();
    registry->remove(*this);
    if (wasEnemy) {
        if (wasTarget) PlayerTarget::closestTo(transform().position());
        // Craft that land are gone as well, but not sunk.
        if (unitType != UnitType::Fighter || isDestroyed) PlayerCommand::current().addSupportPoints(1);
    }
    if (isPlayerPrimaryUnit) registry->onDecisiveLoss.raise();
    onDestroyed.raise();
}

/// Whoever takes a living unit out of the scene has taken it out of the battle.
void ShipController::onDestroy() {
    if (!scene().unloading() && !isPlayerPrimaryUnit) leaveBattle();
}
