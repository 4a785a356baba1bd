#pragma once

class Owner;

/// Takes the helm away from the player, or gives it back. It is only fair that meanwhile nothing hurts the flagship and
/// the battle's clock stands still. Everybody asks for himself: the helm is back when the last one has allowed it, or
/// is gone.
void togglePlayerInput(const Owner& owner, bool allow);
/// Keys, mouse and fingers alone. The ship is in danger, and the clock runs: for what the player opens himself.
void toggleControls(const Owner& owner, bool allow);
/// Whether nobody has taken it.
bool isPlayerInputEnabled();
