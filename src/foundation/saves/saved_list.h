#pragma once

#include <algorithm>

#include "foundation/records/data_dto.h"
#include "foundation/records/episode.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/owned_items.h"
#include "foundation/saves/saved_store.h"

template <class T> using SavedList = SavedStore<std::vector<T>, DataDto<T>>;

// By which a saved record is known in each version of the game.
inline const std::string& identityOf(const auto& entry) { return entry.prefabName; }
inline const std::string& identityOf(const OwnedTurret& item) { return item.itemId; }
inline const std::string& identityOf(const OwnedAbility& item) { return item.itemId; }
inline const std::string& identityOf(const Episode& episode) { return episode.id; }
inline int identityOf(const FleetRank& rank) { return rank.rank; }

/// The entry of a list that is the same thing as this one; null when there is none.
template <class List, class T> auto findSame(List& list, const T& entry) {
    auto found = std::ranges::find_if(list, [&](auto& other) { return identityOf(other) == identityOf(entry); });
    return found == list.end() ? nullptr : &*found;
}

/// Today's catalogue, in its order, with the player's progress in it. `keep` takes that over from the saved entry.
template <class T, class Keep>
std::vector<T> withProgress(std::vector<T> catalogue, const DataDto<T>* saved, const Keep& keep) {
    if (saved)
        for (T& entry : catalogue)
            if (auto* same = findSame(saved->list, entry)) keep(entry, *same);
    return catalogue;
}

/// Entries take the place of those that are the same thing. What the list does not have is passed over.
template <class T> void updateIn(SavedList<T>& store, const std::type_identity_t<std::vector<T>>& changed) {
    if (changed.empty()) return;
    store.change([&](std::vector<T>& list) {
        for (T& entry : list)
            if (auto* same = findSame(changed, entry)) entry = *same;
    });
}

/// What the levels of an item have cost that its kind does not have any more.
template <class Item> double costOfLevels(Item item, int paidLevel) {
    constexpr int most = 100;  // no kind has had so many
    double cost = 0;
    if (paidLevel < most)
        for (; item.display.level < paidLevel; ++item.display.level) cost += item.nextUpgradeCost();
    return cost;
}
