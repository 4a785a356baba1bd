/*
 * Brings one visitor into an elimination battle by its modifier and checks how he trades, fights,
 * speaks and leaves. A test calls begin, waits in await until the guest exists and can be hailed,
 * and then uses hail, which flies up to him, taps the button and pages on to the first answers, so
 * that choose can pick one. The merchant comes only after victory is enabled, so
 * merchantAfterVictory does that between the two waits. Since begin starts a new battle,
 * encounters and guests have to be looked up again after it.
 */
#include "battle/field/pickup_controller.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/marks/guest_sign.h"
#include "battle_ui/marks/world_signs_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "combat/battle_environment_service.h"
#include "combat/cutscene.h"
#include "foundation/records/reward.h"
#include "missions/encounters/armed_transport_encounter.h"
#include "missions/encounters/mercenary_encounter.h"
#include "missions/encounters/merchant_encounter.h"
#include "missions/generated/elimination_mission_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/damage.h"
#include "tests/missions/generated_fixture.h"
#include "weapons/provoke_faction_changer.h"
#include "weapons/weapon_disguise_controller.h"

struct EncountersTest : GeneratedFixture {
    // Hailing goes through the painted interface and its buttons, so it must be open before a
    // battle begins.
    EncountersTest() { openInterface(); }
    void begin(Modifier visitor, int threat = 5, OutlawsGameMode mode = OutlawsGameMode::Normal) {
        Mission battle = atNode(MissionType::Elimination, mode, {visitor}, 500, threat);
        // The node's difficulty is replaced by one that follows the mode: Normal stays Normal, and
        // the other modes become Hard.
        battle.difficulty = mode == OutlawsGameMode::Normal ? MissionDifficulty::Normal : MissionDifficulty::Hard;
        play(battle, "BattleScene");
    }
    // Needs a guest: without one there is no object to ask for its sign.
    GuestSign& sign(EncounterController& encounter) { return encounter.guest()->object().require<GuestSign>(); }
    /// Until he can be hailed.
    void await(EncounterController& encounter, double limit = 120) {
        // The guest is checked first because sign() dereferences him. An empty hail means that he
        // is there but cannot be called yet.
        ASSERT_TRUE(waitFor([&] { return encounter.guest() && !sign(encounter).hail.empty(); }, limit));
    }
    /// The battle is won, and he waits to be hailed.
    MerchantEncounter& merchantAfterVictory(int threat) {
        begin(Modifier::Merchant, threat);
        // EXPECT and not ASSERT, because a fatal assertion can only stand in a function that
        // returns void.
        EXPECT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
        BattleEndService::enableEscapeAsVictory();
        await(the<MerchantEncounter>());
        return the<MerchantEncounter>();
    }
    /// Marks find their places in a picture.
    void tap(const std::string& what) {
        // Paints before each try, and tries again until the button has been drawn and takes the
        // tap.
        auto isPressed = [&] {
            world.interface->paint();
            return world.interface->tap(what);
        };
        ASSERT_TRUE(world.runUntil(isPressed, 5)) << what;
        run(0.3);
    }
    // Leaves the flagship 25 units from the guest and the talk on its first page with answers.
    // Pages without any are passed over, so a caller can choose at once.
    void hail(EncounterController& encounter) {
        putFlagship(encounter.guest()->transform().position() + Vector3(0, 0, -25));
        run(3);
        tap("hail");
        while (talk().shown().actions.empty()) talk().proceed();
    }
};

TEST_F(EncountersTest, TheMerchantComesWhenTheBattleIsWonAndEndsIt) {
    begin(Modifier::Merchant);
    auto& merchant = the<MerchantEncounter>();
    ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
    run(20);
    EXPECT_EQ(merchant.guest(), nullptr);
    // Makes the present wave the last one, so sinking its ships wins the battle.
    waves().enemyWaves = waves().currentEnemyWave;
    sinkEnemies();
    ASSERT_TRUE(waitFor([&] { return BattleEndService::escapeAsVictory(); }, 10));
    run(0.1);
    EXPECT_EQ(the<EscapeTimerUIController>().model.wonAdvice, "") << "he has not come yet, and has something to sell";
    ASSERT_TRUE(waitFor([&] { return merchant.guest(); }, 10));
    EXPECT_FALSE(world.scene().first<EliminationMissionController>());
    await(merchant);
    EXPECT_TRUE(state().gameDidStart()) << "the player decides when he goes";
    // A reference to the live model: the later checks see buttons come and go without asking
    // again.
    const auto& buttons = the<WorldSignsUIController>().model.hails;
    run(0.1);
    EXPECT_EQ(buttons.size(), 1u);
    // No damage reaches the flagship while damageOff is held, so it is released before the
    // sinking.
    flagship().damageOff.clear();
    sink(flagship());
    run(0.1);
    EXPECT_TRUE(buttons.empty()) << "nobody trades with a wreck";
}

TEST_F(EncountersTest, WhoIsLeftWhenTheMerchantComesHoldsHisFire) {
    begin(Modifier::Merchant);
    ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
    run(18);
    Handle<ShipController> enemy(*units().activeEnemyShips()[0]);
    enemy->setup(*Ship::named("enemy_raider"));  // with its guns
    flagship().damageOff.clear();
    int shots = 0;
    // Counts turret hits only, since the comparison adds 1 for such a blow and 0 for any other.
    flagship().onDamageReceived.subscribe(world.scene(), [&shots](const ShipDamageResult& blow) {
        shots += blow.type == ShipDamageResult::DamageType::Turret;
    });
    // Sets the enemy 30 units beside the flagship and counts the hits of the next ten seconds. The
    // first call shows that its guns do reach the player, without which the zero after the victory
    // would mean nothing.
    auto shotsFromNearby = [&] {
        enemy->transform().jumpTo(flagship().transform().position() + Vector3(30, 0, 0), {});
        shots = 0;
        run(10);
        return shots;
    };
    EXPECT_GT(shotsFromNearby(), 0);
    BattleEndService::enableEscapeAsVictory();
    // The ship is still flying and is moved once more below. It has only ceased to count as an
    // enemy.
    ASSERT_TRUE(waitFor([&] { return !units().hasEnemies(); }, 5));
    EXPECT_EQ(shotsFromNearby(), 0);
}

TEST_F(EncountersTest, TheMerchantSellsEverythingOnceForWhatTheSectorIsWorth) {
    // The prices belong to danger 8, where a single kit costs 6000. At danger 10 the same kit
    // costs 7500, as a later test shows, which is 750 for each level in both cases.
    auto& merchant = merchantAfterVictory(8);
    EXPECT_FALSE(units().hasEnemies()) << "they have left";
    EXPECT_EQ(std::tuple(merchant.priceOf("Cost_RepairKit_1"), merchant.priceOf("Cost_RepairKit_2"),
                         merchant.priceOf("Cost_UpgradeKit_3")),
              std::tuple(6000, 10800, 108000));
    // Exactly the price of the double kit, so the purchase must bring the money down to 0.
    setMoney(10800);
    hail(merchant);
    EXPECT_NE(talk().shown().actions[1].actionText.find("¥10,800"), std::string::npos);
    const auto& pause = the<PauseMenuUIController>();
    EXPECT_FALSE(pause.canPause()) << "over a list of prices";
    // Out of reach before the purchase, so that both kits are still lying there to be counted.
    putFlagship(merchant.guest()->transform().position() + Vector3(0, 0, -150));
    choose("buy_repair_kit_2");
    EXPECT_TRUE(pause.canPause());
    EXPECT_EQ(money(), 0);
    run(2);
    const auto goods = world.scene().all<PickupController>();
    EXPECT_EQ(std::ranges::count_if(goods, [](auto* kit) { return kit->isPlayerOnly; }), 2)
        << "he does not take them himself";
    // A price of 0 means that the goods are not for sale, here because they have been sold.
    EXPECT_EQ(merchant.priceOf("Cost_RepairKit_2"), 0);
    setMoney(1e6);
    // What has not been sold yet is bought one by one, with a new hail for each. After that no
    // answer may lead to a purchase.
    for (std::string left : {"buy_repair_kit", "buy_upgrade_kit", "buy_upgrade_kit_3", "buy_loot_bundle"}) {
        hail(merchant);
        choose(left);
    }
    hail(merchant);
    for (auto& answer : talk().shown().actions) EXPECT_FALSE(answer.nextId.starts_with("buy"));
}

TEST_F(EncountersTest, TheMerchantSellsNoMoreRepairKitsThanTheHullNeeds) {
    auto& merchant = merchantAfterVictory(10);
    const float whole = flagship().ship.getMaxHp();
    // Damages the hull by exactly this much, then tells whether the single and the double kit are
    // offered. The flagship keeps that damage after the call.
    auto isSold = [&](float missing) {
        flagship().setHitPoints(whole - missing);
        return std::pair(merchant.priceOf("Cost_RepairKit_1") > 0, merchant.priceOf("Cost_RepairKit_2") > 0);
    };
    // One kit mends 150. With 160 missing a second one is of use, with 150 it is not.
    EXPECT_EQ(isSold(160), std::pair(true, true));
    EXPECT_EQ(isSold(150), std::pair(true, false));
    setMoney(1e5);
    // Without its grabber the flagship does not draw the kit in, so the kit stays paid for but
    // unused during the next checks.
    flagship().grabberOff.hold(world.scene());
    hail(merchant);
    putFlagship(merchant.guest()->transform().position() + Vector3(0, 0, -150));
    choose("buy_repair_kit");
    // The kit on its way covers 150 of the 300, and the other 150 need only one of the double kit.
    // With 310 missing, 160 are left, which takes both. The single kit is sold out in either case.
    EXPECT_EQ(isSold(300), std::pair(false, false)) << "one is on its way, and one of the two would be left";
    EXPECT_EQ(isSold(310), std::pair(false, true));
    flagship().setHitPoints(whole - 150);
    ASSERT_TRUE(waitFor([&] {
        // The grabber is still off and the kit may drift, so the flagship is set right on it at
        // each check.
        for (auto* kit : world.scene().all<PickupController>())
            if (kit->isPaidFor) putFlagship(kit->transform().position());
        return flagship().currentHitPoints() == whole;
    })) << "one is enough";
}

TEST_F(EncountersTest, TheMerchantMendsNoWholeShipAndKeepsToThePriceThatHeHasShown) {
    auto& merchant = merchantAfterVictory(10);
    const float whole = flagship().ship.getMaxHp(), before = flagship().currentHitPoints();
    flagship().setHitPoints(whole);
    EXPECT_EQ(std::pair(merchant.priceOf("Cost_RepairKit_1"), merchant.priceOf("Cost_RepairKit_2")), std::pair(0, 0));
    flagship().setHitPoints(before);
    // The price of one kit at danger 10. It is shown while the hull is damaged, and the sale must
    // still go through at that price after the hull is whole and the kit would no longer be
    // offered.
    setMoney(7500);
    hail(merchant);
    flagship().setHitPoints(whole);  // another kit has done its work meanwhile
    choose("buy_repair_kit");
    EXPECT_EQ(money(), 0);
}

TEST_F(EncountersTest, WhatIsSoldAtTheEdgeOfTheFieldCanBeFetched) {
    // A single sale would show only one landing place, so the goods are thrown in five separate
    // battles.
    for (int sale = 0; sale < 5; ++sale) {
        begin(Modifier::Merchant);
        ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
        const auto& field = the<BattleEnvironmentService>();
        putFlagship({field.playerMoveField, 0, 0});
        BattleEndService::enableEscapeAsVictory();
        auto& merchant = the<MerchantEncounter>();
        await(merchant);
        setMoney(1e5);
        hail(merchant);
        // Hailing has moved the flagship to the merchant, so it returns to the edge before he
        // throws the goods.
        putFlagship({field.playerMoveField, 0, 0});
        choose("buy_repair_kit_2");
        run(1);
        // The field is measured from the origin. The margin is the way a kit can fly at its top
        // speed in the one second since the sale.
        for (auto* kit : world.scene().all<PickupController>())
            if (kit->isPlayerOnly)
                EXPECT_LE(length(kit->transform().position()), field.playerMoveField + kit->pickup.maxSpeed);
    }
}

TEST_F(EncountersTest, WhatIsBoughtInABattleIsPaidWithItsOutcomeAndComesAboardFromWhereverItLies) {
    auto kits = [] { return PrefsService::playerCurrencies()[ResourceType::UpgradeKit]; };
    auto lose = [&] {
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false, .endImmediately = true});
        state().restart();
    };
    // Sends the game to the background and compares goods, money and kits before and after.
    // Nothing may be settled by that alone, and only the escape that follows ends the battle.
    auto comeBackAndLeave = [&] {
        auto his = [&] { return std::tuple(world.scene().all<PickupController>().size(), money(), kits()); };
        const auto before = his();
        world.pausing.raise();
        run(0.1);
        EXPECT_EQ(his(), before) << "he may still fetch what he has bought";
        BattleEndService::escape();
    };
    // Each way to end a battle, with whether the purchases count. Leaving, losing or closing the
    // window settles them. Quitting or being killed gives back the whole sum, as if nothing had
    // been bought.
    const std::pair<std::function<void()>, bool> ends[]{{BattleEndService::escape, true},
                                                        {[&] { closeWindow(); }, true},
                                                        {[&] { endInBackground(); }, true},
                                                        {comeBackAndLeave, true},
                                                        {lose, true},
                                                        {[&] { state().quit(); }, false},
                                                        {[&] { restart(); }, false}};  // the game was killed
    for (auto& [end, isPaid] : ends) {
        begin(Modifier::Merchant, 10);
        ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
        BattleEndService::enableEscapeAsVictory();
        await(the<MerchantEncounter>());
        // Exactly the sum of the three purchases below, so 0 is left after them.
        setMoney(77500);
        const double kitsBefore = kits();
        // Together with the distance of 150 this keeps the goods from coming aboard before the
        // battle ends.
        flagship().grabberOff.hold(world.scene());
        // Low enough to show later that the kit was used: 100 and the 150 it mends make 250, above
        // the 200 asked for below.
        flagship().setHitPoints(100);
        for (const char* goods : {"buy_repair_kit", "buy_upgrade_kit", "buy_loot_bundle"}) {
            auto& merchant = the<MerchantEncounter>();
            hail(merchant);
            putFlagship(merchant.guest()->transform().position() + Vector3(0, 0, 150));  // he throws it that way
            choose(goods);
        }
        EXPECT_EQ(money(), 0);
        EXPECT_EQ(flagship().currentHitPoints(), 100);
        end();
        // Read before the restart and compared again after it, so the outcome must have been saved
        // and not only held in memory.
        const double left = money();
        if (isPaid) {
            EXPECT_GT(left, 0) << "there is always some in the crate";
            EXPECT_LT(left, 77500);
            EXPECT_GT(PrefsService::playableOutlawsSession().currentShipHp, 200);
        } else {
            EXPECT_EQ(left, 77500);
        }
        restart();
        EXPECT_EQ(money(), left);
        // The bool counts as 1: one upgrade kit more if the purchases were settled, and none
        // otherwise.
        EXPECT_EQ(kits(), kitsBefore + isPaid);
        run(5);  // he is back in the menu
    }
}

TEST_F(EncountersTest, AMercenaryAsksForMoreWithEachNoAndLeavesAfterTheThird) {
    begin(Modifier::Mercenary, 0);
    auto& mercenary = the<MercenaryEncounter>();
    // A single candidate fixes which ship comes, and with it the price.
    mercenary.candidates = {*Ship::named("enemy_msl_raider_adv")};
    await(mercenary);
    hail(mercenary);
    // Breaking off the talk is not a no: the loop still starts at the first price.
    talk().skip();
    run(0.3);
    // Each no adds a fifth of the first price: 9500 and 1900 make 11400, and 1900 more make 13300.
    for (int price : {9500, 11400, 13300}) {
        EXPECT_EQ(mercenary.price(), price);
        hail(mercenary);
        choose("choice_confirm_no");
    }
    waitFor([&] { return sign(mercenary).hail.empty(); }, 3);
    // The handle follows the ship itself and turns false when it has left the scene.
    Handle guest(*Handle<ShipController>(mercenary.guest()));
    EXPECT_TRUE(waitFor([&] { return !guest; }, 200));
}

TEST_F(EncountersTest, AHiredMercenaryFightsForThePlayerAndTheDeadAreNotPaid) {
    begin(Modifier::Mercenary, 5);
    auto& mercenary = the<MercenaryEncounter>();
    mercenary.candidates = {*Ship::named("enemy_peregrine_pmc")};
    await(mercenary);
    EXPECT_EQ(mercenary.price(), 22500);
    setMoney(22500);
    hail(mercenary);
    const double hailed = world.clock.gameSeconds;
    // Twenty seconds pass for the program, while the game's own clock must stand still during the
    // talk.
    run(20);
    EXPECT_EQ(world.clock.gameSeconds, hailed) << "nobody else fights on while he reads";
    EXPECT_EQ(world.sound.channel(SoundChannel::Effects).now, 0) << "and no gun is heard that stands still";
    Handle guest(*Handle<ShipController>(mercenary.guest()));
    // The first round answers the talk opened above. The second needs a new battle, in which the
    // mercenary is sunk between the hail and the yes.
    for (bool isAlive : {true, false}) {
        if (!isAlive) {
            begin(Modifier::Mercenary, 0);
            setMoney(50000);
            await(the<MercenaryEncounter>());
            hail(the<MercenaryEncounter>());
            sink(*the<MercenaryEncounter>().guest());
        }
        choose("choice_confirm_yes");
        EXPECT_EQ(money(), isAlive ? 0 : 50000);
        // The handle belongs to the ship of the first battle, so there is nothing to ask it here.
        if (!isAlive) continue;
        EXPECT_TRUE(guest->faction() == Faction::Friendly && guest->npcEnabled());
        EXPECT_FLOAT_EQ(guest->buff(BuffType::WeaponDamage), 0.6f) << "the difficulty of a friend";
    }
}

TEST_F(EncountersTest, NobodyIsHiredForABattleThatIsWonOrLost) {
    auto start = [this] {
        begin(Modifier::Mercenary);
        ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
        setMoney(1e5);
    };
    // Three battles for each outcome: it is settled before he comes, while he waits to be hailed,
    // and in the middle of the talk.
    for (auto* settle : {&BattleEndService::enableEscapeAsVictory, &BattleEndService::enableEscapeAsDefeat}) {
        SCOPED_TRACE(settle == &BattleEndService::enableEscapeAsVictory ? "won" : "lost");
        start();
        settle();
        run(40);
        EXPECT_FALSE(the<MercenaryEncounter>().guest()) << "he does not come";
        for (bool isTalking : {false, true}) {
            start();
            auto& mercenary = the<MercenaryEncounter>();
            await(mercenary);
            if (isTalking) hail(mercenary);
            Handle guest(*Handle<ShipController>(mercenary.guest()));
            settle();
            // The yes comes after the battle has been settled, so it must neither hire him nor
            // cost anything.
            if (isTalking) choose("choice_confirm_yes");
            run(0.5);
            EXPECT_TRUE(sign(mercenary).hail.empty());
            EXPECT_EQ(money(), 1e5);
            EXPECT_TRUE(waitFor([&] { return !guest; }, 200)) << "he does not stay";
        }
    }
}

TEST_F(EncountersTest, ATransportComesLeavesAndWaitsForStories) {
    begin(Modifier::ArmedTransport, 10);
    auto& encounter = the<ArmedTransportEncounter>();
    ASSERT_TRUE(waitFor([&] { return !Cutscene::isActive(); }));
    run(30);
    {
        // A story runs as long as this object lives, so the closing brace ends it.
        Cutscene story;
        run(5);
    }
    // The transport is due after 90 seconds outside of stories. The 30 before and these 59 make
    // 89, so it is not there yet, and two more bring it. Were the 5 seconds of the story counted,
    // it would have come already.
    run(59);
    EXPECT_EQ(encounter.guest(), nullptr);
    run(2);
    ASSERT_TRUE(encounter.guest() && encounter.escort());
    run(20);
    EXPECT_TRUE(encounter.guest()->faction() == Faction::Neutral && encounter.guest()->turretsOff.held());
    Handle transport(*Handle<ShipController>(encounter.guest()));
    EXPECT_TRUE(waitFor([&] { return !transport; }, 300));
}

TEST_F(EncountersTest, WhoLandsInTheMiddleOfAStorySpeaksAfterIt) {
    for (Modifier visitor : {Modifier::Mercenary, Modifier::ArmedTransport}) {
        begin(visitor);
        // Asks for the common base type, so the same line finds whichever visitor this battle has.
        // The story below has to begin before he has spoken.
        ASSERT_TRUE(waitFor([this] { return the<EncounterController>().guest(); }, 120));
        const AlertModel& radio = the<AlertUIController>().model;
        {
            Cutscene story;
            // The count of speeches must not change in the 20 seconds of the story, and he must
            // speak within one second after it.
            const int said = radio.speeches;
            run(20);
            EXPECT_EQ(radio.speeches, said);
        }
        EXPECT_TRUE(waitFor([&] { return radio.isSpeaking; }, 1));
    }
}

TEST_F(EncountersTest, WhoSinksTheTransportAfterHisVictoryHasTheTimeToOpenItsCrate) {
    begin(Modifier::ArmedTransport, 0);
    auto& encounter = the<ArmedTransportEncounter>();
    ASSERT_TRUE(waitFor([&] { return units().hasActiveEnemyShips(); }));
    // With no wave to follow, victory is open before the transport arrives, and the battle has to
    // go on for it.
    waves().enemyWaves = waves().currentEnemyWave;
    sinkEnemies();
    ASSERT_TRUE(waitFor([] { return BattleEndService::escapeAsVictory(); }));
    ASSERT_TRUE(waitFor([&] { return encounter.guest(); }, 120));
    run(18);
    encounter.guest()->require<ProvokeFactionChanger>().provoke();
    putFlagship(encounter.guest()->transform().position() + Vector3(0, 0, -50));
    sink(*encounter.guest());
    // Long enough for a battle that did not wait to be over before the crate is tapped.
    run(15);
    tap("openCrate");
    run(5);
    EXPECT_TRUE(state().gameDidStart() && world.scene().first<PickupController>());
}

TEST_F(EncountersTest, AnEscortThatHasLostItsTransportLeavesOrAvengesIt) {
    for (bool isByPlayer : {false, true}) {
        begin(Modifier::ArmedTransport, 10);
        auto& encounter = the<ArmedTransportEncounter>();
        ASSERT_TRUE(waitFor([&] { return encounter.escort(); }, 120));
        run(18);
        // The same deadly blow in both rounds. Only its source differs: the flagship, or the
        // scene, which is no ship at all.
        encounter.guest()->receive({.roll = {5000},
                                    .position = encounter.guest()->transform().position(),
                                    .sourceId = isByPlayer ? flagship().object().number() : world.scene().number()});
        run(15);
        // The escort may have left altogether, so it is checked for null first. Gone and not
        // hostile both count as false.
        EXPECT_EQ(encounter.escort() && encounter.escort()->faction() == Faction::Enemy, isByPlayer);
    }
}

TEST_F(EncountersTest, WhoeverHurtsTheEscortFightsTheTransportToo) {
    for (size_t kind : {0, 1}) {
        begin(Modifier::ArmedTransport, 10);
        auto& encounter = the<ArmedTransportEncounter>();
        // Leaves one kind of escort to choose from, and must happen before the escort spawns.
        encounter.escorts = {encounter.escorts.at(kind)};
        ASSERT_TRUE(waitFor([&] { return encounter.escort(); }, 120));
        run(18);
        ShipController& escort = *encounter.escort();
        const Damage blow{
            .roll = {130}, .position = escort.transform().position(), .sourceId = flagship().object().number()};
        for (int missile = 0; missile < 3; ++missile) escort.receive(blow);
        // Read before any time passes. The three blows make 390, which sinks the first kind and
        // not the second.
        const bool isSunk = escort.isDeadOrDestroyed();
        EXPECT_EQ(isSunk, kind == 0) << "the small one has no time to lose its patience";
        run(0.1);
        // A sunken escort is not asked for its faction. The transport takes its place in the list
        // and is simply checked twice.
        for (ShipController* unit : {encounter.guest(), isSunk ? encounter.guest() : &escort})
            EXPECT_TRUE(unit->faction() == Faction::Enemy && unit->npcEnabled() && !unit->turretsOff.held());
        run(2);
        EXPECT_TRUE(encounter.guest()->require<WeaponDisguiseController>().disguisedParts->children().empty())
            << "it fights with its crates on";
    }
}
