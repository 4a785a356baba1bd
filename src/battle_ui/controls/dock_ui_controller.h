#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class FighterGroupController;

/// A squadron that could land on its carrier.
struct DockOffer {
    Handle<FighterGroupController> squadron;
    Handle<SceneObject> carrier;
    void fields(Fields& f);
};

struct DockModel {
    std::vector<DockOffer> offers;
    void fields(Fields& f) { f("offers", offers); }
};

/// Who sends a squadron to its carrier may mean the place or the ship: for a moment there is a button over the carrier
/// to say that it shall land. It goes when he selects somebody else.
class DockUIController : public UIController<DockModel>, public SceneService<DockUIController> {
public:
    DockUIController() : UIController("BattleDocks") { on("dock", &DockUIController::dock); }

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void dock(const DockOffer& offer);
};
