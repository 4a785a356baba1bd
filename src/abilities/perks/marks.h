#pragma once

#include <map>

#include "engine/data/ordered_map.h"
#include "ships/ship_buff_controller.h"
#include "ships/status_effect_mark_controller.h"

class ShipController;

/// The marks of one kind that a perk hangs on ships.
struct Marks {
    std::string markTemplate;
    MarkKind kind{};
    /// In seconds.
    float duration = 0;
    /// So many on one ship, whoever has placed them.
    int most = 1;
    /// Those of others count anew, too, when this perk marks the ship again.
    bool renewsAll = false;

    /// One more, and time for those that are there. Null when there are enough, or the ship is lost.
    StatusEffectMarkController* placeOn(ShipController& unit, SceneObject& placer) const;
    int countOn(const ShipController& unit) const;
};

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
