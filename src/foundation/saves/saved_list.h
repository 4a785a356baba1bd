#pragma once

#include <algorithm>

#include "foundation/records/data_dto.h"
#include "foundation/saves/saved_store.h"

template <class T> using SavedList = SavedStore<std::vector<T>, DataDto<T>>;

/// The entry that is the same thing, as `identity` says; null when there is none.
template <class List, class T, class Identity> auto findSame(List& list, const T& entry, Identity identity) {
    auto found = std::ranges::find(list, entry.*identity, identity);
    return found == list.end() ? nullptr : &*found;
}

/// Today's catalogue, in its order, with the player's progress in it. `keep` takes that over from the saved entry.
template <class T, class Identity, class Keep>
std::vector<T> withProgress(std::vector<T> catalogue, const DataDto<T>* saved, Identity identity, const Keep& keep) {
    if (saved)
        for (T& entry : catalogue)
            if (auto* same = findSame(saved->list, entry, identity)) keep(entry, *same);
    return catalogue;
}

/// Entries take the place of those that are the same thing. What the list does not have is passed over.
template <class T, class File, class Identity>
void updateIn(SavedStore<std::vector<T>, File>& store, const std::type_identity_t<std::vector<T>>& changed,
              Identity identity) {
    if (changed.empty()) return;
    store.change([&](std::vector<T>& list) {
        for (T& entry : list)
            if (auto* same = findSame(changed, entry, identity)) entry = *same;
    });
}
