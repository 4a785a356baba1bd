#pragma once

#include "engine/scene/component.h"
#include "engine/time/event.h"
#include "foundation/records/mission.h"

class ShipController;
class ShipInstanceManager;
enum class BattleState;

/// What every mission's script stands on. A script tells its story as one routine, from the first word to the last:
///
///     Routine RescueMissionController::story() {
///         {
///             Cutscene cutscene;
///             cutscene.show({{barge->object(), 20}});
///             co_await announce("msg_1", 3);
///         }
///         presentObjectives({primary("objective_1")});
///         require<EnemyWaves>().canSpawnEnemyWaves = true;
///         bool isLost = co_await firstOf(barge->onDestroyed, seconds(120)) == 0;
///         if (isLost) BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
///         else enableEscapeAsVictory(true);
///     }
///
/// Whatever it starts, hears or holds ends with the script. All that is offered here works without an interface, too,
/// and takes the same time then; no wait hangs on something that the player may never see. See also cutscene.h,
/// countdown.h, enemy_waves.h, and ships/ship_arrival.h.
class MissionHelperController : public Component {
public:
    /// The player's ship is put there at the start, if there is one.
    Handle<SceneObject> playerShipSpawn;
    /// When the battle has ended as a victory.
    Event<> onMissionSuccess;

    // A script that has one of these hooks calls this one from it.
    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;

protected:
    // The course of the battle. Each comes after the battle's own work for that moment, so what a script prepares here
    // is not undone. A script that joins later misses those that are past, but not its story.
    virtual void initPlayerPosition();
    virtual void onTitleCardDismissed() {}
    virtual void onBattleWillStart(bool /*didSkipIntro*/) {}
    virtual void onBattleDidStart() {}
    /// Runs from the start of play, and is stopped with all other routines of the script when the battle ends.
    virtual Routine story() { return {}; }
    virtual void onBattleDidEnd() {}

    static Mission& mission();
    static ShipInstanceManager& units();
    /// Null when it is gone.
    static ShipController* playerInstance();
    static bool isNormalDifficulty() { return mission().difficulty == MissionDifficulty::Normal; }

    // Words. An id is the key of a text without the mission's prefix.
    virtual std::string getStringResPrefix() const { return ""; }
    /// Empty when there is no such text.
    std::string getMissionStringRes(const std::string& id) const;
    /// For the ids of texts that speak of keys or of fingers: "pc" or "mobile".
    static std::string getPlatformStringSuffix();
    /// One line in large letters, until its time is over or another takes its place.
    Wait announce(const std::string& id, double duration);
    Wait presentRedAlert();
    void showNameCard(const std::string& title, const std::string& subtitle, double duration);

    Objective primary(const std::string& id) const { return {ObjectiveType::Primary, getMissionStringRes(id), {}}; }
    Objective secondary(const std::string& id) const { return {ObjectiveType::Secondary, getMissionStringRes(id), {}}; }
    /// In place of those before; without any, the list is hidden.
    void presentObjectives(const std::vector<Objective>& objectives);

    // The player's ship.
    void cancelPlayerMovement();
    /// It stops, and takes no orders until it is let go again.
    void cancelAndBlockPlayerMovement();
    void unblockPlayerMovement();

    // Endings. BattleEndService::checkBattleDidEnd ends a battle without the player's leave.
    /// The player may go, and is told so; first perhaps that his work is done, or lost.
    void enableEscapeAsVictory(bool showObjectivesCompleteMsg);
    void enableEscapeAsDefeat(bool showObjectivesFailMsg);

private:
    void enter(BattleState state);
    void beginStory();
    Wait presentQuickAlert(const std::string& text, double duration);
    Routine presentEscapePrompt(std::string firstKey);

    Routine fading;
    bool didBeginStory = false;
};
