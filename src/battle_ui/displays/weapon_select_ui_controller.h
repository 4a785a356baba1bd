#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

/// One kind of missile aboard.
struct WeaponItem {
    int index = 0;
    std::string id, icon;
    int level = 0, ammo = 0;
    /// How far the next round is loaded, from 0 to 1.
    float reload = 0;
    void fields(Fields& f);
};

struct WeaponSelectModel {
    bool isOpen = false;
    /// The kind that the player fires; none without missiles.
    std::optional<WeaponItem> current;
    std::vector<WeaponItem> weapons;
    std::string chosen;
    /// In units of the interface: a longer list scrolls.
    float listHeight = 0;
    void fields(Fields& f);
};

/// The kind of missile that the player fires, with its level, what is left of it and how far the next round is. A tap
/// opens the list of all kinds aboard, and the battle runs at half speed until he has chosen.
class WeaponSelectUIController : public UIController<WeaponSelectModel>, public SceneService<WeaponSelectUIController> {
public:
    WeaponSelectUIController();

    /// Whether the list is open.
    bool isOverlayVisible() const { return model.isOpen; }
    /// Opens the list, or closes it without a choice.
    void onWeaponSelectButtonPressed();
    void dismissPicker() { setOpen(false); }
    void scrollWeaponList(float notches) { screen.scroll("WeaponList", notches); }
    Event<> onWeaponSelectOpened, onWeaponSelectClosed;

    void onFrame(float seconds) override;
    void onDisable() override;

private:
    void choose(const WeaponItem& item);
    void setOpen(bool open);
};
