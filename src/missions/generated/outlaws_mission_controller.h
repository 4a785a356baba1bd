#pragma once

#include <set>

#include "missions/frame/generated_mission_controller.h"

class PickupController;
namespace Outlaws {
struct Session;
}

/// Sets up a generated battle, in a run or as an instant action: scenery by chance, and the map of the mission's type,
/// whose own script takes over when play begins. In a run the ship comes with the hull that the last battle left it,
/// and money is worth what the node promises. A boss brings its own place and its own script, which derives from this
/// one; it is the stronger the more the sector's threat has sunk.
class OutlawsMissionController : public MissionHelperController {
public:
    /// Whether the battle leaves the saved run alone. It does, too, when no node of the run knows it.
    bool isInstantAction() const { return isOutsideRun; }
    /// The map of the mission's type; null when the type has none, and when it was removed.
    /// Nothing in the game uses it at present.
    SceneObject* managedMissionInstance() const { return map.get(); }
    /// Its story is over, and so is all that belongs to it. Its ships and houses stay.
    void removeMission();

    /// Who comes by at a node with that modifier: templates with an EncounterController.
    OrderedMap<Outlaws::Modifier, std::string> encounters;
    /// Developers may want somebody to come in any case.
    static inline std::set<Outlaws::Modifier> alwaysSpawned;

    /// Its children are inactive; a few of them are shown. Those with "fog" or "light" in their names are drawn by
    /// themselves.
    Handle<SceneObject> envMapsContainer;

    void fields(Fields& f) override;
    void onCreate() override;

protected:
    void onBattleDidStart() override;
    virtual void onAdjustItemDrop(PickupController& pickup);

    OutlawsMissionControllerData run;

private:
    void joinRun(const Outlaws::Session& session);
    /// What a victory in this mission means for the run.
    void stageOutcome(const GeneratedMissionController& script);
    void setupEnvironmentMap();
    void calmTheSun();
    void setupEncounters();

    bool isOutsideRun = true;
    Handle<SceneObject> map;
};
