#pragma once

#include "foundation/records/ship.h"
#include "ships/conditions/ship_buff_controller.h"
#include "ships/ship_part.h"

/// A crew that learns. Every time a ship has dealt half of its own hit points in damage, it rises a level, and most of
/// what it does gets better; a stripe behind its stern shows each level. The player's own ship learns in the hangar
/// instead.
class ShipVeterancyController : public ShipPart {
public:
    /// The crew begins with the level of the unit's record.
    void setup();
    void setVeterancy(Veterancy level);
    /// The crew has another level now. Told only in battle.
    Event<Veterancy> onVeterancyChanged;

    /// That unit has done so much damage; nothing when it is gone or does not learn.
    static void trackDmgDealt(Number unit, float damage);

private:
    void apply(Veterancy level);
    void celebrate();

    /// Damage since the last level, in hit points.
    float dealt = 0;
    std::vector<StatBuff> buffs;
};
