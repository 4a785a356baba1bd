#include "battle/battle_end_service.h"
#include "combat/time_scale_service.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "foundation/scenes/scene_loading_service.h"
#include "hangar/hangar_controller.h"
#include "missions/frame/mission_helper_controller.h"
#include "tests/missions/whole_game_fixture.h"

/// Asks the player for all that a mission can ask: to read, to learn, to look after the ship in between, to go
/// somewhere, and to leave.
class EventfulMissionController : public MissionHelperController {
public:
    std::string told;
    double frozenSeconds = 0;

    void onFrame(float) override { frozenSeconds += TimeScaleService::timeScale() == 0 ? Clock::frameSeconds : 0; }

protected:
    std::string getStringResPrefix() const override { return "e1m1_"; }
    Routine story() override {
        co_await say({.text = "2", .shown = LineShown::Read});
        told += "said ";
        co_await teach({"e0m0_shoot"});
        told += "taught ";
        auto& scenes = *SceneLoadingService::instance();
        scenes.registerActionOnNextScene([&scenes](Scene& scene) {
            scene.first<HangarController>()->onExitHangar = [&scenes] {
                scenes.unloadScene(Constants::Scene::HangarScene);
            };
        });
        scenes.loadScene(Constants::Scene::HangarScene, LoadSceneMode::Over);
        co_await seconds(5);
        told += "refitted ";
        const Vector3 place{60, 0, 60};
        presentObjectives({primary("objective_1", {place})});
        co_await playerEnters({place, 15});
        told += "arrived ";
        enableEscapeAsVictory(true);
    }
};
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
        bot.destroy();
    }
}

/// With its name, and whether the bot skips what it can.
struct MissionToPlay {
    std::string name;
    bool skips;
};

/// The campaign has tests of its own, which know its stories.
static std::vector<MissionToPlay> everyMission() {
    std::vector<MissionToPlay> all;
    for (const std::string& name : MissionList::namesOfRuns())
        for (bool skips : {false, true}) all.push_back({name, skips});
    return all;
}

struct EveryMission : BotTest, testing::WithParamInterface<MissionToPlay> {};

TEST_P(EveryMission, IsPlayedToItsEnd) {
    openInterface();
    enter(MissionList::launchOf(GetParam().name).mission, "BattleScene", 2);
    flagship().damageOff.hold(world.scene());  // whether it can be won is a matter of balance
    world.scenes.lasting().create("bot").add<BotPlayer>().skips = GetParam().skips;
    ASSERT_TRUE(reach(BattleState::DidEnd, 20 * 60));
    EXPECT_NE(state().battleEndResult(), BattleEndResult::Unknown);
}

INSTANTIATE_TEST_SUITE_P(Of, EveryMission, testing::ValuesIn(everyMission()), [](const auto& mission) {
    return mission.param.name + (mission.param.skips ? "_skipped" : "_read");
});
