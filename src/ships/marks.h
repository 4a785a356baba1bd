#pragma once

#include "ships/conditions/status_effect_mark_controller.h"

class ShipController;

/// The marks of one kind that a perk or a gun hangs on ships.
struct Marks {
    std::string markTemplate;
    MarkKind kind{};
    /// Seconds that a mark stays.
    float duration = 0;
    /// One ship has at most so many of them, whoever has placed them.
    int most = 1;
    /// When the ship is marked again, the marks that others have placed stay longer, too.
    bool renewsAll = false;
    /// Whoever has a mark on the ship renews it, and hangs no second one beside it.
    bool isOnePerPlacer = false;

    /// Hangs one more on the ship, and renews those that are there. Null when there are enough, or the ship is lost.
    StatusEffectMarkController* placeOn(ShipController& unit, SceneObject& placer) const;
    int countOn(const ShipController& unit) const;
};
