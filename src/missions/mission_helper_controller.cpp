/*
 * Ties a mission's story to the course of the battle and gives it helpers for texts, waits, the
 * player's ship and the way out. On creation it subscribes to the battle's states and puts the
 * player at the spawn point. The start of the battle, or enabling the controller later, sets the
 * story going once; the end of the battle stops it. The services behind it are looked up at each
 * use, so they must exist by then.
 */
#include "missions/mission_helper_controller.h"

#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "npc/ship_patrol_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"

static const RegisterComponent<MissionHelperController> registered;

static constexpr double redAlertSeconds = 4, verdictSeconds = 2, escapePromptSeconds = 2.5;

static MissionConfigService& config() { return *Handle<MissionConfigService>(MissionConfigService::instance()); }
static BattleStateService& battle() { return *Handle<BattleStateService>(BattleStateService::instance()); }

Mission& MissionHelperController::mission() { return config().missionConfig; }
ShipInstanceManager& MissionHelperController::units() { return config().shipManager(); }
ShipController* MissionHelperController::playerInstance() { return units().playerShip(); }

void MissionHelperController::fields(Fields& f) { f("playerShipSpawn", playerShipSpawn); }

void MissionHelperController::onCreate() {
    battle().onBattleStateEntered.subscribe(*this, &MissionHelperController::enter);
    battle().onBattleEndResultChanged.subscribe(*this, [this](BattleEndResult result) {
        if (result == BattleEndResult::Victory) onMissionSuccess.raise();
    });
    initPlayerPosition();
}

// A controller that is enabled after the battle began has missed the change to DidStart, so it
// catches up here.
void MissionHelperController::onEnable() {
    if (battle().gameDidStart()) beginStory();
}

void MissionHelperController::initPlayerPosition() {
    if (playerShipSpawn && playerInstance())
        playerInstance()->transform().jumpTo(playerShipSpawn->transform.position(), playerShipSpawn->transform.rotation());
}

// The hold sets the blend time to 0 and lasts until the routine finishes at the end of the frame,
// so a camera chosen within this frame comes without a blend.
static Routine cutToNextCamera(EvenInactive) {
    Hold cut(Engine::current().cameras.blendSeconds, 0);
    co_await endOfFrame();
}

void MissionHelperController::enter(BattleState state) {
    switch (state) {
    case BattleState::WillStart:
        fading.stop();
        // Comes before the hook below, so that a camera which the hook switches to is still
        // covered by the cut.
        cutToNextCamera({*this});
        onBattleWillStart(battle().didSkipIntro());
        break;
    case BattleState::DidStart:
        onBattleDidStart();
        beginStory();
        break;
    case BattleState::DidEnd:
        // The story is stopped first, so that it cannot go on beside what the hook does at the
        // end.
        telling.stop();
        onBattleDidEnd();
        break;
    default: break;
    }
}

void MissionHelperController::beginStory() {
    // The order of the two tests matters: while the controller is not running, the flag stays
    // untouched, and a later onEnable can still begin the story. Once set, it keeps a second call
    // from telling the story twice.
    if (running() && !std::exchange(didBeginStory, true)) telling = story();
}

// With the prefix "zone_capture_" the id "intro" looks up "zone_capture_intro". Texts shared by
// all missions go to presentQuickAlert by their full key instead.
std::string MissionHelperController::getMissionStringRes(const std::string& id) const {
    return DefaultsService::getDefaultString(getStringResPrefix() + id);
}

std::string MissionHelperController::getPlatformStringSuffix() { return Constants::isPC() ? "pc" : "mobile"; }

Wait MissionHelperController::presentQuickAlert(const std::string&, double duration) { return seconds(duration); }

Wait MissionHelperController::announce(const std::string& id, double duration) {
    return presentQuickAlert(getMissionStringRes(id), duration);
}

Wait MissionHelperController::presentRedAlert() { return seconds(redAlertSeconds); }

void MissionHelperController::presentObjectives(const std::vector<Objective>&) {}

void MissionHelperController::cancelPlayerMovement() {
    ShipController* flagship = playerInstance();
    if (!flagship) return;
    // The route goes before the current move is cancelled, so that it holds no further point to
    // send the ship to. A ship without a route just stops.
    if (auto* route = flagship->get<ShipPatrolController>()) route->clear(false);
    flagship->movementController()->cancelMove(true);
}

void MissionHelperController::enableEscapeAsVictory(bool showObjectivesCompleteMsg) {
    // Not awaited: the player may escape at once, while the prompt is still running.
    presentEscapePrompt(showObjectivesCompleteMsg ? "title_mission_objectives_complete" : "");
    BattleEndService::enableEscapeAsVictory();
}

void MissionHelperController::enableEscapeAsDefeat(bool showObjectivesFailMsg) {
    presentEscapePrompt(showObjectivesFailMsg ? "title_mission_objectives_failed" : "");
    BattleEndService::enableEscapeAsDefeat();
}

// Takes the key by value because the routine outlives the call: after the wait, a reference to the
// caller's temporary would dangle. An empty key skips the verdict and its 2 seconds.
Routine MissionHelperController::presentEscapePrompt(std::string firstKey) {
    if (!firstKey.empty()) co_await presentQuickAlert(firstKey, verdictSeconds);
    presentQuickAlert("msg_escape_enabled", escapePromptSeconds);
}
