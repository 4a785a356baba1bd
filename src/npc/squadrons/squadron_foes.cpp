/*
 * Picks a target for a squadron out of a scan of missiles and units. Both entry points feed
 * candidates to a small collector that keeps the nearest within a shrinking limit, which starts at
 * the radius of the squadron's zone. In choose, the groups are tried by rank, and a hit in an
 * earlier one ends the search before distance to a later one matters.
 */
#include "npc/squadrons/squadron_foes.h"

#include <algorithm>

#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/turrets/target_scan.h"
#include "weapons/turrets/turret_controller.h"

namespace {
struct Nearest {
    /// Whoever is farther away does not count.
    float within;
    SceneObject* object = nullptr;

    // Whoever is accepted becomes the new limit. At equal distance the earlier candidate stays,
    // and one exactly at the starting limit is refused.
    void offer(const Component& candidate, float away) {
        if (away >= within) return;
        within = away;
        object = &candidate.object();
    }
    void offerMissiles(const TargetScan& scan, Vector3 middle) {
        for (const auto& [missile, place] : scan.missiles)
            if (missile && !missile->isDeadOrDestroyed()) offer(*missile, distance(place, middle));
    }
    void offerCraft(const TargetScan& scan, const FighterGroupController& squadron) {
        for (const auto& [unit, hitbox] : scan.units)
            if (unit && unit->unitType == UnitType::Fighter && !unit->isDeadOrDestroyed() &&
                isHostile(unit->faction(), squadron.faction()))
                offer(*unit, distance(hitbox.centre, squadron.zoneMiddle()));
    }
};
}  // namespace

/// Whether a squadron may fight a unit. Squadrons that mend go for friends who are hurt.
static bool mayFight(const FighterGroupController& squadron, const ShipController& unit) {
    if (unit.unitType == UnitType::Fighter || unit.unitType == UnitType::EscapePod || unit.isDeadOrDestroyed() ||
        !unit.running())
        return false;
    // A friend with all its hit points is no target, so one that has been mended drops out at the
    // next choice.
    return squadron.attackFriendlyOnly
               ? unit.faction() == squadron.faction() && unit.currentHitPoints() < unit.ship.getMaxHp()
               : isHostile(unit.faction(), squadron.faction());
}

SceneObject* SquadronFoes::choose(const FighterGroupController& squadron, const TargetScan& scan) {
    const bool isSentAtSomebody = squadron.isOrderedToAttack();
    Nearest nearest{squadron.zoneRadius()};
    if (squadron.moveDestinationPos() && !isSentAtSomebody)
        nearest.within = std::min(nearest.within, squadron.engagementZoneFocus);
    // Null when the target is not a ship; then only the distance decides. That distance is taken
    // from the middle of the squadron, while the other candidates are measured from the middle of
    // its zone.
    const ShipController* ship = squadron.focusTargetShip();
    if (isSentAtSomebody && (!ship || mayFight(squadron, *ship)) &&
        distance(squadron.focusTarget()->transform.position(), squadron.middle()) < nearest.within)
        return squadron.focusTarget();

    const Turret& gun = squadron.leaderFighter()->gun().turret;
    const bool isHunter = gun.canTargetProjectiles && gun.projectileDamage > gun.shipMaxDamage;
    if (isHunter || (gun.canTargetProjectiles && squadron.currentStance() == UnitStance::Defensive))
        nearest.offerMissiles(scan, squadron.zoneMiddle());
    if (isHunter && !squadron.guarded()) nearest.offerCraft(scan, squadron);
    // Ships are looked at only when no missile or craft was found in range, however near a ship
    // may be.
    if (nearest.object) return nearest.object;
    // The limit is copied because offer lowers it with halved distances. In a zone of 100 the
    // present target at 80 counts as 40, so another at 50 loses and one at 39 wins. At 150 it
    // would count as 75, but the test of the true distance keeps it out.
    const float zone = nearest.within;
    for (const auto& [unit, hitbox] : scan.units) {
        if (!unit || !mayFight(squadron, *unit)) continue;
        // The squadron stays with the target that it has, unless another is much nearer.
        const float share = squadron.dogfightTarget() == &unit->object() ? 0.5f : 1;
        if (const float away = hitbox.distanceTo(squadron.zoneMiddle()); away < zone)
            nearest.offer(*unit, away * share);
    }
    return nearest.object;
}

// Missiles and craft compete by distance alone here; orders, stance and the kind of gun play no
// part.
SceneObject* SquadronFoes::nearestThreat(const FighterGroupController& squadron, const TargetScan& scan) {
    Nearest nearest{squadron.zoneRadius()};
    nearest.offerMissiles(scan, squadron.zoneMiddle());
    nearest.offerCraft(scan, squadron);
    return nearest.object;
}
