#include <cstdlib>

#include "engine/files/resources.h"
#include "tests/engine/recorder.h"

/// Battle after battle, with nothing left over from any. Under the address sanitizer it finds what else is wrong: tools/soak
/// plays ten minutes that way, the tests half a minute of the game.
TEST_F(EngineTest, BattlesCanFollowEachOtherForALongTime) {
    constexpr double battleSeconds = 15;
    const char* wanted = std::getenv("SOAK_MINUTES");
    double minutes = wanted ? std::atof(wanted) : 0.5;

    Engine game(resources::templateFolders());
    game.templates.add("nothing", "{}");
    for (const std::string& name : game.templates.names()) game.templates.get(name);  // they stay
    size_t livingAtFirst = 0;  // after one of each
    for (int battle = 0; battle * battleSeconds < minutes * 60; ++battle) {
        game.scenes.change(battle % 2 ? "proving_ground" : "sandbox");
        game.runFrames(int(battleSeconds * 60));
        EXPECT_GT(game.scene().top().children().size(), 5u);
        game.scenes.change("nothing");
        game.runFrames(2);
        if (battle <= 1) livingAtFirst = Owner::living();
        EXPECT_EQ(Owner::living(), livingAtFirst) << "after battle " << battle;
        if (HasFailure()) break;
    }
}
