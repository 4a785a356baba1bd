#pragma once

#include "engine/engine.h"

/// The start of the game. Settings and saves are read before the first scene; what else has to be ready follows step by
/// step, one a frame, so that the loading screen can show that the game is coming.
class OrvikApplication {
public:
    struct Step {
        std::string name;
        std::function<void()> work;
    };
    /// The steps of the higher floors run after those of the game's data.
    static void BeforeSceneLoad(Engine& engine, const std::vector<Step>& steps = {});

    /// False from the start of the game until all steps are done.
    static bool isReady() { return ready; }
    /// What stopped the start, for the player; empty when nothing did. The steps after it run all the same.
    static const std::string& problem() { return failure; }

private:
    friend class ApplicationInitHandler;
    static inline bool ready = true;
    static inline std::string failure;
};
