#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class PickupBundleController;

/// A few words over a place on the ice, or over a thing that waits to be pressed.
struct WorldSign {
    /// What the sign stands over. When that goes, the sign goes, too.
    Handle<SceneObject> place;
    std::string text;
    void fields(Fields& f) {
        f("place", place);
        f("text", text);
    }
};

/// The icon on something that drifts there for the player to fetch.
struct PickupSign {
    Handle<SceneObject> pickup;
    std::string icon;
    void fields(Fields& f) {
        f("pickup", pickup);
        f("icon", icon);
    }
};

/// The button over a crate.
struct CrateButton {
    Handle<SceneObject> crate;
    bool canBeOpened = true, isOpening = false, isLocked = false;
    /// How long it takes until the crate locks itself, as the player reads it; empty for one without a lock.
    std::string timeLeft;
    /// How far the crate is open, or how much of its time has passed, from 0 to 1.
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

/// The button over somebody who can be hailed.
struct HailButton {
    Handle<SceneObject> guest;
    std::string text;
    /// How far it stands below the guest's middle, in units of the interface: upwards is negative.
    float height = 0;
    void fields(Fields& f) {
        f("guest", guest);
        f("text", text);
        f("height", height);
    }
};

struct WorldSignsModel {
    std::vector<WorldSign> signs, presses;
    std::vector<PickupSign> pickups;
    std::vector<CrateButton> crates;
    std::vector<HailButton> hails;
    void fields(Fields& f) {
        f("signs", signs);
        f("presses", presses);
        f("pickups", pickups);
        f("crates", crates);
        f("hails", hails);
    }
};

/// What the battle has to give: an icon on each pickup, signs that tell what was in it, of promotions or what to press,
/// and a button over each crate and each guest.
class WorldSignsUIController : public UIController<WorldSignsModel>, public SceneService<WorldSignsUIController> {
public:
    WorldSignsUIController();

    void showSign(Vector3 place, std::string text, float seconds);
    void offerCrate(PickupBundleController& crate);

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void open(const CrateButton& button);
    void hail(const HailButton& button);
    void followPickups();
    void followGuests();
    void followButtons();
};
