#pragma once

#include "combat/battle_state.h"
#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

namespace Outlaws {
struct Session;
}

/// What a mission or the player adds to the question whether the battle is over.
struct BattleEndParam {
    /// A mission's own verdict. It counts before the number of enemies, and it stands.
    std::optional<bool> mainObjectiveSuccess;
    bool didEscape = false;
    /// The battle ends without the two seconds in which the fight runs out.
    bool endImmediately = false;
};

/// Decides whether a battle is over and why, and tells the BattleStateService. It asks itself whenever an enemy or the
/// flagship is out; missions and the escape button ask it, too. Outside of a battle its functions do nothing.
class BattleEndService : public Component, public SceneService<BattleEndService> {
public:
    static void checkBattleDidEnd(const BattleEndParam& extras = {});

    /// Lets the player leave. That is a retreat, unless a mission has said what else it counts as.
    static void enableEscape();
    static void enableEscapeAsVictory() { enableEscapeAs(BattleEndReason::PlayerEscapedVictory); }
    static void enableEscapeAsDefeat() { enableEscapeAs(BattleEndReason::PlayerEscapedDefeat); }
    static bool escapeAsVictory() {
        return instance() && instance()->escapeReason == BattleEndReason::PlayerEscapedVictory;
    }
    static bool escapeAsDefeat() {
        return instance() && instance()->escapeReason == BattleEndReason::PlayerEscapedDefeat;
    }
    /// The battle is won, but its mission still tells the end: leaving it counts as a victory, whether the way out is
    /// open or not. Until it opens, a late hit does not sink the flagship.
    static void sealVictory();
    /// Nothing is left to decide: the battle only goes on until the player leaves, and however he does that is a
    /// victory.
    static bool isWon();
    /// The player leaves at once.
    static void escape() { checkBattleDidEnd({.didEscape = true, .endImmediately = true}); }

    /// An Outlaws run learns what has become of it.
    static void handOverToRun(BattleEndResult result);
    /// The sector map tells the player what this battle has changed.
    static void announceOnMap();
    /// Whether that run is over: with its ship, or with the only sector of the tutorial.
    static bool didOutlawsSessionEnd(const Outlaws::Session& session);

    /// While anybody holds this, the battle goes on without the flagship, and its loss is no defeat: a story may need
    /// it.
    Holds flagshipLossOff;
    /// The flagship is sunk, and the battle lost with her, although she may still burn out.
    static bool isFlagshipSunk();

    void onCreate() override;

private:
    static void enableEscapeAs(BattleEndReason reason);
    BattleEndReason decide(const BattleEndParam& extras);
    BattleEndReason byObjective();

    /// Why the battle ends when the player leaves it.
    BattleEndReason escapeReason = BattleEndReason::PlayerEscaped;
    std::optional<bool> verdict;
    bool isFlagshipLost = false;
};
