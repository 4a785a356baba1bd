#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/outlaws_types.h"
#include "foundation/scenes/services.h"

struct HazardButtonModel {
    /// An icon; empty where there is no hazard.
    std::string icon;
    std::string title;
    void fields(Fields& f) {
        f("icon", icon);
        f("title", title);
    }
};

/// In battles that have an environmental hazard: a press slows time and tells what it does and how to live with it.
class BattleHazardButton : public UIController<HazardButtonModel>, public SceneService<BattleHazardButton> {
public:
    BattleHazardButton() : UIController("BattleHazard") { on("hazard", &BattleHazardButton::presentHazardInfo); }

    static Outlaws::HazardType getCurrentHazardType();
    /// How the keys of the hazard's texts and the name of its icon end: "solar_flare". Empty without a hazard.
    static std::string getHazardSuffixId(Outlaws::HazardType type);

    /// Tells about the hazard. Nothing happens while that is open.
    void presentHazardInfo();
    bool isPopupVisible() const { return popup.has_value(); }

    void onFrame(float seconds) override;

private:
    /// Owns the slow motion and the hold on the controls.
    std::optional<Scope> popup;
};
