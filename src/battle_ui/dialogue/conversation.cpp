/*
 * Runs a conversation block by block. play presents the first block and then sleeps until finish
 * clears `going` and raises `over`; in between, proceed, choose and runThrough lead to the next
 * block through present. Listeners can end or destroy the conversation during an event, hence the
 * handles to itself and the repeated looks at `going`.
 */
#include "battle_ui/dialogue/conversation.h"

#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/campaign_script.h"
#include "foundation/text_injector.h"

Routine Conversation::play(std::string from) {
    reached.clear();
    skipped = false;
    if (auto* part = CampaignScript::instance().findPart(mission, from)) canSkip = part->skip != DialogueSkip::Off;
    going = true;
    present(from);
    // The first block may have ended it already, if it was a trigger or was not found.
    if (going) {
        if (!watching) watching = std::make_unique<Cutscene>();
        if (!ScenarioUIController::show(*this)) runThrough();
    }
    while (going) co_await over;
}

// Whoever hears of a block may end the conversation, so nothing of it is touched afterwards without a look.
void Conversation::present(const std::string& id) {
    const Scenario::ContentBlock* found = scenario.getContentBlock(id);
    if (!found && id != Scenario::end && !scenario.contentBlocks.empty())
        logError("Conversation", mission + " has no block #" + id);
    if (!found) return finish();
    // A copy, so that filling in names leaves the scenario's own text as it was.
    Scenario::ContentBlock next = *found;
    reached.insert(id);
    Handle<Conversation> self(*this);
    onContentBlock.raise(next);
    if (!self || !going) return;

    next.text = fillIn(next.text);
    for (Scenario::DialogAction& action : next.actions) action.actionText = fillIn(action.actionText);
    block = std::move(next);
    ++count;
    // A trigger is never shown: its listeners have heard of it above, and the conversation ends.
    if (block.isTrigger()) return finish();
    Sound& sound = Engine::current().sound;
    sound.stop(voice);
    if (!block.audioPath.empty())
        voice = sound.play(block.audioPath, {.channel = SoundChannel::Voices, .owner = *this});
}

std::string Conversation::fillIn(const std::string& text) const {
    return TextInjector::getInjectedText(StringExtensions::fillIn(text, {names.begin(), names.end()}));
}

void Conversation::proceed() {
    if (going && block.actions.empty()) present(block.nextId);
}

void Conversation::choose(size_t answer) {
    if (!going || answer >= block.actions.size()) return;
    // Copied, because present replaces `block` and its answers.
    const Scenario::DialogAction action = block.actions[answer];
    Handle<Conversation> self(*this);
    onChoiceSelected.raise(action);
    if (self && going) present(action.nextId);
}

void Conversation::skip() {
    if (!going || !canSkip) return;
    skipped = true;
    runThrough();
}

void Conversation::runThrough() {
    Handle<Conversation> self(*this);
    // Blocks may lead round in a circle.
    for (size_t left = scenario.contentBlocks.size(); self && going; --left) {
        // With three blocks, at most three steps are taken before it gives up and finishes.
        if (left == 0) return finish();
        if (block.actions.empty()) proceed();
        else choose(lastNewAnswer());
    }
}

// Searches from the last answer to the first for one that leads to a block not yet passed, and
// falls back on the last. There must be at least one answer, or size() - 1 would wrap around.
size_t Conversation::lastNewAnswer() const {
    const std::vector<Scenario::DialogAction>& answers = block.actions;
    for (size_t i = answers.size(); i-- > 0;)
        if (!passed(answers[i].nextId)) return i;
    return answers.size() - 1;
}

void Conversation::finish() {
    // Cleared before `over` is raised, because play looks at it on waking and would otherwise wait
    // again.
    going = false;
    watching.reset();
    Engine::current().sound.stop(voice);
    over.raise();
}
