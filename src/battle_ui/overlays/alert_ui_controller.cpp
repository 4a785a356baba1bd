/*
 * Runs messages, quick alerts, the red alert and fades as routines, and works out each frame from
 * those still running what the screen shows. Timed messages, quick alerts, red alerts and fades
 * each have a slot where a new one stops the last; messages are also gathered in `speaking`, to be
 * dismissed together. A message is a Speech inside its routine, so it goes when the routine ends
 * or is stopped, and its handle in `speeches` turns empty. onLateFrame drops such handles and
 * shows the newest message left. The events subscribed to in onStart feed the same methods that
 * other code calls.
 */
#include "battle_ui/overlays/alert_ui_controller.h"

#include "battle_ui/movement_ui_controller.h"
#include "battle_ui/unit_looks.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "foundation/text_injector.h"

static const RegisterComponent<AlertUIController> registered;

static constexpr const char* voiceOnly = "Characters/avatar_audio_only";
static constexpr double quickOpening = 0.075;
/// The red alert calls all hands, then opens fire, and is gone when it ends.
static constexpr double allHandsSeconds = 1.75, openFireSeconds = 2, redFading = 0.25;
static constexpr float alarmVolume = 0.15f, soundFade = 0.5f;

void AlertModel::fields(Fields& f) {
    f("speech", speech);
    f("isSpeaking", isSpeaking);
    f("waitsForPlayer", waitsForPlayer);
    f("readKeys", readKeys);
    f("speeches", speeches);
    f("quickText", quickText);
    f("isQuickShown", isQuickShown);
    f("quickAlerts", quickAlerts);
    f("isRedShown", isRedShown);
    f("isFireOpen", isFireOpen);
    f("black", black);
}

AlertUIController::AlertUIController() : UIController("Alerts") { on("read", &AlertUIController::playerHasRead); }

void AlertUIController::onStart() {
    BattleView& view = BattleView::current();
    // A story clears messages and the quick alert, but leaves a red alert or a fade running.
    view.onStoryBegun.subscribe(*this, [this] {
        dismissQuickAlert();
        dismissAllAvatarAlerts();
    });
    view.onFadeToBlack.subscribe(*this,
                                 [this](double seconds, double transition) { fadeToBlack(seconds, transition); });
    BattleNews::current().onRedAlert.subscribe(*this, [this] { presentRedAlert(); });
    BattleNews::current().onProtest.subscribe(*this, [this](const ShipController& unit, const std::string& words) {
        remark({.text = words, .colour = nameOf(UnitLooks::sideOf(unit)), .duration = 1});
    });
    BattleNews::current().onNotice.subscribe(
        *this, [this](const std::string& text, double seconds) { presentQuickAlert(text, seconds); });
    BattleNews::current().onReport.subscribe(*this, [this](const std::string& text, double seconds) {
        remark({.text = text, .colour = "Friend", .duration = seconds});
    });
    if (auto* stage = BattleStage::instance())
        stage->onBattleStateEntered.subscribe(*this, [this](BattleState state) {
            if (state == BattleState::DidEnd) dismissAll();
        });
}

static bool messagesWait() { return BattleView::current().messagesWait.held(); }

/// An alert does not belong to who waits for it: it goes on without him.
static Wait endOf(const Routine& alert) { return alert; }

/// The old alert is stopped last, because whoever waited for it goes on at once and may present the next.
static Wait replace(Routine& old, Routine next) {
    // The slot holds the new alert before the old one stops, so a waiter who presents another at
    // once replaces the right one. The wait is made from `next`, since the slot may hold a later
    // alert by then.
    std::exchange(old, next).stop();
    return endOf(next);
}

Wait AlertUIController::presentInteractiveAvatarAlert(AlertMessageBlock block) {
    return endOf(startSpeaking(std::move(block), true));
}

Wait AlertUIController::presentTimedAvatarAlert(AlertMessageBlock block, double delay) {
    return replace(singleAlert, startSpeaking(std::move(block), false, delay));
}

// A remark takes no slot, so it neither ends the current timed message nor is ended by the next.
void AlertUIController::remark(AlertMessageBlock block) { startSpeaking(std::move(block), false); }

Routine AlertUIController::startSpeaking(AlertMessageBlock block, bool waitsForPlayer, double delay) {
    // Finished routines are swept out at each start, so the list does not grow through a long
    // battle.
    std::erase_if(speaking, [](const Routine& routine) { return !routine.running(); });
    Routine started = speak(std::move(block), waitsForPlayer, delay);
    speaking.push_back(started);
    return started;
}

Routine AlertUIController::speak(AlertMessageBlock block, bool waitsForPlayer, double delay) {
    // During the delay there is no Speech yet, so nothing is shown, but the routine is already in
    // `speaking` and can be dismissed.
    if (delay > 0) co_await seconds(delay);
    Speech speech;
    speech.block = block;
    speech.block.text = TextInjector::getInjectedText(block.text);
    ui::Interface* interface = engine().interface.get();
    // The voice picture stands in for a missing portrait and for one the interface has no picture
    // of. Without an interface, the name given is kept.
    if (block.portrait.empty() || (interface && !interface->images.hasPicture(block.portrait)))
        speech.block.portrait = voiceOnly;
    speech.waitsForPlayer = waitsForPlayer;
    speeches.push_back(speech);
    engine().sound.play("Sound/comms_open",
                        {.channel = SoundChannel::Interface, .owner = speech, .fadeOut = soundFade});
    // Either the player's answer ends the message, or its time, which runs only while isReadable
    // holds. A message of 3 seconds that is unreadable for 5 in between takes 8 in all.
    if (waitsForPlayer) co_await speech.read;
    else co_await secondsWhile(*this, BattleView::isReadable, block.duration);
    playSound("Sound/comms_close");
}

void AlertUIController::playerHasRead() {
    // Only the message on the screen is answered. The handle is empty once that message has ended,
    // and raising the event of a timed one ends nothing, as its routine waits for the time.
    if (shownSpeech) shownSpeech->read.raise();
}

void AlertUIController::dismissAllAvatarAlerts() {
    // The list is emptied before the routines stop. A waiter goes on at once and may present a new
    // message, which would otherwise change the list under this loop.
    for (const Routine& routine : std::exchange(speaking, {})) routine.stop();
}

Wait AlertUIController::presentQuickAlert(const std::string& text, double duration) {
    // An empty text leaves a running quick alert and its words alone.
    if (text.empty()) return endOf({});
    model.quickText = TextInjector::getInjectedText(text);
    return replace(quickAlert, callOut(duration));
}

Routine AlertUIController::callOut(double duration) {
    ++model.quickAlerts;
    playSound("Sound/ui_alert_quick");
    co_await secondsWhile(*this, BattleView::isReadable, duration + quickOpening, Timeline::Real);
}

Wait AlertUIController::presentRedAlert() { return replace(redAlert, soundRedAlert()); }

Routine AlertUIController::soundRedAlert() {
    // Owns the looping alarm, so the loop fades out whether the routine runs to its end or is
    // stopped halfway.
    Scope alarm;
    playSound("Sound/red_alert");
    engine().sound.play("Sound/red_alert_loop",
                        {.volume = alarmVolume, .loop = true, .owner = alarm, .fadeOut = soundFade});
    // Both flags may still be set from an earlier red alert, whether it ended or was stopped.
    model.isFireOpen = isRedFading = false;
    co_await endOfFrame();  // The alarm may be raised on the way into the state in which the crews may answer it.
    BattleChatterService::playAny(ChatterInfo::Situation::CombatStart);
    co_await seconds(allHandsSeconds);
    model.isFireOpen = true;
    // Apart from the first frame, fire opens at 1.75 seconds, the alert leaves the screen at 3.5
    // and the routine ends at 3.75.
    co_await seconds(openFireSeconds - redFading);
    isRedFading = true;  // so that whoever waits finds the top of the screen free
    co_await seconds(redFading);
}

Wait AlertUIController::fadeToBlack(double duration, double transition) {
    // Shares its slot with fadeIn, so either one cuts the other short and `black` has a single
    // writer.
    return replace(fading, fade(duration, transition));
}

Routine AlertUIController::fade(double duration, double transition) {
    co_await over(*this, transition, [this](float part) { model.black = part; });
    co_await seconds(duration);
    co_await brighten(transition);
}

Wait AlertUIController::fadeIn(double transition) { return replace(fading, brighten(transition)); }

Routine AlertUIController::brighten(double transition) {
    // Starts from full black whatever the value was: a quarter of the way through, `black` is
    // 0.75.
    co_await over(*this, transition, [this](float part) { model.black = 1 - part; });
}

// A fade is left running on purpose of the slots: it belongs to none of the three kinds dismissed
// here.
void AlertUIController::dismissAll() {
    dismissAllAvatarAlerts();
    dismissQuickAlert();
    dismissRedAlert();
}

/// While the player has the helm, Space changes the mode. In a film his hand lies on it as in a dialogue.
std::string AlertUIController::readKeys() const {
    auto* movement = MovementUIController::instance();
    return movement && movement->isUsable() && !engine().input.keyboardOff.held() ? "enter" : "enter space";
}

/// What is shown is what still runs, so no way of ending can leave an alert on the screen.
void AlertUIController::onLateFrame(float) {
    // The black is part of this screen, so a running fade keeps it visible after the battle is
    // over.
    screen.hidden.set(*this, BattleStage::isOver() && !fading.running());
    // Waiting messages are only hidden. Their routines go on, and they are seen again if they
    // still run afterwards.
    model.isQuickShown = quickAlert.running() && !messagesWait();
    model.isRedShown = redAlert.running() && !isRedFading && !messagesWait();
    model.readKeys = readKeys();
    std::erase_if(speeches, [](Handle<Speech> speech) { return !speech; });
    model.isSpeaking = !speeches.empty() && !messagesWait();
    // When the newest message ends, the one below it becomes the last and differs from
    // shownSpeech, so it is shown again and counted as new. For A, then B, then A again, the
    // counter goes 1, 2, 3. With none left, the model keeps the last words while isSpeaking is
    // false.
    if (speeches.empty() || speeches.back() == shownSpeech) return;
    shownSpeech = speeches.back();
    model.speech = shownSpeech->block;
    model.waitsForPlayer = shownSpeech->waitsForPlayer;
    ++model.speeches;
}
