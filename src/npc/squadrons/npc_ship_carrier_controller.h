#pragma once

#include "engine/scene/component.h"

class Collider;
class FighterGroupController;
class ShipCarrierController;

/// Sends out the squadrons of a carrier without a player: always as many as it may have in flight, as long as it has
/// any. They die with it, and when it has left the battle without them.
class NPCShipCarrierController : public Component {
public:
    ShipCarrierController& carrierController() const;
    bool canLaunchSquadron() const;
    /// Null when it cannot.
    FighterGroupController* launchRandomSquadron();
    /// All come home. Unless it is switched off, it sends them out again.
    void dockAllSquadrons();
    /// The squadrons that it has sent out, and that live.
    std::vector<FighterGroupController*> launchedSquadrons() const;

    /// The kinds of squadrons that it has aboard.
    std::vector<std::string> fighterGroups;
    /// The most squadrons that it has in flight at once.
    int maxSquadronCount = 1;
    /// Where its squadrons have to stay, if anywhere.
    Handle<Collider> activeArea;

    void fields(Fields& f) override;
    void onCreate() override;
    void onFrame(float seconds) override;
    void onDestroy() override;

private:
    void loseSquadrons();
    void showConnectors() const;

    std::vector<Handle<FighterGroupController>> launched;
};
