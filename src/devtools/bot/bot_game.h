#pragma once

#include "engine/engine.h"

class BotPlayer;

/// The game as a player meets it, but for the window, and with nobody who waits for it: as fast as it runs. What is
/// awaited in vain throws, so nothing can hang.
class BotGame {
public:
    /// Seconds of the game for a step on the way, such as a change of scenes.
    static constexpr double longestStep = 60;

    BotGame();
    ~BotGame();

    void await(const std::string& what, const std::function<bool()>& condition, double limit = longestStep);
    /// Waits until a scene is there, and no loading screen covers it. It is a number of Constants::Scene.
    void awaitScene(int scene);
    static bool isIn(int scene);
    /// Taps the button of this name, or its `number`th, as soon as it can be tapped.
    void tap(const std::string& button, int number = 0);
    bool tapIfThere(const std::string& button, int number = 0);

    /// All that the player would miss after a restart, as text; with what the one-shot run has, if he is in one. His
    /// fuel comes back by itself.
    static std::string progress(bool isOneShot = false);

    Engine engine;
};
