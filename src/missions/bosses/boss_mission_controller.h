#pragma once

#include "missions/generated/outlaws_mission_controller.h"
#include "ships/ship_controller.h"

class AbilityController;

/// The fight against one of the four who hold a sector. Each has a script of his own, and its story() is put together
/// from what is here:
///
///     Routine BossNobodyMissionController::story() {
///         {
///             Cutscene cutscene;
///             co_await seconds(3);
///             co_await converse("3");
///             co_await watchIntro();
///             setBoss(ShipSpawnService::spawnUnit(…));
///         }
///         co_await beginFight();
///         co_await until([this] { return isBossLost(); });
///         co_await conclude("9");
///     }
///
/// He says "taunt_intro" when the fight begins, "taunt_1" and so on when he uses his modules, and "low_hp_1" to "_3"
/// when his hull gives way. Whatever the player skips, the story goes on with what comes next. It never ends the
/// battle: after the last word the player leaves, and has won.
///
/// Who he is, and who fights for him, stands in `Levels/Outlaws/Boss`: sectors end with one of those.
class BossMissionController : public OutlawsMissionController {
public:
    /// The boss's ship; null before he has come, and when he is gone.
    ShipController* boss() const { return bossUnit.get(); }

    // What his map says.

    /// The boss's picture: "Characters/avatar_maxim".
    std::string portrait;
    /// The boss's own piece of music. It plays for as long as he fights, near or far. Without one the mission's music
    /// follows the fight.
    std::string music;
    /// The template of what the player watches before the fight, with a TimelineDirector. It is put onto the ice as it
    /// stands, and is gone afterwards with all that acted in it.
    std::string intro;
    /// By the name of a module: the numbers of the taunts that go with its use. The boss picks one, and
    /// another one the next time.
    OrderedMap<std::string, std::vector<int>> taunts;

    void fields(Fields& f) override;
    void onStart() override;

protected:
    void onBattleDidStart() override;

    // Before the fight. Nothing drifts in meanwhile, and there is no music.

    /// Plays the mission's dialogue from that block on, until it ends or is skipped. One that nobody can show is over
    /// at once.
    Routine converse(std::string from);
    /// Where the intro plays. It is there from the first call on, for a look at those who act in it, and until the
    /// intro is over. Signals of its own are allowed by its TimelineDirector before.
    SceneObject& stage();
    /// Plays the intro in its own light, until the player skips it. The signal "presentBossNameCard" says who the boss
    /// is.
    Routine watchIntro();

    // The fight.

    /// From now on the fight is about this unit. It waits, and nothing hurts it, until the fight begins.
    void setBoss(ShipController& unit);
    bool isBossLost() const;
    /// One of the boss's modules, "ability_npc_drift"; null when he has none of that name. They are there from the
    /// frame after he has come.
    AbilityController* bossModule(const std::string& name) const;
    /// Red alert, and the player is told what to do, in the words of that text. The boss fights from the beginning; his
    /// music and all that drifts begin, too.
    Routine beginFight(std::string message = "objective_1");
    /// The boss says a line. Whoever else speaks falls silent.
    Wait speak(const std::string& id) { return say(id, portrait); }
    void playBossMusic();
    /// The boss's hull is worse than before, or better. Usually he only has something to say about the worse.
    virtual void onBossDamageLevelUpdate(PersistentDamageLevel level);
    /// The player's ship for a look at it; null when it is gone.
    static SceneObject* playerObject() { return playerInstance() ? &playerInstance()->object() : nullptr; }
    /// What the player's ship survives as it is built, behind its armour: the blows of some bosses are measured by it.
    static float playerHull();

    /// Whoever has lost his ship is seen to go down, and then his boat with its lamp. The last words, from that block
    /// on. Then the player may go, and has won. Nothing when his ship is lost, too.
    Routine conclude(std::string from);

private:
    void presentBossNameCard();
    Routine taunt(Handle<AbilityController> module, std::vector<int> numbers);

    Handle<ShipController> bossUnit, boat;
    Handle<SceneObject> stageInstance;
    int lastTaunt = 0;
};
