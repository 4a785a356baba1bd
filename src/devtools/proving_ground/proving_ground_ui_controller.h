#pragma once

#include "engine/interface/ui_controller.h"

NAMED_ENUM(ProvingSide, Ours, Enemy);

/// A ship as its mark shows it, and the card of the one that is watched.
struct ProvingShipModel {
    Handle<SceneObject> ship;
    std::string name;
    ProvingSide side = ProvingSide::Ours;
    /// The part of its hull that is left, 0 to 1.
    float hull = 1;
    /// From its middle to the mark, in units.
    float above = 0;
    std::string target;

    void fields(Fields& f);
};

struct ProvingFleetModel {
    std::string name;
    int ships = 0;
    /// The part of all its hit points that is left.
    float strength = 0;

    void fields(Fields& f) {
        f("name", name);
        f("ships", ships);
        f("strength", strength);
    }
};

struct ProvingGroundModel {
    std::vector<ProvingShipModel> ships;
    ProvingFleetModel ours{"The Watch"}, theirs{"The Mews"};
    std::vector<ProvingShipModel> watched;
    std::string keys =
        "W A S D  move     Right button  turn     Wheel  closer     Tab  next ship     "
        "Space  slow     H  hide     Esc  menu";

    void fields(Fields& f) {
        f("ships", ships);
        f("ours", ours);
        f("theirs", theirs);
        f("watched", watched);
        f("keys", keys);
    }
};

/// What is written over the proving ground: names and hulls of the ships, the strength of both fleets, the ship that is
/// watched, and the keys.
class ProvingGroundUIController : public UIController<ProvingGroundModel> {
public:
    ProvingGroundUIController() : UIController("ProvingGround") {}
    void onFrame(float seconds) override;

private:
    bool slow = false;
};
