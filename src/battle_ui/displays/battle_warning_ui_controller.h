#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct BattleWarningModel {
    bool isShown = false;
    bool movement = false, energy = false, weapons = false, sensors = false;
    bool environment = false, collision = false;
    void fields(Fields& f);
};

/// Banners about the flagship, each with a sound when it comes up: what does not work aboard, which it sees for itself,
/// and dangers outside, which it is told.
class BattleWarningUIController : public UIController<BattleWarningModel>,
                                  public SceneService<BattleWarningUIController> {
public:
    BattleWarningUIController() : UIController("BattleWarnings") {}

    /// The ship is in a hazard; something is in its way.
    void setEnvironmentWarningVisible(bool visible);
    void setCollisionWarningVisible(bool visible);

    void onFrame(float seconds) override;

private:
    void set(bool& banner, bool visible, const char* sound);

    int playing = 0;
};
