/*
 * Follows single missiles from launch to end and checks their flight, whom they hit or pass, their
 * blast, and the records kept of them. Most tests launch a plain missile that does 30 units a
 * second, 0.5 a frame, and 100 damage, so places and losses can be worked out by hand. Ships are
 * set along the z axis in its path, and the test runs a number of frames or until the missile is
 * gone. The last tests cover the aiming helpers and the stopping of a boat.
 */
#include "battle/field/escape_pod_controller.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/physics/collider.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/side_colours.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/aim_bot.h"
#include "weapons/in_area.h"
#include "weapons/missiles/destroy_on_contact.h"
#include "weapons/missiles/lock_on_projectile_controller.h"
#include "weapons/missiles/pid_rotation_controller.h"
#include "weapons/player_weapon_controller.h"

/// The two ships that launch them lie far apart.
struct ProjectileTest : WeaponsTest {
    ShipController &flagship = player(record("player_orca"), aside), &raider = enemy(record("enemy_raider"), otherSide);
    WeaponSpawnController& spawner = WeaponSpawnController::current();

    // Waits until the missile object itself is gone, which the handle shows by turning false;
    // being dead is not enough. A failed assertion leaves this helper but not the test that called
    // it.
    void runToEnd(Handle<ProjectileController> missile) {
        ASSERT_TRUE(game.runUntil([&] { return !missile; }, 20));
    }
};

TEST_F(ProjectileTest, GathersSpeedUpToItsTopAndEndsOfAge) {
    Projectile kind = plainMissile();
    kind.initialSpeed = kind.acceleration = 10;
    kind.maxLifeTime = 3;
    auto missile = launch(raider, {}, {0, 0, 500}, kind);
    game.runFrames(60);
    // From 10 units a second, gaining 10 a second, the first second covers 10 + 5 = 15.
    EXPECT_NEAR(missile->distanceTravelled(), 15, 0.2f);
    game.runFrames(119);
    // The top speed of 30 is reached after two seconds and 40 units. The next 59 frames add 29.5,
    // and at 179 frames the missile is one short of its three seconds.
    EXPECT_NEAR(missile->distanceTravelled(), 40 + 29.5f, 0.3f);
    EXPECT_FALSE(missile->isDeadOrDestroyed());
    EXPECT_TRUE(game.sound.find("Sound/missile_loop")) << "its motor is heard";
    game.runFrames(3);
    EXPECT_TRUE(missile->isDeadOrDestroyed());
    EXPECT_FALSE(game.sound.find("Sound/missile_loop"));
}

TEST_F(ProjectileTest, KeepsItsDirectionUntilAStepAfterItsTurningDistanceAndThenFindsItsPoint) {
    Projectile kind = plainMissile();
    // At 0.5 a frame the tenth step reaches 5.0. A limit of 4.9 lies clearly between two steps, so
    // rounding cannot shift the result by a frame.
    kind.minTurningDistance = 4.9f;
    Vector3 point{40, 0, -40};
    auto missile = launch(raider, {}, {0, 0, 100}, kind);
    missile->setTargetPoint(point);
    game.runFrames(11);
    EXPECT_EQ(missile->transform().forward(), forward);
    game.runFrames(1);
    // One step of turning at 3 radians a second is 0.05 radians, about 2.9 degrees.
    EXPECT_NEAR(angleBetween(missile->transform().forward(), forward), glm::degrees(3.f / 60), 0.05f);
    ASSERT_TRUE(game.runUntil([&] { return missile->isDeadOrDestroyed(); }, 5));
    // The missile moves 0.5 a frame, so it cannot be expected to stop closer than one step.
    EXPECT_LE(distance(missile->transform().position(), point), 0.5f);

    auto generous = launch(raider, {}, {0, 0, 100});
    // Ends 20 units early, at z 80 instead of 100.
    generous->targetErrorMargin = 20;
    ASSERT_TRUE(game.runUntil([&] { return generous->isDeadOrDestroyed(); }, 5));
    EXPECT_NEAR(generous->transform().position().z, 80, 1);
}

TEST_F(ProjectileTest, FindsWhatLiesWithinItsTurn) {
    // At speed 30 and 3 radians a second the tightest circle has a radius of 10, so it spans 0 to
    // 20 on the x axis. These points lie inside it, where a missile that kept its speed and full
    // turn would circle for good.
    for (float aside : {3.f, 10.f, 17.f}) {
        auto missile = launch(raider, {}, {0, 0, 100});
        missile->setTargetPoint(Vector3{aside, 0, 0});
        EXPECT_TRUE(game.runUntil([&] { return missile->isDeadOrDestroyed(); }, 5)) << aside;
    }
}

TEST_F(ProjectileTest, RisesToAShipOverItsPointOrFollowsItsTarget) {
    // The ship floats 20 above the target point, so a level flight would pass below it.
    auto& high = unit(Faction::Friendly, {0, 20, 100});
    runToEnd(launch(raider, {}, {0, 0, 100}));
    EXPECT_EQ(lost(high), 100);

    auto homing = launch(raider, {}, {0, 0, 100});
    homing->setTargetPoint({});
    // The target takes precedence over the point at the origin, and it is followed when it moves
    // during the flight.
    homing->targetTransform = high.object();
    game.runFrames(60);
    high.transform().setPosition({80, 0, 60});
    runToEnd(homing);
    EXPECT_EQ(lost(high), 200);
}

TEST_F(ProjectileTest, PassesThroughItsOwnShipAndThroughOthersUntilItIsArmed) {
    Projectile kind = plainMissile();
    kind.minArmingDistance = 30;
    // Three ships in line: the first stands at 15, before the missile is armed at 30; the second
    // has fired it and is passed although it is armed by then; the third is hit.
    auto &early = unit(Faction::Friendly, {0, 0, 15}), &own = unit(Faction::Enemy, {0, 0, 50}),
         &late = unit(Faction::Friendly, {0, 0, 85});
    runToEnd(launch(own, {}, {0, 0, 200}, kind));
    EXPECT_EQ(lost(early), 0);
    EXPECT_EQ(lost(own), 0);
    EXPECT_EQ(lost(late), 100);
}

TEST_F(ProjectileTest, ItsBlastHitsAHullThatItEnteredUnarmed) {
    Projectile kind = plainMissile();
    // The hull around z 20 begins before 19, so the missile is inside it when it arms and no new
    // contact follows. The damage has to come from the blast at its target point.
    kind.minArmingDistance = 19;
    auto& near = unit(Faction::Friendly, {0, 0, 20});
    runToEnd(launch(raider, {}, {0, 0, 20}, kind));
    EXPECT_EQ(lost(near), 100);
}

TEST_F(ProjectileTest, HurtsNeutralsInFullWhoeverFiresIt) {
    auto& neutral = unit(Faction::Enemy, {0, 0, 60});
    // Joins the neutrals only after its creation. Both sides then do the full 100, unlike the
    // reduced blast damage among a side's own ships.
    neutral.setFaction(Faction::Neutral);
    runToEnd(launch(flagship, {}, {0, 0, 60}));
    EXPECT_EQ(lost(neutral), 100);
    runToEnd(launch(raider, {}, {0, 0, 60}));
    EXPECT_EQ(lost(neutral), 200);
}

TEST_F(ProjectileTest, NeedsNoShipToBeSomebodys) {
    auto &hostile = unit(Faction::Enemy, {0, 0, 60}), &own = unit(Faction::Friendly, {0, 0, 90});
    // The owner is a side and a number, without a ship. The number is that of the hostile ship at
    // 60, so the missile flies through it and reaches the friendly one at 90.
    MissileLaunch strike{.projectile = plainMissile(),
                         .owner = MissileOwner(Faction::Friendly, hostile.object().number()),
                         .targetPoint = Vector3{0, 0, 90}};
    Handle<ProjectileController> missile = spawner.spawnProjectile(strike);
    EXPECT_EQ(spawner.getAllPlayerProjectiles(), std::vector{missile.get()});
    runToEnd(missile);
    EXPECT_EQ(lost(hostile), 0) << "it never hits who has fired it";
    EXPECT_EQ(lost(own), 100) << "an ally is not the player";
    EXPECT_EQ(tracking->session.damageDealt, 100);
}

TEST_F(ProjectileTest, OneThatSplitsFliesOnAndEndsOnceMore) {
    auto &met = unit(Faction::Friendly, {0, 0, 40}), &behind = unit(Faction::Friendly, {0, 0, 80});
    Projectile kind = plainMissile();
    kind.maxLifeTime = 4;
    auto missile = launch(raider, {}, {0, 0, 500}, kind);
    std::vector<float> ends;
    missile->onSpawnExplosionEffect.subscribe(*units, [&] {
        ends.push_back(missile->transform().position().z);
        // Deferred, so that the call comes after the running event and not inside it. A missile
        // that has already hit must take it without another end; the third entry comes from its
        // age alone, at about 4 x 30 = 120.
        if (ends.size() == 2) after(*units, 0, [&] { missile->explodeAndFlyOn(); });
    });
    game.runFrames(30);
    // After 30 frames the missile is at 15. This shows an explosion there but leaves it flying and
    // able to hit the next ship.
    missile->explodeAndFlyOn();
    EXPECT_FALSE(missile->isDeadOrDestroyed());
    runToEnd(missile);
    ASSERT_EQ(ends.size(), 3u);
    EXPECT_NEAR(ends[0], 15, 1);
    EXPECT_NEAR(ends[1], 40 - met.extent().z, 3);
    EXPECT_GT(ends[2], 110) << "unseen, until its time was up";
    EXPECT_EQ(lost(met), 100);
    EXPECT_EQ(lost(behind), 0);
}

TEST_F(ProjectileTest, ThePartsOfAClusterGoToWhereItFliesWhenTheyLeaveIt) {
    const Projectile& kind = *Projectile::named("player_missile_cluster");
    auto missile = launch(raider, {}, {0, 0, 400}, kind);
    // The acceleration rising above that of its kind shows that the cluster has entered its next
    // phase, while its parts are still to come. Moving the target now tells whether they use the
    // new point or the old one.
    ASSERT_TRUE(game.runUntil([&] { return missile->projectile.acceleration > kind.acceleration; }, 5));
    const Vector3 elsewhere{200, 0, 300};
    missile->setTargetPoint(elsewhere);
    const auto& flying = WeaponSpawnController::current().projectiles();
    ASSERT_TRUE(game.runUntil([&] { return flying.size() > 1; }, 5));
    EXPECT_LT(distance(flying.back()->targetPoint(), elsewhere), 2 * kind.explosionRadius);
}

TEST_F(ProjectileTest, TheBlastOfOneThatWasShotDownIsSeenWhenItHitsSomebody) {
    Projectile kind = plainMissile();
    kind.explosionRadius = 25;
    auto& victim = unit(Faction::Friendly, {0, 0, 40});
    // The first place is far from the victim, the second 25 units from its centre, so that the
    // blast reaches its hull. Shot down alone, the missile gives only the first sound; with
    // somebody in range the explosion follows within five frames.
    for (auto [place, isHeard] : {std::pair{Vector3{200, 0, 0}, false}, {Vector3{0, 0, 15}, true}}) {
        auto missile = launch(raider, place, place + forward * 100.f, kind);
        game.runFrames(1);
        int before = game.sound.find(missile->explosionSound);
        missile->receiveDamage(1000);
        // The number found changes when the sound is played anew, which is how the test tells one
        // playing from the next.
        int sparks = game.sound.find(missile->explosionSound);
        EXPECT_NE(sparks, before);
        game.runFrames(5);
        EXPECT_EQ(game.sound.find("Sound/missile_standard_explosion") != sparks, isHeard);
    }
    EXPECT_EQ(lost(victim), 100);
}

TEST_F(ProjectileTest, BurstsOnARock) {
    game.scene().instantiate("obstacle", {.position = {0, 0, 40}});
    auto& behind = unit(Faction::Friendly, {0, 0, 80});
    runToEnd(launch(raider, {}, {0, 0, 80}));
    EXPECT_EQ(lost(behind), 0);
}

TEST_F(ProjectileTest, ItsBlastHitsEverybodyInItOnceAndItsOwnSideLightly) {
    Projectile kind = plainMissile();
    kind.explosionRadius = 25;
    for (auto [difficulty, ownLoss] : {std::pair{MissionDifficulty::Normal, 5.f}, {MissionDifficulty::Hard, 100.f}}) {
        mission->missionConfig.difficulty = difficulty;
        // Around the point at z 60 the blast reaches 25: the two ships beside it are about 16
        // away, the last about 40. The ship in the centre is both struck and inside the blast but
        // loses 100 once.
        std::map<ShipController*, float> losses{{&unit(Faction::Friendly, {0, 0, 60}), 100},
                                                {&unit(Faction::Friendly, {15, 0, 55}), 100},
                                                {&unit(Faction::Enemy, {-15, 0, 55}), ownLoss},
                                                {&unit(Faction::Friendly, {40, 0, 55}), 0}};
        runToEnd(launch(raider, {}, {0, 0, 60}, kind));
        for (auto [ship, loss] : losses) {
            EXPECT_EQ(lost(*ship), loss) << ship->transform().position().x;
            // Removed so that the next difficulty starts with fresh ships and nobody in the way.
            ship->object().destroy();
        }
    }
}

TEST_F(ProjectileTest, FightersSlipPastMissilesThatAreNotAfterThemButNotPastBlasts) {
    Projectile kind = plainMissile();
    kind.explosionRadius = 25;
    // The first fighter is on the path and also only 20 from the target point, inside the blast
    // radius of 25. It must still lose nothing, while the one beside the point is hit by the same
    // blast.
    auto &crossed = unit(Faction::Friendly, {0, 0, 40}), &beside = unit(Faction::Friendly, {15, 0, 60});
    crossed.unitType = beside.unitType = UnitType::Fighter;
    runToEnd(launch(raider, {}, {0, 0, 60}, kind));
    EXPECT_EQ(lost(crossed), 0);
    EXPECT_EQ(lost(beside), 100);

    auto hunter = launch(raider, {}, {0, 0, 60}, kind);
    hunter->targetTransform = crossed.object();
    runToEnd(hunter);
    EXPECT_EQ(lost(crossed), 100) << "this one is after it";
}

TEST_F(ProjectileTest, MissilesOfTwoSidesWearEachOtherDown) {
    Projectile weak = plainMissile(), strong = plainMissile();
    weak.maxHitPoints = 10;
    strong.maxHitPoints = 30;
    // The two close at 60 units a second from 40 apart and meet after about 40 frames. The weak
    // missile is used up, while the strong one keeps 10 of its 30 points.
    auto first = launch(flagship, {}, {0, 0, 200}, weak), second = launch(raider, {0, 0, 40}, {0, 0, -200}, strong);
    // It meets the strong one near z -10 after 100 frames. The 105 frames run in all end after
    // that, but before the 110 it needs to its own target point.
    auto third = launch(raider, {0, 0, -60}, {0, 0, -5}, weak);
    game.runFrames(60);
    EXPECT_FALSE(first);
    EXPECT_EQ(second->currentHitPoints(), 10);
    EXPECT_EQ(tracking->session.projectilesIntercepted, 1);
    game.runFrames(45);
    EXPECT_EQ(second->currentHitPoints(), 10) << "it has passed one of its own side";
    EXPECT_EQ(third->currentHitPoints(), 10);
}

TEST_F(ProjectileTest, HitsInARowAreAComboThatAMissEnds) {
    auto& weapons = PlayerWeaponController::current();
    Projectile wide = plainMissile(), uncounted = plainMissile();
    wide.explosionRadius = 25;
    uncounted.countAsCombo = false;
    // The second missile sinks both: that is a hit, too.
    for (Vector3 place : {Vector3{0, 0, 60}, {15, 0, 55}}) unit(Faction::Enemy, place).setHitPoints(150);
    // Each blast strikes two ships but counts as one hit, so the combo is 2 and not 4.
    for (int i = 0; i < 2; ++i) runToEnd(launch(flagship, {}, {0, 0, 60}, wide));
    // Neither this miss, whose kind does not count, nor the next, which is an ally's, may break
    // the combo. The player's own miss further down does, while the session keeps the best value.
    runToEnd(launch(flagship, {}, {0, 0, -30}, uncounted));
    runToEnd(launch(unit(Faction::Friendly, {100, 0, 0}), {}, {0, 0, -30}));
    EXPECT_EQ(weapons.comboCount(), 2);
    runToEnd(launch(flagship, {}, {0, 0, -30}));
    EXPECT_EQ(weapons.comboCount(), 0);
    EXPECT_EQ(tracking->session.maxComboCount, 2);
    EXPECT_EQ(tracking->session.projectileHits, 2);
}

TEST_F(ProjectileTest, ThoseInFlightAreKnownBySideAndCanAllBeEnded) {
    using Missiles = WeaponSpawnController::Missiles;
    auto from = [&](ShipController& owner, float x) { return launch(owner, {x, 0, 0}, {x, 0, 200}).get(); };
    auto *far = from(flagship, 50), *left = from(flagship, -10), *right = from(flagship, 10),
         *enemys = from(raider, 100);
    from(unit(Faction::Friendly, {0, 0, -100}), 0);
    // Sorted by distance from the given point, not by launch: the far one was first. Left and
    // right are equally near and keep their order, and the ally's missile is left out although it
    // is nearest.
    EXPECT_EQ(spawner.findPlayerProjectiles({}), (Missiles{left, right, far}));
    spawner.destroyProjectilesWithTag("Enemy");
    EXPECT_EQ(spawner.getAllEnemyProjectiles(), Missiles{});
    // A destroyed missile stays registered until frames run. The flag includes such ones, which is
    // also why the plain pointer can still be read below.
    EXPECT_EQ(spawner.getAllEnemyProjectiles(true), Missiles{enemys});
    EXPECT_EQ(spawner.getAllPlayerProjectiles().size(), 3u);

    std::string bang = enemys->explosionSound;
    int lastHeard = game.sound.find(bang);
    EXPECT_TRUE(lastHeard);
    // With true the missiles end silently, so the last sound found must stay the one from the
    // tagged destruction above.
    spawner.destroyAllProjectiles(true);
    EXPECT_EQ(game.sound.find(bang), lastHeard);
    game.runFrames(20);
    EXPECT_TRUE(spawner.projectiles().empty());

    const Projectile& cluster = *Projectile::named("player_missile_cluster");
    auto split = launch(flagship, aside, {}, cluster);
    // One cluster is caught in its second phase, the other just after launch. Both have to be
    // ended without releasing their parts, which could otherwise appear seconds later.
    EXPECT_TRUE(game.runUntil([&] { return split->projectile.acceleration > cluster.acceleration; }, 5));
    launch(flagship, otherSide, {}, cluster);
    spawner.destroyAllProjectiles(true);
    for (int second = 0; second < 3; ++second) {
        game.runFrames(60);
        EXPECT_TRUE(spawner.projectiles().empty()) << "no small ones come later";
    }
}

TEST_F(ProjectileTest, AnAreaHoldsHullsMissilesAndRocksOnceEach) {
    auto& near = enemy(record("enemy_raider"), {0, 0, 200});
    auto& wreck = enemy(record("enemy_raider"), {20, 0, 200});
    enemy(record("enemy_raider"), {0, 0, 300});
    // Dead ships are listed apart, so this one must appear among the wrecks and not among the
    // units. The third raider is 100 away, outside the radius of 40.
    wreck.setHitPoints(0);
    auto missile = launch(near, {10, 0, 200}, {10, 0, 400});
    auto& rock = ObstacleController::lay("asteroid_1", {-35, 0, 200}, Faction::Neutral);
    game.runFrames(1);
    const InArea area({0, 0, 200}, 40);
    EXPECT_EQ(area.units, std::vector{&near});
    EXPECT_EQ(area.missiles, std::vector{missile.get()});
    EXPECT_EQ(area.wrecks, std::vector{&wreck});
    EXPECT_EQ(area.obstacles, std::vector{&rock});
    EXPECT_TRUE(area.hostileTo(near).empty());
    EXPECT_EQ(area.onSideOf(near), std::vector{&near});
}

TEST_F(ProjectileTest, WhereAnEnemysIsGoingHasHisColour) {
    for (auto [owner, isRed] : {std::pair{&flagship, false}, {&raider, true}}) {
        Projectile kind = plainMissile();
        kind.prefabName = "player_missile_standard";
        Handle<ProjectileController> missile = spawner.spawnProjectile(
            {.projectile = kind, .owner = *owner, .targetPoint = Vector3(0, 0, 30), .showsCursor = true});
        game.runFrames(1);
        const Vector3 hostile(SideColours::sign(Faction::Enemy, true));
        // The conversion to three components drops the alpha, so rings of different opacity can be
        // compared with the side's colour.
        for (RingRenderer* ring : game.scene().find("missile_cursor")->allInChildren<RingRenderer>())
            EXPECT_EQ(Vector3(ring->colour) == hostile, isRed) << owner->object().name;
        // The cursor has to go with its missile, or the next round would find this one by name.
        runToEnd(missile);
    }
}

TEST_F(ProjectileTest, DebugMarkersShowItsBlastUntilItEnds) {
    auto missile = launch(raider, {}, {0, 0, 30});
    missile->debug = true;
    game.runFrames(10);
    SceneObject* sphere = game.scene().find("debug marker");
    ASSERT_TRUE(sphere);
    Bounds blast = sphere->getInChildren<RingRenderer>()->bounds();
    EXPECT_EQ(blast.centre(), Vector3(0, 0, 30));
    // The sphere's width is twice the blast radius of 3, and it sits at the target point, not at
    // the missile.
    EXPECT_NEAR(blast.size().x, 6, 0.01f);
    runToEnd(missile);
    EXPECT_FALSE(game.scene().find("debug marker"));
}

TEST_F(ProjectileTest, EndsAtAShieldAndVanishesInTheVoid) {
    // The trigger reaches from z 15 to 25, and 60 frames take a missile to 30, so it would be
    // through if the wall did nothing.
    auto wall = [&](float x) -> SceneObject& {
        SceneObject& object = game.scene().create("wall", {.position = {x, 0, 20}});
        auto& shape = object.add<SphereCollider>();
        shape.radius = 5;
        shape.isTrigger = true;
        return object;
    };
    wall(0).add<DestroyOnContact>();
    wall(50).add<DestroyAnyOnContact>();
    auto stopped = launch(raider, {}, {0, 0, 500}), swallowed = launch(raider, {50, 0, 0}, {50, 0, 500}),
         free = launch(raider, {99, 0, 0}, {99, 0, 500});
    game.runFrames(60);
    // The stopped missile may still exist as a dead one or be gone already, so the handle is
    // checked first. The swallowed one has to be gone.
    EXPECT_TRUE(!stopped || stopped->isDeadOrDestroyed());
    EXPECT_FALSE(swallowed);
    EXPECT_FALSE(free->isDeadOrDestroyed());
}

TEST_F(ProjectileTest, AHelmsmanAnswersAnErrorAndItsChange) {
    PIDController answer;
    // The first call sees the error jump from 0 to 10 in 0.02 seconds, a rate of 500, which adds
    // 100 to the error itself. The second sees no change and answers with the error alone.
    EXPECT_NEAR(answer.GetOutput(10, 0.02f), 110, 0.001f);
    EXPECT_NEAR(answer.GetOutput(10, 0.02f), 10, 0.001f);
}

TEST_F(ProjectileTest, ThePointerReachesFartherOverLongWays) {
    // Each limit belongs to the step above it: 124.9 still gives 0.1, but 125 already gives 0.35.
    for (auto [distance, share] :
         {std::pair{124.9f, 0.1f}, {125, 0.35f}, {199.9f, 0.35f}, {200, 0.75f}, {274.9f, 0.75f}, {275, 1}})
        EXPECT_EQ(LockOnProjectileController::pointerShare(distance), share) << distance;
}

TEST_F(ProjectileTest, AMissileIsAimedAheadOfWhoeverMoves) {
    Projectile steady = plainMissile();
    // Movement as slow as 0.05 counts as standing still, and the target's own place comes back
    // exactly.
    EXPECT_EQ(AimBot::calculateIntercept(steady, {}, {0, 0, 90}, {0.05f, 0, 0}), Vector3(0, 0, 90));
    Vector3 ahead = AimBot::calculateIntercept(steady, {}, {0, 0, 90}, {10, 0, 0});
    EXPECT_NEAR(length(ahead) / 30, ahead.x / 10, 0.001f) << "both need the same time";
    steady.initialSpeed = 10;
    steady.acceleration = 10;
    // Speeding up from 10 to 30 takes two seconds and 40 units; the other 60 take two more at full
    // speed.
    EXPECT_NEAR(AimBot::calculateTimeToTarget(steady, 40 + 60), 2 + 2, 0.001f) << "it gathers speed at first";
    // The target flees faster than the missile can fly, so no meeting point exists. The result
    // must still stay within bounds.
    EXPECT_LT(length(AimBot::calculateIntercept(steady, {}, {0, 0, 90}, {0, 0, 100})), 1100) << "nobody catches that";
}

/// Who sees a boat's lamp may stop its engine, but not put out the lamp: one missile does the first, none the other.
TEST_F(ProjectileTest, StopsAnEnemysBoatWithoutSinkingIt) {
    for (const char* kind : {"player_missile_standard", "player_missile_engine_kill"}) {
        Ship ship = record("enemy_raider");
        ship.escapePodChance = 1;
        ship.escapePodCount = 1;
        enemy(ship).setHitPoints(0);
        ASSERT_EQ(game.scene().all<EscapePodController>().size(), 1u);
        Handle<EscapePodController> boat = game.scene().first<EscapePodController>();
        // The boat cannot be harmed at first, and a missile arriving before that hold ends would
        // leave its engine running.
        ASSERT_TRUE(game.runUntil([&] { return !boat->get<ShipController>()->damageOff.held(); }, 30));

        Projectile missile = *Projectile::named(kind);
        // Without chance hits, the damage comes out the same on each run.
        missile.critChance = 0;
        missile.subsystemDmgChance = 1;  // it finds the engines
        const Vector3 place = boat->transform().position();
        launch(flagship, place - forward * 40.f, place, missile);
        ASSERT_TRUE(game.runUntil([&] { return boat && boat->canBePickedUp(); }, 6)) << kind;
        // Read after the first missile, so that the comparison shows what the second one does to a
        // boat already stopped.
        const float hull = boat->get<ShipController>()->currentHitPoints();
        runToEnd(launch(flagship, place - forward * 40.f, boat->transform().position(), missile));
        EXPECT_TRUE(boat && boat->get<ShipController>()->currentHitPoints() == hull) << kind;
        // The next kind expects to find exactly one boat in the scene.
        boat->object().destroy();
    }
}
