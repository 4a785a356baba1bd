#pragma once

#include <functional>
#include <memory>

#include "combat/battle_state.h"
#include "devtools/bot/bot_game.h"
#include "foundation/records/outlaws_session.h"

/// Plays an Outlaws run as a player does: from the main menu over the new run and the hangar to the sector maps,
/// through every battle, to the results and the choice of rewards. Now and then it closes the game and starts it again.
/// It goes on until its ship is lost, and keeps an eye on its money meanwhile.
class RunPlayer {
public:
    struct Stage {
        /// The node of the sector map at which it was.
        std::string node;
        /// The mission that it has fought there.
        std::string mission;
        BattleEndResult result = BattleEndResult::Unknown;
        double seconds = 0, money = 0, fuel = 0;
        float hullLeft = 0;
    };

    explicit RunPlayer(OutlawsGameMode mode);
    ~RunPlayer();

    /// The player has finished the story, so all kinds of ships come.
    bool isStoryTold = false;

    /// Throws when the game does not go on.
    void play();

    /// After each battle.
    std::function<void(const Stage&)> onStage;
    /// Money that does not add up, or something that a restart has lost.
    std::function<void(const std::string&)> onFault;

    // In the end.
    Outlaws::Session run;
    /// Seconds of all battles.
    double seconds = 0;
    /// What all battles and the end of the run have brought to the player's lasting purse.
    double money = 0, kits = 0;
    /// Hull that it has lost in all battles: 1.5 are a whole hull and a half.
    float hullsLost = 0;

private:
    void restart();
    void openOutlaws();
    void begin();
    void travel();
    void move();
    Stage fight();
    /// Sends the bot through the battle. Gives what the purse holds when that ends, before it is paid.
    double sendBot();
    void leaveBattle();
    void finish();
    void readOn();
    void expectMoney(double due, bool isOneShot, const std::string& when);

    const OutlawsGameMode mode;
    std::unique_ptr<BotGame> game;
    /// Seconds of all games that it has closed, for the clock by which fuel comes back.
    double secondsBefore = 0;
    int battles = 0;
    /// What the player's lasting purse held after the last battle.
    double purseBefore = 0;
};
