#pragma once

#include "engine/data/value_type.h"

NAMED_ENUM(UnitStance, Defensive, Aggressive);

/// Where the craft of a squadron fly while it does not fight: in rows of a few around their leader. On the defensive
/// they are a wall that stands across their way, and on the attack they lie flat on the ice.
namespace FighterFormation {

struct Measure {
    /// Craft in one row.
    int rowCapacity = 5;
    /// Units between two craft.
    float spacing = 5;
};

/// The place of one of so many craft, to the right of the middle and up, or ahead. The last row has its own middle.
Vector2 calculateFormationOffsets(int index, int count, const Measure& measure);
/// The same place as seen from the leader. He is the first of them, but flies in the middle, and whoever would have
/// flown there has the first place.
Vector2 placeBesideLeader(int index, int count, const Measure& measure);
Vector3 applyFormationOffsets(UnitStance stance, const Pose& leader, Vector2 offsets);

}  // namespace FighterFormation
