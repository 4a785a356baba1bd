#pragma once

#include "engine/interface/ui_controller.h"
#include "hangar/hangar_controller.h"
#include "hangar/screens/turret_order.h"

class HangarTabUIController;

/// Which modules the shop shows.
NAMED_ENUM(ModuleFilter, All, Active, Passive, Hybrid);

struct HangarShopModel {
    HangarTab tab = HangarTab::Turrets;
    std::vector<HangarItem> goods, storage;
    /// The key of what the player looks at; one of them is empty.
    std::string wanted, owned;
    std::optional<ItemCard> card;
    int64_t price = 0;
    bool canBuy = false;
    /// Why the player cannot buy or use it: the key of a text.
    std::string hindrance;
    /// The number in the text of the hindrance.
    int hindranceNumber = 0;
    /// How much of the ship's capacity is taken, and how much there is.
    int taken = 0, most = 0;
    /// The icon of the ship's capacity.
    std::string roomIcon;
    /// The player could buy it, but has no room for it now: a text that says so.
    std::string crowded;
    ModuleFilter filter = ModuleFilter::All;
    /// The order of the turrets that the player could sell.
    TurretOrder order;
    /// The player only wants to see what is for sale.
    bool isStorageHidden = false;
    void fields(Fields& f);
};

/// The shop of the hangar: for turrets, missiles or modules, as the tab from which the player comes. What it sells lies
/// at the left, what he could sell at the right.
class HangarShopViewController : public UIController<HangarShopModel> {
public:
    HangarShopViewController();

    void onEnable() override;
    void onDisable() override;

private:
    HangarController& hangar() const { return *HangarController::instance(); }
    Inventory& inventory() const { return hangar().inventory(model.tab); }
    void refresh();
    void look(const std::string& wanted, const std::string& owned);
    void selectFilter();
    void toggleStorage();
    void buy();
    void sell();
    /// With a yes, `trade` gets the name of what it is about.
    void ask(const char* title, const char* text, const std::function<void(const std::string& item)>& trade);
};
