#pragma once

#include "engine/interface/box.h"
#include "engine/time/routine.h"

enum class BattleEndResult;

/// What the rules of a battle must ask of its screen, because only a screen can know. Without one they get the obvious
/// answers: so a battle runs, and is tested, by itself. What a screen only shows it reads from PlayerCommand and
/// BattleView and hears from BattleNews.
class BattleScreen {
public:
    virtual ~BattleScreen();
    /// The screen that is installed, or one that does nothing.
    static BattleScreen& current();
    /// From now on the rules ask this screen, until it is gone.
    void install();

    /// Whether somebody has something to say before the battle.
    virtual bool hasValidScenario() const { return false; }
    /// "Victory" or "Defeat" and nothing else, after so many seconds. It ends when that has been shown.
    virtual Routine presentTitleOnly(BattleEndResult /*result*/, float /*delay*/) { return {}; }
    /// Where ships are seen between its displays, as parts of the picture: their middles stay in an ellipse in there.
    virtual ui::Box freePart() const { return {{0.17f, 0.11f}, {0.83f, 0.74f}}; }
};
