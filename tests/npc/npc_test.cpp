/*
 * Runs NPC ships with their shipped data through whole stretches of battle and checks coarse
 * results: they close in, hit, stay sound in their numbers, and do not target themselves. NPCs are
 * switched on after the ships are spawned, so that the toggle reaches them.
 */
#include "foundation/defaults_service.h"
#include "npc/npc_movement_controller.h"
#include "npc/npc_targets.h"
#include "npc/npc_weapon_controller.h"
#include "tests/ships/battle_fixture.h"
#include "weapons/projectile_controller.h"

struct NpcTest : BattleTest {
    static Ship known(const std::string& name) {
        if (const Ship* ship = Ship::named(name)) return *ship;
        // A missing name stops the test with the name in the message instead of a null access.
        throw std::runtime_error("no ship " + name);
    }
};

TEST_F(NpcTest, ShipsWithoutAPlayerKeepTheirDistanceAndFight) {
    auto& prey = player(known("player_orca"));
    prey.maxSingleDmg = 1;  // it lasts
    auto& hunter = enemy(known("enemy_raider"), {0, 0, 200});
    units->toggleAllNPCs(*mission, true);
    float nearest = 1000;
    // One minute at 60 frames a second. The sum is NaN as soon as one coordinate is, so one look
    // covers all three.
    for (int i = 0; i < 60 * 60; ++i) {
        game.runFrames(1);
        Vector3 place = hunter.transform().position();
        ASSERT_FALSE(std::isnan(place.x + place.y + place.z));
        nearest = std::min(nearest, distance(place, prey.transform().position()));
    }
    EXPECT_LT(nearest, 90);
    EXPECT_LT(prey.currentHitPoints(), prey.ship.getMaxHp());
}

TEST_F(NpcTest, TheInertOneStaysWhereItIs) {
    player(known("player_orca"), {50, 0, 0});
    Ship ship = known("enemy_raider");
    // Changed on the local copy before spawning, which leaves the named record as it was.
    ship.npcBehaviorType = BehaviorType::None;
    auto& unit = enemy(ship);
    units->toggleAllNPCs(*mission, true);
    game.runFrames(60 * 10);
    EXPECT_EQ(unit.transform().position(), Vector3());
}

TEST_F(NpcTest, NobodyAimsAtHimself) {
    auto& alone = enemy(known("enemy_raider"));
    EXPECT_EQ(NPCTargets::getClosestShipAsTarget(alone, 1, 0), nullptr);
    auto& prey = player(known("player_orca"), {50, 0, 0});
    // With nobody else on its own side, even a first weight of 0 leads to the player.
    EXPECT_EQ(NPCTargets::getClosestShipAsTarget(alone, 0, 1), &prey);
}
