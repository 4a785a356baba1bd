/*
 * Tests what surrounds the ships of a battle: loot, escape pods, storms, marks, auxiliary power,
 * veterancy, armour, ropes and radio chatter. Most tests spawn units through the fixture, step the
 * game by frames and compare buffs, hit points or session counters. Sixty frames make a second, so
 * many frame counts are chosen to fall just before or after something is due. Effects meet in the
 * buffs of a unit, where the tests expect causes of one kind to replace each other and not to add
 * up.
 */
#include "abilities/effects/status_effect_controller.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/field/pickup_bundle_controller.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "combat/battle_chatter_service.h"
#include "engine/drawing/line_renderer.h"
#include "engine/physics/collider.h"
#include "foundation/effects/verlet_rope.h"
#include "foundation/helpers/collider_listener.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/conditions/ship_veterancy_controller.h"
#include "ships/conditions/status_effect_mark_controller.h"
#include "tests/ships/battle_fixture.h"

/// In it, one part of every unit is in trouble.
static StatusEffectController& storm(Engine& game, StatusEffect effect, Vector3 place = {}) {
    // Created inactive, so that the radius and the effect are in place before the object starts to
    // work.
    SceneObject& object = game.scene().create("storm", {.position = place, .active = false});
    object.add<SphereCollider>().radius = 20;
    auto& storm = object.add<StatusEffectController>();
    storm.effect = effect;
    object.setActive(true);
    return storm;
}

TEST_F(BattleTest, DropsItsLootOnce) {
    Ship ship = record("enemy_raider");
    // Chances of 1 and 0 take the luck out: three pieces of money must fall, and no health.
    ship.lootLoadout.items = {{"pickup_money", {1, 3, {}}}, {"pickup_health", {0, 5, {}}}};
    auto& unit = enemy(ship);
    game.runFrames(1);
    unit.receive({.roll = {5000}});
    // The first blow of 5000 is far above the 1000 hit points. This one strikes a unit that is
    // already dead, and a second drop would leave six pieces of money instead of three.
    unit.onPureDamageReceived(100);
    game.runFrames(60 * 20);
    int lying = 0;
    for (SceneObject* object : game.scene().top().children()) lying += object->name == "pickup_money";
    EXPECT_EQ(lying, 3);
}

TEST_F(BattleTest, TurretsAndModulesTurnIntoMoney) {
    Loot loot;
    loot.items = {{"pickup_turret", {0.5f, 4, {}}}, {"pickup_module", {0.5f, 1, {}}}};
    // Both entries are merged into one money entry with a chance of 1. With 0 as the last
    // argument, the two items stay as they are.
    Loot changed = ShipLootDropController::replaceItemDropsWithMoney(loot, 1);
    EXPECT_EQ(changed.prefabNames(), std::vector<std::string>{"pickup_money"});
    EXPECT_EQ(changed.getDropCount("pickup_money"), 2);
    EXPECT_EQ(changed.getDropChance("pickup_money"), 1);
    EXPECT_EQ(ShipLootDropController::replaceItemDropsWithMoney(loot, 0).items.size(), 2u);
}

TEST_F(BattleTest, CrewsEscapeAndEnemyBoatsDriftWhenTheirEnginesFail) {
    Ship ship = record("enemy_raider");
    ship.escapePodChance = 1;
    ship.escapePodCount = 2;
    auto& unit = enemy(ship);
    game.runFrames(1);
    std::vector<ShipController*> boats;
    unit.object().getInChildren<ShipEscapePodController>()->onEscapePodsLaunched.subscribe(
        *units, [&](const std::vector<ShipController*>& pods) { boats = pods; });
    // The pods are launched within this call: no frame runs before `boats` is checked.
    unit.setHitPoints(0);
    ASSERT_EQ(boats.size(), 2u);
    EXPECT_EQ(units->units(Faction::Neutral), boats);
    // A handle turns empty when its object is destroyed, which the end of the test relies on. The
    // plain pointers in `boats` would dangle.
    Handle<ShipController> boat = boats[0];
    EXPECT_EQ(hit(*boat, {.roll = {50}}), 0) << "the blast of its own ship does not hurt it";
    EXPECT_TRUE(game.runUntil([&] { return !boat->damageOff.held(); }, 30));
    EXPECT_EQ(boat->currentHitPoints(), boat->ship.getMaxHp());
    // This much breaks the engines but leaves the boat an enemy. The two hits after it finish
    // them, and the second of those must not add another pickup.
    boat->subsystemsController()->applySubsystemDamages({{SubsystemType::Engines, 4.5f}});
    EXPECT_EQ(boat->object().tag, "Enemy") << "broken is not yet gone";
    boat->subsystemsController()->applySubsystemDamages({{SubsystemType::Engines, 1}});
    boat->subsystemsController()->applySubsystemDamages({{SubsystemType::Engines, 1}});
    game.runFrames(60);
    EXPECT_EQ(game.scene().all<PickupController>().size(), 1u) << "however often its engines are hit";
    EXPECT_EQ(boat->object().tag, "Pickup");
    EXPECT_TRUE(boat->require<EscapePodController>().canBePickedUp());
    // The player's ship appears right on top of the boat, so touching it is enough to take it
    // aboard.
    player(record("player_orca"), boat->transform().position());
    game.runFrames(5);
    EXPECT_FALSE(boat);
    EXPECT_EQ(tracking->session.escapePodsCaptured, 1);
}

TEST_F(BattleTest, AFriendsBoatCanBeTakenAboardOnItsWayOut) {
    Ship ship = record("friendly_barge");
    ship.escapePodChance = 1;
    ship.escapePodCount = 1;
    ShipSpawnService::spawnUnit(Faction::Friendly, ship, {}, {}).setHitPoints(0);
    Handle<EscapePodController> boat = game.scene().first<EscapePodController>();
    ASSERT_TRUE(game.runUntil([&] { return boat->canBePickedUp(); }, 10));
    // Left alone, the boat removes itself from the scene. The handle empties, but the capture
    // counter stays at 0.
    EXPECT_TRUE(game.runUntil([&] { return !boat; }, 300)) << "nobody came";
    EXPECT_EQ(units->units(Faction::Neutral).size(), 0u);
    EXPECT_EQ(tracking->session.escapePodsCaptured, 0);
}

TEST_F(BattleTest, WhatLiesOnTheIceIsTakenByTouchingIt) {
    Ship ship = record("player_orca");
    ship.maxAuxPower = 100;
    // Without recovery, the 40 points checked below can only come from the pickup.
    ship.apRecoveryRate = 0;
    auto& unit = player(ship);
    game.runFrames(1);
    // Half of the 1000 hit points leaves room for healing: 500 and the 150 from the pickup make
    // 650.
    unit.setHitPoints(500);
    for (const char* name : {"pickup_money", "pickup_money", "pickup_upgrade_kit", "pickup_health", "pickup_energy"})
        game.scene().instantiate(name);
    // Too far away to be touched, so it is the one pickup that remains of six.
    game.scene().instantiate("pickup_money", {.position = Vector3{200, 0, 0}});
    game.runFrames(60 * 12);
    EXPECT_EQ(game.scene().all<PickupController>().size(), 1u) << "nobody was there";
    EXPECT_EQ(tracking->session.pickupsCollected, 5);
    EXPECT_NEAR(unit.currentHitPoints(), 650, 0.1f);
    EXPECT_EQ(unit.apController()->currentAp(), 40);
    auto& rewards = mission->missionConfig.rewards;
    // Five pickups leave two entries: both pieces of money share the first, while health and
    // energy go to the ship and add none.
    ASSERT_EQ(rewards.size(), 2u) << "money adds up";
    EXPECT_EQ(rewards[0].type, ResourceType::MoneyBonus);
    EXPECT_GE(rewards[0].minAmount, 4000);
    EXPECT_EQ(rewards[1].amount(), 1);
}

TEST_F(BattleTest, AStormImpairsWhoIsInItAndEndsWithIt) {
    auto& unit = enemy(record("enemy_raider"));
    SceneObject* storms[2];
    for (SceneObject*& one : storms) one = &storm(game, StatusEffect::ImpairMovement).object();
    run(0.2);
    // The storm takes 0.35 off the speed, and 1 - 0.35 = 0.65. If both storms counted, 0.3 would
    // be left.
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.65f, 0.001f) << "the older one lets go";
    EXPECT_TRUE(storms[1]->require<StatusEffectController>().hasAppliedEffect(unit));
    // With a radius of 20 and centres 22 away, each storm ends 2 short of the unit's position.
    // Only the size of the unit's own collider keeps it inside both.
    storms[0]->transform.setPosition({0, 0, -22});
    storms[1]->transform.setPosition({0, 0, 22});
    run(0.2);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.65f, 0.001f) << "it lies across two of them";
    // One storm returns as the other is destroyed. The unit must stay slowed by the one that is
    // left and must not be freed by the one that ends.
    storms[0]->transform.setPosition({});
    storms[1]->destroy();
    run(0.2);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.65f, 0.001f);
    unit.transform().jumpTo({100, 0, 0}, {});
    run(0.2);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1, 0.001f);
}

TEST_F(BattleTest, OfSeveralTroublesOfOneKindTheNewestCountsWhateverCausesThem) {
    Ship ship = record("enemy_raider");
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}};
    auto& unit = enemy(ship);
    unit.subsystemsController()->applySubsystemDamages({{SubsystemType::Engines, 60}});
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.65f, 0.001f);
    auto& cloud = storm(game, StatusEffect::ImpairMovement);
    // Strength scales the penalty: 0.35 * 1.4 = 0.49, which leaves 0.51. The engine's own 0.35 is
    // not added, because the storm is newer.
    cloud.strength = 1.4f;
    run(0.2);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.51f, 0.001f);
    {
        const UnitCondition::Changes bite{{BuffType::ForwardSpeed, -0.4f}, {BuffType::BaseDamageReceived, 0.2f}};
        // Three equal conditions count as one: the speed is 1 - 0.4 = 0.6 and the damage received
        // 1.2, not 1.6. Which cause is the newest is decided for each buff separately, so turning
        // still follows the storm.
        const UnitCondition claws[3]{{unit, bite}, {unit, bite}, {unit, bite}};
        EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.6f, 0.001f);
        EXPECT_NEAR(unit.buff(BuffType::BaseDamageReceived), 1.2f, 0.001f);
        EXPECT_NEAR(unit.buff(BuffType::RotateSpeed), 0.51f, 0.001f) << "the claws leave that to the storm";
    }
    // The claws ended with their scope. The storm was only covered by them, so its value returns
    // without being applied again, just as the engine's 0.65 returns once the storm is gone.
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.51f, 0.001f);
    cloud.object().destroy();
    run(0.2);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 0.65f, 0.001f);
}

TEST_F(BattleTest, APlaceThatWorksEverySecondTakesAllOfItBack) {
    auto& unit = enemy(record("enemy_raider"));
    auto &slow = storm(game, StatusEffect::ImpairWeapons), &blind = storm(game, StatusEffect::DisableOps);
    slow.applyOnce = blind.applyOnce = false;
    // More than two seconds, so both places have worked repeatedly. The reload buff must still
    // show a single 0.4, and one removal must undo everything that was applied.
    game.runFrames(140);
    EXPECT_NEAR(unit.buff(BuffType::WeaponReload), 1.4f, 0.001f);
    EXPECT_TRUE(unit.turretsOff.held());
    blind.object().destroy();
    game.runFrames(1);
    EXPECT_FALSE(unit.turretsOff.held());
    EXPECT_TRUE(unit.has(StatusEffect::ImpairWeapons));
    slow.object().destroy();
    game.runFrames(1);
    EXPECT_FLOAT_EQ(unit.buff(BuffType::WeaponReload), 1);
}

TEST_F(BattleTest, APlaceThatWorksEverySecondTakesItsUnitsInTurn) {
    auto &first = enemy(record("enemy_raider")), &second = enemy(record("enemy_raider"), {25, 0, 0});
    // The storm reaches from -8 to 32 along x and so covers both units, at 0 and at 25.
    auto& cloud = storm(game, StatusEffect::ImpairOps, {12, 0, 0});
    cloud.applyOnce = false;
    std::map<ShipController*, int> times;
    cloud.onApplyEffect.subscribe(cloud, [&](ShipController& unit) { ++times[&unit]; });
    // Ten frames short of ten seconds. Ten applications in all, five for each unit, mean that one
    // application serves one unit and not both.
    game.runFrames(10 * 60 - 10);
    EXPECT_EQ(times, (std::map<ShipController*, int>{{&first, 5}, {&second, 5}}));
}

TEST_F(BattleTest, AMarkWorksOnItsUnitUntilItsTimeIsUp) {
    // spawn() finds the mark by its template name, so the template has to be registered first.
    game.templates.add("burn", R"({ "components": { "StatusEffectMarkController": { "kind": "Burn" } } })");
    auto &unit = enemy(record("enemy_raider")), &placer = enemy(record("enemy_raider"), {5, 0, 0});
    int burns = 0, left = -1;
    auto marks = [&] {
        return int(StatusEffectMarkController::getExistingMarks(unit.object(), MarkKind::Burn).size());
    };
    for (bool once : {true, false}) {
        auto& mark = StatusEffectMarkController::spawn("burn", unit.object(), placer.object());
        mark.applyOnce = once;
        mark.renew(2.5f);
        mark.onApplyEffect.subscribe(mark, [&](ShipController& burning) { burns += &burning == &unit; });
        // Counts the marks that remain at the moment of removal. The one being removed is expected
        // to be off the list already.
        mark.onRemoveEffect.subscribe(mark, [&](ShipController&) { left = marks(); });
    }
    game.runFrames(60);
    EXPECT_EQ(burns, 1 + 1);
    // Renewed after 1 second for another 2.5, this mark lasts until 3.5 seconds, while the other
    // ends at 2.5. The checks at 3 and 4 seconds fall on either side of its end.
    StatusEffectMarkController::getExistingMarks(unit.object(), MarkKind::Burn)[1]->renew(2.5f);
    game.runFrames(120);
    EXPECT_EQ(burns, 1 + 3);
    EXPECT_EQ(left, 1) << "the other one was renewed";
    game.runFrames(60);
    EXPECT_EQ(left, 0);
}

TEST_F(BattleTest, AnAreaTellsOthersWhoComesAndGoes) {
    SceneObject& area = game.scene().create("area");
    area.add<SphereCollider>().radius = 10;
    area.require<SphereCollider>().isTrigger = true;
    std::string told;
    ColliderListener::of(area).onEnter.subscribe(
        *units, [&](const Contact& contact) { told += "+" + ShipController::of(contact.other)->object().name; });
    ColliderListener::of(area).onExit.subscribe(*units, [&](const Contact&) { told += "-"; });
    auto& unit = enemy(record("enemy_raider"), {60, 0, 0});
    // The unit starts outside, moves to the centre and goes back out. Each stop lasts a few frames
    // so that physics can notice it, and must be reported exactly once.
    for (float x : {0.f, 60.f}) {
        unit.transform().setPosition({x, 0, 0});
        game.runFrames(3);
    }
    EXPECT_EQ(told, "+enemy_raider-");
}

TEST_F(BattleTest, TroublesOutlastHidingAndEndWithTheShip) {
    Ship ship = record("enemy_raider");
    ship.subsystemsBaseMaxHp = {{SubsystemType::Operations, 100}};
    auto& unit = enemy(ship);
    unit.subsystemsController()->applySubsystemDamages({{SubsystemType::Operations, 100}});
    // Hides the enemy ships and shows them again, which must not shake off the condition.
    for (bool visible : {false, true}) units->toggleEnemyShips(visible);
    EXPECT_TRUE(unit.has(StatusEffect::DisableOps));
    unit.setHitPoints(0);
    // No frame has run since the hit points went to 0, so death itself has to end the condition.
    EXPECT_FALSE(unit.has(StatusEffect::DisableOps));
}

TEST_F(BattleTest, ACrateHoldsTheLootUntilItIsOpened) {
    Ship ship = record("enemy_raider");
    ship.lootLoadout = {.items = {{"pickup_money", {1, 2, {}}}, {"pickup_of_old", {1, 1, {}}}}, .dropAsBundle = true};
    int counted = 0;
    tracking->onItemDropped.subscribe(*units, [&](PickupController&) { ++counted; });
    enemy(ship).setHitPoints(0);
    // This second ship keeps its loot when it dies, so only the crate of the first one is found
    // below.
    ship.lootLoadout.dropOnDeath = false;
    enemy(ship, {100, 0, 0}).setHitPoints(0);
    game.runFrames(60 * 5);
    ASSERT_EQ(game.scene().all<PickupController>().size(), 1u);
    auto& crate = *game.scene().first<PickupBundleController>();
    player(record("player_orca"), crate.transform().position());
    game.runFrames(10);
    // The second call must not release the loot again. The count ends at 2, for the two pieces of
    // money, so "pickup_of_old" adds nothing to it.
    for (int tap = 0; tap < 2; ++tap) crate.open();
    EXPECT_TRUE(game.runUntil([&] { return game.sound.find("Sound/wreck_break"); }, 2)) << "it bursts";
    game.runFrames(60);
    EXPECT_EQ(counted, 2);
    EXPECT_EQ(tracking->session.pickupsCollected, 0) << "what has just fallen out cannot be taken yet";
    EXPECT_TRUE(game.runUntil([&] { return tracking->session.pickupsCollected > 0; }, 1));
}

TEST_F(BattleTest, PowerComesOnceASecondAndGoesWithAnEnemysReactor) {
    Ship ship = record("enemy_raider");
    ship.maxAuxPower = 12;
    ship.apRecoveryRate = 5;
    auto& unit = enemy(ship);
    auto& power = *unit.apController();
    // Five points come each second: 5, then 10, then 12, because the maximum cuts off what would
    // be 15.
    for (float expected : {5.f, 10.f, 12.f}) {
        game.runFrames(60);
        EXPECT_EQ(power.currentAp(), expected);
    }
    // Asks for more than the 12 that are there. The store stops at 0 and does not go negative.
    power.spendAp(30);
    EXPECT_EQ(power.currentAp(), 0);
    power.addAp(10);
    UnitCondition failure(unit, StatusEffect::DisablePower);
    // One and a half seconds, long enough for a recovery to fall due. Neither that nor the 10
    // points just added may remain.
    game.runFrames(90);
    EXPECT_EQ(power.currentAp(), 0);
}

TEST_F(BattleTest, CrewsLearnFromTheDamageTheyDo) {
    auto &gunner = enemy(record("enemy_raider")), &target = enemy(record("enemy_raider", 9000), {50, 0, 0});
    // `sourceId` credits the damage to the gunner. Two shots make 400, which is not enough, and
    // the third makes 600, which is.
    for (int shot = 0; shot < 2; ++shot) target.receive({.roll = {200}, .sourceId = gunner.object().number()});
    EXPECT_EQ(gunner.ship.display.veterancy, Veterancy::Rookie);
    target.receive({.roll = {200}, .sourceId = gunner.object().number()});
    EXPECT_EQ(gunner.ship.display.veterancy, Veterancy::Regular);
    EXPECT_NEAR(gunner.buff(BuffType::TurretDamage), 1.075f, 0.0001f);
    gunner.veterancyController()->setVeterancy(Veterancy::Ace);
    // Each level is worth 0.075, and the ace is the third: 1 + 3 * 0.075 = 1.225. Had the earlier
    // 0.075 stayed, the result would be 1.3.
    EXPECT_NEAR(gunner.buff(BuffType::TurretDamage), 1.225f, 0.0001f) << "the level before is taken off";
    EXPECT_EQ(StatusEffectMarkController::getExistingMarks(gunner.object(), MarkKind::Veteran).size(), 3u);
    EXPECT_EQ(target.ship.display.veterancy, Veterancy::Rookie);
    EXPECT_NEAR(enemy(gunner.ship, {-50, 0, 0}).buff(BuffType::Evasion), 1.225f, 0.0001f) << "one that comes as an ace";
}

TEST_F(BattleTest, BrokenArmourMakesThePlayersShipFaster) {
    Ship ship = record("player_orca");
    ship.armorMaxHpForward = ship.armorMaxHpBack = ship.armorMaxHpLeft = ship.armorMaxHpRight = 20;
    auto& unit = player(ship);
    game.runFrames(1);
    auto& armor = *unit.armorController();
    // 30 is more than the 20 that a side holds. applyDamage() returns true for the blow that
    // breaks the side and false for a later one.
    for (ArmorSide side : {ArmorSide::Left, ArmorSide::Forward})
        EXPECT_TRUE(armor.applyDamage(armor.sectors[side], 30));
    EXPECT_FALSE(armor.applyDamage(armor.sectors[ArmorSide::Forward], 30)) << "once is enough";
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1.15f, 0.0001f);
    // The left side is broken by now but is still found as the closest.
    EXPECT_EQ(armor.getClosestArmorSector({-50, 0, 0})->side, ArmorSide::Left);

    armor.applyDamage(armor.sectors[ArmorSide::Back], 1, true);
    // The frames add up, so the ring is checked 25, 70, 120 and 160 frames after the blow: lit,
    // dark, lit, dark.
    for (auto [frames, opacity] : {std::pair{25, 0.25f}, {45, 0}, {50, 0.25f}, {40, 0}}) {
        game.runFrames(frames);
        EXPECT_NEAR(armor.indicatorOpacity(ArmorSide::Back), opacity, 0.03f) << "a ring that is struck glows twice";
    }
}

TEST_F(BattleTest, ARopeKeepsItsLengthAndHangsFromItsStart) {
    auto& rope = game.scene().create("rope").add<VerletRope>();
    // Points lie about 5 apart, and the count is rounded: 12 / 5 = 2.4 gives 2 and 13 / 5 = 2.6
    // gives 3. The tie at 12.5 goes to 2.
    for (auto [length, points] : {std::pair{10.f, 2u}, {12.f, 2u}, {13.f, 3u}, {12.5f, 2u}}) {
        rope.totalLength = length;
        EXPECT_EQ(rope.segmentCount(), points) << length;
    }
    rope.totalLength = 30;
    rope.gravity = {0, -1, 0};
    game.runFrames(600);
    EXPECT_EQ(rope.point(0), Vector3());
    EXPECT_LT(rope.point(5).y, -15);
    EXPECT_NEAR(distance(rope.point(0), rope.point(1)), 5, 0.5f);

    auto& line = rope.object().add<LineRenderer>();
    rope.simulateWhenOffScreen = true;
    // A length of 0 is not taken over: the six points that belong to 30 stay.
    for (float length : {30.f, 0.f}) {
        rope.totalLength = length;
        game.runFrames(1);
        EXPECT_EQ(line.positions.size(), 6u) << "no rope is 0 long";
    }
    // At a quarter of the speed, frames pass without a physics step, so the line has to be drawn
    // between the last known places.
    game.clock.scale.set(rope, true, 0.25f);
    rope.gravity = {0, -9, 0};
    game.runFrames(4);  // until the first step in slow motion, all stands where it was drawn last
    for (int frame = 0; frame < 8; ++frame) {
        const Vector3 before = line.positions.back();
        game.runFrames(1);
        EXPECT_NE(line.positions.back(), before) << "it also swings between two physics steps";
    }
    // The hook is 60 away and the rope only 30 long, yet the drawn line must still reach the hook.
    rope.end = game.scene().create("hook", {.position = {60, 0, 0}});
    game.runFrames(60);
    EXPECT_EQ(line.positions.back(), Vector3(60, 0, 0)) << "a taut rope ends at what it holds";
    rope.end = {};
    rope.reset();
    EXPECT_TRUE(line.positions.empty());

    rope.totalLength = 30;
    rope.settle();
    rope.gravity = {9, 0, 0};
    // A pull of 9 along x would carry the end far to the side. Staying within 5 shows that this
    // small random pull is used instead of `gravity`.
    rope.randomGravityAmount = {0.01f, 0, 0};
    game.runFrames(600);
    EXPECT_LT(std::abs(rope.point(5).x), 5) << "what blows it about takes the place of what draws it";
}

TEST_F(BattleTest, OneVoiceSpeaksAtATime) {
    using namespace ChatterInfo;
    auto& radio = game.scene().create("radio").add<BattleChatterService>();
    std::string said;
    // Keeps what follows the last slash. Without a slash, rfind() gives npos, adding 1 wraps it to
    // 0, and the whole line is kept.
    radio.onSaid.subscribe(
        radio, [&](BattleChatter, const std::string& line) { said += line.substr(line.rfind('/') + 1) + " "; });
    auto seconds = [&](int amount) { game.runFrames(amount * 60); };
    game.runFrames(1);
    BattleChatterService::playShip(Situation::UnitSelect);
    EXPECT_EQ(said, "") << "nobody speaks in the first seconds";
    seconds(6);
    BattleChatterService::play({Speaker::PlayerShip, Situation::UnitSelect}, 1, 20);
    BattleChatterService::playShip(Situation::UnitMove);
    seconds(10);
    BattleChatterService::playShip(Situation::UnitSelect);
    BattleChatterService::playShip(Situation::UnitMove);
    // The first UnitMove was dropped because UnitSelect was being spoken. Ten seconds later
    // UnitSelect is refused as a repeat, which leaves the radio free for UnitMove.
    EXPECT_EQ(said, "UnitSelect UnitMove ");

    said.clear();
    auto &first = enemy(record("enemy_raider")), &last = enemy(record("enemy_raider"), {90, 0, 0});
    for (ShipController* sunk : {&first, &last}) {
        // The pause lets the line before it end. Sinking the last enemy then brings its own line
        // in place of the usual one.
        seconds(10);
        sunk->setHitPoints(0);
    }
    EXPECT_EQ(said, "EnemyShipDestroyed AllEnemiesDestroyed ");
}
