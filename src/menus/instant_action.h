#pragma once

#include <optional>

#include "foundation/records/outlaws_types.h"

struct Mission;

/// A battle at once, for players who do not want to choose: one of those that an Outlaws run would have, but it belongs
/// to no run, and nobody can flee from it.
namespace InstantAction {

/// A battle of this type; without one, of any that has a map.
Mission generateMission(std::optional<Outlaws::MissionType> type = {});
/// Begins a battle: by way of the hangar, where the player chooses his ship, or with the ship that he has. The battle
/// leads back to the main menu.
void start(bool stopsInHangar = true);

}  // namespace InstantAction
