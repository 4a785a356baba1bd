#pragma once

#include "engine/engine.h"

/// The start of the game. Settings and saves are read before the first scene; what else has to be ready follows step by
/// step, one a frame, so that the loading screen can show that the game is coming.
///
/// A start fails when a step throws, or when there is nothing to look at in the end. Then the game ends, says why, and
/// leaves every save as it was.
class OrvikApplication {
public:
    struct Step {
        std::string name;
        std::function<void()> work;
    };
    /// The steps of the higher floors run after those of the game's data.
    static void BeforeSceneLoad(Engine& engine, const std::vector<Step>& steps = {});

    /// False from the start of the game until all steps are done and the first scene stands.
    static bool isReady() { return !handler; }
    /// Why the start failed; empty when it did not.
    static const std::string& problem() { return failure; }

    /// While somebody holds this, messages about the saves wait: the key that skips an opening scene would close them
    /// unread.
    static inline Holds messagesOff;

private:
    friend class ApplicationInitHandler;
    /// It is there for as long as the start takes, and stays when that fails.
    static inline Handle<Component> handler;
    static inline std::string failure;
};
