/*
 * Checks that the model behind the battle display follows the ships, and that a choice made on the
 * display reaches them. Tests change a ship or a weapon, let one frame run through shown() and
 * compare the model with what they did. No interface is opened, so only the model and the
 * controller that fills it take part.
 */
#include "battle_ui/battle_ui_controller.h"
#include "foundation/records/projectile.h"
#include "tests/ships/battle_fixture.h"
#include "weapons/player_weapon_controller.h"

struct BattleUITest : BattleTest {
    BattleUITest() { screen = &game.scene().create("screen").add<BattleUIController>(); }
    // A change shows only after a frame, hence the run before the model is handed out. The
    // reference is to the live model: what a test has kept goes on changing with later frames.
    const battle_model::Battle& shown() {
        game.runFrames(1);
        return screen->model;
    }
    BattleUIController* screen;
};

TEST_F(BattleUITest, ShowsTheShipAndItsNearestEnemy) {
    auto& ship = player(*Ship::named("player_orca"));
    // The farther enemy is spawned first, so the target at 100 can only have been chosen by
    // distance.
    enemy(*Ship::named("enemy_hawk"), {0, 0, 300});
    enemy(*Ship::named("enemy_raider"), {0, 0, 100});
    shown();
    ship.setHitPoints(ship.ship.getMaxHp() / 4);
    ship.armorController()->sectors[0].currentHitPoints = 0;

    const auto& model = shown();
    EXPECT_EQ(model.flagship.hull, 0.25f);
    EXPECT_EQ(model.flagship.bow, battle_model::Armour::Broken);
    EXPECT_EQ(model.flagship.stern, battle_model::Armour::Whole);
    EXPECT_FALSE(model.missiles.empty());
    ASSERT_TRUE(model.target);
    EXPECT_EQ(model.target->distance, 100);
    EXPECT_EQ(model.marks.size(), 2);

    screen->targetNext();
    EXPECT_EQ(shown().target->distance, 300);
}

TEST_F(BattleUITest, TheNextEnemyIsAimedAtWhenOneIsGone) {
    player(*Ship::named("player_orca"));
    auto& first = enemy(*Ship::named("enemy_raider"), {0, 0, 100});
    auto& second = enemy(*Ship::named("enemy_raider"), {0, 0, 300});
    shown();
    EXPECT_EQ(screen->target(), &first);
    first.setHitPoints(0);
    shown();
    EXPECT_EQ(screen->target(), &second);
    second.setHitPoints(0);
    EXPECT_FALSE(shown().target);
}

TEST_F(BattleUITest, EachFailingRoomHasOneSignForAWhile) {
    auto& ship = enemy(*Ship::named("enemy_hawk"));
    shown();
    auto strike = [&](SubsystemType room, float part) {
        ship.subsystemsController()->applySubsystemDamages({{room, ship.subsystemsController()->of(room).max * part}});
    };
    strike(SubsystemType::Engines, 0.5f);
    strike(SubsystemType::Weapons, 0.9f);
    // The engines have now lost 0.5 and 0.4 of their maximum in two strikes, and still have one
    // sign, which keeps its place before that of the weapons.
    strike(SubsystemType::Engines, 0.4f);
    const auto& signs = shown().signs;
    ASSERT_EQ(signs.size(), 2);
    EXPECT_EQ(signs[0].room, "subsystem_engines");
    EXPECT_EQ(signs[0].text, "<icon=subsystem_engines> Engines disabled");
    EXPECT_LT(signs[0].height, signs[1].height);
    game.runFrames(4 * 60);
    EXPECT_TRUE(signs.empty());
}

TEST_F(BattleUITest, MissilesAreChosenInTheShipAndOnTheScreen) {
    player(*Ship::named("player_orca"));
    auto& weapons = PlayerWeaponController::current();
    std::string first = shown().chosenMissile;
    weapons.setCurrentWeaponIndex(1);
    EXPECT_NE(shown().chosenMissile, first);
    // One more frame must not carry the old choice from the screen back to the weapons, for the
    // two are kept in step both ways.
    shown();
    EXPECT_EQ(weapons.currentWeaponIndex(), 1);
    screen->model.chosenMissile = first;
    shown();
    EXPECT_EQ(weapons.currentWeaponIndex(), 0);
}
