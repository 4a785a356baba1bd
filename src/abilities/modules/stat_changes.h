#pragma once

#include "engine/data/ordered_map.h"
#include "ships/conditions/ship_buff_controller.h"

/// What a module does to the statistics of a ship, as its template lists it:
///
///     { "add": { "ApMax": 0.25 }, "multiply": { "TurretReload": 0.55 } }
struct StatChanges {
    OrderedMap<BuffType, float> add, multiply;

    /// The changes last as long as what this gives.
    [[nodiscard]] std::vector<StatBuff> on(ShipBuffController* ship) const {
        std::vector<StatBuff> buffs;
        for (auto [type, amount] : add) buffs.emplace_back(ship, type).set(amount);
        for (auto [type, factor] : multiply) buffs.emplace_back(ship, type).multiply(factor);
        return buffs;
    }

    void fields(Fields& f) {
        f("add", add);
        f("multiply", multiply);
    }
};
