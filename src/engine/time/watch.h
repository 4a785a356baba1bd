#pragma once

/// Seconds on the player's own watch. A machine that is too slow leaves frames out, and with them some of the clock's
/// real time; the watch goes on.
double watchSeconds();
