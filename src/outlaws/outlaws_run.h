#pragma once

#include "foundation/records/outlaws_session.h"

/// The course of a run from sector to sector. What a battle does to it stands in battle/battle_end_service.h.
namespace OutlawsRun {

/// A new run with the player's current ship, whole, at the start of its first sector.
Outlaws::Session begin(OutlawsGameMode mode);
/// Leads the run into another sector, with everything that waits in it. Its boss is another one, too.
void enterNextSector(Outlaws::Session& run);
/// Whether a saved sector can be travelled and fought: one that was damaged cannot, nor one that names a ship, a map or
/// a sky which the game does not have.
bool isWhole(const Outlaws::Sector& sector);

const Outlaws::MapNode* findNode(const Outlaws::Sector& sector, const std::string& name);
/// The node on which the ship stands.
const Outlaws::MapNode& here(const Outlaws::Sector& sector);
/// A ship moves one node at a time, and only towards the boss.
bool canMoveTo(const Outlaws::Sector& sector, const std::string& name);

}  // namespace OutlawsRun
