#pragma once

#include "engine/data/fields.h"
#include "foundation/records/display_language.h"

NAMED_ENUM(SupportPowerType, Supply, Offense, Reinforcement);

/// Help that the player calls to a point of the battle and pays with support points.
struct SupportPower {
    static constexpr const char* listName = "supportPowers";

    struct DisplayStats {
        LocalizedText names;
        /// The key of a text.
        std::string description;
        std::string iconPath;
        void fields(Fields& f) {
            f("_name", names);
            f("description", description);
            f("iconPath", iconPath);
        }
    };

    /// Its identity, and the name of its template.
    std::string prefabName;
    int spCost = 0;
    /// Seconds until it arrives.
    float startDelay = 0;
    SupportPowerType type = SupportPowerType::Supply;
    DisplayStats display;
    void fields(Fields& f) {
        f("id", prefabName);
        f("spCost", spCost);
        f("startDelay", startDelay);
        f("type", type);
        f("display", display);
    }
};
