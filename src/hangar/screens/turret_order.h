#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

class TurretInventory;

/// The drop-downs above a list of turrets: what it is ordered by, which way round, and which kind is wanted.
struct TurretOrder {
    int sortType = 0;
    bool isSortDescending = false;
    /// Which one of `kinds` is wanted; the first one stands for all.
    int wantedKind = 0;
    std::vector<std::string> sortTypes, kinds;

    /// Lists of the inventory are in this order from now on.
    void applyTo(TurretInventory& turrets);
    void fields(Fields& f);
};
