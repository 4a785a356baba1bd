/*
 * Plays mission "e1m4", a fight for capture zones in which both sides live on tickets. The tests
 * rarely wait for tickets to run out: they take what a side has left and watch how the battle
 * closes. For the enemy this leads to a last phase that is won when his ships are sunk or have
 * left, for the player to defeat. Some tests depend on whether the first ships are still coming
 * down or already on the ice.
 */
#include "campaign/e1m4/e1m4_controller.h"

#include "battle_ui/overlays/alert_ui_controller.h"
#include "engine/drawing/model_renderer.h"
#include "foundation/defaults_service.h"
#include "missions/generated/zone_tickets.h"
#include "ships/flight/ship_arrival.h"
#include "tests/campaign/campaign_fixture.h"

struct E1M4Test : CampaignTest {
    /// Seconds after which the first of them are on the ice.
    static constexpr double landing = 21;
    E1M4Controller& script() { return the<E1M4Controller>(); }
    /// Until the first of them come for the buoys.
    void fight(bool isReader = true) {
        begin("e1m4", isReader);
        ASSERT_TRUE(waitFor([this] { return units().hasActiveEnemyShips(); }));
    }
    // Takes exactly what is left, so the enemy stands at zero whatever the fight has used up so
    // far.
    void useUpTheirAllowance() { script().tickets().take(Faction::Enemy, script().tickets().left(Faction::Enemy)); }
    // Goes by the model's name and skips inactive objects, so a buoy that is only hidden does not
    // count.
    int buoysOnIce() {
        return int(std::ranges::count_if(world.scene().all<ModelRenderer>(), [](const ModelRenderer* shape) {
            return shape->model == "zone_buoy" && shape->object().active();
        }));
    }
    // The first gun stands for all of them.
    Faction gunsOf() { return script().platforms().front()->faction(); }
};

TEST_F(E1M4Test, TheFirstBuoyCommandsTheGunsAndTheLastShipEndsIt) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        fight(isReader);
        // A set keeps one entry for each name, so 3 means three different kinds, however many guns
        // there are.
        std::set<std::string> kinds;
        for (auto gun : script().platforms()) kinds.insert(gun->ship.display.nameOrUnknown());
        EXPECT_EQ(kinds.size(), 3u);
        EXPECT_EQ(gunsOf(), Faction::Neutral);
        for (const ShipController* moored : units().activeEnemyShips())
            EXPECT_NE(moored->ship.display.nameOrUnknown().find("MFS "), std::string::npos);
        // The guns are still neutral here; holding zone "A" is what brings them over.
        putFlagship(script().captureZones->at("A")->transform.position());
        ASSERT_TRUE(waitFor([this] { return gunsOf() == Faction::Friendly; }));
        EXPECT_TRUE(script().house->active());
        useUpTheirAllowance();
        ASSERT_TRUE(waitFor([this] { return script().didSetupEnemyAlternateDefeat(); }));
        EXPECT_EQ(buoysOnIce(), 3) << "what was fought for";
        ASSERT_TRUE(waitFor(
            [this] {
                // Sinks at every poll, because ships may still arrive after the first ones are
                // gone; the battle ends only when the last is dealt with.
                sinkEnemies();
                return state().gameDidEnd();
            },
            240));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
        EXPECT_TRUE(script().lastWreck->active());
        // The house stood when the zone was taken, so its absence now is a change made by the
        // ending.
        EXPECT_FALSE(script().house->active());
    }
}

TEST_F(E1M4Test, NobodyIsToldToHoldOutOnClearIce) {
    fight();
    // Lets the first ships land before the tickets go; the next test takes them while a ship is
    // still in the air.
    run(landing);
    useUpTheirAllowance();
    // A reference, so the checks below see the alert change; a copy would keep showing the order.
    const AlertModel& alerts = the<AlertUIController>().model;
    const std::string order = DefaultsService::getDefaultString("e1m4_reinforcements_objective");
    ASSERT_TRUE(waitFor([&] { return alerts.isQuickShown && alerts.quickText == order; }));
    sinkEnemies();
    run(0.25);
    EXPECT_FALSE(alerts.isQuickShown);
}

TEST_F(E1M4Test, WhoIsStillComingDownLeavesFromWhereHeLands) {
    fight();
    // Picked before it has landed: taking the tickets now must not keep it from coming down, and
    // it has to do so within 150 of the centre.
    const ShipController& last = *units().activeEnemyShips().front();
    useUpTheirAllowance();
    ASSERT_TRUE(waitFor([&] { return last.require<ShipArrival>().landings > 0; }, landing));
    EXPECT_LT(length(last.transform().position()), 150);
}

TEST_F(E1M4Test, WhoeverLetsThemGoNeedNotWait) {
    fight(false);
    // With her turrets silent the player sinks nobody, so the victory has to come from the enemies
    // leaving.
    flagship().turretsOff.hold(world.scene());
    run(landing);
    useUpTheirAllowance();
    EXPECT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 40));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
}

TEST_F(E1M4Test, IsLostWithTheLastTicket) {
    fight();
    script().tickets().take(Faction::Friendly, script().tickets().left(Faction::Friendly));
    ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }));
    EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    // The defeat is already settled, so there must be no way left to escape into one.
    EXPECT_FALSE(BattleEndService::escapeAsDefeat()) << "nobody is asked to leave";
}
