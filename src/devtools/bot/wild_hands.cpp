/*
 * Sends random input to a battle for as long as the component lives. fidget() is an endless
 * routine that waits, looks at the state of the battle and then moves the pointer and either skips
 * or hands a key to press(). A pause or the photo mode is left before anything else is tried.
 */
#include "devtools/bot/wild_hands.h"

#include "battle_ui/photo/free_camera_controller.h"
#include "combat/battle_stage.h"
#include "combat/battle_view.h"
#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"

static const RegisterComponent<WildHands> registered;

static bool isTakingPictures() {
    const auto* photos = FreeCameraController::instance();
    return photos && photos->isFreeCameraMode();
}

Routine WildHands::fidget() {
    constexpr float shortest = 0.1f, longest = 3;
    // The left button stands twice among the 25 entries, so that clicks come more often than any
    // other key.
    const std::vector<std::string> keys{"left button",
                                        "right button",
                                        "middle button",
                                        "left button",
                                        "space",
                                        "escape",
                                        "enter",
                                        "shift",
                                        "q",
                                        "e",
                                        "r",
                                        "t",
                                        "a",
                                        "s",
                                        "d",
                                        "f",
                                        "1",
                                        "2",
                                        "z",
                                        "x",
                                        "c",
                                        "v",
                                        "p",
                                        "up",
                                        "left"};
    for (;;) {
        // In real time, so that the wait also ends while the game is paused.
        co_await seconds(Random::real(shortest, longest)).inRealTime();
        const auto* view = BattleView::instance();
        if ((view && view->paused.held()) || isTakingPictures()) {
            // Out of a pause at once: from there one could leave the battle, too, and pictures take all the time that
            // there is.
            co_await press("escape");
            // The next round looks again, so a pause that is still held gets another escape.
            continue;
        }
        // Before and after the fighting nothing is pressed, which keeps it off the buttons of
        // other screens.
        if (!BattleStage::isFought()) continue;
        const Vector2 size = engine().cameras.size;
        // The pointer moves first, so a mouse button chosen below clicks at the new place.
        engine().input.add(
            {.kind = InputEvent::PointerMove, .pixel = {Random::real(0, size.x), Random::real(0, size.y)}});
        if (Random::chance(0.2f)) engine().interface->tap("skip");
        else co_await press(Random::pick(keys));
    }
}

// Takes the key by value, because the routine goes on in the next frame, when a reference might
// have lost its string.
Routine WildHands::press(std::string key) {
    engine().input.add({.kind = InputEvent::KeyDown, .key = key});
    // With both events in one frame the key would never be seen as held.
    co_await nextFrame();
    engine().input.add({.kind = InputEvent::KeyUp, .key = key});
}
