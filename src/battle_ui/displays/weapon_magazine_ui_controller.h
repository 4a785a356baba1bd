#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct WeaponMagazineModel {
    /// While the magazine is not shown it has no pips.
    int pips = 0, lit = 0;
    void fields(Fields& f) {
        f("pips", pips);
        f("lit", lit);
    }
};

/// A pip for each missile that the tubes can hold, lit for those that can be fired now. It lies on the card of the
/// current missile, and goes while the player chooses another.
class WeaponMagazineUIController : public UIController<WeaponMagazineModel>,
                                   public SceneService<WeaponMagazineUIController> {
public:
    WeaponMagazineUIController() : UIController("BattleMagazine") {}

    void onFrame(float seconds) override;
};
