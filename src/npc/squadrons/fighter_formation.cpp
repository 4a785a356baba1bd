/*
 * Turns a craft's number in its squadron into a place in a grid of centred rows, then lays that
 * grid around the leader and turns it with him.
 */
#include "npc/squadrons/fighter_formation.h"

#include <algorithm>

Vector2 FighterFormation::calculateFormationOffsets(int index, int count, const Measure& measure) {
    // With rows of 5 and a spacing of 5, index 6 of 7 craft is the second of two in the second
    // row: (0.5, 0.5) times 5 gives (2.5, 2.5).
    const int capacity = std::max(1, measure.rowCapacity), row = index / capacity;
    const int rows = (count + capacity - 1) / capacity, inRow = std::min(capacity, count - row * capacity);
    return measure.spacing *
           Vector2(float(index - row * capacity) - float(inRow - 1) / 2, float(row) - float(rows - 1) / 2);
}

Vector2 FighterFormation::placeBesideLeader(int index, int count, const Measure& measure) {
    // Of equally near places the lowest index wins. For 5 craft in one row that is 2, so 0 and 2
    // swap.
    int middle = 0;
    for (int i = 1; i < count; ++i)
        if (length(calculateFormationOffsets(i, count, measure)) <
            length(calculateFormationOffsets(middle, count, measure)))
            middle = i;
    const int place = index == 0 ? middle : index == middle ? 0 : index;
    return calculateFormationOffsets(place, count, measure) - calculateFormationOffsets(middle, count, measure);
}

Vector3 FighterFormation::applyFormationOffsets(UnitStance stance, const Pose& leader, Vector2 offsets) {
    return leader.position + leader.rotation * (stance == UnitStance::Aggressive ? Vector3{offsets.x, 0, offsets.y}
                                                                                 : Vector3{offsets.x, offsets.y, 0});
}
