/*
 * Lets the player try out and fit the guns, missiles or modules of his ship, one tab at a time. A
 * touch changes the slot, item or page in the model first, and the handlers then derive the rest
 * from it. refresh() works the pending proposal into the load and the slots and ends in
 * refreshCard(), while showOnShip() brings the stage and the camera into line, for turrets only. A
 * choice reaches the inventory through equip(), unequip() and upgrade(); rounds of a missile that
 * is already aboard change at once.
 */
#include "hangar/screens/hangar_loadout_ui_controller.h"

#include <algorithm>

#include "engine/interface/interface.h"
#include "foundation/defaults_service.h"
#include "hangar/screens/hangar_tab_ui_controller.h"
#include "hangar/stage/hangar_camera_controller.h"
#include "hangar/stage/hangar_environment_controller.h"
#include "hangar/stage/ship_stand.h"
#include "ships/ship_controller.h"

static const RegisterComponent<HangarLoadoutUIController> registered;

/// Seconds: a double click buys one level, and whoever presses the key for "equip" twice does not mean "unequip".
static constexpr double untilNextUpgrade = 0.25, untilUnequip = 0.5;

void HangarLoadoutModel::fields(Fields& f) {
    f("tab", tab);
    f("slots", slots);
    f("storage", storage);
    f("locked", locked);
    f("marks", marks);
    f("slot", slot);
    f("item", item);
    f("card", card);
    f("page", page);
    f("isBuiltIn", isBuiltIn);
    f("filledSlots", filledSlots);
    f("roomIcon", roomIcon);
    f("taken", taken);
    f("most", most);
    f("takenPart", takenPart);
    f("isOverfull", isOverfull);
    f("alarms", alarms);
    f("canEquip", canEquip);
    f("canUnequip", canUnequip);
    f("canUpgrade", canUpgrade);
    f("hasLevels", hasLevels);
    f("price", price);
    f("note", note);
    f("noteValues", noteValues);
    f("isHindered", isHindered);
    f("success", success);
    f("order", order);
    f("zoom", zoom);
    f("showsKillboxes", showsKillboxes);
}

HangarLoadoutUIController::HangarLoadoutUIController() : UIController("HangarLoadout") {
    screen.on("selectSlot", [this] {
        // A touch on the slot that is already shown must not run selectSlot(), which would drop
        // the item being tried out and its count.
        if (slot() != shownSlot) selectSlot();
    });
    on("selectItem", &HangarLoadoutUIController::selectItem);
    on("selectPage", &HangarLoadoutUIController::selectPage);
    on("changed", &HangarLoadoutUIController::refresh);
    on("close", &HangarLoadoutUIController::close);
    on("equip", &HangarLoadoutUIController::equip);
    on("unequip", &HangarLoadoutUIController::unequip);
    on("upgrade", &HangarLoadoutUIController::upgrade);
    on("explain", &HangarLoadoutUIController::explain);
    on("openShop", &HangarLoadoutUIController::openShop);
    screen.on("previousSlot", [this] { step(-1); });
    screen.on("nextSlot", [this] { step(1); });
    screen.on("more", [this](const HangarItem& item) { changeCount(item, 1); });
    screen.on("fewer", [this](const HangarItem& item) { changeCount(item, -1); });
    screen.on("zoom", [this] { hangar().cameras().setZoom(model.zoom); });
    on("toggleKillboxes", &HangarLoadoutUIController::toggleKillboxes);
}

HangarTabUIController& HangarLoadoutUIController::bar() const { return *HangarTabUIController::instance(); }
// The model holds slots as text counted from 1, the code counts them from 0: "3" gives 2, and no
// slot gives -1.
int HangarLoadoutUIController::slot() const { return model.slot.empty() ? -1 : std::stoi(model.slot) - 1; }

std::string HangarLoadoutUIController::fitted() const {
    return slot() >= 0 ? inventory().slots().at(size_t(slot())).key : "";
}

/// What already stands in the slot is no proposal.
Proposal HangarLoadoutUIController::proposal() const {
    return model.item == fitted() ? Proposal() : Proposal{model.item, slot(), proposedCount};
}

void HangarLoadoutUIController::onEnable() {
    UIController::onEnable();
    // Comes before the refresh, because inventory() picks its inventory by this tab.
    model.tab = hangar().tab().value_or(HangarTab::Ammo);
    hangar().session.changed.subscribe(*this, [this] {
        refresh();
        showGuns();  // the stand has taken off what was tried out
    });
    PrefsService::onMoneyUpdated.subscribe(*this, [this](double) { refresh(); });
    model.roomIcon = model.tab == HangarTab::Ammo ? "magazine" : "energy";
    model.slot.clear();
    // Matches the empty slot, so that the first touch of a slot counts as a change.
    shownSlot = -1;
    model.item.clear();
    model.success.clear();
    model.page = CardPage::Compare;
    refresh();
}

void HangarLoadoutUIController::onDisable() {
    UIController::onDisable();
    // While the scene unloads, the hangar and its stage may already be gone, so nothing below may
    // reach for them.
    if (scene().unloading()) return;
    hangar().session.changed.unsubscribe(*this);
    PrefsService::onMoneyUpdated.unsubscribe(*this);
    if (model.showsKillboxes) {
        // toggleKillboxes() applies the flag instead of flipping it, so the flag is cleared first;
        // the call then shows the room again.
        model.showsKillboxes = false;
        toggleKillboxes();
    }
    // Comes after toggleKillboxes(), which can put the proposed gun back on the stand.
    hangar().stand().takeOff();
    hangar().stand().pointOut(-1);
}

// The model follows the camera on each frame; the "zoom" event carries the player's own change the
// other way.
void HangarLoadoutUIController::onFrame(float) { model.zoom = hangar().cameras().zoom(); }

void HangarLoadoutUIController::refresh() {
    // Events, subscriptions and the delayed call in changeCount() all land here, so a controller
    // that is not running leaves its model alone.
    if (!running()) return;
    // Applied before the storage is read, so that the list below already follows the order.
    model.order.applyTo(hangar().turrets);
    model.storage = inventory().storage(slot());
    if (!findBy(model.storage, model.item, &HangarItem::key)) {  // the shop has bought what he was trying out
        model.item = fitted();
        hangar().stand().takeOff();
    }
    // Taken only now, since the lines above may have changed the item. Load and slots are then
    // worked out as if the proposal were already aboard.
    Proposal tried = proposal();
    Inventory::Load load = inventory().load(tried);
    model.slots = inventory().slots(tried);
    const auto empty = std::ranges::count(model.slots, "", &HangarItem::key);
    model.filledSlots = std::to_string(std::ssize(model.slots) - empty) + " / " + std::to_string(model.slots.size());
    model.locked = inventory().locked(slot());
    model.taken = load.taken;
    model.most = load.most;
    // The bar stops at full: 120 of 100 gives 1, and isOverfull tells the rest. Without any
    // capacity it is 0, which avoids a division by zero.
    model.takenPart = load.most > 0 ? std::min(float(load.taken) / float(load.most), 1.f) : 0;
    model.isOverfull = !load.fits();
    model.isBuiltIn = inventory().isBuiltIn(slot());
    // Both calls need what was set above: the marks use the slots, the card uses isOverfull and
    // isBuiltIn.
    markSlots();
    refreshCard();
}

void HangarLoadoutUIController::markSlots() {
    model.marks.clear();
    // Marks appear in two cases: no slot is chosen and the killboxes are off, which marks all
    // slots, or a slot is chosen and they are on, which marks that one. Otherwise the list stays
    // empty.
    if (model.tab != HangarTab::Turrets || model.showsKillboxes == model.slot.empty()) return;
    // Items carry slot numbers from 1, while the turret spawns of the ship count from 0.
    for (const HangarItem& item : model.slots)
        if (slot() < 0 || item.slot - 1 == slot())
            model.marks.push_back(
                {hangar().stand().unit()->turretSpawns().at(size_t(item.slot - 1)), item.slot, item.icon});
}

void HangarLoadoutUIController::refreshCard() {
    bool isUpgrade = model.page == CardPage::Upgrade;
    model.card.reset();
    if (model.item.empty()) return;
    model.card = isUpgrade ? inventory().nextLevel(model.item) : inventory().card(model.item, slot());
    HangarItem& item = model.card->item;
    auto price = inventory().upgradePrice(model.item);
    // A proposal without a key means that the item already stands in the slot, so it cannot be
    // fitted again, but perhaps taken out.
    bool isFitted = proposal().key.empty();
    model.hasLevels = item.level > 0;
    model.canEquip = !isUpgrade && !isFitted && !model.isOverfull;
    model.canUnequip = !isUpgrade && isFitted && !model.isBuiltIn;
    model.canUpgrade = isUpgrade && price && price->isAffordable();
    model.price = isUpgrade && price ? price->credits : 0;
    model.noteValues.clear();
    model.isHindered = false;
    // The first case that applies decides the note: price or top level on the upgrade page, then
    // too little room, then a built-in item, then the item's own hindrance, and last the
    // comparison.
    if (isUpgrade) {
        model.isHindered = price && !price->isAffordable();
        model.note = !price             ? "item_upgrade_max_level"
                     : model.isHindered ? "item_upgrade_cost_error"
                                        : "title_item_level";
        model.noteValues = {std::to_string(item.level)};
    } else if (model.isOverfull && !isFitted) {
        model.isHindered = true;
        model.note = inventory().overloaded();
    } else if (model.isBuiltIn) {
        model.note = "hangar_module_built_in";
    } else if (!item.hindrance.empty()) {
        model.isHindered = true;
        model.note = item.hindrance;
        model.noteValues = {std::to_string(item.hindranceNumber)};
    } else {
        // Asked without a proposal, the inventory gives what really stands in the slot;
        // model.slots already contains the item on trial.
        const HangarItem fitted = slot() >= 0 ? inventory().slots()[size_t(slot())] : HangarItem();
        model.note = fitted.key.empty() ? "hangar_on_trial" : isFitted ? "title_equipped" : "msg_equipped";
        model.noteValues = {fitted.kind};
    }
}

void HangarLoadoutUIController::selectSlot() {
    shownSlot = slot();
    model.page = CardPage::Compare;
    proposedCount = 1;
    model.item = fitted();
    refresh();
    showOnShip();
}

void HangarLoadoutUIController::step(int by) {
    int count = int(model.slots.size());
    // Wraps around at both ends, and adding the count keeps the remainder from going negative.
    // With 5 slots, a step on from "5" gives (4 + 1 + 5) % 5 + 1 = 1, and a step back from "1"
    // gives 5.
    model.slot = std::to_string((slot() + by + count) % count + 1);
    selectSlot();
}

/// Another touch of what he looks at already leaves everything as it is, also the rounds that he has counted.
void HangarLoadoutUIController::selectItem() {
    // model.item is already the touched one here, while the card still holds the one shown before.
    const bool isAnother = !model.card || model.card->item.key != model.item;
    // Comes before the early return, so that touching the shown item again also marks it as seen.
    inventory().markAsSeen(model.item);
    if (!isAnother) return;
    model.page = CardPage::Compare;
    proposedCount = 1;
    refresh();
    showOnShip();
    if (!model.isOverfull) return;
    shake(slot() + 1);
    playSound("Sound/ui_capacity_over");
}

void HangarLoadoutUIController::selectPage() { refreshCard(); }

void HangarLoadoutUIController::close() {
    // Without a slot, selectSlot() drops the item and the count and, for turrets, leads the camera
    // away from the single gun.
    model.slot.clear();
    selectSlot();
}

/// The name of a gun comes with its slot: the ship may have several of its kind.
std::string HangarLoadoutUIController::nameOfItem() const {
    const std::string name = engine().interface->texts.of(model.card->item.kind);
    return model.tab == HangarTab::Turrets
               ? DefaultsService::getDefaultString("hangar_turret_equip_confirmation", {name, model.slot})
               : name;
}

void HangarLoadoutUIController::equip() {
    const std::string name = nameOfItem();
    Refusal refusal = inventory().equip(proposal());
    if (!refusal.empty()) return bar().presentRefusal(refusal);
    bar().presentEquipAlert(name);
    nextUnequip = {clock(), untilUnequip};
    refresh();
    showOnShip();
}

void HangarLoadoutUIController::unequip() {
    if (!nextUnequip.isDue(clock())) return;
    // The name comes from the card, which may change as soon as the item is taken out.
    const std::string name = nameOfItem();
    inventory().unequip(slot());
    bar().presentUnequipAlert(name);
    selectSlot();
}

void HangarLoadoutUIController::upgrade() {
    if (!nextUpgrade.isDue(clock())) return;
    // Read before the upgrade, because the success text counts from the old level: 3 gives the
    // texts for 3 and 4.
    const int level = inventory().card(model.item).item.level;
    Refusal refusal = inventory().upgrade(model.item);
    if (!refusal.empty()) return bar().presentRefusal(refusal);
    playSound("Sound/ui_level_up");
    nextUpgrade = {clock(), untilNextUpgrade};
    auto textOf = [](int number) {
        return DefaultsService::getDefaultString("title_item_level", {std::to_string(number)});
    };
    model.success = textOf(level) + " → " + textOf(level + 1);
    // A second upgrade within 1.2 seconds would otherwise lose its text to the timer of the first.
    celebrating.stop();
    celebrating = after(*this, 1.2, [this] { model.success.clear(); });
}

Refusal HangarLoadoutUIController::changeProposedCount(int by) {
    Proposal changed = proposal();
    changed.count += by;
    // Only taking more is checked against the capacity; fewer rounds must stay possible even when
    // the ship is overfull.
    if (by > 0 && !inventory().load(changed).fits()) return inventory().overloaded();
    proposedCount = changed.count;
    refresh();
    return {};
}

void HangarLoadoutUIController::shake(int slot) {
    ++model.alarms;
    screen.play("Slots=" + std::to_string(slot), "shake");
}

/// The player says here how much he wants of a kind that is not aboard yet.
void HangarLoadoutUIController::changeCount(const HangarItem& item, int by) {
    // The last round cannot be taken away here: from a count of 1, one fewer would be 0 and is
    // ignored.
    if (item.count + by < 1) return;
    bool isAboard = hangar().session.ship().ammoLoadout.contains(item.key);
    Refusal refusal = isAboard ? hangar().ammo.changeCount(item.key, by) : changeProposedCount(by);
    if (refusal.empty()) return playSound("Sound/ui_slider_tick");
    shake(item.slot);
    // The refused change was not made, so the warning is set by hand; refresh() works out the true
    // value half a second later.
    model.isOverfull = true;
    // Stopping the former timer gives each new refusal its full half second.
    calming.stop();
    calming = after(*this, 0.5, [this] { refresh(); });
    bar().presentRefusal(refusal);
}

void HangarLoadoutUIController::explain() {
    engine().interface->ask(
        *this, {.title = model.card->caption, .text = model.card->caption + "_description", .answers = {"btn_close"}});
}

/// The shop shows modules that fit into the slot, if one is chosen.
void HangarLoadoutUIController::openShop() {
    AbilityInventory& modules = hangar().modules;
    if (model.tab == HangarTab::Modules && slot() >= 0) modules.wantedType = modules.typeOf(slot());
    hangar().showShop(true);
}

void HangarLoadoutUIController::showGuns() {
    if (model.tab != HangarTab::Turrets) return;
    ShipStand& stand = hangar().stand();
    // The previous trial is cleared first, so if no owned gun is found for the proposal, none is
    // left on trial.
    stand.takeOff();
    if (const Turret* gun = PrefsService::getOwnedTurret(proposal().key)) stand.tryOut(*gun, slot());
    stand.pointOut(slot());
    stand.showKillboxes(model.showsKillboxes, slot());
}

void HangarLoadoutUIController::showOnShip() {
    if (model.tab != HangarTab::Turrets) return;
    showGuns();
    HangarCameraController& cameras = hangar().cameras();
    if (slot() >= 0) cameras.focusOn(*hangar().stand().unit()->turretSpawns().at(size_t(slot())));
    // Killboxes win over the slot: their view is used whether or not one is chosen.
    cameras.switchTo(model.showsKillboxes ? HangarView::TurretKillbox
                     : slot() < 0         ? HangarView::TurretOverview
                                          : HangarView::TurretFocus);
}

void HangarLoadoutUIController::toggleKillboxes() {
    // The flag already holds its new value here: the room gives way while killboxes are shown and
    // returns afterwards.
    hangar().require<HangarEnvironmentController>().setRoomVisible(!model.showsKillboxes);
    markSlots();
    showOnShip();
}
