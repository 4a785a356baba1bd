#pragma once

#include "engine/data/fields.h"
#include "foundation/records/item_rarity.h"

// What is saved of the turrets and modules that the player owns. All else comes from the catalogue.

struct OwnedTurret {
    static constexpr const char* listName = "turrets";

    std::string prefabName;
    /// The ship that carries it; none while it is in storage.
    std::string shipPrefabName;
    std::string itemId;
    int level = 0;
    ItemRarity rarity = ItemRarity::Common;
    /// Not looked at yet.
    bool isNew = false;
    void fields(Fields& f) {
        f("id", prefabName);
        f("ownerId", shipPrefabName);
        f("itemId", itemId);
        f("level", level);
        f("rarity", rarity);
        f("isNew", isNew);
    }
};

struct OwnedAbility {
    static constexpr const char* listName = "abilities";

    std::string prefabName;
    std::string shipPrefabName;
    std::string itemId;
    bool isNew = false;
    void fields(Fields& f) {
        f("id", prefabName);
        f("ownerId", shipPrefabName);
        f("itemId", itemId);
        f("isNew", isNew);
    }
};

/// A new identity for an item: a random GUID, "7c9e6679-7425-40de-944b-e07fc1f90ae7".
std::string newItemId();

/// A piece of this kind that the player has just got: it lies in storage.
template <class Item> Item newlyOwned(Item kind) {
    kind.shipPrefabName.clear();
    kind.itemId = newItemId();
    return kind;
}
