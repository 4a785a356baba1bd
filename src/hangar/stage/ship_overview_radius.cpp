/*
 * Looks up by prefab name how much room a ship needs in the picture. A name that is not in the
 * table logs a warning and gets defaultRadius, so a new ship can be shown before it has an entry.
 */
#include "hangar/stage/ship_overview_radius.h"

#include <map>

#include "engine/base/log.h"

float ShipOverviewRadius::getMin(const std::string& prefabName) {
    static const std::map<std::string, float> radii{{"player_orca", 12.5f},
                                                    {"player_proteus", 25},
                                                    {"player_talon", 10},
                                                    {"player_tiamat", 20},
                                                    {"player_ironclad", 14.5f}};
    auto known = radii.find(prefabName);
    if (known != radii.end()) return known->second;
    logWarning("ShipOverviewRadius WARNING - no value set for: " + prefabName);
    return defaultRadius;
}
