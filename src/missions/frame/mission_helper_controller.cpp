#include "missions/frame/mission_helper_controller.h"

#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "combat/player_command.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_patrol_controller.h"

static const RegisterComponent<MissionHelperController> registered;

/// Seconds: the intro fades out shortly before its end, and stays black while the camera cuts to the flagship.
static constexpr double fadeLead = 0.5, fadeSeconds = 0.25, blackSeconds = 0.75;
static constexpr double redAlertSeconds = 3.75, verdictSeconds = 2, escapePromptSeconds = 2.5;

static MissionConfigService& config() { return *Handle<MissionConfigService>(MissionConfigService::instance()); }
static BattleStateService& battle() { return *Handle<BattleStateService>(BattleStateService::instance()); }
static AlertUIController* alerts() { return AlertUIController::instance(); }
static BattleCanvasUIController* canvas() { return BattleCanvasUIController::instance(); }

Mission& MissionHelperController::mission() { return config().missionConfig; }
ShipInstanceManager& MissionHelperController::units() { return config().shipManager(); }
ShipController* MissionHelperController::playerInstance() { return units().playerShip(); }

void MissionHelperController::fields(Fields& f) { f("playerShipSpawn", playerShipSpawn); }

void MissionHelperController::onCreate() {
    // Before the battle's own work: the end sends the alerts away, and whoever still waited for one would go on.
    battle().onBattleStateChanged.subscribe(*this, [this](BattleState, BattleState next) {
        if (next == BattleState::DidEnd) stopRoutines();
    });
    battle().onBattleStateEntered.subscribe(*this, &MissionHelperController::enter);
    battle().onBattleEndResultChanged.subscribe(*this, [this](BattleEndResult result) {
        if (result == BattleEndResult::Victory) onMissionSuccess.raise();
    });
    if (canvas()) canvas()->onTitleCardDismissed.subscribe(*this, &MissionHelperController::onTitleCardDismissed);
    initPlayerPosition();
}

void MissionHelperController::onEnable() {
    if (battle().gameDidStart()) beginStory();
}

void MissionHelperController::initPlayerPosition() {
    if (playerShipSpawn && playerInstance())
        playerInstance()->transform().jumpTo(playerShipSpawn->transform.position(),
                                             playerShipSpawn->transform.rotation());
}

static Routine fadeOutOfIntro(EvenInactive) {
    co_await seconds(battle().introDuration() - fadeLead);
    if (alerts()) alerts()->fadeToBlack(blackSeconds, fadeSeconds);
}

static Routine cutToNextCamera(EvenInactive) {
    Hold cut(Engine::current().cameras.blendSeconds, 0);
    co_await endOfFrame();
}

void MissionHelperController::enter(BattleState state) {
    switch (state) {
    case BattleState::DidPrepare: fading = fadeOutOfIntro({*this}); break;
    case BattleState::WillStart:
        fading.stop();
        cutToNextCamera({*this});
        onBattleWillStart(battle().didSkipIntro());
        break;
    case BattleState::DidStart:
        onBattleDidStart();
        beginStory();
        break;
    case BattleState::DidEnd: onBattleDidEnd(); break;
    default: break;
    }
}

void MissionHelperController::beginStory() {
    if (running() && !std::exchange(didBeginStory, true)) story();
}

std::string MissionHelperController::getMissionStringRes(const std::string& id) const {
    return DefaultsService::getDefaultString(getStringResPrefix() + id);
}

std::string MissionHelperController::getPlatformStringSuffix() { return Constants::isPC() ? "pc" : "mobile"; }

Wait MissionHelperController::presentQuickAlert(const std::string& text, double duration) {
    return alerts() ? alerts()->presentQuickAlert(text, duration) : seconds(duration);
}

Wait MissionHelperController::announce(const std::string& id, double duration) {
    return presentQuickAlert(getMissionStringRes(id), duration);
}

Wait MissionHelperController::presentRedAlert() {
    return alerts() ? alerts()->presentRedAlert() : seconds(redAlertSeconds);
}

void MissionHelperController::showNameCard(const std::string& title, const std::string& subtitle, double duration) {
    if (canvas()) canvas()->showNameCard(title, subtitle, duration);
}

void MissionHelperController::presentObjectives(const std::vector<Objective>& objectives) {
    auto* list = ObjectiveUIController::instance();
    if (!list) return;
    list->setData(objectives);
    list->setUIVisible(!objectives.empty());
}

void MissionHelperController::cancelPlayerMovement() {
    ShipController* flagship = playerInstance();
    if (!flagship) return;
    if (auto* route = flagship->get<ShipPatrolController>()) route->clear(false);
    flagship->movementController()->cancelMove(true);
}

void MissionHelperController::cancelAndBlockPlayerMovement() {
    cancelPlayerMovement();
    PlayerCommand::current().ordersOff.set(*this, true);
}

void MissionHelperController::unblockPlayerMovement() { PlayerCommand::current().ordersOff.set(*this, false); }

void MissionHelperController::enableEscapeAsVictory(bool showObjectivesCompleteMsg) {
    presentEscapePrompt(showObjectivesCompleteMsg ? "title_mission_objectives_complete" : "");
    BattleEndService::enableEscapeAsVictory();
}

void MissionHelperController::enableEscapeAsDefeat(bool showObjectivesFailMsg) {
    presentEscapePrompt(showObjectivesFailMsg ? "title_mission_objectives_failed" : "");
    BattleEndService::enableEscapeAsDefeat();
}

Routine MissionHelperController::presentEscapePrompt(std::string firstKey) {
    if (!firstKey.empty()) co_await presentQuickAlert(firstKey, verdictSeconds);
    presentQuickAlert("msg_escape_enabled", escapePromptSeconds);
}
