/*
 * Keeps the bar at the top of the hangar in step with the hangar controller and shows short
 * messages for other screens. Each frame the title, tab and back key are read anew from the
 * controller, so nobody has to report a change. All messages pass through presentQuickAlert(),
 * which owns the one timer that hides them.
 */
#include "hangar/screens/hangar_tab_ui_controller.h"

#include "foundation/defaults_service.h"
#include "hangar/hangar_controller.h"

static const RegisterComponent<HangarTabUIController> registered;

void HangarBarModel::fields(Fields& f) {
    f("title", title);
    f("page", page);
    f("backKey", backKey);
    f("alert", alert);
    f("alerts", alerts);
    f("isAlarm", isAlarm);
}

HangarTabUIController::HangarTabUIController() : UIController("HangarBar") {
    screen.on("back", [] { HangarController::instance()->back(); });
    on("selectTab", &HangarTabUIController::selectTab);
}

void HangarTabUIController::selectTab() {
    // The page holds a tab's name, which is turned back into its value here. onFrame() overwrites
    // the page, so the choice lasts only if the controller takes it.
    HangarController::instance()->switchToTab(HangarTab(enumValue(enumText(HangarTab()), model.page)));
}

void HangarTabUIController::onFrame(float) {
    const HangarController& hangar = *HangarController::instance();
    auto tab = hangar.tab();
    model.page = tab ? nameOf(*tab) : "";
    model.title = tab ? "hangar_header_loadout" : "hangar_header";
    model.backKey = hangar.isMenuOpen() ? "" : "escape";
}

void HangarTabUIController::presentQuickAlert(const std::string& text, double seconds) {
    model.alert = text;
    model.isAlarm = false;
    // The count goes up even when the same text comes twice, so that the two can be told apart.
    ++model.alerts;
    // Without this the timer of the previous message would clear the new one too early.
    hiding.stop();
    hiding = after(*this, seconds, [this] { model.alert.clear(); }, Timeline::Real);
}

void HangarTabUIController::presentRefusal(const std::string& text) {
    presentQuickAlert(text);
    // Must come after presentQuickAlert(), which sets the alarm to false.
    model.isAlarm = true;
    playSound("Sound/ui_error");
}

void HangarTabUIController::presentEquipAlert(const std::string& itemName) {
    presentQuickAlert(DefaultsService::getDefaultString("msg_equipped", {itemName}), 1);
    playSound("Sound/ui_equip");
}

void HangarTabUIController::presentUnequipAlert(const std::string& itemName) {
    presentQuickAlert(DefaultsService::getDefaultString("msg_unequipped", {itemName}), 1);
    playSound("Sound/ui_unequip");
}
