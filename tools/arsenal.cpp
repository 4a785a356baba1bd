// What each gun and each missile of the catalogue is the best at, for the room that it takes aboard. All of them are
// really fired, at ships that neither move nor sink; so the figures hold whatever a kind does on its way.

#include <algorithm>
#include <array>
#include <cstdio>

#include "battle/battle_state_service.h"
#include "combat/battle_mission.h"
#include "combat/player_command.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "ships/hull/armor_controller.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"
#include "weapons/aim_bot.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"

/// How good each weapon is at each thing: more is better. The table shows the first of them, and then come all at which
/// it is the best.
struct Ranking {
    // A row of `figures` belongs to the weapon of the same number, and its columns to `things`.
    // Rows must therefore be added in step with `weapons` and be as long as `things`.
    std::vector<std::string> things, weapons;
    size_t shown = 0;
    std::vector<std::vector<float>> figures;

    bool isBest(size_t weapon, size_t thing) const {
        const float own = figures[weapon][thing];
        // Equal figures share the title: of 3, 3 and 1 the first two are both the best. A figure
        // of 0 does not count, or a thing that no weapon can do would be a merit of all.
        return own > 0 && std::ranges::all_of(figures, [&](auto& other) { return other[thing] <= own; });
    }
    /// How many are the best at nothing.
    int print() const {
        std::printf("%-14s", "");
        for (size_t thing = 0; thing < shown; ++thing) std::printf("%12s", things[thing].c_str());
        int useless = 0;
        for (size_t weapon = 0; weapon < weapons.size(); ++weapon) {
            std::printf("\n%-14s", weapons[weapon].c_str());
            for (size_t thing = 0; thing < shown; ++thing) std::printf("%12.2f", double(figures[weapon][thing]));
            std::string best;
            // Goes through all the things, also those beyond `shown` that have no column of their
            // own.
            for (size_t thing = 0; thing < things.size(); ++thing)
                if (isBest(weapon, thing)) best += (best.empty() ? "" : ", ") + things[thing];
            std::printf("   best at: %s", best.empty() ? "nothing" : best.c_str());
            // Adds one for a weapon whose list stayed empty.
            useless += best.empty();
        }
        std::printf("\n\n");
        return useless;
    }
};

struct Dummy {
    bool hasPlates = false;
    float evasion = 0;
};

// A base of `Range`, so that it is built before the engine and the ships there. Each trial thus
// starts from the same seed, and figures can be repeated and compared.
struct Dice {
    Dice() { Random::seed(1); }
};
/// A battle on Normal that has begun, with nobody in it.
struct Range : Dice {
    // Runs after the members below are built, so the services of the battle are there to be asked
    // for.
    Range() {
        BattleMission::instance()->missionConfig.difficulty = MissionDifficulty::Normal;
        BattleStateService::instance()->setBattleState(BattleState::DidStart);
    }
    // Whole frames, 60 to a second, with a remainder cut off: 0.26 seconds are 15 frames.
    void run(float seconds) { game.runFrames(int(seconds * 60)); }

    /// A ship to fire at: it has a hull without end, no weapons, and plates that stop half of a blow, or none.
    static Ship dummy(const char* name, Dummy kind = {}) {
        constexpr float endless = 1e6f;
        // A copy, so that the catalogue's own record keeps its numbers.
        Ship ship = *Ship::named(name);
        ship.maxHitPoints = endless;
        ship.evasion = kind.evasion;
        // Bumping into something must not count as damage by a weapon.
        ship.collisionDamageMultiplier = 0;
        ship.armorDamageResistance = 0.5f;
        // Bare means plates of no strength on all four sides, so that nothing of a blow is stopped
        // there.
        ship.armorMaxHpForward = ship.armorMaxHpBack = ship.armorMaxHpLeft = ship.armorMaxHpRight =
            kind.hasPlates ? endless : 0;
        ship.turretLoadout.clear();
        ship.ammoLoadout.clear();
        ship.abilityLoadout.clear();
        return ship;
    }
    ShipController& enemy(Vector3 place, Dummy kind = {}, const char* name = "enemy_hawk") {
        // Turned by 90 degrees, so that it shows its flank to a ship at the origin.
        return ShipSpawnService::spawnUnit(Faction::Enemy, dummy(name, kind),
                                           {.position = place, .rotation = fromAngles({0, 90, 0})}, {});
    }
    static float hullLost(const ShipController& ship) { return ship.ship.getMaxHp() - ship.currentHitPoints(); }
    static float platesLost(const ShipController& ship) {
        float lost = 0;
        // Adds up all the sectors, so it does not matter which side was struck.
        for (const ArmorSector& side : ship.armorController()->sectors)
            lost += side.maxHitPoints - side.currentHitPoints;
        return lost;
    }

    // The order of these members matters: the engine first, then the services in its scene, then
    // the record from which the ship is spawned. They are taken down in reverse.
    Engine game{resources::templateFolders()};
    SceneObject& services = game.scene().instantiate("OpenBattle");
    Ship orca = dummy("player_orca");
    ShipController& ship = ShipSpawnService::spawnPlayerShip({}, &orca);
};

/// One gun at the bow.
struct GunRange : Range {
    // The base is complete by now, so its ship is there to take the gun.
    explicit GunRange(const Turret& kind) : gun(kind) {
        constexpr int bow = 2;
        ship.require<ShipTurretsManager>().spawnTurret(gun, bow);
    }
    float strike(Dummy kind, float (*lost)(const ShipController&)) {
        constexpr float shots = 1000, near = 38;
        // Long enough for about a thousand shots, whatever the gun: with a reload of 0.5 seconds
        // it runs for 500. That evens out the luck of misses, and dividing by the time gives
        // damage a second.
        const float seconds = shots * gun.reloadTime;
        const ShipController& target = enemy(forward * near, kind);
        run(seconds);
        return lost(target) / seconds;
    }
    /// Of missiles that come in for a minute, one a second.
    float intercept(const char* kind) {
        constexpr int seconds = 60;
        // It has no weapons of its own and is there to own the missiles, which makes them hostile
        // to the ship with the gun.
        ShipController& shooter = enemy({60, 0, 110});
        int arrived = 0;
        for (int i = 0; i < seconds; ++i) {
            auto& missile = WeaponSpawnController::current().spawnProjectile({.projectile = *Projectile::named(kind),
                                                                              .owner = shooter,
                                                                              .from = {0, 0, 100},
                                                                              .heading = fromAngles({0, 180, 0}),
                                                                              .targetTransform = ship.object()});
            // Hits on the ship are counted and taken from the 60 launched: 12 hits give a figure
            // of 48.
            missile.onDidCollideWithShip.subscribe(ship, [&](ShipController&) { ++arrived; });
            run(1);
        }
        return float(seconds - arrived);
    }

    Turret gun;
};

static int rankGuns() {
    std::printf("Guns, for each point of turret power: damage a second, missiles shot down a minute\n");
    constexpr std::array distances{60, 75, 85, 95, 100, 105, 130, 140, 150};
    // The first four things are measured by firing at a ship, and so they make sense at a distance
    // too. They must stay at the front of the list.
    constexpr size_t withDistance = 4;
    constexpr float raidersEvasion = 0.5f;
    Ranking ranking{
        .things = {"bare hull", "plated hull", "plates", "nimble hull", "mending", "rocks", "Darts", "Stones"}};
    // Taken before the things at a distance are added, so the table keeps 8 columns, while the 36
    // others appear only among what a gun is the best at.
    ranking.shown = ranking.things.size();
    for (int distance : distances)
        for (size_t thing = 0; thing < withDistance; ++thing)
            ranking.things.push_back(ranking.things[thing] + " at " + std::to_string(distance));
    for (const Turret& gun : DefaultsService::defaultTurrets()) {
        const float power = float(gun.display.powerCost);
        std::vector<float> figures;
        // In the order of the first four things. Each trial has a battle of its own, so no damage
        // or spent luck passes from one to the next.
        for (auto [kind, lost] : {std::pair{Dummy{}, &Range::hullLost},
                                  {Dummy{.hasPlates = true}, &Range::hullLost},
                                  {Dummy{.hasPlates = true}, &Range::platesLost},
                                  {Dummy{.evasion = raidersEvasion}, &Range::hullLost}})
            figures.push_back(GunRange(gun).strike(kind, lost) / power);
        // Mending is damage below zero. A gun with -8 and a reload of 2 seconds mends 4 a second,
        // then shared out over its power; a gun that does harm gets 0.
        figures.push_back(std::max(0.f, -gun.shipMinDamage) / gun.reloadTime / power);
        // Reckoned from the record without firing, as is mending.
        figures.push_back(gun.canTargetObstacles ? gun.obstacleDamage / gun.reloadTime / power : 0);
        // In the order of the last two columns: the fast kind first, then the standard one.
        for (const char* missile : {"enemy_missile_fast", "enemy_missile_standard"})
            figures.push_back(GunRange(gun).intercept(missile) / power);
        // Nested in the same way as the names above, or figures would land under the wrong thing.
        // Distance does not weaken a gun here: with a range of 100 it keeps its figure from 60 up
        // to 100 and has 0 from 105 on.
        for (int distance : distances)
            for (size_t thing = 0; thing < withDistance; ++thing)
                figures.push_back(gun.range >= float(distance) ? figures[thing] : 0);
        ranking.weapons.push_back(gun.display.names.at(DisplayLanguage::English));
        ranking.figures.push_back(std::move(figures));
    }
    return ranking.print();
}

/// Missiles of one kind, each fired when the last has done its work.
struct MissileRange : Range {
    static constexpr int shots = 60;

    explicit MissileRange(Projectile kind) : missile(std::move(kind)) {}
    // `aim` is called just before each launch. A trial can use it to read what the last missile
    // did and to put the target back, as well as to name the point.
    template <class Aim> void fire(Aim aim, float pause = 12) {
        for (int i = 0; i < shots; ++i) {
            launch(aim());
            // With the usual 12 seconds, 60 shots make a trial of 720 seconds.
            run(pause);
        }
    }
    void launch(Vector3 point) {
        // Starts 14 ahead of the middle of the ship, so that it does not begin inside the hull.
        WeaponSpawnController::current().spawnProjectile({.projectile = missile,
                                                          .owner = ship,
                                                          .from = forward * 14.f,
                                                          .heading = looking(point),
                                                          .targetPoint = point});
    }
    // The mean of a shot for each unit of room: 6000 over 60 shots of a missile that costs 2 makes
    // 50.
    float each(float sum) const { return sum / shots / float(missile.display.cost); }

    Projectile missile;
};

static constexpr Vector3 there{0, 0, 90};
static Vector3 atTarget() { return there; }

static float strike(const Projectile& kind, const Dummy& dummy, float (*lost)(const ShipController&)) {
    // A new battle for this one figure, with a target that nothing has touched yet.
    MissileRange range(kind);
    const ShipController& target = range.enemy(there, dummy);
    range.fire(atTarget);
    return range.each(lost(target));
}

/// Four raiders, wing to wing.
static float strikeCrowd(const Projectile& kind) {
    MissileRange range(kind);
    std::vector<ShipController*> crowd;
    // Steps of 9, even to both sides of the point aimed at, which falls into the gap between the
    // middle two. What all four lose is added up, so a wide blast pays.
    for (float x : {-13.5f, -4.5f, 4.5f, 13.5f}) {
        crowd.push_back(&range.enemy(there + rightward * x, {}, "enemy_raider"));
        // Undoes the quarter turn that `enemy` gives, so that they stand side by side and not in a
        // file.
        crowd.back()->transform().setRotation(Quaternion());
    }
    range.fire(atTarget);
    float lost = 0;
    for (ShipController* ship : crowd) lost += Range::hullLost(*ship);
    return range.each(lost);
}

/// A ship crosses the bow, and one aims ahead of it by eye: from where it is to twice as far as it will get.
static float strikeCrossing(const Projectile& kind, float speed) {
    MissileRange range(kind);
    ShipController& target = range.enemy(there, {}, "enemy_raider");
    PlayerCommand::current().setTarget(&target.object());
    // The ship does not sail by itself, so it is pushed a little in each frame, at a steady speed.
    every(target, Clock::frameSeconds,
          [&target, speed] { target.transform().move(rightward * speed * float(Clock::frameSeconds)); });
    // How far it gets while the missile is on its way: at a speed of 8 and a flight of 5 seconds,
    // 40 units.
    const float way = speed * AimBot::calculateTimeToTarget(kind, length(there));
    int shot = 0;
    range.fire([&] {
        // An obstacle left by an earlier shot must not add to the damage of this one.
        for (auto* mine : range.game.scene().all<ObstacleController>()) mine->object().destroy();
        // Starts half that way to the left, so that it is before the bow in the middle of the
        // flight. This has to come before its position is read below.
        target.transform().jumpTo(there - rightward * way / 2.f, fromAngles({0, 90, 0}));
        // The fraction runs in even steps from 1/60 to 119/60, with the right lead about the
        // middle. For a way of 40 the ship starts at -20, and the points go from about -19.3 to
        // 59.3.
        return target.transform().position() + rightward * way * (float(2 * shot++ + 1) / MissileRange::shots);
    });
    return range.each(Range::hullLost(target));
}

/// The target has five Spaniels.
static float strikeGuarded(const Projectile& kind) {
    MissileRange range(kind);
    ShipController& target = range.enemy(there);
    // The dummy's loadout was emptied, so its guns have to be put in after it is spawned.
    for (int slot : {0, 1, 2, 3, 4})
        target.require<ShipTurretsManager>().spawnTurret(*Turret::named("enemy_turret_flak"), slot);
    range.fire(atTarget);
    return range.each(Range::hullLost(target));
}

/// What one does to the engines, and to all four rooms.
static std::array<float, 2> strikeRooms(const Projectile& kind) {
    MissileRange range(kind);
    ShipSubsystemsController& rooms = *range.enemy(there).subsystemsController();
    float engines = 0, all = 0;
    // Reads the loss that the last missile left and then makes the rooms whole again. Without
    // that, old damage would be counted anew with each shot, and a ruined room would have nothing
    // left to lose. The first call finds nothing lost.
    range.fire([&] {
        for (SubsystemType room : allSubsystems) {
            const float lost = rooms.of(room).max - rooms.of(room).current;
            all += lost;
            engines += room == SubsystemType::Engines ? lost : 0;
        }
        rooms.setup();
        return there;
    });
    return {range.each(engines), range.each(all)};
}

/// How far it drags a ship.
static float drag(const Projectile& kind) {
    MissileRange range(kind);
    ShipController& target = range.enemy(there);
    float dragged = 0;
    range.fire([&] {
        // Measures the way from the fixed place and then puts the ship back there, so pulls in
        // opposite directions add up and do not cancel out.
        dragged += distance(target.transform().position(), there);
        target.transform().setPosition(there);
        return there;
    });
    return range.each(dragged);
}

/// Somebody comes when it has long arrived.
static float ambush(const Projectile& kind) {
    MissileRange range(kind);
    ShipController& visitor = range.enemy(there * 3.f);
    range.fire([&] {
        visitor.transform().jumpTo(there * 3.f, {});
        // The visitor waits three times as far away, at 270, and jumps to the point 8 seconds
        // after the shot was aimed. Of the 12 seconds between shots 4 are left for the missile to
        // strike, so one that is spent on arrival gets nothing.
        after(visitor, 8, [&] { visitor.transform().jumpTo(there, {}); });
        return there;
    });
    return range.each(Range::hullLost(visitor));
}

/// How many missiles could strike in a minute, one after the other.
static float strikesAMinute(const Projectile& kind) {
    MissileRange range(kind);
    const ShipController& target = range.enemy(there);
    range.launch(there);
    // Kept as a double until the difference is taken, since a float would lose fractions of a
    // second on a clock that has run for long.
    const double start = range.game.clock.gameSeconds;
    range.game.runUntil([&] { return Range::hullLost(target) > 0; }, 20);
    // A strike after 3 seconds gives 20. It goes by time alone and, unlike the other figures, is
    // not divided by the cost.
    return 60 / float(range.game.clock.gameSeconds - start);
}

/// In the order of the things in `rankMissiles`.
static std::vector<float> measure(const Projectile& kind) {
    // Twelve figures, which must match the list of things one by one. Braces evaluate their
    // contents from left to right, and the rest is appended in order.
    std::vector<float> figures{strike(kind, {}, Range::hullLost), strike(kind, {.hasPlates = true}, Range::platesLost),
                               strikeCrowd(kind)};
    for (float speed : {4.f, 8.f, 12.f}) figures.push_back(strikeCrossing(kind, speed));
    figures.push_back(strikeGuarded(kind));
    // Adds two figures, the engines and then all the rooms.
    for (float rooms : strikeRooms(kind)) figures.push_back(rooms);
    for (auto trial : {drag, ambush, strikesAMinute}) figures.push_back(trial(kind));
    return figures;
}

static int rankMissiles() {
    std::printf("Missiles, for each unit of room in the magazine: damage that one does\n");
    Ranking ranking{.things = {"still hull", "plates", "crowd", "slow ship", "quick ship", "fast ship", "guarded",
                               "engines", "rooms", "dragging", "ambush", "haste"}};
    // Here all the things have a column.
    ranking.shown = ranking.things.size();
    for (const Projectile& missile : DefaultsService::defaultProjectiles()) {
        ranking.weapons.push_back(missile.display.names.at(DisplayLanguage::English));
        ranking.figures.push_back(measure(missile));
    }
    return ranking.print();
}

/// tools/arsenal [guns | missiles]
int main(int count, char** words) {
    logOnlyErrors();
    // Without a word, or with one that is neither of the two, both tables are made.
    const std::string wanted = count > 1 ? words[1] : "";
    int useless = 0;
    if (wanted != "missiles") useless += rankGuns();
    if (wanted != "guns") useless += rankMissiles();
    // Ends with 1 if some weapon is the best at nothing and with 0 otherwise, so a script can tell
    // without reading the tables.
    return useless > 0;
}
