/*
 * Checks when and where rocks and supplies come into a battle, how many of them there may be, and
 * that they go away after it. What a spawner has brought hangs below it as children, and the tests
 * count these after a measured number of frames. The camera matters too, for things appear around
 * the part of the ice it looks at.
 */
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "ships/hull/obstacle_controller.h"
#include "tests/ships/battle_fixture.h"

/// What drifts into a battle from beside the picture.
struct SpawnersTest : BattleTest {
    SpawnersTest() {
        // Two that meet would break each other, and be counted no more.
        game.templates.add("lonely_ice", R"({ "extends": "ice_1", "components": { "ConvexCollider": null } })");
        lookDownAt({});
    }
    void lookDownAt(Vector3 place) {
        game.cameras.main().transform.jumpTo(place + upward * 120.f, fromAngles({90, 0, 0}));
    }
    ObstacleSpawnController& rocks(float maxPerWave) {
        // With these delays the first wave is due after 2 seconds, frame 120, and another each
        // second after that. Checks at 115 and 125 frames therefore lie just before and just after
        // the first one. Changes made later go to the spawner's own fields.
        mission->missionConfig.obstacle = {.startDelay = 2,
                                           .minSpawnDelay = 1,
                                           .maxSpawnDelay = 1,
                                           .maxPerWave = maxPerWave,
                                           .prefabNames = {"lonely_ice"}};
        return game.scene().create("obstacles").add<ObstacleSpawnController>();
    }
    int count(const Component& spawner) { return int(spawner.object().children().size()); }
};

TEST_F(SpawnersTest, RocksComeInWavesUntilThereAreEnough) {
    auto& spawner = rocks(1);
    game.runFrames(60 * 2 - 5);
    EXPECT_EQ(count(spawner), 0) << "it waits first";
    game.runFrames(60 * 4);
    EXPECT_EQ(count(spawner), 4);
    // Bare objects fill the spawner up to 14 children, for it goes by the number of its children.
    // At 14 one more wave of 3 may start and is not cut short, which makes 17; at 17 none starts
    // any more.
    for (int i = count(spawner); i < 14; ++i) game.scene().create("rock", {.parent = &spawner.object()});
    spawner.maxPerWave = 3;
    Random::script(std::vector(30, 0.9));
    game.runFrames(60);
    EXPECT_EQ(count(spawner), 17) << "the whole wave";
    game.runFrames(60 * 3);
    EXPECT_EQ(count(spawner), 17);
}

TEST_F(SpawnersTest, EachTimeItIsSwitchedOnItWaitsAgain) {
    auto& spawner = rocks(1);
    game.runFrames(60);
    spawner.setEnabled(false);
    game.runFrames(60 * 5);
    // The second that had passed before it was switched off is not credited: 115 frames from here
    // bring nothing, 125 bring the first rock.
    spawner.setEnabled(true);
    game.runFrames(60 * 2 - 5);
    EXPECT_EQ(count(spawner), 0);
    game.runFrames(10);
    EXPECT_EQ(count(spawner), 1);

    {
        // The film lasts longer than the start delay, yet no rock comes during it, and the whole
        // delay starts over when the block ends.
        Cutscene talk;
        game.runFrames(60 * 5);
    }
    game.runFrames(60 * 2 - 5);
    EXPECT_EQ(count(spawner), 1) << "who has just listened sees it come";
    game.runFrames(10);
    EXPECT_EQ(count(spawner), 2);
}

TEST_F(SpawnersTest, TheyComeFromOutsideThePictureAndFarOnesLiveHalfAsLong) {
    player(record("player_orca"), {0, 0, 0});
    auto& spawner = rocks(1);
    game.runFrames(60 * 8);
    ASSERT_GE(count(spawner), 4);
    for (ObstacleController* rock : spawner.obstacleInstances()) {
        EXPECT_LT(length(rock->transform().position()), 250);
        EXPECT_LT(rock->lifeTime, 10);
    }
    lookDownAt({600, 0, 0});
    game.runFrames(60 * 2);
    EXPECT_GT(spawner.obstacleInstances().back()->lifeTime, 30);
}

TEST_F(SpawnersTest, SuppliesComeOnlyToWhereThePlayerCanFetchThem) {
    mission->missionConfig.pickup = {.minSpawnDelay = 0.5f, .maxSpawnDelay = 0.5f, .prefabNames = {"pickup_money"}};
    auto& finds = game.scene().create("pickups").add<PickupSpawnController>();
    // The picture is centred 200 beyond the field in which the player can move, so supplies that
    // appeared around it would be out of his reach.
    lookDownAt({BattleEnvironmentService::instance()->playerMoveField + 200, 0, 0});
    game.runFrames(60 * 4);
    EXPECT_EQ(count(finds), 0);
    lookDownAt({});
    game.runFrames(60 * 4);
    EXPECT_GT(count(finds), 5);
}

TEST_F(SpawnersTest, AfterTheBattleNothingIsLeftOfThem) {
    auto& spawner = rocks(2);
    mission->missionConfig.pickup = {.minSpawnDelay = 0.5f, .maxSpawnDelay = 0.5f, .prefabNames = {"pickup_money"}};
    auto& finds = game.scene().create("pickups").add<PickupSpawnController>();
    game.runFrames(60 * 8);
    EXPECT_EQ(count(finds), 10) << "no more than that lie around";
    EXPECT_GT(count(spawner), 2);
    BattleStateService::instance()->setBattleState(BattleState::DidEnd);
    game.runFrames(60 * 8);
    EXPECT_EQ(count(finds) + count(spawner), 0);
    EXPECT_EQ(tracking->session.pickupsCollected, 0);
}
