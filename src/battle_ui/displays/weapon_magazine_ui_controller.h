#pragma once

#include "engine/interface/ui_controller.h"

class WeaponSelectUIController;

struct WeaponMagazineModel {
    /// No pips while it is not shown.
    int pips = 0, lit = 0;
    void fields(Fields& f) {
        f("pips", pips);
        f("lit", lit);
    }
};

/// A pip for each missile that the tubes can hold, lit for those that can be fired now. It lies on the card of the
/// current missile, and goes while the player chooses another.
class WeaponMagazineUIController : public UIController<WeaponMagazineModel> {
public:
    WeaponMagazineUIController() : UIController("BattleMagazine") {}

    Handle<WeaponSelectUIController> picker;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;
};
