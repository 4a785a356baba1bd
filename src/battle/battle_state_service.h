#pragma once

#include <deque>

#include "battle/battle_score.h"
#include "combat/battle_stage.h"
#include "engine/scene/component.h"
#include "foundation/records/reward.h"
#include "foundation/scenes/services.h"

class TimelineDirector;

/// The course of a battle. The flagship comes in (WillPrepare) and slows down (DidPrepare), the enemy shows
/// (WillStart), the player takes the helm (DidStart). When BattleEndService has found a reason, the fight runs out for
/// two seconds (WillEnd), then all rests and the results are shown (DidEnd). Each state switches the parts of the
/// battle on and off as it begins.
///
/// A battle ends once: nothing leads away from DidEnd.
class BattleStateService : public BattleStage, public SceneService<BattleStateService> {
public:
    using SceneService<BattleStateService>::instance, SceneService<BattleStateService>::current;

    /// The battle goes to that state, now or after so many seconds, instead of whatever was to come next. Asked for
    /// during a change, it follows that one.
    void setBattleState(BattleState next, float delay = 0);

    // For whoever presents the opening dialogue. Later in the battle they do nothing.
    void onScenarioPresentationComplete();
    void skipScenarioAndContinue();
    /// Whether the intro was skipped: by the player, by the mission, or because nobody had anything to say.
    bool didSkipIntro() const { return isIntroSkipped; }
    /// Seconds in which the flagship comes in; it takes as long to slow down.
    float introDuration() const;

    /// Both do nothing without a reason. A further notice in the last two seconds takes the place of the first.
    void notifyGameWillEnd(BattleEndReason reason) { end(reason, BattleState::WillEnd); }
    void notifyGameDidEnd(BattleEndReason reason) { end(reason, BattleState::DidEnd); }
    BattleEndReason battleEndReason() const { return endReason; }
    /// Unknown until DidEnd.
    BattleEndResult battleEndResult() const { return endResult; }
    /// The moment to add what the result brings to the mission's rewards and to the scene's parameters. A victory that
    /// is put aside raises it, too, for the disk alone: what these and the saves were before comes back then.
    Event<BattleEndResult> onBattleEndResultChanged;

    // Both are known from DidEnd on. The rewards are rolled once, for whoever asks first.
    const BattleScore& score() const { return finalScore; }
    const std::vector<Reward>& finalRewards();

    /// A defeat can be fought again from the results, but not in a run. All that a battle pays and costs is saved as
    /// soon as it has ended, so that nobody loses a reward or undoes a loss on the results, however the game ends.
    bool canRetry() const;
    /// The player is done with the results: goes back to where he came from.
    void finish();
    /// The same battle from its beginning, or back without it. One that has not ended pays nothing.
    void restart();
    void quit();
    /// Before the battle is left some other way: nothing that was to come happens any more.
    void disposeAll();

    /// What the cameras do while the flagship comes in.
    Handle<TimelineDirector> introPlayable;
    /// Without this the battle waits in Unknown for whoever sets a state: a sandbox, a test.
    bool startsByItself = true;

    void fields(Fields& f) override;
    void onStart() override;

private:
    void change(BattleState next);
    /// Goes on to that state, but never back: a mission may end the battle on its way in.
    void advanceTo(BattleState next);
    void enter(BattleState next);
    Routine changeAfter(BattleState next, float delay);
    /// The cut-scene that the mission has before the battle. One that is missing is over at once.
    Routine playBefore(std::string preScenario);
    void begin();
    Routine playIntro();
    Routine approach();
    Routine rushIn();
    void slowDown();
    void rest();
    void wakeCrews();
    void beginFight();

    // The end: see battle_finish.cpp.
    void end(BattleEndReason reason, BattleState next);
    void closeBattle();
    /// The score, what the battle adds to the player's statistics, and what the result brings.
    void drawUp(BattleEndResult result);
    Routine finishAfterTitle(float delay);
    void saveOutcome();
    void saveBeforePause();
    void insureVictory();

    BattleEndReason endReason = BattleEndReason::Unknown;
    BattleEndResult endResult = BattleEndResult::Unknown;
    BattleScore finalScore;
    std::optional<std::vector<Reward>> rewards;
    /// The states that were asked for. The first is the change that is under way.
    std::deque<BattleState> asked;
    /// Leads to the state that is to come next.
    Routine pending;
    /// Lets the flagship's engines burn while she comes in.
    Routine afterburner;
    bool isIntroSkipped = false, isScenarioOver = false, isLeft = false;
};
