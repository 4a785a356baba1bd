/*
 * Finds reported by the battle news wait in a queue, and one routine presents them in turn.
 * Presenting fills the model, plays motions and sounds, and starts a second routine that ends the
 * shining and then hides the banner. Both routines run side by side: the next find comes after 1.5
 * seconds, a banner lasts 3, so in a full queue each one replaces the last before it has gone.
 */
#include "battle_ui/overlays/item_pickup_banner_view_holder.h"

#include "combat/battle_news.h"
#include "combat/battle_view.h"
#include "foundation/defaults_service.h"

static const RegisterComponent<ItemPickupBannerViewHolder> registered;

/// The banner shines as it comes in, and is gone some time after that has faded.
static constexpr double shiningSeconds = 1, fadingSeconds = 2;
/// Seconds after which the next banner may take its place.
static constexpr double readingSeconds = 1.5;

/// What a rarity adds: motions of the theme that shake it and let the edges of the picture flicker, and its sounds.
struct Flourish {
    const char *shake, *flicker;
    std::vector<const char*> sounds;
};
// Common gets an empty flourish, whose motions are null pointers; they may be played for the other
// rarities only.
static Flourish flourishOf(ItemRarity rarity) {
    switch (rarity) {
    case ItemRarity::Common: break;
    case ItemRarity::Uncommon: return {"tremble", "flicker", {"Sound/ui_claim_flourish"}};
    case ItemRarity::Rare: return {"quake", "glimmer", {"Sound/ui_claim_flourish"}};
    case ItemRarity::Elite: return {"upheaval", "blaze", {"Sound/ui_claim_flourish", "Sound/ui_max_level"}};
    }
    return {};
}

void ItemPickupBannerModel::fields(Fields& f) {
    f("isShown", isShown);
    f("title", title);
    f("subtitle", subtitle);
    f("icon", icon);
    f("colour", colour);
    f("glow", glow);
    f("isShining", isShining);
    f("items", items);
}

void ItemPickupBannerViewHolder::onStart() {
    BattleNews::current().onItemFound.subscribe(
        *this, [this](const std::string& itemName, ItemRarity rarity, const std::string& icon) {
            finds.push_back({itemName, rarity, icon});
            // A routine that still runs will reach the new find by itself. A second one would
            // present over the first.
            if (!presenting.running()) presenting = presentFinds();
        });
}

Routine ItemPickupBannerViewHolder::presentFinds() {
    while (!finds.empty()) {
        const Find find = std::move(finds.front());
        finds.pop_front();
        present(find.itemName, find.rarity, find.icon);
        co_await secondsWhile(*this, BattleView::isReadable, readingSeconds, Timeline::Real);
    }
}

void ItemPickupBannerViewHolder::present(std::string itemName, ItemRarity rarity, std::string icon) {
    const std::string name = nameOf(rarity);
    // The whole model is replaced, so the count is carried over from the old one, which is read
    // before the assignment.
    model = {.isShown = true,
             .title = std::move(itemName),
             .subtitle = DefaultsService::getDefaultString(ItemRarityExtensions::getDisplayTextId(rarity)),
             .icon = std::move(icon),
             .colour = name,
             .glow = rarity == ItemRarity::Common ? "" : "glow" + name,
             .isShining = rarity != ItemRarity::Common,
             .items = model.items + 1};
    const Flourish flourish = flourishOf(rarity);
    if (rarity != ItemRarity::Common) {
        screen.play("Found", flourish.shake);
        screen.play("Glow", flourish.flicker);
    }
    for (const char* sound : flourish.sounds) playSound(sound);
    // Left running, the last banner's routine would hide this one too early: a banner that follows
    // after 1.5 seconds would be gone 1.5 seconds later.
    dismissal.stop();
    dismissal = runOut();
}

Routine ItemPickupBannerViewHolder::runOut() {
    co_await secondsWhile(*this, BattleView::isReadable, shiningSeconds, Timeline::Real);
    model.isShining = false;
    co_await secondsWhile(*this, BattleView::isReadable, fadingSeconds, Timeline::Real);
    dismiss();
}
