/*
 * Plays mission "e1m5", in which a ship under the player's protection is struck, repaired and then
 * hunted by enemies in disguise. The start of the hunt is recognised by the leader's behaviors
 * being switched on. Until then the story directs the attack, and the tests check that strong
 * turrets cannot prevent its first blow. Losing the protected ship means defeat before the hunt as
 * well as during it.
 */
#include "campaign/e1m5/e1m5_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "npc/npc_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "tests/campaign/campaign_fixture.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/turrets/turret_controller.h"

struct E1M5Test : CampaignTest {
    E1M5Controller& script() { return the<E1M5Controller>(); }
    /// Until the Snuffers have come, with a Reader who survives anything.
    void beginSafely(bool isReader = true) {
        begin("e1m5", isReader);
        ASSERT_TRUE(waitFor([this] { return script().enemies().size() == 2; })) << "one more on Hard";
        // The wait for the hunt may take 300 seconds; without this she could be sunk before it
        // starts.
        script().vip()->damageOff.hold(world.scene());
    }
    // Takes the first of the enemies, so it may be called only once they have come.
    ShipController& leader() { return *Handle<ShipController>(script().enemies().front()); }
    // Adds up all kinds of ammunition, so it makes no difference which of them a salvo uses.
    int missilesLeft() {
        int count = 0;
        for (auto& [kind, ammo] : leader().ship.ammoLoadout) count += ammo.ammoCount;
        return count;
    }
    bool isKnownAsEnemy() { return std::ranges::count(units().units(Faction::Enemy), &leader()) > 0; }
    // Asks for exactly one pointer, so a second one at the same ship fails just as a missing one
    // does.
    bool isPointedAt() {
        return std::ranges::count(the<EnemyShipPointerController>().model.pointers, Handle(leader().object()),
                                  &Pointer::target) == 1;
    }
    void sinkSnuffers() {
        for (auto unit : script().enemies())
            if (unit) {
                // The hold on damage is lifted first, so that nothing stands in the way of the
                // hull going to zero.
                unit->damageOff.clear();
                unit->setHitPoints(0);
            }
    }
};

TEST_F(E1M5Test, SheIsMendedUnderFireAndThenHunted) {
    for (bool isReader : {true, false}) {
        SCOPED_TRACE(isReader);
        beginSafely(isReader);
        // With a maximum of 1, the loss of a single point brings her engines to a stop.
        EXPECT_EQ(script().vip()->subsystemsController()->of(SubsystemType::Engines).max, 1);
        EXPECT_FALSE(isKnownAsEnemy());
        const int missiles = missilesLeft();
        ASSERT_TRUE(waitFor([this] { return leader().behaviorsEnabled(); }, 300));
        // At least 8 must have been fired: a leader who began with 20 may have 12 left at most.
        EXPECT_LE(missilesLeft(), missiles - 8) << "the first blow and a salvo, of whatever kind is left";
        EXPECT_FALSE(leader().damageOff.held());
        EXPECT_EQ(leader().require<NPCMovementController>().targetShipController(), script().vip());
        // His disguise has to fail somewhere between 105 and 95. The near distance comes first, so
        // the second round also shows that he is hidden again when she draws back.
        for (auto [distance, isSeen] : {std::pair(95.f, true), {105.f, false}}) {
            putFlagship(leader().transform().position() + Vector3(0, 0, -distance));
            run(0.25);
            EXPECT_EQ(isKnownAsEnemy(), isSeen) << distance;
            EXPECT_TRUE(isPointedAt()) << "also in disguise: " << distance;
        }
        ASSERT_TRUE(waitFor(
            [this] {
                // Part of the poll, so that enemies who join later are sunk as well.
                sinkSnuffers();
                return state().gameDidEnd();
            },
            300));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Victory);
    }
}

TEST_F(E1M5Test, TheBestGunsDoNotShootDownTheBlowThatTheStoryTells) {
    begin("e1m5");
    ASSERT_TRUE(waitFor([this] { return script().vip() && !script().enemies().empty(); }));
    // Turrets this strong would bring down an ordinary missile long before it arrives, which is
    // the case the story has to withstand.
    for (auto* gun : flagship().object().allInChildren<TurretController>(Which::All)) gun->dmgMultiplier = 100;
    bool isHit = false;
    // Subscribed before the wait, so the blow cannot pass unnoticed. Stopped engines alone would
    // not prove that she was hit.
    script().vip()->onDamageReceived.subscribe(world.scene(), [&](const ShipDamageResult&) { isHit = true; });
    const auto& engine = script().vip()->subsystemsController()->of(SubsystemType::Engines);
    ASSERT_TRUE(waitFor([&] { return engine.current <= 0; }));
    EXPECT_TRUE(isHit);
}

TEST_F(E1M5Test, IsLostWithHerAtAnyTime) {
    for (bool isHunted : {false, true}) {
        SCOPED_TRACE(isHunted);
        // The first round leaves her as the mission makes her and loses her before the hunt, the
        // second after it has begun.
        isHunted ? beginSafely() : begin("e1m5");
        ASSERT_TRUE(waitFor([&] { return script().vip() && isPlayerInputEnabled(); }));
        if (isHunted) ASSERT_TRUE(waitFor([this] { return leader().behaviorsEnabled(); }, 300));
        run(1);
        script().vip()->setHitPoints(0);
        run(1);
        // The objectives have to go within a second of her loss, well before the battle itself
        // ends.
        EXPECT_TRUE(the<ObjectiveUIController>().data().empty()) << "nothing is left to protect";
        ASSERT_TRUE(waitFor([this] { return state().gameDidEnd(); }, 30));
        EXPECT_EQ(state().battleEndResult(), BattleEndResult::Defeat);
    }
}
