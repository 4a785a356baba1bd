#pragma once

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
/// more the picture glows and shakes. It is gone after three seconds; a new item takes the place of the last.
///
/// In a battle it presents what the player finds. Any other screen can have one, too.
class ItemPickupBannerViewHolder : public UIController<ItemPickupBannerModel> {
public:
    ItemPickupBannerViewHolder() : UIController("ItemPickupBanner") {}

    /// The icon is the path of a picture; empty is none.
    void present(std::string itemName, ItemRarity rarity, std::string icon);
    void dismiss() { model.isShown = false; }

    void onStart() override;

private:
    Routine runOut();

    Routine dismissal;
};
