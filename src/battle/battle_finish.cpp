// The end of a battle: from the decision, through the results, back to where the player came from.
#include <tuple>

#include "battle/battle_end_service.h"
#include "battle/battle_rewards.h"
#include "battle/battle_state_service.h"
#include "battle/battle_statistics.h"
#include "battle/field/pickup_controller.h"
#include "battle/mission_config_service.h"
#include "battle/player_escape.h"
#include "combat/battle_news.h"
#include "combat/battle_screen.h"
#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "engine/files/file_queue.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/constants.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

/// Seconds before the results come: usually, and while the flagship leaves. Then those for which a title stands that
/// has no results.
static constexpr float resultsDelay = 1, resultsDelayOnEscape = 3, titleSeconds = 3;

static BattleEndResult getBattleEndResult(BattleEndReason reason) {
    using enum BattleEndReason;
    switch (reason) {
    case AllEnemiesDestroyed:
    case PlayerEscapedVictory:
    case PlayerObjectiveSuccess: return BattleEndResult::Victory;
    case PlayerDestroyed:
    case PlayerEscapedDefeat:
    case PlayerObjectiveFail: return BattleEndResult::Defeat;
    case PlayerEscaped: return BattleEndResult::Retreat;
    case Unknown: break;
    }
    return BattleEndResult::Unknown;
}

static bool isEscape(BattleEndReason reason) {
    using enum BattleEndReason;
    return reason == PlayerEscaped || reason == PlayerEscapedVictory || reason == PlayerEscapedDefeat;
}

void BattleStateService::end(BattleEndReason reason, BattleState next) {
    const bool isOver = gameDidEnd() || std::ranges::count(asked, BattleState::DidEnd) > 0;
    const bool isMeant = reason != BattleEndReason::Unknown && !isOver;
    logInfo("BattleStateService - notifyGame" + nameOf(next) + " - reason: " + nameOf(reason) +
            (isMeant ? "" : ", do nothing"));
    if (!isMeant) return;
    endReason = reason;
    setBattleState(next);
}

/// The flagship gets what the player has paid for. Where nobody has left him the time to gather, she also gets what
/// floats and is worth it. Tells what that was: it still lies there.
static std::vector<PickupController*> giveGoods(Scene& scene, bool isRushed) {
    ShipController* flagship = ShipInstanceManager::flagship();
    if (!flagship || flagship->isDeadOrDestroyed()) return {};
    std::vector<PickupController*> given = scene.all<PickupController>();
    std::erase_if(given, [isRushed](const PickupController* goods) {
        return goods->isOver() || !(goods->isPaidFor || (isRushed && goods->isTreasure()));
    });
    for (PickupController* goods : given) goods->giveQuietly(*flagship);
    return given;
}

void BattleStateService::drawUp(BattleEndResult result) {
    endResult = result;
    if (const auto* tracking = BattleTrackingService::instance()) {
        finalScore = BattleScore::of(endResult, MissionConfigService::instance()->missionConfig, tracking->session,
                                     BattleStatistics::currentPlayerHp(), BattleStatistics::maxPlayerHp());
        BattleStatistics::trackOnMissionEnd();
    }
    onBattleEndResultChanged.raise(endResult);
}

void BattleStateService::closeBattle() {
    logInfo("BattleStateService - onGameDidEnd - reason: " + nameOf(endReason));
    MissionConfigService& battle = *MissionConfigService::instance();
    rest();
    battle.destroySpawnedProjectiles();
    CameraExtensions::toggleWorldUI(*this, false);
    const BattleEndResult result = getBattleEndResult(endReason);
    for (PickupController* goods : giveGoods(scene(), result == BattleEndResult::Victory && !isEscape(endReason)))
        goods->onDestroyPickup(false);
    drawUp(result);

    float delay = isEscape(endReason) ? resultsDelayOnEscape : resultsDelay;
    ShipController* flagship = ShipInstanceManager::flagship();
    if (flagship && isEscape(endReason)) performPlayerEscape(*flagship);
    if (battle.missionConfig.skipResults) finishAfterTitle(delay);
    else BattleNews::current().onResultsDue.raise(endResult, delay);
    if (battle.missionConfig.isOutlaws()) BattleEndService::announceOnMap();
    saveOutcome();
    // All sums count what is due to her already; now she is seen to have it.
    if (flagship && !flagship->isDeadOrDestroyed()) flagship->mend(flagship->repairsDue);
}

bool BattleStateService::canRetry() const {
    return endResult == BattleEndResult::Defeat && !MissionConfigService::instance()->missionConfig.isOutlaws();
}

Routine BattleStateService::finishAfterTitle(float delay) {
    co_await BattleScreen::current().presentTitleOnly(endResult, delay);
    co_await seconds(titleSeconds);
    finish();
}

/// A victory opens the next mission, and the last one of an episode the next episode. The menu starts the prologue from
/// its file, which does not name its episode.
static void saveProgress(Mission mission, bool isVictory) {
    const Episode* listed = mission.episode ? nullptr : PrefsService::findEpisode(mission.assetPath);
    if (listed && !listed->isHidden()) mission.episode = *listed;
    mission.isCompleted |= isVictory;
    PrefsService::saveMissionProgress(mission);
    if (!mission.episode) return;
    if (auto next = isVictory ? mission.nextMission() : std::nullopt) {
        next->isUnlocked = true;
        PrefsService::saveMissionProgress(*next);
    }
    const std::vector<Episode>& episodes = PrefsService::playableEpisodes();
    auto own = std::ranges::find(episodes, mission.episode->id, &Episode::id);
    if (own == episodes.end() || !own->isCompleted() || !own->getNext(episodes)) return;
    Episode next = *own->getNext(episodes);
    next.isAvailable = true;
    PrefsService::saveEpisodeProgress(next);
}

const std::vector<Reward>& BattleStateService::finalRewards() {
    if (rewards) {
        logInfo("BattleStateService - calculateFinalRewards: already calculated!");
        return *rewards;
    }
    logInfo("BattleStateService - calculateFinalRewards: result " + nameOf(endResult));
    const Mission& mission = MissionConfigService::instance()->missionConfig;
    rewards = BattleRewards::calculateFinalRewards(endResult, mission);
    // Without results there is no pay; what the player has found is his all the same.
    if (mission.skipResults) std::erase_if(*rewards, [](const Reward& reward) { return !reward.ignoreMultipliers; });
    return *rewards;
}

static void goBack(bool withLoadingScreen) {
    SceneLoadingService& scenes = *SceneLoadingService::instance();
    int previous = scenes.params.get(SceneParameters::previousScene, Constants::Scene::MenuScene, true);
    scenes.loadScene(previous, LoadSceneMode::Single, withLoadingScreen);
}

void BattleStateService::saveOutcome() {
    Mission& mission = MissionConfigService::instance()->missionConfig;
    PrefsService::settleBattle(true);
    PrefsService::saveItemRewards(mission.rewards);
    PrefsService::saveCurrencyRewards(finalRewards());
    if (!mission.skipResults) mission.display.highScore = int(finalScore.finalScore);
    saveProgress(mission, endResult == BattleEndResult::Victory);
    if (mission.isOutlaws()) BattleEndService::handOverToRun(endResult);
}

/// A battle that is decided by then counts, too, and so does one whose flagship still burns out. Whoever closes the
/// game leaves the battle; whoever only puts it aside comes back.
void BattleStateService::saveBeforePause() {
    if (BattleEndService::isFlagshipSunk()) BattleEndService::checkBattleDidEnd();
    if (BattleEndService::isWon()) engine().quitting ? BattleEndService::escape() : insureVictory();
    if (gameWillEnd()) setBattleState(BattleState::DidEnd);
    if (gameDidEnd()) IOService::files().finish();
}

/// The system may end a game that lies in the background, and tells nobody. So until the player comes back, the disk
/// has what he would have if he had left. The game itself knows nothing of that, and with its next frame neither does
/// the disk.
void BattleStateService::insureVictory() {
    Mission& mission = MissionConfigService::instance()->missionConfig;
    SceneParameters& params = SceneLoadingService::instance()->params;
    ShipController* flagship = ShipInstanceManager::flagship();
    const auto battleNow = std::tuple(mission, params);
    const float repairsDue = flagship ? flagship->repairsDue : 0;

    PrefsService::saveForNow([this] {
        giveGoods(scene(), !BattleEndService::escapeAsVictory());
        drawUp(BattleEndResult::Victory);
        saveOutcome();
    });

    std::tie(mission, params) = battleNow;
    if (flagship) flagship->repairsDue = repairsDue;
    rewards.reset();
    finalScore = {};
    endResult = BattleEndResult::Unknown;
}

void BattleStateService::finish() {
    if (!gameDidEnd() || std::exchange(isLeft, true)) return;
    goBack(true);
}

void BattleStateService::restart() {
    if (isLeft) return;
    disposeAll();
    SceneLoadingService::instance()->reloadCurrentScene();
}

void BattleStateService::quit() {
    if (isLeft) return;
    disposeAll();
    goBack(false);
}
