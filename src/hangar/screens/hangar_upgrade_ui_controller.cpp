/*
 * Lets the player plan upgrades for the current ship, see their effect, and pay for them, for an
 * overclock or for a retrofit. The plan lives in a ShipUpgrades object made by onEnable();
 * increase(), decrease() and undo() change it and then call refresh(), which compares the ship as
 * it is with the ship as planned. The three purchases go through confirm(), which checks the
 * price, asks, pays and then either celebrates or tells the refusal. A change of the session also
 * leads to refresh(), so the rows follow the ship.
 */
#include "hangar/screens/hangar_upgrade_ui_controller.h"

#include "engine/data/enum_values.h"
#include "engine/interface/interface.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/reward.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/hangar_controller.h"
#include "hangar/items/figure_format.h"
#include "hangar/screens/hangar_tab_ui_controller.h"
#include "ships/ship_extensions.h"

static const RegisterComponent<HangarUpgradeUIController> registered;

void StatUpgradeItemViewHolder::fields(Fields& f) {
    f("id", id);
    f("stat", stat);
    f("value", value);
    f("planned", planned);
    f("chosen", chosen);
    f("base", base);
    f("part", part);
    f("limit", limit);
    f("canIncrease", canIncrease);
    f("canDecrease", canDecrease);
    f("canOverclock", canOverclock);
    f("isOverclocked", isOverclocked);
}

void HangarUpgradeModel::fields(Fields& f) {
    f("ship", ship);
    f("type", type);
    f("typeIcon", typeIcon);
    f("level", level);
    f("maxLevel", maxLevel);
    f("nextMaxLevel", nextMaxLevel);
    f("stats", stats);
    f("page", page);
    f("armor", armor);
    f("figures", figures);
    f("anyChosen", anyChosen);
    f("canRetrofit", canRetrofit);
    f("missing", missing);
    f("needsKits", needsKits);
    f("credits", credits);
    f("kits", kits);
    f("kitsOwned", kitsOwned);
    f("creditsColour", creditsColour);
    f("kitsColour", kitsColour);
    f("success", success);
    f("successText", successText);
}

static HangarController& hangar() { return *HangarController::instance(); }
static std::string currency(int64_t credits) { return StringExtensions::formatAsCurrency(double(credits)); }

HangarUpgradeUIController::HangarUpgradeUIController() : UIController("HangarUpgrades") {
    on("increase", &HangarUpgradeUIController::increase);
    on("decrease", &HangarUpgradeUIController::decrease);
    on("overclock", &HangarUpgradeUIController::overclock);
    on("apply", &HangarUpgradeUIController::apply);
    on("undo", &HangarUpgradeUIController::undo);
    on("retrofit", &HangarUpgradeUIController::retrofit);
    // refresh() reads model.page to choose the figures, so a change of page needs no handler of
    // its own.
    on("selectPage", &HangarUpgradeUIController::refresh);
    screen.on("explain", [this](const ShipFigure& figure) {
        engine().interface->ask(*this, {.title = figure.name, .text = figure.explanation, .answers = {"btn_close"}});
    });
}

void HangarUpgradeUIController::onEnable() {
    UIController::onEnable();
    // Has to exist before refresh() runs, which reads the plan from it. Each time the screen opens
    // it starts with a new one.
    upgrades = std::make_unique<ShipUpgrades>(hangar().session);
    hangar().session.changed.subscribe(*this, &HangarUpgradeUIController::refresh);
    refresh();
}

/// What he has chosen and not paid for is forgotten. He is told so, as when he undoes it himself.
void HangarUpgradeUIController::onDisable() {
    UIController::onDisable();
    // While the scene unloads, the bar that undo() sends its message to may already be gone, so
    // nothing is said then.
    if (upgrades->anyChosen() && !scene().unloading()) undo();
    hangar().session.changed.unsubscribe(*this);
    model.success.clear();
}

// Builds one row. The bar's three marks are shares of the most that any ship can have: with a most
// of 1000, a base of 400 and a multiplier of 1.5, base is 0.4 and limit 0.6. A planned value of
// 700 gives a part of 0.7 and, being above 600, counts as overclocked.
StatUpgradeItemViewHolder HangarUpgradeUIController::bind(ShipStat stat, const Ship& now, const Ship& planned) const {
    const FigureFormat& format = formatOf(stat);
    float most = ShipExtensions::getStatMax(stat), base = ShipExtensions::getStatDefault(now, stat),
          limit = base * ShipExtensions::getStatMaxMultiplier(stat);
    int chosen = upgrades->chosen(stat);
    return {.id = enumName(enumCodes(stat), int64_t(stat)),
            .stat = stat,
            .value = format.text(now.getStat(stat)),
            .planned = chosen ? format.text(planned.getStat(stat)) : "",
            .chosen = chosen,
            .base = most > 0 ? base / most : 0,
            .part = most > 0 ? planned.getStat(stat) / most : 0,
            .limit = most > 0 ? limit / most : 0,
            .canIncrease = upgrades->canIncrease(stat) || planned.display.isMaxLevel(),
            .canDecrease = chosen > 0,
            .canOverclock = upgrades->canOverclock(stat),
            .isOverclocked = planned.getStat(stat) > limit};
}

void HangarUpgradeUIController::refresh() {
    // Name and type come from the ship as it is; levels, armour and figures come from the planned
    // one, so a choice shows before it is paid for.
    const Ship now = hangar().session.ship(), planned = upgrades->planned();
    model.ship = now.prefabName;
    model.type = now.display.type;
    model.typeIcon = Ship::DisplayStats::getTypeIcon(now.display.type);
    model.level = std::to_string(planned.display.level);
    model.maxLevel = std::to_string(planned.display.maxLevel);
    model.nextMaxLevel = std::to_string(planned.display.maxLevel + StatChange::Retrofit::levelIncrease);
    model.armor = ShipDetails::armorSides(planned);
    model.figures = model.page == ShipDetailTab::Armor ? ShipDetails::armor(planned) : ShipDetails::subsystems(planned);
    model.stats.clear();
    for (ShipStat stat : valuesOf<ShipStat>()) model.stats.push_back(bind(stat, now, planned));

    model.anyChosen = upgrades->anyChosen();
    model.canRetrofit = upgrades->canRetrofit();
    // When a retrofit is possible its cost takes the place of the sum for the chosen upgrades, as
    // both share the same price fields.
    Price price = model.canRetrofit ? Price{StatChange::Retrofit::cost} : upgrades->costs();
    model.credits = price.credits;
    model.kits = price.upgradeKits;
    model.kitsOwned = int64_t(PrefsService::playerCurrencies()[ResourceType::UpgradeKit]);
    model.missing = price.missing();
    // Credits and kits are each tested alone, so that only the one that falls short turns red.
    // Here the credits are set to 0 to leave them out.
    model.needsKits = !Price{0, price.upgradeKits}.isAffordable();
    model.creditsColour = Price{price.credits}.isAffordable() ? "text" : "bad";
    model.kitsColour = model.needsKits ? "bad" : "text";
}

void HangarUpgradeUIController::increase(const StatUpgradeItemViewHolder& row) {
    // An empty text means that the upgrade was added to the plan; otherwise it is the reason, and
    // the rows need no rebuilding.
    std::string refusal = upgrades->increase(row.stat);
    if (!refusal.empty()) {
        HangarTabUIController::instance()->presentRefusal(refusal);
        return playSound("Sound/ui_max_level");
    }
    playSound("Sound/ui_slider_tick");
    refresh();
}

void HangarUpgradeUIController::decrease(const StatUpgradeItemViewHolder& row) {
    upgrades->decrease(row.stat);
    playSound("Sound/ui_slider_tick");
    refresh();
}

void HangarUpgradeUIController::undo() {
    upgrades->forget();
    HangarTabUIController::instance()->presentQuickAlert("msg_pending_upgrades_reset");
    refresh();
}

void HangarUpgradeUIController::confirm(const Price& price, const char* title, const char* text,
                                        const std::vector<std::string>& values, const std::function<std::string()>& pay,
                                        const std::function<void()>& done) {
    // Whoever can't pay gets the message about what is missing at once and is never asked.
    if (const std::string missing = price.missing(); !missing.empty())
        return HangarTabUIController::instance()->presentRefusal(
            DefaultsService::getDefaultString("hangar_upgrades_insufficient_resources", {missing}));
    // The answer comes later, so the lambda keeps copies of `pay` and `done`; references to the
    // caller's temporaries would be dead by then.
    engine().interface->ask(*this, {.title = title, .text = text, .values = values}, [=](int answer) {
        if (answer != 1) return;
        // The purchase can still fail after the yes, so `done` runs only when `pay` returns an
        // empty text.
        std::string refusal = pay();
        if (refusal.empty()) done();
        else HangarTabUIController::instance()->presentRefusal(refusal);
    });
}

void HangarUpgradeUIController::apply() {
    Price price = upgrades->costs();
    confirm(
        price, "hangar_upgrades_apply_upgrades", "hangar_upgrades_apply_confirm",
        {currency(price.credits), std::to_string(price.upgradeKits)}, [this] { return upgrades->apply(); },
        [this] {
            // The level is read when the payment has gone through, not when the question is put.
            celebrate("hangar_title_upgrade_done",
                      DefaultsService::getDefaultString("msg_upgrade_success", {model.level}), "Sound/ui_upgrade");
        });
}

void HangarUpgradeUIController::overclock(const StatUpgradeItemViewHolder& row) {
    // A copy with one more level, used only to work out the value for the question; the ship of
    // the session stays as it is.
    Ship better = hangar().session.ship();
    ++better.statUpgradeLevels[row.stat];
    const Price next = ShipExtensions::costOfUpgrades(StatChange::Overclock::level, StatChange::Overclock::level + 1);
    std::string name = DefaultsService::getDefaultString(row.id),
                effect = name + " " + row.value + " → " + formatOf(row.stat).text(better.getStat(row.stat));
    confirm(
        {StatChange::Overclock::cost}, "btn_overclock", "hangar_upgrades_overclock_confirm",
        {currency(StatChange::Overclock::cost), effect, StringExtensions::formatAsCurrency(double(next.credits), "")},
        [this, stat = row.stat] { return upgrades->overclock(stat); },
        [=, this] { celebrate("hangar_title_overclock_done", name, "Sound/ui_overclock"); });
}

void HangarUpgradeUIController::retrofit() {
    // Put together before the question, since a refresh() after the payment would have moved both
    // numbers on.
    std::string levels = model.maxLevel + " → " + model.nextMaxLevel;
    confirm(
        {StatChange::Retrofit::cost}, "btn_retrofit", "hangar_upgrades_retrofit_confirm",
        {currency(StatChange::Retrofit::cost), hangar().session.ship().display.shipClass.current(), model.nextMaxLevel},
        [this] { return upgrades->retrofit(); },
        [=, this] { celebrate("hangar_title_retrofit_done", levels, "Sound/ui_retrofit"); });
}

void HangarUpgradeUIController::celebrate(const char* title, const std::string& text, const char* sound) {
    model.success = title;
    model.successText = text;
    playSound(sound);
    // Stops the earlier countdown. Otherwise a second success 1.5 seconds after the first would
    // vanish after half a second.
    celebrating.stop();
    celebrating = after(*this, 2, [this] { model.success.clear(); });
}
