/*
 * Finds records by prefab name; for missiles and turrets what the player has goes before the
 * catalogue, and the make of another side is found by exchanging the prefix of the name.
 */
#include "foundation/templates/runtime_prefab_service.h"

#include "foundation/constants.h"
#include "foundation/find_by.h"
#include "foundation/records/ability.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"

const Projectile* RuntimePrefabService::findSimilarWeapon(const std::string& name, const std::string& prefix) {
    return Projectile::named(prefix + Constants::withoutPrefix(name));
}

// From "player_turret_flak" the side is cut off and the other one put in front, which leads to
// "enemy_turret_flak".
const Turret* RuntimePrefabService::findSimilarTurret(const std::string& name, const std::string& prefix) {
    return Turret::named(prefix + Constants::withoutPrefix(name));
}

const Projectile* RuntimePrefabService::projectileFor(const std::string& name) {
    const Projectile* own = findBy(PrefsService::playableProjectiles(), name, &Projectile::prefabName);
    return own ? own : Projectile::named(name);
}

const Ability* RuntimePrefabService::abilityFor(const std::string& name) {
    return findBy(PrefsService::playableAbilities(), name, &Ability::prefabName);
}

const Turret* RuntimePrefabService::turretFor(const std::string& name, const std::string& itemId) {
    const Turret* owned = itemId.empty() ? nullptr : PrefsService::getOwnedTurret(itemId);
    // The kind asked for outweighs the id: an owned turret of another kind is passed over, and the
    // search goes on by name.
    if (owned && owned->prefabName == name) return owned;
    const Turret* own = findBy(PrefsService::playableTurrets(), name, &Turret::prefabName);
    return own ? own : Turret::named(name);
}
