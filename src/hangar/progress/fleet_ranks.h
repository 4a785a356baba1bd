#pragma once

#include <string>
#include <vector>

struct Reward;

/// The player's whole progress with his ships, one rank for each upgrade of any of them, and what the ranks bring.
namespace FleetRanks {

/// The player's rank. Also during a one-shot run it is that of his lasting ships.
int current();
/// The first rank that makes this ship or item available; 0 when none does.
int rankThatUnlocks(const std::string& prefabName);
/// The text for what this rank makes available, as long as it is not: a rank that is reached waits to be claimed, but
/// not in a one-shot run.
const char* lockText(int rank);
/// Whether a rank that is reached has something for the player.
bool isAnythingToClaim();
/// Pays and unlocks all that can be claimed, in one write. Gives what the player is shown of it: each currency once,
/// and what is unlocked.
std::vector<Reward> claimAll();

}  // namespace FleetRanks
