/*
 * Plays e0m1 along its lessons, with the interface used as a player would use it. The helpers
 * build on one another: takeAim() starts with layAmbush(), and playToTheFreighter() starts with
 * takeAim(), so a test calls begin() and then the one that ends at the stage it needs. Most waits
 * go through waitFor(), which taps away what the player is told. Where a line on the screen is
 * itself under test, run() or awaitLine() is used instead, as they leave it there.
 */
#include "campaign/e0m1/e0m1_controller.h"

#include "battle_ui/displays/battle_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/map_icons_ui_controller.h"
#include "battle_ui/marks/world_signs_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "foundation/records/game_settings.h"
#include "missions/frame/guide.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/hull/damage.h"
#include "ships/ship_controller.h"
#include "tests/campaign/campaign_fixture.h"
#include "weapons/player_weapon_controller.h"

struct E0M1Test : CampaignTest {
    /// A player whose wheel zooms slowly.
    E0M1Test() {
        // Reads the stored settings, changes one field and writes them back, so the others stay.
        // In the constructor it takes effect before begin() loads the mission.
        GameSettings settings = PrefsService::gameSettings();
        settings.gameplay.zoomSensitivity = 0.05f;
        PrefsService::setGameSettings(settings);
    }
    E0M1Controller& script() { return the<E0M1Controller>(); }
    // Looks at the first objective alone and compares its beginning, so the script may add
    // something after the text.
    bool awaitObjective(const std::string& id) {
        const std::string text = script().getMissionStringRes(id);
        return waitFor([&] {
            const auto& list = the<ObjectiveUIController>().data();
            return !list.empty() && list.front().text.starts_with(text);
        });
    }
    bool awaitGuide(const std::string& widget) {
        return waitFor([&] { return Guide::lit() == widget; });
    }
    /// As a player does: the row of the unit, then the ice.
    void send(int row, Vector3 place) {
        tap("UnitRow", row);
        PlayerCommand& command = PlayerCommand::current();
        // The order goes to whatever unit the tap on the row has selected, so the tap must come
        // first.
        command.setWaypoint(*Handle<PlayerUnit>(command.selectedUnit()), place);
    }
    // Sends two units to two corners in the order the lesson wants: moveObjArea2 first, and the
    // other once that area has gone inactive. The helpers with ASSERT return void because gtest
    // demands it.
    void layAmbush() {
        ASSERT_TRUE(awaitGuide("UnitRow"));
        EXPECT_NE(PlayerCommand::current().selectedUnit(), PlayerCommand::current().flagship());
        tap("UnitRow");
        ASSERT_TRUE(awaitObjective("objective_1"));
        EXPECT_TRUE(PlayerCommand::current().isInMovementMode());
        // A copy, because the list of objectives can change while the world runs on.
        const std::vector<Vector3> corners = the<ObjectiveUIController>().data()[0].places;
        EXPECT_EQ(corners.size(), 2u);
        run(1);
        for (Vector3 corner : corners) EXPECT_TRUE(world.cameras.view().sees(corner, 0));
        send(0, script().moveObjArea2->transform.position());
        ASSERT_TRUE(waitFor([this] { return !script().moveObjArea2->active(); }));
        // This order is given by a right click on the map, the first one by setWaypoint(), so both
        // ways are covered.
        click("right", script().moveObjArea1->transform.position());
        ASSERT_TRUE(awaitObjective("objective_1_1")) << "who waits at a corner took the order";
        // The button alone is not enough: the click below needs the player's input to be enabled
        // again.
        ASSERT_TRUE(waitFor([this] { return script().decoyBtn->active() && isPlayerInputEnabled(); }));
        run(1);
        EXPECT_EQ(the<WorldSignsUIController>().model.presses.size(), 1u) << "he reads what to press";
        // Pans a little, lets the camera settle for half a second, then gives the script six
        // seconds in which it must not pull the view back by 1 or more.
        the<BattleCameraService>().panCameraDirect({0.1f, 0});
        run(0.5);
        const Vector3 eye = world.cameras.view().eye.position;
        run(6);
        EXPECT_LT(distance(world.cameras.view().eye.position, eye), 1) << "he may look around";
        click("left", script().decoyBtn->transform.position());
        run(0.1);
        EXPECT_TRUE(the<WorldSignsUIController>().model.presses.empty());
    }
    // Waits for the guide to light the button, so two calls in a row go through two steps of the
    // lesson.
    void choose(const std::string& missile) {
        ASSERT_TRUE(awaitGuide("WeaponButton"));
        tap("WeaponButton");
        tap("WeaponList=" + missile);
    }
    /// Not while the camera glides.
    void leaveMoveMode() {
        // Taps again at each check until the mode has really changed, as a single tap may come
        // while the camera still moves.
        ASSERT_TRUE(world.runUntil(
            [this] {
                world.interface->tap("shootMode");
                return !PlayerCommand::current().isInMovementMode();
            },
            10));
    }
    void takeAim() {
        layAmbush();
        ASSERT_TRUE(awaitGuide("ShootMode"));
        EXPECT_TRUE(std::ranges::any_of(the<MapIconsUIController>().model.icons, &MapIcon::isSquadron))
            << "Jette takes no orders now, but she is still there";
        EXPECT_FALSE(PlayerWeaponController::current().isUserInteractionEnabled());
        leaveMoveMode();
        choose("player_missile_standard");
        choose("player_missile_engine_kill");
    }
    /// Until she understands what the lamp is for.
    void playToTheFreighter() {
        takeAim();
        ASSERT_TRUE(waitFor([this] { return the<BattleTimerUIController>().model.isShown; }));
    }
    /// Whether the line comes, and waits until the player has read it.
    bool awaitLine(const std::string& id) {
        const AlertModel& radio = the<AlertUIController>().model;
        const std::string text = script().getMissionStringRes(id);
        auto isThere = [&] { return radio.waitsForPlayer && radio.speech.text == text; };
        for (int wait = 200; wait > 0 && !isThere(); --wait) {
            for (const char* button : {"nextPage", "answer", "read"})
                if (world.interface->tap(button)) break;
            run(0.25);
        }
        return isThere();
    }
    void hit(ShipController& freighter) {
        freighter.receive({.roll = {5}, .position = freighter.transform().position()});
    }
};

TEST_F(E0M1Test, IsWonByWhoStopsTheFreighterAndGetsAway) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        begin("e0m1", isReader);
        playToTheFreighter();
        Handle freighter(*Handle<ShipController>(script().traderShip()));
        ASSERT_TRUE(waitFor([&] {
            // Fires again at each check, aiming at where the freighter is by then, until the timer
            // disappears.
            PlayerWeaponController::current().fireCurrentWeapon(freighter->transform().position());
            return !the<BattleTimerUIController>().model.isShown;
        }));
        ASSERT_TRUE(awaitObjective("objective_3"));
        FighterGroupController& jette = *Handle<FighterGroupController>(script().squadron());
        EXPECT_FALSE(freighter->thrusterController()->isPlayingAccelerationFx()) << "she has been turned off";
        tap("UnitRow", 1);
        jette.attack(freighter->object());
        ASSERT_TRUE(awaitObjective("objective_4"));
        EXPECT_EQ(PlayerCommand::current().selectedUnit(), PlayerCommand::current().flagship()) << "it is she who runs";
        ASSERT_FALSE(units().activeEnemyShips().empty());
        // A handle, since the check after the blow of 9999 has to find out whether the ship still
        // exists.
        const Handle vaal(*units().activeEnemyShips().front());
        vaal->onPureDamageReceived(9999);
        run(0.5);
        EXPECT_TRUE(vaal && !vaal->isDeadOrDestroyed()) << "she will send her bill";
        EXPECT_EQ(vaal->faction(), Faction::Neutral) << "but has had enough for now";
        putFlagship(script().escapeObjective->transform.position());
        ASSERT_TRUE(awaitGuide("EscapeAsVictory"));
        run(3);
        tap("escape");
        tap("answer", 1);
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E0M1Test, IsLostWithTheFreighterButNeverAfterAHit) {
    for (bool isHitInTime : {true, false}) {
        SCOPED_TRACE(isHitInTime);
        begin("e0m1");
        playToTheFreighter();
        ShipController& freighter = *Handle<ShipController>(script().traderShip());
        // Counted from the moment the timer shows. The two values bracket a limit of about 60
        // seconds: a hit after 58 must stop her, one after 62 must not.
        run(isHitInTime ? 58 : 62);
        hit(freighter);
        run(2);
        EXPECT_EQ(freighter.thrusterController()->isPlayingAccelerationFx(), !isHitInTime) << "too late, she is off";
        // After a hit in time the 20 seconds have to run out without an end; after a late one the
        // battle must end within them, in defeat.
        EXPECT_EQ(waitFor([this] { return state().gameDidEnd(); }, 20), !isHitInTime);
        if (!isHitInTime) EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    }
}

TEST_F(E0M1Test, AHitCountsWhileTheOthersStillTalk) {
    begin("e0m1");
    takeAim();
    run(0.5);
    const AlertModel& radio = the<AlertUIController>().model;
    const std::string told = radio.speech.text;
    hit(*Handle<ShipController>(script().traderShip()));
    // Not waitFor(), which would tap the line away: the hit must not replace what the player has
    // yet to read.
    run(5);
    EXPECT_TRUE(radio.waitsForPlayer && radio.speech.text == told) << "he has not read it";
    ASSERT_TRUE(awaitObjective("objective_3"));
    EXPECT_FALSE(the<BattleTimerUIController>().model.isShown);
}

TEST_F(E0M1Test, WhoIsAheadOfALessonIsNotLedThroughIt) {
    begin("e0m1");
    layAmbush();
    ASSERT_TRUE(awaitLine("3"));
    leaveMoveMode();
    ASSERT_TRUE(awaitLine("4"));
    // Taps directly instead of calling choose(), which would wait for the guide. The standard
    // missile is left out as well, so the script meets a player who is already done.
    tap("WeaponButton");
    tap("WeaponList=player_missile_engine_kill");
    ASSERT_TRUE(awaitLine("4_2")) << "he waits for the player, who has nothing left to do";
}
