#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct HangarBarModel {
    /// The key of the room's name.
    std::string title;
    /// The name of the open tab; empty while the player chooses a ship.
    std::string page;
    /// Escape goes back, but first it closes a menu that is open.
    std::string backKey = "escape";
    /// What the player has just done, or cannot do.
    std::string alert;
    int alerts = 0;
    bool isAlarm = false;
    void fields(Fields& f);
};

/// The bar at the top of the hangar: the way back, the tabs, and short messages.
class HangarTabUIController : public UIController<HangarBarModel>, public SceneService<HangarTabUIController> {
public:
    HangarTabUIController();

    /// Shows a text, or that of a key, in the place of the last one.
    void presentQuickAlert(const std::string& text, double seconds = 2);
    /// Shows a text, or that of a key, about something that cannot be done.
    void presentRefusal(const std::string& text);
    void presentEquipAlert(const std::string& itemName);
    void presentUnequipAlert(const std::string& itemName);

    void onFrame(float seconds) override;

private:
    void selectTab();
    Routine hiding;
};
