/*
 * Runs the battle camera in a live scene and judges it by the picture: where the eye ends up, how
 * steeply it looks and at which pixel a place in the world appears. The fixture creates the
 * cameras from their template and switches to the gameplay camera. A test then changes ships,
 * target, zoom or mode, lets the picture come to rest and measures. The flagship starts at {40, 0,
 * -30}, and the places of the other ships are chosen by their distance from her. The later tests
 * leave the gameplay view for move mode, a cutscene and the view of an escape.
 */
#include "combat/battle_camera_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/drawing/model_renderer.h"
#include "tests/ships/battle_fixture.h"

struct BattleCamera : BattleTest {
    BattleCamera() {
        game.templates.add("cameras", resources::require("Components/BattleCameras.json"));
        camera = game.scene().instantiate("cameras").get<BattleCameraService>();
        camera->switchToGameplayVCam();
    }
    // The camera glides to its place, so a measurement taken sooner would catch it on the way. The
    // tests that check what happens at once run fewer frames or none.
    void settle() { game.runFrames(4 * 60); }
    Pose eye() { return game.cameras.view().eye; }
    bool sees(Vector3 point) { return game.cameras.view().sees(point, 0); }
    // In pixels, not in units of the world: both ends of the distance are places in the picture.
    float fromMiddle(Vector3 point) {
        return distance(game.cameras.view().placeOf(point).pixel, game.cameras.size / 2.f);
    }

    // Initialised before the constructor's body runs, so the flagship is already there when the
    // cameras are created.
    ShipController& flagship = player(record("player_orca"), {40, 0, -30});
    BattleCameraService* camera;
};

TEST_F(BattleCamera, LooksDownMoreSteeplyTheFartherItIs) {
    struct Case {
        float asked, zoom, pitch;
    };
    float lower = 0;
    // The zoom is clamped to 15 at one end and to 80 at the other: 5 becomes 15, 100 becomes 80,
    // while 25 and 57.3 are kept. The pitch has reached its steepest at 57.3 and stays at 89.5
    // from there on.
    for (auto [asked, zoom, pitch] : {Case{5, 15, 67.7f}, {25, 25, 72.9f}, {57.3f, 57.3f, 89.5f}, {100, 80, 89.5f}}) {
        camera->setPlayerVCamZoomValue(asked);
        settle();
        EXPECT_EQ(camera->playerVCamZoomValue(), zoom);
        EXPECT_NEAR(toAngles(eye().rotation).x, pitch, 0.1f);
        // The exchange returns the height of the pass before and stores the present one, so each
        // step has to be higher than the last. After the loop it holds the height at zoom 80,
        // which the check of the wide view needs.
        EXPECT_GT(eye().position.y, std::exchange(lower, eye().position.y));
    }
    Hold aiming(camera->wideView);
    settle();
    EXPECT_GT(eye().position.y, 1.5f * lower) << "also for who is as far away as he can be";
    // The wide view lifts the eye without touching the zoom that the player has set.
    EXPECT_EQ(camera->playerVCamZoomValue(), 80);
}

TEST_F(BattleCamera, KeepsFlagshipAndTargetInThePictureUnlessTheTargetIsVeryFar) {
    camera->setPlayerVCamZoomValue(30);
    // 140 along z, 140 along x, and 100 along both, which is about 141. The enemies of earlier
    // passes stay where they are, so the later pictures are taken with more ships around.
    for (Vector3 place : {Vector3{40, 0, 110}, {-100, 0, -30}, {140, 0, -130}}) {
        PlayerCommand::current().setTarget(&enemy(record("enemy_raider"), place).object());
        settle();
        EXPECT_TRUE(sees(place) && sees(flagship.transform().position()));
    }
    EXPECT_EQ(camera->playerVCamZoomValue(), 30);
    // 470 from the flagship. At that distance only she has to stay in the picture, and the height
    // has a ceiling instead of growing with the distance.
    PlayerCommand::current().setTarget(&enemy(record("enemy_raider"), {40, 0, 440}).object());
    settle();
    EXPECT_TRUE(sees(flagship.transform().position()));
    EXPECT_LT(eye().position.y, 300);
}

TEST_F(BattleCamera, WhoHasZoomedInOnHisShipKeepsHerInTheMiddleWhileHeAims) {
    // The target is 130 away along z and the second enemy 60 along x. Both would pull the picture
    // off the flagship if the wide view made room for them.
    PlayerCommand::current().setTarget(&enemy(record("enemy_raider"), {40, 0, -160}).object());
    enemy(record("enemy_raider"), {100, 0, -30});
    camera->setPlayerVCamZoomValue(15);
    settle();
    const float before = eye().position.y;
    Hold aiming(camera->wideView);
    settle();
    EXPECT_GT(eye().position.y, 1.5f * before);
    EXPECT_LT(fromMiddle(flagship.transform().position()), game.cameras.size.y / 10);
}

/// The displays cover the lowest sixth of the picture.
TEST_F(BattleCamera, TheSternOfALargeShipIsNotUnderTheDisplays) {
    flagship.require<ModelRenderer>().model = "player_proteus";
    for (float away : {0, 60, 140}) {
        // The first pass has no target at all, so the stern is also checked with the flagship
        // alone.
        if (away > 0)
            PlayerCommand::current().setTarget(
                &enemy(record("enemy_raider"), flagship.transform().position() + forward * away).object());
        settle();
        const Vector3 stern = flagship.transform().position() - forward * 24.f;
        // Pixels are counted from the top, so a smaller y is higher up. In a picture 720 high the
        // stern has to be above 600.
        EXPECT_LT(game.cameras.view().placeOf(stern).pixel.y, game.cameras.size.y * 5 / 6) << away;
    }
}

/// And what is said by radio covers the highest eighth.
TEST_F(BattleCamera, NeitherEndOfALargeTargetIsUnderTheDisplays) {
    for (float away : {-130, -70, 70, 130}) {
        const Vector3 place = flagship.transform().position() + forward * away;
        PlayerCommand::current().setTarget(&enemy(record("enemy_freighter"), place).object());
        settle();
        for (float end : {-22, 22}) {
            // As a share of the picture's height, 0 at the top and 1 at the bottom. Both ends of
            // the ship, 22 from her middle, have to lie between 1/8 and 5/6.
            const float height = game.cameras.view().placeOf(place + forward * end).pixel.y / game.cameras.size.y;
            EXPECT_GT(height, 1 / 8.f) << away;
            EXPECT_LT(height, 5 / 6.f) << away;
        }
    }
}

/// The displays are in the corners of the screen.
TEST_F(BattleCamera, WhoeverIsInGunRangeIsSeenBesideTheTarget) {
    const Vector3 here = flagship.transform().position();
    ShipController &target = enemy(record("enemy_raider"), here), &other = enemy(record("enemy_raider"), here);
    PlayerCommand::current().setTarget(&target.object());
    for (Vector3 aimedAt : {Vector3{0, 0, 60}, {-60, 0, 0}, {140, 0, 0}})
        for (Vector3 way : {Vector3{80, 0, 0}, {-50, 0, 50}, {50, 0, 50}, {-50, 0, -50}, {50, 0, -50}, {0, 0, -70}}) {
            // The same two enemies are moved through all 18 arrangements. New ones for each would
            // leave the old ones about, and they would have a say in the picture.
            target.transform().jumpTo(here + aimedAt, {});
            other.transform().jumpTo(here + way, {});
            settle();
            const Vector2 place = game.cameras.view().placeOf(here + way).pixel / game.cameras.size;
            // A corner needs both distances to be too large. A ship at (0.9, 0.5) is merely at the
            // side and passes; one at (0.9, 0.9) is 0.4 and 0.42 off and fails.
            const bool isInCorner = std::abs(place.x - 0.5f) > 0.2f && std::abs(place.y - 0.48f) > 0.32f;
            EXPECT_TRUE(sees(here + way) && !isInCorner)
                << aimedAt.x << ", " << aimedAt.z << ": " << place.x << ", " << place.y;
        }
}

TEST_F(BattleCamera, ShowsFriendsAndAfterTheFightWhatCanBeGathered) {
    const Vector3 here = flagship.transform().position(), behind = here - forward * 70.f;
    ShipSpawnService::spawnUnit(Faction::Friendly, record("friendly_corvette"), {.position = behind}, {});
    SceneObject& crate = game.scene().instantiate("pickup_bundle", {.position = here + forward * 80.f});
    ShipController& last = enemy(record("enemy_raider"), here - forward * 20.f);
    settle();
    EXPECT_TRUE(sees(behind));
    // The crate is left out as long as an enemy lives, though it is only 80 away. The death of the
    // last one brings it into the picture, and the friend has to stay in it.
    EXPECT_FALSE(sees(crate.transform.position()));
    last.setHitPoints(0);
    settle();
    EXPECT_TRUE(sees(behind) && sees(crate.transform.position()));
}

TEST_F(BattleCamera, ThePictureStaysCalmWhileShipsComeAndGo) {
    const Vector3 here = flagship.transform().position();
    PlayerCommand::current().setTarget(&enemy(record("enemy_raider"), here + forward * 30.f).object());
    settle();
    const float before = eye().position.y;
    ShipController& other = enemy(record("enemy_raider"), here - forward * 85.f);
    settle();
    const float inFight = eye().position.y;
    EXPECT_GT(inFight, 1.1f * before);
    // The newcomer crosses back and forth over the same short stretch, with only 30 frames at each
    // place. A camera that dropped and regained her each time would pump up and down; the height
    // may vary by a tenth at most.
    for (float away : {95, 85, 95, 85}) {
        other.transform().jumpTo(here - forward * away, {});
        game.runFrames(30);
        EXPECT_NEAR(eye().position.y, inFight, 0.1f * inFight) << away;
    }
    other.transform().jumpTo(here - forward * 400.f, {});
    // Five times as long as settle(), because the way back down may be slow once the ship is gone.
    game.runFrames(20 * 60);
    EXPECT_NEAR(eye().position.y, before, 0.02f * before);
}

TEST_F(BattleCamera, MoveModeHangsOverTheIceWithinItsLimits) {
    settle();
    const float before = eye().position.y;
    camera->setMoveMode(true);
    // Two frames are enough for a blend to show, as the cutscene test proves with the same count.
    game.runFrames(2);
    EXPECT_FALSE(camera->isBlending()) << "the player may turn back at once";
    settle();
    EXPECT_NEAR(eye().position.y, before, 0.1f);
    EXPECT_NEAR(toAngles(eye().rotation).x, 80, 0.01f);

    // Positive turns bring the eye down and negative ones lift it. A thousand is far more than the
    // range allows, so what is measured are the limits, 50 and 250.
    for (auto [turns, height] : {std::pair{1000.f, 50.f}, {-1000.f, 250.f}}) {
        camera->applyZoom(turns);
        settle();
        EXPECT_NEAR(eye().position.y, height, 0.1f);
    }
    // The ice is dragged towards negative x, so the eye goes towards positive x, until the edge of
    // the field stops it.
    camera->panCameraDirect({-100, 0});
    settle();
    EXPECT_NEAR(eye().position.x, BattleEnvironmentService::instance()->playerMoveField, 1);
}

TEST_F(BattleCamera, TheIceSticksToTheFingerAndAPanEndsFollowing) {
    settle();
    // Panning is measured in heights of the picture: 200 / 720 is 200 pixels when it is 720 high.
    // Here it comes before move mode and must have no effect, and neither must the centering.
    camera->panCameraDirect({200 / 720.f, 0});
    camera->centerCameraOnUnitDirect(enemy(record("enemy_raider"), {200, 0, 0}).object(), true);
    camera->setMoveMode(true);
    settle();
    EXPECT_LT(fromMiddle(flagship.transform().position()), 40) << "outside of move mode neither did anything";

    camera->centerCameraOnUnitDirect(flagship.object(), true);
    // The ship moves after she has been centered. That she is in the middle again shows that the
    // camera follows her and did not just go to where she was.
    flagship.transform().jumpTo({-60, 0, 90}, {});
    settle();
    EXPECT_LT(fromMiddle(flagship.transform().position()), 1);
    camera->panCameraDirect({200 / 720.f, 0});
    settle();
    // The middle is at 640, so a drag of 200 pixels puts the ship at 840. Had the camera gone on
    // following, she would be back at 640.
    EXPECT_NEAR(game.cameras.view().placeOf(flagship.transform().position()).pixel.x, 640 + 200, 5);
}

TEST_F(BattleCamera, ATargetChosenInMoveModeIsFramedAfterItAndResetsTheZoom) {
    camera->setPlayerVCamZoomValue(40);
    camera->setMoveMode(true);
    PlayerCommand::current().setTarget(&enemy(record("enemy_raider"), {100, 0, 0}).object());
    settle();
    EXPECT_EQ(camera->framedTarget(), nullptr);
    camera->setMoveMode(false);
    // No frames are run in between: the target is taken over and the zoom goes from 40 to 25 in
    // the very call that leaves move mode.
    EXPECT_EQ(camera->framedTarget(), PlayerCommand::current().target());
    EXPECT_EQ(camera->playerVCamZoomValue(), 25);
}

TEST_F(BattleCamera, ACutSceneLeavesEverythingAsItWas) {
    settle();
    camera->setMoveMode(true);
    camera->applyZoom(-20);
    camera->panCameraDirect({100, 50});
    settle();
    const Vector3 before = eye().position;
    const Quaternion turned = camera->cutsceneVCam->transform().rotation();

    SceneObject& star = enemy(record("enemy_raider"), {-200, 0, 100}).object();
    camera->setupCutsceneTargets({{star, 17.5f}});
    camera->setCutsceneVCamRotation(fromAngles({10, 20, 0}));
    // Turned twice on purpose. The reset has to bring back the rotation from before the first
    // call, not the one between the two.
    camera->setCutsceneVCamRotation(fromAngles({30, 40, 0}));
    camera->switchToCutsceneVCam();
    game.runFrames(2);
    EXPECT_TRUE(camera->isBlending());
    settle();
    EXPECT_LT(fromMiddle(star.transform.position()), 10);

    camera->resetCutsceneVCam();
    camera->switchToGameplayVCam();
    settle();
    EXPECT_LT(distance(eye().position, before), 0.1f);
    EXPECT_LT(angleBetween(camera->cutsceneVCam->transform().rotation(), turned), 0.1f);
}

TEST_F(BattleCamera, AfterAShotTheChartIsOverTheShipAndAsHighAsBefore) {
    camera->setMoveMode(true);
    camera->applyZoom(-20);
    camera->panCameraDirect({100, 50});
    settle();
    const float before = eye().position.y;
    {
        // The shot lasts as long as this block. Its end, not a call, gives the picture back to the
        // chart.
        Shot shot({{enemy(record("enemy_raider"), {-200, 0, 100}).object(), 17.5f}});
        settle();
    }
    settle();
    // The pan of {100, 50} is gone and the chart is centered on the flagship, while the height
    // from the zoom is kept.
    EXPECT_LT(fromMiddle(flagship.transform().position()), 10);
    EXPECT_NEAR(eye().position.y, before, 0.1f);
}

TEST_F(BattleCamera, AnEscapeIsWatchedFromEverNearerUpToALimit) {
    camera->watchEscape(flagship.object());
    game.runFrames(20 * 60);
    // Compared exactly, because the narrowing of the view has to stop at this value and not merely
    // come near it.
    EXPECT_EQ(game.cameras.view().degreesHigh, 15);
    EXPECT_NEAR(toAngles(eye().rotation).x, 25, 1);
    EXPECT_LT(fromMiddle(flagship.transform().position()), 40);
}
