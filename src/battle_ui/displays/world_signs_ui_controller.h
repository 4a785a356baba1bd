#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class PickupBundleController;

/// A few words over a place on the ice.
struct WorldSign {
    /// The sign goes with it.
    Handle<SceneObject> place;
    std::string text;
    void fields(Fields& f) {
        f("place", place);
        f("text", text);
    }
};

/// The button over a crate.
struct CrateButton {
    Handle<SceneObject> crate;
    bool canBeOpened = true, isOpening = false, isLocked = false;
    /// Until it locks itself, as the player reads it; empty for one without a lock.
    std::string timeLeft;
    /// Of its opening, or of the time that it has left.
    float progress = 0;
    void fields(Fields& f) {
        f("crate", crate);
        f("canBeOpened", canBeOpened);
        f("isOpening", isOpening);
        f("isLocked", isLocked);
        f("timeLeft", timeLeft);
        f("progress", progress);
    }
};

struct WorldSignsModel {
    std::vector<WorldSign> signs;
    std::vector<CrateButton> crates;
    void fields(Fields& f) {
        f("signs", signs);
        f("crates", crates);
    }
};

/// What the battle has to give: signs that tell of pickups and promotions, and a button over each crate.
class WorldSignsUIController : public UIController<WorldSignsModel>, public SceneService<WorldSignsUIController> {
public:
    WorldSignsUIController() : UIController("BattleWorldSigns") { on("openCrate", &WorldSignsUIController::open); }

    void showSign(Vector3 place, std::string text, float seconds);
    void offerCrate(PickupBundleController& crate);

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void open(const CrateButton& button);
};
