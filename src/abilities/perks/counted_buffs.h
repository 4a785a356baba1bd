#pragma once

#include <map>

#include "engine/data/ordered_map.h"
#include "ships/conditions/ship_buff_controller.h"

class ShipController;

/// Changes of ships that grow with a number: of marks, of enemies, of wounds. Only the difference is ever added, and
/// all of it is taken back when this goes.
class CountedBuffs {
public:
    /// From now on it is so many times these values.
    void set(ShipController& unit, const OrderedMap<BuffType, float>& values, float count);
    void clear() { buffs.clear(); }

private:
    /// By the numbers of the units.
    std::map<Number, OrderedMap<BuffType, StatBuff>> buffs;
};
