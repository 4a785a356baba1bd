/*
 * Checks the way a module asks the player for a point on the ice. While an Aim waits, the next
 * click or tap goes to it instead of firing or steering, and the pointer shows what is wanted. The
 * wish ends when a point is picked, when something else cancels it or when the Aim is gone. The
 * tests also cover what the pointer tells about enemies, neutral ships and guests without a module
 * waiting.
 */
#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/marks/world_signs_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "combat/cutscene.h"
#include "engine/interface/widgets/widget.h"
#include "tests/battle_ui/controls_fixture.h"

/// A module that wants a point, and notes what becomes of its wish.
struct Module {
    // Both callbacks keep the address of this object, so a Module has to stay where it was made
    // and must not be copied or moved.
    explicit Module(PointerType cursor = PointerType::Ability) : aim(cursor) {
        aim.onPicked.subscribe(aim, [this] { picked = aim.point; });
        aim.onCancelled.subscribe(aim, [this] { isCancelled = true; });
    }
    Aim aim;
    std::optional<Vector3> picked;
    bool isCancelled = false;
};

using AimTest = ControlsTest;

TEST_F(AimTest, TheNextClickIsForWhoeverWaitsAndThePointerShowsIt) {
    auto looks = [&](const std::string& picture) {
        return game.input.cursor.newest({}).picture.starts_with("Images/Cursors/pointer_" + picture);
    };
    const Vector3 there{60, 0, 20};
    {
        // The module lives as long as the block. Inside it the click is picked up and fires
        // nothing; after it the same click on the same place is a shot.
        Module module;
        pointAt(pixelOf(there));
        EXPECT_TRUE(looks("ability_"));
        EXPECT_LT(distance(command.pointedAt.value(), there), 1);
        module.aim.cursor = PointerType::Guard;
        game.runFrames(1);
        EXPECT_TRUE(looks("guard"));
        pointAt(game.interface->find("UnitRow")->box.centre());
        EXPECT_TRUE(looks("normal"));
        EXPECT_FALSE(command.pointedAt);

        click("left", there);
        EXPECT_LT(distance(module.picked.value(), there), 1);
        EXPECT_EQ(shots(), 0);
    }
    click("left", there);
    EXPECT_EQ(shots(), 1);
}

TEST_F(AimTest, OverAnEnemyThePointerShowsWhetherAMissileCanLeave) {
    raider({20, 0, 0});
    game.runFrames(1);
    auto look = [&](Vector3 point) {
        pointAt(pixelOf(point));
        return game.input.cursor.newest({}).picture;
    };
    EXPECT_NE(look({20, 0, 0}).find("attack"), std::string::npos);
    EXPECT_NE(look({6, 0, 0}).find("disabled"), std::string::npos) << "beside the own hull";
    PlayerWeaponController::instance()->getCurrentWeapon()->currentMagazineSize = 0;
    EXPECT_NE(look({20, 0, 0}).find("disabled"), std::string::npos) << "nothing loaded";
    // The magazine is still empty here, but over open ice the pointer says nothing about it.
    EXPECT_NE(look({60, 0, 0}).find("normal"), std::string::npos);
}

TEST_F(AimTest, ThePointerWarnsThatAClickWouldHurtSomebodyWhoTakesNoSide) {
    const Vector3 place{60, 0, 20};
    auto& idler = ShipSpawnService::spawnUnit(Faction::Neutral, record("enemy_raider"), {.position = place}, {});
    for (bool isProtected : {false, true}) {
        idler.damageOff.set(game.scene(), isProtected);
        pointAt(pixelOf(place), 10);
        EXPECT_EQ(game.input.cursor.newest({}).picture.find("attack") == std::string::npos, isProtected);
    }
}

TEST_F(AimTest, AClickOnAGuestHailsHimAsLongAsHeWaitsForIt) {
    const Vector3 place{60, 0, 20};
    auto& guest = ShipSpawnService::spawnUnit(Faction::Neutral, record("friendly_corvette"), {.position = place}, {});
    GuestSign& sign = guest.object().add<GuestSign>();
    int hails = 0;
    sign.onHailed.subscribe(sign, [&] { ++hails; });
    // With a text to hail him the click reaches the guest and fires nothing. With an empty one it
    // is a shot like any other, and the number of hails stays at 1. The pointer has to announce
    // the difference beforehand.
    for (const char* hail : {"btn_hail_merchant", ""}) {
        sign.hail = hail;
        pointAt(pixelOf(place), 10);
        EXPECT_EQ(game.input.cursor.newest({}).picture.find("attack") != std::string::npos, sign.hail.empty());
        press("left button");
        EXPECT_EQ(hails, 1);
        EXPECT_EQ(shots(), sign.hail.empty());
    }
    sign.hail = "btn_hail_merchant";
    for (bool isSunk : {false, true}) {
        if (isSunk) guest.setHitPoints(0);
        game.runFrames(1);
        EXPECT_EQ(the<WorldSignsUIController>().model.hails.empty(), isSunk);
    }
}

TEST_F(AimTest, ThePlayerCanThinkBetterOfIt) {
    escort({150, 0, 0});
    game.runFrames(60);
    struct Way {
        const char* name;
        bool isOrder;
        std::function<void()> think;
    };
    // Opening the picker is not yet a change of mind, as the check inside the third entry shows;
    // choosing a missile is. The module in the sixth entry is gone when its function ends, so
    // afterwards neither the old wish nor the new one is waiting.
    const Way ways[]{
        {"the pause key", false, [&] { press("escape", 30); }},
        {"a room", true, [&] { press("z", 30); }},
        {"another missile", true,
         [&] {
             press("r", 30);
             EXPECT_FALSE(!command.awaited());
             game.interface->tap("chooseWeapon", 1);
         }},
        {"another unit", true, [&] { press("2", 30); }},
        {"another mode", true, [&] { press("space", 60); }},
        {"another module", false, [&] { Module next; }},
        {"something to watch", false, [&] { Cutscene cutscene; }},
    };
    for (bool outlastsOrders : {false, true})
        for (const Way& way : ways) {
            Module module;
            module.aim.outlastsOrders = outlastsOrders;
            way.think();
            // A wish is kept in one case only: it outlasts orders and the player has given one.
            // The pause key, another module and a cutscene end it in both rounds.
            const bool isKept = outlastsOrders && way.isOrder;
            EXPECT_NE(module.isCancelled, isKept) << way.name;
            EXPECT_EQ(command.isAnyAwaitingInteraction(), isKept) << way.name;
        }
    EXPECT_FALSE(battleUI<PauseMenuUIController>().isGamePaused());
}

TEST_F(TouchTest, ATapIsFirstForWhoeverWaitsAlsoBesideAShipInMoveMode) {
    enterMoveMode();
    // The first place is close to the flagship, where a touch could be meant for her, and the
    // second is open ice. Neither tap may leave a waypoint, although on the chart a tap normally
    // does.
    for (Vector3 place : {Vector3{15, 0, 0}, there}) {
        Module module;
        down(pixelOf(place));
        up(pixelOf(place));
        ASSERT_TRUE(module.picked);
        EXPECT_LT(distance(*module.picked, place), 1);
    }
    EXPECT_TRUE(wayOf(*flagship).empty());

    Module module;
    press("escape");  // the way back of a phone
    EXPECT_TRUE(module.isCancelled);
    EXPECT_FALSE(battleUI<PauseMenuUIController>().isGamePaused());
}
