#pragma once

#include "engine/time/event.h"

/// Whether the player looks at the game, as far as his window knows.
struct Attention {
    /// He turns to another window, or to another program on his phone. Unlike after Engine::pausing, the game may go on
    /// without him.
    static inline Event<> lost;
    /// He has not come back yet.
    static inline bool isElsewhere = false;
};
