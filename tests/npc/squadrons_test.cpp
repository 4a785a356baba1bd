#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/npc_fighter_group_controller.h"
#include "npc/squadrons/npc_ship_carrier_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "tests/npc/npc_fixture.h"
#include "weapons/target_scan.h"
#include "weapons/turret_controller.h"

struct SquadronTest : NpcTest {
    FighterGroupController& squadron(const std::string& kind, Vector3 place, Faction side = Faction::Friendly,
                                     int count = 0) {
        FighterGroupController& group = FighterGroupController::create({.kind = kind,
                                                                        .faction = side,
                                                                        .isPlayerOwned = side == Faction::Friendly,
                                                                        .place = place,
                                                                        .count = count});
        FighterGroups::current().add(group);
        return group;
    }
    FighterGroups& groups = FighterGroups::current();
};

TEST_F(SquadronTest, FliesInFormationAndTellsWhenItHasArrived) {
    FighterGroupController& swifts = squadron("interceptor", {});
    ASSERT_EQ(swifts.fighters().size(), 5);
    int arrivals = 0;
    swifts.onMoveEnd.subscribe(*units, [&] { ++arrivals; });
    swifts.moveTo({0, 0, 150});
    run(4);
    EXPECT_GT(swifts.middle().z, 40);
    EXPECT_EQ(arrivals, 0);
    run(8);
    EXPECT_EQ(arrivals, 1);
    run(3);
    const auto craft = swifts.fighters();
    for (size_t i = 0; i < craft.size(); ++i) {
        EXPECT_LT(distance(craft[i]->transform().position(), {0, 0, 150}), 14);
        for (size_t j = 0; j < i; ++j)
            EXPECT_GT(distance(craft[i]->transform().position(), craft[j]->transform().position()), 4);
    }
    EXPECT_TRUE(swifts.isIdle());
}

TEST_F(SquadronTest, FightsWhoComesNearAndNeverFliesThroughHulls) {
    FighterGroupController& swifts = squadron("interceptor", {0, 0, -60});
    ShipController& hawk = enemy(*Ship::named("enemy_hawk"), {});
    hawk.turretsOff.hold(*units);
    const float before = hawk.currentHitPoints();
    SquadronUnit& unit = swifts.require<SquadronUnit>();
    EXPECT_EQ(unit.targetAt({0, 0, -14}), &hawk.object());
    EXPECT_EQ(unit.targetAt({0, 0, -16}), nullptr);
    swifts.moveTo({0, 0, 5});
    EXPECT_TRUE(swifts.isOrderedToAttack());
    EXPECT_EQ(swifts.currentStance(), UnitStance::Aggressive);
    int inside = 0;
    float farthest = 0;
    for (int frame = 0; frame < 30 * 60; ++frame) {
        run(1 / 60.0);
        const Hitbox hull = Hitbox::of(hawk);
        for (FighterController* craft : swifts.fighters()) {
            inside += hull.distanceTo(craft->transform().position()) == 0;
            farthest = std::max(farthest, length(craft->transform().position()));
        }
    }
    EXPECT_EQ(inside, 0);
    EXPECT_LT(farthest, 150);
    EXPECT_LT(hawk.currentHitPoints(), before);
    EXPECT_LT(swifts.totalAmmo(), swifts.maxAmmo());
}

TEST_F(SquadronTest, ACarrierLaunchesItAndTakesItHome) {
    Ship proteus = *Ship::named("player_proteus");
    proteus.maxForwardSpeed = 0;
    auto& carrier = player(proteus).require<ShipCarrierController>();
    run(0.1);
    EXPECT_EQ(carrier.squadronsRemaining, 10);
    FighterGroupController* storks = carrier.launchSquadron("bomber");
    ASSERT_TRUE(storks);
    EXPECT_EQ(carrier.squadronsRemaining, 9);
    Handle<FighterGroupController> launched;
    carrier.onSquadronLaunched.subscribe(*units, [&](FighterGroupController& group) { launched = group; });
    run(2.4);
    EXPECT_FALSE(launched);
    EXPECT_TRUE(storks->leaderFighter()->unit().damageOff.held());
    run(0.2);
    ASSERT_EQ(launched.get(), storks);
    EXPECT_FALSE(storks->leaderFighter()->unit().damageOff.held());
    EXPECT_EQ(storks->guarded(), &carrier.object());

    storks->moveTo({0, 0, 120});
    run(8);
    EXPECT_GT(storks->middle().z, 80);
    storks->startDocking();
    EXPECT_TRUE(game.runUntil([&] { return !launched; }, 30));
    EXPECT_EQ(carrier.squadronsRemaining, 10);
    EXPECT_TRUE(groups.ofPlayer().empty());
}
