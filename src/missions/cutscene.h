#pragma once

#include "engine/base/holds.h"

/// For as long as one of these lives, the player watches: he has no controls, nothing hurts his ship, and the battle's clock
/// stands. As a local of a story it ends however the story does, and of several the last one gives the battle back.
class Cutscene : public Scope {
public:
    Cutscene();
    /// Whether there is any. Visitors wait meanwhile.
    static bool isActive() { return running.held(); }

private:
    static inline Holds running;
};
