#pragma once

class Owner;

/// Takes the helm away from the player, or gives it back. It is only fair that meanwhile nothing hurts the flagship and
/// the battle's clock stands still. Everybody asks for himself: the helm is back when the last one has allowed it, or
/// is gone.
void togglePlayerInput(const Owner& owner, bool allow);
/// Takes away keys, mouse and fingers alone, for what the player opens himself: his ship stays in danger, and the clock
/// runs.
void toggleControls(const Owner& owner, bool allow);
/// Whether the player has the helm.
bool isPlayerInputEnabled();
