/*
 * Plays e0m2 to its end for three pairs of last answer and hull, and expects the same victory from
 * each. playToTheMews() brings the player to the fight, the test then deals with the leader, and
 * settle() clears the field and gives the last answer. That answer and the hull at that moment
 * decide whether a fight with the cutter follows. It can be neither won nor escaped, so the test
 * tries both ways out before it waits for the end.
 */
#include "campaign/e0m2/e0m2_controller.h"

#include "battle_ui/controls/support_power_picker_view_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "combat/battle_view.h"
#include "combat/time_scale_service.h"
#include "engine/cameras/virtual_camera.h"
#include "engine/interface/widgets/widget.h"
#include "missions/frame/guide.h"
#include "npc/squadrons/fighter_groups.h"
#include "tests/campaign/campaign_fixture.h"

struct E0M2Test : CampaignTest {
    E0M2Controller& script() { return the<E0M2Controller>(); }
    // The text must match in full but may stand anywhere in the list.
    bool awaitObjective(const std::string& id) {
        const std::string text = script().getMissionStringRes(id);
        return waitFor(
            [&] { return std::ranges::count(the<ObjectiveUIController>().data(), text, &Objective::text) > 0; });
    }
    void playToTheMews() {
        // She starts with a fifth of her hull: 195 to 205 of 1000.
        EXPECT_NEAR(flagship().currentHitPoints(), 0.2f * flagship().ship.getMaxHp(), 5);
        ASSERT_TRUE(awaitObjective("objective_1"));
        EXPECT_EQ(Guide::lit(), "Rooms");
        EXPECT_FALSE(isMusicOn()) << "it waits for the fight";
        ASSERT_TRUE(awaitObjective("objective_2"));
        putFlagship(script().salvageObjective2->transform.position());
        ASSERT_TRUE(awaitObjective("objective_2_1"));
        run(1);
        click("left", script().salvageDroneBtn2->transform.position());
        ASSERT_TRUE(awaitObjective("objective_3"));
        EXPECT_TRUE(isMusicOn());
        EXPECT_EQ(FighterGroups::current().ofPlayer().size(), 1u);
        run(1);
        for (const ShipController* mew : units().activeEnemyShips())
            EXPECT_FALSE(isBehind("Alarm", *mew)) << "they already fire";
    }
    // Turns the camera's pixels into the interface's units by the ratio of their heights: with
    // 1080 against 540, pixel (100, 50) becomes (200, 100). One ratio serves both axes, so both
    // must have the same proportions. A panel that is not found covers nothing.
    bool isBehind(const std::string& panel, const ShipController& unit) {
        const ui::Widget* widget = world.interface->find(panel);
        const Vector2 pixel = world.cameras.view().placeOf(unit.transform().position()).pixel;
        return widget && widget->box.contains(pixel * world.interface->size().y / world.cameras.size.y);
    }
    bool isTaunted() {
        for (const char* number : {"1", "2", "3"})
            if (the<AlertUIController>().model.speech.text ==
                script().getMissionStringRes(std::string("ipkf_taunt_escape_") + number))
                return true;
        return false;
    }
    /// Where the claw reaches all that she leaves.
    void sink(ShipController& mew) {
        // The jump comes before the sinking, so that what she leaves appears 60 from the flagship.
        mew.transform().jumpTo(flagship().transform().position() + Vector3(60, 0, 0), {});
        mew.setHitPoints(0);
    }
    /// Of the last answers: give up, or run. He has so much of his hull then.
    void settle(bool isFighting, float hull) {
        for (ShipController* mew : units().activeEnemyShips()) sink(*mew);
        auto& support = the<SupportPowerPickerViewController>();
        // With the picker open for ten seconds time must go on; the lesson on abilities may come
        // only after it is dismissed.
        support.showPicker();
        run(10);
        EXPECT_GT(TimeScaleService::timeScale(), 0) << "no lesson lies over what he is choosing";
        support.dismissPicker();
        ASSERT_TRUE(waitFor([] { return Guide::lit() == "Abilities"; })) << "he learns it before he needs it";
        ASSERT_TRUE(waitFor([this] { return script().borderPatrolEnemyInstance() != nullptr; }));
        // Plates still to be fitted count too. Of 1000 she had about 200 at the start and must now
        // have more than 250 coming.
        EXPECT_GT(flagship().currentHitPoints() + flagship().repairsDue, 0.25f * flagship().ship.getMaxHp())
            << "the claw has fetched plates";
        ASSERT_TRUE(world.runUntil(
            [&] {
                // Set anew at each check until the answer is tapped, so the choice is made with
                // just this hull. As an index isFighting picks answer 1 to fight and answer 0 to
                // give up.
                flagship().setHitPoints(hull * flagship().ship.getMaxHp());  // a kit that drifted by may still mend her
                if (world.interface->tap("choose", isFighting)) return true;
                world.interface->tap("next");
                return false;
            },
            120));
    }
};

TEST_F(E0M2Test, WhoeverMeetsTheCutterIsTakenAndThatIsTheEnd) {
    struct {
        bool isFighting;
        float hull;
    } cases[]{{true, 0.5f}, {true, 0.2f}, {false, 0.2f}};
    for (auto [isFighting, hull] : cases) {
        SCOPED_TRACE(std::to_string(isFighting) + " " + std::to_string(hull));
        // Who fights also reads the dialogue; who gives up skips it.
        begin("e0m2", isFighting);
        playToTheMews();
        Handle leader(*Handle<ShipController>(script().mercLeaderInstance()));
        // When he fights, the others are sunk first, so nobody is left once the leader goes.
        // Otherwise one of them remains, which is the 1 expected below.
        for (ShipController* mew : units().activeEnemyShips())
            if (isFighting && mew != leader.get()) sink(*mew);
        // Half her hull is what makes the leader break off.
        leader->setHitPoints(leader->ship.getMaxHp() / 2);
        run(2.5);
        EXPECT_EQ(units().activeEnemyShips().size(), isFighting ? 0u : 1u) << "she is on her way home";
        EXPECT_FALSE(isHostile(leader->faction(), flagship().faction())) << "and nobody fires at her";
        if (isFighting) {
            EXPECT_EQ(the<AlertUIController>().model.speech.text, script().getMissionStringRes("merc_escape"))
                << "she has the last word";
        }
        settle(isFighting, hull);
        run(0.5);
        EXPECT_TRUE(BattleEndService::isWon()) << "whatever he has answered, nothing is left to decide";
        // Stops at whichever comes first, the end or the new objective; the check on gameWillEnd()
        // below tells which. Only the first case, 0.5 with a fight, is above a quarter and gets
        // one.
        const bool isFought = waitFor(
            [this] { return state().gameWillEnd() || mission().objective == MissionObjective::DestroyShipsOnly; });
        EXPECT_TRUE(isFought);
        float hullBefore = 0;
        EXPECT_EQ(!state().gameWillEnd(), isFighting && hull > 0.25f) << "a wreck does not resist";
        if (!state().gameWillEnd()) {
            ASSERT_TRUE(awaitHelm());
            // Stays 0 when there is no fight, and the checks at the end use that to tell the cases
            // apart.
            hullBefore = flagship().currentHitPoints();
            // begin() has held off damage to the flagship. Without this her hull could not fall
            // below hullBefore in the fight.
            flagship().damageOff.clear();
            ShipController& cutter = *script().borderPatrolEnemyInstance();
            // Far more damage than engines and weapons should bear, yet the cutter must go on
            // steering and firing.
            cutter.onSubsystemDamageReceived({{SubsystemType::Engines, 999}, {SubsystemType::Weapons, 999}}, true);
            EXPECT_FALSE(cutter.steeringOff.held() || cutter.weaponsOff.held()) << "nobody stops her";
            cutter.setHitPoints(0);
            run(1);
            EXPECT_FALSE(state().gameDidEnd()) << "nobody sinks her";
            // Leaving must bring one of the three taunts and not the end of the battle.
            the<EscapeTimerUIController>().performEscape();
            run(0.5);
            EXPECT_TRUE(isTaunted()) << "and nobody gets away";
            EXPECT_FALSE(state().gameDidEnd());
        }
        ASSERT_TRUE(waitFor([this] { return state().gameWillEnd(); }, 200));
        run(1);
        EXPECT_TRUE(BattleView::current().displaysOff.held()) << "they do not come back for two seconds";
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
        EXPECT_EQ(the<ResultsUIController>().victoryTitleText, "title_mission_over");
        if (hullBefore > 0) {
            EXPECT_LT(flagship().currentHitPoints(), hullBefore);
            // Damage from this last fight is not scored. With 1000 at most and 500 before it, the
            // score may show up to 501, where 1 is for rounding.
            EXPECT_LE(state().score().playerDamage, flagship().ship.getMaxHp() - hullBefore + 1)
                << "what nobody can help costs no grade";
        }
        EXPECT_EQ(world.cameras.live(), the<BattleCameraService>().cutsceneVCam.get()) << "the last picture stays";
    }
}
