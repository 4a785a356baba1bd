/*
 * Lets the player pick, name, inspect and launch a ship, and leads on to the loadout tabs. The
 * ship in the hangar session is the source: refresh() copies it and the list of ships into the
 * model, and runs again when the session changes or ships are unlocked. Choosing and renaming
 * therefore write to the hangar and not to the list. The work done on each frame only watches
 * whether the player is writing, to move the camera.
 */
#include "hangar/screens/hangar_picker_ui_controller.h"

#include <algorithm>

#include "engine/data/enum_values.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/hangar_controller.h"
#include "hangar/progress/fleet_ranks.h"
#include "hangar/screens/hangar_tab_ui_controller.h"
#include "hangar/stage/hangar_camera_controller.h"

static const RegisterComponent<HangarPickerUIController> registered;

static HangarController& hangar() { return *HangarController::instance(); }

void ShipItemViewHolder::fields(Fields& f) {
    f("id", id);
    f("type", type);
    f("typeName", typeName);
    f("icon", icon);
    f("level", level);
    f("veterancy", veterancy);
    f("isLocked", isLocked);
    f("rank", rank);
}

void HangarPickerModel::fields(Fields& f) {
    f("ships", ships);
    f("ship", ship);
    f("name", name);
    f("type", type);
    f("typeIcon", typeIcon);
    f("typeName", typeName);
    f("attack", attack);
    f("defense", defense);
    f("mobility", mobility);
    f("support", support);
    f("isUnlocked", isUnlocked);
    f("canLaunch", canLaunch);
    f("lock", lock);
    f("lockRank", lockRank);
    f("isDetailsMode", isDetailsMode);
    f("isResetExpanded", isResetExpanded);
    f("page", page);
    f("armor", armor);
    f("figures", figures);
}

HangarPickerUIController::HangarPickerUIController() : UIController("HangarPicker") {
    screen.on("selectShip", [this] { selectShip(model.ship); });
    screen.on("previousShip", [this] { step(-1); });
    screen.on("nextShip", [this] { step(1); });
    on("changed", &HangarPickerUIController::rename);
    on("selectPage", &HangarPickerUIController::bindDetails);
    on("toggleDetails", &HangarPickerUIController::toggleDetails);
    on("toggleReset", &HangarPickerUIController::toggleReset);
    screen.on("closeMenu", [this] { model.isDetailsMode = model.isResetExpanded = false; });
    on("explain", &HangarPickerUIController::explain);
    // Each tab gets its own event, made from its name. The tab is captured by value, since the
    // loop variable is gone when the event comes.
    for (HangarTab tab : valuesOf<HangarTab>()) screen.on("open" + nameOf(tab), [tab] { hangar().switchToTab(tab); });
    for (LoadoutPart part : {LoadoutPart::Ammo, LoadoutPart::Turrets, LoadoutPart::Modules, LoadoutPart::All})
        screen.on("reset" + nameOf(part), [this, part] { askToReset(part); });
    screen.on("launch", [] { hangar().launch(); });
}

void HangarPickerUIController::onEnable() {
    UIController::onEnable();
    hangar().session.changed.subscribe(*this, &HangarPickerUIController::refresh);
    PrefsService::onPlayableShipsUnlocked.subscribe(*this, &HangarPickerUIController::refresh);
    model.isDetailsMode = model.isResetExpanded = false;
    refresh();
}

void HangarPickerUIController::onDisable() {
    UIController::onDisable();
    hangar().session.changed.unsubscribe(*this);
    PrefsService::onPlayableShipsUnlocked.unsubscribe(*this);
}

void HangarPickerUIController::refresh() {
    model.ships.clear();
    for (const Ship& ship : hangar().availableShips()) {
        // Veterancy is held between 0 and 3 to stay inside this table: 2 gives II, 5 would give
        // III, and 0 gives no numeral.
        static constexpr const char* numerals[] = {"", "I", "II", "III"};
        model.ships.push_back({.id = ship.prefabName,
                               .type = ship.display.type,
                               .typeName = Ship::DisplayStats::getTypeLabel(ship.display.type),
                               .icon = Ship::DisplayStats::getTypeIcon(ship.display.type),
                               .level = std::to_string(ship.display.level),
                               .veterancy = numerals[std::clamp(int(ship.display.veterancy), 0, 3)],
                               .isLocked = !ship.isUnlocked,
                               .rank = FleetRanks::rankThatUnlocks(ship.prefabName)});
    }
    const Ship& ship = hangar().session.ship();
    model.ship = ship.prefabName;
    model.name = ship.display.name;
    model.type = ship.display.type;
    model.typeIcon = Ship::DisplayStats::getTypeIcon(ship.display.type);
    model.typeName = Ship::DisplayStats::getTypeLabel(ship.display.type);
    model.attack = ship.display.statAttack;
    model.defense = ship.display.statDefense;
    model.mobility = ship.display.statMobility;
    model.support = ship.display.statSupport;
    model.isUnlocked = ship.isUnlocked;
    // Both must hold: a locked ship can stand here as the chosen one, but it cannot be launched.
    model.canLaunch = ship.isUnlocked && hangar().canLaunch();
    int rank = FleetRanks::rankThatUnlocks(ship.prefabName);
    model.lock = FleetRanks::lockText(rank);
    model.lockRank = std::to_string(rank);
    // The details belong to the same ship, so they are rebuilt with the rest; the page stays as
    // the player left it.
    bindDetails();
}

void HangarPickerUIController::bindDetails() {
    const Ship& ship = hangar().session.ship();
    // The armor sides are filled in whatever the page is; only the figures depend on it.
    model.armor = ShipDetails::armorSides(ship);
    model.figures = model.page == ShipDetailTab::Armor        ? ShipDetails::armor(ship)
                    : model.page == ShipDetailTab::Subsystems ? ShipDetails::subsystems(ship)
                                                              : ShipDetails::overview(ship);
}

/// Only one of the two is open at a time: the details of the ship, or the reset.
void HangarPickerUIController::toggleDetails() {
    model.page = ShipDetailTab::Overview;
    // The flag is read and not flipped here: the reset closes when the details are open, and is
    // left alone when they are not.
    if (model.isDetailsMode) model.isResetExpanded = false;
    // The page was just set back to the overview, so the figures of the former page must be
    // replaced.
    bindDetails();
}

void HangarPickerUIController::toggleReset() {
    if (model.isResetExpanded) model.isDetailsMode = false;
}

void HangarPickerUIController::askToReset(LoadoutPart part) {
    // The menu closes before the question is asked, so it stays closed whatever the answer is.
    model.isResetExpanded = false;
    engine().interface->ask(*this, {.title = "btn_reset_loadout", .text = resetQuestion(part)}, [part](int answer) {
        // Only answer 1 resets; any other leaves the loadout as it is. The part is captured by
        // value, so the callback does not depend on this method still running.
        if (answer == 1) HangarTabUIController::instance()->presentQuickAlert(resetLoadout(hangar().session, part));
    });
}

void HangarPickerUIController::selectShip(const std::string& ship) {
    model.isDetailsMode = false;
    hangar().selectShip(ship);
}

void HangarPickerUIController::step(int by) {
    auto chosen = std::ranges::find(model.ships, model.ship, &ShipItemViewHolder::id);
    // The list does not wrap around: at index 0 a step of -1 gives -1 and is ignored. A ship that
    // is not in the list counts as one past the end, so a step back from it lands on the last one.
    long next = chosen - model.ships.begin() + by;
    if (next < 0 || next >= std::ssize(model.ships)) return;
    playSound("Sound/ui_select");
    selectShip(model.ships[size_t(next)].id);
}

void HangarPickerUIController::rename() {
    // refresh() reads the name back from the ship, so a typed name that was not written there
    // would be lost with the next refresh.
    hangar().session.change([this](Ship& ship) { ship.display.name = model.name; });
}

/// While the player writes the name, he sees it on his ship.
void HangarPickerUIController::onFrame(float) {
    const bool isWriting = engine().interface && engine().interface->writingPlace();
    // Stores the new state and compares it with the old one in a single step, so the rest runs
    // just on the frame where writing starts or ends.
    if (std::exchange(isNaming, isWriting) == isWriting) return;
    playSound("Sound/ui_type", 0.5f);
    // isNaming already holds the new state here, so the camera goes to the name when writing
    // starts and back to manual control when it ends.
    hangar().cameras().switchTo(isNaming ? HangarView::NameEdit : HangarView::Manual);
}

void HangarPickerUIController::explain(const ShipFigure& figure) {
    engine().interface->ask(*this, {.title = figure.name, .text = figure.explanation, .answers = {"btn_close"}});
}
