#pragma once

#include "battle/battle_screen.h"
#include "battle_ui/battle_model.h"
#include "engine/interface/ui_controller.h"

class ShipController;

/// The screen of a battle: what it shows of the units, and whom the player aims at.
class BattleUIController : public UIController<battle_model::Battle>, public BattleScreen {
public:
    BattleUIController();

    ShipController* target() const override { return aimedAt.get(); }
    void setTarget(ShipController* unit) { aimedAt = unit; }
    void targetClosestEnemyTo(Vector3 point) override;
    void targetNext();
    void addSupportPoints(float points) override;
    void showBlow(bool isSecondary, bool isReduced) override;
    void showExplosion() override;
    void showTrouble(const ShipController& unit, SubsystemType room, SubsystemState state) override;

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void showMarks();
    void showFlagship(ShipController& player);
    void showTarget(const ShipController* player);
    void showMissiles(ShipController& player);

    Handle<ShipController> aimedAt;
    int blows = 0;
    /// As the screen showed it last: what differs from it is the player's tap.
    std::string shownMissile;
};
