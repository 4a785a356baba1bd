#pragma once

#include "foundation/records/mission.h"

/// How hard the battle is to be, and the way into it. Screens that have one in their model show the templates
/// "Difficulties" and "StartBattle" for it, and listen to "start".
struct DifficultySelectorView {
    MissionDifficulty selectedDifficulty = MissionDifficulty::Normal;
    /// The battle is on its way.
    bool isStarting = false;
    void fields(Fields& f) {
        f("selectedDifficulty", selectedDifficulty);
        f("isStarting", isStarting);
    }
};
