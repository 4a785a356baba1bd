#pragma once

#include <optional>

#include "engine/math/vector.h"
#include "engine/scene/component.h"

class FighterController;
class FighterGroupController;
class ShipController;
struct Fighter;

NAMED_ENUM(CarrierLaunchError, MaxActiveSquadrons, ZeroSquadronsRemaining);

/// A ship with squadrons aboard. They leave through its hangars, which its model has, one craft after the other, and
/// land there again. What it has lost in battle does not come back.
///
/// When it breaks apart, whoever is on the way out or in is free at once.
class ShipCarrierController : public Component {
public:
    /// The component of a ship; null on one that is no carrier.
    static ShipCarrierController* of(const ShipController& ship);
    ShipController* ship() const;

    /// Squadrons that it can still send out.
    int squadronsRemaining = 0;
    /// The player may have so many of its squadrons out at once.
    int maxActiveSquadronCount = 3;
    /// The player's squadrons that it has sent out, and that live.
    std::vector<FighterGroupController*> launchedSquadrons() const;
    /// Why it sends out none now; nothing when it can.
    std::optional<CarrierLaunchError> launchError() const;
    /// Tells the player why it sends out none.
    void presentError(CarrierLaunchError error) const;

    /// How many craft it sends out in a squadron: those that the kind has, and what its modules add.
    int getFighterBuffTotalCount(const Fighter& kind) const;
    struct Launch {
        /// Which of its hangars; any by default.
        std::optional<int> hangar = {};
        /// Seconds between two craft.
        float interval = 0.5f;
        /// Craft in the squadron; 0 is as many as usual.
        int count = 0;
    };
    /// Sends out a squadron of that kind. Null when it cannot.
    FighterGroupController* launchSquadron(const std::string& kind, const Launch& launch);
    FighterGroupController* launchSquadron(const std::string& kind) { return launchSquadron(kind, {}); }
    /// All craft of this squadron are out and ready.
    Event<FighterGroupController&> onSquadronLaunched;

    /// Takes aboard a squadron that is near.
    void dockSquadron(FighterGroupController& group);
    Event<FighterGroupController&> onSquadronDock;

    // For craft without a squadron of the battle, too.

    /// One craft flies out of a hangar, to so many units before it.
    Routine flyOut(Handle<FighterController> craft, int hangar, float distance);
    /// One craft comes in, and is gone.
    Routine comeIn(Handle<FighterController> craft, int hangar);
    /// The higher the level of its ship, the stronger the craft. To be called once, when it has left.
    void scaleStatsByShipLevel(FighterController& craft) const;
    int hangarCount() const { return int(hangars.size()); }
    /// The mouth of a hangar. Forward is out.
    Pose hangar(int number) const;

    // What its template says.

    /// Times its level, this is what the damage of its fighters is multiplied by. Half of that counts for the hit
    /// points of the player's.
    float fighterStatBuffMultiplier = 0.02f;
    /// Seconds from one craft to the next, on the way out and in.
    float fighterLaunchInterval = 0.5f, fighterDockInterval = 0.5f;
    /// Seconds after which a craft that has not found its hangar is pulled in.
    float dockingTimeout = 5;

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

private:
    void fillHangars();
    Routine launch(Handle<FighterGroupController> group, int hangar, float interval);
    Routine dock(Handle<FighterGroupController> group);

    /// The mouths of its hangars, in the space of the ship.
    std::vector<Pose> hangars;
    /// Squadrons for which it has room.
    int capacity = 0;
};
