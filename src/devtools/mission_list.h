#pragma once

#include <string>
#include <vector>

#include "battle/battle_launch.h"
#include "foundation/records/outlaws_types.h"

/// Every mission that there is, by a short name, for the programs that play one or show it.
namespace MissionList {

/// The names of the missions of the campaign that have ships or a map, of the generated kinds and the bosses that have
/// a map.
std::vector<std::string> names();
/// The names of the missions that a run through the outer systems draws from: no story is told in them.
std::vector<std::string> namesOfRuns();
/// The mission of this name, as a menu would launch it: a generated one is drawn anew each time. Throws when there is
/// none of that name.
BattleLaunch launchOf(const std::string& name);
/// A generated kind as the first battle of a new run in a sector of that threat, with whatever else its node brings.
/// Throws when such a run has none.
BattleLaunch launchInRun(const std::string& name, OutlawsGameMode mode, int threat);
/// The player has finished every mission of the story.
void tellStory();
/// From now on this visitor comes by in every generated battle: "Merchant", "Mercenary" or "ArmedTransport". Throws
/// when there is nobody of that name.
void invite(const std::string& visitor);

}  // namespace MissionList
