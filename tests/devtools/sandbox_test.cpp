/*
 * Plays the sandbox scene in a whole Engine through mouse and keys and looks at the results in the
 * ships. The test is one long story: each part goes on with the ship and the enemies that the part
 * before has left, so the order matters.
 */
#include "battle/mission_config_service.h"
#include "engine/files/resources.h"
#include "foundation/saves/prefs_service.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "tests/engine/recorder.h"

struct SandboxTest : EngineTest {
    SandboxTest() {
        whole.scenes.change("sandbox");
        whole.runFrames(120);
    }
    void press(const std::string& key) {
        // Two frames after each half let the game see the key go down before it comes up.
        for (auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) {
            whole.input.add({.kind = kind, .key = key, .pixel = {900, 360}});
            whole.runFrames(2);
        }
    }
    static ShipInstanceManager& units() { return MissionConfigService::instance()->shipManager(); }

    Engine whole{resources::templateFolders()};
};

TEST_F(SandboxTest, ObeysTheMouseSendsWaveAfterWaveAndBeginsAgainWhenKeysHaveSunkTheShip) {
    // A handle, because it turns empty when this ship is gone, which the last line waits for.
    Handle ship(*units().playerShip());
    whole.input.add({.kind = InputEvent::PointerMove, .pixel = {900, 360}});
    press("right button");
    EXPECT_TRUE(ship->movementController()->isMoving());

    for (ShipController* enemy : units().units(Faction::Enemy)) enemy->object().destroy();
    EXPECT_TRUE(whole.runUntil([] { return units().enemyInstanceCount() == 3; }, 10));

    Ship built = PrefsService::playableShips()[0];
    built.statUpgradeLevels[ShipStat::MaxHp] = 4;
    PrefsService::updateInPlayableShips({built});
    press("o");
    EXPECT_EQ(ship->ship.getMaxHp(), 1300);
    // Leaves room for up to 50 points of damage in the frames since the key.
    EXPECT_GT(ship->currentHitPoints(), 1250) << "with enemies about";

    press("j");
    // Holds for both cases at once: the left side is damaged and no other is.
    for (const ArmorSector& sector : ship->armorController()->sectors)
        EXPECT_EQ(sector.currentHitPoints < sector.maxHitPoints, sector.side == ArmorSide::Left);
    for (int blow = 0; blow < 10; ++blow) press("j");
    EXPECT_TRUE(whole.runUntil([&] { return !ship && units().playerShip(); }, 10));
}
