#pragma once

#include "engine/scene/component.h"
#include "foundation/records/loot.h"

class PickupController;

/// One thing that will be dropped: the template of its pickup, and how rare it is when it is a turret.
struct LootDrop {
    std::string pickup;
    ItemRarity rarity = ItemRarity::Common;
};

/// What a unit leaves behind. It is drawn once, when the unit comes; when its last hit point is gone, that lies in the
/// wreck, loose or in one crate.
class ShipLootDropController : public Component {
public:
    /// It draws from this table now, and not from that of the unit's record.
    void setup(const Loot& loot);
    const std::vector<LootDrop>& drops() const { return rolled; }
    // Both drop what was drawn, loose or in a crate, and leave nothing for a second time.
    void dropAllItems();
    void dropAllItemsAsBundle();
    /// The unit is lost; nothing has fallen yet.
    Event<> onDropAllItems;
    /// It has dropped this, loose and not in a crate.
    Event<PickupController&> onDropItem;

    /// Scatters these around a point, where nobody can take them for a moment.
    static std::vector<PickupController*> dropAllItems(Vector3 point, const std::vector<LootDrop>& drops);
    /// The same table with most turrets and modules turned into money, as they are outside of one-shot runs.
    static Loot replaceItemDropsWithMoney(const Loot& loot, float chance);

    void onCreate() override;
    void onStart() override;

private:
    void onUnitLost();

    std::optional<Loot> loadout;
    std::vector<LootDrop> rolled;
};
