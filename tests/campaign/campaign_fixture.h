#pragma once

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/field/drift_spawner.h"
#include "combat/player_input.h"
#include "foundation/saves/prefs_service.h"
#include "tests/missions/whole_game_fixture.h"

/// A mission of the story as the player gets it, with its whole screen. He reads all that he is told, or skips it.
struct CampaignTest : WholeGameTest {
    CampaignTest() { openInterface(); }
    void TearDown() override {
        const auto* battle = MissionConfigService::instance();
        if (!battle || battle->missionConfig.display.code.empty()) return;  // it is left, or a test has made it up
        for (const DriftSpawner* drift : world.scene().all<DriftSpawner>(Which::All))
            EXPECT_FALSE(drift->running() && drift->availablePrefabNames.empty())
                << "the mission does not say what " << drift->title() << " lets drift in";
    }

    void begin(const std::string& code, bool isReader = true) {
        reads = isReader;
        Mission mission = Mission::fromJson("Levels/Missions/" + code + "/" + code).value();
        mission.difficulty = difficulty;
        enter(mission, "BattleScene", 2);
        ASSERT_TRUE(waitFor([this] { return state().gameDidStart(); }));
        flagship().damageOff.hold(world.scene());
        run(0.5);  // the map wakes up
    }
    /// The player goes on with whatever waits for him meanwhile.
    bool waitFor(const std::function<bool()>& condition, double limit = 120) {
        for (; limit > 0 && !condition(); limit -= 0.25) {
            run(0.25);
            if (!reads && world.interface->tap("skip")) continue;
            for (const char* button : {"nextPage", "read", "next"})
                if (world.interface->tap(button)) break;
            // Some answers only lead round in a circle, so the next one is another.
            for (int other = 3; other-- > 0;)
                if (world.interface->tap("choose", answers++ % 3)) break;
            for (int last = 3; last-- > 0;)
                if (world.interface->tap("answer", last)) break;
        }
        return condition();
    }
    /// Until he has the helm again.
    bool awaitHelm() {
        return waitFor([] { return isPlayerInputEnabled(); });
    }
    /// By the button that leads off the field.
    bool escape() {
        return waitFor([this] {
            if (!world.interface->tap("answer", 1)) world.interface->tap("escape");
            return state().gameDidEnd();
        });
    }
    static bool isMusicOn() { return !BackgroundMusicService::instance()->currentMusicClip().empty(); }

    MissionDifficulty difficulty = MissionDifficulty::Normal;
    bool reads = true;
    int answers = 0;
};
