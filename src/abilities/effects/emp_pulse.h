#pragma once

#include <vector>

#include "engine/math/vector.h"

class ShipController;

/// What an electromagnetic pulse does to ships: it damages their rooms, throws them aside, and then nothing aboard
/// works for a while; nothing hurts them meanwhile, either. Mines, modules and strikes share it, and pulses may
/// overlap.
///
///     EmpPulse{.position = transform().position(), .radius = 40, .disableTime = 3}.strike(blast.units);
struct EmpPulse {
    Vector3 position;
    float radius = 0;
    /// Seconds for which nothing works aboard.
    float disableTime = 0;
    /// Seconds for which the player's displays are dark when his ship is struck.
    float blackout = 0;
    /// Hit points that each of a ship's rooms loses: drawn between these.
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;
    /// Its damage counts in the player's statistics.
    bool isPlayerOwned = false;

    /// Shows the pulse, where nothing else goes off.
    void show() const;
    void strike(const std::vector<ShipController*>& units) const;

private:
    void push(ShipController& unit) const;
};
