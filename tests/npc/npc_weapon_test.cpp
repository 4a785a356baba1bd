/*
 * Tests when an NPC fires, at what, with which missile and how many at once. The gunner helper
 * sets up an enemy whose launches are written to a shared list with time, kind, target point and
 * followed object, and the tests compare this record with the timing they expect. Times add up
 * within a test, and the first shot comes about five seconds after the weapons are switched on, so
 * many tests let that delay pass first. Interceptors against the player's missiles are covered
 * too, and so is the choice of the target ship.
 */
#include <set>

#include "combat/battle_view.h"
#include "engine/drawing/ring_renderer.h"
#include "npc/npc_weapon_controller.h"
#include "tests/npc/npc_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

struct NpcWeaponTest : NpcTest {
    /// An enemy that lies still, with missiles of two kinds that reload in 3 seconds. It has had its first frame.
    NPCWeaponController& gunner(const NPCBehavior& behavior, int rounds = 100, Vector3 place = {0, 0, 100}) {
        Ship ship = record("enemy_raider", 1e6f);
        ship.ammoLoadout["enemy_missile_standard"] = {.ammoCount = rounds, .index = 0};
        ship.ammoLoadout["enemy_missile_fast"] = {.ammoCount = rounds, .index = 1};
        auto& npc = crewed(Faction::Enemy, ship, behavior, place).require<NPCWeaponController>();
        // Every launch passes through here. Interceptors are recorded as well and differ by their
        // kind.
        npc.onProjectileFired.subscribe(npc, [this](ProjectileController& missile) {
            shots.push_back({game.clock.gameSeconds, missile.projectile.prefabName, missile.targetPoint(),
                             missile.targetTransform});
        });
        game.runFrames(1);
        // Must follow the first frame, as it changes the magazines the controller holds by then.
        // Clearing the list afterwards keeps shots of an earlier gunner out of the count.
        for (WeaponMagazine& magazine : npc.magazines) magazine.projectile.reloadTime = 3;
        shots.clear();
        return npc;
    }
    static NPCBehavior attacking(int volley = 1) {
        return {.maxOrvikCount = volley, .aggression = 1, .minRotation = 999};
    }

    struct Shot {
        // Shots of one volley leave in the same frame and carry the same time, which makes it
        // usable as a key.
        double time;
        std::string kind;
        Vector3 point;
        Handle<SceneObject> follows;
    };
    std::vector<Shot> shots;
};

TEST_F(NpcWeaponTest, WaitsItsWholeDelayEachTimeItIsSwitchedOn) {
    flagship();
    auto& npc = gunner(attacking());
    runFor(4);
    npc.setEnabled(false);
    runFor(4);
    npc.setEnabled(true);
    // If the 4 seconds before the switch still counted, it would have fired during this wait. It
    // stays silent at 4.9 and fires by 5.1, so the delay began anew.
    runFor(4.9);
    EXPECT_TRUE(shots.empty());
    runFor(0.2);
    EXPECT_EQ(shots.size(), 1u);
    {
        // Ten seconds are far longer than the reload of 3, yet the wait of five seconds starts
        // over once the hold is released at the brace.
        Hold jammed(npc.ship()->weaponsOff);
        runFor(10);
    }
    runFor(4.9);
    EXPECT_EQ(shots.size(), 1u) << "also after its weapons were out";
    runFor(0.2);
    EXPECT_EQ(shots.size(), 2u);
}

TEST_F(NpcWeaponTest, ReloadsWithItsOwnDelayButGainsAtMostASecond) {
    flagship();
    // The pause is the reload of 3 seconds plus the delay, but a negative delay takes off one
    // second at most: 3 + 5 = 8 and 3 - 0.5 = 2.5, while -2 gives 2 and not 1.
    for (auto [delay, pause] : {std::pair{0.f, 3.0}, {5, 8}, {-0.5f, 2.5}, {-2, 2}}) {
        NPCBehavior behavior = attacking();
        behavior.minFireDelay = delay;
        auto& npc = gunner(behavior);
        ASSERT_TRUE(game.runUntil([&] { return shots.size() == 2; }, 20));
        EXPECT_NEAR(shots[1].time - shots[0].time, pause, 0.04) << delay;
        npc.object().destroy();
    }
}

TEST_F(NpcWeaponTest, AVolleyLeavesAtOnceWithTheSpreadOfItsBehaviour) {
    flagship();
    NPCBehavior behavior = attacking(2);
    behavior.targetVariance = {10, 20};
    // The volley of 2 times this multiplier gives the upper end of the draw, 4.
    gunner(behavior).maxOrvikMultiplier = 2;
    runFor(120);
    std::map<double, int> volleys;
    for (const Shot& shot : shots) {
        ++volleys[shot.time];
        EXPECT_GT(shot.point.x * shot.point.z, 0) << "to the same side on both axes";
        // The flagship lies at the origin, so the point is the offset itself. Between 10 and 20
        // either way means 15 give or take 5, with a little room for rounding.
        EXPECT_NEAR(std::abs(shot.point.x), 15, 5.01);
    }
    std::set<int> sizes;
    for (auto [time, size] : volleys) sizes.insert(size);
    EXPECT_EQ(sizes, (std::set{2, 3, 4})) << "a draw from 1 to 4 is rounded up";
}

TEST_F(NpcWeaponTest, HoldsItsFireOutOfRangeAndShowsHowFarThatIs) {
    auto& prey = flagship();
    NPCBehavior behavior = attacking();
    behavior.rangeMultiplier = 0.5f;
    auto& npc = gunner(behavior);
    // The reach is 150 * 0.5 = 75, which is also the ring's radius. The flagship is 100 away, so
    // the gunner holds its fire.
    for (WeaponMagazine& magazine : npc.magazines) magazine.projectile.range = 150;
    npc.attackRangeVisualized = true;
    runFor(6);
    EXPECT_TRUE(shots.empty());
    Handle<RingRenderer> ring = npc.object().at("mslRing")->get<RingRenderer>();
    EXPECT_EQ(ring->radius, 75);
    EXPECT_EQ(ring->colour, npc.inactiveColor);

    // Now 70 away and within the 75. The shot comes in the very next frame, because the starting
    // delay has passed and the attempts out of range did not set the reload going.
    prey.transform().setPosition({0, 0, 30});
    game.runFrames(1);
    EXPECT_EQ(shots.size(), 1u) << "a refused shot costs no reload";
    EXPECT_EQ(ring->colour, npc.activeColor);

    // At 400 it is far out of reach. Ignoring ranges lets the gunner fire as soon as the 3 seconds
    // of reload are over, and takes the ring away.
    prey.transform().setPosition({0, 0, -300});
    npc.ignoreWeaponRanges = true;
    runFor(3.1);
    EXPECT_EQ(shots.size(), 2u);
    EXPECT_FALSE(ring);

    npc.ignoreWeaponRanges = false;
    game.runFrames(1);
    // The earlier ring is gone, so its handle stays empty and the new one has to be looked up.
    ring = npc.object().at("mslRing")->get<RingRenderer>();
    npc.setEnabled(false);
    EXPECT_FALSE(ring) << "she has given up";
}

TEST_F(NpcWeaponTest, AnAllyWhoCanAimAheadDoesSoAtThePlayersTarget) {
    flagship();
    auto& prey = enemy(record("enemy_raider", 1e6f), {-90, 0, 90});
    // Turned towards x beforehand, so that it flies along x from the start and any aiming ahead
    // shows in x alone.
    prey.transform().setRotation(fromAngles({0, 90, 0}));
    prey.movementController()->moveTo({900, 0, 90});
    Ship ship = record("friendly_corvette", 1e6f);
    ship.ammoLoadout["friendly_missile_standard"] = {.ammoCount = 100, .index = 0};
    float ahead = 0;
    for (bool canAimbot : {true, false}) {
        const NPCBehavior behavior{.maxOrvikCount = 1, .canAimbot = canAimbot, .aggression = 1, .minRotation = 999};
        // Two corvettes, one on either side of the flagship, differ just in whether they may aim
        // ahead. The flag is captured by value because the loop variable is gone when the missiles
        // fly.
        crewed(Faction::Friendly, ship, behavior, {canAimbot ? 20.f : -20.f, 0, 0})
            .require<NPCWeaponController>()
            .onProjectileFired.subscribe(mission->object(), [&, canAimbot](ProjectileController& missile) {
                const float lead = missile.targetPoint().x - prey.transform().position().x;
                if (canAimbot) ahead = lead;
                else EXPECT_NEAR(lead, 0, 0.1f);
            });
    }
    auto& command = PlayerCommand::current();
    command.setTarget(nullptr);
    Hold full(BattleView::current().fullMapInfo);
    runFor(10);
    EXPECT_NEAR(ahead, 0, 0.1f) << "nobody shows him where";
    // The same gunner now leads its shots by more than 5. The other one must go on aiming at the
    // ship's present place in both halves.
    command.setTarget(&prey.object());
    runFor(10);
    EXPECT_GT(ahead, 5);
}

TEST_F(NpcWeaponTest, SpentKindsDropOutUntilTheyAreFilledAgain) {
    flagship();
    auto& npc = gunner(attacking(), 2);
    // Makes the standard missile the one chosen while it lasts. The 30 seconds then use up both of
    // those before the two fast ones.
    npc.magazines[0].projectile.fireFrequency = 1;
    runFor(30);
    npc.setupWeaponPrefabs();
    // Fitting out reads the rounds left in the ship's loadout, and these went down with every
    // shot. Otherwise calling it again would be a free refill.
    EXPECT_EQ(npc.currentTotalAmmoCount(), 0) << "fitted out anew, it has no more than before";
    for (auto& [name, item] : npc.ship()->ship.ammoLoadout) item.ammoCount = 2;
    npc.setupWeaponPrefabs();
    // Set once more since fitting out makes the magazines anew. A single shot follows within the
    // 0.1 seconds, which is the fifth and last entry below.
    for (WeaponMagazine& magazine : npc.magazines) magazine.projectile.fireFrequency = 1;
    runFor(0.1);
    std::string kinds;
    for (const Shot& shot : shots) kinds += shot.kind.substr(shot.kind.rfind('_'));
    EXPECT_EQ(kinds, "_standard_standard_fast_fast_standard");
}

TEST_F(NpcWeaponTest, SendsOneFreeInterceptorAtEachOfThePlayersMissiles) {
    auto &hero = flagship(), &ally = crewed(Faction::Friendly, record("enemy_raider"), {}, {50, 0, 0});
    auto& npc = gunner({.minRotation = 999});
    runFor(5);
    auto hover = [&](ShipController& owner, Vector3 place) -> SceneObject& {
        Projectile still = *Projectile::named("enemy_missile_standard");
        // Without speed and with a long life the missile hangs where it was put and remains a
        // target for the whole test.
        still.initialSpeed = still.maxSpeed = 0;
        still.maxLifeTime = still.maxHitPoints = 1000;
        return WeaponSpawnController::current()
            .spawnProjectile({.projectile = still, .owner = owner, .from = place})
            .object();
    };
    // The ally's missile is the closest at 20, yet it draws no interceptor: it does not belong to
    // the player.
    hover(ally, {0, 0, 80});
    // The far one is launched first and still answered second, so the order goes by distance, 60
    // before 90, and not by age.
    Handle<SceneObject> far = hover(hero, {-90, 0, 100}), near = hover(hero, {60, 0, 100});
    runFor(15);
    // In 15 seconds there would be time for more. Two shots mean that a missile already being
    // answered gets no second interceptor.
    ASSERT_EQ(shots.size(), 2u);
    EXPECT_EQ(shots[0].kind, "enemy_missile_interceptor");
    EXPECT_EQ(shots[0].follows.number(), near.number());
    EXPECT_EQ(shots[1].follows.number(), far.number());
    // Both magazines still hold their 100 rounds: interceptors do not draw on them.
    EXPECT_EQ(npc.currentTotalAmmoCount(), 200);
}

TEST_F(NpcWeaponTest, ItsInterceptorsWeaveAndMeetWhatFliesAtItsShip) {
    auto& hero = flagship({-50, 0, -100});
    // No rounds at all, and still it can intercept.
    gunner({.aggression = 0, .minRotation = 999}, 0, {});
    runFor(6);
    constexpr int launched = 10;
    int met = 0;
    for (int i = 0; i < launched; ++i) {
        // Starts run from x -90 to 0, each heading for the gunner at the origin, so the approach
        // differs from round to round.
        const Vector3 from{float(i * 10 - 90), 0, -100};
        Handle torpedo(WeaponSpawnController::current().spawnProjectile(
            {.projectile = *Projectile::named("player_missile_torpedo"),
             .owner = hero,
             .from = from,
             .heading = looking(-from),
             .targetPoint = Vector3()}));
        // Counts a torpedo that is gone or has lost hit points within 5 seconds. The handle is
        // tested first, as the torpedo may no longer exist.
        met += game.runUntil([&] { return !torpedo || torpedo->currentHitPoints() < torpedo->projectile.maxHitPoints; },
                             5);
        // A survivor is removed so that the next round has one target, and the pause of 4 seconds
        // outlasts the reload of 3.
        if (torpedo) torpedo->object().destroy();
        runFor(4);
    }
    EXPECT_EQ(shots.size(), size_t(launched));
    // Integer division: 10 * 2 / 3 is 6, so six of ten have to be met.
    EXPECT_GE(met, launched * 2 / 3);
}

TEST_F(NpcWeaponTest, KeepsItsTargetForTenSecondsUnlessItDies) {
    auto &hero = flagship({0, 0, -200}), &ally = crewed(Faction::Friendly, record("enemy_raider"), {}, {});
    auto& npc = gunner(attacking(), 0);
    std::vector<ShipController*> told;
    // Subscribed after the first frame; a first choice of the hero would appear in the list if it
    // were made later, so the list below shows that it was not.
    npc.onTargetChanged.subscribe(npc, [&](ShipController* unit) { told.push_back(unit); });
    runFor(6);
    EXPECT_EQ(npc.targetShip(), &hero);
    npc.playerFocusPriority = 0;
    // At 14 seconds it still keeps the flagship, although the ally is nearer and the focus on the
    // player has been gone since 6. The switch comes within the next 2 seconds.
    runFor(8);
    EXPECT_EQ(npc.targetShip(), &hero);
    runFor(2);
    ally.setHitPoints(0);
    game.runFrames(1);
    // The ally was chosen when the time was up. Its death sends the gunner back to the flagship in
    // the next frame, without waiting out another term.
    EXPECT_EQ(told, (std::vector{&ally, &hero}));

    npc.ship()->setFaction(Faction::Friendly);
    // No frame has run since the change of sides, so the getter itself refuses a target that is
    // now a friend. Two frames later there is still nobody hostile to pick.
    EXPECT_EQ(npc.targetShip(), nullptr) << "it has changed sides";
    game.runFrames(2);
    EXPECT_EQ(npc.targetShip(), nullptr);
}
