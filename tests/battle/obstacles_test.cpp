/*
 * Lets rocks drift, collide, age and be shot at, and checks what becomes of them and of what they
 * meet. rock() lays each one with known damage and hit points, and a test then changes only what
 * it is about. Results are read through handles, which turn false once a rock has been removed;
 * before that it can already count as destroyed.
 */
#include "ships/hull/obstacle_controller.h"

#include "engine/physics/rigid_body.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/turrets/turret_controller.h"

/// What drifts on the ice, and what it meets.
struct ObstaclesTest : WeaponsTest {
    /// A rock that lies still, with these hit points.
    Handle<ObstacleController> rock(Vector3 place, float hitPoints = 30, Faction side = Faction::Neutral) {
        // The whole obstacle is replaced, so speed and life time fall back to their defaults and
        // do not come from the prefab.
        auto& rock = ObstacleController::lay("asteroid_1", place, side);
        rock.obstacle = {.minDamage = 100, .maxDamage = 100, .maxHitPoints = hitPoints};
        return rock;
    }
};

TEST_F(ObstaclesTest, ARockBreaksOnTheHullThatItHurts) {
    auto &ship = unit(Faction::Friendly, {}), &fighter = unit(Faction::Friendly, aside);
    fighter.unitType = UnitType::Fighter;
    Handle<ObstacleController> hitting = rock({0, 0, 3}), passing = rock(aside + Vector3{0, 0, 3});
    game.runFrames(10);
    EXPECT_EQ(lost(ship), 100);
    // A broken rock may still be there for a while or be gone already, so the handle is tested
    // before it is used.
    EXPECT_TRUE(!hitting || hitting->isAlreadyDestroyed());
    EXPECT_EQ(lost(fighter), 0);
    EXPECT_FALSE(passing->isAlreadyDestroyed()) << "fighters slip past";
    game.runFrames(60 * 5);
    EXPECT_FALSE(hitting);
    EXPECT_EQ(lost(ship), 100) << "once";
}

TEST_F(ObstaclesTest, TwoThatMeetBothBreak) {
    // They are laid only 4 apart, so they touch. The third meets nothing and shows that rocks do
    // not simply vanish within three seconds.
    Handle<ObstacleController> one = rock({}), other = rock({4, 0, 0}), alone = rock(aside);
    game.runFrames(60 * 3);
    EXPECT_FALSE(one || other);
    EXPECT_TRUE(alone);
}

// A missile takes 20 points: 15 are not enough to survive it, 50 leave 30. The rock on the
// shooter's own side keeps its 15, and that missile flies on.
TEST_F(ObstaclesTest, MissilesAndRocksTakeEachOthersHitPoints) {
    auto& ship = unit(Faction::Enemy, {0, 0, -60});
    Handle<ObstacleController> weak = rock({}, 15), strong = rock(aside, 50), own = rock(otherSide, 15, Faction::Enemy);
    std::vector<Handle<ProjectileController>> missiles;
    for (Vector3 place : {Vector3(), aside, otherSide})
        missiles.push_back(launch(ship, place + Vector3{0, 0, -20}, place + Vector3{0, 0, 60}));
    game.runFrames(60);
    EXPECT_TRUE(weak->isAlreadyDestroyed());
    EXPECT_EQ(strong->currentHitPoints(), 30);
    EXPECT_EQ(own->currentHitPoints(), 15) << "a side spares its own mines";
    EXPECT_FALSE(missiles[0] || missiles[1]) << "a missile ends in any case";
    EXPECT_TRUE(missiles[2]);
}

TEST_F(ObstaclesTest, ItsTimeRunsOut) {
    Handle<ObstacleController> old = rock({});
    old->obstacle.maxLifeTime = 4;
    // With 2 of 4 seconds already gone, the end is due after 120 frames. The checks fall at 115
    // and 125.
    old->lifeTime = 2;
    game.runFrames(60 * 2 - 5);
    EXPECT_FALSE(old->isAlreadyDestroyed());
    game.runFrames(10);
    EXPECT_TRUE(old->isAlreadyDestroyed());
}

TEST_F(ObstaclesTest, ItKeepsItsPaceUntilSomebodyStopsIt) {
    Handle<ObstacleController> drifting = rock({0, 0, 0});
    drifting->obstacle.maxSpeed = 8;
    drifting->obstacle.acceleration = 4;
    auto& body = drifting->require<RigidBody>();
    game.runFrames(60 * 20);
    float pace = length(body.velocity());
    EXPECT_GE(pace, 8);
    EXPECT_LT(pace, 9);
    EXPECT_EQ(drifting->transform().position().y, 0);
    drifting->slowToStop();
    game.runFrames(60);
    EXPECT_EQ(body.velocity(), Vector3());
    // In one frame of 1/60 second a force of 60 times the mass adds a speed of 1. The upward part
    // must be lost, which leaves {0, 0, 1}.
    drifting->applyForce({0, 60 * body.mass, 60 * body.mass});
    game.runFrames(1);
    EXPECT_NEAR(distance(body.velocity(), {0, 0, 1}), 0, 0.01f);
}

TEST_F(ObstaclesTest, GunsThatMayFireAtRocksDo) {
    Ship ship = record("enemy_hawk");
    // The order matters: guns[0] below is the breaker and guns[1] the cannon.
    ship.turretLoadout = {{.prefabName = "player_turret_breaker"}, {.prefabName = "enemy_turret_cannon"}};
    auto& gunner = ShipSpawnService::spawnUnit(Faction::Friendly, ship, {}, {});
    game.runFrames(1);
    std::vector<TurretController*> guns = gunner.object().allInChildren<TurretController>();
    ASSERT_EQ(guns.size(), 2u);
    // The rocks lie in all four corners, so no gun may be kept from firing by the way it faces.
    for (TurretController* gun : guns) gun->checkFacingTarget = false;
    std::vector<Handle<ObstacleController>> rocks;
    for (float x : {-40.f, 40.f})
        for (float z : {-40.f, 40.f}) rocks.push_back(rock({x, 0, z}, 200));
    int shots = 0, shotsOfCannon = 0;
    guns[0]->onFiredAtObstacle.subscribe(*units, [&](ObstacleController&) { ++shots; });
    guns[1]->onFiredAtObstacle.subscribe(*units, [&](ObstacleController&) { ++shotsOfCannon; });
    game.runFrames(60 * 30);
    EXPECT_GT(shots, 4);
    EXPECT_EQ(shotsOfCannon, 0) << "it has better things to do";
    // At least one rock of 200 points must have been shot to pieces, so the shots do not merely
    // count but hit.
    EXPECT_LT(std::ranges::count_if(rocks, [](auto& rock) { return bool(rock); }), 4);
}
