/*
 * Finds the ship that a unit or a squadron goes for. Both searches pick a side and hand it to
 * closestOn, which first throws the dice for the player's ship and then asks the ship registry for
 * the nearest. Nothing is kept between calls, so the same Seeker can get another answer next time.
 */
#include "npc/npc_targets.h"

#include <algorithm>

#include "engine/math/random.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

using NPCTargets::Seeker;

Seeker::Seeker(const ShipController& unit)
    : isEnemy(unit.isEnemyNPC()), place(unit.transform().position()), exclude{&unit} {}

static ShipController* playerShipFor(const Seeker& seeker) {
    ShipController* player = ShipInstanceManager::flagship();
    return player && !std::ranges::count(seeker.exclude, player) && !player->isDeadOrDestroyed() ? player : nullptr;
}

// With playerFocus 0.3, the player's ship is taken in about 30 of 100 searches on the friendly
// side, however far away it is. Otherwise distance decides, and the player's ship remains the
// answer when the registry finds none.
static ShipController* closestOn(Faction side, const Seeker& seeker, float playerFocus) {
    auto* registry = ShipInstanceManager::instance();
    if (!registry) return nullptr;
    ShipController* player = side == Faction::Friendly ? playerShipFor(seeker) : nullptr;
    if (player && Random::chance(playerFocus)) return player;
    ShipController* closest = registry->findClosestShip(side, seeker.place, seeker.exclude);
    return closest ? closest : player;
}

ShipController* NPCTargets::closestHostileShip(const Seeker& seeker, float playerFocus) {
    return closestOn(seeker.isEnemy ? Faction::Friendly : Faction::Enemy, seeker, playerFocus);
}

ShipController* NPCTargets::getClosestShipAsTarget(const Seeker& seeker, float playerFocus, float aggression) {
    ShipController* choice = Random::chance(aggression)
                                 ? closestHostileShip(seeker, playerFocus)
                                 : closestOn(seeker.isEnemy ? Faction::Enemy : Faction::Friendly, seeker, playerFocus);
    return choice ? choice : seeker.home ? seeker.home : playerShipFor(seeker);
}
