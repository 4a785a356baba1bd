/*
 * Lays mines, traps and gas pockets near ships and checks what wakes them, how long they warn and
 * whom they hurt. Many tests lay a mine with fixed numbers through mine(), run the game up to its
 * blast with untilBlast(), and then read what the ships have lost. Laid things are mostly kept in
 * handles, because a blast can remove them while the test still asks about them. Whose side a trap
 * is on follows the tag of its object, which some tests change while the game runs.
 */
#include "abilities/effects/emp_pulse.h"
#include "battle/field/gas_pocket_trap_controller.h"
#include "battle/field/proximity_mine_controller.h"
#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/effects/effect.h"
#include "engine/effects/picture.h"
#include "engine/physics/rigid_body.h"
#include "tests/weapons/weapons_fixture.h"

/// What lies on the ice and waits.
struct TrapsTest : WeaponsTest {
    // These numbers replace those of the prefab, so that results are exact: 100 damage without any
    // spread, no homing, so it stays where it was laid, and 2.5 seconds of warning. Assigning the
    // whole obstacle also puts each field not named here back to its default.
    Handle<ProximityMineController> mine(Vector3 place, Faction side = Faction::Enemy, const char* kind = "mine") {
        auto& mine = static_cast<ProximityMineController&>(ObstacleController::lay(kind, place, side));
        mine.obstacle = {.minDamage = 100, .maxDamage = 100, .maxHitPoints = 10};
        mine.homingForwardSpeed = 0;
        mine.triggerDelay = 2.5f;
        return mine;
    }
    /// Seconds until the blast.
    double untilBlast(Handle<ProximityMineController> obstacle) {
        // The subscription is bound to this local scope, because its callback writes to isOver,
        // which does not outlive the call.
        const Scope ear;
        bool isOver = false;
        obstacle->onPrimaryExplosionStart.subscribe(ear, [&] { isOver = true; });
        // Time counts from this call and not from the waking of the mine, so frames run earlier
        // shorten the result.
        double start = game.clock.gameSeconds;
        // ASSERT_TRUE cannot stand in a function that returns a value. After 20 seconds without a
        // blast the test is marked as failed, but goes on.
        EXPECT_TRUE(game.runUntil([&] { return isOver; }, 20));
        return game.clock.gameSeconds - start;
    }
};

TEST_F(TrapsTest, AMineWakesForTheOtherSidesShipsAndHurtsEverybodyNearItOnce) {
    auto &ship = unit(Faction::Friendly, {10, 0, 0}), &enemy = unit(Faction::Enemy, {-10, 0, 0}),
         &far = unit(Faction::Friendly, {90, 0, 0});
    auto waking = mine({});
    // That is 2.5 seconds of warning and 0.1 until the strike; the tolerance covers the time it
    // takes to see the ship.
    EXPECT_NEAR(untilBlast(waking), 2.6, 0.15);
    // Three more seconds would show a second hit, and they let the mine's object disappear.
    game.runFrames(60 * 3);
    EXPECT_EQ(lost(ship), 100);
    EXPECT_EQ(lost(enemy), 100) << "not halved";
    EXPECT_EQ(lost(far), 0);
    EXPECT_FALSE(waking);
}

// There are three groups, far from each other: an enemy mine between an enemy and a neutral ship,
// one beside a fighter, and a friendly mine beside a friendly ship. None may wake.
TEST_F(TrapsTest, AMineLetsItsOwnSideAndSmallThingsPass) {
    unit(Faction::Enemy, {});
    unit(Faction::Neutral, {0, 0, 20});
    auto &fighter = unit(Faction::Friendly, aside), &ship = unit(Faction::Friendly, otherSide);
    fighter.unitType = UnitType::Fighter;
    auto hostile = mine({0, 0, 10}), besideFighter = mine(aside + Vector3{8, 0, 0}),
         ours = mine(otherSide + Vector3{8, 0, 0}, Faction::Friendly);
    game.runFrames(60 * 4);
    for (auto& mine : {hostile, besideFighter, ours}) EXPECT_FALSE(mine->isTriggered());
    // Changing the tag alone turns the mine against the ship beside it. 20 frames are enough to
    // wake it, but far fewer than its 2.5 seconds, so nothing is lost yet.
    ours->object().tag = "Enemy";
    game.runFrames(20);
    EXPECT_TRUE(ours->isTriggered());
    EXPECT_EQ(lost(ship), 0);
}

// The ship is in reach before the mine is armed, so the mine must find those already inside and
// not only those who enter.
TEST_F(TrapsTest, AMineThatIsArmedWithAShipInsideSeesIt) {
    auto sleeping = mine({8, 0, 0});
    sleeping->isArmed = false;
    unit(Faction::Friendly, {});
    game.runFrames(60);
    EXPECT_FALSE(sleeping->isTriggered());
    sleeping->isArmed = true;
    game.runFrames(10);
    EXPECT_TRUE(sleeping->isTriggered());
}

TEST_F(TrapsTest, AMineStrikesATenthOfASecondAfterItsWarningAndLooksAsLargeAsItIs) {
    // One burst of a single particle of size 1 gives exactly one sprite, whose size can be
    // compared.
    const fx::AddedEffects seen(R"({"test_blast": {"particles": [{"burst": 1, "life": 1, "size": 1, "grow": 1}]}})");
    // Each time is the kind's own warning plus the tenth of a second: 1.2 + 0.1 = 1.3 for the
    // plain mine. They are laid directly, since mine() would overwrite the delay.
    for (auto [kind, seconds] : {std::pair{"mine", 1.3}, {"mine_emp", 1.6}, {"mine_old", 2.6}}) {
        auto& waking = static_cast<ProximityMineController&>(ObstacleController::lay(kind, {}, Faction::Enemy));
        auto& ship = unit(Faction::Friendly, {10, 0, 0});
        ASSERT_TRUE(game.runUntil([&] { return waking.isTriggered(); }, 1)) << kind;
        EXPECT_NEAR(untilBlast(waking), seconds, 0.04) << kind;

        waking.explosionEffect = "test_blast";
        // The real blast has just been seen, and its particles would be counted with the test's
        // own.
        game.effects.clear();
        game.effects.watched = true;
        waking.triggerExplosion();
        game.runFrames(2);
        fx::Picture picture;
        game.effects.draw(picture);
        ASSERT_EQ(picture.sprites.size(), 1u) << kind;
        constexpr float metre = 0.4f;
        // Where radius and reach are equal the sprite measures 0.4; a radius twice the reach makes
        // it 0.8.
        EXPECT_NEAR(picture.sprites[0].size, metre * waking.explosionRadius / waking.explosionEffectReach, 0.01f)
            << kind;
        waking.object().destroy();
        ship.object().destroy();
        game.runFrames(1);
    }
}

TEST_F(TrapsTest, WhatIsDisarmedShowsNothingOfItsWatch) {
    auto showsRings = [](const ProximityMineController& mine) {
        return std::ranges::any_of(mine.object().allInChildren<RingRenderer>(Which::All),
                                   [](RingRenderer* ring) { return ring->enabled(); });
    };
    auto sleeping = mine({});
    sleeping->isArmed = false;
    // The last false checks that rings already shown go out again.
    for (bool isArmed : {false, true, false}) {
        sleeping->isArmed = isArmed;
        game.runFrames(2);
        EXPECT_EQ(showsRings(*sleeping), isArmed);
    }
}

TEST_F(TrapsTest, OneMineSetsOffTheNext) {
    auto first = mine({}), second = mine({9, 0, 0});
    unit(Faction::Friendly, {-14, 0, 0});
    // Unarmed, it cannot be woken by the ship, so only the blast of the first mine can set it off.
    second->isArmed = false;
    untilBlast(first);
    EXPECT_NEAR(untilBlast(second), 0, 0.05);
}

TEST_F(TrapsTest, AMineThatIsShotWarnsBeforeItGoesOff) {
    auto shot = mine({});
    auto& shooter = unit(Faction::Friendly, {0, 0, -60});
    launch(shooter, {0, 0, -20}, {0, 0, 40});
    // This turns true as soon as the hit points are gone, while the blast itself is still a second
    // away.
    ASSERT_TRUE(game.runUntil([&] { return shot->isAlreadyDestroyed(); }, 5));
    game.runFrames(2);
    EXPECT_TRUE(game.scene().find("blast_ring"));
    EXPECT_NEAR(untilBlast(shot), 1, 0.1);
    game.runFrames(3);
    EXPECT_FALSE(game.scene().find("blast_ring"));
}

TEST_F(TrapsTest, AMineThatIsShotWhileItBeepsGoesOffAtOnce) {
    auto waking = mine({});
    unit(Faction::Friendly, {12, 0, 0});
    ASSERT_TRUE(game.runUntil([&] { return waking->isTriggered(); }, 1));
    // 10 is all it has. What was left of its 2.5 seconds is dropped, and only the last tenth of a
    // second remains.
    waking->receiveDamage(10);
    EXPECT_NEAR(untilBlast(waking), 0.1, 0.05);
}

TEST_F(TrapsTest, ATrapSparesThoseWhoHaveLaidIt) {
    for (Faction side : {Faction::Friendly, Faction::Enemy}) {
        auto& trap = static_cast<TrapController&>(ObstacleController::lay("trap_missile", {}, side));
        auto& own = unit(side, {0, 0, 30});
        game.runFrames(20);
        EXPECT_FALSE(trap.isTriggered()) << nameOf(side);
        // The ship stays where it is. Only the side of the trap and the flag below change, so
        // these must be what wakes it.
        trap.object().tag = tagOf(side == Faction::Enemy ? Faction::Friendly : Faction::Enemy);
        trap.enemyCanTrigger = true;
        game.runFrames(20);
        EXPECT_TRUE(trap.isTriggered()) << nameOf(side);
        trap.object().destroy();
        own.object().destroy();
        game.runFrames(1);
    }
}

TEST_F(TrapsTest, AMineFollowsWhoeverHasWokenIt) {
    auto hunter = mine({});
    hunter->homingForwardSpeed = 20;
    hunter->triggerDelay = 1;
    hunter->detectionRadius = 40;
    // Without drag the way is simply speed times time: 20 * (1 + 0.1) = 22 towards the ship at 38.
    hunter->require<RigidBody>().drag = 0;
    unit(Faction::Friendly, {0, 0, 38});
    untilBlast(hunter);
    EXPECT_NEAR(hunter->transform().position().z, 22, 1);
}

TEST_F(TrapsTest, AnEmpShutsShipsDownAndGivesEachBackWhenTheLastOneEnds) {
    auto &ship = player(record("player_orca")), &other = unit(Faction::Enemy, {0, 0, 40});
    auto first = mine({12, 0, 0}, Faction::Enemy, "mine_emp");
    const float disabled = first->explosionDuration - 0.1f;
    std::vector<double> notices;
    BattleNews::current().onNotice.subscribe(ship, [&](auto&, double seconds) { notices.push_back(seconds); });
    untilBlast(first);
    game.runFrames(1);
    EXPECT_FALSE(ship.behaviorsEnabled());
    EXPECT_TRUE(other.behaviorsEnabled());
    EXPECT_TRUE(BattleView::current().displaysOff.held());
    EXPECT_EQ(lost(ship), 100);
    EXPECT_EQ(notices, std::vector<double>{disabled}) << "the player is told for as long as it lasts";
    game.runFrames(60);
    EXPECT_FALSE(BattleView::current().displaysOff.held()) << "long before the ship";
    // The second pulse starts about a second after the first. The checks below need a first pulse
    // of between 2 and 4 seconds: shorter than 4, so that the second still holds the ship, and
    // longer than 2, so that two more seconds outlast it.
    EmpPulse{.radius = 20, .disableTime = 4}.strike({&ship});
    // The mine goes while its pulse still lasts, so the ship's release may not depend on it.
    first->object().destroy();
    game.runFrames(int(60 * disabled));
    EXPECT_FALSE(ship.behaviorsEnabled()) << "the second pulse still holds it";
    game.runFrames(60 * 2);
    EXPECT_TRUE(ship.behaviorsEnabled());
    EXPECT_FALSE(ship.damageOff.held());
}

TEST_F(TrapsTest, GasBurnsWhenAShipDiesInItOrAMissileIsAimedAtIt) {
    for (bool byMissile : {true, false}) {
        // The second round is fought 200 away from the first, clear of what that one left behind.
        auto& gas = static_cast<GasPocketTrapController&>(
            ObstacleController::lay("gas_pocket", {0, 0, byMissile ? 0.f : 200.f}, Faction::Neutral));
        Vector3 place = gas.transform().position();
        gas.obstacle = {.minDamage = 100, .maxDamage = 100};
        auto &inside = unit(Faction::Friendly, place + Vector3{-8, 0, 0}), &doomed = unit(Faction::Enemy, place);
        game.runFrames(60);
        EXPECT_FALSE(gas.isAlreadyDestroyed()) << "it does not mind ships";
        if (byMissile) launch(doomed, place + Vector3{0, 0, 60}, place + Vector3{0, 0, 15});
        else doomed.setHitPoints(0);
        ASSERT_TRUE(game.runUntil([&] { return gas.isAlreadyDestroyed(); }, 5));
        // The ship's own explosion must not add to the 100 points that the gas takes.
        doomed.explosionRadius = 0;
        game.runFrames(30);
        EXPECT_EQ(lost(inside), 100) << "once";
        if (byMissile) EXPECT_EQ(lost(doomed), 50) << "enemies take half";
        game.runFrames(60 * 8);
    }
}

TEST_F(TrapsTest, AMissileBurstsOnATrapAndNotBesideIt) {
    auto& shooter = unit(Faction::Friendly, aside);
    for (const char* kind : {"trap_missile", "trap_grapple"})
        for (auto [beside, isHit] : {std::pair{1.f, true}, {4.f, false}}) {
            auto& trap = ObstacleController::lay(kind, {}, Faction::Enemy);
            game.runFrames(1);
            const float whole = trap.currentHitPoints();
            auto missile = launch(shooter, {beside, 0, 60}, {beside, 0, -60});
            // It ends when the missile has burst, or when it is 10 past the trap and can no longer
            // hit it.
            game.runUntil([&] { return !missile || missile->transform().position().z < -10; }, 5);
            EXPECT_EQ(trap.currentHitPoints() < whole, isHit) << kind << ", " << beside;
            if (missile) missile->object().destroy();
            trap.object().destroy();
            game.runFrames(1);
        }
}

// After three seconds only the ship at 40 is slowed, not the one at 55. Six seconds later it has
// been pulled in to less than 36 and is free again, and the arm is gone.
TEST_F(TrapsTest, AnAnchorDrawsTheNearestShipIn) {
    auto &prey = unit(Faction::Friendly, {0, 0, 40}), &farther = unit(Faction::Friendly, {0, 0, -55});
    ObstacleController::lay("trap_grapple", {}, Faction::Enemy);
    game.runFrames(60 * 3);
    EXPECT_LT(prey.buff(BuffType::ForwardSpeed), 0.7f);
    EXPECT_NEAR(farther.buff(BuffType::ForwardSpeed), 1, 0.01f);
    game.runFrames(60 * 6);
    EXPECT_LT(prey.transform().position().z, 36);
    EXPECT_NEAR(prey.buff(BuffType::ForwardSpeed), 1, 0.01f) << "it lets go";
    EXPECT_EQ(game.scene().find("claw_arm"), nullptr);
}

TEST_F(TrapsTest, ABoxFiresAtWhereItsTargetWas) {
    auto& target = unit(Faction::Friendly, {0, 0, 40});
    ObstacleController::lay("trap_missile", {}, Faction::Enemy);
    game.runFrames(30);
    // The box has had half a second to see its target. Its missiles must still fly, each to a
    // point within 27 of where the ship was.
    target.object().destroy();
    ASSERT_TRUE(game.runUntil([&] { return game.scene().all<ProjectileController>().size() >= 3; }, 5));
    for (ProjectileController* missile : game.scene().all<ProjectileController>()) {
        EXPECT_LT(distance(missile->targetPoint(), {0, 0, 40}), 27);
        EXPECT_EQ(missile->faction(), Faction::Enemy);
    }
}
