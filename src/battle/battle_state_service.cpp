/*
 * Runs a battle as a chain of states in which change queues each request, announces it, enters the
 * state and then stores it. One routine in pending decides what comes next, and setBattleState
 * stops it before it schedules anything else. After an optional cut-scene, begin puts the battle
 * to rest and either skips the opening or starts playIntro, which raises onScenarioDue. The
 * presenter must then answer with onScenarioPresentationComplete or skipScenarioAndContinue,
 * because the way to DidStart begins there. The comparisons of states rely on the order of the
 * enum's values.
 */
#include "battle/battle_state_service.h"

#include "battle/mission_config_service.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/battle_screen.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/base/log.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/saves/prefs_service.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<BattleStateService> registered;

/// Seconds: from the last word to the brakes, of the red alert, and from the decision to the end.
static constexpr float prepareDelay = 1, redAlertDuration = 4, endDelay = 2;
/// Seconds: the intro fades out shortly before its end, and stays black while the camera cuts to the flagship.
static constexpr float fadeLead = 0.5f, blackSeconds = 0.75f, fadeSeconds = 0.25f;
/// How many times faster the dust flies past while the flagship comes in.
static constexpr float introHaste = 50;
/// Seconds after which the flagship's engines flare once more, when somebody speaks for so long.
static constexpr float secondBurn = 1;

static void tell(const std::string& what) { logInfo("BattleStateService - " + what); }

static MissionConfigService& battle() { return *MissionConfigService::instance(); }
static bool skipAllIntro() { return battle().missionConfig.skipAllIntro; }

static ShipThrusterController* flagshipEngines() {
    ShipController* flagship = battle().shipManager().playerShip();
    return flagship ? flagship->thrusterController() : nullptr;
}

void BattleStateService::fields(Fields& f) {
    f("introPlayable", introPlayable);
    f("startsByItself", startsByItself);
}

float BattleStateService::introDuration() const { return introPlayable ? introPlayable->duration() : 0; }

void BattleStateService::onStart() {
    // Comes before the early return, so a battle that waits for somebody else to set a state also
    // saves before a pause.
    engine().pausing.subscribe(*this, &BattleStateService::saveBeforePause);
    if (!startsByItself) return;
    battle().shipManager().toggleEnemyShips(false);
    battle().prepareLevelMaps();
    const std::string& before = battle().missionConfig.preScenarioPath;
    if (before.empty()) begin();
    else playBefore(before);
}

/// The camera jumps to the next one instead of gliding there.
static Routine cutToNextCamera(Owner&) {
    // The blend time stays at zero until this routine ends with the frame. Callers therefore start
    // it in the same frame in which they switch cameras and need not await it.
    Hold cut(Engine::current().cameras.blendSeconds, 0);
    co_await endOfFrame();
}

Routine BattleStateService::playBefore(std::string preScenario) {
    // The template is found by the last part of the path: "a/b/c" gives "c". Without a slash rfind
    // returns npos, adding 1 wraps it to 0, and the whole string is the name.
    const SceneObject* stage = engine().templates.find(preScenario.substr(preScenario.rfind('/') + 1));
    Handle<SceneObject> shown = stage ? &scene().instantiate(*stage) : nullptr;
    Handle<TimelineDirector> timeline = shown ? shown->getInChildren<TimelineDirector>() : nullptr;
    if (!timeline) logWarning(title() + " WARNING - there is no cut-scene " + preScenario);
    if (timeline) {
        isPreMission = true;
        Cutscene cutscene;
        // The channels stay lowered for as long as cutscene lives, which is to the end of this
        // block.
        for (SoundChannel channel : {SoundChannel::Music, SoundChannel::Ambience})
            engine().sound.channel(channel).lowered.hold(cutscene);
        co_await cutscene.play(timeline);
        isPreMission = false;
        cutToNextCamera(*this);
    }
    if (shown) shown->destroy();
    begin();
}

void BattleStateService::begin() {
    if (auto* camera = BattleCameraService::instance()) camera->switchToIntroEndVCam();
    setBattleState(BattleState::Idle);
    if (!BattleScreen::current().hasValidScenario() || skipAllIntro()) {
        tell("runStartingStateSequence - no valid scenario, auto skipping");
        return skipScenarioAndContinue();
    }
    setBattleState(BattleState::WillPrepare);
    // Must follow setBattleState, which stops whatever pending holds.
    pending = playIntro();
}

void BattleStateService::setBattleState(BattleState next, float delay) {
    pending.stop();
    if (delay > 0) pending = changeAfter(next, delay);
    else change(next);
}

Routine BattleStateService::changeAfter(BattleState next, float delay) {
    co_await seconds(delay);
    // The routine lets go of its own handle first, because entering the next state may call
    // setBattleState, and that stops whatever pending holds.
    pending = {};
    change(next);
}

void BattleStateService::change(BattleState next) {
    // A request made by a listener or by enter during a change only joins the queue, and the outer
    // loop takes it up afterwards. The front entry stays until its change is done, which is how a
    // nested call finds more than one and returns.
    asked.push_back(next);
    if (asked.size() > 1) return;
    for (; !asked.empty(); asked.pop_front()) {
        next = asked.front();
        // Judged when its turn comes, not when it was asked for. WillEnd may follow itself, so
        // that a second notice starts the end delay anew: notices at 0 and 1.5 seconds lead to
        // DidEnd at 3.5 instead of 2.
        if (isLeft || gameDidEnd() || (next == state && next != BattleState::WillEnd)) continue;
        tell("onStateChanged " + nameOf(state) + " -> " + nameOf(next));
        onBattleStateChanged.raise(state, next);
        guarded([&] { return "battle state " + nameOf(next); }, [&] { enter(next); });
        // Stored only after enter, so that everything called from there still sees the old state,
        // while listeners of onBattleStateEntered see the new one.
        state = next;
        onBattleStateEntered.raise(next);
    }
}

void BattleStateService::enter(BattleState next) {
    switch (next) {
    case BattleState::Unknown: return;
    case BattleState::Idle: return rest();
    case BattleState::WillPrepare:
        if (!skipAllIntro()) afterburner = rushIn();
        return;
    case BattleState::DidPrepare: return slowDown();
    case BattleState::WillStart: return wakeCrews();
    case BattleState::DidStart: return beginFight();
    case BattleState::WillEnd:
        tell("onGameWillEnd - reason: " + nameOf(endReason));
        return setBattleState(BattleState::DidEnd, endDelay);
    case BattleState::DidEnd: return closeBattle();
    }
}

Routine BattleStateService::playIntro() {
    if (introPlayable) {
        introPlayable->play();
        co_await introPlayable->stopped;
        tell("onIntroPlayableComplete");
    }
    BattleNews::current().onScenarioDue.raise();
}

void BattleStateService::skipScenarioAndContinue() {
    if (isScenarioOver || state > BattleState::WillPrepare) return;
    tell("skipScenarioAndContinue");
    isIntroSkipped = true;
    setBattleState(BattleState::WillPrepare);
    // By now setBattleState has stopped playIntro, even if the state was WillPrepare already, so
    // the end of the timeline no longer raises onScenarioDue.
    if (introPlayable) introPlayable->skip();
    onScenarioPresentationComplete();
}

void BattleStateService::onScenarioPresentationComplete() {
    tell("onScenarioPresentationComplete");
    if (state != BattleState::WillPrepare)
        return tell("onScenarioPresentationComplete can only start from " + nameOf(BattleState::WillPrepare));
    // Lets the first report through and drops later ones, so that approach is not started twice.
    if (std::exchange(isScenarioOver, true)) return;
    // Without an intro the three states follow one another within this call. If one of them leads
    // to the end of the battle, advanceTo ignores the rest.
    if (!skipAllIntro()) pending = approach();
    else
        for (BattleState next : {BattleState::DidPrepare, BattleState::WillStart, BattleState::DidStart})
            advanceTo(next);
}

void BattleStateService::advanceTo(BattleState next) {
    if (state < next) change(next);
}

// Uses advanceTo and not setBattleState, which would stop pending and thereby this very routine.
Routine BattleStateService::approach() {
    co_await seconds(prepareDelay);
    advanceTo(BattleState::DidPrepare);
    // Both waits together last as long as the intro. With 8 seconds the fade starts after 7.5 and
    // WillStart follows 0.5 later; with 0.3 the fade starts at once and the second wait takes the
    // 0.3.
    const float untilFade = std::max(0.f, introDuration() - fadeLead);
    co_await seconds(untilFade);
    BattleView::current().onFadeToBlack.raise(blackSeconds, fadeSeconds);
    co_await seconds(introDuration() - untilFade);
    advanceTo(BattleState::WillStart);
    if (battle().missionConfig.showRedAlert) co_await seconds(redAlertDuration);
    advanceTo(BattleState::DidStart);
}

Routine BattleStateService::rushIn() {
    if (auto* environment = BattleEnvironmentService::instance()) environment->setDustHaste(introHaste);
    for (Wait moment : {endOfFrame(), seconds(secondBurn)}) {
        co_await moment;
        // Looked up again after each wait, since the flagship may be gone by then. The second burn
        // comes only if slowDown has not stopped this routine before.
        if (auto* engines = flagshipEngines()) engines->playAccelerationEffects();
    }
}

void BattleStateService::slowDown() {
    afterburner.stop();
    if (introPlayable) introPlayable->skip();
    // Without an intro rushIn never ran, so there is neither speed nor dust to bring back to
    // normal.
    if (skipAllIntro()) return;
    if (auto* engines = flagshipEngines()) engines->playDecelerationEffects(introDuration());
    if (auto* environment = BattleEnvironmentService::instance()) environment->setDustHaste(1, introDuration());
}

// Takes the displays, the crews and the player's input away under this service's own key;
// wakeCrews and beginFight give them back under the same key.
void BattleStateService::rest() {
    TimeScaleService::setToBaseTime();
    BattleView::current().displaysOff.set(*this, true);
    battle().shipManager().toggleAllNPCs(*this, false);
    PlayerCommand::current().cancelAwaited();
    togglePlayerInput(*this, false);
}

void BattleStateService::wakeCrews() {
    // Has to run before switchToGameplayVCam, or the camera would glide from the intro to the
    // battle.
    cutToNextCamera(*this);
    battle().shipManager().toggleEnemyShips(true);
    battle().shipManager().toggleAllNPCs(*this, true);
    battle().toggleLevelMaps(true);
    if (auto* camera = BattleCameraService::instance()) camera->switchToGameplayVCam();
    if (battle().missionConfig.showRedAlert) BattleNews::current().onRedAlert.raise();
}

void BattleStateService::beginFight() {
    // Repeated from wakeCrews, because setBattleState can lead straight to DidStart without
    // passing WillStart.
    battle().shipManager().toggleAllNPCs(*this, true);
    togglePlayerInput(*this, true);
    BattleView::current().displaysOff.set(*this, false);
}

void BattleStateService::disposeAll() {
    // Set first: from here on change drops every state that is still asked for.
    isLeft = true;
    PrefsService::settleBattle(false);
    // The routines stop before the timeline is skipped, so none that waits for its end goes on.
    stopRoutines();
    if (introPlayable) introPlayable->skip();
}
