#pragma once

#include <string>
#include <vector>

#include "foundation/records/outlaws_types.h"

class SceneObject;
struct OutlawsMissionControllerData;

/// Brings the map of a generated mission. The maps of a type are the templates in the folder of its name,
/// "Maps/Elimination": each has its script on top, and its scenery in a child "env".
namespace OutlawsMissionsManager {

/// By the names of their templates.
std::vector<std::string> missionMaps(Outlaws::MissionType type);
/// One of them, turned any way and fitted to the run. It is inactive, but for its scenery. Null, and a warning, when
/// the type has none.
SceneObject* spawnMission(Outlaws::MissionType type, const OutlawsMissionControllerData& run);

}  // namespace OutlawsMissionsManager
