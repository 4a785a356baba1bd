#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/mission_helper_controller.h"

class PickupController;

/// "Clear Bright". At the rim of Orvik a commodore comes in an unarmed craft and searches two wrecks for the harbour's
/// recorder, at the player's orders. What it plays wakes the drones that have kept watch there for nine years; they
/// have to be held off until Lily finds the code that stops them.
class E1M3Controller : public MissionHelperController {
public:
    std::optional<Ship> reconShip;
    Handle<SceneObject> friendlyShipSpawn, friendlyShipEscape;
    /// The two wrecks, as its children. They are marked on the ice once the player has been told of them.
    Handle<SceneObject> wreckageSites;
    /// Those who do not like company at a wreck. They come for each of the two, and go for the craft.
    std::vector<Ship> looters;
    /// Seconds for which a wreck is searched.
    float wreckageSearchTime = 15;
    /// Seconds for which the drones have to be held off; half as long again on Hard.
    float droneDeactivateTime = 120;
    /// The template of the recorder.
    std::string objectivePickup;
    std::vector<Ship> dronePlatforms;
    Handle<SceneObject> dronePlatformSpawns;

    ShipController* recon() const { return craft.get(); }
    PickupController* recorder() const { return item.get(); }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    std::string getStringResPrefix() const override { return "e1m3_"; }
    Routine story() override;

private:
    Routine welcomeRecon();
    Routine findRecorder();
    void sendLooters();
    void sendLootersAway();
    Routine search(Vector3 wreck);
    Routine takeRecorder();
    Routine sendReconHome();
    Routine wakeDrones();
    Routine holdOut();
    std::vector<Objective> defence(float secondsLeft) const;
    bool sendWave();
    void stopDrones();

    void showWreckages();
    bool isReconLost() const;
    /// Whether the player commands the craft, or it is busy.
    void command(bool isPlayers);
    /// The radio of the craft clicks.
    void answer();

    /// Seconds that each wave takes off the countdown.
    static constexpr float wavePrice = 15;

    Handle<ShipController> craft;
    Handle<PickupController> item;
    std::vector<Handle<ShipController>> platforms;
    bool didSendLooters = false, didSendWave = false;
};
