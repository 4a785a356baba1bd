#pragma once

#include "engine/scene/component.h"
#include "foundation/records/loot.h"

/// What a unit leaves behind. It is drawn once, when the unit comes; when its last hit point is gone, that lies in the wreck.
class ShipLootDropController : public Component {
public:
    /// Another table than that of the unit's record.
    void setup(const Loot& loot);
    const std::vector<std::string>& drops() const { return pickups; }
    void dropAllItems();
    /// For each thing that lies there.
    Event<SceneObject&> onDropItem;

    /// The same table with most turrets and modules turned into money, as they are outside of one-shot runs.
    static Loot replaceItemDropsWithMoney(const Loot& loot, float chance);

    void onStart() override;

private:
    Loot loadout;
    std::vector<std::string> pickups;
    bool isSet = false;
};
