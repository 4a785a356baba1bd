#include "battle/battle_end_service.h"
#include "battle/player_escape.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/battle_pointer.h"
#include "battle_ui/controls/control_hints_ui_controller.h"
#include "battle_ui/controls/ice_grid.h"
#include "battle_ui/controls/movement_ui_controller.h"
#include "battle_ui/controls/on_tap_or_lmb_listener.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/controls/waypoint_cursor_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/drawing/line_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/interface/widget.h"
#include "engine/physics/collider.h"
#include "foundation/constants.h"
#include "ships/player_ship_unit.h"
#include "ships/player_target.h"
#include "ships/ship_patrol_controller.h"
#include "tests/ships/battle_fixture.h"
#include "weapons/player_weapon_controller.h"

/// The whole screen of a battle around a flagship that lies still, and hands to play it with.
struct ControlsTest : BattleTest {
    explicit ControlsTest(bool isTouch = false) {
        openInterface(isTouch);
        mission->object().add<BattleEndService>();
        mission->object().add<PlayerWeaponController>();
        camera = game.scene().instantiate("BattleCameras").get<BattleCameraService>();
        camera->switchToGameplayVCam();
        screens = game.scene().instantiate("BattleUI").get<BattleUIRepo>();
        movement = screens->movementUIController.get();
        list = screens->unitSelectUIController.get();
        flagship = &player(*Ship::named("player_orca"));
        flagship->turretsOff.hold(*flagship);
        game.runFrames(1);
        camera->setPlayerVCamZoomValue(80);
        game.runFrames(3 * 60);
    }

    void enterMoveMode() {
        ASSERT_TRUE(game.interface->tap("moveMode"));
        game.runFrames(60);
    }

    ShipController& raider(Vector3 place) { return enemy(record("enemy_raider"), place); }
    ShipController& escort(Vector3 place) {
        auto& unit =
            ShipSpawnService::spawnUnit(Faction::Friendly, record("friendly_corvette"), {.position = place}, {});
        PlayerCommand::current().addUnit(PlayerShipUnit::of(unit));
        game.runFrames(60);
        return unit;
    }
    static std::span<const Vector3> wayOf(ShipController& unit) {
        return unit.require<ShipPatrolController>().remainingWaypoints();
    }
    static bool goesTo(ShipController& unit, Vector3 point) {
        return wayOf(unit).size() == 1 && distance(wayOf(unit)[0] * Vector3(1, 0, 1), point) < 2;
    }
    size_t shots() const { return tracking->session.projectilesFired.size(); }
    Vector3 middle() { return *BattlePointer::project(game, game.cameras.size / 2.f); }

    BattleCameraService* camera;
    BattleUIRepo* screens;
    MovementUIController* movement;
    UnitSelectUIController* list;
    ShipController* flagship;
};

TEST_F(ControlsTest, TheLeftButtonFiresUnlessSomethingElseIsMeant) {
    click("left", {60, 0, 20});
    EXPECT_EQ(shots(), 1);
    game.runFrames(60);

    SceneObject& button = game.scene().create("button", {.position = {-60, 0, 20}});
    button.add<SphereCollider>().radius = 5;
    int presses = 0;
    button.add<OnTapOrLMBListener>().onTapOrLMB.subscribe(button, [&] { ++presses; });
    click("left", {-60, 0, 20});
    EXPECT_EQ(presses, 1);
    pointAt(game.interface->find("UnitRow")->box.centre());
    press("left button");
    flagship->setSelected(false);
    click("left", {60, 0, 20});
    EXPECT_EQ(shots(), 1);
}

TEST_F(ControlsTest, TheRightButtonSteersAndShiftAddsToTheWay) {
    click("right", {-60, 0, 20});
    click("right", {0, 0, 40});
    EXPECT_TRUE(goesTo(*flagship, {0, 0, 40}));
    send({.kind = InputEvent::KeyDown, .key = "shift"});
    click("right", {30, 0, 60});
    click("right", {70, 0, 60});

    auto cursors = [&] {
        return game.scene().find("BattleUI/gameplay/controls/movement/waypoint_line")->children().size();
    };
    EXPECT_EQ(cursors(), 3);
    EXPECT_TRUE(game.runUntil([&] { return cursors() == 2; }, 30));
    EXPECT_TRUE(game.runUntil([&] { return cursors() == 0; }, 60));
    EXPECT_LT(distance(flagship->transform().position(), {70, 5, 60}), 12);
}

TEST_F(ControlsTest, AWayHasTwentyPointsAtMostAndEachANewHeight) {
    for (int i = 0; i < 19; ++i) movement->setWaypoint({50, 0, i * 10}, false);
    const float before = wayOf(*flagship)[0].y;
    movement->setWaypoint({50, 0, 300}, false);
    movement->setWaypoint({50, 0, 310}, false);
    ASSERT_EQ(wayOf(*flagship).size(), 20);
    EXPECT_EQ(wayOf(*flagship).back().z, 300);
    EXPECT_NE(wayOf(*flagship)[0].y, before);
    for (Vector3 point : wayOf(*flagship)) EXPECT_TRUE(point.y >= 0 && point.y <= 10);

    ShipController& other = escort({-50, 0, 0});
    movement->addMultiWaypoint({-50, 0, 80}, PlayerShipUnit::of(other));
    EXPECT_TRUE(goesTo(other, {-50, 0, 80}));
}

TEST_F(ControlsTest, OrdersAreRefusedUntilTheLastWhoForbidsThemLetsGo) {
    enterMoveMode();
    movement->setWaypoint({0, 0, -80}, true);
    {
        Hold mission(movement->ordersOff);
        {
            Hold storm(flagship->steeringOff);
            Hold hidden(movement->screen.hidden);
        }
        movement->onOffscreenIndicatorPressed({200, 0, 0});
        game.runFrames(60);
        EXPECT_TRUE(wayOf(*flagship).empty());
        EXPECT_NEAR(middle().x, 200, 1);
    }
    {
        Hold storm(flagship->steeringOff);
        movement->setWaypoint({0, 0, 80}, true);
        EXPECT_TRUE(wayOf(*flagship).empty());
    }
    movement->setWaypoint({0, 0, 80}, true);
    EXPECT_TRUE(goesTo(*flagship, {0, 0, 80}));
}

TEST_F(ControlsTest, AnOrderBeyondTheFieldEndsAtItsEdgeWhichShowsForAWhile) {
    RingRenderer& ring = *movement->maxRadiusRing;
    EXPECT_FALSE(ring.enabled());
    movement->setWaypoint({0, 0, 900}, true);
    EXPECT_TRUE(goesTo(*flagship, {0, 0, 450}));
    for (auto [frames, opacity] : {std::pair{110, 1.f}, {40, 0.5f}, {40, 0.f}}) {
        game.runFrames(frames);
        EXPECT_NEAR(ring.colour.w, opacity, 0.05f);
    }
}

TEST_F(ControlsTest, TheModeKeyIsDeadWhileItsButtonCannotBePressedOrTheCameraGlides) {
    auto toggles = [&] {
        const bool before = movement->isInMovementMode();
        press("space");
        return movement->isInMovementMode() != before;
    };
    EXPECT_TRUE(toggles());
    EXPECT_TRUE(toggles()) << "at once";
    for (Holds* holds : {&movement->screen.hidden, &movement->screen.inert, &game.input.keyboardOff}) {
        Hold hold(*holds);
        EXPECT_FALSE(toggles());
    }
    press("r");
    EXPECT_FALSE(toggles());
    game.runFrames(60);
    press("escape", 60);
    camera->switchToCutsceneVCam();
    game.runFrames(1);
    EXPECT_FALSE(toggles());
}

TEST_F(ControlsTest, TheChartGoesWithTheScreenAndForGoodWhenTheFlagshipEscapes) {
    enterMoveMode();
    movement->setWaypoint({0, 0, 80}, true);
    {
        Hold cutScene(movement->screen.hidden);
        game.runFrames(30);
        EXPECT_FALSE(movement->moveModeOverlay->enabled());
    }
    game.runFrames(30);
    EXPECT_TRUE(movement->moveModeOverlay->enabled());

    performPlayerEscape(*flagship);
    game.runFrames(60);
    EXPECT_FALSE(movement->moveModeOverlay->enabled());
    EXPECT_TRUE(wayOf(*flagship).empty());
    EXPECT_EQ(game.cameras.live(), camera->cutsceneVCam.get());
}

TEST_F(ControlsTest, ThePauseKeyClosesThePickerFirstAndAlwaysWorks) {
    press("r", 30);
    ASSERT_TRUE(screens->weaponSelectUIController->isOverlayVisible());
    press("escape", 30);
    EXPECT_FALSE(screens->weaponSelectUIController->isOverlayVisible());
    EXPECT_FALSE(screens->pauseUIController->isGamePaused());

    Hold tutorial(game.input.keyboardOff);
    press("escape", 30);
    EXPECT_TRUE(screens->pauseUIController->isGamePaused());
    click("right", {-100, 0, 40});
    EXPECT_TRUE(wayOf(*flagship).empty());
    press("escape", 30);
    EXPECT_FALSE(screens->pauseUIController->isGamePaused());
}

TEST_F(ControlsTest, TheKeysOfTheDisplaysGoWithTheKeyboardButNotTheirButtons) {
    const WeaponSelectUIController& picker = *screens->weaponSelectUIController;
    Hold tutorial(game.input.keyboardOff);
    press("r");
    EXPECT_FALSE(picker.isOverlayVisible());
    EXPECT_TRUE(game.interface->tap("pickWeapon"));
    EXPECT_TRUE(picker.isOverlayVisible());
}

TEST_F(ControlsTest, KeysAndTheMiddleButtonChooseTargetsOutsideOfMoveMode) {
    auto &first = raider({60, 0, 0}), &second = raider({-60, 0, 30});
    game.runFrames(3 * 60);
    for (ShipController* meant : {&second, &first}) {
        click("middle", meant->transform().position() + Vector3(5, 0, 0));
        EXPECT_EQ(PlayerTarget::unit(), meant);
    }
    press("e");
    EXPECT_EQ(PlayerTarget::unit(), &second);
    enterMoveMode();
    press("q");
    click("middle", first.transform().position());
    EXPECT_EQ(PlayerTarget::unit(), &second);
}

TEST_F(ControlsTest, EdgesArrowsAndTheMiddleButtonPanInMoveMode) {
    enterMoveMode();
    EXPECT_LT(length(middle()), 15) << "a pointer that has never moved is at no edge";
    auto wayAfter = [&](const std::function<void()>& hands) {
        const Vector3 before = middle();
        hands();
        pointAt({640, 360}, 30);
        const Vector3 way =
            inverse(fromAngles({0, toAngles(game.cameras.view().eye.rotation).y, 0})) * (middle() - before);
        return glm::ivec2((way.x > 5) - (way.x < -5), (way.z > 5) - (way.z < -5));
    };
    struct Case {
        Vector2 pixel;
        glm::ivec2 way;
        std::string look;
    };
    for (auto& [pixel, way, look] : {Case{{5, 5}, {-1, 1}, "edge_top_left"},
                                     {{1250, 360}, {1, 0}, "edge_right"},
                                     {{640, 705}, {0, -1}, "edge_bottom"},
                                     {{1245, 360}, {0, 0}, "normal"}}) {
        auto hands = [&] {
            pointAt(pixel, 10);
            pointAt({640, 360}, 6);
            EXPECT_EQ(game.input.cursor.picture, "Images/Cursors/pointer_" + look + ".svg");
        };
        EXPECT_EQ(wayAfter(hands), way) << look;
        EXPECT_TRUE(game.input.cursor.picture.ends_with("normal.svg"));
    }
    EXPECT_EQ(wayAfter([&] { press("up", 10); }), glm::ivec2(0, 1));
    auto pull = [&] {
        send({.kind = InputEvent::KeyDown, .key = "middle button"});
        pointAt({740, 360});
        send({.kind = InputEvent::KeyUp, .key = "middle button"});
    };
    EXPECT_EQ(wayAfter(pull), glm::ivec2(-1, 0));
}

TEST_F(ControlsTest, TheWheelZoomsUnlessThePickerIsOpen) {
    pointAt({640, 300});
    send({.kind = InputEvent::Wheel, .way = {0, 2}});
    EXPECT_EQ(camera->playerVCamZoomValue(), 72.5f);
    press("r", 30);
    send({.kind = InputEvent::Wheel, .way = {0, 2}});
    EXPECT_EQ(camera->playerVCamZoomValue(), 72.5f);
}

TEST_F(ControlsTest, ALongListOfMissilesOpensAtTheCurrentOneAndFollowsTheWheelFromAnywhere) {
    auto& weapons = *PlayerWeaponController::instance();
    weapons.magazines.resize(12, weapons.magazines[0]);
    for (size_t i = 1; i < weapons.magazines.size(); ++i)
        weapons.magazines[i].projectile.prefabName = "kind " + std::to_string(i);
    auto chosenAt = [&](float partOfList, float notches) {
        pointAt({640, 300});
        press("r", 30);
        send({.kind = InputEvent::Wheel, .way = {0, notches}}, 3 * 60);
        const ui::Box list = game.interface->find("WeaponList")->box;
        pointAt(list.min + list.size() * Vector2(0.5f, partOfList));
        press("left button");
        game.runFrames(30);
        return weapons.currentWeaponIndex();
    };
    EXPECT_EQ(chosenAt(0.95f, 0), 0);
    EXPECT_EQ(chosenAt(0.05f, 10), 11);
    EXPECT_EQ(chosenAt(0.95f, -10), 0);
    EXPECT_EQ(chosenAt(0.05f, 10), 11);
    weapons.setCurrentWeaponIndex(0);
    EXPECT_EQ(chosenAt(0.95f, 0), 0);
}

TEST_F(ControlsTest, OnlyTheNewestFlagshipIsSelected) {
    ShipController& next = player(*Ship::named("player_orca"), {80, 0, 0});
    game.runFrames(1);
    EXPECT_TRUE(next.isSelected());
    EXPECT_FALSE(flagship->isSelected());
}

TEST_F(ControlsTest, TheListFollowsWhoLivesAndASecondPressCentresTheCamera) {
    auto &first = escort({150, 0, 0}), &second = escort({-150, 0, 0});
    PlayerCommand::current().addUnit(PlayerShipUnit::of(first));
    enterMoveMode();
    press("3", 70);
    press("3", 30);
    EXPECT_NEAR(middle().x, 0, 15) << "too slow";
    press("3", 60);
    EXPECT_NEAR(middle().x, -150, 1);

    first.setHitPoints(0);
    game.runFrames(1);
    ASSERT_EQ(list->model.units.size(), 2);
    EXPECT_TRUE(list->model.units[1].isSelected);
    EXPECT_EQ(&PlayerCommand::current().selectedUnit()->object(), &flagship->object());
    second.setHitPoints(0);
    game.runFrames(1);
    EXPECT_TRUE(list->model.units[0].isSelected);
}

TEST_F(ControlsTest, EachHintStaysUntilThePlayerHasDoneIt) {
    PlayerCommand::current().setTarget(&raider({0, 0, 90}).object());
    const auto& hints = game.scene().first<ControlHintsUIController>()->model;
    game.runFrames(1);
    EXPECT_TRUE(hints.steerAt && hints.fireAt);
    click("right", {-60, 0, 20});
    EXPECT_TRUE(!hints.steerAt && hints.fireAt);
    click("left", {-60, 0, 20});
    EXPECT_FALSE(hints.fireAt);
}

struct TouchTest : ControlsTest {
    TouchTest() : ControlsTest(true) {}
    void down(Vector2 pixel, int frames = 1, int finger = 0) {
        send({InputEvent::FingerDown, "", finger, pixel}, frames);
    }
    void slide(Vector2 pixel, int frames = 1, int finger = 0) {
        send({InputEvent::FingerMove, "", finger, pixel}, frames);
    }
    void up(Vector2 pixel, int finger = 0) { send({InputEvent::FingerUp, "", finger, pixel}); }

    const Vector3 there{70, 0, 30};
};

TEST_F(TouchTest, OnlyAShortStillTouchIsATap) {
    struct Case {
        int frames;
        float slips;
        size_t shots;
    };
    for (auto [frames, slips, fired] : {Case{5, 0, 1}, {5, 3, 1}, {20, 0, 0}, {5, 30, 0}}) {
        const size_t before = shots();
        down(pixelOf(there), frames);
        up(pixelOf(there) + Vector2(slips, 0));
        game.runFrames(60);
        EXPECT_EQ(shots() - before, fired) << frames << " " << slips;
    }
    EXPECT_TRUE(wayOf(*flagship).empty());

    enterMoveMode();
    down(pixelOf(there));
    up(pixelOf(there));
    EXPECT_EQ(shots(), 2);
    EXPECT_TRUE(goesTo(*flagship, there));
}

TEST_F(TouchTest, ATouchBesideTheShipSteersItUnlessAnEnemyIsThere) {
    raider({22, 0, 0});
    game.runFrames(3 * 60);
    for (int frames : {1, 70}) {  // a shot, a lock
        down(pixelOf({22, 0, 0}), frames);
        up(pixelOf({22, 0, 0}));
        EXPECT_EQ(shots(), 1);
        EXPECT_TRUE(wayOf(*flagship).empty()) << frames;
    }
    down(pixelOf({-22, 0, 0}));
    up(pixelOf({-22, 0, 0}));
    EXPECT_TRUE(goesTo(*flagship, {-22, 0, 0}));
}

TEST_F(TouchTest, ADragFromAShipSteersItAndAnyOtherPans) {
    enterMoveMode();
    const Vector2 start = pixelOf(there);
    down(start);
    slide(start - Vector2(100, 0), 30);
    up(start - Vector2(100, 0));
    EXPECT_NEAR(pixelOf(there).x, start.x - 100, 5);
    EXPECT_TRUE(wayOf(*flagship).empty());

    const Vector3 before = middle();
    down(pixelOf({15, 0, 0}));
    slide(pixelOf({0, 0, 60}));
    EXPECT_LT(distance(movement->dragLine->require<LineRenderer>().positions.back(), {0, 0, 60}), 1);
    up(pixelOf(there));
    EXPECT_TRUE(goesTo(*flagship, there));
    EXPECT_LT(distance(middle(), before), 0.1f);
}

TEST_F(TouchTest, ADragThatIsInterruptedGivesNoOrder) {
    const Vector2 ship = pixelOf({}), end = pixelOf(there), aside{400, 300};
    down(ship);
    slide(end);
    down(aside, 1, 1);
    up(aside, 1);
    up(end);
    EXPECT_TRUE(wayOf(*flagship).empty());

    Scope cutScene;
    down(ship);
    slide(end);
    togglePlayerInput(cutScene, false);
    game.runFrames(1);
    togglePlayerInput(cutScene, true);
    up(end);
    EXPECT_TRUE(wayOf(*flagship).empty());
    EXPECT_FALSE(movement->draggedUnit());

    down(ship);
    slide(end);
    down(aside, 1, 1);
    up(end);
    EXPECT_TRUE(goesTo(*flagship, there)) << "the first finger ends it as usual";
}

TEST_F(TouchTest, SpreadingTwoFingersComesNearer) {
    down({600, 300});
    down({680, 300}, 1, 1);
    slide({720, 300}, 1, 1);
    EXPECT_LT(camera->playerVCamZoomValue(), 70);
    up({720, 300}, 1);
    up({600, 300});
    EXPECT_TRUE(wayOf(*flagship).empty());
    EXPECT_EQ(shots(), 0);
}

TEST_F(TouchTest, AFingerThatRestsOnAnEnemyLocksItOnce) {
    auto &near = raider({-50, 0, 0}), &meant = raider(there);
    TargetUIController& targets = *screens->targetUIController;
    PlayerCommand::current().setTarget(&near.object());
    game.runFrames(3 * 60);
    const Vector2 place = pixelOf(there);
    down(place, 30);
    EXPECT_TRUE(targets.preLockPos());
    slide(place + Vector2(60, 0));
    slide(place, 60);
    up(place);
    EXPECT_FALSE(targets.preLockPos());
    EXPECT_EQ(PlayerTarget::unit(), &near);

    down(place, 65);
    EXPECT_EQ(PlayerTarget::unit(), &meant);
    PlayerCommand::current().setTarget(&near.object());
    game.runFrames(90);
    EXPECT_EQ(PlayerTarget::unit(), &near);
}

TEST_F(TouchTest, ARowDroppedOnTheIceSendsItsUnitThere) {
    ShipController& other = escort({-50, 0, 0});
    const Vector2 row =
        game.interface->find("UnitRow")->parent->children[1]->box.centre() * game.interface->pixelsPerUnit();
    down(row);
    slide(pixelOf(there), 2);
    EXPECT_TRUE(list->model.units[1].isDragged);
    up(row);
    EXPECT_TRUE(wayOf(other).empty());

    down(row);
    slide(pixelOf(there));
    up(pixelOf(there));
    EXPECT_TRUE(goesTo(other, there));
    EXPECT_TRUE(wayOf(*flagship).empty());
}
