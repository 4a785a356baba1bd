#pragma once

#include <deque>

#include "engine/interface/ui_controller.h"
#include "foundation/records/item_rarity.h"

struct ItemPickupBannerModel {
    bool isShown = false;
    std::string title, subtitle, icon;
    /// Names in the theme: of the rarity's colour, and of the glow at the edges of the picture, if there is any.
    std::string colour = "Common", glow;
    bool isShining = false;
    /// Counts them, so that the same item is seen to be presented again.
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

    /// In place of the last one. The icon is the path of a picture; empty is none.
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
    /// Those that the player has not seen yet.
    std::deque<Find> finds;
    Routine presenting, dismissal;
};
