#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct ArmorModel {
    bool isShown = false, isBroken = false;
    /// What is left of each side, from 0 to 1.
    float bow = 0, stern = 0, port = 0, starboard = 0;
    /// The same for all of them together.
    float left = 0;
    void fields(Fields& f);
};

/// The four sides of the flagship's armour, as a ring around its picture, and how much is left of them all.
class ArmorUIController : public UIController<ArmorModel>, public SceneService<ArmorUIController> {
public:
    ArmorUIController() : UIController("BattleArmor") {
        screen.on("onContainerPressed", [this] { onContainerPressed.raise(); });
    }
    /// The player has tapped on the ring.
    Event<> onContainerPressed;

    void onFrame(float seconds) override;
};
