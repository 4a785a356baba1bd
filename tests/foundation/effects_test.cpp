/*
 * Checks how long things last: objects that end by time or by leaving an area, and explosions made
 * of several effects. The tests set up components on real objects, run frames at sixty a second
 * and look through handles, which turn false once their object is destroyed. The last test
 * compares the measures taken over a tree of effect players with the numbers of the effects
 * themselves, then plays, stops and clears it.
 */
#include "engine/effects/effect.h"
#include "engine/effects/effect_player.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/effects/destroy_by_boundary.h"
#include "foundation/effects/destroy_by_time.h"
#include "foundation/effects/particle_system_extensions.h"
#include "tests/engine/recorder.h"

struct LifetimeTest : EngineTest {
    void run(double seconds) { game.runFrames(int(std::lround(seconds * 60))); }
};

TEST_F(LifetimeTest, AnObjectEndsWhenItsTimeIsUp) {
    // The result must be the same whether the time is counted in frames, late frames or physics
    // steps.
    for (UpdateMode mode : {UpdateMode::Frame, UpdateMode::LateFrame, UpdateMode::PhysicsStep}) {
        Handle<SceneObject> mark = game.scene().create("mark");
        auto& time = mark->add<DestroyByTime>();
        time.maxLifeTime = 2;
        time.updateMode = mode;
        int told = 0;
        time.onDestroyByTime.subscribe(time, [&] { ++told; });
        run(1);
        mark->setActive(false);
        // Five seconds are far more than the limit of 2, so the mark survives only if inactive
        // time does not count. With 0.9 more it stands at 1.9.
        run(5);
        mark->setActive(true);
        run(0.9);
        EXPECT_TRUE(mark) << "time does not pass while it is inactive";
        // Counting starts anew, so the mark lives through another 1.9 seconds and ends in the 0.2
        // after them.
        time.reset();
        run(1.9);
        EXPECT_TRUE(mark);
        run(0.2);
        EXPECT_FALSE(mark);
        EXPECT_EQ(told, 1);
    }
}

TEST_F(LifetimeTest, TimeMayOnlyBeToldAgainAndAgain) {
    auto& time = game.scene().create("shot").add<DestroyByTime>();
    time.maxLifeTime = 0.5f;
    // The object is not destroyed. The count starts again after each call, so 2 seconds of 0.5
    // each make 4 calls.
    time.callbackOnly = true;
    int told = 0;
    time.onDestroyByTime.subscribe(time, [&] { ++told; });
    run(2);
    EXPECT_EQ(told, 4);
    // Scaled time stands still and adds no calls; unscaled time then adds another 4.
    game.clock.normalScale = 0;
    run(2);
    EXPECT_EQ(told, 4);
    time.useUnscaledTime = true;
    run(2);
    EXPECT_EQ(told, 8);
}

TEST_F(LifetimeTest, WhatLeavesThePlayAreaIsGone) {
    // Created inactive and switched on when complete, so that the box already has its size and is
    // a trigger when it starts to work.
    SceneObject& area = game.scene().create("area", {.active = false});
    auto& box = area.add<BoxCollider>();
    box.size = {100, 100, 100};
    box.isTrigger = true;
    auto& boundary = area.add<DestroyByBoundary>();
    area.setActive(true);
    auto rock = [&] {
        SceneObject& rock = game.scene().create("rock", {.active = false});
        // Kinematic, so that it moves only where the test puts it.
        rock.add<RigidBody>().kinematic = true;
        rock.add<SphereCollider>();
        rock.setActive(true);
        // The rock spends some frames inside the area first, since it can only leave where it has
        // been.
        run(0.1);
        return Handle(rock);
    };
    Handle<SceneObject> leaves = rock(), stays = rock();
    // The box reaches 50 to each side of the origin, so 60 is outside and 45 inside.
    leaves->transform.setPosition({60, 0, 0});
    stays->transform.setPosition({45, 0, 0});
    run(0.1);
    EXPECT_FALSE(leaves);
    EXPECT_TRUE(stays);
    // A disabled boundary lets things leave without destroying them.
    boundary.setEnabled(false);
    stays->transform.setPosition({60, 0, 0});
    run(0.1);
    EXPECT_TRUE(stays);
}

TEST_F(LifetimeTest, AnExplosionOfSeveralEffectsIsTimedAsOne) {
    game.templates.add(
        "blast",
        R"({ "components": { "EffectPlayer": { "effect": "explosion_1", "playsOnEnable": false } }, "children": {
        "late": { "components": { "EffectPlayer": { "effect": "ship_death_2", "playsOnEnable": false, "speed": 2 } } },
        "spare": { "active": false, "components": { "EffectPlayer": { "effect": "nuke", "playsOnEnable": false } } } } })");
    const SceneObject& blast = game.templates.get("blast");
    // Expected values are worked out from the effects, so the test holds when their data is tuned.
    const fx::Effect &early = fx::effect("explosion_1"), &late = fx::effect("ship_death_2");
    using namespace ParticleSystemExtensions;
    // At speed 2 all times of the late effect are halved. The inactive spare counts for nothing,
    // in this and the next two measures.
    EXPECT_FLOAT_EQ(getMaxDelayInChildren(blast), late.moment / 2);
    EXPECT_FLOAT_EQ(getMaxDurationInChildren(blast), std::max(early.length, (late.length - late.moment) / 2));
    EXPECT_FLOAT_EQ(getMaxLifetimeInChildren(blast), std::max(early.fading, late.fading / 2));

    SceneObject& object = game.scene().instantiate("blast");
    EXPECT_FALSE(isPlaying(object));
    play(object);
    // Stops a tenth of a second before the longest delay and the longest duration are over, when
    // something must still be playing.
    run(getMaxDelayInChildren(object) + getMaxDurationInChildren(object) - 0.1);
    EXPECT_TRUE(isPlaying(object));
    // Stopping ends the playing at once but leaves what is already in the picture; only clear
    // removes that.
    stop(object);
    EXPECT_FALSE(isPlaying(object));
    EXPECT_TRUE(isVisible(object));
    clear(object);
    EXPECT_FALSE(isVisible(object));
}
