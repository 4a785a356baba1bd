/*
 * Checks how the player's target is chosen, kept and lost, and what the screen tells about it and
 * the other ships. The choice is held by the player's command. Keys, presses and arriving enemies
 * change it, and the card, the bar, the reticle and the pointers read it from there in later
 * frames. Further tests place ships at chosen spots and angles and measure where lead marks,
 * names, pointers and trouble signs come to stand. Where widgets are tapped or looked up, the
 * interface is painted first, because they get their places in a picture.
 */
#include "battle_ui/displays/combo_counter_ui_controller.h"
#include "battle_ui/displays/health_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/marks/ship_marks_ui_controller.h"
#include "battle_ui/marks/target_reticle_view_holder.h"
#include "battle_ui/unit_looks.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "ships/player_target.h"
#include "tests/battle_ui/displays_fixture.h"
#include "weapons/target_prediction_controller.h"

struct TargetTest : DisplaysTest {
    TargetUIController& targets = the<TargetUIController>();
    PlayerCommand& command = PlayerCommand::current();
};

TEST_F(TargetTest, StepsRoundTheEnemiesInTheirOrder) {
    // The distances are 300, 100 and 200, so stepping by nearness would give another order than
    // the one expected, which is the order of arrival.
    ShipController* enemies[]{&raider({0, 0, 300}), &raider({0, 0, 100}), &raider({0, 0, 200})};
    constexpr int none = -1;
    // Without a target, next starts at the first and previous at the last. Otherwise both wrap
    // round: from 2 next gives 0, from 0 previous gives 2.
    struct {
        int from, next, previous;
    } cases[]{{none, 0, 2}, {0, 1, 2}, {1, 2, 0}, {2, 0, 1}};
    for (auto [from, next, previous] : cases) {
        SceneObject* start = from == none ? nullptr : &enemies[from]->object();
        command.setTarget(start);
        PlayerTarget::next();
        EXPECT_EQ(PlayerTarget::unit(), enemies[next]) << from;
        // Set back to the start, since the step before has already moved the target.
        command.setTarget(start);
        PlayerTarget::previous();
        EXPECT_EQ(PlayerTarget::unit(), enemies[previous]) << from;
    }
}

TEST_F(TargetTest, OnlyANewEnemyGivesATargetToAPlayerWithoutOne) {
    auto &first = raider({0, 0, 300}), &second = raider({0, 0, 100});
    EXPECT_EQ(PlayerTarget::unit(), &first);
    command.setTarget(nullptr);
    // Changing sides alters the list of enemies without adding one, so it must not bring a target.
    units->move(second, Faction::Friendly);
    EXPECT_EQ(command.target(), nullptr);
    raider({0, 0, 50});
    // The newcomer at 50 only sets off the choice. It falls on the first enemy although that one
    // is the farthest.
    EXPECT_EQ(PlayerTarget::unit(), &first);
}

TEST_F(TargetTest, ANewcomerTakesThePlaceOfNobodyWhomTheCameraCanShow) {
    // Brings in the cameras of a battle, whose reach decides which target can still be shown.
    game.scene().instantiate("BattleCameras");
    auto &near = raider({0, 0, 120}), &far = raider({0, 0, 280}), &newcomer = raider({100, 0, 0});
    for (ShipController* target : {&near, &far}) {
        command.setTarget(&target->object());
        PlayerTarget::offer(newcomer);
        // The near target at 120 is within reach of the camera and stays; the one at 280 is not
        // and gives way to the newcomer.
        EXPECT_EQ(PlayerTarget::unit(), target == &near ? &near : &newcomer);
    }
}

TEST_F(TargetTest, NeitherAWreckNorAnExcludedUnitIsChosen) {
    auto &wreck = raider({0, 0, 60}), &fleeing = raider({0, 0, 120}), &far = raider({0, 0, 300});
    wreck.setHitPoints(0);
    // The wreck at 60 and the excluded unit at 120 are both nearer, and both are passed over for
    // the one at 300.
    EXPECT_TRUE(PlayerTarget::closestToFlagship(&fleeing));
    EXPECT_EQ(PlayerTarget::unit(), &far);
    // The exclusion outlasts the call that made it, so stepping on comes back to the same unit.
    PlayerTarget::next();
    EXPECT_EQ(PlayerTarget::unit(), &far);

    // Starts as a real unit, so that a report of no target can be told from no report at all.
    SceneObject* told = &far.object();
    command.onTargetChanged.subscribe(game.scene(), [&](SceneObject* target) { told = target; });
    targets.confirmPressAndHold(fleeing.transform().position());
    EXPECT_EQ(command.target(), nullptr);
    EXPECT_EQ(told, nullptr);
    command.setExcluded(fleeing.object(), false);
    // The press on the excluded unit was remembered: it becomes the target as soon as the
    // exclusion ends, without another press.
    EXPECT_EQ(command.target(), &fleeing.object());
}

TEST_F(TargetTest, AHeldFingerLocksFromFartherAwayThanAClick) {
    auto& enemy = raider({0, 0, 100});
    // The reach of a held finger lies between 40 and 60 units, that of a click between 12 and 20.
    // The table tries each from both sides.
    struct {
        float beside;
        bool isHeld, locks;
    } cases[]{{40, true, true}, {60, true, false}, {12, false, true}, {20, false, false}};
    for (auto [beside, isHeld, locks] : cases) {
        command.setTarget(nullptr);
        Vector3 point{beside, 0, 100};
        if (isHeld) {
            targets.onPressAndHoldCallback(0.5f, point);
            // The confirmation carries no place, so it has to use the one given with the call
            // before.
            targets.onPressAndHoldConfirmCallback();
        } else {
            targets.confirmPressAndHold(point);
        }
        EXPECT_EQ(PlayerTarget::unit(), locks ? &enemy : nullptr) << beside;
        EXPECT_FALSE(targets.preLockPos());
    }
}

TEST_F(TargetTest, CardBarAndReticleGoWithTheLastEnemy) {
    auto &first = raider({30, 0, 40}), &second = raider({-50, 0, 0});
    command.setTarget(&first.object());
    // The enemy at 30 and 40 is 50 units from the origin, shown as 750 metres: 15 metres to a
    // unit.
    EXPECT_EQ(shown<TargetUIController>().distance, "750m");
    game.interface->paint();
    ASSERT_TRUE(game.interface->tap("nextTarget"));
    EXPECT_EQ(shown<TargetReticleViewHolder>().target.get(), &second.object());
    EXPECT_TRUE(the<HealthUIController>().enemyHpContainerIsVisible());

    units->remove(first);
    // With one enemy left there is nobody to step to, and the buttons of the reticle go down to a
    // quarter.
    EXPECT_EQ(shown<TargetReticleViewHolder>().buttons, 0.25f);
    units->remove(second);
    EXPECT_FALSE(shown<TargetUIController>().isShown);
    EXPECT_FALSE(the<TargetReticleViewHolder>().model.target);
    EXPECT_FALSE(the<HealthUIController>().enemyHpContainerIsVisible());
}

TEST_F(TargetTest, WhoSeesIntoHisTargetIsShownWhereAMissileMeetsIt) {
    mission->object().add<TargetPredictionController>();
    auto& enemy = raider({0, 0, 80});
    // Turned towards its goal, the ship sails straight across the line of fire and the prediction
    // has a steady course to work with.
    enemy.transform().setRotation(fromAngles({0, 90, 0}));
    enemy.require<ShipMovementController>().moveTo({300, 0, 80});
    command.setTarget(&enemy.object());
    run(3);
    EXPECT_FALSE(command.leadPoint) << "the flagship does not know enough";
    // Held to the end of the test, so when the lead mark goes away at last it is because of move
    // mode.
    Hold full(BattleView::current().fullMapInfo);
    game.runFrames(5);
    EXPECT_TRUE(shown<TargetReticleViewHolder>().isLeading);
    run(0.5);
    EXPECT_LT(distance(shown<TargetReticleViewHolder>().leadPlace, *command.leadPoint), 1);
    // Copied, because the lead moves on with the enemy while the shot needs one fixed place.
    const Vector3 aim = *command.leadPoint;
    const auto& missile = PlayerWeaponController::current().getCurrentWeapon()->projectile;
    EXPECT_LT(distance(aim, *TargetPredictionController::getPredictionSolution(*flagship, enemy, missile)), 2)
        << "it is there at once";
    auto* shot = PlayerWeaponController::current().fireCurrentWeapon(aim);
    ASSERT_TRUE(shot);
    const float before = enemy.currentHitPoints();
    // Time for the missile to fly to the predicted place and for the ship to arrive there too.
    run(6);
    EXPECT_LT(enemy.currentHitPoints(), before);

    command.setMovementMode(true);
    game.runFrames(1);
    EXPECT_FALSE(shown<TargetReticleViewHolder>().isLeading);
}

TEST_F(TargetTest, NothingKeepsAShotFromThePlaceWhereAMissileMeetsTheTarget) {
    command.setTarget(&raider({0, 0, 30}).object());
    // Set by hand, as nothing in this test works out a prediction. It lies 25 units beside the
    // target, where the buttons of the reticle might cover it.
    command.leadPoint = Vector3{25, 0, 30};
    // Painting after each frame lets the reticle and its buttons come to rest where they will
    // stay.
    for (int frame = 0; frame < 30; ++frame) {
        game.runFrames(1);
        game.interface->paint();
    }
    ASSERT_TRUE(shown<TargetReticleViewHolder>().isLeading);
    // A widget there would swallow the tap that is meant as a shot.
    EXPECT_FALSE(game.interface->isAt(pixelOf(*command.leadPoint)));
}

TEST_F(TargetTest, WhoChoosesAPlaceCanHaveOneRightBesideTheTarget) {
    auto& enemy = raider({0, 0, 30});
    command.setTarget(&enemy.object());
    // Called for its effect alone: it brings the reticle up to date before the picture is painted.
    shown<TargetReticleViewHolder>();
    game.interface->paint();
    // Goes right from the ship pixel by pixel until a widget answers, which finds the button
    // without knowing its layout. The limit ends the search if there is none.
    Vector2 button = pixelOf(enemy.transform().position());
    while (button.x < 2000 && !game.interface->isAt(button)) ++button.x;
    ASSERT_LT(button.x, 2000);
    Aim aim(PointerType::Ability);
    shown<TargetReticleViewHolder>();
    game.interface->paint();
    // While an ability waits for its place, the same pixel must belong to the ice again.
    EXPECT_FALSE(game.interface->isAt(button));
}

TEST_F(TargetTest, HitsInARowAreCountedUntilOneMisses) {
    auto& weapons = PlayerWeaponController::current();
    auto& counter = the<ComboCounterUIController>();
    // Pops and advances are running totals, so the rows depend on their order. From 1 to 4 the
    // tier stays and a pop is added; 5 opens the next tier and adds an advance instead; 0 hides
    // the counter but keeps its last tier; the next 1 is back in the first tier with a pop. The
    // leap to 1200 adds neither.
    struct {
        int count;
        bool isShown;
        const char* flavor;
        int pops, advances;
    } cases[]{{1, true, "combo_tier_1", 1, 0},   {4, true, "combo_tier_1", 2, 0},  {5, true, "combo_tier_2", 2, 1},
              {6, true, "combo_tier_2", 3, 1},   {0, false, "combo_tier_2", 3, 1}, {1, true, "combo_tier_1", 4, 1},
              {1200, true, "combo_tier_1", 4, 1}};
    for (auto& expected : cases) {
        weapons.setComboCount(expected.count);
        EXPECT_EQ(counter.model.isShown, expected.isShown) << expected.count;
        EXPECT_EQ(counter.model.flavor, expected.flavor) << expected.count;
        EXPECT_EQ(counter.model.pops, expected.pops) << expected.count;
        EXPECT_EQ(counter.model.advances, expected.advances) << expected.count;
    }
}

TEST_F(TargetTest, WithoutOperationsNothingIsKnownOfTheEnemy) {
    command.setTarget(&raider({0, 0, 300}).object());
    EXPECT_EQ(shown<ShipMarksUIController>().marks.size(), 1);
    wreckRoom(*flagship, SubsystemType::Operations, 1);
    EXPECT_FALSE(shown<TargetUIController>().isShown);
    EXPECT_TRUE(the<EnemyShipPointerController>().model.pointers.empty());
    EXPECT_TRUE(the<ShipMarksUIController>().model.marks.empty());
    // The displays lose sight of the target, but the choice itself must survive the loss of the
    // room.
    EXPECT_NE(command.target(), nullptr);
}

TEST_F(TargetTest, PointersStandOnTheRingOrAtTheEdge) {
    raider({30, 0, 0});
    raider({-80, 0, 0});
    auto& far = raider({0, 0, 400});
    // An escape pod gets no pointer, which leaves three for four units.
    raider({0, 0, -400}).unitType = UnitType::EscapePod;
    const auto& pointers = shown<EnemyShipPointerController>().pointers;
    ASSERT_EQ(pointers.size(), 3);
    // The first raider is close by and needs neither ring nor edge. The second is on the ring to
    // the left, the third so far ahead that its pointer goes to the edge.
    EXPECT_FALSE(pointers[0].isOnRing || pointers[0].isAtEdge);
    EXPECT_TRUE(pointers[1].isOnRing && !pointers[1].isAtEdge);
    EXPECT_NEAR(pointers[1].offset.x, -35, 0.1f);
    EXPECT_NEAR(pointers[1].angle, -90, 1);
    EXPECT_TRUE(pointers[2].isAtEdge && !pointers[2].isOnRing);

    auto tapAfter = [&](int frames) {
        game.runFrames(frames);
        game.interface->paint();
        EXPECT_TRUE(game.interface->tap("pointer"));
        return PlayerTarget::unit();
    };
    command.setTarget(nullptr);
    // The tap hits the pointer each time but selects nobody at first. It still fails after 40
    // frames and works 20 later, so an early tap may not start the wait anew.
    EXPECT_EQ(tapAfter(0), nullptr);
    EXPECT_EQ(tapAfter(40), nullptr);
    EXPECT_EQ(tapAfter(20), &far);
}

TEST_F(TargetTest, FromNearbyTheArrowsGoRoundTheRingWithoutAHop) {
    game.cameras.live()->transform().setPosition({0, 50, 0});
    auto& enemy = raider({0, 0, 20});
    // Puts the enemy 100 units away in the given direction and returns how far its pointer stands
    // from the centre.
    auto ringAt = [&](float turn) {
        enemy.transform().setPosition(fromAngles({0, turn, 0}) * Vector3(0, 0, 100));
        return length(shown<EnemyShipPointerController>().pointers.at(0).offset);
    };
    the<EnemyShipPointerController>().alwaysShowWorldIndicators = true;
    game.runFrames(1);
    const float ahead = ringAt(0);
    // The ring is no circle: to the side it has to be more than 5 wider than straight ahead.
    EXPECT_GT(ringAt(90), ahead + 5) << "the picture is wide";
    float last = ahead, farthest = 0;
    for (float turn = 1; turn < 90; ++turn) {
        const float now = ringAt(turn);
        // Compares with the step before and stores the new value in one go. A hop anywhere in the
        // quarter turn shows as one large step.
        farthest = std::max(farthest, std::abs(now - std::exchange(last, now)));
    }
    EXPECT_LT(farthest, 1);
}

TEST_F(TargetTest, ANameComesDownToTheSideOfAShipThatLiesAslant) {
    // The record is used for its long hull, on which bow and side give clearly different heights.
    auto& ship = enemy(record("friendly_flagship"), {0, 0, 0});
    auto heightAt = [&](float turn) {
        ship.transform().setRotation(fromAngles({0, turn, 0}));
        return UnitLooks::signHeight(ship);
    };
    const float overBow = heightAt(0), overSide = heightAt(90);
    // All four slanting directions are tried, as a sign error in one quarter would not show in the
    // others.
    for (float aslant : {45.f, 135.f, 225.f, 315.f}) {
        EXPECT_GT(heightAt(aslant), overSide) << aslant;
        EXPECT_LT(heightAt(aslant), overBow * 3 / 4) << aslant;
    }
}

TEST_F(TargetTest, ANameGlidesWithAShipThatTurns) {
    auto& ship = enemy(record("friendly_flagship"), {0, 0, 0});
    float last = UnitLooks::signHeight(ship), farthest = 0;
    // Steps of a tenth of a degree: a smooth glide changes very little in each, so the limit of
    // 0.5 is passed only by a jump.
    for (float turn = 0; turn < 90; turn += 0.1f) {
        ship.transform().setRotation(fromAngles({0, turn, 0}));
        const float now = UnitLooks::signHeight(ship);
        farthest = std::max(farthest, std::abs(now - std::exchange(last, now)));
    }
    EXPECT_LT(farthest, 0.5f);
}

TEST_F(TargetTest, ANameStaysAtTheBowOfAShipThatPointsUpThePicture) {
    game.cameras.live()->transform().setPosition({0, 150, 0});
    auto& ship = raider({0, 0, 0});
    const float overBow = UnitLooks::signHeight(ship);
    // Tiny turns to both sides of straight up. The name may not tip over to one side of the hull
    // when the heading changes its sign.
    for (float shaken : {-0.05f, -0.01f, 0.01f, 0.05f}) {
        ship.transform().setRotation(fromAngles({0, shaken, 0}));
        EXPECT_NEAR(UnitLooks::signHeight(ship), overBow, 0.1f) << shaken;
    }
}

TEST_F(TargetTest, ANameStandsBelowAShipWhenSomebodyLiesAboveHer) {
    auto& ship = raider({0, 0, -49});
    enemy(record("friendly_flagship"), {0, 0, -25});
    // Finds the mark by its ship rather than by index, since the two ships share the list. The
    // ship must have a mark, as the result is used unchecked.
    auto nameOf = [&](const ShipController& unit) {
        const auto& marks = shown<ShipMarksUIController>().marks;
        return std::ranges::find(marks, &unit.object(), [](const ShipMark& mark) { return mark.ship.get(); })->height;
    };
    // Heights count downwards here: a positive one is below the ship. The flagship 24 units
    // farther up the picture takes the place above her.
    EXPECT_GT(nameOf(ship), 0);
    // Now she lies 85 units beyond the flagship with nothing above, and the name returns to its
    // usual side.
    ship.transform().setPosition({0, 0, 60});
    EXPECT_LT(nameOf(ship), 0);
}

TEST_F(TargetTest, TheBarOfAnEnemyTellsWhetherSheCanBeHurt) {
    using Side = UnitLooks::Side;
    auto& ship = raider({0, 0, 50});
    auto side = [&] { return shown<ShipMarksUIController>().marks.at(0).side; };
    EXPECT_EQ(side(), Side::Enemy);
    const Hold unharmed(ship.damageOff);
    EXPECT_EQ(side(), Side::Nobody);
    // The hold on her damage still lasts, so the disguise has to win over it.
    ship.setDisguised(true);
    EXPECT_EQ(side(), Side::Friend) << "that gives nobody away";
}

TEST_F(TargetTest, EachFailingRoomHasOneSignForAWhile) {
    auto& ship = raider({0, 0, 50});
    auto& marks = the<ShipMarksUIController>();
    marks.showSubsystemIndicator(ship, SubsystemType::Engines, SubsystemState::Damaged);
    marks.showSubsystemIndicator(ship, SubsystemType::Weapons, SubsystemState::Broken);
    // A room that works again is no trouble and gets no sign.
    marks.showSubsystemIndicator(ship, SubsystemType::Reactor, SubsystemState::Functional);
    game.runFrames(60);
    // The second report on the same room renews its sign instead of adding one, and its time
    // starts afresh 60 frames after the other's.
    marks.showSubsystemIndicator(ship, SubsystemType::Engines, SubsystemState::Broken);
    const auto& signs = shown<ShipMarksUIController>().signs;
    ASSERT_EQ(signs.size(), 2);
    EXPECT_EQ(signs[0].text, "<icon=subsystem_engines> Engines disabled");
    game.interface->paint();
    const ui::Widget *engines = game.interface->find("Troubles#0"), *weapons = game.interface->find("Troubles#1");
    ASSERT_TRUE(engines && weapons);
    EXPECT_FALSE(engines->box.touches(weapons->box));
    // Copied, since the list is a live one and the height changes below.
    const float overName = signs[0].height;
    units->move(ship, Faction::Neutral);
    ship.unitType = UnitType::EscapePod;
    game.runFrames(1);
    EXPECT_GT(signs[0].height, overName) << "without a name it stands on her own hull";
    // The sign of the weapons is now about 210 frames old and gone, that of the engines about 150
    // and still there. 60 frames later it has reached the same age and goes too.
    game.runFrames(149);
    EXPECT_EQ(signs.size(), 1);
    game.runFrames(60);
    EXPECT_TRUE(signs.empty());
}
