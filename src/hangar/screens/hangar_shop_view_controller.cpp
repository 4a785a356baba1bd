/*
 * Shows what can be bought and sold in the hangar for one kind of item, and carries out the trade.
 * onEnable() takes the tab and the module filter from the hangar controller. After that a
 * selection goes through look(), which stores the keys, and refresh() rebuilds the model from the
 * inventory. refresh() also runs when the session reports a change, so buy() and sell() don't
 * touch the model themselves. Both hand their trade to ask(), which runs it only after a yes.
 */
#include "hangar/screens/hangar_shop_view_controller.h"

#include "engine/interface/interface.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "hangar/screens/hangar_tab_ui_controller.h"

static const RegisterComponent<HangarShopViewController> registered;

void HangarShopModel::fields(Fields& f) {
    f("tab", tab);
    f("goods", goods);
    f("storage", storage);
    f("wanted", wanted);
    f("owned", owned);
    f("card", card);
    f("price", price);
    f("canBuy", canBuy);
    f("hindrance", hindrance);
    f("hindranceNumber", hindranceNumber);
    f("taken", taken);
    f("most", most);
    f("roomIcon", roomIcon);
    f("crowded", crowded);
    f("filter", filter);
    f("order", order);
    f("isStorageHidden", isStorageHidden);
}

HangarShopViewController::HangarShopViewController() : UIController("HangarShop") {
    screen.on("lookAtGoods", [this] { look(model.wanted, ""); });
    screen.on("lookAtOwned", [this] {
        inventory().markAsSeen(model.owned);
        look("", model.owned);
    });
    // Both events end in selectFilter(), which drops the selection, as the chosen item may not be
    // in the newly filtered or sorted lists.
    on("selectFilter", &HangarShopViewController::selectFilter);
    on("changed", &HangarShopViewController::selectFilter);
    on("toggleStorage", &HangarShopViewController::toggleStorage);
    on("buy", &HangarShopViewController::buy);
    on("sell", &HangarShopViewController::sell);
    screen.on("explain", [this] {
        engine().interface->ask(
            *this,
            {.title = model.card->caption, .text = model.card->caption + "_description", .answers = {"btn_close"}});
    });
}

void HangarShopViewController::onEnable() {
    UIController::onEnable();
    model.tab = hangar().tab().value_or(HangarTab::Turrets);
    std::optional<AbilityModuleType> wanted = hangar().modules.wantedType;
    // All takes the first place in ModuleFilter, so a module type lies one further on: type 0
    // becomes filter 1, Active. refresh() takes the one off again.
    model.filter = wanted ? ModuleFilter(int(*wanted) + 1) : ModuleFilter::All;
    model.order = {};
    model.isStorageHidden = false;
    hangar().session.changed.subscribe(*this, &HangarShopViewController::refresh);
    look("", "");
}

void HangarShopViewController::onDisable() {
    UIController::onDisable();
    hangar().session.changed.unsubscribe(*this);
    // The wanted type lives in the hangar controller and outlasts this screen, so it is cleared
    // here lest the filter still hold elsewhere.
    hangar().modules.wantedType.reset();
}

void HangarShopViewController::refresh() {
    if (model.tab == HangarTab::Modules)
        hangar().modules.wantedType =
            model.filter == ModuleFilter::All ? std::nullopt : std::optional(AbilityModuleType(int(model.filter) - 1));
    // Filter and order are written into the inventories first, because the lists fetched below
    // depend on them.
    model.order.applyTo(hangar().turrets);
    model.goods = inventory().forSale();
    model.storage = inventory().sellable();
    const Inventory::Load load = inventory().load();
    model.taken = load.taken;
    model.most = load.most;
    if (!model.goods.empty()) model.roomIcon = model.goods[0].roomIcon;
    model.crowded.clear();
    const HangarItem* item = model.owned.empty() ? findBy(model.goods, model.wanted, &HangarItem::key)
                                                 : findBy(model.storage, model.owned, &HangarItem::key);
    // A key that is no longer in its list finds nothing, and then no card is shown.
    model.card.reset();
    if (!item) return;
    model.card = inventory().card(item->key);
    model.price = item->price;
    model.hindrance.clear();
    // The rest concerns buying only, so an item that the player owns needs none of it.
    if (!model.owned.empty()) return;
    const Refusal refusal = inventory().whyNotBuy(item->key);
    model.canBuy = refusal.empty();
    // Only a lack of credits is told by the refusal; for anything else the item's own text is
    // used, since hindranceNumber belongs to that one.
    model.hindrance = refusal == "not_enough_credits_buy" ? refusal : item->hindrance;
    model.hindranceNumber = item->hindranceNumber;
    // Lack of room is a warning and doesn't clear canBuy. With 8 of 10 taken, a load of 3 makes 11
    // and brings the text; a load of 2 just fits and doesn't.
    if (model.canBuy && load.taken + item->load > load.most) model.crowded = inventory().overloaded();
}

// Callers fill at most one of the two keys, since refresh() lets an owned item win over a wanted
// one.
void HangarShopViewController::look(const std::string& wanted, const std::string& owned) {
    model.wanted = wanted;
    model.owned = owned;
    refresh();
}

void HangarShopViewController::selectFilter() { look("", ""); }
void HangarShopViewController::toggleStorage() { look(model.wanted, ""); }

void HangarShopViewController::ask(const char* title, const char* text,
                                   const std::function<void(const std::string& item)>& trade) {
    // Indexed by the number of the tab, so the entries must stay in the order of HangarTab.
    static constexpr const char* labels[] = {"item_label_ammo", "item_label_turret", "item_label_module"};
    std::string name = engine().interface->texts.of(model.card->item.kind) + " " +
                       DefaultsService::getDefaultString(labels[size_t(model.tab)]);
    if (model.tab != HangarTab::Ammo) name = DefaultsService::getDefaultString("item_amount", {"1", name});
    engine().interface->ask(*this,
                            {.title = title,
                             .text = text,
                             .values = {name, StringExtensions::formatAsCurrency(double(model.price))},
                             .answers = {"btn_cancel", title},
                             .icon = model.card->item.icon},
                            [=](int answer) {
                                // Answers count from 0: cancel is 0, and 1 is the button that
                                // bears the title.
                                if (answer == 1) trade(name);
                            });
}

void HangarShopViewController::buy() {
    // The key is copied when the question is put, so the trade concerns that item even if the
    // selection changes before the answer.
    ask("btn_buy_item", "item_buy_description", [this, key = model.wanted](const std::string& item) {
        HangarTabUIController& bar = *HangarTabUIController::instance();
        Refusal refusal = inventory().buy(key);
        if (!refusal.empty()) return bar.presentRefusal(refusal);
        playSound("Sound/ui_buy");
        bar.presentQuickAlert(DefaultsService::getDefaultString("msg_obtained", {item}), 1);
    });
}

void HangarShopViewController::sell() {
    ask("btn_sell_item", "item_sell_description", [this, key = model.owned](const std::string& item) {
        if (!inventory().sell(key)) return;
        playSound("Sound/ui_sell");
        HangarTabUIController::instance()->presentQuickAlert(DefaultsService::getDefaultString("msg_sold", {item}), 1);
    });
}
