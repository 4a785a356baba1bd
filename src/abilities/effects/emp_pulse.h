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
    /// In seconds. The player's displays go dark for the second one when his ship is struck.
    float disableTime = 0, blackout = 0;
    /// In each of a ship's rooms.
    float minSubsystemDamage = 0, maxSubsystemDamage = 0;
    /// Counts in the player's statistics.
    bool isPlayerOwned = false;

    /// For those that have no blast of their own.
    void show() const;
    void strike(const std::vector<ShipController*>& units) const;

private:
    void push(ShipController& unit) const;
};
