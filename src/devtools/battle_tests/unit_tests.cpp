/*
 * Builds the list of tests that put the player's own ship and squadron through orders, pickups and
 * damage to the ship's rooms. Each test is a coroutine that changes the running battle, lets a
 * little time pass with co_await, then compares what the controllers say with what it noted
 * before. unitTests at the end names them; the pickup test is entered once for each row of its
 * table, and the tests of the rooms follow one another inside a single entry.
 */
#include <algorithm>
#include <array>

#include "battle/mission_config_service.h"
#include "combat/player_command.h"
#include "devtools/battle_tests/battle_tests.h"
#include "devtools/battle_tests/suites.h"
#include "engine/scene/scene.h"
#include "foundation/records/subsystem_names.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "weapons/player_weapon_controller.h"

/// A ship and a squadron of the player's take orders, each its own.
static Routine testPlayerUnitSelectMove(BattleTests& tests) {
    constexpr float ahead = 150, aside = 50;
    auto& command = PlayerCommand::current();
    const Transform& flagship = tests.player().transform();
    const Handle<FighterGroupController> group = FighterGroupController::spawnStandalonePlayerFighterGroup(
        "interceptor", flagship.position() + flagship.forward() * ahead);
    const Handle<PlayerUnit> ship = command.flagship(), squadron = group->require<SquadronUnit>();
    co_await seconds(0.1);
    tests.check(std::ranges::count(command.units(), squadron.get()), "Player unit spawn OK! (" + group->title() + ")");
    // The new squadron must not have taken the selection away from the flagship.
    tests.check(command.selectedUnit() == ship.get(), "Initial unit selected OK!");
    for (const Handle<PlayerUnit>& unit : {ship, squadron}) {
        const bool isShip = unit == ship;
        command.selectUnit(*unit);
        // The flagship was selected from the start, so selecting it again would prove nothing;
        // only the squadron is checked.
        if (!isShip) tests.check(command.selectedUnit() == unit.get(), "Unit select OK!");
        const Transform& there = unit->transform();
        const Vector3 before = there.position(), wanted = before + there.right() * aside;
        command.setWaypoint(*unit, wanted);
        co_await seconds(0.5);
        // Any gain will do, since the unit need not arrive within half a second. It starts 50 away
        // from the wanted point, so 49 passes, while a unit that only goes 10 straight ahead ends
        // about 51 away and fails.
        tests.check(distance(there.position(), wanted) < distance(before, wanted),
                    isShip ? "Primary unit move command OK!" : "Other unit move command OK!");
    }
}

/// What a pickup can bring its finder.
struct Possessions {
    float hull, power;
    int missiles, money, kits;

    explicit Possessions(const ShipController& unit)
        : hull(unit.currentHitPoints()),
          power(unit.apController()->currentAp()),
          missiles(PlayerWeaponController::current().currentTotalAmmoCount()),
          money(won(ResourceType::MoneyBonus)),
          kits(won(ResourceType::UpgradeKit)) {}

private:
    static int won(ResourceType type) {
        int sum = 0;  // the mission may pay some of its own
        // Sums over all rewards of the type, so only the difference between two snapshots tells
        // what a pickup brought: 100 from the mission and 50 from the pickup read as 100 before
        // and 150 after.
        for (const Reward& reward : MissionConfigService::instance()->missionConfig.rewards)
            if (reward.type == type) sum += reward.minAmount;
        return sum;
    }
};

struct PickupCase {
    const char* prefabName;
    /// What the log says when the pickup is taken.
    const char* line;
    // Gets one snapshot from before the pickup and one from after it, and must hold only if the
    // one value that this pickup is for has grown.
    std::function<bool(const Possessions& before, const Possessions& after)> helps;
};

static const std::vector<PickupCase> pickups{
    {"pickup_ammo", "Ammo pickup OK!", [](auto& before, auto& after) { return after.missiles > before.missiles; }},
    {"pickup_health", "Repair pickup OK!", [](auto& before, auto& after) { return after.hull > before.hull; }},
    {"pickup_energy", "Energy pickup OK!", [](auto& before, auto& after) { return after.power > before.power; }},
    {"pickup_money", "Money pickup OK!", [](auto& before, auto& after) { return after.money > before.money; }},
    {"pickup_upgrade_kit", "Upgrade kit pickup OK!",
     [](auto& before, auto& after) { return after.kits > before.kits; }}};

/// A ship at the end of its tether drifts over it.
static Routine testPlayerPickups(BattleTests& tests, int number) {
    const PickupCase& pickup = pickups[size_t(number)];
    const Handle<ShipController> player = tests.player();
    // Asks for one point less than the hull has, 299 of 300 for example, so that the ship lives
    // and a repair has something to mend.
    player->onPureDamageReceived(player->currentHitPoints() - 1);
    player->apController()->setCurrentAp(0);
    // The loadout has to be in place before setup is called with this ship in the next line.
    player->ship.ammoLoadout = {{"player_missile_standard", {.ammoCount = 4}}};
    PlayerWeaponController::current().setup(*player);
    // Taken after everything has been drained and before the pickup exists, so that the drain is
    // not counted as its effect.
    const Possessions before(*player);
    tests.scene().instantiate(pickup.prefabName, {.position = player->transform().position()});
    co_await seconds(0.1);
    tests.check(pickup.helps(before, Possessions(*player)), pickup.line);
}

// The rooms of a ship.

/// Does something to each room alone, and looks whether that room is as it should be then.
static Routine testEachRoom(BattleTests& tests, std::string word, void (*act)(ShipSubsystemsController&, SubsystemType),
                            bool (*isSo)(const ShipSubsystemsController&, SubsystemType)) {
    const Handle<ShipSubsystemsController> ship = *tests.player().subsystemsController();
    for (SubsystemType room : allSubsystems) {
        // Begins afresh for each room, or the damage done to the room before would still show and
        // fail the comparison below.
        ship->setup();
        act(*ship, room);
        co_await seconds(0.1);
        // The state must hold for the treated room and for no other. If the second of three rooms
        // is treated, the answers have to be no, yes, no; anything else ends the test with the
        // name of the first room that differs.
        for (SubsystemType other : allSubsystems)
            if (isSo(*ship, other) != (other == room))
                throw std::runtime_error(word + " is wrong in " + SubsystemNames::word(other));
        tests.check(true, "Subsystems - " + SubsystemNames::word(room) + " " + word + " OK!");
    }
    // Leaves no room in focus, so that whatever runs next on this ship starts without a boost.
    ship->focus(SubsystemType::None);
    ship->setup();
}

// The share is a template argument so that damage<40> fits the plain function pointer that
// testEachRoom takes. It multiplies before it divides, as 40 / 100 in whole numbers would be 0: a
// room with a maximum of 50 is dealt 20.
template <int percent> static void damage(ShipSubsystemsController& ship, SubsystemType room) {
    ship.applySubsystemDamages({{room, ship.of(room).max * percent / 100}});
}
static bool isBroken(const ShipSubsystemsController& ship, SubsystemType room) {
    return ship.state(room) >= SubsystemState::Broken;
}
// Asks for exactly this state, unlike isBroken, which also accepts whatever ranks above Broken. A
// blow that goes as far as breaking the room therefore fails the test.
static bool isImpaired(const ShipSubsystemsController& ship, SubsystemType room) {
    return ship.state(room) == SubsystemState::Damaged;
}
static void boost(ShipSubsystemsController& ship, SubsystemType room) { ship.focus(room); }
static bool isBoosted(const ShipSubsystemsController& ship, SubsystemType room) { return ship.isBoosted(room); }

// Keeps the order of allSubsystems, so the same index means the same room in every array that it
// returns.
static std::array<float, allSubsystems.size()> hitPointsOf(const ShipSubsystemsController& ship) {
    std::array<float, allSubsystems.size()> all;
    std::ranges::transform(allSubsystems, all.begin(), [&](SubsystemType room) { return ship.of(room).current; });
    return all;
}

static Routine testShipSubsystemsRepair(BattleTests& tests) {
    const Handle<ShipSubsystemsController> ship = *tests.player().subsystemsController();
    // Gives both runs below the same start: each room set up anew, then dealt 90% of its maximum,
    // which leaves plenty to repair.
    const auto breakAll = [&] {
        ship->setup();
        for (SubsystemType room : allSubsystems) damage<90>(*ship, room);
    };
    breakAll();
    const auto before = hitPointsOf(*ship);
    co_await seconds(1.5);
    const auto mended = hitPointsOf(*ship);
    for (size_t i = 0; i < allSubsystems.size(); ++i)
        tests.check(mended[i] > before[i],
                    "Subsystems - " + (i == 0 ? "engine" : SubsystemNames::word(allSubsystems[i])) + " repair OK!");
    // The second run differs from the first only in its focus, for the start and the 1.5 seconds
    // are the same. Repair alone is not enough here: if the engines, at index 0, got from 10 to 14
    // without focus, they must now get beyond 14.
    breakAll();
    ship->focus(SubsystemType::Engines);
    co_await seconds(1.5);
    tests.check(hitPointsOf(*ship)[0] > mended[0], "Subsystems focus repair OK!");
}

static Routine testShipSubsystems(BattleTests& tests) {
    // A round that yields false ends the whole sequence, so the later rounds and the repair test
    // run only after the earlier ones have succeeded.
    if (!co_await testEachRoom(tests, "broken", damage<100>, isBroken)) co_return;
    if (!co_await testEachRoom(tests, "impair", damage<40>, isImpaired)) co_return;
    if (!co_await testEachRoom(tests, "boost", boost, isBoosted)) co_return;
    co_await testShipSubsystemsRepair(tests);
}

std::vector<BattleTest> unitTests() {
    std::vector<BattleTest> tests{{"testPlayerUnitSelectMove", testPlayerUnitSelectMove}};
    // The lambda copies `i`, because the loop is long over when the test runs, and
    // testPlayerPickups takes the number by value, so its coroutine keeps it across the wait. All
    // rows share one name; the last field is false for the first row and true for the others.
    for (int i = 0; i < int(pickups.size()); ++i)
        tests.push_back({"testPlayerPickups", [i](BattleTests& tests) { return testPlayerPickups(tests, i); }, i > 0});
    tests.push_back({"testShipSubsystems", testShipSubsystems});
    return tests;
}
