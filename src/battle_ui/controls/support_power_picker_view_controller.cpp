/*
 * Runs the list of support powers, where being enabled and being open are the same thing. Showing
 * and dismissing only switch the component; onEnable() and onDisable() take the other controls
 * away and give them back, whichever way the list closes. While it is open, the points and the
 * three groups are built anew each frame, so what can be paid follows the points.
 */
#include "battle_ui/controls/support_power_picker_view_controller.h"

#include "abilities/support/support_power_controller.h"
#include "battle/support_service.h"
#include "combat/player_command.h"
#include "combat/player_input.h"

static const RegisterComponent<SupportPowerPickerViewController> registered;

void SupportPowerItem::fields(Fields& f) {
    f("id", id);
    f("icon", icon);
    f("description", description);
    f("cost", cost);
    f("isAvailable", isAvailable);
}

void SupportPickerModel::fields(Fields& f) {
    f("points", points);
    f("fraction", fraction);
    f("supply", supply);
    f("offense", offense);
    f("reinforcement", reinforcement);
}

SupportPowerPickerViewController::SupportPowerPickerViewController() : UIController("SupportPicker") {
    on("choosePower", &SupportPowerPickerViewController::choose);
    on("closeSupport", &SupportPowerPickerViewController::dismissPicker);
}

void SupportPowerPickerViewController::showPicker() {
    if (isOpen()) return;
    playSound("Sound/ui_support_open");
    setEnabled(true);
}

void SupportPowerPickerViewController::dismissPicker() {
    if (!isOpen()) return;
    playSound("Sound/ui_cancel");
    setEnabled(false);
}

void SupportPowerPickerViewController::onEnable() {
    toggleControls(*this, false);
    // The model is filled before the base class opens the screen, so that it does not start with
    // old figures.
    followPoints();
    UIController::onEnable();
}

void SupportPowerPickerViewController::onDisable() {
    toggleControls(*this, true);
    UIController::onDisable();
}

void SupportPowerPickerViewController::onFrame(float) {
    followPoints();
    // Gives way as soon as something else waits for the player to act.
    if (PlayerCommand::current().isAnyAwaitingInteraction()) dismissPicker();
}

void SupportPowerPickerViewController::followPoints() {
    const float points = PlayerCommand::current().supportPoints;
    model.points = int(points);
    // With 3.25 points the model holds 3 whole ones and a fraction of 0.25.
    model.fraction = points - std::floor(points);
    model.supply = itemsOf(SupportPowerType::Supply);
    model.offense = itemsOf(SupportPowerType::Offense);
    model.reinforcement = itemsOf(SupportPowerType::Reinforcement);
}

std::vector<SupportPowerItem> SupportPowerPickerViewController::itemsOf(SupportPowerType type) const {
    std::vector<SupportPowerItem> items;
    const SupportService* service = SupportService::instance();
    for (SupportPowerController* power : service ? service->powers() : std::vector<SupportPowerController*>()) {
        const SupportPower& record = power->supportPower;
        // Powers that are too dear stay in the list, marked as not available. The exact points
        // count, not the rounded ones: at a cost of 3, 2.9 points are too few and 3 are enough.
        if (record.type == type)
            items.push_back({record.prefabName, record.display.iconPath, record.display.description, record.spCost,
                             PlayerCommand::current().supportPoints >= float(record.spCost)});
    }
    return items;
}

void SupportPowerPickerViewController::choose(const SupportPowerItem& item) {
    const SupportService* service = SupportService::instance();
    if (!service) return;
    for (SupportPowerController* power : service->powers()) {
        if (power->supportPower.prefabName != item.id) continue;
        playSound("Sound/ui_support_deploy");
        // Closes without dismissPicker(), which would play the sound of cancelling. The controls
        // are given back before the power starts to prepare.
        setEnabled(false);
        power->prepare();
        return;
    }
}
