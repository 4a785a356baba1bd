#include "foundation/templates/runtime_prefab_service.h"

#include "engine/engine.h"
#include "foundation/constants.h"
#include "foundation/helpers/find_by.h"
#include "foundation/records/ability.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"

const SceneObject* RuntimePrefabService::getPrefab(const std::string& name) {
    return Engine::current().templates.find(name);
}

std::string RuntimePrefabService::findSimilar(const std::string& name, const std::string& prefix) {
    std::string similar = prefix + Constants::withoutPrefix(name);
    return getPrefab(similar) ? similar : "";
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
    if (owned && owned->prefabName == name) return owned;
    const Turret* own = findBy(PrefsService::playableTurrets(), name, &Turret::prefabName);
    return own ? own : Turret::named(name);
}
