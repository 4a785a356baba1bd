/*
 * Puts the dangers that cover a whole battlefield into a windowless game and checks what they do
 * to the ships in them. The tests place ships, instantiate a map prefab, advance a set number of
 * frames (60 to a second) and then read buffs, lost hit points or holds. Difficulty is set before
 * a map comes in, and a field's numbers are changed before its first frame, because that frame
 * lays the pieces. The warning in BattleView and the heat look in the drawing are shared holds, so
 * the tests also check that they are let go.
 */
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/proximity_mine_controller.h"
#include "battle/field/scattering_hazard_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "combat/battle_view.h"
#include "engine/effects/effect_player.h"
#include "engine/physics/collider.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/turrets/turret_controller.h"

/// The maps that make a whole battlefield dangerous.
struct HazardsTest : WeaponsTest {
    // The map's root object must carry a T. The reference lasts only as long as that object, so
    // nothing may use it after the map is destroyed.
    template <class T> T& bring(const std::string& map) { return game.scene().instantiate(map).require<T>(); }
    void setDifficulty(MissionDifficulty difficulty) { mission->missionConfig.difficulty = difficulty; }
};

// On normal difficulty two thirds of the pieces are laid, 15 * 2 / 3 = 10, and on hard all 15.
TEST_F(HazardsTest, FewerPiecesLieAroundUnlessTheBattleIsHardAndNoneBesideAShip) {
    auto& ship = unit(Faction::Friendly, {});
    for (auto [difficulty, most] : {std::pair{MissionDifficulty::Normal, 10}, {MissionDifficulty::Hard, 15}}) {
        setDifficulty(difficulty);
        for (const char* map : {"static_clouds", "leaking_tanks", "marsh_gas_pockets", "old_mines"}) {
            SceneObject& object = game.scene().instantiate(map);
            auto& hazard = object.require<ScatteringHazardController>();
            // This has to come before the first frame, which lays the pieces by this count.
            hazard.maxCount = 15;
            game.runFrames(1);
            EXPECT_EQ(int(hazard.hazardInstances().size()), most) << map;
            for (auto& piece : hazard.hazardInstances()) {
                Vector3 place = piece->transform.position();
                EXPECT_TRUE(ship.isPointOutsideShip(place, 10)) << map;
                // The bound is measured from the origin and grows with the field: a fieldSize of 2
                // would allow 900.
                EXPECT_LE(length(place), 450 * hazard.fieldSize) << map;
            }
            object.destroy();
        }
    }
}

TEST_F(HazardsTest, WhatIsSeenOfAHazardIsAsLargeAsItsArea) {
    for (const char* map : {"static_clouds", "leaking_tanks"}) {
        SceneObject& object = game.scene().instantiate(map);
        auto& hazard = object.require<ScatteringHazardController>();
        // Equal bounds leave nothing to chance, so each piece must come out at exactly 1.3.
        hazard.minSize = hazard.maxSize = 1.3f;
        // A bare copy of the prefab serves as the yardstick, since the hazard has not resized it.
        const SceneObject& usual = game.scene().instantiate(hazard.prefabTemplates.at(0));
        game.runFrames(1);
        // Either the effect's own scale or that of its transform may carry the size, so only their
        // product is compared.
        auto effectOf = [](const SceneObject& piece) {
            auto* effect = piece.getInChildren<EffectPlayer>(Which::All);
            return effect->scale * effect->transform().scale().x;
        };
        for (auto& piece : hazard.hazardInstances()) {
            EXPECT_FLOAT_EQ(effectOf(*piece), effectOf(usual) * 1.3f) << map;
            EXPECT_FLOAT_EQ(piece->getInChildren<SphereCollider>()->transform().scale().x, 1.3f) << map;
        }
        object.destroy();
    }
}

// Only ratios are compared, so the prefab's own radius and speed may change without breaking this.
// Hard must give 1.5 times the radius and 1.35 times the speed of an unknown difficulty.
TEST_F(HazardsTest, OldMinesSeeFartherWhenTheBattleIsHard) {
    float seen[2], hurried[2];
    for (auto [i, difficulty] : {std::pair{0, MissionDifficulty::Unknown}, {1, MissionDifficulty::Hard}}) {
        setDifficulty(difficulty);
        bring<ScatteringHazardController>("old_mines");
        game.runFrames(1);
        auto& mine = *game.scene().first<ProximityMineController>();
        seen[i] = mine.detectionRadius;
        hurried[i] = mine.homingForwardSpeed;
        // The old field has to go, or first() in the second round could find one of its mines and
        // compare it with itself.
        game.scene().find("old_mines")->destroy();
    }
    EXPECT_NEAR(seen[1] / seen[0], 1.5f, 0.001f);
    EXPECT_NEAR(hurried[1] / hurried[0], 1.35f, 0.001f);
}

TEST_F(HazardsTest, TheWarningStandsUntilThePlayerHasLeftAllOfThem) {
    auto& ship = player(record("player_orca"));
    // The ship is inside both clouds, which are 20 apart. Each must keep the warning up by itself,
    // so losing one cloud changes nothing until the ship has left the other too.
    SceneObject* clouds[] = {&game.scene().instantiate("storm_cloud"),
                             &game.scene().instantiate("storm_cloud", {.position = Vector3{20, 0, 0}})};
    const Holds& warning = BattleView::current().hazards;
    game.runFrames(25);
    EXPECT_TRUE(warning.held());
    EXPECT_LT(ship.buff(BuffType::ForwardSpeed), 0.6f);
    EXPECT_TRUE(ship.weaponsOff.held());
    clouds[0]->destroy();
    game.runFrames(25);
    EXPECT_TRUE(warning.held());
    ship.transform().jumpTo({0, 0, 200}, {});
    game.runFrames(25);
    EXPECT_FALSE(warning.held());
    EXPECT_FALSE(ship.weaponsOff.held());
}

TEST_F(HazardsTest, AStormDrainsPowerFumesSoftenHullsAndTheFireHasAWindBeforeIt) {
    Ship ship = record("enemy_raider", 5000);
    ship.maxAuxPower = 50;
    // Without recovery, whatever power is missing at the end was taken by the storm.
    ship.apRecoveryRate = 0;
    ship.subsystemsBaseMaxHp = {{SubsystemType::Operations, 100}};
    auto &inStorm = enemy(ship), &inFumes = enemy(ship, {200, 0, 0}), &inWind = enemy(ship, {-300, 0, 0});
    game.runFrames(1);
    inStorm.apController()->setCurrentAp(50);
    game.scene().instantiate("storm_cloud");
    game.scene().instantiate("leaking_tank", {.position = Vector3{210, 0, 0}});
    auto& wall = bring<SolarFlareHazardController>("flare_wall_map");
    game.runFrames(1);
    // The wall stands 300 away from the third ship along z: near enough for the wind to raise its
    // speed to 1.3.
    wall.transform().jumpTo({-300, 0, -300}, {});
    game.runFrames(60 * 5);
    // Five seconds take about 10 of the 50 points, so the storm drains roughly 2 a second.
    EXPECT_NEAR(inStorm.apController()->currentAp(), 40, 2.1f);
    EXPECT_LT(inStorm.subsystemsController()->of(SubsystemType::Operations).current, 96);
    EXPECT_NEAR(inFumes.buff(BuffType::BaseDamageReceived), 1.2f, 0.001f);
    EXPECT_NEAR(inWind.buff(BuffType::ForwardSpeed), 1.3f, 0.001f);
}

TEST_F(HazardsTest, ALeakingTankSpraysAllSidesAndEatsAllFourSidesOfTheirArmour) {
    Ship ship = record("enemy_raider", 5000);
    ship.armorMaxHpForward = ship.armorMaxHpBack = ship.armorMaxHpLeft = ship.armorMaxHpRight = 400;
    bring<ScatteringHazardController>("leaking_tanks");
    game.runFrames(1);
    std::vector<TurretController*> spouts = game.scene().all<TurretController>();
    ASSERT_GE(spouts.size(), 2u);
    std::vector<ShipController*> sprayed;
    // The size of the list is also the index of the spout: 0 for the friendly ship, 1 for the
    // enemy. Each ship so gets a spout of its own, 14 to its side, which is why two are asserted
    // above.
    for (Faction side : {Faction::Friendly, Faction::Enemy})
        sprayed.push_back(&ShipSpawnService::spawnUnit(
            side, ship, {.position = spouts[sprayed.size()]->transform().position() + Vector3{14, 0, 0}}, {}));
    game.runFrames(60 * 20);
    for (ShipController* unit : sprayed) {
        EXPECT_GT(lost(*unit), 20);
        for (const ArmorSector& side : unit->armorController()->sectors) EXPECT_LT(side.currentHitPoints, 400);
    }
}

// With wallDmg at 0.01 one burn costs this flagship 10 points. Four burns on normal take 40, eight
// on hard take 80, and the enemy ship 30 away loses nothing.
TEST_F(HazardsTest, TheWallOfFireBurnsThePlayerAlone) {
    Ship ship = record("player_orca");
    for (auto [difficulty, burns] : {std::pair{MissionDifficulty::Normal, 4}, {MissionDifficulty::Hard, 8}}) {
        setDifficulty(difficulty);
        auto &flagship = player(ship), &enemy = unit(Faction::Enemy, {0, 0, 30});
        SceneObject& map = game.scene().instantiate("flare_wall_map");
        auto& wall = map.require<SolarFlareHazardController>();
        wall.wallDmg = 0.01f;
        game.runFrames(1);
        // The jump follows the wall's first frame, so that nothing it does on starting can undo
        // it.
        wall.transform().jumpTo({}, {});
        // 58 frames stop just short of a second, so a burn that falls on its end is not counted as
        // one more.
        game.runFrames(60 - 2);
        EXPECT_NEAR(lost(flagship), 10 * burns, 0.01f);
        EXPECT_EQ(lost(enemy), 0);
        EXPECT_TRUE(BattleView::current().hazards.held());
        EXPECT_GT(game.drawing.looks["flare_heat"].highest(0), 0.3f);
        // At 330 ahead of the wall the ship is out of the heat and the warning, and both holds
        // must end.
        flagship.transform().jumpTo(wall.transform().position() + wall.transform().forward() * 330.f, {});
        game.runFrames(35);
        EXPECT_FALSE(game.drawing.looks["flare_heat"].held());
        EXPECT_FALSE(BattleView::current().hazards.held());
        map.destroy();
        for (ShipController* unit : {&flagship, &enemy}) unit->object().destroy();
        // This frame lets the removals take effect before the next round brings a new flagship.
        game.runFrames(1);
    }
}

// Here the ship never leaves the wall but dies in it, so the holds must end without a living
// flagship to watch.
TEST_F(HazardsTest, TheWallLetsGoOfAFlagshipThatDiesInIt) {
    player(record("player_orca"));
    auto& wall = bring<SolarFlareHazardController>("flare_wall_map");
    wall.wallDmg = 0.3f;
    game.runFrames(1);
    wall.transform().jumpTo({}, {});
    EXPECT_TRUE(game.runUntil([&] { return BattleView::current().hazards.held(); }, 1));
    // The flagship may already be missing or still be there as a wreck; either counts as dead.
    EXPECT_TRUE(game.runUntil(
        [] { return !ShipInstanceManager::flagship() || ShipInstanceManager::flagship()->isDeadOrDestroyed(); }, 10));
    game.runFrames(35);
    EXPECT_FALSE(game.drawing.looks["flare_heat"].held());
    EXPECT_FALSE(BattleView::current().hazards.held());
}

TEST_F(HazardsTest, TheWallComesNearerOnlyWhileThePlayerHasTheHelm) {
    Ship ship = record("player_orca");
    player(ship);
    auto& wall = bring<SolarFlareHazardController>("flare_wall_map");
    auto away = [&] { return length(wall.transform().position()); };
    game.runFrames(2);
    float start = away();
    game.runFrames(600);
    // 600 frames are ten seconds, in which the wall comes 5 nearer.
    EXPECT_NEAR(start - away(), 10 * 10 * 0.05f, 0.1f);
    start = away();
    // While this hold on the mouse lasts, the player does not have the helm, and the distance may
    // not change at all.
    Hold watching(game.input.mouseOff);
    game.runFrames(600);
    EXPECT_EQ(away(), start);
}

// On hard the start delay is halved from 10 to 5, the spawn delays shrink by a fifth (4 to 3.2, 6
// to 4.8), and count and speed double. The mission's own list of rocks stays in use.
TEST_F(HazardsTest, AStormOfTheMissionsOwnRocksIsFasterWhenTheBattleIsHard) {
    Mission battle;
    battle.skipAllIntro = true;
    battle.applyDifficultyScaling = false;
    battle.difficulty = MissionDifficulty::Hard;
    battle.mapPaths = {"Maps/Hazard/FastAsteroids/gravel_storm"};
    battle.obstacle =
        MissionObstacles{.startDelay = 10, .minSpawnDelay = 4, .maxSpawnDelay = 6, .prefabNames = {"ice_1"}};
    enter(battle, "BattleServices", 60);
    auto& spawner = the<ObstacleSpawnController>();
    EXPECT_EQ(spawner.availablePrefabNames, std::vector<std::string>{"ice_1"});
    EXPECT_EQ(spawner.startDelay, 5);
    EXPECT_NEAR(spawner.minSpawnDelay, 3.2, 0.001);
    EXPECT_NEAR(spawner.maxSpawnDelay, 4.8, 0.001);
    EXPECT_EQ(spawner.spawnCountMultiplier, 2);
    EXPECT_EQ(spawner.obstacleSpeedMultiplier, 2);
}

TEST_F(HazardsTest, AStormOfRocksTakesThePlaceOfWhatElseDrifts) {
    for (auto [difficulty, hurry] : {std::pair{MissionDifficulty::Normal, 1.f}, {MissionDifficulty::Hard, 2.f}}) {
        setDifficulty(difficulty);
        // The spawner exists before the storm, and the storm's rocks are read from it: the storm
        // works through the one it finds.
        auto& spawner = game.scene().create("obstacles").add<ObstacleSpawnController>();
        SceneObject& storm = game.scene().instantiate("gravel_storm");
        ASSERT_TRUE(game.runUntil([&] { return !spawner.obstacleInstances().empty(); }, 60));
        for (ObstacleController* rock : spawner.obstacleInstances()) {
            EXPECT_TRUE(rock->object().name.starts_with("fast_asteroid"));
            EXPECT_EQ(rock->obstacle.maxSpeed, 16 * hurry);
        }
        storm.destroy();
        game.runFrames(1);
        // The spawner does not go back to its former drift once the storm is gone; it stays off.
        EXPECT_FALSE(spawner.enabled());
        spawner.object().destroy();
    }
}
