/*
 * Fills the drop-downs above a turret list and passes their choice on to the turret inventory.
 */
#include "hangar/screens/turret_order.h"

#include <algorithm>

#include "hangar/items/turret_inventory.h"

void TurretOrder::fields(Fields& f) {
    f("sortType", sortType);
    f("isSortDescending", isSortDescending);
    f("wantedKind", wantedKind);
    f("sortTypes", sortTypes);
    f("kinds", kinds);
}

void TurretOrder::applyTo(TurretInventory& turrets) {
    sortTypes = {"sort_category_type",   "sort_category_rarity", "sort_category_level",
                 "sort_category_energy", "sort_category_range",  "sort_category_dps"};
    // wantedKind is just a position, so the name is taken from the old list before that is
    // rebuilt. If a new kind slips in before it, position 2 becomes 3; a kind no longer owned
    // falls back to 0, all.
    std::string wanted = wantedKind > 0 ? kinds.at(size_t(wantedKind)) : "";
    kinds = TurretInventory::ownedKinds();
    kinds.insert(kinds.begin(), "title_all");
    auto found = std::ranges::find(kinds, wanted);
    wantedKind = found == kinds.end() ? 0 : int(found - kinds.begin());

    turrets.sortType = SortType(sortType);
    turrets.isSortDescending = isSortDescending;
    turrets.wantedKind = wantedKind > 0 ? wanted : "";
}
