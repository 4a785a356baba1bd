/*
 * Checks how ships are found and counted through `units`, and how each gets its record: from a
 * spawn service, from a map or by a later `setup`. The fixture puts ships into the battle, and the
 * registry is mostly asked at once, without a frame in between. Where a ship may look unlike its
 * record, the tests read both: `ship` holds the record, and the object's name tells the look.
 */
#include "foundation/records/outlaws_session.h"
#include "foundation/saves/prefs_service.h"
#include "tests/ships/battle_fixture.h"
#include "weapons/turrets/ship_turrets_manager.h"

using Registry = BattleTest;

// Left and right are both 50 away, so the one added first wins. A range of 49 shuts out both,
// which gives null and a distance of -1.
TEST_F(Registry, FindsTheNearestThatLivesAndOfEqualOnesTheFirst) {
    auto &left = enemy(record("enemy_raider"), {-50, 0, 0}), &right = enemy(record("enemy_raider"), {50, 0, 0});
    auto& tower = enemy(record("enemy_relay"), {0, 0, 90});
    EXPECT_EQ(units->findClosestEnemyShip({}), &left);
    EXPECT_EQ(units->findClosestEnemyShip({}, 49), nullptr);
    EXPECT_EQ(units->findClosestEnemyShipDistance({}, 49), -1);
    // Neither change waits for a frame: a ship without hit points and one that changed sides are
    // missing from the very next search.
    left.setHitPoints(0);
    right.setFaction(Faction::Friendly);
    EXPECT_EQ(units->findEnemyShipsByDistance({}), std::vector{&tower});
    // The relay was found just above, yet it does not count as an active ship.
    EXPECT_FALSE(units->hasActiveEnemyShips());
    auto& flagship = player(record("player_orca"));
    EXPECT_EQ(units->findClosestFriendlyShip({}), &flagship);
    // The flagship can be the closest friend, but this list leaves it out.
    EXPECT_EQ(units->findFriendlyShipsByDistance({}), std::vector{&right});
}

TEST_F(Registry, TellsEachChangeOnceAlsoToThoseWhoChangeItAgain) {
    auto &first = enemy(record("enemy_raider")), &second = enemy(record("enemy_raider"), {50, 0, 0});
    std::vector<int> counts;
    units->onUnitsUpdated.subscribe(*units, [&](Faction) {
        counts.push_back(units->enemyInstanceCount());
        units->remove(second);
    });
    // `first` is known already, so adding it again or moving it to its own side brings no news.
    // Removing it does: one enemy is left and 1 is noted. Then the subscriber removes `second`,
    // which calls it again from within with 0. Removing `second` once more in there changes
    // nothing, and that ends the recursion.
    units->add(first, Faction::Enemy);
    units->move(first, Faction::Enemy);
    units->remove(first);
    EXPECT_EQ(counts, (std::vector{1, 0}));
}

TEST_F(Registry, RemembersTheFlagship) {
    player(record("player_orca", 777)).setHitPoints(-5);
    ASSERT_TRUE(game.runUntil([&] { return !units->playerShip(); }, 30));
    // The record outlives the ship, and its hit points read as 0 rather than -5.
    EXPECT_EQ(units->playerShipRecord()->maxHitPoints, 777);
    EXPECT_EQ(units->playerHitPoints(), 0);
}

TEST_F(Registry, UnitsTakeTheBattlesPlacesAndStayWhenALaterOneIsUnknown) {
    std::vector<Ship> records(3, record("enemy_raider"));
    EXPECT_THROW(ShipSpawnService::spawnUnits(Faction::Enemy, records, {}, {}), std::runtime_error)
        << "there are no places";
    for (float x : {100.f, 200.f})
        units->enemySpawnPoints.push_back(game.scene().create("place", {.position = {x, 0, 0}}));
    // Four records now, the unknown one last: the three before it are in the battle when it
    // throws.
    records.push_back(record("enemy_of_old"));
    EXPECT_THROW(ShipSpawnService::spawnUnits(Faction::Enemy, records, {}, {}), std::runtime_error);
    auto enemies = units->units(Faction::Enemy);
    ASSERT_EQ(enemies.size(), 3u);
    EXPECT_EQ(enemies[1]->transform().position().x, 200);
    // Both places are taken by then, so the third has none of its own; the test leaves open where
    // exactly it goes.
    EXPECT_GE(enemies[2]->transform().position().x, 100);
    ShipSpawnService::spawnUnit(Faction::Enemy, records[0], {}, {.addToInstances = false});
    EXPECT_EQ(units->enemyInstanceCount(), 3);
}

TEST_F(Registry, AShipOfAOneShotRunTurnsFasterBehindThickerArmour) {
    const Ship hawk = *Ship::named("enemy_hawk");
    // Made before the one-shot run begins, as the measure for both ships below.
    auto& usual = enemy(hawk);
    PrefsService::initOneShotData();
    PrefsService::setOutlawsContext([] { return true; });
    PrefsService::updatePlayableOutlawsSession({.gameMode = OutlawsGameMode::OneShot});
    for (ShipController* unit : {&enemy(hawk), &player(hawk)}) {
        EXPECT_GT(unit->armorController()->sectors[ArmorSide::Forward].maxHitPoints,
                  usual.armorController()->sectors[ArmorSide::Forward].maxHitPoints);
        EXPECT_GT(unit->movementController()->turnRate(), usual.movementController()->turnRate());
    }
    PrefsService::setOutlawsContext([] { return false; });
}

TEST_F(Registry, AShipInTheHangarKeepsOnlyItsGuns) {
    auto& unit = game.scene().instantiate("player_orca").require<ShipController>();
    unit.setup(*Ship::named("player_orca"));
    unit.convertToHangarMode();
    game.runFrames(10);
    EXPECT_FALSE(unit.movementController() || unit.thrusterController() || unit.armorController() ||
                 unit.subsystemsController());
    EXPECT_FALSE(unit.require<ShipTurretsManager>().currentTurretControllers().empty());
}

TEST_F(Registry, AUnitOfAMapIsTheShipThatItIsCalledOrThatTheMapSays) {
    game.templates.add("map", R"({ "children": {
        "enemy_hawk 2": { "extends": "enemy_hawk" },
        "the last one": { "extends": "enemy_hawk",
            "components": { "ShipController": { "ship": { "extends": "enemy_raider", "maxHp": 777 } } } } } })");
    SceneObject& map = game.scene().instantiate("map");
    // The map gives this one no record, and the number behind its name does no harm.
    EXPECT_EQ(map.at("enemy_hawk 2")->require<ShipController>().currentHitPoints(),
              Ship::named("enemy_hawk")->getMaxHp());
    auto& last = map.at("the last one")->require<ShipController>();
    // The record in the map wins over the template: the object extends a hawk, but flies as a
    // raider with 777 hit points.
    EXPECT_EQ(last.currentHitPoints(), 777);
    EXPECT_EQ(last.ship.prefabName, "enemy_raider");
}

TEST_F(Registry, AUnitCanLookLikeAnotherAndBecomeAnother) {
    const Ship &hawk = *Ship::named("enemy_hawk"), &condor = *Ship::named("enemy_condor");
    auto& unit = ShipSpawnService::spawnUnit(Faction::Enemy, hawk, {}, {.prefabName = "enemy_condor"});
    auto& ours = ShipSpawnService::spawnPlayerShip({200, 0, 0}, &hawk, "player_talon");
    EXPECT_EQ(unit.object().name, "enemy_condor");
    EXPECT_EQ(ours.object().name, "player_talon");
    EXPECT_EQ(ours.ship.prefabName, "enemy_hawk");
    Ship bare = record("enemy_condor");
    unit.setup(bare);
    // A second `setup` also takes away the guns of the first; they are counted after a frame has
    // passed.
    game.runFrames(1);
    auto& guns = unit.require<ShipTurretsManager>();
    EXPECT_EQ(guns.currentTurretControllers().size(), 0u);
    unit.setup(condor);
    EXPECT_EQ(guns.currentTurretControllers().size(), condor.turretLoadout.size());
}
