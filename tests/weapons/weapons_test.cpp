/*
 * Lets an enemy raider, armed through its loadout, find and wear down a player's ship within five
 * seconds, with no call that aims or fires.
 */
#include "tests/ships/battle_fixture.h"
#include "weapons/ship_turrets_manager.h"
#include "weapons/turret_controller.h"

TEST_F(BattleTest, GunsFindEnemiesBeforeThemAndWearThemDown) {
    Ship armed = record("enemy_raider");
    armed.turretLoadout = {{.prefabName = "enemy_turret_gatling"}};
    auto& gunner = enemy(armed);
    auto& prey = player(record("player_orca"), {-5, 0, 50});
    game.runFrames(60 * 5);
    EXPECT_LT(prey.currentHitPoints(), 1000);
    EXPECT_EQ(gunner.require<ShipTurretsManager>().currentTurretControllers().at(0)->currentTargetShip(), &prey);
}
