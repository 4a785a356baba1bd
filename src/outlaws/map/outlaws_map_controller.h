#pragma once

#include "engine/scene/component.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/scenes/services.h"

/// The sector map, on which a run is travelled. It begins a run, goes on with the saved one, or ends it, and leads into
/// the battle of the node that the player moves to. After each battle he is here again, and the battle has already
/// changed the saved run.
///
/// The scene parameters say whether a new run begins (isNewRun, runMode).
class OutlawsMapController : public Component, public SceneService<OutlawsMapController> {
public:
    /// The run as it is saved.
    static const Outlaws::Session& run();

    /// The map is there, and belongs to a run of this mode.
    Event<OutlawsGameMode> onMapReady;

    void onNodePressed(const std::string& name);
    void launchMission(const Outlaws::MapNode& node);
    /// Goes back to the menu of the Outlaws mode.
    static void leave();

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

private:
    void setupSession();
    void goToNextSector();
    void endRun();
    /// Saves a run that has come to a new sector.
    void save(Outlaws::Session run);
    void show(const Outlaws::Sector& sector);
    void showSky(const Outlaws::Sector& sector);
    void drawWays(const Outlaws::Sector& sector);
    void tellWhatChanged();

    /// The template of a mark on the ice below each node.
    std::string node;
    /// The template of the ways that the ship can take now.
    std::string openWay;
    /// The template of all other ways.
    std::string otherWay;
    Handle<SceneObject> eye, sky, environment;
    std::string nodeSelectSound, nodeConfirmSound;
};
