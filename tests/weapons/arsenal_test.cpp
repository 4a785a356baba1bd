// Every gun and every missile of the catalogue, used once in a battle: what each does that others do not, and that
// nothing of it stays behind.

#include <functional>
#include <set>

#include "combat/battle_news.h"
#include "combat/player_command.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/marks.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

// What both kinds of weapon tests share. Call `remember` before the weapon comes into play and
// `expectNothingLeft` with the same ship after its effects have had time to end; the second
// compares with what the first has noted.
struct ArsenalTest : WeaponsTest {
    ArsenalTest() {
        // The results are not needed: both calls see to it that these are there before anything is
        // counted, so that neither is taken for something that a weapon left.
        WeaponSpawnController::current();
        BattleNews::current();
    }
    static constexpr float resistance = 0.5f, plates = 1000;
    /// A hull that nobody sinks, behind plates that let half of a blow through.
    static Ship target(const std::string& prefabName = "player_orca") {
        // Floats near a million lie 0.0625 apart, so losses of such a hull are compared with a
        // tolerance of 0.1.
        Ship ship = record(prefabName, 1e6f);
        ship.armorDamageResistance = resistance;
        ship.armorMaxHpForward = ship.armorMaxHpBack = ship.armorMaxHpLeft = ship.armorMaxHpRight = plates;
        ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100},
                                    {SubsystemType::Reactor, 100},
                                    {SubsystemType::Weapons, 100},
                                    {SubsystemType::Operations, 100}};
        return ship;
    }
    // Adds up all sides, so a check need not know which plates were hit.
    static float platesLost(const ShipController& unit) {
        float lost = 0;
        for (const ArmorSector& sector : unit.armorController()->sectors)
            lost += sector.maxHitPoints - sector.currentHitPoints;
        return lost;
    }
    /// Wrecks drift on.
    int things() {
        // Counts the direct children of the top object; what hangs on a ship is not seen here and
        // has its own checks.
        return int(std::ranges::count_if(game.scene().top().children(),
                                         [](SceneObject* thing) { return thing->name != "wreckage"; }));
    }
    /// Everything that a weapon could have left on the ice, on a ship, or with the clock.
    void expectNothingLeft(const ShipController& victim, const std::string& weapon) {
        EXPECT_TRUE(game.scene().all<ProjectileController>(Which::All).empty()) << weapon;
        EXPECT_EQ(Marks{.kind = MarkKind::Burn}.countOn(victim), 0) << weapon;
        EXPECT_EQ(game.clock.scale.lowest(1), 1) << weapon;
        EXPECT_EQ(things(), thingsBefore) << weapon;
        // Compared with the values from before, since a ship may have buffs of its own that are
        // none of the weapon's doing.
        for (BuffType type : valuesOf<BuffType>())
            EXPECT_EQ(victim.buff(type), buffsBefore[type]) << weapon << ", " << nameOf(type);
    }
    void remember(const ShipController& victim) {
        thingsBefore = things();
        buffsBefore = buffsOf(victim);
    }

    /// What `effects` says that this weapon does, whichever side fires it.
    template <class Check>
    static Check effectOf(const std::map<std::string, Check>& effects, const std::string& weapon, Check otherwise) {
        // The tables name weapons without the prefix, so "turret_flame" also stands for
        // "player_turret_flame". A weapon that is not in the table gets `otherwise`, the plain
        // strike.
        const auto found = effects.find(Constants::withoutPrefix(weapon));
        return found == effects.end() ? otherwise : found->second;
    }

    int thingsBefore = 0;
    PerValue<BuffType, float> buffsBefore;
};

/// One gun aboard a raider, which looks at the ship before it.
struct GunTest : ArsenalTest {
    // Losses of hull and plates, the most burn marks seen at one time, and the number of different
    // missiles.
    struct Shots {
        float hull = 0, armor = 0;
        int marks = 0;
        size_t missiles = 0;
    };
    /// What it does in so many seconds. Its crew is a new one: veterans shoot better.
    Shots fire(Turret kind, float seconds) {
        // Callers check the loss against the range of the gun's damage: a miss would fall below
        // it, a critical hit could rise above it. `kind` is a copy, so the catalogue keeps its
        // values.
        kind.accuracy = 10;
        kind.critChance = 0;
        auto& gunner = enemy(record("enemy_raider"));
        gunner.require<ShipTurretsManager>().spawnTurret(kind, 0);
        // The same victim serves for all guns and its losses add up, so each gun is judged by the
        // difference.
        const float hull = lost(victim), armor = platesLost(victim);
        Shots shots;
        std::set<Number> missiles;
        // Goes frame by frame because marks and missiles can be gone at the end. A missile is seen
        // in many frames, but its number enters the set once.
        for (int frame = 0; float(frame) < seconds * 60; ++frame) {
            game.runFrames(1);
            shots.marks = std::max(shots.marks, Marks{.kind = MarkKind::Burn}.countOn(victim));
            for (auto* missile : game.scene().all<ProjectileController>()) missiles.insert(missile->number());
        }
        // Otherwise this gun would fire on into the test of the next.
        gunner.object().destroy();
        return {lost(victim) - hull, platesLost(victim) - armor, shots.marks, missiles.size()};
    }

    // What each kind does, and the others do not.

    /// One round: half of it stops at the plates, unless it goes through them.
    void strikes(const Turret& kind) {
        // Less than a full reload, so there is no second round: with 2 seconds to reload, it
        // watches for 1.6 seconds, or 96 frames.
        const Shots shot = fire(kind, kind.reloadTime * 0.8f);
        // The share of the blow that reaches the hull. Without penetration it is 1 - 1 * 0.5 =
        // 0.5, with 0.4 it is 1 - 0.6 * 0.5 = 0.7, and with 1 the plates hold back nothing.
        const float passes = 1 - (1 - kind.armorPenetration) * resistance;
        EXPECT_GE(shot.hull, kind.shipMinDamage * passes - 0.1f);
        EXPECT_LE(shot.hull, kind.shipMaxDamage * passes + 0.1f);
        EXPECT_NEAR(shot.armor, kind.armorDamage, 0.1f);
        EXPECT_EQ(shot.marks, 0);
    }
    /// What it has lit burns at once, behind the plates.
    void burns(const Turret& kind) {
        // Fire adds 1.6 times the damage, and the plates do not halve it: a round of 10 costs 5
        // for the blow and 16 for the fire, 21 in all.
        constexpr float burnShare = 1.6f;
        const Shots shot = fire(kind, kind.reloadTime * 0.8f);
        EXPECT_GE(shot.hull, kind.shipMinDamage * (resistance + burnShare) - 0.1f);
        EXPECT_LE(shot.hull, kind.shipMaxDamage * (resistance + burnShare) + 0.1f);
        EXPECT_EQ(shot.marks, 1);
    }
    void sendsVolleys(const Turret& kind) {
        // Level and missiles per volley. The bounds below do not grow with the count: three
        // missiles do together what one does at level 1.
        for (auto [level, count] : {std::pair{1, 1u}, {4, 2u}, {10, 3u}}) {
            Turret raised = kind;
            raised.display.level = level;
            const Shots volley = fire(raised, 4);
            EXPECT_EQ(volley.missiles, count);
            EXPECT_NEAR(volley.armor, kind.armorDamage, 0.1f) << "shared by the volley";
            EXPECT_GE(volley.hull, kind.shipMinDamage * resistance - 0.1f);
            EXPECT_LE(volley.hull, kind.shipMaxDamage * resistance + 0.1f);
        }
    }
    void mends(const Turret& kind) {
        // On the gunner's side, and near the line to the victim, whose hull must lose nothing.
        auto& hurt = unit(Faction::Enemy, {20, 0, 35});
        hurt.setHitPoints(900);
        EXPECT_EQ(fire(kind, kind.reloadTime * 0.8f).hull, 0);
        // Damage is subtracted, so a negative range heals: from -30 to -20 would lift 900 to
        // between 920 and 930. Plates play no part in it.
        EXPECT_GE(hurt.currentHitPoints(), 900 - kind.shipMaxDamage);
        EXPECT_LE(hurt.currentHitPoints(), 900 - kind.shipMinDamage);
        // It came after `remember`, so it would count as something left behind.
        hurt.object().destroy();
    }

    using Check = void (GunTest::*)(const Turret&);
    /// Of those that do more than strike.
    const std::map<std::string, Check> effects{{"turret_flame", &GunTest::burns},
                                               {"turret_repair", &GunTest::mends},
                                               {"turret_msl", &GunTest::sendsVolleys},
                                               {"turret_msl_2", &GunTest::sendsVolleys}};

    // In front of the gunner, and the same ship for a whole test.
    ShipController& victim = player(target(), {0, 0, 35});
};

TEST_F(GunTest, EachDoesWhatItIsFor) {
    run(1);
    for (auto* list : {&DefaultsService::defaultTurrets(), &DefaultsService::npcTurrets()})
        for (const Turret& kind : *list) {
            SCOPED_TRACE(kind.prefabName);
            remember(victim);
            (this->*effectOf(effects, kind.prefabName, &GunTest::strikes))(kind);
            // Fires burn out and late shots land before the count.
            run(5);
            expectNothingLeft(victim, kind.prefabName);
        }
}

TEST_F(GunTest, NothingStaysWhenItsShipIsSunkInTheMiddle) {
    run(1);
    for (const Turret& kind : DefaultsService::defaultTurrets()) {
        // Noted before the lost ship comes, so the ship itself must be gone as well at the end.
        remember(victim);
        auto& lostShip = enemy(record("enemy_raider"), {10, 0, 0});
        Turret raised = kind;
        // At this level missile turrets send their full volley of three, which leaves the most in
        // the air when the ship sinks.
        raised.display.level = 10;
        lostShip.require<ShipTurretsManager>().spawnTurret(raised, 0);
        run(0.3);
        lostShip.setHitPoints(0);
        run(12);
        expectNothingLeft(victim, kind.prefabName);
    }
}

TEST_F(GunTest, FiresAreThreeAtMostAndBurnWithoutTheirGuns) {
    Turret kind = *Turret::named("player_turret_flame");
    // With a fixed damage of 10, each burst of flame costs 10 * 1.6 = 16, which is what the loss
    // is divided by below.
    kind.shipMinDamage = kind.shipMaxDamage = 10;
    auto& other = enemy(record("enemy_raider"), {12, 0, 0});
    other.require<ShipTurretsManager>().spawnTurret(kind, 0);
    EXPECT_EQ(fire(kind, 4).marks, 3) << "of both guns";
    other.object().destroy();
    // Measured when both guns are gone, so that whatever is lost from here on is the work of the
    // fires.
    const float before = lost(victim);
    // In 2.5 seconds a fire burns two or three times, depending on when it was lit: six to nine
    // bursts for three fires, or 96 to 144 hit points.
    run(2.5);
    const float burnt = (lost(victim) - before) / 16;
    EXPECT_GE(burnt, 3 * 2 - 0.1f) << "three fires, once a second each";
    EXPECT_LE(burnt, 3 * 3 + 0.1f);
    run(2);
    EXPECT_EQ(Marks{.kind = MarkKind::Burn}.countOn(victim), 0);
}

/// The flagship, and an enemy 60 ahead of its tube.
struct MissileTest : ArsenalTest {
    // Without critical hits, so that the ranges in `expectLoss` hold. The handle becomes empty
    // when the missile is gone, so test it before use.
    Handle<ProjectileController> launchAt(Vector3 point, Projectile kind) {
        kind.critChance = 0;
        return launch(shooter, {0, 0, 0}, point, kind);
    }
    /// Of all blows together, with what the plates let through.
    void expectLoss(const ShipController& unit, const Projectile& kind, float share = 1) {
        EXPECT_GE(lost(unit), kind.minDamage * share * resistance - 0.1f);
        EXPECT_LE(lost(unit), kind.maxDamage * share * resistance + 0.1f);
        EXPECT_NEAR(platesLost(unit), kind.armorDamage, 0.1f);
    }
    float roomLost(SubsystemType room) const {
        const SubsystemHitpoints& hp = victim->subsystemsController()->of(room);
        return hp.max - hp.current;
    }

    // What each kind does, and the others do not.

    void strikes(const Projectile& kind) {
        launchAt(ahead, kind);
        run(8);
        expectLoss(*victim, kind);
    }
    void strikesAllAround(const Projectile& kind) {
        // The blast is at the bow of the first one.
        auto& beside = unit(Faction::Enemy, {kind.explosionRadius, 0, ahead.z - victim->extent().z});
        strikes(kind);
        EXPECT_GT(lost(beside), 0);
        beside.object().destroy();
    }
    void wrecksEngines(const Projectile& kind) {
        launchAt(ahead, kind);
        // The rooms are read as soon as the hull is hit, the hull's total after three more
        // seconds. If no blow lands, the assertion leaves this helper alone, and the test goes on
        // to clear up.
        ASSERT_TRUE(game.runUntil([&] { return lost(*victim) > 0; }, 5));
        EXPECT_GE(roomLost(SubsystemType::Engines), kind.minSubsystemDamage - 1);
        EXPECT_LE(roomLost(SubsystemType::Engines), kind.maxSubsystemDamage);
        EXPECT_EQ(roomLost(SubsystemType::Reactor), 0);
        run(3);
        expectLoss(*victim, kind);
    }
    void wrecksRooms(const Projectile& kind) {
        // Makes the rolls the same in each run. With 70 % for each of four rooms, fewer than two
        // are hit in about 8 % of cases (0.3^4 + 4 * 0.7 * 0.3^3), and the test would then fail by
        // chance.
        Random::seed(3);
        launchAt(ahead, kind);
        ASSERT_TRUE(game.runUntil([&] { return lost(*victim) > 0; }, 5));
        int rooms = 0;
        for (SubsystemType room :
             {SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons, SubsystemType::Operations})
            rooms += roomLost(room) >= kind.minSubsystemDamage - 1;
        EXPECT_GE(rooms, 2) << "of four, with a chance of 70 % each";
        run(3);
        expectLoss(*victim, kind);
    }
    void weaves(const Projectile& kind) {
        auto missile = launchAt(ahead, kind);
        // Tube and target both lie at x = 0, so a missile that flies straight would stay close to
        // it. The widest swing is kept after the missile is gone.
        float farthest = 0;
        for (int i = 0; i < 8 * 60; ++i) {
            game.runFrames(1);
            if (missile) farthest = std::max(farthest, std::abs(missile->transform().position().x));
        }
        EXPECT_GT(farthest, 1.5f);
        expectLoss(*victim, kind);
    }
    void splits(const Projectile& kind) {
        auto missile = launchAt(ahead, kind);
        std::set<Number> parts;
        float damage = 0;
        for (int i = 0; i < 10 * 60; ++i) {
            game.runFrames(1);
            // Whatever flies and is not the missile launched is a part. `insert` reports a number
            // as new just once, so each part's damage is added once, in whichever frame it is
            // first seen.
            for (auto* part : game.scene().all<ProjectileController>())
                if (part != missile.get() && parts.insert(part->number()).second) damage += part->projectile.minDamage;
        }
        EXPECT_EQ(parts.size(), 4u);
        EXPECT_NEAR(damage, kind.minDamage, 0.1f) << "they share it";
        EXPECT_GT(lost(*victim), 0);
    }
    void becomesAMine(const Projectile& kind) {
        // Aimed at a spot where no ship is, so that it arrives without a hit.
        launchAt({40, 0, 40}, kind);
        run(4);
        ObstacleController* mine = game.scene().first<ObstacleController>();
        ASSERT_TRUE(mine);
        EXPECT_EQ(mine->faction(), Faction::Friendly);
        EXPECT_EQ(mine->obstacle.maxDamage, kind.maxDamage);
        EXPECT_EQ(mine->explosionRadius, kind.explosionRadius);
        // Comes when the mine already lies there, 4 away from it. It has none of the plates of
        // `target`, so the full damage is expected.
        auto& visitor = unit(Faction::Enemy, {44, 0, 40});
        run(6);
        EXPECT_GE(lost(visitor), kind.minDamage);
        visitor.object().destroy();
        launchAt(ahead, kind);
        run(5);
        // One that runs straight into a ship does a fifth: damage of 100 costs the hull 100 * 0.2
        // * 0.5 = 10.
        expectLoss(*victim, kind, 0.2f);
    }
    void follows(const Projectile& kind) {
        // Set before the launch, which points far to the side: to hit, the missile has to turn
        // towards the target and not fly to the point.
        PlayerCommand::current().setTarget(&victim->object());
        launchAt({80, 0, 0}, kind);
        run(8);
        expectLoss(*victim, kind);
    }
    void drags(const Projectile& kind) {
        launchAt(ahead, kind);
        ASSERT_TRUE(game.runUntil([&] { return lost(*victim) > 0; }, 5));
        // The two checks enclose the length of the effect: it still holds 4.8 seconds after the
        // hit and has ended at 5.1. By then the ship has been pulled more than 4 towards the
        // shooter.
        run(4.8);
        EXPECT_NEAR(victim->buff(BuffType::ForwardSpeed), 0.6f, 0.001f);
        EXPECT_NEAR(victim->buff(BuffType::BaseDamageReceived), 1.2f, 0.001f);
        EXPECT_LT(victim->transform().position().z, ahead.z - 4);
        run(0.3);
        EXPECT_EQ(victim->buff(BuffType::ForwardSpeed), 1);
        expectLoss(*victim, kind);
    }

    using Check = void (MissileTest::*)(const Projectile&);
    /// Of those that do more than strike.
    const std::map<std::string, Check> effects{{"missile_heavy", &MissileTest::strikesAllAround},
                                               {"missile_torpedo", &MissileTest::strikesAllAround},
                                               {"missile_engine_kill", &MissileTest::wrecksEngines},
                                               {"missile_ion", &MissileTest::wrecksRooms},
                                               {"missile_swarm", &MissileTest::weaves},
                                               {"missile_cluster", &MissileTest::splits},
                                               {"missile_mine", &MissileTest::becomesAMine},
                                               {"missile_lock", &MissileTest::follows},
                                               {"missile_claw", &MissileTest::drags}};

    static constexpr Vector3 ahead{0, 0, 60};
    ShipController& shooter = player(record("player_talon"), {0, 0, -20});
    // A handle, since each kind gets a new ship. It must be set before any of the checks above is
    // called.
    Handle<ShipController> victim;
};

TEST_F(MissileTest, EachDoesWhatItIsFor) {
    for (auto* list : {&DefaultsService::defaultProjectiles(), &DefaultsService::npcProjectiles()})
        for (const Projectile& kind : *list) {
            SCOPED_TRACE(kind.prefabName);
            victim = enemy(target("enemy_hawk"), ahead);
            game.runFrames(1);
            remember(*victim);
            (this->*effectOf(effects, kind.prefabName, &MissileTest::strikes))(kind);
            // Sets up the wrecked rooms anew, so that their damage is not taken for something that
            // the missile left.
            victim->subsystemsController()->setup();
            run(4);
            expectNothingLeft(*victim, kind.prefabName);
            victim->object().destroy();
            // Lets the old ship go before the next one takes its place.
            game.runFrames(1);
        }
}

TEST_F(MissileTest, TheBestHooksHaulTheirPreyInAndNotIntoTheirShip) {
    Projectile hook = *Projectile::named("player_missile_claw");
    hook.display.level = hook.upgrade.maxLevel;
    victim = enemy(target("enemy_hawk"), {0, 0, 40});
    for (int i = 0; i < 2; ++i) launchAt({0, 0, 40}, hook);
    run(9);
    // They start 60 apart, so the two hooks must bring the prey at least 22 nearer, but not closer
    // than the two radii together, less half a unit.
    const float apart = victim->transform().position().z - shooter.transform().position().z;
    EXPECT_LT(apart, 38);
    EXPECT_GT(apart, shooter.radius() + victim->radius() - 0.5f);
    EXPECT_EQ(lost(shooter), 0);
}

TEST_F(MissileTest, NothingStaysWhenItsTargetIsSunkInTheMiddle) {
    for (const Projectile& kind : DefaultsService::defaultProjectiles()) {
        SCOPED_TRACE(kind.prefabName);
        // Far off to the side: the target will be gone, so marks and buffs are looked for on this
        // ship.
        auto& witness = enemy(target("enemy_hawk"), {200, 0, 60});
        victim = enemy(record("enemy_raider"), ahead);
        game.runFrames(1);
        remember(witness);
        launchAt(ahead, kind);
        run(1.9);
        victim->setHitPoints(0);
        run(20);
        // The target was there when things were counted, and wreckage is not counted, so one thing
        // fewer is right.
        --thingsBefore;  // the wreck
        // A mine may rightly lie on when its target is gone, so it is taken away before the count.
        if (ObstacleController* mine = game.scene().first<ObstacleController>()) mine->object().destroy();
        game.runFrames(1);
        expectNothingLeft(witness, kind.prefabName);
        witness.object().destroy();
        game.runFrames(1);
    }
}
