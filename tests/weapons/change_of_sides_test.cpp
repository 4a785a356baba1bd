/*
 * Drives an armed enemy ship through changes of faction and through the loss of a disguise, and
 * checks what goes over with it. Each test starts from the same fixture: a raider with two turrets
 * and one kind of missile, its NPC control switched on, and the player's flagship kept at a
 * distance. The tests act on the raider directly, let frames pass where dependent parts need time
 * to catch up, and then read its turrets, magazines, unit lists or the player's target.
 */
#include "combat/battle_news.h"
#include "combat/player_command.h"
#include "engine/physics/layers.h"
#include "engine/physics/rigid_body.h"
#include "npc/npc_weapon_controller.h"
#include "tests/weapons/weapons_fixture.h"
#include "weapons/provoke_faction_changer.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/weapon_disguise_controller.h"

/// An armed enemy, and the player's ship far away.
struct ChangeOfSidesTest : WeaponsTest {
    ChangeOfSidesTest() {
        Ship ship = record("enemy_raider");
        ship.turretLoadout = {{.prefabName = "enemy_turret_flak"}, {.prefabName = "enemy_turret_laser"}};
        ship.ammoLoadout = {{"enemy_missile_fast", {.ammoCount = 7}}};
        raider = &enemy(ship);
        raider->setNpcEnabled(*units, true);
        game.runFrames(2);
    }
    std::vector<std::string> guns() {
        std::vector<std::string> names;
        for (auto* gun : raider->require<ShipTurretsManager>().currentTurretControllers())
            names.push_back(gun->turret.prefabName);
        return names;
    }

    ShipController& flagship = player(record("player_orca"), aside);
    ShipController* raider;
};

TEST_F(ChangeOfSidesTest, NameTagsLayersAndWeaponsFollow) {
    const std::string name = raider->object().name;
    struct {
        Faction side;
        const char *tag, *layer, *make;
    } cases[]{{Faction::Friendly, "Untagged", "FriendlyShip", "player_"},
              {Faction::Neutral, "Environment", "Default", "player_"},
              {Faction::Enemy, "Enemy", "EnemyShip", "enemy_"}};
    // One ship goes through all three sides in turn, starting as an enemy and becoming one again
    // last, so each step is a real change. The name was read before the first of them, so the
    // prefix has to appear once, however often the side changes.
    for (auto& expected : cases) {
        const std::string make = expected.make;
        raider->setFaction(expected.side);
        game.runFrames(2);
        EXPECT_EQ(raider->object().name, "[Defected]" + name);
        EXPECT_EQ(raider->object().tag, expected.tag);
        EXPECT_EQ(layerName(raider->object().layer), expected.layer);
        // The list must hold the raider alone, so the flagship may not turn up among the friendly
        // units.
        EXPECT_EQ(units->units(expected.side), std::vector{raider});
        EXPECT_EQ(guns(), (std::vector{make + "turret_flak", make + "turret_laser"}));
        const auto& magazines = raider->require<NPCWeaponController>().magazines;
        ASSERT_EQ(magazines.size(), 1u);
        EXPECT_EQ(magazines[0].projectile.prefabName, make + "missile_fast");
        // The missile is swapped for the new side's make, but the rounds left are carried over.
        EXPECT_EQ(magazines[0].currentAmmoCount, 7);
    }
}

TEST_F(ChangeOfSidesTest, WhoSeemsToBeNoEnemyIsNoTargetAnyMore) {
    // The unary plus turns each lambda into a plain function pointer; without it the two would
    // have different types and could not share a list. The disguise comes first because the loop
    // can undo it, leaving the raider an enemy for the second round.
    const auto turnings = {+[](ShipController& unit) { unit.setDisguised(true); },
                           +[](ShipController& unit) { unit.setFaction(Faction::Neutral); }};
    ShipController& other = enemy(record("enemy_raider"), otherSide);
    for (auto turnsAway : turnings) {
        PlayerCommand::current().setTarget(&raider->object());
        turnsAway(*raider);
        EXPECT_EQ(PlayerCommand::current().target(), &other.object());
        // Without its disguise the raider is an enemy again, yet the target must not jump back to
        // it.
        raider->setDisguised(false);
        EXPECT_EQ(PlayerCommand::current().target(), &other.object());
    }
}

TEST_F(ChangeOfSidesTest, AWreckStaysOnItsSideAndGetsNoNewGuns) {
    raider->require<ShipTurretsManager>().visualizeKillboxes(true);
    raider->setHitPoints(0);
    // Read after the ship's death, so that a difference later on could come only from the change
    // of side.
    const std::vector<std::string> before = guns();
    raider->setFaction(Faction::Friendly);
    run(1);
    EXPECT_EQ(guns(), before);
    EXPECT_TRUE(units->units(Faction::Friendly).empty());
}

TEST_F(ChangeOfSidesTest, RocksStillHurtNeutralShips) {
    raider->setFaction(Faction::Neutral);
    raider->steeringOff.hold(*raider);
    // At 20 units a second the rock covers 60 in the three seconds below, more than the 40 it
    // starts from the origin.
    auto& rock = game.scene().instantiate("asteroid_1", {.position = {40, 0, 0}});
    game.runFrames(1);
    rock.require<RigidBody>().setVelocity({-20, 0, 0});
    run(3);
    EXPECT_GT(lost(*raider), 0);
}

TEST_F(ChangeOfSidesTest, AProvokedUnitWarnsTwiceAndTurnsOneHitLate) {
    raider->setFaction(Faction::Neutral);
    auto& patience = raider->object().add<ProvokeFactionChanger>();
    patience.dmgThreshold = 500;
    game.runFrames(1);
    std::set<std::string> warnings;  // it does not say the same again
    BattleNews::current().onProtest.subscribe(*units, [&](const ShipController&, const std::string& words) {
        EXPECT_TRUE(words.starts_with("friendly_fire_msg_"));
        warnings.insert(words);
    });
    // The flagship's damage adds up to 40, 70, 390, 420, 540 and 541 against a threshold of 500.
    // The first warning falls between 40 and 70, the second between 390 and 420. The blow that
    // reaches 540 passes the threshold without effect; the next one, however small, turns the
    // unit.
    struct {
        float damage;
        size_t warnings;
        bool turns;
    } blows[]{{40, 0, false}, {30, 1, false}, {320, 1, false}, {30, 2, false}, {120, 2, false}, {1, 2, true}};
    for (auto [damage, warned, turns] : blows) {
        // Refilled before each round, since the two blows together take up to 720 and a dead ship
        // would not change sides.
        raider->setHitPoints(1000);
        raider->onPureDamageReceived(400);  // nobody's: it does not count
        raider->onPureDamageReceived(damage, false, flagship.object().number());
        EXPECT_EQ(warnings.size(), warned) << damage;
        EXPECT_EQ(raider->faction(), turns ? Faction::Enemy : Faction::Neutral) << damage;
    }
    EXPECT_TRUE(raider->npcEnabled());
}

TEST_F(ChangeOfSidesTest, ADisguiseFallsPanelByPanelAndThenTheGunsWake) {
    auto& mask = raider->object().add<WeaponDisguiseController>();
    mask.disableWeaponsOnStart = true;
    mask.newTurretLoadout = {{.prefabName = "enemy_turret_cannon"}};
    mask.newAmmoLoadout = {{"enemy_missile_heavy", {.ammoCount = 3}}};
    SceneObject& panels = game.scene().create("panels", {.parent = &raider->object()});
    for (int i = 0; i < 3; ++i) game.scene().instantiate("disguise_panel", {.parent = &panels});
    mask.disguisedParts = panels;
    int fallen = 0;
    mask.onDisguiseEjected.subscribe(*units, [&] { ++fallen; });
    game.runFrames(2);
    EXPECT_TRUE(raider->turretsOff.held() && raider->weaponsOff.held());

    mask.ejectDisguisesAndSpawnWeapons();
    // Panels drop one after another: two of three are gone after 0.15 seconds, the last by 0.25.
    // The event, the new loadout and the release of both holds wait for that last one.
    run(0.15);
    EXPECT_EQ(panels.children().size(), 1u);
    EXPECT_EQ(fallen, 0);
    run(0.1);
    EXPECT_EQ(fallen, 1);
    EXPECT_EQ(guns(), std::vector<std::string>{"enemy_turret_cannon"});
    EXPECT_EQ(raider->require<NPCWeaponController>().magazines.at(0).currentAmmoCount, 3);
    EXPECT_FALSE(raider->turretsOff.held() || raider->weaponsOff.held());

    // A copy, so the ship's own record is untouched until the call hands this one over. It
    // replaces the loadout set on the mask, and the event does not fire a second time.
    Ship record = raider->ship;
    record.turretLoadout = {{.prefabName = "enemy_turret_rail"}};
    mask.ejectDisguisesAndSpawnWeapons(record);
    EXPECT_EQ(guns(), std::vector<std::string>{"enemy_turret_rail"}) << "at once: there is no panel left";
    EXPECT_EQ(fallen, 1);
}
