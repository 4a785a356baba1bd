/*
 * Registers the sign as a component and hands its fields over by name.
 */
#include "battle_ui/marks/map_sign.h"

static const RegisterComponent<MapSign> registered;

void MapSign::fields(Fields& f) {
    f("icon", icon);
    f("colour", colour);
    f("label", label);
    f("progress", progress);
    f("isAlwaysShown", isAlwaysShown);
}
