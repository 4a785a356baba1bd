#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct BattleWarningModel {
    bool isShown = false;
    bool movement = false, energy = false, weapons = false, sensors = false;
    bool environment = false;
    void fields(Fields& f);
};

/// Banners about the flagship, each with a sound when it comes up: what does not work aboard, and dangers outside.
/// Those of hazards it reads from the BattleView.
class BattleWarningUIController : public UIController<BattleWarningModel>,
                                  public SceneService<BattleWarningUIController> {
public:
    BattleWarningUIController() : UIController("BattleWarnings") {}

    void onFrame(float seconds) override;

private:
    void set(bool& banner, bool visible, const char* sound);

    int playing = 0;
};
