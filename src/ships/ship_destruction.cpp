// The end of a unit: from the last hit point to the wreck that is swept away.

#include "battle/battle_chatter_service.h"
#include "battle/battle_screen.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "ships/ship_controller.h"
#include "ships/ship_escape_pod_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_thruster_controller.h"

using namespace ChatterInfo;

Routine ShipController::breakApart() {
    isDestroyed = true;
    damageOff.hold(*this);
    followSwitches();
    if (isPlayerOwned())
        BattleChatterService::play(
            {unitType == UnitType::Fighter ? Speaker::FighterGroup : Speaker::PlayerShip, Situation::CriticalDamage});
    else if (isEnemyNPC()) BattleChatterService::playAny(Situation::EnemyShipDestroyed);
    if (isPlayerPrimaryUnit) BattleScreen::current().playerShipLost();
    launchEscapePods();

    // Only the hull and what burns on it are left. Pods have gone, and what hung on it is dead weight.
    for (SceneObject* child : object().children()) child->setActive(false);
    if (auto* engines = thrusterController()) engines->setEnabled(false);
    // Nobody holds it level any more, but it glides on until it goes up.
    if (auto* pilot = movementController()) pilot->shouldAutoAlign = false;
    triggerExplosion();

    auto* mission = MissionConfigService::instance();
    if (mission && mission->shipManager().units(Faction::Enemy) == std::vector{this}) {
        BattleChatterService::playAny(Situation::AllEnemiesDestroyed);
        leaveBattle();
    }
    co_await seconds(explosionDelay());
    if (auto* pilot = movementController()) pilot->setEnabled(false);
    for (Collider* collider : object().allInChildren<Collider>(Which::All)) collider->setEnabled(false);
    if (unitType == UnitType::Ship || unitType == UnitType::Structure) BattleScreen::current().showExplosion();
    co_await seconds(explosionDuration);
    leaveBattle();
    object().destroy();
}

void ShipController::launchEscapePods() {
    auto* pods = object().getInChildren<ShipEscapePodController>();
    if (pods && DamageUtils::getRandomBool(ship.escapePodChance)) pods->launch(ship.escapePodCount);
}

void ShipController::leaveBattle() {
    auto* mission = MissionConfigService::instance();
    auto* state = BattleStateService::instance();
    if (std::exchange(hasLeft, true) || !mission || !state || state->gameDidEnd()) return;
    object().name = "[Destroyed] " + object().name;
    bool wasTarget = BattleScreen::current().target() == this, wasEnemy = isEnemyNPC();
    mission->shipManager().remove(*this);
    if (wasEnemy) {
        if (wasTarget) BattleScreen::current().targetClosestEnemyTo(transform().position());
        BattleScreen::current().addSupportPoints(1);
    }
    if (isPlayerPrimaryUnit) mission->shipManager().onDecisiveLoss.raise();
    onDestroyed.raise();
}

/// Whoever takes a living unit out of the scene has taken it out of the battle.
void ShipController::onDestroy() {
    if (!scene().unloading() && !isPlayerPrimaryUnit) leaveBattle();
}
