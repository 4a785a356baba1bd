#pragma once

#include <map>
#include <set>

#include "battle_ui/dialogue/scenario.h"
#include "combat/cutscene.h"
#include "engine/time/event.h"

/// People talk, and the player watches, listens and answers. A script plays it part by part:
///
///     Conversation talk("Levels/Scenarios/e1m3");
///     co_await talk.play();                          // from its start
///     …
///     co_await talk.play("4");                       // from the block "4" to where the mission takes over again
///     if (talk.passed("17.1")) takeBribe();
///
/// A part ends at the end, at a block that only triggers something, and when the player skips it; he then has given the
/// last of each row of answers. A conversation that is missing, broken or leads nowhere is over at once. So is one that
/// nobody can see: a battle without an interface hears all of it in one moment.
///
/// The ScenarioUIController shows the newest one that is going on.
class Conversation : public Scope {
public:
    explicit Conversation(const std::string& path)
        : mission(path.substr(path.rfind('/') + 1)), scenario(Scenario::load(path)) {}
    explicit Conversation(Scenario scenario) : scenario(std::move(scenario)) {}
    ~Conversation() override { end(); }

    /// Waits for the end of this part. It takes the place of a part that is still going on.
    Routine play(std::string from = Scenario::start);

    /// Whether a block of that id was reached in the last part, read or skipped.
    bool passed(const std::string& id) const { return reached.contains(id); }
    /// The last block that was reached: where the mission takes over, "buy_repair_kit".
    const std::string& last() const { return block.currentId; }
    bool isSkipped() const { return skipped; }

    /// What {$Name} and its like stand for in all that is said: names["Name"].
    std::map<std::string, std::string> names;
    /// A block is about to be shown: scripts change its speaker and its answers, or let something happen.
    Event<Scenario::ContentBlock&> onContentBlock;
    /// An answer is given. The block to which it leads comes after this.
    Event<const Scenario::DialogAction&> onChoiceSelected;

    /// The answers cost money: the player sees what he has.
    bool namesPrices = false;
    /// Whether the player may skip it. Of a scripted mission, its script says so part by part.
    bool canSkip = true;
    /// Whether the player may read again what was said before.
    bool retainHistory = true;

    // What the player does. All of it does nothing when the conversation is over.

    /// The player has read the block, and wants the next. Nothing happens while he has to answer.
    void proceed();
    void choose(size_t answer);
    void skip();

    // What there is to see.

    bool isGoingOn() const { return going; }
    const Scenario::ContentBlock& shown() const { return block; }
    /// Counts the blocks, so that each is seen to be new.
    int blocks() const { return count; }

private:
    void present(const std::string& id);
    std::string fillIn(const std::string& text) const;
    /// Goes through the rest of the part, which nobody reads. Of the answers that lead on, the last is given: it
    /// commits to the least.
    void runThrough();
    size_t lastNewAnswer() const;
    void finish();

    std::string mission;
    Scenario scenario;
    Scenario::ContentBlock block;
    std::set<std::string> reached;
    int count = 0, voice = 0;
    bool going = false, skipped = false;
    Event<> over;
    std::unique_ptr<Cutscene> watching;
};
