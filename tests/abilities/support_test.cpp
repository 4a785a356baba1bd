/*
 * Calls support powers as the player does, from the list to the chosen place, and checks their
 * price, their timing and what they leave behind. The fixture fills the points and stops their
 * growth, so a change in them is a price or a reward. Some tests take the whole path through
 * choose() and a click, others skip the interface and execute a power directly. The rest watch the
 * list, the button that shows the points, the growth of points in trouble, and a bot that plays by
 * itself.
 */
#include "abilities/support/support_power_controller.h"

#include "battle/battle_intensity_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/support_service.h"
#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/controls/support_power_picker_view_controller.h"
#include "battle_ui/controls/support_power_ui_controller.h"
#include "battle_ui/movement_ui_controller.h"
#include "combat/battle_environment_service.h"
#include "devtools/battle_tests/support_power_tests.h"
#include "devtools/bot/bot_player.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/interface/widgets/pictures.h"
#include "foundation/defaults_service.h"
#include "tests/abilities/modules_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

/// The player has all points that he can have, and nobody sees to it that he gets more.
struct SupportTest : ModulesTest {
    // With a base of 0 no points come in by time, so they can be compared exactly with the maximum
    // less the price. Tests about growth set the base themselves.
    SupportTest() {
        support = &mission->object().add<SupportService>();
        support->baseSpRegen = 0;
        mission->object().add<BattleIntensityService>();
        target->transform().setPosition(there);
        command.supportPoints = PlayerCommand::maxSupportPoints;
        game.runFrames(2);
    }
    /// As the player does it, up to the moment in which he has to choose a place.
    void choose(const std::string& id) {
        // While the list is open the keyboard is held. Once a power is picked it is free again,
        // but the time stays at half speed until a place is given or the call is taken back.
        press("support", 2);
        ASSERT_TRUE(game.input.keyboardOff.held()) << "he commands nothing else meanwhile";
        // The position in powers() is also the number of the row in the list. An unknown id runs
        // past the last row, and the tap then fails with the id as its message.
        int number = 0;
        for (SupportPowerController* power : support->powers()) {
            if (power->supportPower.prefabName == id) break;
            ++number;
        }
        // A failed ASSERT leaves only this helper, not the test that called it, so the test goes
        // on with no power chosen.
        ASSERT_TRUE(game.interface->tap("choosePower", number)) << id;
        game.runFrames(2);
        ASSERT_TRUE(command.isAnyAwaitingInteraction()) << id;
        EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 0.5f);
        EXPECT_FALSE(game.input.keyboardOff.held());
    }
    SupportPowerController& power(const std::string& id) {
        for (SupportPowerController* power : support->powers())
            if (power->supportPower.prefabName == id) return *power;
        throw std::runtime_error("there is no " + id);
    }

    SupportService* support;
    /// The enemy lies there, and nobody here.
    const Vector3 there{0, 0, 95}, here{60, 0, 30};
};

// GoogleTest uses this to name the case in its messages. Without it, the bytes of the struct would
// be printed.
static void PrintTo(const SupportPowerCase& power, std::ostream* out) { *out << power.id; }

/// Reinforcements come by squadron, and stay.
static std::vector<SupportPowerCase> suppliesAndStrikes() {
    std::vector<SupportPowerCase> cases = SupportPowerCase::all();
    // Corvettes stay in the battle, so they could never pass the check that nothing is left
    // behind.
    std::erase_if(cases, [](auto& power) { return power.id.ends_with("corvette"); });
    return cases;
}

struct SupportCallTest : SupportTest, testing::WithParamInterface<SupportPowerCase> {};
// The id becomes part of the test's name, so it has to be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Catalogue, SupportCallTest, testing::ValuesIn(suppliesAndStrikes()),
                         [](auto& info) { return info.param.id; });

TEST_P(SupportCallTest, ArrivesOnTimeAndLeavesNothingBehind) {
    const SupportPowerCase& call = GetParam();
    const std::vector<float> before = state();
    for (const char* use : {"first", "second"}) {  // which works like the first one
        command.supportPoints = PlayerCommand::maxSupportPoints;
        // A full hull for each use, so that the second strike is measured from the same start as
        // the first.
        target->setHitPoints(target->ship.getMaxHp());
        choose(call.id);
        click("left", power(call.id).supportPower.type == SupportPowerType::Supply ? here : there);
        EXPECT_FALSE(command.isAnyAwaitingInteraction());
        // The price is taken at the click, not when the supplies or missiles arrive.
        EXPECT_EQ(command.supportPoints, PlayerCommand::maxSupportPoints - float(power(call.id).supportPower.spCost));
        // Nothing may be felt before the earliest moment. The second run adds only the difference,
        // so the next measurement falls at call.after, counted from the click.
        run(call.before);
        EXPECT_EQ(call.measure(*target), 0) << use;
        run(call.after - call.before);
        EXPECT_GE(call.measure(*target), call.least) << use;
        EXPECT_LE(call.measure(*target), call.most) << use;
        run(20);
        // Supplies that nobody collected would count as left behind, so they are cleared away
        // before the comparison.
        for (auto* left : game.scene().all<PickupController>()) left->object().destroy();
        EXPECT_EQ(state(), before);
        EXPECT_EQ(game.scene().all<ProjectileController>().size(), 0u);
    }
}

TEST_F(SupportTest, StrikesLandWhenTheirRingClosesWhereverTheyAreCalled) {
    std::vector<double> blows;
    // Every blow is noted with its time, in order. If the first and the last are close to the
    // expected moment, so are those between them.
    target->onDamageReceived.subscribe(*support, [&](const ShipDamageResult& blow) {
        if (blow.damageValue > 1) blows.push_back(game.clock.gameSeconds);  // the casing of the Big One does nothing
    });
    for (const char* module : {"", "ability_support_boost"}) {  // with which they come sooner
        fit(*module ? std::vector<std::string>{module} : std::vector<std::string>{});
        for (const char* id : {"support_power_msl_strike", "support_power_nuke_strike"})
            for (Vector3 place : {there, Vector3{-300, 0, 200}, Vector3{0, 0, -440}, Vector3{420, 0, 0}}) {
                SCOPED_TRACE(id + std::string(module) + std::to_string(place.x));
                target->transform().jumpTo(place, {});
                target->setHitPoints(target->ship.getMaxHp());
                blows.clear();
                // Worked out before the call and after the module is fitted, so the shorter delay
                // is already in it. The places lie at very different distances, yet the moment
                // must not depend on them.
                const double closes = game.clock.gameSeconds + power(id).startDelay();
                power(id).execute(place);
                run(17);
                ASSERT_FALSE(blows.empty());
                EXPECT_NEAR(blows.front(), closes, 0.1);
                EXPECT_NEAR(blows.back(), closes, 0.1);
            }
    }
}

TEST_F(SupportTest, EveryPowerOfTheCatalogueIsKnownHere) {
    std::vector<std::string> known, catalogue;
    for (const SupportPowerCase& power : SupportPowerCase::all()) known.push_back(power.id);
    for (const SupportPower& power : DefaultsService::defaultSupportPowers()) catalogue.push_back(power.prefabName);
    // Compared in both directions and in any order. A power that is new in the catalogue fails
    // here until it has a case, and so does a case whose power is gone.
    EXPECT_THAT(known, testing::UnorderedElementsAreArray(catalogue));
}

TEST_F(SupportTest, CostsNothingWhenItIsTakenBack) {
    fit({"ability_grapple_pull"});
    const std::vector<float> before = state();
    // Four ways to take a call back: the key, the button, another module that wants a place, and
    // the list opened again and closed. The last two press their key twice, so that neither aiming
    // nor the list stays open.
    const std::vector<std::function<void()>> ways{[&] { press("escape"); },
                                                  [&] { game.interface->tap("cancelPlacement"); },
                                                  [&] {
                                                      press("module1", 2);
                                                      EXPECT_TRUE(module().isAiming()) << "a module takes its place";
                                                      press("module1");
                                                  },
                                                  [&] {
                                                      press("support", 2);
                                                      press("support");
                                                  }};
    for (auto& takeBack : ways) {
        choose("support_power_nuke_strike");
        takeBack();
        game.runFrames(2);
        EXPECT_EQ(state(), before);
        // After the call is taken back, a click on the place must not release the strike any more.
        click("left", there);
        game.runFrames(2);
        EXPECT_EQ(command.supportPoints, PlayerCommand::maxSupportPoints);
    }
    choose("support_power_nuke_strike");
    // The flagship dies while a place is still awaited. That has to end the waiting and the half
    // speed, too.
    flagship->setHitPoints(0);
    game.runFrames(2);
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
    EXPECT_FALSE(command.isAnyAwaitingInteraction());
}

TEST_F(SupportTest, IsNotCalledByADoubleClickOnItsRow) {
    // The first click picks the row and closes the list. The second then falls on the battlefield
    // behind it and must not be taken for the chosen place, whether it follows at once or 20
    // frames later.
    for (int framesBetween : {0, 6, 20}) {
        press("support", 40);
        doubleClick(*game.interface->find("offense")->children[0], framesBetween);
        game.runFrames(30);
        EXPECT_TRUE(command.isAnyAwaitingInteraction()) << framesBetween;
        EXPECT_EQ(command.supportPoints, PlayerCommand::maxSupportPoints);
        command.cancelAwaited();
    }
}

TEST_F(SupportTest, ItsListClosesWhenThePlayerTurnsToAnotherWindow) {
    press("support", 30);
    ASSERT_TRUE(battleUI<SupportPowerPickerViewController>().isOpen());
    // Nobody presses a key here. The signal alone must close the list and bring up the pause menu,
    // where "resume" is found.
    game.leftUnattended.raise();
    game.runFrames(30);
    EXPECT_FALSE(battleUI<SupportPowerPickerViewController>().isOpen());
    EXPECT_TRUE(game.interface->tap("resume"));
}

TEST_F(SupportTest, WaitsForAPlaceThatThePlayerFindsOnTheChart) {
    choose("support_power_nuke_strike");
    // Going to the chart neither pays for the call nor drops it. The click there places it, and
    // the chart stays open afterwards.
    enterMoveMode();
    EXPECT_EQ(command.supportPoints, PlayerCommand::maxSupportPoints);
    click("left", there);
    game.runFrames(2);
    EXPECT_LT(command.supportPoints, PlayerCommand::maxSupportPoints);
    EXPECT_TRUE(command.isInMovementMode());
}

TEST_F(SupportTest, OffersWhatThePlayerCanPay) {
    // With 1.5 points only the two powers that cost 1 can be paid, as half a point buys nothing.
    command.supportPoints = 1.5f;
    press("support", 2);
    auto& picker = battleUI<SupportPowerPickerViewController>();
    std::vector<int> costs;
    for (auto* group : {&picker.model.supply, &picker.model.offense})
        for (const SupportPowerItem& item : *group)
            if (item.isAvailable) costs.push_back(item.cost);
    EXPECT_EQ(costs, (std::vector{1, 1}));
    EXPECT_FALSE(game.interface->tap("choosePower", 7)) << "too dear";
    command.supportPoints = 5;
    game.runFrames(2);
    EXPECT_TRUE(game.interface->tap("choosePower", 7));

    // The points would still suffice here, but a mission that forbids support takes away the
    // button itself.
    mission->missionConfig.allowSupportPowers = false;
    game.runFrames(2);
    EXPECT_FALSE(game.interface->tap("pickSupport"));
}

TEST_F(SupportTest, IsPlacedOnTheBattlefieldAlone) {
    // Ten beyond the boundary. The ring that shows the edge is drawn only while a place is
    // awaited, and a place outside leaves the call waiting and unpaid.
    const Vector3 outside{0, 0, BattleEnvironmentService::current().boundary + 10};
    const RingRenderer& edge = *battleUI<MovementUIController>().maxRadiusRing;
    EXPECT_FALSE(edge.enabled());
    choose("support_power_ammo_supply");
    EXPECT_TRUE(edge.enabled());
    command.pick(outside);
    game.runFrames(2);
    EXPECT_TRUE(command.isAnyAwaitingInteraction());
    EXPECT_EQ(command.supportPoints, PlayerCommand::maxSupportPoints);
    command.pick(here);
    game.runFrames(2);
    EXPECT_FALSE(command.isAnyAwaitingInteraction() || edge.enabled());
}

TEST_F(SupportTest, EachPointFillsItsPartOfTheButton) {
    const auto& cells = dynamic_cast<ui::Bar&>(*game.interface->find("SupportPoints"));
    for (float points : {PlayerCommand::maxSupportPoints, 2.5f}) {
        command.supportPoints = points;
        // The bar follows the points with some delay, so it is given time to settle before its
        // share is read.
        run(6);
        EXPECT_FLOAT_EQ(cells.value / float(cells.cells), points / PlayerCommand::maxSupportPoints);
    }
}

TEST_F(SupportTest, TheButtonNeverEmptiesWhilePointsCome) {
    const SupportModel& button = battleUI<SupportPowerUIController>().model;
    // Just short of a full point, so the fill has to pass 4 soon after the points rise, and it may
    // not fall back there.
    command.supportPoints = 3.9f;
    run(6);
    float filled = button.filled;
    EXPECT_FLOAT_EQ(filled, 3.9f);
    command.supportPoints = PlayerCommand::maxSupportPoints;
    for (int frame = 0; frame < 3 * 60; ++frame) {
        game.runFrames(1);
        // std::exchange hands back the fill of the last frame and stores the present one, so each
        // frame is compared with the one before.
        EXPECT_GE(button.filled, std::exchange(filled, button.filled));
    }
    EXPECT_EQ(filled, PlayerCommand::maxSupportPoints);
}

TEST_F(SupportTest, ComesSoonerWithAModuleForIt) {
    fit({"ability_support_boost"});
    auto& supplies = power("support_power_ammo_supply");
    // Four seconds become three with the module. Nothing is there at 2.9, and both pickups are at
    // 3.1.
    EXPECT_FLOAT_EQ(supplies.startDelay(), 4 * 0.75f);
    supplies.execute({100, 0, 0});
    run(2.9);
    EXPECT_EQ(count<PickupController>(), 0);
    run(0.2);
    EXPECT_EQ(count<PickupController>(), 2);
}

TEST_F(SupportTest, PointsGrowFasterInTrouble) {
    struct Row {
        const char* what;
        std::function<void()> change;
        float multiplier;
    };
    auto hullAt = [this](float part) {
        // The part is captured by value, because hullAt has long returned when the row is run.
        return [=, this] { flagship->setHitPoints(flagship->ship.getMaxHp() * part); };
    };
    // Their turrets are held off, so the new enemies do not touch the hull that later rows set.
    auto another = [this] { raider({200, 0, 200}).turretsOff.hold(*flagship); };
    // The rows build on each other and must run in this order. Within one kind of trouble the
    // higher step replaces the lower: a third enemy makes 1.15 into 1.25, and a hull at a fifth
    // makes 1.25 into 1.5. Different kinds are multiplied.
    const Row rows[]{{"one enemy nearby",
                      [&] {
                          target->transform().setPosition({0, 0, 60});
                          run(6);
                      },
                      1.25f},
                     {"two enemies", another, 1.25f * 1.15f},
                     {"three enemies", another, 1.25f * 1.25f},
                     {"a damaged hull", hullAt(0.5f), 1.25f * 1.25f * 1.25f},
                     {"a hull in shreds", hullAt(0.2f), 1.25f * 1.25f * 1.5f},
                     {"hardly a missile left",
                      [&] {
                          for (auto& magazine : PlayerWeaponController::current().magazines)
                              magazine.currentAmmoCount = 0;
                      },
                      1.25f * 1.25f * 1.5f * 1.5f}};
    for (auto& [what, change, multiplier] : rows) {
        change();
        EXPECT_FLOAT_EQ(support->regenMultiplier(), multiplier) << what;
    }
    support->baseSpRegen = 0.025f;
    command.supportPoints = 0;
    run(10);
    // The last row gives 1.25 * 1.25 * 1.5 * 1.5, about 3.52, so ten seconds at 0.025 bring about
    // 0.88 points.
    EXPECT_NEAR(command.supportPoints, 10 * 0.025f * rows[5].multiplier, 0.01f);
    const float now = command.supportPoints;
    press("escape");
    run(5);
    EXPECT_EQ(command.supportPoints, now) << "a pause is no way to get them";
    press("escape");
    ASSERT_TRUE(game.interface->tap("photoMode"));
    run(5);
    EXPECT_EQ(command.supportPoints, now) << "nor is a look around";
    ASSERT_TRUE(game.interface->tap("photoMode"));

    // Growth is stopped again, so the one point that comes now can only be the reward for the
    // sunken ship.
    support->baseSpRegen = 0;
    target->setHitPoints(0);
    run(6);
    EXPECT_NEAR(command.supportPoints, now + 1, 0.1f) << "for a ship that was sunk";
}

TEST_F(SupportTest, TheBotUsesModulesAndSupport) {
    fit({"ability_grapple_pull", "ability_turret_burst"});
    target->transform().setPosition({0, 0, 60});
    int calls = 0, uses = 0;
    // Support is counted at the powers themselves, modules at the button of the interface. The
    // bot's use of a module therefore counts only if it goes the way the player's does.
    for (SupportPowerController* power : support->powers())
        power->onSupportPowerExecuted.subscribe(*power, [&](Vector3) { ++calls; });
    battleUI<AbilityUIController>().onAbilityBtnPressed.subscribe(*support, [&](int) { ++uses; });
    auto& bot = game.scene().create("bot").add<BotPlayer>();
    // The bot stays where it is, and the target has been moved up to 60, so it need not travel to
    // find an enemy.
    bot.moves = false;
    run(60);
    EXPECT_GE(calls, 1);
    EXPECT_GE(uses, 2);
}
