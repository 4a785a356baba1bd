/*
 * Plays e0m0 from its launch to its result and steps in at chosen moments to see whether the story
 * holds. The tests that need the script call begin() and then add a BotPlayer, which does the
 * player's part while the test runs the world until the script, the gauge or the guarded ship
 * reaches some state. What is asked right after such a wait belongs to that moment, so the order
 * of waits and checks matters. The last three tests do without the script: they open a plain
 * battle and instantiate just the film or the long gun in it.
 */
#include "battle/battle_end_service.h"
#include "battle/cruise_service.h"
#include "battle_ui/displays/gauge_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "campaign/e0m0/e0m0_controller.h"
#include "campaign/e0m0/long_gun_ui_controller.h"
#include "campaign/e0m0/prop_turrets.h"
#include "campaign/e0m0/roaming_units.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/math/random.h"
#include "foundation/saves/prefs_service.h"
#include "npc/npc_movement_controller.h"
#include "ships/hull/damage.h"
#include "ships/player_target.h"
#include "tests/missions/whole_game_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"

struct PrologueTest : WholeGameTest {
    PrologueTest() { openInterface(); }
    // May be called again within one test, as the loops below do. The controller of the round
    // before can still be in the scene after start(), so the wait ends only when one with another
    // number is there. A handle is kept, not a pointer, because its number is still asked for when
    // that controller may be gone.
    void begin() {
        // Seeding anew at each start gives the rounds of a loop the same run of random numbers, so
        // they differ by what the test changes.
        Random::seed(7);
        const Handle<E0M0Controller> former = world.scene().first<E0M0Controller>();
        MissionList::launchOf("e0m0").start();
        ASSERT_TRUE(world.runUntil(
            [&] {
                const auto* script = world.scene().first<E0M0Controller>();
                return script && script->number() != former.number();
            },
            20));
    }
    E0M0Controller& script() { return the<E0M0Controller>(); }
    // Compares distances from the eye and takes no account of direction: with the flagship 50 away
    // and the ship 80 away the answer is true, also when they stand side by side. Equal distances
    // give false.
    bool isBehindTheFlagship(const ShipController& ship) {
        const Vector3 eye = world.cameras.view().eye.position;
        const ShipController& flagship = *ShipInstanceManager::instance()->playerShip();
        return distance(eye, flagship.transform().position()) < distance(eye, ship.transform().position());
    }
};

/// Only with the hands of a player, who reads what he is told, or skips it.
TEST_F(PrologueTest, ItCanBePlayedToItsVictory) {
    for (bool skips : {true, false}) {
        SCOPED_TRACE(skips);
        begin();
        world.scene().create("bot").add<BotPlayer>().skips = skips;
        // Puts the guarded ship back to half its hull once a second, so the victory does not hang
        // on the bot's skill. The ship can be null between two tasks, hence the test.
        every(world.scene(), 1, [this] {  // how well he guards them is another question
            if (ShipController* ship = script().guardedShip()) ship->setHitPoints(ship->ship.getMaxHp() / 2);
        });
        EXPECT_TRUE(world.runUntil([] { return BattleEndService::isWon(); }, 1200)) << "it hangs";
        // Has to come before reach(), which lets time go on: the battle must be won before the
        // outro is in the scene.
        EXPECT_FALSE(world.scene().find("film_e0m0_outro")) << "whoever leaves in it has won";
        EXPECT_TRUE(reach(BattleState::DidEnd, 120));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
        EXPECT_EQ(the<ResultsUIController>().victoryTitleText, "title_mission_over");
        // The model keeps its count after the gun is done, so this shows that the bot hit
        // something with it.
        EXPECT_GT(the<LongGunUIController>().model.currentLockCount, 0);
        EXPECT_EQ(world.cameras.live()->object().name, "down there") << "the last picture stays";
    }
}

TEST_F(PrologueTest, ItIsLostWithTheShipThatThePlayerGuards) {
    for (const char* name : {"friendly_carrier", "clear_bright"}) {
        SCOPED_TRACE(name);
        begin();
        world.scene().create("bot").add<BotPlayer>().skips = true;
        ShipController* ship = nullptr;
        int hiddenFrames = 0;
        // The wait passes over other guarded ships, and over the right one for as long as its
        // damageOff is held, so that the blow below falls when she can be lost.
        ASSERT_TRUE(world.runUntil(
            [&] {
                ship = script().guardedShip();
                const bool isPresented = ship && ship->ship.prefabName == "clear_bright" && Cutscene::isActive();
                // Adds 1 for a check in which the flagship is nearer to the eye, else 0. It counts
                // only while a cutscene presents clear_bright; two such checks are tolerated, a
                // third fails.
                if (isPresented) hiddenFrames += isBehindTheFlagship(*ship);
                return ship && ship->ship.prefabName == name && !ship->damageOff.held();
            },
            900));
        EXPECT_LT(hiddenFrames, 3) << "he must see whom he is to guard";
        ship->setHitPoints(0);
        EXPECT_TRUE(reach(BattleState::DidEnd, 20)) << "after the lesson that he may be reading";
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    }
}

TEST_F(PrologueTest, HeLearnsToSteerWhileSevenMissilesComeFromStarboard) {
    begin();
    the<CruiseService>().setEnabled(false);  // it adds to the speed that is compared below
    auto& bot = world.scene().create("bot").add<BotPlayer>();
    bot.skips = true;
    ASSERT_TRUE(world.runUntil([this] { return !script().missiles().empty(); }, 60));
    const auto missiles = script().missiles();
    ASSERT_EQ(missiles.size(), 7u);
    for (size_t i = 0; i < missiles.size(); ++i) {
        // Measured in the flagship's own frame, where +x is starboard. The row climbs and trails
        // off by a fixed step: missile 0 belongs at (250, 0, 0), missile 6 at (250, 15, 45), each
        // within 1.
        const Vector3 place = flagship().transform().toLocal(missiles[i]->transform().position());
        EXPECT_LT(distance(place, Vector3(250, 2.5f * float(i), 7.5f * float(i))), 1) << i;
    }
    const GaugeModel& gauge = the<GaugeUIController>().model;
    ASSERT_TRUE(world.runUntil([&] { return gauge.isShown; }, 60));
    // Taken without running the world after the gauge appears, so text and distance belong to the
    // same moment. The gauge shows five times the distance: 120.25 away reads " 601m". The space
    // in front keeps a longer number such as 1601m from passing.
    const float away = distance(script().missiles().front()->transform().position(), flagship().transform().position());
    EXPECT_TRUE(gauge.text.ends_with(" " + std::to_string(std::lround(5 * away)) + "m")) << gauge.text;
    EXPECT_TRUE(world.input.keyboardOff.held());
    // Read while the lesson still slows her; when the gauge is gone the buff must be ten times as
    // high, for instance 0.1 and then 1.
    const float crippled = flagship().buff(BuffType::ForwardSpeed);
    ASSERT_TRUE(world.runUntil([&] { return !gauge.isShown; }, 120));
    EXPECT_TRUE(script().missiles().empty());
    EXPECT_NEAR(flagship().buff(BuffType::ForwardSpeed), 10 * crippled, 0.01f);
}

TEST_F(PrologueTest, OneOfTheMissilesIsEnough) {
    begin();
    world.scene().create("bot").add<BotPlayer>().skips = true;
    ASSERT_TRUE(world.runUntil([this] { return !script().missiles().empty(); }, 60));
    // The first missile is spared, so front() still names the same one in the lines below.
    for (ProjectileController* missile : script().missiles())
        if (missile != script().missiles().front()) missile->object().destroy();
    // Neither a gun nor a neighbour's interceptor stops it.
    script().missiles().front()->projectile.evasion = 10;
    // Repeated each second so that friendly units which join later are disarmed too.
    every(world.scene(), 1, [this] {
        for (ShipController* unit : units().units(Faction::Friendly)) unit->weaponsOff.set(world.scene(), true);
    });
    EXPECT_TRUE(reach(BattleState::DidEnd, 200));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
}

/// A beginner turns any way, also away from them.
TEST_F(PrologueTest, WhoTurnsGivesHisGunsAViewOfTheMissiles) {
    // Four waypoints on different sides, and nullopt for a player who gives no order.
    const std::optional<Vector3> courses[]{Vector3(0, 0, -90), Vector3(-50, 0, 0), Vector3(-50, 0, 50),
                                           Vector3(50, 0, 0), std::nullopt};
    for (const auto& course : courses) {
        SCOPED_TRACE(course ? std::to_string(course->x) : "he does nothing");
        begin();
        auto& bot = world.scene().create("bot").add<BotPlayer>();
        bot.skips = true;
        // The bot neither steers nor fires, so the waypoint is what tells the rounds apart, and
        // the missiles have to be shot down without an order to fire.
        bot.moves = bot.fires = false;
        ASSERT_TRUE(world.runUntil([this] { return the<GaugeUIController>().model.isShown; }, 90));
        if (course) PlayerCommand::current().setWaypoint(*PlayerCommand::current().flagship(), *course);
        // Ends with either outcome and is not asserted itself. The next line judges: with a course
        // she must be alive, without one she must be lost.
        world.runUntil([this] { return script().missiles().empty() || flagship().isDeadOrDestroyed(); }, 120);
        EXPECT_EQ(flagship().isDeadOrDestroyed(), !course);
    }
}

/// The ships around him fight for what the story is about, and leave him his part of it.
TEST_F(PrologueTest, TheOthersFightAroundHim) {
    begin();
    world.scene().create("bot").add<BotPlayer>().skips = true;
    auto& others = the<RoamingUnits>();
    // True once the named ship is the guarded one and can be damaged, which is later than her
    // first appearance.
    auto guards = [this](const char* name) {
        const ShipController* ship = script().guardedShip();
        return ship && ship->ship.prefabName == name && !ship->damageOff.held();
    };
    using Places = std::vector<Handle<SceneObject>>;
    // Gives the places in a unit's orders. They are compared as vectors of handles, so their order
    // counts as well.
    auto goesFor = [](ShipController* unit) { return unit->require<NPCMovementController>().orders.places; };

    Handle<ShipController> first;
    ASSERT_TRUE(world.runUntil(
        [&] {
            // Keeps the first unit the player aims at and strikes it with 9999 at each check until
            // the carrier has to be guarded. It must outlive all this, as the damage does not come
            // from the player.
            if (!first) first = PlayerTarget::unit();
            if (first && !guards("friendly_carrier")) first->onPureDamageReceived(9999);
            return guards("friendly_carrier");
        },
        300));
    EXPECT_TRUE(first && !first->isDeadOrDestroyed()) << "friends must not sink it before him";
    EXPECT_TRUE(std::ranges::any_of(the<ObjectiveUIController>().data(), [&](const Objective& objective) {
        return objective.target.get() == &first->object();
    })) << "he finds it again when he has aimed at another one";

    ShipController& quiet = *others.spawn(Faction::Enemy, 1, false).at(0);
    run(0.1);
    const TurretController& gun = *quiet.require<ShipTurretsManager>().currentTurretControllers().at(0);
    const auto& sounds = gun.require<TurretEffects>();
    // The usual volume is read from a fresh instance of the same prefab, because the gun of the
    // spawned unit has already been turned down to a quarter, for instance from 0.8 to 0.2.
    const float usual = world.scene()
                            .instantiate(Constants::withoutPrefix(gun.turret.prefabName))
                            .require<TurretEffects>()
                            .burstAmbSoundVolume;
    EXPECT_FLOAT_EQ(sounds.burstAmbSoundVolume, usual / 4);
    // The sourceId makes this the flagship's hit. That alone must turn the unit into the player's
    // target and give its gun the full volume back.
    quiet.receive({.type = ShipDamageResult::DamageType::Projectile,
                   .roll = {1},
                   .position = quiet.transform().position(),
                   .sourceId = flagship().object().number()});
    EXPECT_EQ(PlayerTarget::unit(), &quiet);
    EXPECT_FLOAT_EQ(sounds.burstAmbSoundVolume, usual);
    sinkEnemies();

    // Spawned ahead of the jammers' scene and held by a handle, so that the check below can tell a
    // unit that is hidden from one that is gone.
    const Handle<ShipController> early = *others.spawn(Faction::Friendly, 1, false).at(0);
    ASSERT_TRUE(world.runUntil([this] { return !script().jammers().empty(); }, 120));
    EXPECT_TRUE(early && !early->object().active()) << "only the fleets are in the picture";
    ASSERT_TRUE(world.runUntil(
        [&] {
            Places posts;
            for (ShipController* jammer : script().jammers()) posts.push_back(jammer->object());
            const auto defenders = others.of(Faction::Enemy);
            // Both lists must have entries, since all_of is true for an empty range and two empty
            // lists are equal. The posts are gathered anew at each check because jammers can be
            // lost meanwhile.
            return !posts.empty() && !defenders.empty() &&
                   std::ranges::all_of(defenders, [&](ShipController* unit) { return goesFor(unit) == posts; });
        },
        300))
        << "nobody defends the jammers";
    EXPECT_LE(others.of(Faction::Enemy).size(), 5u);
    for (ShipController* unit : others.of(Faction::Enemy))
        EXPECT_NE(unit->require<NPCMovementController>().targetShipController(), &flagship());
    // Brings her within 40 of a jammer, where her turret accuracy has to fall below 1.
    putFlagship(script().jammers().front()->transform().position() - Vector3(0, 0, 40));
    EXPECT_TRUE(world.runUntil([this] { return flagship().buff(BuffType::TurretAccuracy) < 1; }, 30))
        << "they jam nobody";

    ASSERT_TRUE(world.runUntil([this] { return the<LongGunUIController>().running(); }, 600));
    // A copy, compared again when the gun is done: the same units in the same order, so none was
    // lost or added meanwhile.
    const auto waiting = others.of(Faction::Enemy);
    for (ShipController* unit : waiting) EXPECT_FALSE(unit->object().active()) << "they rest, unseen";
    ASSERT_TRUE(world.runUntil([&] { return !the<LongGunUIController>().running(); }, 60));
    EXPECT_EQ(others.of(Faction::Enemy), waiting);

    ASSERT_TRUE(world.runUntil([&] { return guards("clear_bright"); }, 600));
    for (ShipController* unit : others.of(Faction::Friendly))
        EXPECT_EQ(goesFor(unit), Places{script().guardedShip()->object()}) << unit->object().name;
    // Keeps the guarded ship from steering away while the waves land around her.
    script().guardedShip()->steeringOff.hold(world.scene());
    for (int wave : {1, 2}) {
        SCOPED_TRACE(wave);
        // Reset for each wave. A unit counts as landed when its NPC control is on, not when it
        // merely shows up among the active enemies.
        const ShipController* landed = nullptr;
        ASSERT_TRUE(world.runUntil(
            [&] {
                for (ShipController* unit : units().activeEnemyShips())
                    if (unit->npcEnabled()) landed = unit;
                return landed != nullptr;
            },
            30));
        press("nextTarget");
        EXPECT_TRUE(PlayerTarget::unit()) << "he cannot aim at anybody";
        const Vector3 here = script().guardedShip()->transform().position();
        // Allows 65 to 145 from the guarded ship.
        EXPECT_NEAR(distance(landed->transform().position(), here), 105, 40) << "or beside somebody who lies there";
        sinkEnemies();
    }
}

/// Whatever happens to the battle's clock, and only while he watches.
TEST_F(PrologueTest, TheGunsOfAFilmHaveToReload) {
    open(harmless({}), "BattleScene");
    SceneObject& film = world.scene().instantiate("film_e0m0_intro");
    film.at("set")->setActive(true);
    std::map<TurretController*, double> lastShots;
    for (TurretController* gun : film.allInChildren<TurretController>(Which::All)) {
        ASSERT_GT(gun->turret.reloadTime, 0) << gun->object().name;
        gun->require<TurretEffects>().onSpawnPrimaryBurstFireFx.subscribe(world.scene(), [&, gun] {
            // Real time, since the battle's clock is slowed to 0.3 below and the reload time must
            // hold all the same. The first shot of a gun is just recorded, as there is nothing to
            // compare it with.
            const double now = world.clock.realSeconds;
            if (lastShots.contains(gun)) EXPECT_GE(now - lastShots[gun], gun->turret.reloadTime) << gun->object().name;
            lastShots[gun] = now;
        });
    }
    Hold slow(world.clock.scale, 0.3f);
    film.require<PropTurrets>().firePropTurrets(15);
    {
        // Lives until the end of this block: for its 15 seconds no gun may add or change an entry,
        // and the run after it goes on unpaused.
        const Hold pause(BattleView::current().paused);
        const auto before = lastShots;
        run(15);
        EXPECT_EQ(lastShots, before);
    }
    run(15);
    // The map has one entry for each gun, so this counts guns that fired, not shots.
    EXPECT_GT(lastShots.size(), 10u);
}

TEST_F(PrologueTest, TheMissilesOfAFilmHurtNobodyAndGoWithIt) {
    open(harmless({}), "BattleScene");
    SceneObject& film = world.scene().instantiate("film_e0m0_intro");
    film.at("set")->setActive(true);
    film.require<PropTurrets>().firePropMslTurrets(2);
    // A reference to the live list, so the last check sees it as it is after the film has been
    // destroyed.
    const auto& inFlight = WeaponSpawnController::current().projectiles();
    EXPECT_GT(inFlight.size(), 5u);
    ShipController& inTheWay = *Handle<ShipController>(&flagship());
    // Places the flagship 20 from a missile in flight, so that an unharmed hull is not owed to
    // distance.
    inTheWay.transform().jumpTo(inFlight.front()->transform().position() + Vector3(0, 0, 20), {});
    const float hull = inTheWay.currentHitPoints();
    run(2);
    EXPECT_EQ(inTheWay.currentHitPoints(), hull);
    film.destroy();
    run(0.1);
    EXPECT_TRUE(inFlight.empty());
}

TEST_F(PrologueTest, EachRoundMarksAllEnemiesNearItAndThereAreSix) {
    world.templates.add("gun", R"({"components": {"LongGunUIController": {"enabled": false, "places": "marks"}},
        "children": {"marks": {"children": {"enemy 1": {"position": [0, 0, 100]}, "enemy 2": {"position": [0, 0, -100]},
                                            "enemy 3": {"position": [225, 0, 0]}, "friend": {}}}}})");
    open(harmless({}), "BattleScene");
    ASSERT_TRUE(reach(BattleState::DidStart));
    auto& gun = world.scene().instantiate("gun").require<LongGunUIController>();
    gun.aim();
    run(2);
    // Locks and misses are running totals. Round 1 is 125 from enemy 3 and 141 from the others: a
    // miss, though the friend is 100 away. Round 2 locks enemies 1 and 2, exactly 100 away. Round
    // 3 finds nobody new there and is a miss. Round 4 is 124 from enemy 3 and locks it, so the
    // reach lies between 124 and 125. The last two add nothing but misses.
    struct {
        Vector3 point;
        int locked;
        size_t misses;
    } rounds[]{{{100, 0, 0}, 0, 1}, {{0, 0, 0}, 2, 1}, {{0, 0, 0}, 2, 2}, {{101, 0, 0}, 3, 2}, {{}, 3, 3}, {{}, 3, 4}};
    for (int left = 6; auto& [point, locked, misses] : rounds) {
        // Compared before the shot and lowered in the same step, so the traces below show the
        // rounds still left: 5 after the first.
        EXPECT_EQ(gun.model.currentAmmo, left--);
        EXPECT_TRUE(PlayerCommand::current().pick(point));
        run(0.1);
        EXPECT_EQ(gun.model.currentLockCount, locked) << left;
        EXPECT_EQ(gun.model.misses.size(), misses) << left;
    }
    // A seventh pick is refused, and the gun confirms by itself when the ammunition is used up.
    EXPECT_FALSE(PlayerCommand::current().pick({}));
    EXPECT_TRUE(gun.model.isConfirmed);
    run(4);
    EXPECT_FALSE(gun.running() || BattleView::current().displaysOff.held());
}
