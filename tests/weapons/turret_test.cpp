/*
 * Plays small battles frame by frame to pin down how a ship's guns choose, reach and hurt their
 * targets, and what they show while they do. The fixture puts a plain gun on an enemy ship; the
 * tests set ships, missiles or a rock around it, let the game run, and mostly compare the hit
 * points lost. Time is counted in frames, 60 to a second, so a gun that reloads in one second
 * fires once in 60 frames. Many tests change `gun.turret` or its multipliers directly and expect
 * the gun to go by the new values from then on.
 */
#include <set>

#include "combat/player_command.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "foundation/defaults_service.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_bullet.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/turrets/turret_effects.h"
#include "weapons/turrets/wargear_turret.h"

/// An enemy in the middle with one gun, which looks ahead, never misses, and does 10 damage once a second.
struct TurretTest : WeaponsTest {
    // Least and greatest damage are equal, so a hit takes exactly 10 from the hull and shots can
    // be counted by it: 30 lost means three hits. Plates lose 5 a shot, which keeps the two kinds
    // of harm apart.
    static Turret plainGun() {
        return {.prefabName = "enemy_turret_gatling",
                .accuracy = 1,
                .turnSpeed = 10,
                .reloadTime = 1,
                .range = 100,
                .projectileDamage = 10,
                .shipMinDamage = 10,
                .shipMaxDamage = 10,
                .armorDamage = 5};
    }
    // Turns an offset in the gun's own frame, with z ahead and x to the side, into a place in the
    // scene. The offset is rotated first and then shifted, so it holds however the gun is turned.
    Vector3 beforeGun(Vector3 place) { return gun.transform().position() + gun.transform().rotation() * place; }
    ShipController& prey(Vector3 place) { return unit(Faction::Friendly, place); }

    // Members are initialised in the order of declaration, and these depend on it: the manager
    // comes from the ship, and the gun from the manager.
    ShipController& gunner = enemy(record("enemy_raider"));
    ShipTurretsManager& slots = gunner.require<ShipTurretsManager>();
    TurretController& gun = slots.spawnTurret(plainGun(), 0);
};

TEST_F(TurretTest, FiresAtWhatIsHostileAndInItsZone) {
    struct Case {
        const char* what;
        Faction side;
        Vector3 fromGun;
        bool isFiredAt;
    };
    // The zone is a box cut by a range of 100. The corner case lies about 123 away (78 and 95
    // squared make 15109), so the range rules it out. The one beside the box is only about 92.5
    // away, so there the box does. At 103 the middle of the ship is out of range, but its stern is
    // not.
    for (Case c : {Case{"ahead", Faction::Friendly, {0, 0, 50}, true},
                   {"abeam", Faction::Friendly, {60, 0, 10}, true},
                   {"only its stern in range", Faction::Friendly, {0, 0, 103}, true},
                   {"too far", Faction::Friendly, {0, 0, 120}, false},
                   {"in the corner of the box, but out of range", Faction::Friendly, {78, 0, 95}, false},
                   {"beside the box", Faction::Friendly, {92, 0, 10}, false},
                   {"behind", Faction::Friendly, {0, 0, -50}, false},
                   {"own side", Faction::Enemy, {0, 0, 50}, false},
                   {"neutral", Faction::Neutral, {0, 0, 50}, false}}) {
        auto& other = unit(c.side, beforeGun(c.fromGun));
        other.transform().setRotation(gun.transform().rotation());
        game.runFrames(150);
        EXPECT_EQ(lost(other) > 0, c.isFiredAt) << c.what;
        // Clears the zone, so that the next case has the gun to itself.
        other.object().destroy();
    }
}

TEST_F(TurretTest, FiresAsOftenAsItsRecordSays) {
    prey(beforeGun({0, 0, 50}));
    // Without damage the prey outlives the 260 or so shots that are counted below.
    gun.turret.shipMinDamage = gun.turret.shipMaxDamage = 0;
    int shots = 0;
    gun.onFiredAtShip.subscribe(*units, [&](ShipController&) { ++shots; });
    for (float reloadTime : {0.2f, 0.3f, 0.4f}) {
        gun.turret.reloadTime = reloadTime;
        // Lets a wait from the previous reload time run out before the count starts again from
        // zero. The 24 seconds that follow should bring 120, 80 and 60 shots, give or take one.
        game.runFrames(60);
        shots = 0;
        game.runFrames(24 * 60);
        EXPECT_NEAR(shots, 24 / reloadTime, 1) << reloadTime;
    }
}

TEST_F(TurretTest, ThePlayersGunsFireAtHisTargetWhenTheyCanReachIt) {
    auto& flagship = player(record("player_orca"), {0, 0, 400});
    std::vector<ShipController*> raiders;
    for (float x : {-30.f, 0.f, 30.f}) raiders.push_back(&unit(Faction::Enemy, {x, 0, 450}));
    // The raiders must not shoot back, or the fight itself could change who is there to aim at.
    for (ShipController* raider : raiders) raider->turretsOff.hold(*units);
    auto& own = flagship.require<ShipTurretsManager>().spawnTurret(plainGun(), 0);
    own.turret.shipMinDamage = own.turret.shipMaxDamage = 1;
    for (ShipController* wanted : raiders) {
        PlayerCommand::current().setTarget(&wanted->object());
        game.runFrames(60);
        EXPECT_EQ(own.currentTargetShip(), wanted);
    }
    // Halfway between the flagship at z 400 and the last raider at x 30, z 450, and at the height
    // of the gun, so that it really blocks the line.
    auto& friendly = unit(Faction::Friendly, {15, own.transform().position().y, 425});
    int shots = 0;
    // Adds one for a shot at a raider other than the wanted one. In four seconds a gun that
    // reloads in one should manage at least three.
    own.onFiredAtShip.subscribe(*units, [&](ShipController& raider) { shots += &raider != raiders.back(); });
    game.runFrames(4 * 60);
    EXPECT_GE(shots, 3) << "a friend is in the way, and others lie in the open";
    friendly.object().destroy();
    game.runFrames(60);
    EXPECT_EQ(own.currentTargetShip(), raiders.back());
    // That is 500 from the flagship, far beyond the range of 100, so the player's wish can no
    // longer be met.
    raiders.back()->transform().setPosition({0, 0, 900});
    game.runFrames(60);
    EXPECT_TRUE(own.currentTargetShip()) << "another one, then";
}

TEST_F(TurretTest, KeepsTurningUntilItFacesItsTarget) {
    gun.turret.turnSpeed = 0.2f;
    auto& target = prey(beforeGun({60, 0, 0}));
    ASSERT_TRUE(game.runUntil([&] { return lost(target) > 0; }, 6));
    // The prey stands at a right angle to the gun, where this product starts at 0. The first hit
    // comes when it has grown to about 0.65, some 49 degrees short of facing the target, so the
    // gun fires before it points straight at it.
    EXPECT_NEAR(dot(gun.barrelDirection(), normalized(target.transform().position() - gun.transform().position())),
                0.65f, 0.01f);
    target.object().destroy();
    game.runFrames(5 * 60);
    EXPECT_NEAR(dot(gun.barrelDirection(), gun.transform().forward()), 1, 0.0001f) << "it swings back";
}

TEST_F(TurretTest, OnlyItsOwnSideIsInTheWay) {
    // The ship between is raised to the gun's height so that it stands in the line of fire, and it
    // shares the gunner's side at first.
    auto &target = prey({0, 0, 80}), &between = unit(Faction::Enemy, {0, gun.transform().position().y, 40});
    game.runFrames(120);
    EXPECT_EQ(lost(target), 0);
    between.setFaction(Faction::Neutral);
    game.runFrames(30);
    // The gun has been loaded all along, so it fires soon after the way is clear. Half a second is
    // too short for a second shot, hence exactly 10.
    EXPECT_EQ(lost(target), 10);
}

TEST_F(TurretTest, ARockIsNoCoverFromGuns) {
    auto& behind = prey(beforeGun({0, 0, 80}));
    game.scene().instantiate("obstacle", {.position = beforeGun({0, 0, 45})});
    game.runFrames(90);
    EXPECT_GT(lost(behind), 0);
}

TEST_F(TurretTest, TheRepairGunMendsItsOwnSideUntilItIsWhole) {
    // Takes slot 0 from the plain gun, which would otherwise go on hurting `other` and spoil its
    // figure.
    slots.spawnTurret(*Turret::named("enemy_turret_repair"), 0);
    auto &own = unit(Faction::Enemy, {-25, 0, 40}), &other = prey({25, 0, 40});
    // All three are 20 short of whole. Only the gunner's companion may gain: not the gunner
    // itself, nor the hostile ship, and the companion no further than its full strength.
    for (ShipController* ship : {&gunner, &own, &other}) ship->setHitPoints(980);
    // With ships ruled out as targets, mending must stop too, although it does no harm.
    slots.currentTurretControllers()[0]->turret.canTargetShips = false;
    game.runFrames(5 * 60);
    EXPECT_EQ(lost(own), 20);
    slots.currentTurretControllers()[0]->turret.canTargetShips = true;
    game.runFrames(5 * 60);
    EXPECT_EQ(lost(own), 0);
    EXPECT_EQ(lost(other), 20);
    EXPECT_EQ(lost(gunner), 20);
}

TEST_F(TurretTest, AMissSparesTheHullButWearsTheArmour) {
    Ship nimble = record("player_orca");
    nimble.evasion = 1;
    nimble.armorMaxHpBack = 100;
    auto& target = player(nimble, {0, 0, 50});
    game.runFrames(90);
    // The ship looks away from the gunner, so the sector nearest to the origin is the one at the
    // back, which was given 100 points above.
    ArmorSector& stern = *target.armorController()->getClosestArmorSector({});
    EXPECT_EQ(lost(target), 0);
    // Shots fall at the start and after one second, so 90 frames hold two of them, at 5 each.
    EXPECT_EQ(stern.maxHitPoints - stern.currentHitPoints, 10);
    // With an accuracy of 1, an evasion of 0.25 leaves 0.75. The chance is kept between 0 and 1:
    // an evasion of -1 gives no more than 1, and one of 1.5 no less than 0.
    for (auto [evasion, chance] : {std::pair{-1.f, 1.f}, {0.25f, 0.75f}, {1.5f, 0.f}})
        EXPECT_EQ(gun.calculateChanceToHit(evasion), chance);
}

TEST_F(TurretTest, BuffsCountAlsoWhenTheyWereThereBeforeTheGun) {
    gunner.buffController()->applyBuff(BuffType::TurretRange, 2, BuffUpdateMethod::Multiply);
    gunner.buffController()->applyBuff(BuffType::TurretDamage, 3, BuffUpdateMethod::Multiply);
    gunner.buffController()->applyBuff(BuffType::TurretReload, 0.5f, BuffUpdateMethod::Multiply);
    // This gun is made after the buffs were applied, so it has to pick them up by itself.
    slots.spawnTurret(plainGun(), 0);
    auto& target = prey({0, 0, 180});
    game.runFrames(110);
    // The doubled range of 200 reaches the prey at 180, and a hit does 30. With the reload halved
    // to 0.5 seconds, 110 frames have room for shots at about 0, 0.5, 1 and 1.5 seconds: four.
    EXPECT_EQ(lost(target), 4 * 30);
}

TEST_F(TurretTest, AGunCanHaveRangeAndStrengthOfItsOwn) {
    gun.rangeMultiplier = 2;
    gun.dmgMultiplier = 3;
    auto& target = prey({0, 0, 180});
    // Asked before a frame has run, so the zone must already go by the doubled range.
    EXPECT_EQ(gun.inKillZone().ships, std::vector{&target});
    EXPECT_TRUE(gun.isLoaded());
    game.runFrames(60);
    EXPECT_EQ(lost(target), 30);
    EXPECT_FALSE(gun.isLoaded());
    // The shot lands on the near face of the ship, not at its middle.
    EXPECT_NEAR(gun.getImpactPoint(target).z, 180 - target.extent().z, 2);
}

TEST_F(TurretTest, AGunWithoutAUnitHasTheSideOfItsTag) {
    // These stand 300 from the gunner, whose gun reaches 100, so whatever they lose comes from the
    // prop.
    auto &ours = prey(aside), &theirs = unit(Faction::Enemy, aside + Vector3{30, 0, 0});
    game.templates.add("prop", R"({ "extends": "turret_gatling", "tag": "Player" })");
    auto& prop = game.scene().instantiate("prop", {.position = aside - forward * 50.f}).require<TurretController>();
    prop.setup(plainGun());
    game.runFrames(120);
    EXPECT_EQ(lost(ours), 0);
    EXPECT_GT(lost(theirs), 0);
}

TEST_F(TurretTest, RestsWhileItIsHeldAndSparesWhoCannotBeHurt) {
    auto& target = prey({0, 0, 50});
    int shots = 0;
    gun.onFiredAtShip.subscribe(gun, [&](ShipController&) { ++shots; });
    for (Holds* holds : {&gunner.turretsOff, &target.damageOff}) {
        // Let go at the end of each pass, so the second pass tests the target's hold alone.
        Hold held(*holds);
        game.runFrames(60);
    }
    EXPECT_EQ(shots, 0);
    game.runFrames(30);
    // The gun stayed loaded while it was held, so one shot follows at once, and the next is not
    // due within 30 frames.
    EXPECT_EQ(shots, 1);
}

TEST_F(TurretTest, GunsSpreadTheirFireAndStayWithTheirTargets) {
    for (float x : {-30.f, 0.f, 30.f}) prey({x, 0, 40 + std::abs(x)});
    std::set<ShipController*> chosen;
    for (int i = 0; i < 30; ++i) {
        TurretController& next = slots.spawnTurret(plainGun(), 0);
        // Two frames are enough to choose. The choice must then last through the next 30, though
        // two other ships are in reach.
        game.runFrames(2);
        ShipController* first = next.currentTargetShip();
        game.runFrames(30);
        ASSERT_EQ(next.currentTargetShip(), first);
        chosen.insert(first);
    }
    EXPECT_EQ(chosen.size(), 3u);
}

TEST_F(TurretTest, ShootsDownHostileMissilesOnly) {
    gun.turret.reloadTime = 0.2f;
    ShipController& other = player(record("player_orca"), aside);
    auto own = launch(gunner, {-10, 0, 15}, {-10, 0, 200});
    // The comparison below takes the flag as a number: the first missile shot down leaves the
    // count at 0, and the second, by a gun of the player's ship, makes it 1.
    for (bool isPlayers : {false, true}) {
        gunner.isPlayerPrimaryUnit = isPlayers;
        auto hostile = launch(other, {10, 0, 95}, {10, 0, -100});
        game.runFrames(60);
        // In one second the missile flies 30 of its 195 units and has most of its lifetime left,
        // so a handle that is empty by now means that it was shot down.
        EXPECT_FALSE(hostile);
        EXPECT_EQ(tracking->session.projectilesIntercepted, isPlayers) << "by the guns of his ship";
    }
    EXPECT_EQ(own->currentHitPoints(), 20);
}

TEST_F(TurretTest, FiresAtOnceAtEverythingInItsZone) {
    // No chance to hit is left, yet both ships lose 10 below: this way of firing does not roll for
    // a miss.
    gun.turret.accuracy = 0;
    EXPECT_EQ(gun.fireImmediate(), false);
    auto &left = prey({-20, 0, 50}), &right = prey({20, 0, 50});
    gun.setEnabled(false);
    game.runFrames(1);
    // The answer has three values: false when nobody was hit, true when somebody was, and none
    // when the gun did not fire or when a bullet is still on its way. Passing true makes it fire
    // although it is off.
    EXPECT_EQ(gun.fireImmediate(), std::nullopt);
    EXPECT_EQ(gun.fireImmediate(true), true);
    EXPECT_EQ(lost(left), 10);
    EXPECT_EQ(lost(right), 10);
    gun.useBullet = true;
    EXPECT_EQ(gun.fireImmediate(true), std::nullopt);
    EXPECT_EQ(game.scene().all<TurretBullet>().size(), 1u);
}

TEST_F(TurretTest, BulletsFindWhomTheyAreMeantForAlsoWithoutTheirGun) {
    gun.setEnabled(false);
    gun.turret.accuracy = 0;
    gun.bullet = {.size = 6, .speed = 600, .delay = 0.5f};
    auto &nearer = prey(beforeGun({0, 0, 40})), &meant = prey(beforeGun({0, 0, 80}));
    TurretBullet::create(gun, &meant);
    // The delay of 0.5 seconds is 30 frames, so one frame is still missing.
    game.runFrames(29);
    EXPECT_EQ(lost(meant), 0) << "it has not left yet";
    // Now 44 frames have passed, 14 of them in flight. At 600 a second that is 140 units, well
    // past the 80 to the target, and the nearer ship on the way is left unhurt.
    game.runFrames(15);
    EXPECT_EQ(lost(meant), 10);
    EXPECT_EQ(lost(nearer), 0);

    // Meant for nobody, this bullet strikes the first ship that it meets. The gun goes before the
    // delay is over, so the bullet has to do its damage without it.
    TurretBullet::create(gun, nullptr);
    slots.removeTurret(0);
    game.runFrames(60);
    EXPECT_EQ(lost(nearer), 10);
    EXPECT_EQ(lost(meant), 10);
    EXPECT_TRUE(game.scene().all<TurretBullet>().empty());
}

TEST_F(TurretTest, ItsWorksAndItsZoneShowAShotForAWhile) {
    auto& effects = gun.require<TurretEffects>();
    slots.visualizeKillboxes(true);
    float resting = effects.firingArcOpacity();
    EXPECT_GT(resting, 0);
    for (int shot = 0; shot < 2; ++shot) {
        gun.fireImmediate();
        game.runFrames(5);
        // The second shot comes while the glow of the first still lasts. The glow starts afresh
        // and does not add up, so it stays at twice the resting value.
        EXPECT_EQ(effects.firingArcOpacity(), 2 * resting);
        EXPECT_TRUE(game.sound.find(effects.burstAmbienceSound));
    }
    game.runFrames(60);
    EXPECT_EQ(effects.firingArcOpacity(), resting);
    EXPECT_FALSE(game.sound.find(effects.burstAmbienceSound));
    gun.setEnabled(false);
    gun.fireImmediate(true);
    game.runFrames(60);
    EXPECT_FALSE(game.sound.find(effects.burstAmbienceSound)) << "also of a gun that was made to fire while it was off";
    gun.setEnabled(true);
    Hold jammed(gunner.turretsOff);
    game.runFrames(1);
    EXPECT_EQ(effects.firingArcOpacity(), 0);
}

TEST_F(TurretTest, SlotsTakeTheLoadoutInTheMakeOfTheirSide) {
    auto& big = enemy(record("enemy_condor"), aside);
    auto& manager = big.require<ShipTurretsManager>();
    std::vector<TurretInventoryItem> loadout{
        {.prefabName = "player_turret_rail"}, {}, {.prefabName = "enemy_turret_breaker"}};
    manager.spawnTurrets(loadout);
    game.runFrames(1);
    auto guns = manager.currentTurretControllers();
    ASSERT_EQ(guns.size(), 2u);
    EXPECT_EQ(guns[0]->turret.prefabName, "enemy_turret_rail");
    EXPECT_EQ(guns[1]->turret.prefabName, "player_turret_breaker") << "enemies have none of their own";
    // The list of guns has no gaps, so a place in it is not the number of a slot: the empty second
    // item leaves the second gun in slot 2.
    EXPECT_EQ(guns[1]->object().parent(), big.turretSpawns()[2].get());
    EXPECT_EQ(guns[1]->faction(), Faction::Enemy);

    // Items beyond the last slot are dropped, while a slot number that does not exist throws when
    // a gun is to be removed.
    manager.spawnTurrets(std::vector(40, loadout[0]));
    guns = manager.currentTurretControllers();
    EXPECT_EQ(guns.size(), big.turretSpawns().size());
    EXPECT_TRUE(guns.back()->isManned());
    EXPECT_THROW(manager.removeTurret(40), std::out_of_range);
}

TEST_F(TurretTest, TheRingGrowsToTheLongestRangeWithoutBuffs) {
    gunner.buffController()->applyBuff(BuffType::TurretRange, 2, BuffUpdateMethod::Multiply);
    // The ring has to grow while the game's clock stands still.
    Hold paused(game.clock.scale);
    slots.visualizeMaxRange(true);
    EXPECT_LT(slots.ringRadius(), 50);
    game.runFrames(30);
    // The plain gun's 100, not the 200 that the buff makes of it.
    EXPECT_NEAR(slots.ringRadius(), 100, 0.1f);
    gunner.setFaction(Faction::Neutral);
    game.runFrames(1);
    EXPECT_EQ(Vector3(gunner.object().at("turretRing")->require<RingRenderer>().colour), Vector3(1))
        << "nobody's colour";
    slots.visualizeMaxRange(false);
    EXPECT_EQ(slots.ringRadius(), 0);
}

TEST_F(TurretTest, NoRoundIsSeenLongAfterItsDamage) {
    for (auto* list : {&DefaultsService::defaultTurrets(), &DefaultsService::npcTurrets()})
        for (const Turret& kind : *list) {
            const RoundLooks& round = slots.spawnTurret(kind, 0).require<TurretEffects>().round;
            // A speed of 0 counts as no flight at all and is kept out of the division.
            const float flight = round.speed > 0 ? kind.range / round.speed : 0;
            EXPECT_LT(round.delay + flight, 1.f / 3) << kind.prefabName;
        }
}

TEST_F(TurretTest, LooksSlowlyAtWhatItIsShownAndThenAheadAgain) {
    // The ship is turned, so that angles measured against the world instead of the mount would
    // come out 30 degrees off.
    gunner.transform().setRotation(aroundAxis(upward, 30));
    // Keeps the gun's own aiming from turning the model as well.
    Hold resting(gunner.turretsOff);
    auto& look = gun.object().add<WargearTurret>();
    // As far down as to the side, which makes a pitch of 45 and a yaw of 90. At 10 degrees a
    // second the yaw needs 9 seconds, and 12 have passed when it is checked.
    look.target = game.scene().create("mark", {.position = beforeGun({70, -70, 0})});
    const auto& model = gun.require<ModelRenderer>();
    auto angles = [&] { return Vector2(toAngles(model.turned("pitch")).x, toAngles(model.turned("yaw")).y); };
    game.runFrames(2 * 60);
    EXPECT_GT(angles().y, 15);
    EXPECT_LE(angles().y, 20.1f) << "10 degrees a second";
    game.runFrames(10 * 60);
    EXPECT_NEAR(angles().x, 45, 1);
    EXPECT_NEAR(angles().y, 90, 1);
    look.destroy();
    game.runFrames(1);
    EXPECT_EQ(angles(), Vector2());
}
