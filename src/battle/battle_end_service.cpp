/*
 * Works out whether a battle is over and why, and turns its result into the outcome for an Outlaws
 * run. A decisive loss or an outside call enters through `checkBattleDidEnd`; `decide` weighs the
 * flagship, the verdict and the objective, and the reason goes to the `BattleStateService`.
 * `isFlagshipLost` and `verdict` outlast a single check, so later checks build on earlier ones.
 * `escapeReason` holds what leaving the battle counts as, and is set ahead of time by
 * `enableEscapeAs` or `sealVictory`.
 */
#include "battle/battle_end_service.h"

#include "battle/battle_rewards.h"
#include "battle/battle_state_service.h"
#include "battle/battle_statistics.h"
#include "battle/mission_config_service.h"
#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<BattleEndService> registered;

void BattleEndService::onCreate() {
    require<ShipInstanceManager>().onDecisiveLoss.subscribe(*this, [] { checkBattleDidEnd(); });
}

void BattleEndService::checkBattleDidEnd(const BattleEndParam& extras) {
    BattleEndService* service = instance();
    auto* state = BattleStateService::instance();
    // After the end no second reason is announced, and units that vanish while the scene unloads
    // do not count as losses.
    if (!service || !state || state->gameDidEnd() || service->scene().unloading()) return;
    // May be `Unknown`, when nothing has been decided; that is passed on as well.
    BattleEndReason reason = service->decide(extras);
    if (extras.endImmediately) state->notifyGameDidEnd(reason);
    else state->notifyGameWillEnd(reason);
}

bool BattleEndService::isFlagshipSunk() {
    const BattleEndService* service = instance();
    const ShipController* flagship = ShipInstanceManager::flagship();
    // A missing flagship does not count as sunk, nor does a sunk one while `flagshipLossOff` is
    // held.
    return service && !service->flagshipLossOff.held() && flagship && flagship->isDeadOrDestroyed();
}

BattleEndReason BattleEndService::decide(const BattleEndParam& extras) {
    // Sticks once true: holding `flagshipLossOff` afterwards does not undo a loss already noted.
    isFlagshipLost |= isFlagshipSunk();
    // Tests whether a verdict was given, not whether it is good: a failure is stored too, and a
    // check without one keeps the last.
    if (extras.mainObjectiveSuccess) verdict = extras.mainObjectiveSuccess;

    // Comes first, so a lost flagship outweighs even a fulfilled objective.
    if (isFlagshipLost) return BattleEndReason::PlayerDestroyed;
    // Asked even when the player escapes, and before `escapeReason` is read, because it may call
    // `enableEscapeAsVictory`.
    BattleEndReason reason = byObjective();
    return extras.didEscape ? escapeReason : reason;
}

BattleEndReason BattleEndService::byObjective() {
    // A verdict from the mission overrides whatever the objective would say about the enemies
    // left.
    if (verdict) return *verdict ? BattleEndReason::PlayerObjectiveSuccess : BattleEndReason::PlayerObjectiveFail;
    const auto& units = require<ShipInstanceManager>();
    switch (require<MissionConfigService>().missionConfig.objective) {
    case MissionObjective::None:
        logInfo("BattleEndService checkBattleDidEnd: WARNING - unhandled objective None");
        break;
    case MissionObjective::DestroyOrCaptureAll:
        if (units.hasEnemies()) break;
        return BattleEndReason::AllEnemiesDestroyed;
    case MissionObjective::DestroyShipsOnly:
        // Where the way out is open, the player decides when he goes.
        if (units.hasActiveEnemyShips() || escapeAsVictory()) break;
        enableEscapeAsVictory();
        return BattleEndReason::AllEnemiesDestroyed;
    }
    return BattleEndReason::Unknown;
}

void BattleEndService::enableEscape() {
    auto* battle = MissionConfigService::instance();
    if (!battle) return;
    // Set before the event, so that listeners already find the way open.
    battle->missionConfig.canEscape = true;
    BattleNews::current().onEscapeEnabled.raise();
}

void BattleEndService::enableEscapeAs(BattleEndReason reason) {
    if (BattleEndService* service = instance()) {
        service->escapeReason = reason;
        // Lifts the protection that `sealVictory` may have set under the same key; the flagship
        // can sink again.
        if (ShipController* flagship = ShipInstanceManager::flagship()) flagship->sinkingOff.set(*service, false);
    }
    enableEscape();
}

void BattleEndService::sealVictory() {
    BattleEndService* service = instance();
    if (!service || escapeAsVictory()) return;
    service->escapeReason = BattleEndReason::PlayerObjectiveSuccess;
    ShipController* flagship = ShipInstanceManager::flagship();
    // A sealed victory must not be lost by sinking. Where the loss of the flagship does not count
    // anyway, it needs no such protection.
    if (flagship && !service->flagshipLossOff.held()) flagship->sinkingOff.set(*service, true);
}

bool BattleEndService::isWon() {
    const BattleEndService* service = instance();
    if (!service || BattleStage::isDecided()) return false;
    const bool isSealed = service->escapeReason == BattleEndReason::PlayerObjectiveSuccess;
    const ShipController* flagship = ShipInstanceManager::flagship();
    const bool isAfloat = flagship && !flagship->isDeadOrDestroyed();
    // With a sealed victory and a sunk flagship, the battle is won only while `flagshipLossOff` is
    // held.
    return (isSealed || escapeAsVictory()) && (isAfloat || service->flagshipLossOff.held());
}

/// The outcome, with what the sector map has staged for this battle and the mission has added to it.
static OutlawsOutcome takeOutcome(BattleEndResult result) {
    // The services used here are taken without a check, so all of them must still exist. What the
    // map has not staged counts as 0 or an empty name.
    SceneParameters& params = SceneLoadingService::instance()->params;
    return {.isVictory = result == BattleEndResult::Victory,
            .rewardMoney = BattleRewards::moneyIn(BattleStateService::instance()->finalRewards()),
            .kills = BattleTrackingService::instance()->session.enemyShipKills,
            .playerHp = BattleStatistics::currentPlayerHp(),
            .fuelSpend = params.get(SceneParameters::stakedFuel, 0.f, true),
            .moveNode = params.get<std::string>(SceneParameters::stakedNode, "", true),
            .threatAdjust = params.get(SceneParameters::stakedThreat, 0, true),
            .bossRewardAdjust = params.get(SceneParameters::stakedBounty, 0.f, true)};
}

void BattleEndService::handOverToRun(BattleEndResult result) {
    BattleStatistics::trackOutlawsMissionEnded(takeOutcome(result));
}

void BattleEndService::announceOnMap() {
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    // Read now and carried as plain flags, so the next scene does not depend on the staked values
    // still being there. A threat of -1 counts as reduced; 0 or 2 does not.
    const bool didRaiseBounty = scenes.params.get(SceneParameters::stakedBounty, 0.f) != 0;
    const bool didReduceThreat = scenes.params.get(SceneParameters::stakedThreat, 0) < 0;
    scenes.registerActionOnNextScene([=, &scenes](Scene&) {
        if (didRaiseBounty) scenes.params.set(SceneParameters::didRaiseBounty, true);
        if (didReduceThreat) scenes.params.set(SceneParameters::didReduceThreat, true);
    });
}

bool BattleEndService::didOutlawsSessionEnd(const Outlaws::Session& session) {
    // Reaching the end of a sector finishes a tutorial only; in other modes the run ends here just
    // by the ship's HP running out.
    bool isTutorialOver = session.gameMode == OutlawsGameMode::Tutorial && session.currentSector &&
                          session.currentSector->didReachEnd() && session.totalSectors > 0;
    return session.currentShipHp <= 0 || isTutorialOver;
}
