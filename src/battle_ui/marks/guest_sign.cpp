#include "battle_ui/marks/guest_sign.h"

static const RegisterComponent<GuestSign> registered;

void GuestSign::fields(Fields& f) {
    f("isPointedAt", isPointedAt);
    f("hail", hail);
}
