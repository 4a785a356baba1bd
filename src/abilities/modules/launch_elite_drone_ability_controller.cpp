/*
 * Builds a squadron for each use, hides its craft, releases them one by one through the carrier,
 * and gives those in flight a place to hold at each physics step until the time is up. Then the
 * survivors fly back in, and the squadron is removed. The loop in perform() drives launch() and
 * escort(); they and the missile copying find the craft through `swarm`, which drones() narrows to
 * the active ones. The copying hangs on the player's weapons and does nothing while no drone is
 * out.
 */
#include "abilities/modules/launch_elite_drone_ability_controller.h"

#include <algorithm>

#include "combat/battle_chatter_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/effects/prop.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<LaunchEliteDroneAbilityController> registered;

/// Seconds between two drones.
static constexpr float launchInterval = 1.5f;
/// How far the place of each drone is beside the last one's, and above the ship.
static constexpr float placeApart = 15, height = 10;

void LaunchEliteDroneAbilityController::fields(Fields& f) {
    InteractiveAbilityController::fields(f);
    f("eliteDrone", eliteDrone);
    f("spawnCount", spawnCount);
    f("orbitRadius", orbitRadius);
    f("orbitSpeed", orbitSpeed);
    f("syncAttackCooldown", syncAttackCooldown);
}

void LaunchEliteDroneAbilityController::onStart() {
    InteractiveAbilityController::onStart();
    // On a ship other than the player's flagship this is null, and its drones copy nothing. The
    // subscription outlasts a single use, so the handler itself has to check whether drones are
    // out.
    if (auto* weapons = ship().isPlayerPrimaryUnit ? PlayerWeaponController::instance() : nullptr)
        weapons->onProjectileFired.subscribe(*this, &LaunchEliteDroneAbilityController::onProjectileFired);
}

void LaunchEliteDroneAbilityController::activate() {
    // The work goes on after the active time, until the last drone is in. A use that comes before
    // that is ignored, as it would replace `executing` and `swarm` under the drones still flying.
    if (!executing.running()) executing = execute();
}

std::vector<FighterController*> LaunchEliteDroneAbilityController::drones() const {
    auto out = swarm ? swarm->fighters() : std::vector<FighterController*>();
    // Craft that still wait for their turn are inactive. Left in, they would take up places in
    // escort() and could be picked to fire a missile.
    std::erase_if(out, [](const FighterController* drone) { return !drone->object().active(); });
    return out;
}

Routine LaunchEliteDroneAbilityController::perform() {
    auto* carrier = ShipCarrierController::of(ship());
    if (!carrier) co_return;
    const Handle<FighterGroupController> squadron =
        FighterGroupController::create({.kind = eliteDrone,
                                        .faction = ship().faction(),
                                        .isPlayerOwned = ship().isPlayerOwned(),
                                        .place = ship().transform().position(),
                                        .count = spawnCount});
    const Prop all(&squadron->object());  // whatever ends this, nobody stays behind
    swarm = squadron;
    squadron->setCurrentStance(UnitStance::Aggressive);
    const auto crew = squadron->fighters();
    // Handles, because a craft may be gone before its turn comes. Such a one still uses up its
    // turn, so `launched` reaches the end all the same.
    const std::vector<Handle<FighterController>> waiting(crew.begin(), crew.end());
    for (FighterController* drone : crew) drone->object().setActive(false);

    size_t launched = 0;
    for (GameTimer next; !activeUntil.isDue(clock()) && squadron; co_await physicsStep()) {
        if (launched < waiting.size() && next.every(launchInterval, clock())) {
            if (FighterController* drone = waiting[launched++].get()) launch(*drone, *carrier);
            // Said once: as soon as all have had their turn, the outer condition fails.
            if (launched == waiting.size() && ship().isPlayerOwned())
                BattleChatterService::play({squadron->speaker(), ChatterInfo::Situation::LaunchFightersComplete});
        }
        escort(float(Clock::frameSeconds));
    }
    // Those that never left are not among drones(); they go with the squadron when `all` ends. If
    // the whole squadron is lost, the list is empty and the wait ends at once.
    std::vector<Routine> ways;
    for (FighterController* drone : drones())
        ways.push_back(carrier->comeIn(*drone, Random::whole(0, carrier->hangarCount())));
    while (std::ranges::any_of(ways, &Routine::running)) co_await nextFrame();
}

// The event comes last, so that whoever hears it finds the drone on its way and already scaled to
// the ship's level.
void LaunchEliteDroneAbilityController::launch(FighterController& drone, ShipCarrierController& carrier) {
    carrier.flyOut(drone, Random::whole(0, carrier.hangarCount()), orbitRadius);
    carrier.scaleStatsByShipLevel(drone);
    onEliteDroneLaunched.raise(drone);
}

/// Each drone has its place between the ship and whoever is nearest. With nobody there, they circle the ship.
void LaunchEliteDroneAbilityController::escort(float seconds) {
    const Vector3 home = ship().transform().position();
    const ShipController* enemy = ShipInstanceManager::current().findClosestEnemyShip(home);
    const FighterGroupController* squadron = FighterGroups::current().closest(Faction::Enemy, home);
    std::optional<Vector3> foe;
    if (enemy) foe = enemy->transform().position();
    // A squadron counts only when it is nearer than the nearest ship: with a ship at 300 units and
    // a squadron's middle at 200, the drones turn to the squadron.
    if (squadron && (!foe || distance(squadron->middle(), home) < distance(*foe, home))) foe = squadron->middle();

    orbit += orbitSpeed * seconds;
    const auto out = drones();
    for (size_t i = 0; i < out.size(); ++i) {
        // Centres the row on the line to the enemy. Three drones get -1, 0 and 1, which is 15
        // units apart; two get -0.5 and 0.5. Since only active drones are counted, the row closes
        // up when one is lost.
        const float place = float(i) - (float(out.size()) - 1) / 2;
        // The height is taken out, so that a higher or lower enemy does not tilt the row. Without
        // an enemy the drones share the circle evenly: with two and `orbit` at 20, they stand at
        // 20 and 200 degrees.
        const Vector3 away = foe ? normalized((*foe - home) * Vector3(1, 0, 1))
                                 : aroundAxis(upward, orbit + 360 * float(i) / float(out.size())) * forward;
        const Vector3 aside = foe ? cross(upward, away) * place * placeApart : Vector3();
        const Vector3 station = home + away * orbitRadius + aside + upward * height;
        // `swarm` needs no check here, because drones() is empty without it.
        out[i]->guidance = {.place = swarm->flock.clearOfHulls(station),
                            .heading = foe ? normalized(*foe - station) : away};
    }
}

void LaunchEliteDroneAbilityController::onProjectileFired(ProjectileController& missile) {
    const auto out = drones();
    // The order matters: while nobody is out, the timer is not asked, and so no missile uses up
    // the cooldown.
    if (out.empty() || !nextSyncAttack.every(syncAttackCooldown, clock())) return;
    const FighterController& drone = *Random::pick(out);
    const auto& tubes = drone.unit().shotSpawns();
    const SceneObject& tube = tubes.empty() ? drone.object() : *Random::pick(tubes);
    Projectile copy = missile.projectile;
    copy.countAsCombo = false;
    WeaponSpawnController::current().spawnProjectile({.projectile = std::move(copy),
                                                      .owner = drone.unit(),
                                                      .from = tube.transform.position(),
                                                      .heading = tube.transform.rotation(),
                                                      .targetPoint = missile.targetPoint()});
}
