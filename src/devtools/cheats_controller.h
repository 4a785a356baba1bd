#pragma once

#include "engine/scene/component.h"
#include "foundation/helpers/quick_taps.h"

class ShipController;

/// For developers: five quick taps on the flagship's armour make it all but invincible, and five more take that back.
class CheatsController : public Component {
public:
    bool isGodMode() const { return godMode; }
    /// Also fills up whatever the ship can run out of when it begins.
    void setGodMode(bool on);

    void onStart() override;

private:
    void onArmorPressed();
    static void refill(ShipController& ship);

    bool godMode = false;
    QuickTaps taps{5};
};
