#pragma once

#include "engine/interface/ui_controller.h"

class ShipController;

struct SandboxModel {
    /// Which keys do what.
    std::vector<std::string> hints;
    void fields(Fields& f) { f("hints", hints); }
};

/// A battle without a mission or an end, to try out what ships do. The player flies one as in any battle, wave after
/// wave comes, and some keys strike his ship, or with Shift his target, where one wants to see it struck. When his ship
/// is lost, it all begins again.
class SandboxController : public UIController<SandboxModel> {
public:
    SandboxController() : UIController("Sandbox") {}

    /// The record of the player's ship.
    std::string playerShip = "player_orca";
    /// The records of the ships at its side.
    std::vector<std::string> friends;
    /// The records of the ships of each wave. After the last wave they begin again.
    std::vector<std::vector<std::string>> waves;
    std::string sky;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    Routine sendWaves();
    void strike(ShipController& ship, Vector3 side);
};
