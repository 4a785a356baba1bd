#pragma once

/// Throws and names the file when one that the game was built with is missing or damaged. Most are read when a screen
/// or a battle needs them, too late to tell the player why there is none.
void requireWholeResources();
