/*
 * Checks ship modules by using them in the running battle and comparing what is read before and
 * after. A typical test places an enemy, fits the flagship through Modules, reads a baseline, uses
 * the module, waits for the effect and reports through BattleTests::check. The baseline has to be
 * read before use, or there would be nothing to compare with. Missing preconditions throw instead
 * of counting as a failed check. At the end abilityTests hands the routines out under their names.
 */
#include "abilities/modules/launch_elite_drone_ability_controller.h"
#include "abilities/modules/ship_abilities_manager.h"
#include "abilities/modules/shrapnel_hazard.h"
#include "devtools/battle_tests/battle_tests.h"
#include "devtools/battle_tests/suites.h"
#include "npc/npc_weapon_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

static constexpr float enemyDistance = 50;

/// Modules that the flagship has instead of all others, with all the power that it can hold. They aim by themselves.
class Modules {
public:
    Modules(BattleTests& tests, const std::vector<std::string>& names) : tests(tests), ship(tests.player()) {
        constexpr int highestLevel = 99;
        // The changes are made on a copy, which setup then takes over as a whole; the ship's own
        // record is not edited piece by piece.
        Ship record = ship->ship;
        record.display.level = highestLevel;
        record.abilityLoadout.clear();
        for (const std::string& name : names) record.abilityLoadout.push_back({.prefabName = name});
        ship->setup(record);
        // Power is filled after setup, so that the maximum is read from the ship as it is now
        // fitted.
        ship->apController()->setCurrentAp(ship->apController()->maxAp());
    }
    // Slots follow the order of the names given to the constructor, which the tests with two
    // modules rely on. A fitted module is expected there.
    AbilityController& module(size_t slot = 0) const {
        return *ship->require<ShipAbilitiesManager>().modules().at(slot);
    }
    float power() const { return ship->apController()->currentAp(); }
    /// Uses a module, and gives what that has cost.
    float use(size_t slot = 0) const {
        // Only interactive modules would wait for somebody to aim, so just these are set to aim by
        // themselves; for others the cast gives null and the flag is false.
        module(slot).isAutoUse = dynamic_cast<InteractiveAbilityController*>(&module(slot)) != nullptr;
        // Power is read right before and after, with no wait between, so the difference is the
        // price alone: 100 before and 70 after give 30. A module that refuses to work costs
        // nothing and fails the check.
        const float before = power();
        module(slot).use();
        tests.check(power() < before, "SP spend OK!");
        return before - power();
    }

    BattleTests& tests;
    const Handle<ShipController> ship;
};

static size_t missilesUp() { return WeaponSpawnController::current().getAllPlayerProjectiles(true).size(); }

static Routine testGrapplePullAbility(BattleTests& tests) {
    const Handle<ShipController> enemy = tests.placeEnemy(enemyDistance);
    const Modules modules(tests, {"ability_grapple_pull"});
    // The second value is a factor on damage received: when it rises, the enemy resists less.
    // Hence one check below expects a smaller value and the other a greater one.
    const float speed = enemy->buff(BuffType::ForwardSpeed), damage = enemy->buff(BuffType::BaseDamageReceived);
    modules.use();
    // Two looks at one shot: shortly after launch the missile must be in the air, and two seconds
    // later its effect must show on the enemy.
    co_await seconds(0.1);
    tests.check(missilesUp() > 0, "Grapple msl launch OK!");
    co_await seconds(2);
    tests.check(enemy->buff(BuffType::ForwardSpeed) < speed, "Enemy impair movement OK!");
    tests.check(enemy->buff(BuffType::BaseDamageReceived) > damage, "Enemy dmg resist reduce OK!");
}

static Routine testAutoMslAbility(BattleTests& tests) {
    const Handle<ShipController> enemy = tests.placeEnemy(enemyDistance);
    const Modules modules(tests, {"ability_auto_missile"});
    const float hull = enemy->currentHitPoints();
    modules.use();
    co_await seconds(5);
    tests.check(enemy->currentHitPoints() < hull, "Ship dmg OK!");

    // Now the module has missiles to fire at, which come first.
    auto& gunner = *enemy->object().getInChildren<NPCWeaponController>(Which::All);
    enemy->ship.ammoLoadout = {{"enemy_missile_fast", {.ammoCount = 99}}};
    // The loadout was changed just above, so the weapons are set up from it again before one is
    // selected.
    gunner.setupWeaponPrefabs();
    gunner.selectCurrentWeapon();
    gunner.ignoreWeaponRanges = true;
    // Lets the missiles of the first use disappear, so that they are not mixed up with the answers
    // to come. The wait ends after 10 seconds in any case.
    co_await firstOf(until([] { return missilesUp() == 0; }), seconds(10));
    std::vector<Handle<ProjectileController>> threats;
    for (int i = 0; i < 5; ++i) {
        // Kept as handles, because a missile may be gone by the time of the check, which then
        // passes over it.
        threats.emplace_back(gunner.fireCurrentWeaponAt(modules.ship->transform().position()));
        co_await seconds(0.1);
    }
    // The first use has started the cooldown and cost power; both are restored so that neither
    // stands in the way of the second.
    modules.module().resetCooldown();
    modules.ship->apController()->setCurrentAp(modules.ship->apController()->maxAp());
    modules.use();
    co_await seconds(1);
    const auto answers = WeaponSpawnController::current().getAllPlayerProjectiles(true);
    // One answer aimed at any of the five threats is enough. A missile that flies at the ship
    // instead does not count.
    tests.check(std::ranges::any_of(answers,
                                    [&](ProjectileController* answer) {
                                        return std::ranges::any_of(threats, [&](auto& threat) {
                                            return threat && answer->targetTransform == threat->object();
                                        });
                                    }),
                "Intercept msl fired OK!");
}

static Routine testShrapnelVolleyAbility(BattleTests& tests) {
    // Half the usual distance, 25 units.
    const Handle<ShipController> enemy = tests.placeEnemy(enemyDistance / 2);
    const Modules modules(tests, {"ability_shrapnel_volley"});
    const float hull = enemy->currentHitPoints();
    modules.use();
    co_await seconds(1);
    tests.check(enemy->currentHitPoints() < hull, "Dmg OK!");
    tests.check(!tests.scene().all<ShrapnelHazard>().empty(), "Hazards spawned OK!");
}

/// Fires a module at an enemy ahead, without aiming or paying.
static Routine testFireAt(BattleTests& tests, std::string name) {
    // The name is a parameter by value, so the coroutine keeps its own copy across the waits; a
    // reference could outlive the string it was made from.
    const Handle<ShipController> enemy = tests.placeEnemy(enemyDistance);
    const Modules modules(tests, {name});
    const float hull = enemy->currentHitPoints();
    // The cast to a reference throws if the module is not interactive, so a wrong name in the list
    // does not pass unnoticed.
    auto& module = dynamic_cast<InteractiveAbilityController&>(modules.module());
    module.fireAt(enemy->transform().position());
    co_await seconds(5);
    // An enemy that was destroyed leaves an empty handle. That counts as damage, and its hull is
    // not asked for.
    tests.check(!enemy || enemy->currentHitPoints() < hull, "Dmg OK!");
}

static Routine testRefresherAbility(BattleTests& tests) {
    const Modules modules(tests, {"ability_turret_burst", "ability_refresher"});
    const AbilityController& burst = modules.module();
    // What the first use really cost is the measure for both later price checks: lower after the
    // refresher, the same again after one more use.
    const float cost = modules.use();
    co_await seconds(0.1);
    tests.check(!burst.canUse(), "Ability cooldown OK!");
    modules.use(1);
    co_await seconds(0.1);
    tests.check(burst.remainingCooldownTime() == 0, "Ability cooldown reset OK!");
    tests.check(burst.apCost() < cost, "Ability ap cost reduce OK!");
    tests.check(!modules.module(1).canUse(), "Ability refresh cooldown OK!");
    co_await seconds(0.1);
    // Uses up the reduced price, so that the last check can see the full one return.
    modules.use();
    co_await seconds(0.1);
    tests.check(burst.apCost() == cost, "Ability ap cost reset OK!");
}

static Routine testSpeedArmorAbility(BattleTests& tests) {
    const Modules modules(tests, {"ability_speed_armor"});
    const Handle<ShipController> ship = modules.ship;
    co_await seconds(0.1);
    // Reads the three factors in a fixed order, to which the indices below refer.
    const auto buffs = [ship] {
        return std::array{ship->buff(BuffType::CollisionDamageReceived), ship->buff(BuffType::BaseDamageReceived),
                          ship->buff(BuffType::ForwardSpeed)};
    };
    const auto before = buffs();
    modules.use();
    // Read without a wait: this module has to work at once. The two factors on damage must fall,
    // the one on speed must rise.
    const auto after = buffs();
    tests.check(after[0] < before[0], "Collision dmg multiplier OK!");
    tests.check(after[1] < before[1], "Base dmg multiplier OK!");
    tests.check(after[2] > before[2], "Move speed multiplier OK!");
}

static bool hasMannedGuns(const ShipController& unit) {
    return std::ranges::any_of(unit.require<ShipTurretsManager>().currentTurretControllers(),
                               &TurretController::isManned);
}

static Routine testEmpBlastAbility(BattleTests& tests) {
    const Handle<ShipController> enemy = tests.placeEnemy(enemyDistance);
    const Modules modules(tests, {"ability_emp_blast"});
    const std::array ships{modules.ship, enemy};
    // The flagship needs a gun of its own, since the blast is also expected to silence the ship
    // that sets it off.
    modules.ship->require<ShipTurretsManager>().spawnTurret(*Turret::named("player_turret_gatling"), 0);
    // Withdraws the hold on the enemy's turrets that goes by the name of the tests; otherwise its
    // guns could be unmanned before the blast.
    enemy->turretsOff.set(tests, false);
    co_await seconds(0.1);
    // Without manned guns on both sides, the later checks that none are manned would succeed even
    // if the blast did nothing.
    for (const Handle<ShipController>& ship : ships)
        if (!hasMannedGuns(*ship)) throw std::runtime_error("a ship has no guns that could fail");
    const float room = enemy->subsystemsController()->of(SubsystemType::Engines).current;
    modules.use();
    // firstOf gives the index of what ended first: 0 means that the enemy's behaviors went off, 1
    // that three seconds passed without it.
    if (co_await firstOf(until([enemy] { return !enemy->behaviorsEnabled(); }), seconds(3)) != 0)
        throw std::runtime_error("there was no blast");
    co_await seconds(0.1);
    tests.check(enemy->subsystemsController()->of(SubsystemType::Engines).current < room, "Subsystem dmg OK!");
    tests.check(!hasMannedGuns(*enemy), "Turrets disable OK!");
    tests.check(!enemy->movementController()->canFly(), "Movement disable OK!");
    tests.check(!hasMannedGuns(*modules.ship), "Self turrets disable OK!");
    tests.check(!modules.ship->movementController()->canFly(), "Self movement disable OK!");
}

/// Any ship can send squadrons out: what it lacks for that it gets.
static void asCarrier(ShipController& ship) {
    constexpr int plenty = 999;
    // A controller that the ship already has is reused, so that no second one is added beside it.
    auto* own = ShipCarrierController::of(ship);
    auto& carrier = own ? *own : ship.object().add<ShipCarrierController>();
    carrier.maxActiveSquadronCount = carrier.squadronsRemaining = plenty;
}

// The common course of the launch tests. areOut is a plain function pointer, so the lambdas given
// for it must not capture anything; what they need they get from the module. name and line are
// held by value, since the coroutine runs on after its caller has returned.
static Routine testLaunch(BattleTests& tests, std::string name, bool (*areOut)(AbilityController& module),
                          std::string line) {
    const Modules modules(tests, {name});
    co_await seconds(0.1);
    asCarrier(*modules.ship);
    modules.use();
    co_await seconds(5);
    tests.check(areOut(modules.module()), line);
}

static Routine testLaunchEliteDroneAbility(BattleTests& tests) {
    const auto areOut = [](AbilityController& module) {
        const auto& hive = dynamic_cast<LaunchEliteDroneAbilityController&>(module);
        // The count must match exactly: with a spawnCount of 4, neither 3 nor 5 drones pass.
        return int(hive.drones().size()) == hive.spawnCount;
    };
    return testLaunch(tests, "ability_launch_drone_elite", areOut, "Drones spawn OK!");
}

static Routine testLaunchEliteGunshipAbility(BattleTests& tests) {
    const auto areOut = [](AbilityController&) {
        // The module itself is not asked here. The player must have exactly one squadron, and it
        // must be out, so one left over from before would fail the check.
        const auto squadrons = FighterGroups::current().ofPlayer();
        return squadrons.size() == 1 && squadrons[0]->isOut();
    };
    return testLaunch(tests, "ability_launch_gunship_elite", areOut, "Gunships spawn OK!");
}

static Routine testTurretBurstAbility(BattleTests& tests) {
    const Modules modules(tests, {"ability_turret_burst"});
    const Handle<ShipController> ship = modules.ship;
    // The two buffs improve in opposite directions: a reload factor gets better as it falls,
    // accuracy as it rises.
    const float reload = ship->buff(BuffType::TurretReload), accuracy = ship->buff(BuffType::TurretAccuracy);
    modules.use();
    co_await seconds(0.1);
    tests.check(ship->buff(BuffType::TurretReload) < reload, "Turret reload adjust OK!");
    tests.check(ship->buff(BuffType::TurretAccuracy) > accuracy, "Turret accuracy adjust OK!");
}

std::vector<BattleTest> abilityTests() {
    // Makes a test out of a module's name. The inner lambda is no coroutine itself: it returns the
    // one of testFireAt, which has its own copy of the name and so does not depend on the lambda.
    const auto fireAt = [](const char* name) { return [name](BattleTests& tests) { return testFireAt(tests, name); }; };
    return {{"testGrapplePullAbility", testGrapplePullAbility},
            {"testAutoMslAbility", testAutoMslAbility},
            {"testShrapnelVolleyAbility", testShrapnelVolleyAbility},
            {"testLaunchEliteDroneAbility", testLaunchEliteDroneAbility},
            {"testLaunchEliteGunshipAbility", testLaunchEliteGunshipAbility},
            {"testTorpedoSpreadAbility", fireAt("ability_torpedo_spread")},
            {"testMslBarrageAbility", fireAt("ability_missile_barrage")},
            {"testRefresherAbility", testRefresherAbility},
            {"testSpeedArmorAbility", testSpeedArmorAbility},
            {"testEmpBlastAbility", testEmpBlastAbility},
            {"testTurretBurstAbility", testTurretBurstAbility}};
}
