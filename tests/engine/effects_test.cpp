#include "engine/effects/effects.h"

#include "recorder.h"

using namespace fx;

TEST_F(EngineTest, EveryEffectRunsToItsEndInTime) {
    for (auto& name : effectNames()) {
        const Effect& effect = fx::effect(name);
        int number = game.effects.play(name, {.velocity = {0, 0, 40}, .speed = 4}), most = 0;
        double start = game.clock.gameSeconds;
        if (effect.lasting) {
            game.runFrames(60);
            game.effects.stop(number);
            start = game.clock.gameSeconds;
        }
        while (game.effects.alive(number) || game.effects.particleCount() > 0) {
            game.runFrames(1);
            most = std::max(most, game.effects.particleCount());
            ASSERT_LT(game.clock.gameSeconds - start, effect.length / 4 + 0.1) << name;
        }
        EXPECT_TRUE(most > 0 || !effect.ribbons.empty()) << name;
    }
}
