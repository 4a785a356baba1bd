/*
 * Sets up a battle with its cameras, its interface and a resting flagship, and offers short
 * helpers for the tests of the controls. The services are added to the mission before the
 * interface is created, and the controllers are looked up only after that. TouchTest opens the
 * same battle for touch and sends finger events, each with a number that tells the fingers apart.
 */
#pragma once

#include <gtest/gtest.h>

#include "battle/battle_end_service.h"
#include "battle_ui/battle_pointer.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/movement_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "ships/flight/ship_patrol_controller.h"
#include "ships/player_ship_unit.h"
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
        game.scene().instantiate("BattleUI");
        movement = &battleUI<MovementUIController>();
        list = &battleUI<UnitSelectUIController>();
        flagship = &player(*Ship::named("player_orca"));
        // The hold lasts for the whole test, so her turrets do not interfere with the enemies that
        // tests put beside her.
        flagship->turretsOff.hold(*flagship);
        game.runFrames(1);
        camera->setPlayerVCamZoomValue(80);
        game.runFrames(3 * 60);
    }

    void enterMoveMode() {
        // A failed assertion leaves only this helper, and the test that called it goes on.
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
    // True only for a way of a single point. Its height is struck out before the distance is
    // taken, so the point to compare with has to lie at height 0.
    static bool goesTo(ShipController& unit, Vector3 point) {
        return wayOf(unit).size() == 1 && distance(wayOf(unit)[0] * Vector3(1, 0, 1), point) < 2;
    }
    /// On the flagship's way.
    size_t cursors() {
        return game.scene().find("BattleUI/gameplay/controls/movement/waypoint_line")->children().size();
    }
    size_t shots() const { return tracking->session.projectilesFired.size(); }
    Vector3 middle() { return *BattlePointer::project(game, game.cameras.size / 2.f); }

    // Bound after the base class is built and before the constructor above runs its body, so the
    // base has to provide the command already.
    PlayerCommand& command = PlayerCommand::current();
    BattleCameraService* camera;
    MovementUIController* movement;
    UnitSelectUIController* list;
    ShipController* flagship;
};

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
