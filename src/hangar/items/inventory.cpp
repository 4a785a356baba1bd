/*
 * Passes the fields of a card with their names to `Fields`.
 */
#include "hangar/items/inventory.h"

void ItemCard::fields(Fields& f) {
    f("item", item);
    f("caption", caption);
    f("isExplained", isExplained);
    f("texts", texts);
    f("room", room);
    f("figures", figures);
}
