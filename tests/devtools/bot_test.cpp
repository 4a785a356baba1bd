/*
 * Lets a bot play whole battles and checks how they end. One mission made up for the purpose leads
 * it through speech, a lesson, a visit to the hangar, a place to reach and the way out; other
 * tests cover its squadrons and the watch that logs orders and presses without effect. At the end
 * the missions of the runs are played by a captain who reads, one who skips and one who does
 * nothing. The bot lives in the lasting scene, so it survives each change of scene and has to be
 * destroyed by whoever created it.
 */
#include "battle/battle_end_service.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "combat/time_scale_service.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/hangar_controller.h"
#include "missions/frame/mission_helper_controller.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "tests/missions/whole_game_fixture.h"

/// Asks the player for all that a mission can ask: to read, to learn, to look after the ship in between, to go
/// somewhere, and to leave.
class EventfulMissionController : public MissionHelperController {
public:
    std::string told;
    double frozenSeconds = 0;

    // Adds the length of a whole frame while the time scale is 0. The time handed in is ignored,
    // so the count does not depend on how the scale affects it.
    void onFrame(float) override { frozenSeconds += TimeScaleService::timeScale() == 0 ? Clock::frameSeconds : 0; }

protected:
    std::string getStringResPrefix() const override { return "e1m1_"; }
    Routine story() override {
        co_await say({.text = "2", .shown = LineShown::Read});
        told += "said ";
        co_await teach({"e0m0_shoot"});
        told += "taught ";
        auto& scenes = *SceneLoadingService::instance();
        // Registered before the hangar is loaded, since it waits for the next scene. It makes
        // leaving the hangar close only that scene, with the battle still open beneath it.
        scenes.registerActionOnNextScene([&scenes](Scene& scene) {
            scene.first<HangarController>()->onExitHangar = [&scenes] {
                scenes.unloadScene(Constants::Scene::HangarScene);
            };
        });
        scenes.loadScene(Constants::Scene::HangarScene, LoadSceneMode::Over);
        // The story has to sleep while the hangar is open. The test runs 4 seconds after the
        // hangar has closed and still expects no "refitted": had these 5 seconds gone on
        // meanwhile, they would be over.
        co_await seconds(5);
        told += "refitted ";
        const Vector3 place{60, 0, 60};
        presentObjectives({primary("objective_1", {place})});
        co_await playerEnters({place, 15});
        told += "arrived ";
        // From here on leaving counts as a victory, but the bot still has to find the button and
        // leave.
        enableEscapeAsVictory(true);
    }
};
// Makes the component known by its name, which is how the template in the test asks for it.
static const RegisterComponent<EventfulMissionController> registered;

struct BotTest : WholeGameTest {
    static bool isInHangar() { return SceneLoadingService::activeScene() == Constants::Scene::HangarScene; }
};

TEST_F(BotTest, PlaysAStoryThatSleepsWhileTheHangarIsOpenFromItsFirstWordToItsEnd) {
    openInterface();
    world.templates.add("eventful", R"({"components": {"EventfulMissionController": {}}})");
    for (bool skips : {false, true}) {
        SCOPED_TRACE(skips);
        Mission battle = harmless({"eventful"});
        // The way out opens only when the story does it, so the battle cannot end before all four
        // steps are told.
        battle.canEscape = false;
        open(battle, "BattleScene");
        Handle<EventfulMissionController> script = the<EventfulMissionController>();
        SceneObject& bot = world.scenes.lasting().create("bot");
        bot.add<BotPlayer>().skips = skips;
        ASSERT_TRUE(world.runUntil(isInHangar, 60));
        EXPECT_GT(script->frozenSeconds, 0.2) << "the lesson has stopped the battle";
        ASSERT_TRUE(world.runUntil([&] { return !isInHangar(); }, 20)) << "it has nothing to do there";
        run(4);
        EXPECT_EQ(script->told, "said taught ") << "it goes on where it was";
        ASSERT_TRUE(reach(BattleState::DidEnd, 120));
        EXPECT_EQ(script->told, "said taught refitted arrived ");
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
        // Otherwise the next pass would have two bots, one that reads and one that skips.
        bot.destroy();
    }
}

TEST_F(BotTest, SendsTheSquadronsOfItsShipAtTheEnemyAndCallsThoseHomeThatAreSpent) {
    openInterface();
    PrefsService::setCurrentPlayerShip(*Ship::named("player_proteus"));
    enter(MissionList::launchOf("Elimination").mission, "BattleScene", 2);
    flagship().damageOff.hold(world.scene());
    SceneObject& bot = world.scenes.lasting().create("bot");
    bot.add<BotPlayer>();
    Handle<FighterGroupController> sent;
    auto isAnySent = [&] {
        // Goes through all squadrons of the player and keeps the last one that has orders to
        // attack.
        for (FighterGroupController* squadron : FighterGroups::current().ofPlayer())
            if (squadron->isOrderedToAttack()) sent = *squadron;
        return bool(sent);
    };
    ASSERT_TRUE(world.runUntil(isAnySent, 120));
    // Enemy fire can no longer hurt the squadron, so what is left of it is decided by the next
    // line alone: each craft keeps a fifth, 20 of 100.
    sent->damageOff.hold(world.scene());
    for (FighterController* craft : sent->fighters()) craft->unit().setHitPoints(craft->unit().currentHitPoints() / 5);
    EXPECT_TRUE(world.runUntil([&] { return sent->docking.isDocking(); }, 30));
    // The bot has to select the flagship again after calling the squadron home, or its later
    // orders would go to the wrong unit.
    ASSERT_TRUE(world.runUntil([] { return PlayerCommand::current().selectedUnit()->isFlagship(); }, 5));
    bot.destroy();
}

/// What no result would tell: the guns win the battle by themselves.
TEST_F(BotTest, NamesWhatIsRefusedWithoutAWordUnlessTheScriptSaysSo) {
    openInterface();
    open(harmless({}), "BattleScene");
    ASSERT_TRUE(reach(BattleState::DidStart));
    ShipController& enemy =
        ShipSpawnService::spawnUnit(Faction::Enemy, mission().enemies.at(0), {{0, 0, 80}, Quaternion()}, {});
    enemy.setNpcEnabled(enemy, true);
    BotWatch watch;
    // Looks twice a second, 30 times in 15 seconds, and returns what was logged meanwhile. Taking
    // the log empties it, so each call tells only of its own stretch.
    auto complaints = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.5) {
            run(0.5);
            watch.look();
        }
        std::string all;
        for (const std::string& line : takeLog()) all += line + "\n";
        return all;
    };
    EXPECT_EQ(complaints(15), "");

    PlayerCommand& command = PlayerCommand::current();
    // The enemy is there but may not be aimed at. Eight seconds of this are forgiven; within the
    // next twenty there has to be a complaint that names her.
    command.setExcluded(enemy.object(), true);
    EXPECT_EQ(complaints(8), "") << "she may only be late";
    EXPECT_THAT(complaints(20), testing::AllOf(testing::HasSubstr("second"), testing::HasSubstr("enemy_raider")));
    {
        // The same enemy is still excluded, but as long as the hold lasts the script has said that
        // others do the fighting, and the watch has to keep quiet.
        const Hold story(command.othersFight);
        EXPECT_EQ(complaints(15), "");
    }
    command.setExcluded(enemy.object(), false);

    PlayerUnit& ship = *Handle<PlayerUnit>(command.flagship());
    for (bool saysSo : {false, true}) {
        SCOPED_TRACE(saysSo);
        command.ordersOff.set(world.scene(), saysSo);
        command.setWaypoint(ship, {90, 0, 90});
        // Stops the ship in every frame, so she never gets to her waypoint. This is a fault only
        // if the script has not switched the orders off.
        Routine anchor = every(world.scene(), Clock::frameSeconds, [&] { ship.stop(); });
        EXPECT_EQ(complaints(15).empty(), saysSo);
        anchor.stop();
    }

    auto& wayOut = the<EscapeTimerUIController>();
    mission().canEscape = true;
    wayOut.setDurationSeconds(1);
    wayOut.setUIVisible(true);
    run(3);
    for (bool answers : {false, true}) {
        SCOPED_TRACE(answers);
        // The answer is captured by value, as the action is kept beyond this statement; the rest
        // is captured by reference.
        wayOut.overrideEscapeButton(world.scene(), [&, answers] {
            if (answers) the<AlertUIController>().presentQuickAlert("no", 1);
        });
        // Several presses with time between them, as a single one without effect might be chance.
        // A button that shows an alert has answered, and nothing may be logged.
        for (int press = 0; press < 5; ++press) {
            EXPECT_TRUE(watch.press(world, "escape"));
            run(2);
        }
        EXPECT_EQ(takeLog().empty(), answers);
    }
}

enum class Captain { Reads, Skips, DoesNothing };

struct MissionToPlay {
    std::string name;
    Captain captain;
};
static void PrintTo(const MissionToPlay& mission, std::ostream* out) { *out << mission.name; }

/// The campaign has tests of its own, which know its stories. Nobody is lost in a harbour, and a clerk waits for ever.
static std::vector<MissionToPlay> everyMission() {
    std::vector<MissionToPlay> all;
    for (const std::string& name : MissionList::namesOfRuns())
        for (Captain captain : {Captain::Reads, Captain::Skips, Captain::DoesNothing})
            if (captain != Captain::DoesNothing || (name != "Freeport" && name != "Assassination"))
                all.push_back({name, captain});
    return all;
}

struct EveryMission : BotTest, testing::WithParamInterface<MissionToPlay> {
    // Plays the mission once from the start and returns its result. A captain who plays cannot be
    // damaged and hits three times as hard; an idle one gets neither, so that he can lose. The bot
    // is there in both cases, but for the idle captain it neither moves nor fires.
    BattleEndResult play(bool plays) {
        enter(MissionList::launchOf(GetParam().name).mission, "BattleScene", 2);
        if (plays) {
            flagship().damageOff.hold(world.scene());
            MissionHelperController::strengthen(flagship(), {{BuffType::TurretDamage, 3}, {BuffType::WeaponDamage, 3}});
        }
        SceneObject& bot = world.scenes.lasting().create("bot");
        auto& captain = bot.add<BotPlayer>();
        captain.moves = captain.fires = plays;
        // The idle captain skips too, so a story does not hold up the battle he is to lose.
        captain.skips = GetParam().captain != Captain::Reads;
        EXPECT_TRUE(reach(BattleState::DidEnd, 20 * 60));
        bot.destroy();
        return state().battleEndResult();
    }
};

/// How hard it is to win is a matter of balance: whoever plays has a ship that cannot sink. Even so a part can come too
/// late, or a buoy be lost, and the guns alone can be lucky, but not time after time. Who leaves a harbour has won
/// nothing.
TEST_P(EveryMission, IsWonByWhoPlaysItAndLostByWhoDoesNothing) {
    constexpr int chances = 4;
    openInterface();
    const bool plays = GetParam().captain != Captain::DoesNothing;
    const auto expected = !plays                          ? BattleEndResult::Defeat
                          : GetParam().name == "Freeport" ? BattleEndResult::Retreat
                                                          : BattleEndResult::Victory;
    int played = 1;
    while (play(plays) != expected && !HasFailure()) ASSERT_LT(played++, chances);
}

static std::string titleOf(const testing::TestParamInfo<MissionToPlay>& mission) {
    // Indexed by the value of Captain, so the order has to be that of the enum. A mission that is
    // read gives a name such as "Freeport_read".
    constexpr const char* captains[] = {"_read", "_skipped", "_left_alone"};
    return mission.param.name + captains[int(mission.param.captain)];
}

INSTANTIATE_TEST_SUITE_P(Of, EveryMission, testing::ValuesIn(everyMission()), titleOf);
