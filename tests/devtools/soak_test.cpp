#include <cstdlib>

#include "battle/battle_state_service.h"
#include "devtools/bot/bot_player.h"
#include "engine/effects/picture.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/interface/widgets/widget.h"
#include "engine/math/random.h"
#include "foundation/scenes/scene_loading_service.h"
#include "foundation/startup/orvik_application.h"
#include "menus/instant_action.h"
#include "tests/engine/recorder.h"

/// The whole game but for its window: with the interface, with all that effects show, and with a bot at the helm.
struct SoakTest : EngineTest {
    SoakTest() {
        whole.interface = std::make_unique<ui::Interface>(whole);
        whole.effects.watched = true;
        whole.templates.add("nothing", "{}");
        for (const std::string& name : whole.templates.names()) whole.templates.get(name);  // they stay
        OrvikApplication::BeforeSceneLoad(whole);
        whole.scenes.lasting().create("bot").add<BotPlayer>();
        for (auto& [name, kind] : ui::WidgetKind::all()) kind.fields();  // each keeps a sample from its first use on
        whole.runFrames(10);
    }

    void play(double seconds, bool withWildHands) {
        for (int tenth = 0; tenth < seconds * 10; ++tenth) {
            if (withWildHands && Random::chance(0.3f)) doAnything();
            whole.runFrames(6);
            fx::Picture picture;
            whole.effects.draw(picture);
            whole.interface->paint();
        }
    }

    /// Any key or button, anywhere on the screen. It may stay down for a while.
    void doAnything() {
        static constexpr std::array keys{"left button",
                                         "left button",
                                         "left button",
                                         "right button",
                                         "middle button",
                                         "space",
                                         "escape",
                                         "enter",
                                         "tab",
                                         "q",
                                         "e",
                                         "r",
                                         "a",
                                         "s",
                                         "z",
                                         "x",
                                         "1",
                                         "2",
                                         "shift"};
        Vector2 pixel{Random::real(0, 1280), Random::real(0, 720)};
        whole.input.add({.kind = InputEvent::PointerMove, .pixel = pixel, .way = Random::inCircle(30)});
        if (!held.empty())
            return whole.input.add({.kind = InputEvent::KeyUp, .key = std::exchange(held, ""), .pixel = pixel});
        std::string key = Random::pick(keys);
        whole.input.add({.kind = InputEvent::KeyDown, .key = key, .pixel = pixel});
        if (Random::chance(0.2f)) held = key;
        else whole.input.add({.kind = InputEvent::KeyUp, .key = key, .pixel = pixel});
    }

    /// Gives how many owners live without a scene.
    size_t leave() {
        whole.runUntil([] { return !SceneLoadingService::instance()->isLoadingScene(); }, 1);
        whole.scenes.change("nothing");
        whole.runFrames(5 * 60);
        whole.interface->reload();  // it keeps the template of every screen that was ever open
        for (auto& [name, look] : whole.drawing.looks) EXPECT_FALSE(look.held()) << name;
        Input& input = whole.input;
        for (Holds* holds : {&whole.clock.scale, &input.keyboardOff, &input.mouseOff, &input.touchOff})
            EXPECT_FALSE(holds->held());
        return Owner::living();
    }

    Engine whole{resources::templateFolders()};
    std::string held;
};

/// Battle after battle, with nothing left over from any. Under the address sanitizer it finds what else is wrong:
/// tools/soak plays ten minutes that way, the tests one.
TEST_F(SoakTest, BattlesCanFollowEachOtherForALongTime) {
    const char* wanted = std::getenv("SOAK_MINUTES");
    const double seconds = 60 * (wanted ? std::atof(wanted) : 1), battleSeconds = std::min(seconds * 0.4, 200.0);
    std::optional<size_t> livingAtFirst;
    for (int round = 0; whole.clock.realSeconds < seconds; ++round) {
        InstantAction::start(false);
        play(battleSeconds, round % 2);
        if (auto* battle = BattleStateService::instance(); battle && !battle->gameDidEnd())
            battle->notifyGameDidEnd(BattleEndReason::PlayerObjectiveFail);
        play(battleSeconds / 20, true);
        leave();
        whole.scenes.change("proving_ground");
        play(battleSeconds / 5, false);
        size_t living = leave();
        EXPECT_EQ(living, livingAtFirst.value_or(living)) << "after round " << round;
        livingAtFirst = living;
        if (HasFailure()) break;
    }
}
