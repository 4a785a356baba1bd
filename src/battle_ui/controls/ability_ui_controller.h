#pragma once

#include <optional>
#include <set>

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class AbilityController;

/// One button of the bar.
struct AbilityButton {
    /// No module in this slot, or one that the ship is too small for.
    bool isEmpty = true;
    size_t slot = 0;
    std::string id, icon, key;
    /// The colour of its kind of module.
    std::string colour;
    /// What it costs, in whole units of power.
    int cost = 0;
    /// The colour of the cost in the theme: one that the ship cannot pay is too dear.
    std::string price;
    /// What is left of the cooldown, from 0 to 1.
    float cooldown = 0;
    /// What is left of the cooldown, in seconds.
    float seconds = 0;
    bool canPress = false, isReady = false, isAiming = false, isActive = false, isDisabled = false;
    /// Counts the times that a unique module has become ready.
    int cues = 0;
    void fields(Fields& f);
};

struct AbilityModel {
    std::vector<AbilityButton> buttons;
    bool isAiming = false;
    void fields(Fields& f) {
        f("buttons", buttons);
        f("isAiming", isAiming);
    }
};

/// The bar of four buttons for the modules of the selected unit: what each costs, when it is ready, what it does now.
/// Pressed, a module works, or waits for a point of the ice; pressed again, it does not want one any more.
class AbilityUIController : public UIController<AbilityModel>, public SceneService<AbilityUIController> {
public:
    static constexpr size_t buttonCount = 4;
    AbilityUIController();

    /// A button was pressed, and its module took that: the slot, from 0.
    Event<int> onAbilityBtnPressed;

    /// One more button, which a mission lends the flagship while it lasts; it stands behind those of the modules.
    std::optional<AbilityButton> missionButton;
    Event<> onMissionBtnPressed;

    void onFrame(float seconds) override;

private:
    /// The modules with a button, the ship's own unique ones first.
    std::vector<AbilityController*> modules() const;
    void show(AbilityButton& button, const AbilityController& module);
    void press(const AbilityButton& button);

    /// The numbers of the modules that can be used, as far as the player has heard of it.
    std::set<int> ready;
};
