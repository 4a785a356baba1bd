/*
 * Tests how an NPC picks its target, where it sends its ship, when it refuses, gives up or backs
 * away, and how it turns. Most tests spawn a crewed raider with a behaviour made for the case, let
 * frames pass and read the order from the ShipMovementController, whose destination shows what the
 * NPC decided. Target choice is asked for directly, without running a frame. Where cases run in a
 * loop and share a scene, the ships of one round are usually destroyed so that they cannot sway
 * the next.
 */
#include "npc/npc_movement_controller.h"

#include "engine/math/random.h"
#include "npc/npc_targets.h"
#include "tests/npc/npc_fixture.h"

struct NpcMovementTest : NpcTest {
    NPCMovementController& pilot(const NPCBehavior& behavior, Vector3 place, Faction side = Faction::Enemy) {
        return crewed(side, record("enemy_raider"), behavior, place).require<NPCMovementController>();
    }
    /// Where it is sent first within so many seconds.
    std::optional<Vector3> firstOrder(NPCMovementController& npc, double seconds) {
        auto& engines = npc.require<ShipMovementController>();
        // Gives nothing when the time runs out, so a caller that takes the value at once also
        // demands that an order came. Time spent here counts on for later calls, and a ship
        // already under way yields its present destination.
        if (!game.runUntil([&] { return engines.isMoving(); }, seconds)) return {};
        return engines.destinationPoint();
    }
    static NPCBehavior keeping(float range) { return {.minTargetRange = range, .aggression = 1, .minRotation = 999}; }
};

TEST_F(NpcMovementTest, ChoosesAmongShipsBySideMoodAndFocus) {
    auto &hero = flagship({0, 0, -300}), &ally = crewed(Faction::Friendly, record("enemy_raider"), {}, {0, 0, -100});
    auto& moody = pilot({}, {});
    moody.setup({.aggression = 0});
    // This has to be asked before the comrade is spawned. At aggression 0 it looks to its own
    // side, and with nobody there it falls back on the other.
    EXPECT_EQ(moody.targetShipController(), &hero) << "alone on its side, it does not circle itself";
    auto& comrade = enemy(record("enemy_raider"), {0, 0, 200});
    struct Case {
        float aggression, focus;
        ShipController* wanted;
    };
    // Aggression picks the side and focus weighs the player within it. The flagship lies 300 away
    // and the ally 100, so {1, 1} takes the farther flagship, {1, 0} the nearer ally, and {0, 1}
    // the comrade on its own side.
    for (auto [aggression, focus, wanted] : {Case{1, 1, &hero}, {1, 0, &ally}, {0, 1, &comrade}}) {
        moody.setup({.aggression = aggression});
        moody.orders.playerPriority = focus;
        EXPECT_EQ(moody.targetShipController(), wanted) << aggression << " " << focus;
    }
    auto& escort = ally.require<NPCMovementController>();
    escort.setup({.aggression = 1});
    EXPECT_EQ(escort.targetShipController(), moody.get<ShipController>());
    // A ship named in the orders wins over the search: the comrade is 300 from the escort, while
    // the enemy it chose before is 100 away.
    escort.orders.ship = comrade;
    EXPECT_EQ(escort.targetShipController(), &comrade);
}

TEST_F(NpcMovementTest, ArrivesAlsoWhenItsTargetLiesHigher) {
    flagship({0, 10, 150});
    auto& npc = pilot(keeping(55), {});
    ASSERT_TRUE(firstOrder(npc, 1));
    bool hasArrived = false;
    // Subscribed once the first order is out, so that what is heard is the end of a move. A
    // flagship 10 higher must not keep that end from being reached.
    npc.require<ShipMovementController>().onMoveEnd.subscribe(npc, [&] { hasArrived = true; });
    EXPECT_TRUE(game.runUntil([&] { return hasArrived; }, 120));
}

TEST_F(NpcMovementTest, WeighsTheNearestPlaceAgainstItsShip) {
    auto& npc = pilot(keeping(55), {});
    // Without a ship or a place to go to there is no target, and this is a valid answer.
    EXPECT_EQ(npc.moveTarget(), nullptr);
    SceneObject &ship = flagship({100, 0, 0}).object(), &near = marker({50, 0, 0}), &far = marker({300, 0, 0});
    std::vector<SceneObject*> told;
    npc.onMoveTargetChanged.subscribe(npc, [&](SceneObject* target) { told.push_back(target); });
    struct Case {
        POIChoiceType type;
        float priority;
        std::vector<Handle<SceneObject>> places;
        SceneObject* wanted;
    };
    using enum POIChoiceType;
    // The ship lies 100 away, the places 50 and 300. Priority follows the number, taking the
    // nearest place at 1, past the empty handle, and the ship at 0. Distance takes the farther one
    // against the number: the ship over the place at 50, then the place at 300 over the ship.
    for (auto& [type, priority, places, wanted] : {Case{Priority, 1, {far, nullptr, near}, &near},
                                                   {Priority, 0, {near}, &ship},
                                                   {Distance, 1, {near}, &ship},
                                                   {Distance, 0, {far}, &far}}) {
        npc.orders = {.places = places, .placePriority = priority, .choice = type};
        EXPECT_EQ(npc.moveTarget(), wanted);
    }
    // Four questions make three reports, since the second and third both end at the ship and a
    // repeated answer is not announced.
    EXPECT_EQ(told, (std::vector{&near, &ship, &far}));
}

TEST_F(NpcMovementTest, TurnsFirstAndThenKeepsMovingAtItsRange) {
    flagship();
    auto& npc = pilot(NPCBehaviorProfile::getBehavior(BehaviorType::Skirmisher), {0, 0, 200});
    auto& engines = npc.require<ShipMovementController>();
    int orders = 0;
    engines.onMoveStart.subscribe(npc, [&] {
        ++orders;
        // The flagship stands at the origin, so the length of the destination is its distance from
        // the target. This is checked at every start of a move during the test.
        EXPECT_NEAR(length(engines.destinationPoint()), 55, 3);
    });
    runFor(3);
    // In the first three seconds it has turned but not been sent anywhere; turning comes before
    // the first move.
    EXPECT_EQ(orders, 0);
    EXPECT_GT(angleBetween(npc.transform().forward(), forward), 1);
    runFor(90);
    EXPECT_GE(orders, 4);
    EXPECT_LT(length(npc.transform().position()), 100);
}

TEST_F(NpcMovementTest, TheInertOneNeitherMovesNorTurns) {
    flagship({50, 0, 0});
    auto& npc = pilot(NPCBehaviorProfile::getBehavior(BehaviorType::None), {});
    // It has both a ship and a place to go to, so its stillness comes from its behaviour and not
    // from a lack of targets. The comparisons below are exact.
    npc.orders.places = {marker({0, 0, 100})};
    runFor(10);
    EXPECT_EQ(npc.transform().position(), Vector3());
    EXPECT_EQ(npc.transform().forward(), forward);
}

TEST_F(NpcMovementTest, RefusesPointsOutsideTheFieldOrNearTheLastOne) {
    struct Case {
        float placeAt, range;
        bool goes;
    };
    // Points lie at the range around the place. About the origin, 19.9 is too close and 20.1 far
    // enough, though the ship itself is 200 away. Around a place at 460 they lie 405 to 515 out
    // and none is taken; around 400 they begin at 345 and one is.
    for (auto [placeAt, range, goes] : {Case{0, 19.9f, false}, {0, 20.1f, true}, {460, 55, false}, {400, 55, true}}) {
        auto& npc = pilot(keeping(range), {0, 0, 200});
        npc.orders.places = {marker({placeAt, 0, 0})};
        EXPECT_EQ(firstOrder(npc, 3).has_value(), goes) << placeAt << " " << range;
        npc.object().destroy();
    }
}

TEST_F(NpcMovementTest, StaysInsideItsOwnBoundary) {
    flagship();
    auto& npc = pilot(keeping(55), {200, 0, 0});
    // Obstacle boxes block paths, hence the other layer for this one. Points 55 from the flagship
    // at the origin lie far from this box, so an order inside it shows that the boundary overrules
    // the range.
    npc.moveBoundary = box({200, 0, 100}, {40, 40, 40}, "Default");
    Vector3 point = firstOrder(npc, 1).value();
    EXPECT_TRUE(npc.moveBoundary->contains(point));
    EXPECT_EQ(point.y, 0);
}

TEST_F(NpcMovementTest, RunsIntoNobodyOnItsOwnSide) {
    enum Other { Meets, Rests, IsTheFlagship };
    for (Other other : {Meets, Rests, IsTheFlagship}) {
        SCOPED_TRACE(other);
        auto& one = pilot({}, {0, 0, -60}, Faction::Friendly).require<ShipController>();
        auto& two = other == IsTheFlagship ? flagship() : crewed(Faction::Friendly, record("enemy_raider"), {}, {});
        // The way from z -60 to 60 leads straight through the other ship at the origin. In the
        // first round that one also comes towards it; in the others it stays put.
        one.movementController()->moveTo({0, 0, 60});
        if (other == Meets) {
            two.transform().lookAt(one.transform().position());
            two.movementController()->moveTo({0, 0, -120});
        }
        EXPECT_TRUE(game.runUntil([&] { return !one.movementController()->isMoving(); }, 90));
        EXPECT_GT(one.transform().position().z, two.transform().position().z + 10) << "it is past him";
        for (ShipController* unit : {&one, &two}) {
            // Full hit points on both sides are the proof that they did not collide on the way.
            EXPECT_EQ(unit->currentHitPoints(), unit->ship.getMaxHp());
            // Both go, so that the next round finds the lane empty.
            unit->object().destroy();
        }
    }
}

TEST_F(NpcMovementTest, BacksAwayAfterThreeBlockedPaths) {
    struct Case {
        Faction side;
        const char* wall;
        bool isBlocked;
    };
    // The wall stands between the ship at z -200 and its place at the origin. Obstacles block a
    // friend, and friendly ships block an enemy, but friendly ships do not count as a wall for
    // their own side.
    for (auto [side, layer, isBlocked] : {Case{Faction::Friendly, "Obstacle", true},
                                          {Faction::Enemy, "FriendlyShip", true},
                                          {Faction::Friendly, "FriendlyShip", false}}) {
        auto& wall = box({0, 0, -150}, {300, 20, 5}, layer);
        auto& npc = pilot(keeping(55), {0, 0, -200}, side);
        npc.orders.places = {marker({})};
        EXPECT_EQ(firstOrder(npc, 10 / 60.0).has_value(), !isBlocked) << "two tries, " << layer;
        // Together 16 frames at most. Ten are enough for two refused tries, and the third has to
        // bring an order within the next six.
        Vector3 point = firstOrder(npc, 6 / 60.0).value();
        // Backing away is measured from the ship itself and leads behind it, below z -200. An open
        // path gives a point 55 from the marker instead.
        EXPECT_NEAR(distance(point, isBlocked ? Vector3{0, 0, -200} : Vector3()), 55, 0.1);
        EXPECT_EQ(point.z < -200, isBlocked);
        npc.object().destroy();
        wall.object().destroy();
    }
}

TEST_F(NpcMovementTest, GivesUpAMoveThatHasRunStraightForLong) {
    auto& npc = pilot(keeping(0), {0, 0, -300});
    auto& engines = npc.require<ShipMovementController>();
    // The order goes straight to the engines, as there is nothing here that the NPC would steer
    // for. Flying straight on, it is stopped between 7 and 8 seconds after the start.
    engines.moveTo({0, 0, 300});
    runFor(7);
    EXPECT_TRUE(engines.isMoving());
    runFor(1);
    EXPECT_FALSE(engines.isMoving());

    // The ship has been flying along z and must now turn towards x. The same 8 seconds pass
    // without a stop, because a changed heading counts as progress.
    engines.moveTo({300, 0, 0});
    runFor(8);
    EXPECT_TRUE(engines.isMoving()) << "it has turned since the last look";
}

TEST_F(NpcMovementTest, ATurnIsForgottenWhenSomebodyElseHasSteered) {
    flagship({0, 0, -100});
    // The long intervals keep moves out of this test, so what changes the heading is a turn.
    auto& npc = pilot({.aggression = 1, .minMoveInterval = 99, .maxMoveInterval = 99, .rotateMoveRatio = 1}, {});
    runFor(3);
    const Vector3 turning = npc.transform().forward();
    EXPECT_GT(angleBetween(turning, forward), 1);
    {
        // The inner braces matter: the hold ends with them, after half a second. The turn that was
        // under way must not be resumed afterwards, or the heading would drift from the one noted
        // above.
        Hold helm(npc.require<ShipController>().steeringOff);
        runFor(0.5);
    }
    runFor(1);
    EXPECT_LT(angleBetween(turning, npc.transform().forward()), 0.1f);
}

TEST_F(NpcMovementTest, ThePlayersTargetHurriesAndComesToHisHeight) {
    Random::seed(1);  // a place behind the flagship would have to be drawn again
    flagship({0, 0.2f, 0});
    NPCBehavior slow = keeping(55);
    slow.minMoveInterval = slow.maxMoveInterval = 5;
    // Both start 200 from the flagship with the same intervals and differ just in who is the
    // player's target.
    auto &hurried = pilot(slow, {200, 0, 0}), &calm = pilot(slow, {-200, 0, 0});
    PlayerCommand::current().setTarget(&hurried.object());
    EXPECT_FALSE(firstOrder(hurried, 1.9));
    EXPECT_TRUE(firstOrder(hurried, 2.5));
    // At most 1.9 + 2.5 + 0.1 = 4.5 seconds have passed, less than the interval of 5, so the calm
    // one must still be waiting while the hurried one is already on its way.
    EXPECT_FALSE(firstOrder(calm, 0.1));

    auto &level = pilot(keeping(0), {0, 0, 200}), &other = pilot(keeping(0), {0, 0, -200});
    PlayerCommand::current().setTarget(&level.object());
    runFor(2);
    // The height comes from the flagship at 0.2. The ship that is not targeted stays at exactly 0.
    EXPECT_NEAR(level.transform().position().y, 0.2, 0.02);
    EXPECT_EQ(other.transform().position().y, 0);
}

TEST_F(NpcMovementTest, APlatformTurnsToItsTargetWhereItStands) {
    auto& target = flagship({100, 0, 0});
    auto& platform = ShipSpawnService::spawnUnit(Faction::Enemy, *Ship::named("enemy_platform_gun"), {}, {});
    platform.setNpcEnabled(platform, true);
    for (float side : {1.f, -1.f}) {
        target.transform().setPosition({100 * side, 0, 60});
        runFor(20);
        // A cosine of 0.98 allows about 11 degrees of error. Going from one side to the other
        // takes a turn of roughly 118 degrees.
        EXPECT_GT(dot(platform.transform().forward(), normalized(target.transform().position())), 0.98f) << side;
        EXPECT_EQ(platform.transform().position(), Vector3());
    }
}

TEST_F(NpcMovementTest, ASquadronLooksFromWhereItIsAndNotForItsOwn) {
    auto &near = crewed(Faction::Enemy, record("enemy_raider"), {}, {0, 0, 100}),
         &far = crewed(Faction::Enemy, record("enemy_raider"), {}, {0, 0, 200});
    auto& carrier = crewed(Faction::Friendly, record("enemy_raider"), {}, {300, 0, 0});
    // The search starts from a bare position and not from a ship, which puts the near enemy 10
    // away and the far one 110.
    NPCTargets::Seeker squadron(false, {0, 0, 90});
    squadron.home = &carrier;
    EXPECT_EQ(NPCTargets::getClosestShipAsTarget(squadron, 1, 1), &near);
    squadron.exclude = {&near};
    EXPECT_EQ(NPCTargets::getClosestShipAsTarget(squadron, 1, 1), &far);
    squadron.exclude = {&near, &far};
    // With both enemies excluded nobody hostile is left, and the answer is its own home, not null.
    EXPECT_EQ(NPCTargets::getClosestShipAsTarget(squadron, 1, 1), &carrier);
}
