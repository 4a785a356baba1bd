/*
 * Ties the lifetime statistics to their keys and derives favourites and totals from the stored
 * counts. The derived values are computed on each call from shipsUsed and projectilesFired, so
 * they cannot drift from those maps.
 */
#include "foundation/records/player_stats.h"

#include <algorithm>
#include <limits>

#include "foundation/defaults_service.h"
#include "foundation/find_by.h"

void PlayerStats::fields(Fields& f) {
    f("totalGametime", totalGametime);
    f("escapePodsSpawned", escapePodsSpawned);
    f("escapePodsCaptured", escapePodsCaptured);
    f("projectileHits", projectileHits);
    f("projectilesFired", projectilesFired);
    f("projectilesIntercepted", projectilesIntercepted);
    f("damageDealt", damageDealt);
    f("damageTaken", damageTaken);
    f("enemyShipKills", enemyShipKills);
    f("enemyFighterKills", enemyFighterKills);
    f("escapePodKills", escapePodKills);
    f("structureKills", structureKills);
    f("armorDamageDealt", armorDamageDealt);
    f("armorsBroken", armorsBroken);
    f("subsystemDamageDealt", subsystemDamageDealt);
    f("subsystemsDisabled", subsystemsDisabled);
    f("subsystemsImpaired", subsystemsImpaired);
    f("pickupsCollected", pickupsCollected);
    f("highestCombo", highestCombo);
    f("averageAccuracy", averageAccuracy);
    f("shipsUsed", shipsUsed);
    f.derived("favoriteShip", &PlayerStats::favoriteShip);
    f.derived("favoriteShipType", &PlayerStats::favoriteShipType);
    f.derived("favoriteProjectile", &PlayerStats::favoriteProjectile);
    f.derived("totalProjectilesFired", &PlayerStats::totalProjectilesFired);
}

/// The first of those that were counted most often.
static std::string favorite(const OrderedMap<std::string, int>& counts) {
    std::string best;
    int most = 0;
    // The strict comparison keeps the earlier name on a tie: counts of 3, 5 and 5 give the second.
    // A count of 0 never wins, so an empty map gives an empty name.
    for (auto& [name, count] : counts)
        if (count > most) {
            best = name;
            most = count;
        }
    return best;
}

std::string PlayerStats::favoriteShip() const { return favorite(shipsUsed); }
std::string PlayerStats::favoriteProjectile() const { return favorite(projectilesFired); }

std::optional<ShipType> PlayerStats::favoriteShipType() const {
    // The saved name may match no default ship, and then there is no type.
    const Ship* ship = findBy(DefaultsService::defaultShips(), favoriteShip(), &Ship::prefabName);
    return ship ? std::optional(ship->display.type) : std::nullopt;
}

int PlayerStats::totalProjectilesFired() const {
    // Summed in 64 bits and then capped, as the counts together may exceed an int: two counts of
    // 2,000,000,000 give 2,147,483,647 instead of wrapping to a negative number.
    int64_t total = 0;
    for (auto& [name, count] : projectilesFired) total += count;
    return int(std::min<int64_t>(total, std::numeric_limits<int>::max()));
}
