#pragma once

#include "engine/scene/component.h"
#include "engine/time/event.h"
#include "foundation/records/campaign_script.h"
#include "foundation/records/mission.h"
#include "missions/frame/area.h"
#include "ships/conditions/ship_buff_controller.h"

class ShipController;
class ShipInstanceManager;
enum class BattleState;
enum class Faction;
struct Projectile;

/// What every mission's script stands on. A script tells its story as one routine, from the first word to the last:
///
///     Routine RescueMissionController::story() {
///         {
///             Cutscene cutscene;
///             cutscene.show({{barge->object(), 20}});
///             co_await say("1");
///         }
///         presentObjectives({primary("objective_1", {barge->transform().position()})});
///         co_await playerEnters({barge->transform().position(), 50});
///         require<EnemyWaves>().canSpawnEnemyWaves = true;
///         if (!co_await sendTo(barge, harbour->transform.position(), 120)) {
///             BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
///             co_return;
///         }
///         sealVictory();
///         co_await say("2");
///         enableEscapeAsVictory(true);
///     }
///
/// Whatever it starts, hears or holds ends with the script, and stands still while its scene sleeps. All that is
/// offered here works without an interface, too, and takes the same time then; no wait hangs on something that the
/// player may never see.
///
/// Its map names the script, a record in resources/Levels/Missions names the map, and Defaults/defaultEpisodes.json has
/// its place in the story. Where its words stand: docs/texts.md.
///
/// See also cutscene.h (what the player watches), battle_ui/dialogue/conversation.h (a `Conversation`, in which he
/// chooses what to answer), countdown.h, enemy_waves.h, ships/ship_spawn_service.h and ships/flight/ship_arrival.h
/// (units that come and go), battle/battle_end_service.h (how a battle ends).
class MissionHelperController : public Component {
public:
    // The map.

    /// The player's ship is put there at the start, if there is one.
    Handle<SceneObject> playerShipSpawn;
    /// Its children are the places of enemy ships: for the EnemyWaves beside the script, and for those that the script
    /// sends itself.
    Handle<SceneObject> enemyShipSpawns;
    /// The places of an object's children, as ShipSpawnService takes them. None without an object.
    static std::vector<Pose> placesIn(Handle<SceneObject> group);

    // Who fights, and for what.

    /// This battle's own copy.
    static Mission& mission();
    static bool isNormalDifficulty() { return mission().difficulty == MissionDifficulty::Normal; }
    static ShipInstanceManager& units();
    /// The flagship; null when it is gone.
    static ShipController* playerInstance();

    // Words. An id is the key of a text without the mission's prefix.

    /// Of the mission's texts: "e1m3_".
    virtual std::string getStringResPrefix() const { return ""; }
    /// What {$StructureName} and its like stand for in this script's texts: names["StructureName"].
    std::map<std::string, std::string> names;
    /// Empty when there is no such text.
    std::string getMissionStringRes(const std::string& id) const;
    /// One of the texts that are called so and have a number behind: "taunt" gives "taunt_1", "taunt_2" or "taunt_3",
    /// but never the same twice in a row. A text that is called just so is given back.
    std::string oneOf(const std::string& id);
    /// For the ids of texts that speak of keys or of fingers: "pc" or "mobile".
    static std::string getPlatformStringSuffix();

    /// A line of the mission, from whom and for as long as Levels/campaign_script.json has it; of one that has several
    /// texts, any of these. Whoever else speaks falls silent. It ends when its time is over, or when the player has
    /// read a line that waits for him. A portrait is for lines that are not always spoken by the same.
    Wait say(const std::string& id, const std::string& portrait = "");
    /// The same for a line that is not in that file.
    Wait say(const CampaignScript::Line& line);
    /// One line in large letters, until its time is over or another takes its place.
    Wait announce(const std::string& id, double duration);
    /// The same for a text that all missions share, by its whole key.
    static Wait presentQuickAlert(const std::string& key, double duration);
    Wait presentRedAlert();
    void showNameCard(const std::string& title, const std::string& subtitle, double duration);
    /// Lessons, in a pop-up with a page for each of their texts. It waits until the player has chosen his support, and
    /// the battle stands still until he has closed it. "move" has the texts "move_tutorial_title" and
    /// "move_tutorial_description", or several of these that end in "_pc" and "_mobile", or in numbers, and pictures
    /// beside those of the mission. One of another mission has its whole name: "e0m0_shoot".
    Routine teach(std::vector<std::string> lessons);

    Objective primary(const std::string& id, std::vector<Vector3> places = {}) const;
    Objective secondary(const std::string& id, std::vector<Vector3> places = {}) const;
    /// The player sees there how much of that unit's hull is left, and is led to it.
    static Objective about(Objective objective, const ShipController& unit);
    /// Multiplies its statistics, for good.
    static void strengthen(ShipController& unit, std::initializer_list<std::pair<BuffType, float>> factors);
    /// Shows these objectives in place of those before; without any, the list is hidden.
    void presentObjectives(const std::vector<Objective>& objectives);

    /// The player looks down on it from move mode, and can press it.
    static void showFromAbove(SceneObject& place);

    // Waits, beside those of engine/time/routine.h.

    /// Waits until the title of the mission has gone. It ends at once when there is none.
    Wait titleCardDismissed() const;
    /// Waits until the player's ship touches the area; it may be there already. A ring shows him where the area is.
    Routine playerEnters(Area area);
    /// The same for any unit, without a ring; false when it is gone before.
    Wait enters(Handle<ShipController> unit, const Area& area) const;
    /// Orders the unit there and waits until it has arrived; false when it is gone before, or has not come after so
    /// many seconds.
    Wait sendTo(Handle<ShipController> unit, Vector3 place, double latest) const;

    // Who comes, and who leaves.

    /// The ships drop onto the first of these places that are free, or beside what is in the way, and fight once they
    /// have landed.
    static std::vector<ShipController*> land(Faction side, const std::vector<Ship>& records, std::vector<Pose> places);
    /// An enemy has given up: nobody fires at him, aims at him or counts him any more, and he is nobody's enemy.
    static void standDown(ShipController& enemy);
    /// The same, and he flies off the field.
    static void sendAway(ShipController& enemy);
    /// The story still needs this enemy, so nobody sinks him: with little of his hull left he leaves, and this ends.
    Routine spare(Handle<ShipController> enemy);
    /// All enemies give up and fly off. Nobody takes their place, unless more waves come.
    static void sendEnemiesAway();

    /// Whoever helps the player rests for as long as the owner lives, so that nobody fights or mends across a film.
    void restHelpers(const Owner& film) const;
    /// Before the last film: nobody but the player's ship is in it, or whoever else plays. Friends, his squadrons, all
    /// missiles, rocks near them and whoever is on his way off are gone, nothing drifts in, and enemies who stay keep
    /// clear of them. What he could have gathered is gone, too: money and what belongs into the hangar has come aboard.
    void clearStage();
    void clearStage(const std::vector<Handle<ShipController>>& cast);

    // What goes with a fight. A mission that begins with a story has none of it until then.

    /// Rocks and supplies drift in.
    static void toggleDrift(bool isOn);
    static void toggleSupplies(bool isOn);
    /// Music that follows the fight, or silence. Either way, a piece begins with the battle.
    static void toggleBattleMusic(bool isOn);
    /// Silence until the fight gets hotter or colder.
    static void hushMusic();

    // The player's ship.

    /// The player flies another ship, in the place of the one that he has brought. Without a template it has that of
    /// its record.
    static ShipController& replaceFlagship(const Ship& record, const std::string& prefabName = "");
    /// Gives the flagship the hit points that she had before. Nobody on board calls that damage.
    static void restoreHull(float hitPoints);
    void cancelPlayerMovement();
    /// It lies still until the player has watched the next story. Then it goes on, unless it has new orders.
    Routine stopForStory();
    /// From now on it does so in each of them.
    void stopInCutscenes();
    /// It stops, and takes no orders until it is let go again.
    void cancelAndBlockPlayerMovement();
    void unblockPlayerMovement();
    /// From now on the way out is closed, and says so once the player has tried it. Who tries it is taunted by the
    /// guard, and as soon as that one fights also fired at: once in the time that the missile takes to reload. The
    /// guard may come later.
    void punishEscape(const Handle<ShipController>& guard, const std::string& taunt, Projectile missile);

    // Endings. BattleEndService::checkBattleDidEnd ends a battle without the player's leave.

    /// Nothing is left to decide. A script says so before it tells its end: whoever leaves from now on has won. The way
    /// out stays as it is.
    static void sealVictory();
    /// The player may go, and is told so; first perhaps that his work is done, or lost.
    void enableEscapeAsVictory(bool showObjectivesCompleteMsg);
    void enableEscapeAsDefeat(bool showObjectivesFailMsg);
    /// Seals the victory of a mission that closes a chapter: it ends as "Mission over", and not as a victory.
    static void closeChapter();
    /// Closes the chapter, and the battle with it. The results come over the last picture.
    Routine endChapter();
    /// The battle ends as a victory, or would if the player never came back to it: see
    /// BattleStateService::onBattleEndResultChanged.
    Event<> onMissionSuccess;

    // A script that has one of these hooks calls this one from it.

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;

protected:
    /// Runs from the start of play, and is stopped with all other routines of the script when the battle ends.
    virtual Routine story() { return {}; }
    /// Puts the player's ship on its place. Called once, when the script and the ship are there.
    virtual void initPlayerPosition();

    // The course of the battle. Each comes after the battle's own work for that moment, so what a script prepares here
    // is not undone, and after the start hooks of the script and of all that its map brings. A script that joins later
    // misses those that are past, but not its story.

    virtual void onBattleWillStart(bool /*didSkipIntro*/) {}
    virtual void onBattleDidStart() {}
    virtual void onBattleDidEnd() {}

private:
    Routine placePlayer();
    Routine prepare();
    void enter(BattleState state);
    void beginStory();
    std::string escapePrompt() const;

    Routine preparing;
    /// Its start hook and those of its map have run; states that came before wait.
    bool isReady = false, didBeginStory = false;
    std::vector<BattleState> missed;
    /// By what they are called: which of several texts was drawn last.
    std::map<std::string, std::string> lastVariants;
};
