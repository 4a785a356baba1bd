/*
 * Offers a hail as long as there is a key for the button and the ship on the same object is alive.
 */
#include "battle_ui/marks/guest_sign.h"

#include "ships/ship_controller.h"

static const RegisterComponent<GuestSign> registered;

void GuestSign::fields(Fields& f) {
    f("isPointedAt", isPointedAt);
    f("hail", hail);
}

bool GuestSign::canBeHailed() const {
    const auto* guest = get<ShipController>();
    return !hail.empty() && guest && !guest->isDeadOrDestroyed();
}
