#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

/// One zone, as the player sees it at a glance.
struct ZoneMarker {
    std::string label;
    /// Of the theme: the side that has it; nobody's while it changes hands.
    std::string colour = "Nobody";
    /// Of the side to which it is drawn at the moment.
    std::string leader = "Nobody";
    float progress = 0;
    /// On its way, or wholly taken.
    bool isBlinking = false, isCaptured = false;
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
    /// Tickets, and what part of the full load they are.
    int ours = 0, theirs = 0;
    float ourPart = 0, theirPart = 0;
    /// Tickets that each loses in a second.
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
