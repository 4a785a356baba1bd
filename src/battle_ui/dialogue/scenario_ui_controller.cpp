/*
 * Puts the newest conversation that is still going on on the screen, and passes the player's taps
 * and answers back to it. Conversations enter through show; onFrame drops those that are over,
 * picks one, and fills the model anew only when the talk or its count of blocks has changed.
 * followed and block remember what the model holds, so that an answer to an older block can be
 * told apart. Waiting times are measured on the real clock. The opening dialogue of the battle is
 * also started here, and its end reported to the BattleStateService.
 */
#include "battle_ui/dialogue/scenario_ui_controller.h"

#include "battle/battle_state_service.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "combat/battle_mission.h"
#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "foundation/records/reward.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<ScenarioUIController> registered;

// Stands in for a speaker whose picture the interface does not have.
static constexpr const char* voiceOnly = "Characters/avatar_audio_only";
// The light on those who are not speaking; the speaker has 1.
static constexpr float listening = 0.45f;
/// The volume of the music while people talk.
static constexpr float softly = 0.1f;
/// Real seconds until answers can be given.
static constexpr double untilAnswer = 0.75;

void DialoguePerson::fields(Fields& f) {
    f("id", id);
    f("picture", picture);
    f("colour", colour);
    f("light", light);
}

void DialogueModel::fields(Fields& f) {
    f("left", left);
    f("right", right);
    f("speaker", speaker);
    f("line", line);
    f("colour", colour);
    f("choices", choices);
    f("canAnswer", canAnswer);
    f("canSkip", canSkip);
    f("hasPurse", hasPurse);
    f("purse", purse);
    f("history", history);
    f("isHistoryShown", isHistoryShown);
}

ScenarioUIController::ScenarioUIController() : UIController("Dialogue") {
    on("next", &ScenarioUIController::proceed);
    on("choose", &ScenarioUIController::choose);
    on("skip", &ScenarioUIController::skip);
    on("readAgain", &ScenarioUIController::readAgain);
}

void ScenarioUIController::onStart() {
    // open uses the service without asking again whether it exists, so it is only subscribed where
    // there is one.
    if (BattleStateService::instance()) BattleNews::current().onScenarioDue.subscribe(*this, [this] { open(); });
}

/// The talk opens after the title of the mission: they would stand in each other's way.
Routine ScenarioUIController::open() {
    co_await until([] {
        const auto* canvas = BattleCanvasUIController::instance();
        return !canvas || !canvas->isTitleCardShown();
    });
    // The talk lives in this routine, and the screen keeps no more than a handle to it.
    Conversation talk(BattleMission::current().missionConfig.initialScenarioPath);
    co_await talk.play();
    auto& state = *BattleStateService::instance();
    if (talk.isSkipped()) state.skipScenarioAndContinue();
    else state.onScenarioPresentationComplete();
}

bool ScenarioUIController::show(Conversation& conversation) {
    ScenarioUIController* screen = instance();
    if (!screen || !screen->running() || !screen->engine().interface) return false;
    // Taking it out first keeps it in the list once, and moves a talk that plays another part to
    // the end, where the search for the newest begins.
    std::erase(screen->conversations, Handle(conversation));
    screen->conversations.push_back(conversation);
    return true;
}

Conversation* ScenarioUIController::conversation() const {
    // Counts down and ends after index 0 without wrapping: three entries are tried as 2, 1, 0.
    // When a newer talk is over, an older one that is still going on is shown again.
    for (size_t i = conversations.size(); i-- > 0;)
        if (Conversation* talk = conversations[i].get(); talk && talk->isGoingOn()) return talk;
    return nullptr;
}

// lastSilence moves along in each frame without a talk, so this counts from the start of the
// talking and not from the current block. A talk that follows another without a silent frame
// between them goes on counting.
double ScenarioUIController::secondsHeard() const { return clock().realSeconds - lastSilence; }

/// A click that was meant for the battle may come a moment too late. The first tap after that is for who cannot wait
/// for the words. A hand that was busy with the battle may tap more often before it stops, so the first words stay for
/// a while.
void ScenarioUIController::proceed() {
    constexpr double firstMoment = 0.5, firstWords = 1.5;
    Conversation* talk = conversation();
    // The order of the tests matters, because settle acts on the line and must not be reached too
    // early. A tap at 0.3 seconds does nothing, one at 0.8 can at most settle the line, and from
    // 1.5 on a tap for which settle returns false moves the talk on.
    if (talk && secondsHeard() >= firstMoment && !screen.settle("Line") && secondsHeard() >= firstWords)
        talk->proceed();
}

void ScenarioUIController::choose(const DialogueChoice& choice) {
    Conversation* talk = conversation();
    if (!talk || talk->blocks() != block) return;  // it has gone on within this frame
    answer = choice.text;
    // follow numbers the keys from 1, while the talk counts answers from 0: key "2" gives answer
    // 1.
    talk->choose(std::stoul(choice.key) - 1);
}

void ScenarioUIController::skip() {
    if (Conversation* talk = conversation()) talk->skip();
}

/// Shows what was said before, from its end.
void ScenarioUIController::readAgain() {
    model.isHistoryShown = !model.isHistoryShown;
    if (model.isHistoryShown) screen.reveal("Said#" + std::to_string(model.history.size() - 1));
}

void ScenarioUIController::onFrame(float) {
    std::erase_if(conversations, [](Handle<Conversation> talk) { return !talk || !talk->isGoingOn(); });
    Conversation* talk = conversation();
    // These three are set in each frame and before the return below. The first frame without a
    // talk has to set them too, or screen, view and music would stay as they were during the talk.
    screen.hidden.set(*this, !talk);
    if (auto* view = BattleView::instance()) view->conversation.set(*this, talk);
    engine().sound.channel(SoundChannel::Music).lowered.set(*this, talk, softly);
    if (!talk) lastSilence = clock().realSeconds;
    if (!talk) return;
    // What follows can change while the same block stays, so it is brought up to date before the
    // return for an unchanged block.
    model.canSkip = talk->canSkip;
    model.hasPurse = talk->namesPrices;
    if (model.hasPurse) model.purse = int64_t(PrefsService::playerCurrencies()[ResourceType::Money]);
    model.canAnswer = clock().realSeconds - blockShownAt >= untilAnswer;
    if (followed == talk && block == talk->blocks()) return;
    if (followed != talk) {
        model = {.canSkip = talk->canSkip};
        playSound("Sound/ui_dialog_open");
    } else if (talk->retainHistory) keep();
    // Cleared only after keep has stored it, so that it is not added to the next block as well.
    answer.clear();
    // The value worked out above still counted from the block before.
    model.canAnswer = false;
    followed = talk;
    block = talk->blocks();
    blockShownAt = clock().realSeconds;
    follow(*talk);
}

// Runs when the next block has come but before follow overwrites the speaker and the line. The
// block on view is therefore not yet part of the history.
void ScenarioUIController::keep() {
    model.history.push_back({model.speaker, model.line});
    if (!answer.empty()) model.history.push_back({.text = answer, .isAnswer = true});
}

void ScenarioUIController::follow(const Conversation& talk) {
    const Scenario::ContentBlock& shown = talk.shown();
    // Both sides are dimmed first, and the speaker is then seated anew in full light. A block
    // without a speaker leaves both dimmed, and somebody keeps his seat until another takes that
    // side.
    for (auto* person : {&model.left, &model.right})
        if (*person) (*person)->light = listening;
    model.speaker.clear();
    model.colour = "line";
    if (const auto& who = shown.speakerCharacter) {
        const ui::Images& images = engine().interface->images;
        model.speaker = who->name;
        if (!who->themeColor.empty()) model.colour = who->themeColor;
        (shown.position == DialogPosition::Left ? model.left : model.right) =
            DialoguePerson{who->id, images.hasPicture(who->imageUrl) ? who->imageUrl : voiceOnly, model.colour, 1};
    }
    model.line = shown.text;
    model.isHistoryShown = false;
    model.choices.clear();
    // The size is read before the answer is added, so the first gets the key "1" and the third
    // "3".
    for (const Scenario::DialogAction& action : shown.actions)
        model.choices.push_back({action.actionText, std::to_string(model.choices.size() + 1)});
}
