/*
 * Plays a battle by mouse, keyboard and fingers and checks what comes of it: missiles fired, ways
 * and targets given, units selected, the camera moved. A gesture is sent as input at the pixel of
 * a place on the ice, frames run, and the result is read from the player's command, the session or
 * the models of the displays. ControlsTest covers mouse and keys, TouchTest the same battle with
 * fingers. Waits between the steps matter, for they let the next missile get ready, the camera
 * come to rest or a double press run out.
 */
#include "abilities/effects/emp_pulse.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/player_escape.h"
#include "battle_ui/controls/ice_grid.h"
#include "battle_ui/controls/kbm_input_controller.h"
#include "battle_ui/controls/touch_input_controller.h"
#include "battle_ui/controls/waypoint_cursor_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/displays/zone_capture_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/drawing/line_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/interface/widgets/widget.h"
#include "engine/physics/collider.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/player_target.h"
#include "tests/battle_ui/controls_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"

TEST_F(ControlsTest, TheLeftButtonFiresUnlessSomethingElseIsMeant) {
    click("left", {60, 0, 20});
    EXPECT_EQ(shots(), 1);
    game.runFrames(60);

    SceneObject& button = game.scene().create("button", {.position = {-60, 0, 20}});
    button.add<SphereCollider>().radius = 5;
    int presses = 0;
    button.add<OnTapOrLMBListener>().onTapOrLMB.subscribe(button, [&] { ++presses; });
    // A second has passed since the first missile, so another could leave. The count of 1 at the
    // end tells that neither the button on the ice nor the row of the interface let a click
    // through.
    click("left", {-60, 0, 20});
    EXPECT_EQ(presses, 1);
    pointAt(game.interface->find("UnitRow")->box.centre());
    press("left button");
    EXPECT_EQ(shots(), 1);
}

TEST_F(ControlsTest, AClickOnAFriendTurnsToHimUnlessItMayBeMeantForAnEnemy) {
    auto& gunships = FighterGroupController::spawnStandalonePlayerFighterGroup("gunship", {-60, 0, 20});
    gunships.behaviorsOff.hold(game.scene());
    ShipController& ally =
        ShipSpawnService::spawnUnit(Faction::Friendly, record("friendly_corvette"), {.position = {0, 0, 60}}, {});
    ShipController &own = escort({60, 0, 20}), &foe = raider({0, 0, 400});
    struct {
        const SceneObject& whom;
        float near, far;
        bool isCommanded;
    } cases[]{{own.object(), 15, 30, true}, {gunships.object(), 40, 70, true}, {ally.object(), 15, 30, false}};
    // An enemy is put near and then far from each friend. At 15 from the own escort the click is a
    // shot, at 30 it selects her; for the gunships the two distances are 40 and 70. The ally takes
    // no commands, so a click on her with the enemy far off neither fires nor selects.
    for (auto& [whom, near, far, isCommanded] : cases)
        for (float away : {near, far}) {
            click("left", flagship->transform().position());  // so the player turns back to her
            foe.transform().jumpTo(whom.transform.position() + Vector3(0, 0, away), {});
            game.runFrames(60);
            const size_t before = shots();
            click("left", whom.transform.position());
            EXPECT_EQ(shots() - before, away == near) << whom.name;
            EXPECT_EQ(&command.markedUnit()->object(), away == far && isCommanded ? &whom : &flagship->object())
                << whom.name << " " << away;
        }
}

TEST_F(ControlsTest, AClickOnTheFlagshipIsForHerAlsoBelowTheCraftThatGuardHer) {
    auto& craft = FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {20, 0, 20});
    craft.guard(flagship->object());
    game.runFrames(5 * 60);
    for (PlayerUnit* before : {&craft.require<PlayerUnit>(), command.flagship()}) {
        command.selectUnit(*before);
        game.runFrames(1);
        click("left", flagship->transform().position());
        EXPECT_EQ(command.markedUnit(), command.flagship());
    }
}

TEST_F(ControlsTest, RapidFireAtCraftThatHaveJustGoneUpSelectsNoneOfTheOwn) {
    auto& own = FighterGroupController::spawnStandalonePlayerFighterGroup("gunship", {-60, 0, 20});
    auto& foes = FighterGroupController::create(
        {.kind = "interceptor", .faction = Faction::Enemy, .place = {-60, 0, 40}, .count = 1});
    for (auto* group : {&own, &foes}) group->behaviorsOff.hold(game.scene());
    game.runFrames(60);
    foes.leaderFighter()->unit().setHitPoints(0);
    // In the first round the foe has only just blown up, 20 from the own gunship, and the click
    // still counts as a shot. A second later the same click selects the gunship, and the number of
    // shots stays at 1.
    for (bool isBlastSeen : {true, false}) {
        click("left", own.transform().position());
        EXPECT_EQ(shots(), 1);
        EXPECT_EQ(command.markedUnit() == command.flagship(), isBlastSeen);
        game.runFrames(60);
    }
}

TEST_F(ControlsTest, NobodyFiresAtABoatThatCanBeFetched) {
    auto& own = FighterGroupController::spawnStandalonePlayerFighterGroup("gunship", {-60, 0, 20});
    own.behaviorsOff.hold(game.scene());
    auto& boat = enemy(record("enemy_escape_pod"), {-60, 0, 22}).require<EscapePodController>();
    // The same click beside the boat fires while she is an enemy and selects the gunship once she
    // can be picked up. The last click, on the boat herself with the gunship gone, must not fire
    // either, so 1 stays the count to the end.
    for (bool canBeFetched : {false, true}) {
        if (canBeFetched) boat.convertToPickup();
        click("left", own.transform().position());
        EXPECT_EQ(shots(), 1);
        EXPECT_EQ(command.markedUnit() == command.flagship(), !canBeFetched);
        game.runFrames(60);
    }
    own.object().destroy();
    run(1);
    click("left", boat.transform().position());
    EXPECT_EQ(shots(), 1);
}

TEST_F(ControlsTest, AClickTooManyFiresNothingAfterAFilmButAnyFiresAfterABlackout) {
    {
        const Cutscene film;
        game.runFrames(60);
    }
    // Only one frame lies between the end of the film and the click, which must not fire. After
    // the blackout there is no such pause: a click at the moment the displays return already
    // counts.
    game.runFrames(1);
    click("left", {60, 0, 20});
    EXPECT_EQ(shots(), 0);
    game.runFrames(60);
    EmpPulse{.radius = 20, .disableTime = 1, .blackout = 0.5f}.strike({flagship});
    game.runFrames(1);
    ASSERT_TRUE(game.runUntil([] { return !BattleView::current().displaysOff.held(); }, 1));
    click("left", {60, 0, 20});
    EXPECT_EQ(shots(), 1);
}

/// To choose the flagship turns the picture, before the hand has reached the enemy.
TEST_F(ControlsTest, AHastyMissileAndAHastyLockAreForWhomThePlayerHasSeenThere) {
    FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {-250, 0, 0});
    const ShipController& prey = raider({60, 0, 40});
    game.runFrames(1);
    list->pressRow(1);
    game.runFrames(4 * 60);
    // The pixel of the enemy is kept from before the camera turns back. Fifteen frames into the
    // turn that same pixel shows ice without an enemy, as the assertion makes sure, yet the lock
    // and the missile must still go to the one seen there.
    const Vector2 seen = pixelOf(prey.transform().position());
    list->pressRow(0);
    game.runFrames(15);
    const Vector3 now = *BattlePointer::project(game, seen);
    ASSERT_FALSE(UnitLooks::enemyAt(now));
    command.setTarget(nullptr);
    click("middle", now);
    EXPECT_TRUE(PlayerTarget::is(prey));
    click("left", now);
    const auto missiles = game.scene().all<ProjectileController>();
    ASSERT_EQ(std::ranges::distance(missiles), 1);
    EXPECT_EQ(UnitLooks::enemyAt((*missiles.begin())->targetPoint()), &prey);
}

TEST_F(ControlsTest, AHastyClickOnAFriendAndAHastyOrderHomeAreForWhomThePlayerHasSeenThere) {
    auto& swifts = FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", {-250, 0, 0});
    auto& herons = FighterGroupController::spawnStandalonePlayerFighterGroup("gunship", {60, 0, 40});
    for (auto* group : {&swifts, &herons}) group->behaviorsOff.hold(game.scene());
    auto turnTo = [&](int row, int frames) {
        list->pressRow(row);
        game.runFrames(frames);
    };
    game.runFrames(1);
    turnTo(1, 4 * 60);
    // The gunships are held still, so the remembered pixel was theirs although the picture has
    // begun to turn. The click selects them and fires nothing.
    Vector2 seen = pixelOf(herons.transform().position());
    turnTo(0, 15);
    click("left", *BattlePointer::project(game, seen));
    EXPECT_EQ(shots(), 0);
    EXPECT_EQ(&command.markedUnit()->object(), &herons.object());

    swifts.behaviorsOff.clear();
    turnTo(0, 4 * 60);
    seen = pixelOf(flagship->transform().position());
    turnTo(1, 15);
    const Vector3 now = *BattlePointer::project(game, seen);
    // The interceptors may end up within 4 of her hull. Without a good distance between her and
    // the point now under the pixel, an order taken literally could pass as well.
    ASSERT_GT(distance(now, flagship->transform().position()), 20);
    click("right", now);
    game.runFrames(3);
    ASSERT_TRUE(swifts.moveDestinationPos());
    EXPECT_FALSE(flagship->isPointOutsideShip(*swifts.moveDestinationPos(), 4));
}

TEST_F(ControlsTest, AMissileLeavesForAPointCloseAheadOfASailingFlagship) {
    click("right", {0, 0, 100});
    run(4);
    const Transform& ship = flagship->transform();
    // Her extent reaches from the middle to the bow, so the point is 7 ahead of it, and she is
    // under way when the missile leaves.
    click("left", ship.position() + ship.forward() * (flagship->extent().z + 7));
    EXPECT_EQ(shots(), 1);
}

TEST_F(ControlsTest, TheRightButtonSteersAndShiftAddsToTheWay) {
    click("right", {-60, 0, 20});
    click("right", {0, 0, 40});
    // The second click without shift has replaced the first way, so one point is left; the two
    // clicks with shift make it three. The hold on the keyboard does not take shift away from the
    // mouse.
    EXPECT_TRUE(goesTo(*flagship, {0, 0, 40}));
    Hold lesson(game.input.keyboardOff);
    send({.kind = InputEvent::KeyDown, .key = "shift"});
    click("right", {30, 0, 60});
    click("right", {70, 0, 60});

    EXPECT_EQ(cursors(), 3);
    EXPECT_TRUE(game.runUntil([&] { return cursors() == 2; }, 30));
    EXPECT_TRUE(game.runUntil([&] { return cursors() == 0; }, 60));
    EXPECT_LT(distance(flagship->transform().position(), {70, 5, 60}), 12);
}

TEST_F(ControlsTest, AWayHasTwentyPointsAtMostAndEachANewHeight) {
    // Nineteen points and the one at 300 make twenty; the one at 310 is refused and pushes out
    // nobody. Adding points also gives the first one a new height, which the comparison with
    // before shows.
    for (int i = 0; i < 19; ++i) movement->setWaypoint({50, 0, i * 10}, false);
    const float before = wayOf(*flagship)[0].y;
    movement->setWaypoint({50, 0, 300}, false);
    movement->setWaypoint({50, 0, 310}, false);
    ASSERT_EQ(wayOf(*flagship).size(), 20);
    EXPECT_EQ(wayOf(*flagship).back().z, 300);
    EXPECT_NE(wayOf(*flagship)[0].y, before);
    for (Vector3 point : wayOf(*flagship)) EXPECT_TRUE(point.y >= 0 && point.y <= 10);

    ShipController& other = escort({-50, 0, 0});
    movement->setWaypoint(PlayerShipUnit::of(other), {-50, 0, 80}, false);
    EXPECT_TRUE(goesTo(other, {-50, 0, 80}));
}

TEST_F(ControlsTest, WithTheFlagshipGoTheWaysOfAll) {
    ShipController& other = escort({-50, 0, 0});
    movement->setWaypoint(PlayerShipUnit::of(other), {-50, 0, 300}, false);
    game.runFrames(1);
    auto ways = [&] { return game.scene().all<WaypointCursorController>().size(); };
    EXPECT_EQ(ways(), 3) << "of two ships, and of a finger";
    // With her the cursors of both ships go, and the one for the finger stays. The escort's
    // waypoints are kept by the ship itself, so only the drawing is lost.
    flagship->setHitPoints(0);
    game.runFrames(2);
    EXPECT_EQ(ways(), 1);
    EXPECT_FALSE(wayOf(other).empty()) << "she sails on";
}

TEST_F(ControlsTest, ARightClickOnAnArrowLeadsToThePlaceAndNotToTheArrow) {
    battleUI<ObjectiveUIController>().setData({{.text = "far", .places = {{300, 0, 0}}}});
    game.runFrames(60);
    game.interface->paint();
    const ui::Widget* arrow = game.interface->find("AtEdge");
    ASSERT_TRUE(arrow);
    pointAt(arrow->box.centre());
    press("right button");
    EXPECT_TRUE(goesTo(*flagship, {300, 0, 0}));
}

TEST_F(ControlsTest, OrdersAreRefusedUntilTheLastWhoForbidsThemLetsGo) {
    battleUI<ObjectiveUIController>().setData({{.text = "far", .places = {{300, 0, 0}}}});
    enterMoveMode();
    auto tapArrow = [&] {
        game.interface->paint();
        EXPECT_TRUE(game.interface->tap("pointer") && game.interface->tap("pointer"));
    };
    movement->setWaypoint({0, 0, -80}, true);
    {
        // Three reasons overlap here, and the two inner ones let go first. The outer hold must
        // still refuse the order, while the double tap on the arrow may move the camera to 300.
        // The way set before is gone as well.
        Hold mission(command.ordersOff);
        {
            Hold storm(flagship->steeringOff);
            Hold hidden(movement->screen.hidden);
        }
        tapArrow();
        game.runFrames(60);
        EXPECT_TRUE(wayOf(*flagship).empty());
        EXPECT_NEAR(middle().x, 300, 1);
    }
    {
        Hold storm(flagship->steeringOff);
        movement->setWaypoint({0, 0, 80}, true);
        EXPECT_TRUE(wayOf(*flagship).empty());
    }
    {
        Scope outage;
        flagship->toggleAllShipBehaviors(outage, false);
        movement->setWaypoint({0, 0, 80}, true);
        EXPECT_TRUE(wayOf(*flagship).empty());
        game.runFrames(1);
        EXPECT_FALSE(movement->model.canSteer);
    }
    camera->setCameraDirect({});
    game.runFrames(60);
    tapArrow();
    EXPECT_TRUE(goesTo(*flagship, {300, 0, 0}));
}

TEST_F(ControlsTest, AnOrderBeyondTheFieldEndsAtItsEdgeWhichShowsForAWhile) {
    RingRenderer& ring = *movement->maxRadiusRing;
    EXPECT_FALSE(ring.enabled());
    movement->setWaypoint({0, 0, 900}, true);
    EXPECT_TRUE(goesTo(*flagship, {0, 0, 450}));
    // The frames add up: the ring is full at 110, at half at 150 and gone at 190, so it fades
    // within about a second after nearly two at full strength.
    for (auto [frames, opacity] : {std::pair{110, 1.f}, {40, 0.5f}, {40, 0.f}}) {
        game.runFrames(frames);
        EXPECT_NEAR(ring.colour.w, opacity, 0.05f);
    }
}

TEST_F(ControlsTest, TheChartHasTheReachOfTheFlagshipAndOfAllShipsForWhoeverKnowsIt) {
    auto reach = [](ShipController& unit) { return unit.require<ShipTurretsManager>().ringRadius(); };
    ShipController& other = enemy(*Ship::named("enemy_raider"), {120, 0, 0});
    for (bool isKnown : {false, true}) {
        // The knowledge is held or released in the name of the flagship. Her own ring shows on the
        // chart in either case, the enemy's only with it, and both radii must be 0 again once the
        // mode is left.
        BattleView::current().fullMapInfo.set(*flagship, isKnown);
        enterMoveMode();
        EXPECT_GT(reach(*flagship), 0);
        EXPECT_EQ(reach(other) > 0, isKnown);
        press("space", 60);
        EXPECT_EQ(reach(*flagship) + reach(other), 0);
    }
}

TEST_F(ControlsTest, TheModeKeyIsDeadWhileItsButtonCannotBePressedOrTheCameraGlides) {
    auto toggles = [&] {
        const bool before = command.isInMovementMode();
        press("space");
        return command.isInMovementMode() != before;
    };
    EXPECT_TRUE(toggles());
    EXPECT_TRUE(toggles()) << "at once";
    press("tab");
    EXPECT_TRUE(toggles()) << "no button has taken the key";
    EXPECT_FALSE(battleUI<PauseMenuUIController>().isGamePaused());
    EXPECT_TRUE(toggles());
    // One of these holds at a time is enough to kill the key. After them come the open picker and
    // the cutscene camera; escape and a second of waiting close the picker in between, so the last
    // check meets the camera alone.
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

TEST_F(ControlsTest, TheChartStaysWithoutItsButtonsAndGoesWhenTheFlagshipEscapes) {
    Hold lesson(movement->screen.hidden);
    command.setMovementMode(true);
    command.setWaypoint(*command.flagship(), {0, 0, 80});
    game.runFrames(60);
    EXPECT_FALSE(game.interface->tap("shootMode"));
    EXPECT_TRUE(movement->moveModeOverlay->enabled() && movement->maxRadiusRing->enabled());
    EXPECT_EQ(cursors(), 1);

    performPlayerEscape(*flagship);
    game.runFrames(60);
    EXPECT_FALSE(movement->moveModeOverlay->enabled() || movement->maxRadiusRing->enabled());
    EXPECT_TRUE(wayOf(*flagship).empty());
    EXPECT_EQ(game.cameras.live(), camera->cutsceneVCam.get());
}

TEST_F(ControlsTest, ADoubleClickOnAMissileFiresNone) {
    // The second click may come when the picker is already closing, and must not go through to the
    // ice as a shot. The gaps tried reach from none to 15 frames, a quarter of a second.
    for (int framesBetween : {0, 1, 9, 15}) {
        press("missile", 40);
        doubleClick(*game.interface->find("WeaponList")->children[0], framesBetween);
        game.runFrames(60);
        EXPECT_FALSE(battleUI<WeaponSelectUIController>().isOverlayVisible());
        EXPECT_EQ(shots(), 0) << framesBetween;
    }
}

TEST_F(ControlsTest, ThePauseKeyClosesThePickerFirstAndAlwaysWorks) {
    press("r", 30);
    ASSERT_TRUE(battleUI<WeaponSelectUIController>().isOverlayVisible());
    press("escape", 30);
    EXPECT_FALSE(battleUI<WeaponSelectUIController>().isOverlayVisible());
    EXPECT_FALSE(battleUI<PauseMenuUIController>().isGamePaused());

    // The keyboard is off from here on, and escape still opens and closes the menu. The right
    // click during the pause leaves no way.
    Hold tutorial(game.input.keyboardOff);
    EXPECT_TRUE(game.display.awake.held());
    press("escape", 30);
    EXPECT_TRUE(battleUI<PauseMenuUIController>().isGamePaused());
    EXPECT_FALSE(game.display.awake.held()) << "nobody needs to watch";
    click("right", {-100, 0, 40});
    EXPECT_TRUE(wayOf(*flagship).empty());
    press("escape", 30);
    EXPECT_FALSE(battleUI<PauseMenuUIController>().isGamePaused());
    EXPECT_TRUE(game.display.awake.held());
}

TEST_F(ControlsTest, ABattleWaitsForAPlayerWhoTurnsToAnotherWindow) {
    PauseMenuUIController& menu = battleUI<PauseMenuUIController>();
    // Leaving raises an event and sets a flag that stays; coming back only clears the flag. The
    // later parts of the test count on this, as the player remains away while the battle starts or
    // is loaded.
    auto lookAway = [&](bool isAway) {
        game.isUnattended = isAway;
        if (isAway) game.leftUnattended.raise();
        game.runFrames(30);
    };
    {
        // Time that is already frozen needs no pause menu. The player returns before the scope
        // lets time go on, so there is no reason for a menu afterwards either.
        Scope lesson;
        TimeScaleService::freezeTime(lesson);
        lookAway(true);
        EXPECT_FALSE(menu.isGamePaused()) << "nothing happens to him";
        lookAway(false);
    }
    game.runFrames(1);
    EXPECT_FALSE(menu.isGamePaused()) << "he is back";
    for (bool isPhoto : {false, true}) {
        SCOPED_TRACE(isPhoto);
        if (isPhoto) {
            press("photoMode", 30);
            EXPECT_TRUE(game.interface->tap("time"));
        }
        lookAway(true);
        EXPECT_EQ(TimeScaleService::timeScale(), 0);
        // In photo mode time stops as well, but without the menu. The tap that follows brings the
        // time scale back to 1 although the flag still says that he is away.
        EXPECT_EQ(menu.isGamePaused(), !isPhoto);
        EXPECT_TRUE(game.interface->tap(isPhoto ? "photoMode" : "resume"));
        game.runFrames(30);
        EXPECT_EQ(TimeScaleService::timeScale(), 1) << "also where no system tells that he is back";
        lookAway(false);
    }
    BattleStateService::instance()->setBattleState(BattleState::WillStart);
    lookAway(true);
    EXPECT_FALSE(menu.isGamePaused());
    BattleStateService::instance()->setBattleState(BattleState::DidStart);
    game.runFrames(2);
    EXPECT_TRUE(menu.isGamePaused()) << "the battle has begun without him";
    // The scene is entered anew while the flag is still set, hence the fresh look-up of the menu
    // instead of the reference from before.
    enter(MissionConfigService::instance()->missionConfig, "BattleScene", 1);
    EXPECT_TRUE(game.runUntil([&] { return battleUI<PauseMenuUIController>().isGamePaused(); }, 30))
        << "he has turned away while it was loaded";
}

TEST_F(ControlsTest, ThePauseMenuLiesOverALessonThatComesBackAfterwards) {
    Scope lesson;
    game.interface->ask(lesson, {.answers = {"btn_close"}, .pages = {{.text = "msg_1"}, {.text = "msg_2"}}});
    game.runFrames(30);
    press("escape", 30);
    EXPECT_TRUE(battleUI<PauseMenuUIController>().isGamePaused());
    EXPECT_TRUE(game.interface->tap("resume"));
    game.runFrames(30);
    EXPECT_FALSE(battleUI<PauseMenuUIController>().isGamePaused());
    EXPECT_TRUE(game.interface->tap("nextPage"));
}

TEST_F(ControlsTest, TheKeysOfTheDisplaysGoWithTheKeyboardButNotTheirButtons) {
    const WeaponSelectUIController& picker = battleUI<WeaponSelectUIController>();
    Hold tutorial(game.input.keyboardOff);
    press("r");
    EXPECT_FALSE(picker.isOverlayVisible());
    EXPECT_TRUE(game.interface->tap("pickWeapon"));
    EXPECT_TRUE(picker.isOverlayVisible());
}

static int keyHints(const ui::Widget& widget) {
    // A hint counts only if its widget is shown; the children are searched in either case and
    // judged for themselves.
    int count = widget.keyHint && widget.isShown();
    for (auto& child : widget.children) count += keyHints(*child);
    return count;
}

TEST_F(ControlsTest, DeadKeysHaveNoHints) {
    const ui::Widget &weapons = *battleUI<WeaponSelectUIController>().screen.root, &modes = *movement->screen.root;
    auto areTold = [&] {
        game.runFrames(1);
        return keyHints(weapons) > 0 && keyHints(modes) > 0;
    };
    EXPECT_TRUE(areTold());
    // Each of the three holds alone takes away the hints of both screens, and the last line finds
    // them back once the hold has gone.
    for (Holds* holds : {&game.input.keyboardOff, &game.interface->keyHintsOff, &BattleView::current().displaysInert}) {
        Hold hold(*holds);
        game.runFrames(1);
        EXPECT_EQ(keyHints(weapons) + keyHints(modes), 0);
    }
    EXPECT_TRUE(areTold());
}

TEST_F(ControlsTest, KeysAndTheMiddleButtonChooseTargetsOutsideOfMoveMode) {
    auto &first = raider({60, 0, 0}), &second = raider({-60, 0, 30});
    game.runFrames(3 * 60);
    for (ShipController* meant : {&second, &first}) {
        // The clicks go 5 beside the middle of the ship, and each has to change the target. In
        // move mode neither q nor the middle button may do so, which is why the second ship,
        // chosen by e, is still the target at the end.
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

TEST_F(ControlsTest, AClickOnAnyPartOfAnEnemysHullIsForHer) {
    auto& gunships = FighterGroupController::spawnStandalonePlayerFighterGroup("gunship", {-60, 0, 20});
    ShipController &freighter = enemy(*Ship::named("enemy_freighter"), {20, 0, 60}), &beside = raider({0, 0, 60});
    for (ShipController* unit : {&freighter, &beside}) unit->toggleAllShipBehaviors(game.scene(), false);
    for (float height : {-5, 5})
        for (float end : {-0.9f, 0.9f}) {
            freighter.transform().jumpTo({20, height, 60}, fromAngles({0, 90, 0}));
            // Turned by 90 degrees the freighter lies along x, and 0.9 of her extent is a point
            // close to her bow or stern. The raider waits 14 beside that point and is the target
            // beforehand, so the click has to take it from her.
            const Vector3 place = freighter.transform().position() + Vector3(end * freighter.extent().z, 0, 0);
            beside.transform().jumpTo(place + Vector3(0, 0, 14), {});
            command.selectUnit(*command.flagship());
            command.setTarget(&beside.object());
            game.runFrames(3 * 60);
            click("middle", place);
            EXPECT_EQ(PlayerTarget::unit(), &freighter) << height << " " << end;
            EXPECT_NE(game.input.cursor.newest({}).picture.find("attack"), std::string::npos);
            command.selectUnit(gunships.require<PlayerUnit>());
            // An attack ordered in the round before is called off, or the check would pass without
            // a new order.
            gunships.cancelAttack();
            game.runFrames(3 * 60);
            click("right", place);
            EXPECT_EQ(gunships.focusTarget(), &freighter.object()) << height << " " << end;
        }
}

TEST_F(ControlsTest, EdgesArrowsAndADragPanInMoveMode) {
    enterMoveMode();
    EXPECT_LT(length(middle()), 15) << "a pointer that has never moved is at no edge";
    auto wayAfter = [&](const std::function<void()>& hands) {
        const Vector3 before = middle();
        hands();
        // The pointer returns to the middle of the picture, away from the edges, and the 30 frames
        // let the camera come to rest before it is measured.
        pointAt({640, 360}, 30);
        const Vector3 way =
            inverse(fromAngles({0, toAngles(game.cameras.view().eye.rotation).y, 0})) * (middle() - before);
        // The way, turned into the camera's own directions, is reduced to signs: up to 5 counts as
        // 0, more as 1 or -1. A pull from 640 to 740 moves the middle to the left and gives (-1,
        // 0).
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
            // Six frames after the pointer has left the edge its look is still that of the edge;
            // after the 30 of wayAfter it is normal again. The edge begins between 1245, which
            // does not pan, and 1250, which does.
            pointAt({640, 360}, 6);
            EXPECT_EQ(game.input.cursor.newest({}).picture, "Images/Cursors/pointer_" + look + ".svg");
        };
        EXPECT_EQ(wayAfter(hands), way) << look;
        EXPECT_TRUE(game.input.cursor.newest({}).picture.ends_with("normal.svg"));
    }
    {
        Hold lesson(KBMInputController::instance()->edgePanOff);
        EXPECT_EQ(wayAfter([&] { pointAt({5, 5}, 10); }), glm::ivec2(0, 0));
    }
    EXPECT_EQ(wayAfter([&] { press("up", 10); }), glm::ivec2(0, 1));
    for (const char* button : {"middle button", "left button"}) {
        auto pull = [&] {
            send({.kind = InputEvent::KeyDown, .key = button});
            pointAt({740, 360});
            send({.kind = InputEvent::KeyUp, .key = button});
        };
        EXPECT_EQ(wayAfter(pull), glm::ivec2(-1, 0)) << button;
    }
    EXPECT_EQ(shots(), 0);
}

TEST_F(ControlsTest, InMoveModeAClickIsForThePlaceThatWasPressed) {
    enterMoveMode();
    const Vector3 there{60, 0, 20};
    const InputEvent down{.kind = InputEvent::KeyDown, .key = "left button"},
        up{.kind = InputEvent::KeyUp, .key = "left button"};
    for (float slip : {0, 12}) {
        Aim aim(PointerType::Ability);
        pointAt(pixelOf(there));
        send(down);
        // The camera pans while the button is down, so another place lies under the pointer when
        // it is let go. With a slip of 0 or of 12 pixels the aim still gets the place that was
        // pressed.
        press("right", 5);
        pointAt(game.input.pointer() + Vector2(slip, 0));
        send(up);
        EXPECT_LT(distance(aim.point, there), 0.1f) << slip;
        game.runFrames(60);
    }

    PlayerWeaponController::instance()->minFireDelay = 0;
    // A release is queued after the frames have run, so the last frame has to deal with the second
    // release and the whole third click at once. The delay between missiles is set to 0 before,
    // since it would refuse such quick shots.
    for (int frames : {1, 1, 0}) {  // a hasty hand, on a slow machine
        game.input.add(down);
        game.runFrames(frames);
        game.input.add(up);
    }
    game.runFrames(1);
    EXPECT_EQ(shots(), 3);

    pointAt(pixelOf(there));
    send(down);
    {
        Hold cutScene(game.input.mouseOff);
        send(up);
    }
    game.runFrames(1);
    EXPECT_EQ(shots(), 3) << "it was let go in a cut-scene";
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
    // Opens the picker, turns the wheel and clicks at a part of the list's height. Index 0 is at
    // the lower end: 0.95 without scrolling gives 0, and ten notches bring 11 to 0.05. After the
    // weapon is set back to 0 from outside, the list opens there again.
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

TEST_F(ControlsTest, NobodyTakesOrdersBetweenTwoFlagships) {
    PlayerUnit& unit = PlayerShipUnit::of(escort({150, 0, 0}));
    flagship->setHitPoints(0);
    game.runFrames(1);
    EXPECT_FALSE(movement->isUIVisible() || command.takesOrders(unit));
    player(*Ship::named("player_orca"), {0, 0, 200});
    game.runFrames(1);
    EXPECT_TRUE(movement->isUIVisible() && command.takesOrders(unit));
}

TEST_F(ControlsTest, TheListFollowsWhoLivesAndASecondPressCentresTheCamera) {
    auto &first = escort({150, 0, 0}), &second = escort({-150, 0, 0});
    // The escort is in the list already, and adding her again must not make a second row: later,
    // with one of the three units gone, the list has 2.
    PlayerCommand::current().addUnit(PlayerShipUnit::of(first));
    enterMoveMode();
    // Seventy frames are too long for a double press, so the next press starts over. The third
    // follows after 30 and centres the camera on the second escort, at -150.
    press("3", 70);
    press("3", 30);
    EXPECT_NEAR(middle().x, 0, 15) << "too slow";
    press("3", 60);
    EXPECT_NEAR(middle().x, -150, 1);

    const ui::Widget* row = game.interface->find("UnitList#2");
    ASSERT_TRUE(row);
    first.setHitPoints(0);
    game.runFrames(1);
    // The row of a lost unit keeps its number until handLasts has passed, so key 2 does nothing
    // and key 3 still means the second escort. Only then do the rows close up and the numbers
    // change.
    press("2", 10);
    EXPECT_TRUE(list->model.units[2].isSelected) << "who was meant is gone, and his neighbour is not";
    press("1");
    press("3");
    EXPECT_TRUE(list->model.units[2].isSelected) << "he still has his number";
    run(PlayerCommand::handLasts);
    ASSERT_EQ(list->model.units.size(), 2);
    EXPECT_EQ(game.interface->find("UnitList#1"), row) << "or its bars would tell of what the other one has lost";
    EXPECT_TRUE(list->model.units[1].isSelected);
    EXPECT_EQ(&PlayerCommand::current().selectedUnit()->object(), &flagship->object());
    second.setHitPoints(0);
    game.runFrames(1);
    EXPECT_TRUE(list->model.units[0].isSelected);
}

TEST_F(ControlsTest, RowsOfUnitsThatAreLostOneAfterTheOtherCloseUpOneAfterTheOther) {
    auto &first = escort({150, 0, 0}), &second = escort({-150, 0, 0}), &third = escort({0, 0, 150});
    for (ShipController* unit : {&first, &second}) {
        unit->setHitPoints(0);
        // After the second wait 1.2 of handLasts has passed since the first loss but only 0.6
        // since the other. One empty row has closed, the other is left between the flagship and
        // the third escort.
        run(PlayerCommand::handLasts * 0.6f);
    }
    ASSERT_EQ(list->model.units.size(), 3);
    EXPECT_FALSE(list->model.units[1].unit);
    EXPECT_EQ(list->model.units[2].unit.get(), &PlayerShipUnit::of(third));
}

TEST_F(ControlsTest, ALongListGetsSmallerInsteadOfCoveringTheBuoys) {
    game.cameras.size = {1600, 720};  // on a narrower screen there is no room to enlarge anything
    battleUI<ZoneCaptureUIController>().model = {.isShown = true, .zones = {{.label = "A"}}};
    auto spawn = [&](int until) {
        for (float place = 0; std::ssize(command.units()) < until; place += 40)
            command.addUnit(PlayerShipUnit::of(ShipSpawnService::spawnUnit(
                Faction::Friendly, record("friendly_corvette"), {.position = {place, 0, 80}}, {})));
        game.runFrames(3);
    };
    auto row = [&](int number) { return game.interface->find("UnitList#" + std::to_string(number)); };
    // Sizes and scales are run through in the same battle, for spawn only adds what is missing.
    // The top row must stay below the buoys even with 12 units at the larger scale.
    for (int units : {5, 7, 12})
        for (float zoom : {1.25f, 1.f}) {
            game.interface->zoom = zoom;
            spawn(units);
            EXPECT_GT(row(0)->box.min.y, game.interface->find("Buoys")->box.max.y) << units << " at " << zoom;
        }
    EXPECT_TRUE(game.interface->tap("UnitRow", 11));
    game.runFrames(60);
    EXPECT_TRUE(list->model.units[11].isSelected);

    const Vector2 small = row(1)->box.size();
    // Going backwards keeps the remaining indices valid should the list shrink at once. Four units
    // are left, and their rows grow to more than twice the width.
    for (int i = 11; i > 3; --i) command.units()[size_t(i)]->object().destroy();
    run(PlayerCommand::handLasts);
    game.runFrames(3);
    EXPECT_GT(row(1)->box.size().x, small.x * 2);
    EXPECT_FALSE(row(1)->settle()) << "it came in anew";
}

TEST_F(ControlsTest, TheFlagshipIsSeenBesideALongListOfUnits) {
    for (int i = 1; i < 6; ++i) escort({float(i) * 30, 0, 60});
    const Vector3 here = flagship->transform().position();
    command.setTarget(&raider(here + Vector3(140, 0, 0)).object());
    camera->setPlayerVCamZoomValue(25);
    game.runFrames(3);
    game.interface->paint();  // the camera looks where panels are drawn
    game.runFrames(4 * 60);
    const Vector3 flank = here - game.cameras.view().eye.rotation * rightward * flagship->extent().x;
    EXPECT_GT(pixelOf(flank).x, game.interface->find("UnitList")->box.max.x);
}

TEST_F(ControlsTest, APressedArrowLeadsToItsUnitAndTheCameraStaysThere) {
    ShipController& other = escort({250, 0, 0});
    enterMoveMode();
    game.interface->paint();
    // The arrow sits at the edge of the picture, where a pointer would pan the chart. It must not
    // while it rests on the arrow; afterwards, from the camera's new place, the edge at 1275 pans
    // as usual.
    pointAt(game.interface->find("UnitArrows#1")->box.centre() + Vector2(15, 0), 60);
    EXPECT_NEAR(middle().x, 0, 15) << "the ice slides away below the mouse";
    press("left button");
    game.runFrames(1);
    EXPECT_TRUE(list->model.units[0].isSelected) << "once is no order";
    press("left button");
    game.runFrames(90);
    EXPECT_TRUE(list->model.units[1].isSelected);
    EXPECT_NEAR(middle().x, other.transform().position().x, 1);
    pointAt({1275, 360}, 30);
    EXPECT_GT(middle().x, 280);
}

TEST_F(TouchTest, OnlyAShortStillTouchIsATap) {
    struct Case {
        int frames;
        float slips;
        size_t shots;
    };
    // Five frames with a slip of 3 pixels still make a tap, while 20 frames or 30 pixels do not.
    // The second between the cases keeps a missile that is not ready from being mistaken for a
    // refused tap.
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

TEST_F(TouchTest, APhoneShowsShipsAroundTheMiddleOfThePicture) {
    game.cameras.size = {1600, 720};
    command.setTarget(&raider(there).object());
    game.runFrames(60);
    game.interface->paint();
    const ui::Box free = BattleScreen::current().freePart();
    EXPECT_NEAR(free.centre().x, 0.5f, 0.05f);
    EXPECT_GT(free.size().x, 0.4f);
}

TEST_F(TouchTest, WhoFiresBesideTheShipKeepsHerCourse) {
    raider({22, 0, 0});
    game.runFrames(3 * 60);
    down(pixelOf({}));
    slide(pixelOf(there));
    up(pixelOf(there));
    ASSERT_TRUE(goesTo(*flagship, there));
    size_t fired = 0;
    for (Vector3 place : {Vector3(22, 0, 0), Vector3(-22, 0, 0)})  // an enemy alongside, and the ice
        for (int frames : {1, 70}) {                               // a shot, a lock
            down(pixelOf(place), frames);
            slide(pixelOf(place) + Vector2(12, 0));  // no finger rests quite still
            EXPECT_FALSE(movement->model.isDragging);
            up(pixelOf(place) + Vector2(12, 0));
            game.runFrames(60);  // for the next missile
            // The comparison adds 1 for a short touch and 0 for a lock of 70 frames, so the
            // expected totals run 1, 1, 2, 2.
            EXPECT_EQ(shots(), fired += frames == 1);
            EXPECT_TRUE(goesTo(*flagship, there)) << place.x << " " << frames;
        }
    enterMoveMode();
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
    EXPECT_TRUE(movement->model.isDragging);
    // The line was checked on the way, at (0, 0, 60), but it is the place where the finger is
    // lifted that becomes the waypoint.
    up(pixelOf(there));
    EXPECT_TRUE(goesTo(*flagship, there));
    EXPECT_LT(distance(middle(), before), 0.1f);
}

TEST_F(TouchTest, OnTheChartTheFirstTapOnAnotherUnitOnlySelectsIt) {
    ShipController& other = escort({-80, 0, 0});
    enterMoveMode();
    const Vector3 before{-80, 0, 150}, beside{-80, 0, 18};
    command.setWaypoint(PlayerShipUnit::of(other), before);
    // The first tap only selects, and a second one 5 frames later is still no order; the one after
    // 20 frames sends her to beside. The old way tells the difference, as it stays until a real
    // order replaces it.
    for (auto [pause, goal] : {std::pair{0, before}, {5, before}, {20, beside}}) {
        game.runFrames(pause);
        down(pixelOf(beside));
        up(pixelOf(beside));
        EXPECT_EQ(command.markedUnit(), &PlayerShipUnit::of(other));
        EXPECT_TRUE(goesTo(other, goal)) << pause;
    }
    PlayerShipUnit::of(other).isLent = true;
    command.selectUnit(PlayerShipUnit::of(other));
    // The selected unit is lost here, and command falls to the flagship without a touch by the
    // player. The first tap beside her must therefore still count as selecting her and give no
    // way.
    other.setHitPoints(0);
    game.runFrames(5);
    down(pixelOf({15, 0, 0}));
    up(pixelOf({15, 0, 0}));
    EXPECT_EQ(command.selectedUnit(), command.flagship());
    EXPECT_TRUE(wayOf(*flagship).empty()) << "that she has taken over is no reason";
}

TEST_F(TouchTest, WhereATapHasJustClosedSomethingTheNextOneDoesNothingButADragSteers) {
    for (bool isMoveMode : {false, true}) {
        if (isMoveMode) enterMoveMode();
        for (bool isDrag : {false, true}) {
            // Each round starts from a known way, so that a tap which steered by mistake would
            // show. Only the drag may replace it.
            movement->setWaypoint({0, 0, -80}, true);
            EXPECT_TRUE(game.interface->tap("pickWeapon"));
            game.runFrames(30);
            const Vector2 ship = pixelOf(flagship->transform().position());
            down(ship);
            up(ship);
            EXPECT_FALSE(battleUI<WeaponSelectUIController>().isOverlayVisible());
            game.runFrames(10);
            down(ship);
            if (isDrag) slide(pixelOf(there));
            up(isDrag ? pixelOf(there) : ship + Vector2(12, 0));
            EXPECT_TRUE(goesTo(*flagship, isDrag ? there : Vector3(0, 0, -80))) << isMoveMode;
            EXPECT_EQ(shots(), 0);
        }
    }
}

TEST_F(TouchTest, ADragThatIsInterruptedGivesNoOrder) {
    const Vector2 ship = pixelOf({}), end = pixelOf(there), aside{400, 300};
    down(ship);
    slide(end);
    // A second finger that comes and goes during the drag ends it for good, so lifting the first
    // gives no order. In the last part the second finger is still down when the first is lifted,
    // and the order stands.
    down(aside, 1, 1);
    up(aside, 1);
    up(end);
    EXPECT_TRUE(wayOf(*flagship).empty());

    Scope cutScene;
    down(ship);
    slide(end);
    // Input is switched off and on again while the finger stays down. The drag from before must
    // not live on in the input that returns.
    togglePlayerInput(cutScene, false);
    game.runFrames(1);
    togglePlayerInput(cutScene, true);
    up(end);
    EXPECT_TRUE(wayOf(*flagship).empty());
    EXPECT_FALSE(movement->draggedUnit() || movement->model.isDragging);

    down(ship);
    slide(end);
    down(aside, 1, 1);
    up(end);
    EXPECT_TRUE(goesTo(*flagship, there)) << "the first finger ends it as usual";
}

TEST_F(TouchTest, AThumbThatRestsOnTheInterfaceLeavesTheIceToTheOtherHand) {
    // Boxes of the interface are in its own units and touches in pixels, hence the factor.
    const float scale = game.interface->pixelsPerUnit();
    const Vector2 button = game.interface->find("ShootMode")->box.centre() * scale,
                  row = game.interface->find("UnitRow")->box.centre() * scale;
    for (Vector2 thumb : {button, row}) {
        const size_t before = shots();
        // Finger 7 stays down through the round while others tap, drag and pinch: the tap fires,
        // the drag steers although finger 8 presses a button meanwhile, and 80 pixels widened to
        // 120 bring the camera closer. The thumb is lifted last, and must not turn out to have
        // drawn the row.
        down(thumb, 30, 7);
        slide(thumb + Vector2(20, 0), 1, 7);  // no thumb rests quite still
        down(pixelOf(there), 5);
        up(pixelOf(there));
        game.runFrames(60);
        EXPECT_EQ(shots(), before + 1);

        down(pixelOf({}));
        slide(pixelOf(there));
        down(button, 5, 8);
        up(button, 8);
        up(pixelOf(there));
        EXPECT_TRUE(goesTo(*flagship, there));

        const float far = camera->playerVCamZoomValue();
        down({600, 300});
        down({680, 300}, 1, 1);
        slide({720, 300}, 1, 1);
        EXPECT_LT(camera->playerVCamZoomValue(), far - 5);
        up({600, 300});
        up({720, 300}, 1);
        up(thumb, 7);
        EXPECT_TRUE(goesTo(*flagship, there)) << "the row was not drawn from";
    }
}

TEST_F(TouchTest, ASwipeCountsInAFightAlone) {
    std::string swipes;
    for (auto* touch : game.scene().all<TouchInputController>())
        touch->onSwipeGesture.subscribe(*touch, [&](SwipeDirection way) { swipes += nameOf(way) + " "; });
    auto swipe = [&](float way) {
        down({600, 300});
        slide({600 + way, 300});
        up({600 + 2 * way, 300});
    };
    swipe(80);
    swipe(-80);
    EXPECT_EQ(swipes, "Right Left ");
    enterMoveMode();
    swipe(80);
    EXPECT_EQ(swipes, "Right Left ");
}

TEST_F(TouchTest, SpreadingTwoFingersComesNearerAndGivesNoOrder) {
    const Vector2 ship = pixelOf({});
    for (int firstLifted : {0, 1}) {
        const float before = camera->playerVCamZoomValue();
        down(ship);
        down(ship + Vector2(80, 0), 1, 1);
        slide(ship + Vector2(120, 0), 1, 1);
        EXPECT_LT(camera->playerVCamZoomValue(), before - 5);
        // Both orders of lifting are tried, since the finger left over could pass for a tap or a
        // drag from the ship.
        up(ship, firstLifted);
        up(ship, 1 - firstLifted);
        EXPECT_TRUE(wayOf(*flagship).empty()) << firstLifted;
        EXPECT_EQ(shots(), 0);
    }
}

TEST_F(TouchTest, AFingerThatRestsOnAnEnemyLocksItOnce) {
    auto &near = raider({-50, 0, 0}), &meant = raider(there);
    TargetUIController& targets = battleUI<TargetUIController>();
    PlayerCommand::current().setTarget(&near.object());
    game.runFrames(3 * 60);
    const Vector2 place = pixelOf(there);
    down(place, 30);
    EXPECT_TRUE(targets.preLockPos());
    // Leaving the place and returning does not resume the lock, even though the finger then rests
    // there for another 60 frames. A fresh touch of 65 is enough below.
    slide(place + Vector2(60, 0));
    slide(place, 60);
    up(place);
    EXPECT_FALSE(targets.preLockPos());
    EXPECT_EQ(PlayerTarget::unit(), &near);

    down(place, 65);
    EXPECT_EQ(PlayerTarget::unit(), &meant);
    // The finger is still down when the target is set back, and 90 more frames must not lock a
    // second time.
    PlayerCommand::current().setTarget(&near.object());
    game.runFrames(90);
    EXPECT_EQ(PlayerTarget::unit(), &near);
}

TEST_F(TouchTest, ARowDroppedOnTheIceSendsItsUnitThere) {
    ShipController& other = escort({-50, 0, 0});
    const ui::Box box = game.interface->find("UnitRow")->parent->children[1]->box;
    const Vector2 row = box.centre() * game.interface->pixelsPerUnit();
    down(row);
    slide(pixelOf(there), 2);
    EXPECT_TRUE(list->model.units[1].isDragged);
    up(row);
    EXPECT_TRUE(wayOf(other).empty());

    constexpr int withinOneFrame = 0;
    constexpr float beside = 8;  // where a tap presses the row, too
    // No frame runs between touch and slide, so both arrive together. The touch starts 8 units to
    // the right of the row and still draws it.
    down(Vector2(box.max.x + beside, box.centre().y) * game.interface->pixelsPerUnit(), withinOneFrame);
    slide(pixelOf(there));
    up(pixelOf(there));
    EXPECT_TRUE(goesTo(other, there));
    EXPECT_TRUE(wayOf(*flagship).empty());
}

TEST_F(TouchTest, ARowIsDrawnByItsOwnFingerAlone) {
    ShipController& other = escort({-50, 0, 0});
    const float scale = game.interface->pixelsPerUnit();
    const Vector2 row = game.interface->find("UnitRow")->parent->children[1]->box.centre() * scale,
                  button = game.interface->find("ShootMode")->box.centre() * scale, thumb = pixelOf({0, 0, 60});
    for (bool isOverIce : {false, true}) {
        down(row);
        slide(pixelOf({0, 0, -40}));
        // A second finger rests on the ice while the first draws the row. Dropped on a button the
        // row gives no order, dropped on the ice it sends the unit there, and lifting the thumb
        // adds no waypoint in either round.
        down(thumb, 1, 1);
        slide(button, 2);
        if (isOverIce) slide(pixelOf(there));
        up(isOverIce ? pixelOf(there) : button);
        EXPECT_FALSE(movement->draggedUnit());
        EXPECT_EQ(goesTo(other, there), isOverIce);
        up(thumb, 1);
        EXPECT_EQ(wayOf(other).size(), isOverIce);
    }
}
