/*
 * Puts effects into the middle of the field, lets the game run for a counted number of frames and
 * compares what units, missiles and rooms have lost or gained. The effects come from templates
 * that are written on the spot, so a test sets just the fields it is about. Sixty frames are one
 * second, and effects that repeat are checked by the number of ticks that fit into the wait.
 */
#include "abilities/effects/hp_percent_damage_effect_controller.h"
#include "abilities/effects/missile_damage_effect_controller.h"
#include "engine/physics/collider.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "tests/weapons/weapons_fixture.h"

/// Places that do something to whoever is in them.
struct AreaEffectsTest : WeaponsTest {
    /// An effect around the middle of the field, as a template has it.
    SceneObject& place(const std::string& component, const std::string& fields) {
        // The fields are part of the name, so that two places with different fields never share a
        // template.
        std::string name = component + fields;
        game.templates.add(name, R"({ "components": {
            "SphereCollider": { "radius": 20, "isTrigger": true }, ")" +
                                     component + R"(": { )" + fields + " } } }");
        return game.scene().instantiate(name);
    }
};

TEST_F(AreaEffectsTest, FireTakesAPartOfAHullWhateverItsPlatesAndOfMissilesInItsSide) {
    // One tick takes a tenth of the full 800, which is 80; a tenth of the current 500 would be 50.
    // Starting at 500 also leaves room for mending: two ticks of -80 end at 660. The plates are
    // there to show that they do not lessen the loss.
    Ship ship = record("enemy_raider", 800);
    ship.armorDamageResistance = 0.2f;
    ship.armorMaxHpForward = 50;
    struct Case {
        const char* fields;
        float perSecond, ofMissile;
    };
    for (const Case& c :
         {Case{R"("shipDmgPercent": 0.1, "projectileDmgPercent": 0.1)", 80, 2},
          Case{R"("shipDmgPercent": -0.1, "projectileDmgPercent": 0.1, "applyToProjectiles": false)", -80, 0},
          Case{R"("shipDmgPercent": 0.1, "projectileDmgPercent": 0.25, "applyToShips": false)", 0, 5}}) {
        auto& unit = enemy(ship);
        unit.setHitPoints(500);
        auto missile = launch(unit, {0, 0, 5}, {0, 0, 5000});
        // As a child of the unit and switched off, the missile stays in the fire instead of
        // leaving for its distant target.
        missile->object().setParent(&unit.object());
        missile->setEnabled(false);
        SceneObject& fire = place("HpPercentDamageEffectController", std::string(R"("applyOnce": false, )") + c.fields);
        // A second and a half holds two ticks, hence the factor of two below.
        game.runFrames(60 + 30);
        EXPECT_NEAR(500 - unit.currentHitPoints(), 2 * c.perSecond, 0.1f) << c.fields;
        EXPECT_NEAR(20 - missile->currentHitPoints(), 2 * c.ofMissile, 0.01f) << c.fields;
        // Fire and unit go before the next case, or two fires would burn in the same place.
        fire.destroy();
        unit.object().destroy();
        game.runFrames(1);
    }
}

TEST_F(AreaEffectsTest, PowerDrainsToNothingAndRoomsAreDamaged) {
    Ship ship = record("enemy_raider");
    ship.maxAuxPower = 50;
    // Without recovery the power is a plain sum: 14 - 10 = 4 after the first tick, and the second
    // stops at 0 instead of -6.
    ship.apRecoveryRate = 0;
    ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, 100}, {SubsystemType::Reactor, 100}};
    auto& unit = enemy(ship);
    game.runFrames(1);
    unit.apController()->setCurrentAp(14);
    place("DrainPowerEffectController", R"("applyOnce": false, "amount": -10)");
    place("SubsystemDamageEffectController",
          R"("subsystemDmgBias": "Engines", "minSubsystemDamage": 30, "maxSubsystemDamage": 30)");
    game.runFrames(30);
    EXPECT_EQ(unit.apController()->currentAp(), 4);
    game.runFrames(60);
    EXPECT_EQ(unit.apController()->currentAp(), 0);
    EXPECT_LT(unit.subsystemsController()->of(SubsystemType::Engines).current, 80);
    EXPECT_EQ(unit.subsystemsController()->of(SubsystemType::Reactor).current, 100);

    const Hold safe(unit.damageOff);
    const float left = unit.subsystemsController()->of(SubsystemType::Engines).current;
    game.runFrames(120);
    // At least, not equal, so that a room which is mended meanwhile does not fail the test.
    EXPECT_GE(unit.subsystemsController()->of(SubsystemType::Engines).current, left) << "nothing hurts it now";
}

TEST_F(AreaEffectsTest, WhatAPlaceChangesIsGivenBackExactly) {
    auto& unit = enemy(record("enemy_raider"));
    place("SpeedBoostEffectController", R"("bonusSpeedMultiplier": 0.7)");
    place("DamageTakenEffectController", R"("dmgTakenAdjust": 0.3)");
    game.runFrames(5);
    EXPECT_NEAR(unit.buff(BuffType::ForwardSpeed), 1.7f, 0.0001f);
    EXPECT_NEAR(hit(unit, {.roll = {100}}), 130, 0.01f);
    EXPECT_TRUE(unit.thrusterController()->isPlayingAccelerationFx());
    // Far outside the radius of 20. The buffs are then compared with 1 exactly, so not even a
    // rounding error may stay behind.
    unit.transform().jumpTo({200, 0, 0}, {});
    game.runFrames(5);
    EXPECT_EQ(unit.buff(BuffType::ForwardSpeed), 1);
    EXPECT_EQ(unit.buff(BuffType::BaseDamageReceived), 1);
    game.runFrames(60 * 2);
    EXPECT_FALSE(unit.thrusterController()->isPlayingAccelerationFx());
}

TEST_F(AreaEffectsTest, APlaceThatIsFiredAtNeedsSomebodyWhoFires) {
    auto& target = unit(Faction::Friendly, {});
    // The target has to outlive more than ten seconds of missiles, as the listener reads its
    // position at every launch.
    const Hold unharmed(target.damageOff);
    auto& fired =
        place("MissileDamageEffectController", R"("applyOnce": false, "missile": { "extends": "enemy_missile_heavy" })")
            .require<MissileDamageEffectController>();
    int launched = 0;
    fired.onMslLaunched.subscribe(fired, [&](ProjectileController& missile) {
        ++launched;
        EXPECT_EQ(missile.projectile.maxDamage, 75);
        EXPECT_EQ(missile.currentHitPoints(), 100);
        EXPECT_TRUE(missile.isEnemyOwned());
        EXPECT_EQ(missile.targetPoint(), target.transform().position());
    });
    game.runFrames(90);
    EXPECT_EQ(launched, 0);
    unit(Faction::Enemy, {0, 0, 150});
    game.runFrames(60 * 10);
    EXPECT_GE(launched, 10);
    EXPECT_LE(launched, 30);
    int before = launched;
    // The listener stays subscribed, so its checks of damage, hit points, side and target also
    // apply to missiles launched from here on.
    fired.fireFromEnemy = false;
    fired.isHoming = fired.keepMissileStats = false;
    game.runFrames(60);
    EXPECT_GT(launched, before);
}
