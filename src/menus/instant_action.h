#pragma once

struct Mission;

/// A battle at once, for players who do not want to choose: one of those that an Outlaws run would have, but it belongs
/// to no run, and nobody can flee from it.
namespace InstantAction {

Mission generateMission();
/// Goes through the hangar, where the player chooses his ship. The battle leads back to the main menu.
void start();

}  // namespace InstantAction
