/*
 * Takes a name apart: "turret_rail_2" gives the ending "rail" and the scale 1.25.
 */
#include "weapons/weapon_looks.h"

#include "foundation/constants.h"

WeaponLook::WeaponLook(const std::string& prefabName) : kind(Constants::withoutPrefix(prefabName)) {
    // Without an underscore, npos + 1 is 0 and the ending is the whole kind.
    ending = kind.substr(kind.find('_') + 1);
    if (!ending.ends_with("_2")) return;
    ending.erase(ending.size() - 2);
    scale = 1.25f;
}
