/*
 * Lets the player split the loot of a run into things to keep and things to be paid for, and hands
 * the result to the listeners of onConfirmPressed. items holds the state of each thing; refresh
 * rebuilds the lists of the model from it, while the money total is set by loading and then
 * corrected by each move. Loading comes before present, because onEnable builds the lists from
 * what items already holds.
 */
#include "outlaws/results/reward_select_ui_controller.h"

#include <algorithm>

#include "battle_ui/overlays/item_pickup_banner_view_holder.h"
#include "engine/interface/interface.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/text_injector.h"
#include "hangar/screens/currency_view_controller.h"
#include "outlaws/results/outlaws_result_ui_controller.h"
#include "outlaws/results/run_rewards.h"

static const RegisterComponent<RewardSelectUIController> registered;

void RewardSelectModel::fields(Fields& f) {
    f("tab", tab);
    f("loot", loot);
    f("keep", keep);
    f("lootTitle", lootTitle);
    f("seenLoot", seenLoot);
    f("seenKeep", seenKeep);
    f("card", card);
    f("roomIcon", roomIcon);
    f("worth", worth);
    f("money", money);
    f("upgradeKits", upgradeKits);
    f("moneyColour", moneyColour);
    f("upgradeKitsColour", upgradeKitsColour);
    f("ownMoney", ownMoney);
    f("ownUpgradeKits", ownUpgradeKits);
}

RewardSelectUIController::RewardSelectUIController() : UIController("RewardSelect") {
    // A change of tab needs only look, whose refresh at the end fills the loot list again for the
    // tab in the model.
    screen.on("selectTab", [this] { look(""); });
    screen.on("lookAtLoot", [this] { look(model.seenLoot); });
    screen.on("lookAtKept", [this] { look(model.seenKeep); });
    screen.on("back", [this] { dismiss(); });
    screen.on("explain", [this] {
        const std::string& caption = model.card->caption;
        engine().interface->ask(*this, {.title = caption, .text = caption + "_description", .answers = {"btn_close"}});
    });
    on("move", &RewardSelectUIController::move);
    on("claim", &RewardSelectUIController::confirm);
}

/// What is built into a ship cannot be kept, and is always paid.
void RewardSelectUIController::loadLootAndConvertUpgrades(const Outlaws::Session& run, const std::vector<Reward>& pay) {
    // Both inventories are built on this session, so the ship is shown in it before they make the
    // cards below.
    session.show(run.currentShip);
    items.clear();
    const Price upgrades = RunRewards::worthOfUpgrades(run);
    model.money = upgrades.credits;
    model.upgradeKits = upgrades.upgradeKits;
    // Every type but UpgradeKit counts as money: 2 kits and 300 of anything else raise the totals
    // by 2 and 300.
    for (const Reward& reward : pay)
        (reward.type == ResourceType::UpgradeKit ? model.upgradeKits : model.money) += reward.amount();
    // Each row starts with isKept false, so its worth belongs in the money total from the outset,
    // and only move takes it out.
    auto add = [this](const auto& inventory, const auto& piece, LootTab kind, int worth) {
        HangarItem row = inventory.card(piece.itemId).item;
        row.isNew = false;
        if (!inventory.isUnlocked(piece)) showLock(row);  // at home it lies in storage until then
        items.push_back({row, piece.asReward(), kind, worth});
    };
    for (const Turret& turret : PrefsService::loadTurretsOwned(true)) {
        model.money += turret.fullBuyPrice();
        add(turrets, turret, LootTab::Turret, turret.fullBuyPrice());
    }
    for (const Ability& module : PrefsService::loadAbilitiesOwned(true)) {
        model.money += module.buyPrice;
        // The price is added even if the module gets no row. With prices of 400 and 600, the
        // second unique, money grows by 1000, of which only 400 can be given up again.
        if (!module.isUnique) add(modules, module, LootTab::Module, module.buyPrice);
    }
}

/// Shows or hides the results, and the purse of the run, which is of no more use.
void RewardSelectUIController::toggleOthers(bool shown) {
    for (AnyUIController* other : std::initializer_list<AnyUIController*>{scene().first<OutlawsResultUIController>(),
                                                                          scene().first<CurrencyViewController>()})
        if (other) other->anyScreen().hidden.set(*this, !shown);
}

void RewardSelectUIController::onEnable() {
    UIController::onEnable();
    toggleOthers(false);
    playSound("Sound/ui_shop_open");
    auto home = PrefsService::playerProfile().currencies;
    model.ownMoney = int64_t(home[ResourceType::Money]);
    model.ownUpgradeKits = int64_t(home[ResourceType::UpgradeKit]);
    // This first refresh fills model.loot so that its first row can be chosen below.
    refresh();
    look(model.loot.empty() ? "" : model.loot.front().key);
}

void RewardSelectUIController::onDisable() {
    UIController::onDisable();
    toggleOthers(true);
}

// The pointer leads into items and holds until that vector is filled again; it is null when no row
// has the key.
RewardSelectUIController::Item* RewardSelectUIController::find(const std::string& key) {
    auto found = std::ranges::find(items, key, [](const Item& item) { return item.row.key; });
    return found == items.end() ? nullptr : &*found;
}

static std::string colourOf(int64_t total) { return total > 0 ? "good" : total < 0 ? "bad" : "white"; }

void RewardSelectUIController::refresh() {
    model.moneyColour = colourOf(model.money);
    model.upgradeKitsColour = colourOf(model.upgradeKits);
    model.loot.clear();
    model.keep.clear();
    // left counts what is not kept in both tabs, the list only the current one: with 3 turrets and
    // 9 modules left, the turret tab is titled 3/12.
    int left = 0;
    for (const Item& item : items) {
        left += !item.isKept;
        if (item.isKept) model.keep.push_back(item.row);
        else if (item.kind == model.tab) model.loot.push_back(item.row);
    }
    model.lootTitle = DefaultsService::getDefaultString("title_loot") + " (" + std::to_string(model.loot.size()) + "/" +
                      std::to_string(left) + ")";
}

void RewardSelectUIController::look(const std::string& key) {
    // The lookup comes first because key may refer to model.seenLoot or model.seenKeep itself,
    // which the next lines overwrite.
    const Item* item = find(key);
    model.seenLoot = item && !item->isKept ? key : "";
    model.seenKeep = item && item->isKept ? key : "";
    model.card.reset();
    model.worth = item ? item->worth : 0;
    if (item) model.card = item->kind == LootTab::Turret ? turrets.card(key) : modules.card(key);
    refresh();
}

void RewardSelectUIController::move(const HangarItem& row) {
    Item* item = find(row.key);
    if (!item) return;
    item->isKept = !item->isKept;
    // Keeping a thing forgoes its price, and putting it back restores it: for a turret worth 1200
    // a total of 5000 falls to 3800 and later returns to 5000.
    model.money += item->isKept ? -item->worth : item->worth;
    // On a pointer any_cast yields null instead of throwing when the reward holds no Turret, so
    // such a reward shows no banner.
    auto* turret = std::any_cast<Turret>(&item->reward.data);
    if (item->isKept && turret && turret->display.rarity > ItemRarity::Common)
        object().require<ItemPickupBannerViewHolder>().present(
            engine().interface->texts.of(item->row.kind) + " " + DefaultsService::getDefaultString("item_label_turret"),
            turret->display.rarity, turret->display.iconPath);
    look("");
}

void RewardSelectUIController::confirm() {
    const std::string bullet =
        TextInjector::getInjectedText("\n<color={$OrangePrimary}><size=1.25em>•</size></color> <b>");
    const std::string kits = DefaultsService::getDefaultString(
        "item_amount", {std::to_string(model.upgradeKits), StringExtensions::upgradeKitsFor(model.upgradeKits)});
    const std::string summary =
        bullet + kits + "</b>" + bullet + StringExtensions::formatAsCurrency(double(model.money)) + "</b>";
    engine().interface->ask(*this,
                            {.title = "reward_select_confirm_title",
                             .text = "reward_select_confirm_description",
                             .values = {summary},
                             .answers = {"btn_cancel", "btn_confirm"},
                             .isGrave = true},
                            [this](int answer) {
                                // Answers count from 0 in the order given above, so 1 is
                                // btn_confirm; any other leaves the screen open. The rewards are
                                // put together only now, and are handed over before dismiss brings
                                // the results back.
                                if (answer != 1) return;
                                onConfirmPressed.raise(convertSelectedToRewards());
                                dismiss();
                            });
}

/// The rewards come in this order: money, kits, turrets, modules.
std::vector<Reward> RewardSelectUIController::convertSelectedToRewards() const {
    std::vector<Reward> rewards;
    // A total below 1 gives no reward, so with nothing paid and nothing kept the list is empty.
    if (model.money >= 1) rewards.emplace_back(ResourceType::MoneyBonus, int(model.money));
    if (model.upgradeKits >= 1) rewards.emplace_back(ResourceType::UpgradeKit, int(model.upgradeKits));
    for (LootTab kind : {LootTab::Turret, LootTab::Module})
        for (const Item& item : items)
            if (item.isKept && item.kind == kind) rewards.push_back(item.reward);
    return rewards;
}
