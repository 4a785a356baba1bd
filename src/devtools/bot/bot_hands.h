#pragma once

#include <deque>
#include <optional>

#include "engine/input/input_event.h"

class Engine;

/// All that the bot can do to the game: what a player does with a mouse, or on a phone with a finger, and with the
/// buttons on the screen. Whatever it clicks on must be seen, and nothing may lie over it.
class BotHands {
public:
    /// Makes the next movement of the hand; a click takes three frames.
    void move(Engine& engine);
    bool areBusy() const { return !coming.empty(); }

    /// Fires at a point, or gives it to whoever waits for one. False when the screen does not show it.
    bool fireAt(Engine& engine, Vector3 point);
    /// Sends the ship towards a point, as far as the screen shows the way.
    void sendShip(Engine& engine, Vector3 ship, Vector3 point);
    void zoomOut(const Engine& engine);
    /// Presses the button of this name or event, its `number`th in a list. False when there is none to press.
    static bool press(Engine& engine, const char* button, int number = 0);

private:
    static std::optional<Vector2> freePixelOf(Engine& engine, Vector3 point);
    void click(const std::string& button, Vector2 pixel);

    std::deque<InputEvent> coming;
};
