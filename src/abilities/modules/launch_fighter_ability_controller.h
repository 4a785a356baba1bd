#pragma once

#include "abilities/modules/ability_controller.h"

class ShipCarrierController;

/// Sends out a squadron. Its button opens the list of what the carrier has aboard, and the battle runs at half speed
/// until the player has chosen. That costs nothing before a squadron really starts.
class LaunchFighterAbilityController : public AbilityController {
public:
    bool use() override;
    bool isAiming() const override { return choosing.running(); }

    /// The kinds that can be sent out.
    std::vector<std::string> fighterGroups;
    /// Null on a ship that is none.
    ShipCarrierController* carrierController() const;

    // What the player can do with the list.

    void launch(const std::string& kind);
    /// All squadrons of this carrier come home.
    void dockAll();
    void cancel() { choosing.stop(); }

    /// Seconds between two craft of a squadron: all of them are out before the next squadron can start.
    float getFighterLaunchInterval(int craft) const;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

protected:
    void activate() override;

private:
    Routine choose();

    Routine choosing;
};

/// All squadrons of a carrier come home; one that is not the player's calls nobody.
void dockAllSquadrons(const ShipCarrierController& carrier);
