/*
 * Shows title card, name card, subtitles and the offer to skip over a battle, and switches the
 * screens below `gameplay` on and off. `open` runs once from onStart: it lets a frame pass, fades
 * in, binds the mission's title and, after a cut-scene that comes before the battle, presents or
 * dismisses the card. Both paths raise onTitleCardDismissed. Each late frame, updateGameplay
 * compares the holds of BattleView with its own flags, starts a flicker when they differ and
 * applies the result to the gameplay screens.
 */
#include "battle_ui/overlays/battle_canvas_ui_controller.h"

#include "combat/battle_mission.h"
#include "combat/battle_stage.h"
#include "combat/player_input.h"
#include "engine/math/random.h"
#include "foundation/records/mission.h"
#include "foundation/text_injector.h"

static const RegisterComponent<BattleCanvasUIController> registered;

static constexpr double firstFadeSeconds = 1, titleSeconds = 4, titleLeavingSeconds = 1;
static constexpr double flickerOffSeconds = 0.08;
static constexpr float latestFlickerOn = 0.75f, flickerOnVolume = 0.25f;
static constexpr const char* letterBoxLook = "letterbox";

void BattleCanvasModel::fields(Fields& f) {
    f("black", black);
    f("difficulty", difficulty);
    f("difficultyColour", difficultyColour);
    f("code", code);
    f("title", title);
    f("isTitleShown", isTitleShown);
    f("isTitleShaded", isTitleShaded);
    f("name", name);
    f("subtitle", subtitle);
    f("isNameShown", isNameShown);
    f("names", names);
    f("subtitles", subtitles);
    f("canSkip", canSkip);
}

BattleCanvasUIController::BattleCanvasUIController() : UIController("BattleCanvas") {
    screen.on("skip", [] { BattleView::current().skip(); });
}

void BattleCanvasUIController::fields(Fields& f) {
    UIController::fields(f);
    f("gameplay", gameplay);
    f("autoPlayTitleCard", autoPlayTitleCard);
}

void BattleCanvasUIController::onStart() {
    BattleView::current().onSubtitle.subscribe(*this, [this](const std::string& text, float duration) {
        model.subtitles = text;
        // The old timer has to go first. A subtitle of 3 seconds followed by another after 2 would
        // otherwise wipe out the new one a second later.
        subtitle.stop();
        subtitle = after(*this, duration, [this] { model.subtitles.clear(); });
    });
    open();
}

/// Waits for the scripts of the mission to start: they may want no title, or to hear when it has gone.
Routine BattleCanvasUIController::open() {
    co_await endOfFrame();
    isOpened = true;
    // Not awaited, so the title is bound while the picture is still coming up.
    over(*this, firstFadeSeconds, [this](float part) { model.black = 1 - part; }, Timeline::Real);
    if (auto* config = BattleMission::instance()) bindTitleCard(config->missionConfig);
    // Waits for the next state that the stage enters, so the title does not lie over the
    // cut-scene.
    if (auto* stage = BattleStage::instance(); stage && stage->isCutsceneBefore()) co_await stage->onBattleStateEntered;
    // The flag is overwritten with the answer. When that is false, presentTitleCard has already
    // dismissed the card.
    if (autoPlayTitleCard) autoPlayTitleCard = presentTitleCard(titleSeconds);
    else dismissTitleCard();
}

void BattleCanvasUIController::bindTitleCard(const Mission& mission) {
    bool isHard = mission.difficulty == MissionDifficulty::Hard;
    model.difficulty = mission.difficulty == MissionDifficulty::Unknown ? ""
                       : isHard                                         ? "difficulty_hard"
                                                                        : "difficulty_normal";
    // Any difficulty but Hard takes the normal colour, the unknown one included.
    model.difficultyColour = isHard ? "Hard" : "Normal";
    // The code of a wanted captain is his name once more.
    const bool isBounty = mission.outlawsMission == Outlaws::MissionType::BossFight;
    model.code = isBounty ? "outlaws_map_title_wanted" : TextInjector::getInjectedText(mission.display.code);
    model.title = mission.display.names.current();
}

bool BattleCanvasUIController::presentTitleCard(double duration) {
    // The card is judged by what the model holds, so bindTitleCard has to come first.
    if (model.code.empty() || model.title.empty()) {
        dismissTitleCard();
        return false;
    }
    isTitleGone = false;
    // A card that is stopped does not reach its own dismissal, so a replaced card raises no event
    // and only the new one does.
    titleCard.stop();
    titleCard = playTitleCard(duration);
    return true;
}

Routine BattleCanvasUIController::playTitleCard(double duration) {
    // With 4 seconds, the title leaves at 4, its shade at 4.5, and the card counts as dismissed at
    // 5.
    model.isTitleShown = model.isTitleShaded = true;
    co_await seconds(duration);
    model.isTitleShown = false;
    co_await seconds(titleLeavingSeconds / 2);
    model.isTitleShaded = false;
    co_await seconds(titleLeavingSeconds / 2);
    dismissTitleCard();
}

void BattleCanvasUIController::dismissTitleCard() {
    isTitleGone = true;
    onTitleCardDismissed.raise();
}

void BattleCanvasUIController::showNameCard(const std::string& title, const std::string& subtitle, double duration) {
    model.name = title;
    model.subtitle = subtitle;
    model.isNameShown = true;
    ++model.names;
    nameCard.stop();
    nameCard = after(*this, duration, [this] { model.isNameShown = false; });
}

std::vector<AnyUIController*> BattleCanvasUIController::gameplayControllers() const {
    // Gathered anew at each call, so screens added below `gameplay` later are switched as well.
    // Without `gameplay` there is nothing to switch.
    return gameplay ? gameplay->allInChildren<AnyUIController>(Which::All) : std::vector<AnyUIController*>();
}

void BattleCanvasUIController::updateGameplay() {
    const BattleView& view = BattleView::current();
    const bool wasWatching = std::exchange(isWatching, view.displaysOff.held() && !isPlayerInputEnabled());
    // The moment the player stops watching, the controls are kept inert a little longer.
    if (wasWatching && !isWatching) comingBack = outlastLastClick();
    if (isSwitchedOff != view.displaysOff.held()) {
        isSwitchedOff = !isSwitchedOff;
        // A flicker that is still on its way to dark must not finish. If the displays came back
        // after 0.05 seconds, it would set isDark at 0.08 and hide them again.
        goingDark.stop();
        if (isSwitchedOff) goingDark = flickerOff();
        else flickerOn();
    }
    for (AnyUIController* controller : gameplayControllers()) {
        // The two flags differ while the flicker runs: the screens refuse input as soon as they
        // are switched off, but stay visible until isDark follows.
        controller->anyScreen().hidden.set(*this, isDark);
        controller->anyScreen().inert.set(*this, isSwitchedOff || view.displaysInert.held());
        controller->anyScreen().hasGameKeys = true;
    }
}

Routine BattleCanvasUIController::flickerOff() {
    const bool isSilent = BattleView::current().displaysOff.newest(0) == BattleView::silently;
    // Before the first picture, or when the newest hold asks for silence, the displays go dark at
    // once, without sound, flicker or delay.
    if (isOpened && !isSilent) {
        playSound("Sound/ui_screen_off");
        for (AnyUIController* controller : gameplayControllers()) controller->anyScreen().play("", "flicker");
        co_await seconds(flickerOffSeconds).inRealTime();
    }
    isDark = true;
}

/// Whoever clicks through a talk may click once too often, just where the controls come back.
Routine BattleCanvasUIController::outlastLastClick() {
    constexpr double lastClickLasts = 0.4;
    // Lives as long as the routine, so the controls are freed when the time is up or the routine
    // is stopped.
    const Hold notYet(BattleView::current().displaysInert);
    co_await seconds(lastClickLasts).inRealTime();
}

/// The name of a film that was skipped would lie on them.
void BattleCanvasUIController::flickerOn() {
    isDark = model.isNameShown = false;
    for (AnyUIController* controller : gameplayControllers()) flickerOn(controller);
    for (const char* clip : {"Sound/ui_screen_on", "Sound/ui_screen_flicker"}) playSound(clip, flickerOnVolume);
}

Routine BattleCanvasUIController::flickerOn(Handle<AnyUIController> controller) {
    // isDark is false by now, but this hold keeps the one screen hidden for a random time of up to
    // 0.75 seconds, so the screens come back one after another. It is released when the routine
    // ends, just after the flicker is started.
    Hold notYet(controller->anyScreen().hidden);
    co_await seconds(Random::real(0, latestFlickerOn)).inRealTime();
    // The screen may have been destroyed during the wait, which empties the handle.
    if (controller) controller->anyScreen().play("", "flicker");
}

void BattleCanvasUIController::onLateFrame(float) {
    updateGameplay();
    model.canSkip = BattleView::current().skipOffers.held();
    screen.hidden.set(*this, BattleStage::isOver());
    // The look follows the letterBox hold each frame, so the bars need no call of their own to
    // come or go.
    engine().drawing.looks[letterBoxLook].set(*this, BattleView::current().letterBox.held(), 1);
}
