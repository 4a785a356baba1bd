#pragma once

#include "ships/conditions/status_effect_mark_controller.h"

class ShipController;

/// The marks of one kind that a perk or a gun hangs on ships.
struct Marks {
    std::string markTemplate;
    MarkKind kind{};
    /// In seconds.
    float duration = 0;
    /// So many on one ship, whoever has placed them.
    int most = 1;
    /// Those of others count anew, too, when the ship is marked again.
    bool renewsAll = false;
    /// Whoever has a mark there renews it, and hangs no second one beside it.
    bool isOnePerPlacer = false;

    /// One more, and time for those that are there. Null when there are enough, or the ship is lost.
    StatusEffectMarkController* placeOn(ShipController& unit, SceneObject& placer) const;
    int countOn(const ShipController& unit) const;
};
