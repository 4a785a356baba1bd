#include "battle_ui/displays/armor_ui_controller.h"
#include "battle_ui/displays/aux_power_ui_controller.h"
#include "battle_ui/displays/battle_warning_ui_controller.h"
#include "battle_ui/displays/health_ui_controller.h"
#include "battle_ui/displays/screen_grid_ui_controller.h"
#include "battle_ui/displays/subsystem_status_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/weapon_magazine_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/marks/damage_number_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "engine/input/input_event.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "tests/battle_ui/displays_fixture.h"
#include "weapons/player_weapon_controller.h"

using FlagshipDisplaysTest = DisplaysTest;

TEST_F(FlagshipDisplaysTest, TheHullIsCriticalFromItsThresholdDown) {
    auto& ship = player(record("player_orca", 2000), {100, 0, 0});
    ship.setSelected(true);
    struct {
        float hitPoints;
        int points;
        bool isCritical;
    } cases[]{{1234.9f, 1234, false}, {580, 580, false}, {570, 570, true}, {0.4f, 1, true}, {-5, 0, true}};
    for (auto [hitPoints, points, isCritical] : cases) {
        ship.setHitPoints(hitPoints);
        const HpContainer& panel = shown<HealthUIController>().player.at(0);
        EXPECT_EQ(panel.points, points);
        EXPECT_EQ(panel.most, 2000);
        EXPECT_EQ(panel.isCritical, isCritical) << hitPoints;
    }
}

TEST_F(FlagshipDisplaysTest, EachHitGetsOneNumberOfItsKind) {
    auto& enemy = raider({0, 0, 50});
    raider({0, 0, -50});  // each newcomer lets the display look at all enemies again
    auto& display = the<DamageNumberUIController>();
    using enum DamageTextType;
    struct {
        ShipController* unit;
        ShipDamageResult hit;
        const char* text;
        DamageTextType type;
    } cases[]{{flagship, {}, "-13", PlayerReceived},
              {flagship, {.isCrit = true}, "13", Critical},
              {flagship, {.isCrit = true, .isReduced = true}, "13", Reduced},
              {flagship, {.isReduced = true, .isSecondary = true}, "-13", PlayerReceivedSecondary},
              {&enemy, {}, "13", Normal},
              {&enemy, {.isCrit = true, .isSecondary = true}, "13", Secondary}};
    for (auto [unit, hit, text, type] : cases) {
        hit.damageValue = 12.2f;
        hit.minDamage = 20;
        hit.maxDamage = 30;
        unit->onDamageReceived.raise(hit);
        ASSERT_EQ(display.model.numbers.size(), 1);
        EXPECT_EQ(display.model.numbers[0].text, text);
        EXPECT_EQ(display.model.numbers[0].colour, display.styles[type].colour);
        EXPECT_EQ(display.model.numbers[0].scale, display.styles[type].minScale);
        game.runFrames(61);
    }
}

TEST_F(FlagshipDisplaysTest, SmallHitsOnOneSpotAddUpForAMoment) {
    auto& display = the<DamageNumberUIController>();
    auto hit = [&](float x) {
        BattleNews::current().onDamageNumber.raise({{x, 0, 0}, 2.4f, 0, 0, DamageTextType::Secondary});
    };
    hit(1);
    hit(5);
    hit(60);
    game.runFrames(45);
    hit(1);
    std::vector<std::string> texts;
    for (const DamageNumber& number : display.model.numbers) texts.push_back(number.text);
    EXPECT_EQ(texts, (std::vector<std::string>{"5", "3", "3"}));
}

TEST_F(FlagshipDisplaysTest, InAStormOfNumbersTheSmallestGiveWay) {
    auto& display = the<DamageNumberUIController>();
    for (int value = 200; value > 0; --value) display.showDamageNumber({{1, 0, 0}, float(value)});
    display.showDamageNumber({{1, 0, 0}, 999, 0, 0, DamageTextType::Critical});
    const auto& numbers = shown<DamageNumberUIController>().numbers;
    ASSERT_EQ(numbers.size(), display.mostNumbers);
    EXPECT_EQ(numbers.front().text, "200");
    EXPECT_EQ(numbers.back().text, "999");
}

TEST_F(FlagshipDisplaysTest, BlowsAreFeltWithoutNumbersButNotOnAFormerFlagship) {
    const GameSettings usual = PrefsService::gameSettings();
    GameSettings settings = usual;
    settings.gameplay.enableDmgNumbers = false;
    PrefsService::setGameSettings(settings);
    flagship->onDamageReceived.raise({.damageValue = 5, .isReduced = true});
    PrefsService::setGameSettings(usual);
    const auto& health = shown<HealthUIController>();
    EXPECT_TRUE(health.showsArmorDmgFrame && !health.showsDmgFrame);
    EXPECT_TRUE(the<DamageNumberUIController>().model.numbers.empty());
    const Vector2 mark = shown<ScreenGridUIController>().offset;
    EXPECT_GT(distance(shown<ScreenGridUIController>().offset, mark), 0.1f) << "the whole bridge shakes";
    game.runFrames(40);
    EXPECT_FALSE(health.showsArmorDmgFrame);
    EXPECT_EQ(game.cameras.live()->noiseNow().amplitude, 0.5f);

    player(record("player_orca"), {100, 0, 0});
    game.runFrames(1);
    flagship->onDamageReceived.raise({.damageValue = 5});
    EXPECT_FALSE(shown<HealthUIController>().showsDmgFrame);
}

TEST_F(FlagshipDisplaysTest, ArmourIsShownSideBySideAndInAll) {
    auto& sectors = flagship->armorController()->sectors;
    auto leave = [&](const PerValue<ArmorSide, float>& points) {
        for (ArmorSector& sector : sectors) {
            sector.maxHitPoints = 100;
            sector.currentHitPoints = points[sector.side];
        }
        return shown<ArmorUIController>();
    };
    ArmorModel armor = leave({50.f, 100.f, 0.f, 25.f});
    EXPECT_EQ(armor.left, 0.4375f);
    EXPECT_EQ((std::array{armor.bow, armor.stern, armor.port, armor.starboard}), (std::array{0.5f, 1.f, 0.f, 0.25f}));
    EXPECT_FALSE(armor.isBroken);
    EXPECT_TRUE(leave({}).isBroken);
}

TEST_F(FlagshipDisplaysTest, ADeadReactorHasItsBannerAndNoPower) {
    flagship->apController()->setCurrentAp(37.9f);
    const auto& power = shown<AuxPowerUIController>();
    EXPECT_EQ(power.current, 37);
    EXPECT_FLOAT_EQ(power.ratio, 37.9f / flagship->apController()->maxAp());

    wreckRoom(*flagship, SubsystemType::Reactor, 1);
    const auto& warnings = shown<BattleWarningUIController>();
    EXPECT_TRUE(warnings.energy && !warnings.sensors && !warnings.movement && !warnings.weapons);
    EXPECT_TRUE(power.isOff);
    EXPECT_EQ(power.ratio, 0);
    int sound = game.sound.find("Sound/subsystem_disabled");
    game.runFrames(5);
    EXPECT_NE(sound, 0);
    EXPECT_EQ(game.sound.find("Sound/subsystem_disabled"), sound);
}

TEST_F(FlagshipDisplaysTest, ARoomIsBoostedWhenWholeAndMendedWhenNot) {
    ShipSubsystemsController& rooms = *flagship->subsystemsController();
    const auto& buttons = shown<SubsystemStatusUIController>().player;
    const SubsystemStatusHolder &engines = buttons.at(0), &weapons = buttons.at(2);
    auto press = [&](int button) {
        EXPECT_TRUE(game.interface->tap("room", button));
        game.runFrames(1);
    };
    EXPECT_EQ(engines.fill, 0);
    game.runFrames(60);  // until all are there
    press(0);
    EXPECT_TRUE(engines.isBoosting && rooms.isBoosted(SubsystemType::Engines));
    EXPECT_NEAR(engines.fill, 1, 0.001f);

    wreckRoom(*flagship, SubsystemType::Weapons, 0.5f);
    press(2);
    EXPECT_TRUE(weapons.isRepairing && !engines.isSelected && !rooms.isBoosted(SubsystemType::Engines));
    EXPECT_EQ(weapons.state, SubsystemState::Damaged);
    press(2);
    EXPECT_EQ(rooms.focused(), SubsystemType::None);
    press(2);
    EXPECT_TRUE(game.runUntil([&] { return !weapons.isSelected; }, 120));
    EXPECT_GT(rooms.of(SubsystemType::Weapons).ratio(), 0.95f);

    press(2);
    EXPECT_TRUE(weapons.isRepairing);
    EXPECT_TRUE(game.runUntil([&] { return !weapons.isSelected; }, 20));
    press(2);
    EXPECT_TRUE(weapons.isBoosting && rooms.isBoosted(SubsystemType::Weapons));
}

TEST_F(FlagshipDisplaysTest, TheTargetsRoomsMustBeRevealed) {
    PlayerCommand::current().setTarget(&enemy(*Ship::named("enemy_hawk"), {0, 0, 300}).object());
    EXPECT_FALSE(shown<SubsystemStatusUIController>().showsEnemy);
    Hold module(BattleView::current().fullMapInfo);
    EXPECT_EQ(shown<SubsystemStatusUIController>().enemy.size(), 4);
}

TEST_F(FlagshipDisplaysTest, ThePickerSlowsTheBattleUntilAMissileIsChosen) {
    auto& weapons = *PlayerWeaponController::instance();
    game.input.add({.kind = InputEvent::KeyDown, .key = "r"});
    game.runFrames(1);
    EXPECT_EQ(shown<WeaponMagazineUIController>().pips, 0);
    EXPECT_EQ(game.clock.scale.lowest(1), 0.5f);
    game.runFrames(30);
    ASSERT_TRUE(game.interface->tap("chooseWeapon", 0));  // the last kind stands at the top
    EXPECT_EQ(weapons.currentWeaponIndex(), int(weapons.magazines.size()) - 1);
    EXPECT_EQ(shown<WeaponSelectUIController>().current->id, weapons.magazines.back().projectile.prefabName);
    EXPECT_FALSE(game.clock.scale.held());
}

TEST_F(FlagshipDisplaysTest, ThePickerNeverLeavesTheBattleSlow) {
    auto& picker = the<WeaponSelectUIController>();
    picker.onWeaponSelectButtonPressed();
    picker.onWeaponSelectButtonPressed();
    EXPECT_FALSE(picker.isOverlayVisible() || game.clock.scale.held());

    picker.onWeaponSelectButtonPressed();
    ASSERT_TRUE(picker.isOverlayVisible());
    Hold dialogue(picker.screen.hidden);
    game.runFrames(1);
    EXPECT_FALSE(picker.isOverlayVisible() || game.clock.scale.held());
}

TEST_F(FlagshipDisplaysTest, NoMorePipsAreLitThanMissilesAreLeft) {
    WeaponMagazine& magazine = *PlayerWeaponController::instance()->getCurrentWeapon();
    magazine.projectile.maxMagazineSizeF = 6;
    for (auto [left, lit] : {std::pair{10, 4}, {2, 2}}) {
        magazine.currentMagazineSize = 4;
        magazine.currentAmmoCount = left;
        EXPECT_EQ(shown<WeaponMagazineUIController>().lit, lit);
        EXPECT_EQ(the<WeaponMagazineUIController>().model.pips, 6);
    }
}
