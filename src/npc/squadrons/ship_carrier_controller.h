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
    /// That of a ship; null on one that is no carrier.
    static ShipCarrierController* of(const ShipController& ship);
    ShipController* ship() const;

    /// In reserve.
    int squadronsRemaining = 0;
    /// Of the player's, so many may be out at once.
    int maxActiveSquadronCount = 3;
    /// The player's squadrons that it has sent out, and that live.
    std::vector<FighterGroupController*> launchedSquadrons() const;
    /// Why it sends out none now; nothing when it can.
    std::optional<CarrierLaunchError> launchError() const;
    /// Tells the player.
    void presentError(CarrierLaunchError error) const;

    /// So many craft it sends out in a squadron: those that the kind has, and what its modules add.
    int getFighterBuffTotalCount(const Fighter& kind) const;
    struct Launch {
        /// Which of its hangars; any by default.
        std::optional<int> hangar = {};
        /// Seconds between two craft.
        float interval = 0.5f;
        /// As many as it usually has.
        int count = 0;
    };
    /// Null when it cannot.
    FighterGroupController* launchSquadron(const std::string& kind, const Launch& launch);
    FighterGroupController* launchSquadron(const std::string& kind) { return launchSquadron(kind, {}); }
    /// When all its craft are out and ready.
    Event<FighterGroupController&> onSquadronLaunched;

    /// Takes aboard one that is near.
    void dockSquadron(FighterGroupController& group);
    Event<FighterGroupController&> onSquadronDock;

    // For craft without a squadron of the battle, too.

    /// One craft flies out of a hangar, that far.
    Routine flyOut(Handle<FighterController> craft, int hangar, float distance);
    /// One craft comes in, and is gone.
    Routine comeIn(Handle<FighterController> craft, int hangar);
    /// Makes it as strong as the level of its ship is high. Once, when it has left.
    void scaleStatsByShipLevel(FighterController& craft) const;
    int hangarCount() const { return int(hangars.size()); }
    /// Its mouth. Forward is out.
    Pose hangar(int number) const;

    // What its template says.

    /// Times its level, the part of their damage that the guns of its fighters do. The player's have half that part of
    /// their hit points.
    float fighterStatBuffMultiplier = 0.02f;
    float fighterLaunchInterval = 0.5f, fighterDockInterval = 0.5f;
    /// One that has not found its hangar by then is pulled in.
    float dockingTimeout = 5;

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

private:
    void fillHangars();
    Routine launch(Handle<FighterGroupController> group, int hangar, float interval);
    Routine dock(Handle<FighterGroupController> group);

    /// In the space of the ship.
    std::vector<Pose> hangars;
    /// Squadrons for which it has room.
    int capacity = 0;
};
