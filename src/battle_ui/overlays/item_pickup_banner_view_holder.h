#pragma once

#include <deque>

#include "engine/interface/ui_controller.h"
#include "foundation/records/item_rarity.h"

struct ItemPickupBannerModel {
    bool isShown = false;
    std::string title, subtitle, icon;
    /// The rarity's colour in the theme.
    std::string colour = "Common";
    /// The glow at the edges of the picture, a name in the theme, too; empty is none.
    std::string glow;
    bool isShining = false;
    /// Counts the items, so that the same one is seen to be presented again.
    int items = 0;
    void fields(Fields& f);
};

/// The flourish for a new item: its picture and its name slide in, in the colour of its rarity. The rarer it is, the
/// more the picture glows and shakes. It is gone after three seconds.
///
/// In a battle it presents what the player finds, one after the other. Any other screen can have one, too.
class ItemPickupBannerViewHolder : public UIController<ItemPickupBannerModel> {
public:
    ItemPickupBannerViewHolder() : UIController("ItemPickupBanner") {}

    /// Shows an item in the place of the last one. The icon is the path of a picture; empty is none.
    void present(std::string itemName, ItemRarity rarity, std::string icon);
    void dismiss() { model.isShown = false; }

    void onStart() override;

private:
    Routine presentFinds();
    Routine runOut();

    struct Find {
        std::string itemName;
        ItemRarity rarity;
        std::string icon;
    };
    /// What the player has found, and not seen yet.
    std::deque<Find> finds;
    Routine presenting, dismissal;
};
