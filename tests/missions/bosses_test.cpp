/*
 * Plays the real bosses as the last node of a sector, first with rules that hold for each of them
 * and then with what is special to one. meet() stores a run and opens the battle, so a case can
 * step into the film or dialogue; fight() goes on until the objectives show and then protects the
 * flagship. After that the cases set hit points, sink ships or fire abilities directly and watch
 * faction, buffs, speech and the way out. The derived fixtures add helpers for the crew and hull
 * of one boss and the bombs of another.
 */
#include "abilities/modules/aimed_turret_fire_ability_controller.h"
#include "abilities/modules/bomb_launch_ability_controller.h"
#include "battle/background_music_service.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/field/pickup_bundle_controller.h"
#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/cutscene.h"
#include "combat/time_scale_service.h"
#include "engine/physics/collider.h"
#include "engine/physics/layers.h"
#include "foundation/defaults_service.h"
#include "foundation/records/outlaws_session.h"
#include "missions/bosses/boss_el_trio_mission_controller.h"
#include "missions/bosses/boss_firebird_mission_controller.h"
#include "npc/npc_movement_controller.h"
#include "npc/npc_weapon_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "outlaws/content_lists.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/damage.h"
#include "tests/campaign/campaign_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"

/// The bosses as a run meets them, at the last node of a sector.
struct BossesTest : CampaignTest {
    // Taken from the content itself, so a boss added there is covered without a change here.
    // "Levels/Outlaws/Boss/maxim" gives "maxim", which meet() turns back into the path.
    static std::vector<std::string> everybody() {
        std::vector<std::string> names;
        for (const std::string& path : ContentLists::paths("Levels/Outlaws/Boss"))
            names.push_back(path.substr(path.rfind('/') + 1));
        return names;
    }
    // Whoever reads gets the films and dialogues in full; otherwise they are skipped. The threat
    // level goes into the stored sector and decides, among other things, whether a boss will
    // surrender.
    void meet(const std::string& name, bool isReader, int threat = 5) {
        reads = isReader;
        Mission battle = Mission::fromJson("Levels/Outlaws/Boss/" + name).value();
        battle.outlawsMission = Outlaws::MissionType::BossFight;
        battle.difficulty = MissionDifficulty::Normal;
        // The escort has to be set before this call. at() throws if the boss has no company to
        // replace.
        if (escort) battle.enemies.at(1) = *Ship::named(escort);
        battle.mapPaths.push_back("Components/OutlawsMissionController");
        Outlaws::Sector sector{.initialThreatLevel = threat, .threatLevel = threat};
        sector.map = {{.nodeName = "0-0"}, {.nodeName = "1-0", .mission = battle}};
        // Stored before the battle opens, so that the battle finds the run it belongs to.
        PrefsService::updatePlayableOutlawsSession(
            {.gameMode = OutlawsGameMode::Normal, .currentShipHp = 500, .currentSector = sector});
        open(battle, "BattleScene");
    }
    // Protection starts only once the objectives show. A case that calls meet() alone must see to
    // the flagship itself.
    void fight(const std::string& name, bool isReader = false, int threat = 5) {
        meet(name, isReader, threat);
        ASSERT_TRUE(waitFor([&] { return the<ObjectiveUIController>().isUIVisible(); }));
        flagship().damageOff.hold(world.scene());
    }
    /// Instead of the first who comes with the boss.
    const char* escort = nullptr;
    BossMissionController& script() { return the<BossMissionController>(); }
    ShipController& boss() { return *Handle<ShipController>(script().boss()); }
    // Looks at the kind and not at the faction, so it also finds a ship that has turned neutral.
    // It gives null when there is none, and of several the first.
    ShipController* enemy(const std::string& kind) {
        for (ShipController* unit : world.scene().all<ShipController>())
            if (unit->ship.prefabName == kind) return unit;
        return nullptr;
    }
    bool isWonWhenHeLeaves() {
        const auto& wayOut = the<EscapeTimerUIController>().model;
        return wayOut.isShown && wayOut.isWon;
    }
    static std::string text(const std::string& key) { return DefaultsService::getDefaultString(key); }
    // Does not ask whether an alert is still showing, so compare it with an expected line rather
    // than with silence.
    std::string spoken() { return the<AlertUIController>().model.speech.text; }
};

TEST_F(BossesTest, WhoSinksHimLeavesAsTheVictorAndIsPaidOnce) {
    for (const std::string& name : everybody())
        for (bool isReader : {true, false}) {
            SCOPED_TRACE(name + (isReader ? ", read" : ", skipped"));
            fight(name, isReader, 10);
            run(20);  // all have landed
            // Read before anything is sunk, so the difference below holds all that the victory
            // brings.
            const double before = money();
            sinkEnemies();
            ASSERT_TRUE(waitFor([&] { return isWonWhenHeLeaves(); }));
            EXPECT_TRUE(state().gameDidStart()) << "he may stay as long as he likes";
            EXPECT_TRUE(isPlayerInputEnabled());
            ASSERT_TRUE(escape());
            EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
            state().finish();
            run(1);
            const double paid = money() - before;
            EXPECT_GE(paid, 60000);
            // The bounds catch both a missing and a double payment: twice the least sum would be
            // 120000.
            EXPECT_LT(paid, 2 * 60000);
        }
}

TEST_F(BossesTest, ThePlayerCanBeBeatenAtAnyMoment) {
    for (const std::string& name : everybody())
        for (double moment : {1., 7., 12., 18., 26., 45.}) {
            // The moments are seconds after the start, spread so that they fall into different
            // parts of the story.
            SCOPED_TRACE(name + " " + std::to_string(moment));
            meet(name, true);
            ASSERT_TRUE(waitFor([&] { return state().gameDidStart(); }));
            run(moment);
            // The story may be protecting the flagship at this moment, so the holds are cleared
            // before the hull is set to zero.
            flagship().damageOff.clear();
            flagship().setHitPoints(0);
            ASSERT_TRUE(world.runUntil([&] { return state().gameDidEnd(); }, 20));
            EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
        }
}

TEST_F(BossesTest, WhoLeavesInTheMiddleFindsTheNextBattleAsItShouldBe) {
    // Films hide the player's ship through this layer, which makes the hold a sign that a film is
    // running.
    const Holds& hidden = world.drawing.hiddenLayers[size_t(layerNumber(Constants::Layer::FriendlyShip))];
    for (const std::string name : {"maxim", "el_trio", "firebird"})
        for (const std::string moment : {"film", "slow motion", "dialogue", "fight", "surrender"}) {
            SCOPED_TRACE(name + ", " + moment);
            // With no threat a boss may give up, which the "surrender" moment needs.
            meet(name, true, 0);
            if (moment == "film" || moment == "slow motion") {
                ASSERT_TRUE(waitFor([&] { return hidden.held(); }));
                if (moment == "slow motion")
                    ASSERT_TRUE(world.runUntil([] { return TimeScaleService::timeScale() < 0.5f; }, 15));
            } else if (moment == "dialogue") {
                ASSERT_TRUE(waitFor([&] { return state().gameDidStart(); }));
                ASSERT_TRUE(world.runUntil([&] { return the<ScenarioUIController>().conversation(); }, 40));
            } else {
                ASSERT_TRUE(waitFor([&] { return the<ObjectiveUIController>().isUIVisible(); }));
                // A fifth of the hull is little enough for a boss to offer surrender.
                if (moment == "surrender") boss().setHitPoints(boss().ship.getMaxHp() * 0.2f);
                run(1);
            }
            // The next battle opens on top of the unfinished one, so nothing has been ended in the
            // usual way. Layers, camera blends, time scale and music belong to no single scene and
            // would carry over if the story did not release them.
            open(harmless({"Maps/Elimination/boulder_field"}), "BattleScene");
            EXPECT_TRUE(waitFor([] { return isPlayerInputEnabled(); }));
            run(1);
            EXPECT_FALSE(Cutscene::isActive() || hidden.held() || world.cameras.blendSeconds.held());
            EXPECT_EQ(TimeScaleService::timeScale(), 1);
            EXPECT_FALSE(the<BackgroundMusicService>().ignoreIntensity);
            EXPECT_FALSE(the<BackgroundMusicService>().currentMusicClip().starts_with("Music/Boss"));
        }
}

TEST_F(BossesTest, MaximsMusicIsFullInTheFilmSilentWhileHeTalksAndThenFollowsTheFight) {
    const std::string full = "Music/Boss/porch_light_104bpm", calm = "Music/Boss/porch_light_calm_104bpm";
    auto heard = [&] { return the<BackgroundMusicService>().currentMusicClip(); };
    meet("maxim", true);
    ASSERT_TRUE(waitFor([&] { return world.scene().find("film_boss_maxim"); }));
    EXPECT_EQ(heard(), full);
    // The boss is asked for as well, so that this is the talk after the film and not one before
    // it.
    ASSERT_TRUE(waitFor([&] { return the<ScenarioUIController>().conversation() && script().boss(); }));
    EXPECT_EQ(heard(), "");
    EXPECT_TRUE(world.sound.find("Music/Ambience/wreck_60bpm")) << "his street";
    ASSERT_TRUE(waitFor([&] { return the<ObjectiveUIController>().isUIVisible(); }));
    flagship().damageOff.hold(world.scene());
    // He must not turn or close in, or the distances measured from his bow would not last.
    boss().steeringOff.hold(world.scene());
    // Near, far and near again: the music has to come back as well as calm down.
    for (auto [away, music] : {std::pair(50.f, full), {100.f, calm}, {50.f, full}}) {
        putFlagship(boss().transform().position() + boss().transform().forward() * away);
        // Leaves the music time to change before it is looked at.
        run(6);
        EXPECT_EQ(heard(), music) << away;
    }
    sink(boss());
    ASSERT_TRUE(waitFor([&] { return isWonWhenHeLeaves(); }));
    EXPECT_EQ(heard(), "");
}

TEST_F(BossesTest, MaximsVolleyIsMeasuredByThePlayersHull) {
    fight("maxim");
    auto& volley = boss().object().getInChildren<AimedTurretFireAbilityController>()->gun->turret;
    const float hull = flagship().ship.getEffectiveMaxHp();
    // Minimum and maximum are equal, so the damage has no spread. A hull of 500 would give 200.
    EXPECT_FLOAT_EQ(volley.shipMinDamage, 0.4f * hull);
    EXPECT_FLOAT_EQ(volley.shipMaxDamage, 0.4f * hull);
}

TEST_F(BossesTest, MaximFiresEachVolleyThatHeHasChargedAndAPulseStopsHisBow) {
    fight("maxim");
    auto& volley = *boss().object().getInChildren<AimedTurretFireAbilityController>();
    int fired = 0;
    volley.onFired.subscribe(world.scene(), [&](TurretController&) { ++fired; });
    // Cooldown and power are both reset, so neither can be the reason for a refused use.
    auto charge = [&] {
        volley.resetCooldown();
        boss().apController()->setCurrentAp(boss().apController()->maxAp());
        ASSERT_TRUE(volley.use());
    };
    for (int use = 1; use <= 2; ++use) {
        putFlagship(boss().transform().position() + boss().transform().forward() * 50.f);
        charge();
        // Half a second beyond the whole duration, so the shot has surely been counted.
        run(volley.duration() + 0.5);
        EXPECT_EQ(fired, use);
    }
    // Behind him, so that he would have to swing his bow right round to aim. This makes any
    // turning during the pulse easy to see.
    putFlagship(boss().transform().position() - boss().transform().forward() * 50.f);
    charge();
    // The scope owns the pulse and must live until the checks below are done.
    const Scope pulse;
    boss().toggleAllShipBehaviors(pulse, false);
    const Vector3 bow = boss().transform().forward();
    run(volley.duration() - 0.5);
    // A cosine of 0.9999 is less than one degree of turn.
    EXPECT_GT(dot(boss().transform().forward(), bow), 0.9999f);
    EXPECT_EQ(fired, 2);
}

TEST_F(BossesTest, SquadronsCallMaximsFleetOnceAndAllGoHomeWithHim) {
    // Chosen before the battle opens, because the case needs a flagship that can launch squadrons.
    PrefsService::setCurrentPlayerShip(*Ship::named("player_proteus"));
    fight("maxim");
    auto& decks = flagship().require<ShipCarrierController>();
    auto ships = [&] { return units().activeEnemyShips().size(); };
    EXPECT_EQ(ships(), 1u);
    for (int squadron = 0; squadron < 2; ++squadron) {
        ASSERT_TRUE(decks.launchSquadron("interceptor"));
        // The first squadron brings two ships to the one already there. The second must leave the
        // count at 3.
        ASSERT_TRUE(world.runUntil([&] { return ships() == 3; }, 20));
    }
    // Gives a second call, if there were one, time to arrive.
    run(5);
    EXPECT_EQ(ships(), 3u);
    sink(boss());
    // The others stop counting as active almost at once. The longer wait below is for them to be
    // gone altogether, without leaving escape pods.
    run(0.5);
    EXPECT_EQ(ships(), 0u);
    run(8);
    EXPECT_FALSE(units().hasEnemies() || units().escapePodInstanceCount() > 0);
}

TEST_F(BossesTest, WhoIsLeftOfTheTrioPlaysLouder) {
    fight("el_trio", false, 10);
    run(20);
    ShipController& pistolero = *enemy("enemy_ecm_raider");
    // Measured while all three are alive, as the base for every factor below.
    const float guns = boss().buff(BuffType::TurretDamage), hisGuns = pistolero.buff(BuffType::TurretDamage),
                armour = boss().buff(BuffType::ArmorDmgResist);
    sink(*enemy("enemy_msl_raider_adv"));
    ASSERT_TRUE(world.runUntil([&] { return spoken() == text("boss_el_trio_death_montero"); }, 10));
    EXPECT_FLOAT_EQ(boss().buff(BuffType::TurretDamage), 1.25f * guns);
    EXPECT_FLOAT_EQ(pistolero.buff(BuffType::TurretDamage), 1.25f * hisGuns);
    sink(pistolero);
    ASSERT_TRUE(world.runUntil([&] { return spoken() == text("boss_el_trio_death_pistolero"); }, 10));
    // Two losses multiply: 1.25 * 1.25 = 1.5625.
    EXPECT_FLOAT_EQ(boss().buff(BuffType::ArmorDmgResist), 1.5625f * armour);

    // The same fifth of the hull that makes him surrender when the threat is 0; here it is 10.
    boss().setHitPoints(boss().ship.getMaxHp() * 0.2f);
    run(1);
    EXPECT_EQ(boss().faction(), Faction::Enemy) << "under such threat he never gives up";
    int takings = 0;
    // Subscribed after the other two were sunk, so only what the last one drops is added up.
    the<BattleTrackingService>().onItemDropped.subscribe(world.scene(), [&](PickupController& pickup) {
        after(pickup, 0.1, [&] { takings += pickup.kind == PickupKind::Money ? pickup.maxAmount : 0; });
    });
    sink(boss());
    run(10);
    EXPECT_EQ(takings, 75000);
    // A blow of 1000 would end an ordinary boat, yet three must still be there afterwards, one for
    // each of the trio.
    for (auto* boat : world.scene().all<EscapePodController>())
        boat->require<ShipController>().receive({.roll = {1000}});
    run(3);
    EXPECT_EQ(world.scene().all<EscapePodController>().size(), 3u) << "each of them still has something to say";
}

TEST_F(BossesTest, ARaiderAmongTheTrioOnlyGuardsTheMaestro) {
    // Has to come before fight(), which builds the list of enemies from it.
    escort = "enemy_raider";
    fight("el_trio");
    run(20);
    ShipController& guard = *enemy(escort);
    // No aggression of his own, and the boss as the target of his movement: he follows instead of
    // hunting.
    EXPECT_EQ(guard.require<NPCWeaponController>().npcBehavior().aggression, 0);
    EXPECT_EQ(guard.require<NPCMovementController>().moveTarget(), &boss().object());
}

TEST_F(BossesTest, ElTrioKeepsATruceForAsLongAsThePlayerDoes) {
    // Threat 0, so that he is willing to give up.
    fight("el_trio", false, 0);
    run(20);
    const float guns = boss().buff(BuffType::TurretDamage);
    boss().setHitPoints(boss().ship.getMaxHp() * 0.2f);
    // The way out opens as a victory although nobody has been sunk.
    ASSERT_TRUE(waitFor([&] { return isWonWhenHeLeaves(); }));
    ASSERT_TRUE(waitFor([&] { return isPlayerInputEnabled(); }));
    EXPECT_FALSE(units().hasEnemies());
    // The source decides who is to blame. The same 10 points of damage break the truce only if
    // they come from the flagship.
    auto hit = [&](Number by) {
        boss().receive({.roll = {.value = 10}, .position = boss().transform().position(), .sourceId = by});
        run(0.5);
    };
    hit(world.scene().number());  // a rock
    EXPECT_EQ(boss().faction(), Faction::Neutral);
    sink(*enemy("enemy_ecm_raider"));  // by the next one
    run(0.5);
    EXPECT_TRUE(the<ObjectiveUIController>().data().empty());
    hit(flagship().object().number());
    // The boss and the one comrade left, since the raider was sunk during the truce.
    EXPECT_EQ(units().activeEnemyShips().size(), 2u);
    EXPECT_EQ(spoken(), text("boss_el_trio_surrender_betray"));
    // The whole factor against the value before the truce, with the raider's loss already behind
    // them.
    EXPECT_FLOAT_EQ(boss().buff(BuffType::TurretDamage), 1.5f * guns);
    EXPECT_TRUE(isWonWhenHeLeaves()) << "he has won already";
    sinkEnemies();
    ASSERT_TRUE(waitFor([&] { return !units().hasEnemies() && isPlayerInputEnabled(); }));
    ASSERT_TRUE(escape());
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
}

struct FirebirdTest : BossesTest {
    std::vector<Handle<ShipController>> crew() { return the<BossFirebirdMissionController>().crew(); }
    // Counts only enabled colliders, so pieces that are present but switched off do not show.
    size_t solidPieces() {
        const auto pieces = script().object().allInChildren<Collider>();
        return size_t(std::ranges::count_if(pieces, [](const Collider* piece) { return piece->enabled(); }));
    }
};

TEST_F(FirebirdTest, HerCrewWaitsInTheCablesAndStopsWhenSheIsLost) {
    meet("firebird", true);
    ASSERT_TRUE(waitFor([&] { return !crew().empty(); }));
    ShipController& four = *crew()[0];
    // receive() returns the damage that was dealt, which is how protection is told from a real
    // hit.
    auto hurt = [&] { return four.receive({.roll = {.value = 10}, .position = four.transform().position()}); };
    EXPECT_EQ(hurt(), 0);
    EXPECT_FALSE(four.npcEnabled());
    // Taken before the fight as a base, because the film has other solid pieces standing at that
    // time.
    const size_t solidBefore = solidPieces();
    ASSERT_TRUE(waitFor([&] { return the<ObjectiveUIController>().isUIVisible(); }));
    EXPECT_EQ(solidPieces(), solidBefore + 2) << "the halves of the hull";
    EXPECT_TRUE(four.npcEnabled());
    EXPECT_GT(hurt(), 0);

    // meet() does not protect the flagship, so it is done here.
    flagship().damageOff.hold(world.scene());
    run(5);
    sink(boss());
    // Half a second after the loss, well before the story is over, the crew must already have
    // stopped.
    run(0.5);
    EXPECT_FALSE(four.npcEnabled());
    ASSERT_TRUE(waitFor([&] { return isWonWhenHeLeaves(); }));
    EXPECT_FALSE(units().hasEnemies());
}

TEST_F(FirebirdTest, WhoSkipsTheFilmFindsTheHullInTwoHalves) {
    fight("firebird");
    // No solid pieces besides the halves: skipping has to leave the hull as the whole film would.
    EXPECT_EQ(solidPieces(), 2u);
}

TEST_F(FirebirdTest, HerTorchTakesAHundredthASecondFromWhomeverItCrosses) {
    fight("firebird");
    // With the crew gone, nobody else can shoot or get in the way of the flame.
    for (auto unit : crew()) unit->object().destroy();
    auto& torch = *boss().object().getInChildren<AimedTurretFireAbilityController>();
    const Turret& flame = torch.gun->turret;
    // The share is per second, so each shot carries its part of the reload time. At 0.1 seconds a
    // hull of 500 would lose 0.5 a shot and 5 a second.
    EXPECT_FLOAT_EQ(flame.shipMinDamage, 0.01f * flagship().ship.getEffectiveMaxHp() * flame.reloadTime);
    EXPECT_EQ(flame.shipMaxDamage, flame.shipMinDamage);

    // fight() has protected the flagship, and the shots below have to land.
    flagship().damageOff.clear();
    // The three vectors are taken once and hold only while she does not turn.
    boss().steeringOff.hold(world.scene());
    const Vector3 nozzle = torch.gun->transform().position(), ahead = boss().transform().forward(),
                  aside = boss().transform().rotation() * rightward;
    // Moves the flagship, gives the world a moment to notice and then fires once. The result tells
    // whether the shot struck.
    auto burnsAt = [&](Vector3 place) {
        putFlagship(place);
        run(0.1);
        return torch.gun->fireImmediate(true).value();
    };
    EXPECT_TRUE(burnsAt(nozzle + ahead * 60.f));
    EXPECT_TRUE(burnsAt(nozzle + ahead * 60.f + upward * 12.f)) << "heights do not count";
    // The misses mark the limits one at a time: too far to the side, too far ahead, and behind
    // her.
    EXPECT_FALSE(burnsAt(nozzle + ahead * 60.f + aside * 25.f));
    EXPECT_FALSE(burnsAt(nozzle + ahead * 140.f));
    EXPECT_FALSE(burnsAt(nozzle - ahead * 60.f));
}

TEST_F(FirebirdTest, SheAimsWhileItChargesAndWhoeverCrossesTheBurningLineGetsAway) {
    fight("firebird");
    for (auto unit : crew()) unit->object().destroy();
    auto& torch = *boss().object().getInChildren<AimedTurretFireAbilityController>();
    auto degreesOff = [&] {
        return angleBetween(boss().transform().forward(),
                            flagship().transform().position() - boss().transform().position());
    };
    // Puts the flagship 40 degrees off the bow at a distance of 70. After a tenth of a second she
    // must still have nearly all of that to turn.
    auto stepAside = [&] {
        putFlagship(boss().transform().position() + fromAngles({0, 40, 0}) * boss().transform().forward() * 70.f);
        run(0.1);
        EXPECT_GT(degreesOff(), 35);
    };
    stepAside();
    torch.resetCooldown();
    ASSERT_TRUE(torch.use());
    // Runs exactly through the charge, the time in which she may still turn quickly.
    run(torch.prefireDelay);
    EXPECT_LT(degreesOff(), 5);
    stepAside();
    run(3);
    // Of the 40 degrees fewer than 15 are made up in three seconds, so the flame can be outrun.
    EXPECT_GT(degreesOff(), 25);
}

struct BarracudaTest : BossesTest {
    BombLaunchAbilityController& launcher() { return *boss().object().getInChildren<BombLaunchAbilityController>(); }
    // Takes all enemy projectiles and drops the ones that are not bombs, since his company may
    // fire missiles too.
    std::vector<ProjectileController*> bombs() {
        auto missiles = WeaponSpawnController::current().getAllEnemyProjectiles();
        std::erase_if(missiles, [](auto* missile) { return missile->projectile.prefabName != "missile_bomb"; });
        return missiles;
    }
    // A bomb that has left is only switched off on the ship, so the active ones are those still to
    // be thrown.
    size_t bombsAboard() {
        return size_t(std::ranges::count_if(launcher().bombs->children(), &SceneObject::activeSelf));
    }
    /// Nothing else happens.
    void disarm() {
        // Stops what he would do by himself. The cases call fireAt() directly, and that still
        // works.
        boss().abilitiesOff.hold(world.scene());
        boss().weaponsOff.hold(world.scene());
        boss().steeringOff.hold(world.scene());
    }
    // Turns reading on and leaves it on, because a skipped talk could pass the block unseen.
    // Between talks there is no conversation, so the pointer is checked first.
    bool hears(const std::string& block) {
        reads = true;
        return waitFor([&] {
            const Conversation* talk = the<ScenarioUIController>().conversation();
            return talk && talk->passed(block);
        });
    }
};

TEST_F(BarracudaTest, ThePlayersShipIsNotInTheFilmAndHisCompanyIsThereAfterIt) {
    const Holds& hidden = world.drawing.hiddenLayers[size_t(layerNumber(Constants::Layer::FriendlyShip))];
    meet("barracuda", true);
    ASSERT_TRUE(waitFor([&] { return hidden.held(); }));
    ASSERT_TRUE(waitFor([&] { return enemy("enemy_ecm_raider") != nullptr; }));
    EXPECT_FALSE(hidden.held());
    // A height near 0 on arrival means that it was placed on the field and not dropped from above.
    EXPECT_NEAR(enemy("enemy_ecm_raider")->transform().position().y, 0, 1) << "it does not drop in";
    EXPECT_TRUE(enemy("enemy_ecm_raider")->npcEnabled());
}

TEST_F(BarracudaTest, BombsLeaveOneByOneAndFallAroundThePlayer) {
    // The step lies between these two levels: threat 5 throws three bombs and threat 6 throws
    // four.
    for (auto [threat, count] : {std::pair(5, 3u), {6, 4u}}) {
        SCOPED_TRACE(threat);
        fight("barracuda", false, threat);
        disarm();
        launcher().bomb.initialSpeed = launcher().bomb.maxSpeed = 1;  // none arrives meanwhile
        const size_t all = bombsAboard();
        // Enough aboard for the longer string of four.
        EXPECT_GE(all, 4u);
        const Vector3 target = flagship().transform().position();
        launcher().fireAt(target);
        // One bomb leaves each second. Looking in the middle of each second, at 0.5, 1.5 and so
        // on, keeps the count clear of the moment of a throw.
        for (size_t thrown = 1; thrown <= count; ++thrown) {
            run(0.5);
            EXPECT_EQ(bombs().size(), thrown);
            EXPECT_EQ(bombsAboard(), all - thrown);
            run(0.5);
        }
        run(0.1);
        EXPECT_EQ(bombsAboard(), all);
        const float hull = flagship().ship.getEffectiveMaxHp();
        for (const ProjectileController* bomb : bombs()) {
            const Vector3 away = abs(bomb->targetPoint() - target);
            // The bombs fall within a square, not a circle: each side is checked by itself and
            // height is left out.
            EXPECT_LE(std::max(away.x, away.z), 85);
            // Measured by the player's hull: 500 would give 125 to 175.
            EXPECT_FLOAT_EQ(bomb->projectile.minDamage, 0.25f * hull);
            EXPECT_FLOAT_EQ(bomb->projectile.maxDamage, 0.35f * hull);
        }

        const size_t before = bombs().size();
        launcher().fireAt(target);
        // Long enough for two bombs, so a new order cuts the string short.
        run(1.5);
        launcher().fireAt(target);
        run(0.1);
        EXPECT_EQ(bombsAboard(), all - 1) << "all were back, and one has left again";
        run(3.9);
        // With threat 5 that is 3 + 2 + 3 = 8 bombs. If the old string had gone on there would be
        // more.
        EXPECT_EQ(bombs().size(), before + 2 + count) << "the rest of the string before it never came";
    }
}

TEST_F(BarracudaTest, BadlyHurtHeRunsAndItIsAVictoryEitherWay) {
    for (bool isCaught : {true, false}) {
        SCOPED_TRACE(isCaught);
        fight("barracuda");
        run(6);
        boss().setHitPoints(boss().ship.getMaxHp() * 0.1f);
        // Hit points and damage level are set one after the other; the level is what tells the
        // story how badly he is hurt.
        boss().setDamageLevel(PersistentDamageLevel::High);
        run(0.1);
        EXPECT_EQ(spoken(), text("boss_barracuda_escape"));
        EXPECT_TRUE(boss().abilitiesOff.held()) << "a taunt would cut him short";
        EXPECT_EQ(the<ObjectiveUIController>().data().size(), 2u);
        // By now the escape line has been spoken, and his abilities must be given back to him.
        run(5);
        EXPECT_FALSE(boss().abilitiesOff.held());
        // Either he is sunk on the way or he is made twelve times as fast, so that he gets away
        // without a long wait.
        if (isCaught) sink(boss());
        else boss().movementController()->forwardSpeedFactor = 12;
        // When he escapes, the full 5 seconds have to pass without any loot appearing.
        EXPECT_EQ(waitFor([&] { return world.scene().first<PickupBundleController>(); }, 5), isCaught)
            << "a wreck at first, he has his loot all the same";
        // The two endings are told apart by the block of dialogue that is reached.
        EXPECT_TRUE(hears(isCaught ? "9" : "12"));
        EXPECT_TRUE(waitFor([&] { return isWonWhenHeLeaves(); }));
    }
}

TEST_F(BarracudaTest, BadlyHurtDuringTheAlertHeRunsAsSoonAsItIsOver) {
    meet("barracuda", false);
    // The gap this case is about: he can already be fought, but the objectives are not up yet.
    ASSERT_TRUE(waitFor([&] { return script().boss() && boss().npcEnabled(); }));
    flagship().damageOff.hold(world.scene());
    // Makes sure that the fight has not begun; otherwise the case would only repeat the one above.
    ASSERT_FALSE(the<ObjectiveUIController>().isUIVisible());
    boss().setHitPoints(boss().ship.getMaxHp() * 0.1f);
    boss().setDamageLevel(PersistentDamageLevel::High);
    // The damage came before anyone was waiting for it, and it must still count once the alert is
    // over.
    ASSERT_TRUE(waitFor([&] { return spoken() == text("boss_barracuda_escape"); }, 15));
    run(0.5);
    EXPECT_EQ(the<ObjectiveUIController>().data().size(), 2u);
}
