/*
 * Plays effects in a game that is stepped frame by frame, and checks when they end, what they
 * leave behind and where their particles are. The fixture adds four small effects with round
 * numbers to those of the game, so that the expected frame counts can be worked out by hand at 60
 * frames a second. Tests start an effect by game.effects.play, which yields a number to ask about
 * it later, or through an EffectPlayer on an object, and see the sprites and ribbons by drawing
 * into an fx::Picture.
 */
#include "engine/effects/effect.h"
#include "engine/effects/effect_player.h"
#include "engine/effects/picture.h"
#include "recorder.h"

struct EffectsTest : EngineTest {
    // Unwatched effects make no particles, and many tests here count or draw them.
    EffectsTest() { game.effects.watched = true; }
    // Runs before the members go, so no effect is still playing when the added ones are taken
    // away.
    ~EffectsTest() override { game.effects.clear(); }

    // Must stand before added: members are initialised in this order, so the list has the game's
    // own effects and none of the test's.
    std::vector<std::string> ofTheGame = fx::effectNames();
    fx::AddedEffects added{R"({
        "test_burst": {"moment": 0.5, "particles": [{"burst": 10, "life": 1, "speed": 5}]},
        "test_late": {"particles": [{"delay": 0.5, "burst": 10, "life": 1, "speed": 5}]},
        "test_flame": {"lasting": true, "particles": [{"burst": 1, "life": 0, "out": 0.5}, {"rate": 60, "life": [0.5, 1]}]},
        "test_trail": {"lasting": true, "ribbons": [{"name": "trail", "life": 0.5}]}
    })"};

    EffectPlayer& player(const std::string& effect) {
        // Inactive at first, so that the name is in place before the player is switched on.
        SceneObject& object = game.scene().create(effect, {.position = {10, 0, 0}, .active = false});
        auto& player = object.add<EffectPlayer>();
        player.effect = effect;
        object.setActive(true);
        return player;
    }
    fx::Picture picture() {
        fx::Picture picture;
        game.effects.draw(picture);
        return picture;
    }
};

TEST_F(EffectsTest, EveryEffectOfTheGameEndsInItsTime) {
    for (auto& name : ofTheGame) {
        const fx::Effect& effect = fx::effect(name);
        int number = game.effects.play(name, {.velocity = {0, 0, 40}, .speed = 4}), most = 0;
        auto watch = [&](double seconds) {
            for (double end = game.clock.gameSeconds + seconds; game.clock.gameSeconds < end; game.runFrames(1))
                most = std::max(most, game.effects.particleCount());
        };
        if (effect.lasting) {
            watch(1);
            game.effects.stop(number);
        }
        // At speed 4 an effect needs a quarter of its length; a lasting one gets this time after
        // it was stopped.
        watch(effect.length / 4 + 0.1);
        EXPECT_FALSE(game.effects.alive(number)) << name;
        EXPECT_EQ(game.effects.particleCount(), 0) << name;
        EXPECT_TRUE(most > 0 || !effect.ribbons.empty()) << name;
    }
}

TEST_F(EffectsTest, UnwatchedTheyMakeNothingAndEndInTheSameFrame) {
    auto framesOf = [&](const std::string& name, bool watched) {
        game.effects.watched = watched;
        SceneObject& carrier = game.scene().create("carrier");
        int number = game.effects.play(name, {.on = carrier}), frames = 0;
        for (; game.effects.alive(number); ++frames) {
            // Ends the lasting flame, which would otherwise keep this loop going for good.
            if (frames == 20) carrier.destroy();
            game.runFrames(1);
            EXPECT_TRUE(watched || game.effects.particleCount(number) == 0);
        }
        return frames;
    };
    for (const char* name : {"test_burst", "test_late", "test_flame"})
        EXPECT_EQ(framesOf(name, false), framesOf(name, true)) << name;
}

TEST_F(EffectsTest, RunOnTheirOwnClockAndSpeed) {
    struct Case {
        Timeline timeline;
        float speed, gameSpeed;
        int frames;
    };
    // The burst lives one second, or 60 frames. Half the game speed makes that 120, double its own
    // speed 30, and on real time a stopped game does not matter.
    for (Case c : {Case{Timeline::Game, 1, 1, 60},
                   {Timeline::Game, 1, 0.5f, 120},
                   {Timeline::Game, 2, 1, 30},
                   {Timeline::Real, 1, 0, 60}}) {
        game.clock.normalScale = c.gameSpeed;
        int number = game.effects.play("test_burst", {.speed = c.speed, .timeline = c.timeline});
        int frames = 0;
        // The limit turns an effect that fails to end into a wrong count and not an endless loop.
        for (; game.effects.alive(number) && frames < 1000; ++frames) game.runFrames(1);
        EXPECT_NEAR(frames, c.frames, 1);
    }
    game.clock.normalScale = 0;
    int number = game.effects.play("test_burst", {});
    game.runFrames(200);
    EXPECT_TRUE(game.effects.playing(number)) << "time stands still";
}

TEST_F(EffectsTest, APlayerFollowsItsObjectAndFadesWithIt) {
    for (auto& [name, end] : std::map<std::string, std::function<void(EffectPlayer&)>>{
             {"stopped", [](EffectPlayer& p) { p.stop(); }},
             {"disabled", [](EffectPlayer& p) { p.setEnabled(false); }},
             {"inactive", [](EffectPlayer& p) { p.object().setActive(false); }},
             {"destroyed", [](EffectPlayer& p) { p.object().destroy(); }},
         }) {
        EffectPlayer& flame = player("test_flame");
        game.runFrames(60);
        flame.transform().jumpTo({50, 0, 0}, {});
        game.runFrames(1);
        // At 60 particles a second living 0.75 seconds on average there are about 45.
        ASSERT_GT(picture().sprites.size(), 30u);
        EXPECT_EQ(picture().sprites[0].position, Vector3(50, 0, 0)) << "the flame itself";
        EXPECT_TRUE(flame.playing());
        end(flame);
        game.runFrames(2);
        EXPECT_GT(picture().sprites.size(), 20u) << name << ": what flies, flies on";
        // With the two frames before, 64 have passed since the end, more than the longest life of
        // one second.
        game.runFrames(62);
        EXPECT_EQ(picture().sprites.size(), 0u) << name;
    }
}

/// While the screen shows several pictures for each frame, and in slow motion.
TEST_F(EffectsTest, ATrailNeverBeginsAheadOfItsMissile) {
    Recorder& missile = game.scene().create("missile").add<Recorder>();
    missile.inStep = [&] { missile.transform().move({0, 0, 1}); };
    game.effects.play("test_trail", {.on = missile.object()});
    size_t pictures = 0;
    game.draw = [&] {
        for (const fx::RibbonLine& line : picture().ribbons) {
            // Counts what was really compared, since a picture without a ribbon proves nothing;
            // 200 pictures are drawn in all.
            ++pictures;
            const float head = missile.transform().drawn().position.z;
            for (const fx::RibbonPoint& point : line.points) EXPECT_LE(point.position.z, head + 0.001f);
        }
    };
    Scope slow;
    for (float speed : {1.f, 0.2f}) {
        game.clock.scale.hold(slow, speed);
        // Five pictures for two steps at full speed, and far more for a step in slow motion.
        for (int i = 0; i < 100; ++i) game.advance(Clock::frameSeconds * 0.4);
    }
    EXPECT_GT(pictures, 150);
}

TEST_F(EffectsTest, AnExplosionOutlivesWhatExplodes) {
    SceneObject& ship = game.scene().create("ship", {.position = {10, 0, 0}});
    int blast = game.effects.play("test_late", {.on = ship}), fire = game.effects.play("test_flame", {.on = ship});
    game.runFrames(20);
    // The burst is due at frame 30, ten frames after its ship is gone. It must still come, and
    // near x = 10, where the ship was.
    ship.destroy();
    game.runFrames(20);
    EXPECT_GT(game.effects.particleCount(blast), 5);
    EXPECT_NEAR(picture().sprites.back().position.x, 10, 4);
    EXPECT_FALSE(game.effects.playing(fire));
}

TEST_F(EffectsTest, WhatIsLeftOfAHiddenMarkStaysHidden) {
    EffectPlayer& mark = player("test_flame");
    mark.object().layer = 13;
    game.runFrames(60);
    mark.object().destroy();
    game.runFrames(2);
    fx::Picture film;
    // The object is gone by now, so its particles must have kept the layer themselves.
    film.isHidden[13] = true;
    game.effects.draw(film);
    EXPECT_TRUE(film.sprites.empty());
    EXPECT_FALSE(picture().sprites.empty());
}

TEST_F(EffectsTest, APlayerTellsItsMomentAndItsEnd) {
    std::string told;
    EffectPlayer& burst = player("test_burst");
    double start = game.clock.gameSeconds;
    auto note = [&](char what) {
        // Tells the time since the start in tenths of a second: the moment at 0.5 gives m5, the
        // end at 1 gives e10.
        told += what + std::to_string(int(std::lround((game.clock.gameSeconds - start) * 10))) + " ";
    };
    burst.happened.subscribe(burst, [&] { note('m'); });
    burst.ended.subscribe(burst, [&] { note('e'); });
    burst.destroysObject = true;
    Handle<SceneObject> object = burst.object();
    game.runFrames(70);
    EXPECT_EQ(told, "m5 e10 ");
    EXPECT_FALSE(object);
}

TEST_F(EffectsTest, EndWithTheirScene) {
    game.templates.add("next", "{}");
    game.effects.play("test_flame", {});
    game.runFrames(10);
    EXPECT_GT(game.effects.particleCount(), 0);
    game.scenes.change("next");
    game.runFrames(1);
    EXPECT_EQ(game.effects.particleCount(), 0);
}

TEST_F(EffectsTest, ACrowdedBattleKeepsWhatMatters) {
    for (int i = 0; i < 100; ++i) game.effects.play("ship_death_3", {});
    game.runFrames(160);
    // Started last, into the crowd, and must still get particles of its own.
    int flame = game.effects.play("test_flame", {});
    game.runFrames(1);
    EXPECT_GT(game.effects.particleCount(), 4000);
    EXPECT_LE(game.effects.particleCount(), 6001);
    EXPECT_GT(game.effects.particleCount(flame), 0);
}

TEST_F(EffectsTest, NameWhatIsWrongInTheData) {
    struct Case {
        const char *name, *effect, *message;
    };
    for (Case c :
         {Case{"typo", R"({"particles": [{"brust": 1}]})", "particles[0].brust: unknown field, but there is 'burst'"},
          {"colour", R"({"particles": [{"colour": "FF00 2"}]})", "particles[0].colour: 'FF00' is no colour"},
          {"look", R"({"particles": [{"look": "smoke"}]})", "no picture of particles 'smoke'"},
          {"part", R"({"parts": [{"effect": "bang"}]})", "effect bang: there is no effect 'bang'"},
          {"loop", R"({"particles": [{"then": "loop"}]})", "'loop' starts itself"},
          {"endless", R"({"parts": [{"effect": "test_flame"}]})", "nobody would stop 'test_flame'"},
          {"heir", R"({"extends": "heir"})", "it extends itself"}}) {
        fx::AddedEffects wrong(std::string("{\"") + c.name + "\": " + c.effect + "}");
        // Tried twice, since a first failure must not leave a half-made effect that would then
        // play.
        for (int i = 0; i < 2; ++i) try {
                game.effects.play(c.name, {});
                // Reached if play() does not throw.
                ADD_FAILURE() << c.name;
            } catch (const std::exception& e) {
                EXPECT_EQ(e.what(), "effect " + std::string(c.name) + ": " + c.message);
            }
    }
}
