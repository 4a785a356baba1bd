/*
 * Passes the fields of a row with their names to `Fields`, and marks a row as locked, with the
 * rank that opens it.
 */
#include "hangar/items/hangar_item.h"

#include "hangar/progress/fleet_ranks.h"

void HangarItem::fields(Fields& f) {
    f("key", key);
    f("kind", kind);
    f("icon", icon);
    f("colour", colour);
    f("note", note);
    f("level", level);
    f("load", load);
    f("roomIcon", roomIcon);
    f("slot", slot);
    f("count", count);
    f("price", price);
    f("isUnavailable", isUnavailable);
    f("isProposed", isProposed);
    f("isEquipped", isEquipped);
    f("isNew", isNew);
    f("hindrance", hindrance);
    f("hindranceNumber", hindranceNumber);
}

void showLock(HangarItem& item) {
    item.isUnavailable = true;
    // Reads `kind`, which must be set before. The rank comes first, as the text is chosen by it.
    item.hindranceNumber = FleetRanks::rankThatUnlocks(item.kind);
    item.hindrance = FleetRanks::lockText(item.hindranceNumber);
}
