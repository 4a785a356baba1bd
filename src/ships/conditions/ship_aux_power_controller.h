#pragma once

#include "engine/time/game_timer.h"
#include "ships/ship_part.h"

/// The power that a ship's modules run on. It begins with none, gets its share once a second, and modules, pickups and
/// some blows change it.
class ShipAuxPowerController : public ShipPart {
public:
    float currentAp() const { return current; }
    float maxAp() const;
    void setCurrentAp(float value);
    /// Whoever spends more than there is leaves nothing.
    void spendAp(float amount);
    /// The better the reactor, the more comes of the amount.
    void addAp(float amount);
    Event<float> onCurrentApUpdated;
    /// Somebody has spent power: the amount that he asked for.
    Event<float> onSpendAp;

    void onFrame(float seconds) override;

private:
    float current = 0;
    GameTimer nextUpdate;
};
