#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

/// One zone, as the player sees it at a glance.
struct ZoneMarker {
    std::string label;
    /// The colour of the side that has the zone; nobody's while it changes hands.
    std::string colour = "Nobody";
    /// The colour of the side to which it is drawn at the moment.
    std::string leader = "Nobody";
    float progress = 0;
    /// Both sides want it, or it is on its way from one to the other.
    bool isBlinking = false;
    /// One side has taken it wholly.
    bool isCaptured = false;
    void fields(Fields& f) {
        f("label", label);
        f("colour", colour);
        f("leader", leader);
        f("progress", progress);
        f("isBlinking", isBlinking);
        f("isCaptured", isCaptured);
    }
};

struct ZoneCaptureModel {
    bool isShown = false;
    std::vector<ZoneMarker> zones;
    /// Tickets that each side has left.
    int ours = 0, theirs = 0;
    /// What part of their full load of tickets that is, from 0 to 1.
    float ourPart = 0, theirPart = 0;
    /// Tickets that each side loses in a second.
    int ourLoss = 0, theirLoss = 0;
    void fields(Fields& f) {
        f("isShown", isShown);
        f("zones", zones);
        f("ours", ours);
        f("theirs", theirs);
        f("ourPart", ourPart);
        f("theirPart", theirPart);
        f("ourLoss", ourLoss);
        f("theirLoss", theirLoss);
    }
};

/// Two bars for what each side may still land, and the zones that they fight for. The mission fills it.
class ZoneCaptureUIController : public UIController<ZoneCaptureModel>, public SceneService<ZoneCaptureUIController> {
public:
    ZoneCaptureUIController() : UIController("BattleZones") {}
};
