/*
 * Falls back to the current sector's name when an Outlaws mission has none of its own; without a
 * sector the name is empty.
 */
#include "combat/battle_mission.h"

#include "foundation/records/outlaws_session.h"
#include "foundation/saves/prefs_service.h"

std::string BattleMission::missionName() const {
    const std::string own = missionConfig.display.names.current();
    if (!own.empty() || !missionConfig.isOutlaws()) return own;
    const std::optional<Outlaws::Sector>& sector = PrefsService::playableOutlawsSession().currentSector;
    return sector ? sector->displayName() : "";
}
