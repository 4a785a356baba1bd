#pragma once

#include "engine/interface/ui_controller.h"
#include "ships/faction.h"

class ShipController;

struct SandboxModel {
    /// Which keys do what.
    std::vector<std::string> hints;
    void fields(Fields& f) { f("hints", hints); }
};

/// A battle without a mission, to try out what ships do. The player flies one, wave after wave comes, and some keys strike his
/// ship where one wants to see it struck. The screen names the keys.
class SandboxController : public UIController<SandboxModel> {
public:
    SandboxController() : UIController("Sandbox") {}

    /// Their records: the player's ship, those at its side, and the ships of each wave. After the last wave they begin again.
    std::string playerShip = "player_orca";
    std::vector<std::string> friends;
    std::vector<std::vector<std::string>> waves;
    std::string sky;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void launchPlayer();
    void launchWave();
    void launch(Faction faction, const std::vector<std::string>& names, float distance);
    void showWave();
    void command(ShipController& ship);
    void orderAt(ShipController& ship, bool fires);
    void strike(ShipController& ship, Vector3 side);

    /// How far the pointer went since its button went down: a drag is no order.
    float dragged = 0;
    int wave = 0;
    bool isWaveComing = false, isShipComing = false;
};
