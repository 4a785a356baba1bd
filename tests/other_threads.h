#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "engine/engine.h"

/// Frames of the game go by until another thread, a server or the disk has done its part. No busy machine is too slow
/// for that: the limit is only there for what never comes.
inline bool awaitOthers(Engine& game, const std::function<bool()>& isDone) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(10);
    while (!isDone() && std::chrono::steady_clock::now() < end) {
        game.runFrames(1);
        std::this_thread::yield();
    }
    return isDone();
}
