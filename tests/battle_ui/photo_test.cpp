/*
 * Checks the free camera that the p key starts in a battle: it stops time, flies and looks around,
 * takes pictures and gives everything back when it ends. The tests drive it as a player would, by
 * keys, fingers and named buttons, and run frames in between. They then read the result from the
 * camera, the time scale and the models of other displays. Holds on a Scope or a playing talk
 * stand for whatever else may claim the screen. The picture test puts its own functions in place
 * of drawing and reading the screen, then looks at the saved files.
 */
#include "battle_ui/photo/free_camera_controller.h"

#include <fstream>
#include <regex>

#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/marks/ship_marks_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/time_scale_service.h"
#include "engine/interface/widgets/widget.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/saves/io_service.h"
#include "tests/battle_ui/controls_fixture.h"

struct PhotoTest : ControlsTest {
    FreeCameraController& photo() { return battleUI<FreeCameraController>(); }
    Pose eye() { return game.cameras.main().transform.pose(); }
    // Half a second passes first, at 60 frames a second, to let the buttons come up before one is
    // tapped.
    bool tap(const char* what) {
        game.runFrames(30);
        return game.interface->tap(what);
    }
};

TEST_F(PhotoTest, GivesTimeAndCameraBackAsItFoundThem) {
    auto& alerts = battleUI<AlertUIController>();
    for (bool isMoveMode : {false, true}) {
        game.runFrames(60);
        if (isMoveMode) enterMoveMode();
        // The second round asks for half time again with the same owner and still expects 0.5
        // below, so repeated requests must not multiply.
        TimeScaleService::halfTime(game.scene());
        game.runFrames(120);
        const Vector3 before = eye().position;
        alerts.presentQuickAlert("a word", 1);
        alerts.presentTimedAvatarAlert({.text = "a line", .duration = 1});
        press("p");
        EXPECT_TRUE(photo().isFreeCameraMode());
        EXPECT_EQ(TimeScaleService::timeScale(), 0);
        // Holding the key for 60 frames must carry the camera about 75 units while the time scale
        // is 0, so its flight has to run on unscaled time.
        send({.kind = InputEvent::KeyDown, .key = "w"}, 60);
        send({.kind = InputEvent::KeyUp, .key = "w"});
        EXPECT_NEAR(distance(eye().position, before), 75, 3) << "also while the battle stands still";
        EXPECT_FALSE(battleUI<MovementUIController>().isUIVisible());
        EXPECT_TRUE(tap("names"));
        EXPECT_FALSE(battleUI<ShipMarksUIController>().isUIVisible());
        EXPECT_TRUE(tap("time"));
        EXPECT_EQ(TimeScaleService::timeScale(), 0.5f);
        // 150 frames are 2.5 seconds, or 1.25 of battle time at half speed. Both alerts last 1
        // second, so they survive only if their time stands still during the mode.
        game.runFrames(150);
        // Each round leaves by another way: escape in the first, the same key again in the second.
        press(isMoveMode ? "p" : "escape");
        EXPECT_FALSE(photo().isFreeCameraMode());
        EXPECT_TRUE(alerts.model.isQuickShown && alerts.model.isSpeaking) << "nobody could read it";
        EXPECT_EQ(TimeScaleService::timeScale(), 0.5f);
        EXPECT_LT(distance(eye().position, before), 3);
        EXPECT_EQ(command.isInMovementMode(), isMoveMode);
        EXPECT_TRUE(battleUI<MovementUIController>().isUIVisible() && battleUI<ShipMarksUIController>().isUIVisible());
        EXPECT_FALSE(game.input.mouseOff.held() || game.drawing.hiddenLayers[size_t(layerNumber("WorldUI"))].held());
    }
}

TEST_F(PhotoTest, IsThereOnlyWhileTheBattleIsFoughtAndNobodyTalks) {
    {
        // The pause ends with this block, so it cannot be the reason for the refusals further
        // down.
        Scope pause;
        TimeScaleService::freezeTime(pause);
        press("p");
        EXPECT_FALSE(photo().isFreeCameraMode());
    }
    {
        Conversation talk("Levels/Scenarios/e1m1");
        talk.play();
        press("p");
        EXPECT_FALSE(photo().isFreeCameraMode());
    }
    // A talk bars the mode for a moment after its end: 15 frames later the key is still refused,
    // 30 frames after that it works.
    game.runFrames(15);
    press("p");
    EXPECT_FALSE(photo().isFreeCameraMode()) << "the last click of a talk was one too many";
    game.runFrames(30);
    press("p");
    EXPECT_TRUE(photo().isFreeCameraMode());
    BattleStateService::instance()->setBattleState(BattleState::WillEnd);
    // No frame runs between the change of state and this check, so the mode has to end within the
    // call itself.
    EXPECT_FALSE(photo().isFreeCameraMode());
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
    game.runFrames(1);
    EXPECT_FALSE(photo().canBegin());
}

TEST_F(PhotoTest, EndsAsSoonAsThereIsSomethingToWatch) {
    BattleView& view = BattleView::current();
    Conversation talk("Levels/Scenarios/e1m1");
    // Each entry starts one thing worth watching. The first two last as long as the Scope they are
    // given; the talk ignores it and goes on by itself, which is why it comes last.
    const std::function<void(Scope&)> shows[] = {[&](Scope& show) { view.displaysOff.hold(show); },
                                                 [&](Scope& show) { view.skipOffers.hold(show); },
                                                 [&](Scope&) { talk.play(); }};
    for (auto& begin : shows) {
        SCOPED_TRACE(&begin - shows);
        game.runFrames(30);
        press("p");
        EXPECT_TRUE(tap("time"));
        game.runFrames(60);
        EXPECT_TRUE(photo().isFreeCameraMode()) << "it hides the displays itself";
        // Lives to the end of the round, so the hold outlasts the checks and is gone before the
        // next round starts the mode again.
        Scope show;
        begin(show);
        game.runFrames(2);
        EXPECT_FALSE(photo().isFreeCameraMode());
        EXPECT_FALSE(game.cameras.released.held());
    }
    // The talk from the last round is still there, and its display must come back once the camera
    // no longer hides it.
    game.runFrames(30);
    EXPECT_TRUE(battleUI<ScenarioUIController>().isUIVisible());
}

TEST_F(PhotoTest, EachPictureIsAFileOfItsOwnWithoutTheButtons) {
    // The process id keeps test runs that go on side by side out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("photo_test" + std::to_string(getpid()));
    IOService::setPersistentDataFolder(folder);
    bool areButtonsDrawn = false, wereButtonsSeen = false;
    int closed = 0;
    game.draw = [&] {
        areButtonsDrawn = photo().anyScreen().isOpen();
        const ui::Widget* shutter = game.interface->find("Shutter");
        // Adds one for every drawn frame in which the shutter can be seen, so one picture may
        // count several times.
        closed += shutter && shutter->visible() && shutter->alpha > 0;
    };
    game.display.picture = [&] {
        // What was drawn last is what a picture would contain. One picture with buttons is enough
        // to set this for good.
        wereButtonsSeen |= areButtonsDrawn;
        return Pixels{{2, 1}, {255, 0, 0, 255, 0, 0, 255, 255}};
    };
    press("p");
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(tap("takePicture"));
        // Five steps of four frame lengths each: the mode must hide its buttons by frames drawn,
        // not by time passed.
        for (int drawn = 0; drawn < 5; ++drawn) game.advance(4 * Clock::frameSeconds);  // a slow machine
    }
    EXPECT_FALSE(wereButtonsSeen);
    EXPECT_GE(closed, 3) << "the player sees when a picture is taken";
    int pictures = 0;
    for (auto& file : std::filesystem::directory_iterator(folder / "Screenshots")) {
        ++pictures;
        // The pictures are taken less than a second apart, yet three names must come out, or one
        // would overwrite another.
        EXPECT_TRUE(std::regex_match(file.path().filename().string(), std::regex("ORVIK-\\d{8}_\\d{8}\\.png")));
        std::string start(4, ' ');
        std::ifstream(file.path(), std::ios::binary).read(start.data(), 4);
        EXPECT_EQ(start, "\x89PNG");
    }
    EXPECT_EQ(pictures, 3);
    // The folder is set for the whole service and would outlive this test, so it is reset before
    // the directory goes.
    IOService::setPersistentDataFolder({});
    std::filesystem::remove_all(folder);
}

struct PhotoTouchTest : TouchTest {};

TEST_F(PhotoTouchTest, OneFingerLooksAroundAndAnotherFlies) {
    auto& photo = battleUI<FreeCameraController>();
    photo.toggleFreeCameraMode(true);
    game.runFrames(60);
    auto eye = [&] { return game.cameras.main().transform.pose(); };
    const Pose before = eye();
    const ui::Widget* stick = game.interface->find("Stick");
    ASSERT_TRUE(stick);
    // The vertical axis of the interface points down, so subtracting 40 pushes the stick upwards.
    // The box is in interface units while touches are in pixels, hence the factor.
    const Vector2 up = (stick->box.centre() - Vector2(0, 40)) * game.interface->pixelsPerUnit();
    down(up, 60);
    EXPECT_NEAR(distance(eye().position, before.position), 75, 3);
    EXPECT_EQ(eye().rotation, before.rotation);
    down({800, 300}, 1, 1);
    slide({900, 350}, 1, 1);
    // Turns the new direction of view into the frame of the old camera: the finger went 100 right
    // and 50 down, so x must grow and y must fall, whichever way the camera faced before.
    const Vector3 look = inverse(before.rotation) * (eye().rotation * forward);
    EXPECT_GT(look.x, 0.01f) << "the player looks where the finger goes";
    EXPECT_LT(look.y, -0.01f);
    // The local vector hides the method of the same name, so the call needs this.
    this->up({900, 350}, 1);
    this->up(up);
    const Vector3 there = eye().position;
    game.runFrames(10);
    // Compared exactly: once the finger is lifted the camera may not glide on.
    EXPECT_EQ(eye().position, there);
}
