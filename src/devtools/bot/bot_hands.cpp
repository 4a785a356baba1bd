/*
 * Turns what the bot wants into input events. fireAt, sendShip and zoomOut each put a whole
 * gesture into `coming`, and move hands the engine one event of it per call. While a gesture is
 * under way these three refuse a new one, so none is cut off halfway, with a finger still down.
 */
#include "devtools/bot/bot_hands.h"

#include "engine/engine.h"
#include "engine/interface/interface.h"
#include "foundation/constants.h"

void BotHands::move(Engine& engine) {
    if (coming.empty()) return;
    engine.input.add(coming.front());
    coming.pop_front();
}

bool BotHands::fireAt(Engine& engine, Vector3 point) {
    const auto pixel = freePixelOf(engine, point);
    // False also means that the hand is busy; true means only that the gesture is queued.
    if (!pixel || areBusy()) return false;
    if (!Constants::isMobilePlatform()) click("left button", *pixel);
    else coming = {{.kind = InputEvent::FingerDown, .pixel = *pixel}, {.kind = InputEvent::FingerUp, .pixel = *pixel}};
    return true;
}

void BotHands::sendShip(Engine& engine, Vector3 ship, Vector3 point) {
    if (areBusy()) return;
    constexpr float nearer = 0.85f, least = 0.03f;
    // Tries the point itself, then 85% of the way, then 72%, and so on down to about 3%, and takes
    // the first place that is free on the screen. If there is none, no order is given.
    for (float part = 1; part > least; part *= nearer) {
        const auto pixel = freePixelOf(engine, mix(ship, point, part));
        if (!pixel) continue;
        if (!Constants::isMobilePlatform()) return click("right button", *pixel);
        coming = {{.kind = InputEvent::FingerDown, .pixel = engine.cameras.view().placeOf(ship).pixel},
                  {.kind = InputEvent::FingerMove, .pixel = *pixel},
                  {.kind = InputEvent::FingerUp, .pixel = *pixel}};
        return;
    }
}

void BotHands::zoomOut(const Engine& engine) {
    if (areBusy()) return;
    if (!Constants::isMobilePlatform()) return void(coming = {{.kind = InputEvent::Wheel, .way = {0, -1}}});
    const Vector2 middle = engine.cameras.size / 2.f, thumb = middle * 0.8f, other = middle * 1.2f;
    // One finger rests while the other comes nearer, which halves the gap: with the middle at 500,
    // they stand at 400 and 600, then at 400 and 500.
    coming = {{.kind = InputEvent::FingerDown, .finger = 0, .pixel = thumb},
              {.kind = InputEvent::FingerDown, .finger = 1, .pixel = other},
              {.kind = InputEvent::FingerMove, .finger = 1, .pixel = middle},
              {.kind = InputEvent::FingerUp, .finger = 1, .pixel = middle},
              {.kind = InputEvent::FingerUp, .finger = 0, .pixel = thumb}};
}

// Goes straight to the interface and not through `coming`, so it works even while the hand is
// busy.
bool BotHands::press(Engine& engine, const char* button, int number) { return engine.interface->tap(button, number); }

std::optional<Vector2> BotHands::freePixelOf(Engine& engine, Vector3 point) {
    constexpr float margin = 10;
    const View view = engine.cameras.view();
    const auto [pixel, depth] = view.placeOf(point);
    // A pixel that clamping would change lies outside the margin; on a screen 1920 wide, x must be
    // from 10 to 1910.
    const Vector2 inside = glm::clamp(pixel, Vector2(margin), view.size - margin);
    if (depth <= 0 || pixel != inside || engine.interface->isAt(pixel)) return {};
    return pixel;
}

void BotHands::click(const std::string& button, Vector2 pixel) {
    // The pointer must move first, since the key events carry no place of their own.
    coming = {{.kind = InputEvent::PointerMove, .pixel = pixel},
              {.kind = InputEvent::KeyDown, .key = button},
              {.kind = InputEvent::KeyUp, .key = button}};
}
