/*
 * Plays a carrier, her squadrons and the modules that launch them, mostly through the keys and
 * buttons the player has, and checks what comes of it in power, cooldowns, time scale, craft in
 * the field and damage. The fixture swaps the flagship for a carrier, so fitting a module and
 * pressing its key acts on her. Squadrons are then read from the shared FighterGroups, while house
 * drones are asked of the module that sent them. Time passes only as the tests let it run, so the
 * checks depend on how long they wait between an order and its result.
 */
#include "abilities/modules/launch_elite_drone_ability_controller.h"
#include "abilities/modules/launch_fighter_ability_controller.h"
#include "abilities/modules/squadron_ability_controller.h"
#include "abilities/support/support_power_controller.h"
#include "battle/support_service.h"
#include "battle_ui/controls/dock_ui_controller.h"
#include "battle_ui/controls/squadron_select_view_controller.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/controls/unit_stance_ui_controller.h"
#include "combat/cutscene.h"
#include "engine/drawing/model_renderer.h"
#include "npc/squadrons/elite_gunship_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "ships/conditions/status_effect_mark_controller.h"
#include "tests/abilities/modules_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/player_weapon_controller.h"
#include "weapons/turrets/turret_controller.h"
#include "weapons/weapon_disguise_controller.h"

/// The same with a carrier as flagship.
struct SquadronModulesTest : ModulesTest {
    // The old flagship is destroyed and the pointer set anew, so whatever reads flagship
    // afterwards gets the carrier. Her turrets are held off, which keeps her own guns out of the
    // damage and projectiles that the tests count. The target stands 150 straight ahead, and the
    // checks on where drones hover and look rely on that direction.
    SquadronModulesTest() {
        flagship->object().destroy();
        flagship = &player(*Ship::named("player_proteus"));
        flagship->turretsOff.hold(*flagship);
        carrier = flagship->get<ShipCarrierController>();
        target->transform().setPosition({0, 0, 150});
        game.runFrames(3);
    }
    float power() { return flagship->apController()->currentAp(); }
    /// Out and ready.
    FighterGroupController& launched(const std::string& kind) {
        // A squadron counts as ready once it guards something, which it does by itself after the
        // launch. The wait gives up after 10, and the squadron is returned either way, so the kind
        // must be one that the carrier can send.
        FighterGroupController* squadron = carrier->launchSquadron(kind);
        game.runUntil([&] { return squadron->guarded(); }, 10);
        return *squadron;
    }

    ShipCarrierController* carrier;
    // Bound once ModulesTest is constructed but before the body above runs, so the same groups
    // serve before and after the change of flagship. The carrier pointer is set only in that body
    // and is of no use once the flagship is destroyed.
    FighterGroups& groups = FighterGroups::current();
};

TEST_F(SquadronModulesTest, ThePlayerChoosesFromAListWhatTheCarrierSendsOut) {
    fit({"ability_launch_fighters"}, "player_proteus");
    const auto& picker = the<SquadronSelectViewController>();
    const SquadronSelectModel& list = picker.model;
    run(1.2);
    // Taken after a little over a second, and compared as a whole later on: once after the list
    // was closed unused, and once after three launches.
    const std::vector<float> before = state();
    press("module1", 2);
    ASSERT_TRUE(picker.isOpen());
    EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 0.5f);
    EXPECT_EQ(list.selected, "interceptor");
    EXPECT_EQ(list.left, 10);
    press("escape", 2);
    EXPECT_FALSE(picker.isOpen());
    EXPECT_EQ(state(), before);
    EXPECT_EQ(module().remainingCooldownTime(), 0) << "that costs nothing";

    // Entry 1 of the list is the bomber, while the interceptor is selected at first, so the launch
    // must follow the choice and not the default. Docking is refused only in the first round, when
    // no squadron is out yet.
    for (int out = 1; out <= 3; ++out) {
        press("module1", 2);
        if (out == 1) EXPECT_FALSE(game.interface->tap("dock")) << "nobody is out";
        ASSERT_TRUE(game.interface->tap("choose", 1));
        game.runFrames(2);
        ASSERT_TRUE(game.interface->tap("launch"));
        game.runFrames(2);
        EXPECT_EQ(groups.ofPlayer().size(), out);
        EXPECT_EQ(groups.ofPlayer().back()->fighter.prefabName, "bomber");
        // The cooldown is above 4 shortly after the launch and has to be over after the 6 seconds
        // below, or the next round could not open the list.
        EXPECT_GT(module().remainingCooldownTime(), 4);
        run(6);
    }
    EXPECT_EQ(state(), before);
    press("module1", 2);
    // Three squadrons out at once are the limit, although the carrier began with ten. The list
    // still opens, because docking is offered there too.
    EXPECT_TRUE(list.isFull);
    EXPECT_FALSE(list.canLaunch);
    ASSERT_TRUE(game.interface->tap("dock"));
    game.runFrames(2);
    EXPECT_FALSE(picker.isOpen());
    EXPECT_TRUE(game.runUntil([&] { return groups.ofPlayer().empty(); }, 40));
    // Squadrons that have landed go back into the stock, so the count is again the ten it began
    // with.
    EXPECT_EQ(carrier->squadronsRemaining, 10);
}

TEST_F(SquadronModulesTest, AListThatIsOpenMakesWayForAStoryAndThePauseMenuAndEndsWithTheCarrier) {
    fit({"ability_launch_fighters"}, "player_proteus");
    press("module1", 2);
    {
        // The story lasts as long as this object, so the block ends it. The list has to close and
        // give up its half speed by itself, as no key is pressed.
        Cutscene cutscene;
        game.runFrames(3);
        EXPECT_FALSE(the<SquadronSelectViewController>().isOpen());
        EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 1);
    }
    run(1);
    press("module1", 2);
    {
        Hold menu(BattleView::current().paused);
        game.runFrames(2);
        EXPECT_FALSE(the<SquadronSelectViewController>().isOpen()) << "it would lie over the pause menu";
    }
    press("module1", 2);
    // An open list holds the mouse and slows the time. The death of the flagship must release
    // both, or the battle would go on slowed and without a mouse.
    EXPECT_TRUE(game.input.mouseOff.held());
    flagship->onPureDamageReceived(1e6f);
    game.runFrames(3);
    EXPECT_FALSE(game.input.mouseOff.held());
    EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 1);
}

TEST_F(SquadronModulesTest, TheBestGunshipsCostTheirPowerOnceAndOnlyWhenTheyStart) {
    fit({"ability_launch_gunship_elite"}, "player_proteus");
    const float before = power();
    // With no squadron left the key must do nothing at all: no film, no price, no cooldown.
    carrier->squadronsRemaining = 0;
    press("module1", 3);
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
    EXPECT_FLOAT_EQ(power(), before);
    EXPECT_EQ(module().remainingCooldownTime(), 0);

    // Just enough for the two rounds below.
    carrier->squadronsRemaining = 2;
    const auto& beside = enemy(record("enemy_raider"), {30, 0, 0}).require<ModelRenderer>();
    for (int use = 0; use < 2; ++use) {
        // Power is put back to the same value and the cooldown cleared, so each round starts alike
        // and the price can be measured against before.
        flagship->apController()->setCurrentAp(before);
        module().resetCooldown();
        game.runFrames(2);
        press("module1", 30);
        EXPECT_EQ(TimeScaleService::timeScale(), 0) << "a film";
        EXPECT_FALSE(game.sound.channel(SoundChannel::Effects).lowered.held()) << "it is heard, too";
        EXPECT_FALSE(beside.enabled()) << "it stands before the eye";
        // While the film runs the new squadron does not exist yet: 0 groups in the first round and
        // 1 in the second. It appears only after the skip, together with the price.
        EXPECT_EQ(groups.ofPlayer().size(), use);
        BattleView::current().skip();
        game.runFrames(3);
        EXPECT_TRUE(beside.enabled());
        ASSERT_EQ(groups.ofPlayer().size(), use + 1);
        EXPECT_EQ(groups.ofPlayer().back()->fighters().size(), 2);
        // One start costs 75. Were it charged at the key press and again at the start, 150 would
        // be gone, far outside the tolerance of 2.
        EXPECT_NEAR(power(), before - 75, 2);
        run(5);
    }
}

TEST_F(SquadronModulesTest, TheGunshipsStartAfterTenSecondsOnASlowMachineAndWhileTheGameIsPaused) {
    fit({"ability_launch_gunship_elite"}, "player_proteus");
    for (bool isPaused : {true, false}) {
        flagship->apController()->setCurrentAp(flagship->apController()->maxAp());
        module().resetCooldown();
        game.runFrames(2);
        press("module1", 1);
        std::optional<Hold> menu;
        if (isPaused) menu.emplace(BattleView::current().paused);
        // Counted anew in each round, since the gunships of the first round are still out in the
        // second.
        const size_t before = groups.ofPlayer().size();
        auto wait = [&](int pictures) {
            for (int i = 0; i < pictures; ++i) game.advance(0.25);
        };
        // The clock is moved in coarse steps of 0.25, as on a machine that draws four pictures a
        // second. 39 steps make 9.75 seconds, still too early, and two more make 10.25, just past
        // the ten.
        wait(39);
        EXPECT_EQ(groups.ofPlayer().size(), before) << isPaused;
        wait(2);
        EXPECT_EQ(groups.ofPlayer().size(), before + 1) << isPaused;
        // The pause has to be lifted before the run below, which lets game time pass before the
        // next round.
        menu.reset();
        run(5);
    }
}

TEST_F(SquadronModulesTest, HouseDronesStayWithTheirShipAndCopyItsMissiles) {
    fit({"ability_launch_drone_elite"}, "player_proteus");
    auto& drones = dynamic_cast<LaunchEliteDroneAbilityController&>(module());
    use();
    // The drones leave one after the other: one is out after half a second, the second by the time
    // two seconds have passed.
    run(0.5);
    EXPECT_EQ(drones.drones().size(), 1);
    run(1.5);
    EXPECT_EQ(drones.drones().size(), 2);
    // House drones are not listed among the player's groups, unlike squadrons from the carrier, so
    // they have to be asked of the module.
    EXPECT_TRUE(groups.ofPlayer().empty());
    run(8);
    for (const FighterController* drone : drones.drones()) {
        EXPECT_LT(distance(drone->transform().position(), flagship->transform().position()), 30);
        EXPECT_GT(drone->transform().position().z, 5) << "between the ship and its enemy";
        EXPECT_GT(drone->transform().forward().z, 0.9f) << "and it looks there";
    }
    auto& weapons = *PlayerWeaponController::instance();
    auto missiles = [] { return WeaponSpawnController::current().getAllPlayerProjectiles().size(); };
    weapons.fireCurrentWeapon({0, 0, 140});
    game.runFrames(1);
    // One missile is the player's own and one is a copy by a drone. Only the first counts for the
    // combo, or each shot would be worth double.
    EXPECT_EQ(missiles(), 2);
    EXPECT_EQ(std::ranges::count_if(WeaponSpawnController::current().getAllPlayerProjectiles(),
                                    [](const auto* missile) { return missile->projectile.countAsCombo; }),
              1)
        << "a copy is no part of the streak";
    run(1);
    weapons.fireCurrentWeapon({0, 0, 140});
    game.runFrames(1);
    // Both missiles of the first shot are still in flight after one second, so 2 and the player's
    // new one make 3. A copy of the second shot would make it 4.
    EXPECT_EQ(missiles(), 3) << "the drones are not that quick";
    EXPECT_TRUE(game.runUntil([&] { return drones.drones().empty(); }, 30));
    run(1);
    EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 1);
    EXPECT_EQ(count<FighterController>(), 0);
}

TEST_F(SquadronModulesTest, DronesThatWereShotDownAreNotTakenAboard) {
    fit({"ability_launch_drone_elite"}, "player_proteus");
    use();
    run(4);
    // The test above finds drones still out after ten seconds, so at four these are lost in the
    // middle of their stay. The module then ends with nobody to fetch and must leave no craft
    // behind.
    for (FighterController* drone : dynamic_cast<LaunchEliteDroneAbilityController&>(module()).drones())
        drone->unit().onPureDamageReceived(1e6f);
    run(10);
    EXPECT_EQ(count<FighterController>(), 0);
}

TEST_F(SquadronModulesTest, HouseDronesHaveTheirFullRangeAndWhatThePerkAdds) {
    fit({"ability_launch_drone_elite", "ability_perk_drones"}, "player_proteus");
    use();
    run(4);
    const auto drones = dynamic_cast<LaunchEliteDroneAbilityController&>(module()).drones();
    ASSERT_EQ(drones.size(), 2);
    // The gun's range is the figure of the group's fighter, raised by 15 percent by the perk. A
    // fighter range of 100 would give 115. The perk leaves the duration alone, which is checked
    // below.
    for (const FighterController* drone : drones)
        EXPECT_FLOAT_EQ(drone->gun().range(), drone->group()->fighter.range * 1.15f);
    EXPECT_EQ(module().duration(), module().ability.duration) << "they stay as long as their card says";
}

TEST_F(SquadronModulesTest, DronesDoNotOutliveTheModuleThatSentThem) {
    fit({"ability_launch_drone_elite"}, "player_proteus");
    use();
    run(4);
    EXPECT_EQ(count<FighterController>(), 2);
    // The ship is removed outright, not sunk by damage, and her modules go with her. The drones
    // are objects of their own and must notice it within 0.2 seconds.
    flagship->object().destroy();
    run(0.2);
    EXPECT_EQ(count<FighterController>(), 0);
}

TEST_F(SquadronModulesTest, ASelectedSquadronHasModulesOfItsOwn) {
    FighterGroupController& swifts = launched("interceptor");
    ShipController& friendly = escort({60, 0, 0});
    command.selectUnit(swifts.require<SquadronUnit>());
    game.runFrames(3);
    // Held by reference, so the later checks read the card as the frames refresh it. For the same
    // reason each change needs a few frames before it can be seen here.
    const std::vector<SquadronCard>& cards = the<UnitStanceUIController>().model.cards;
    ASSERT_EQ(cards.size(), 1);
    EXPECT_EQ(cards[0].guards, "Guards Proteus") << "it came out to do that";
    press("b", 2);
    EXPECT_EQ(swifts.currentStance(), UnitStance::Aggressive);
    // An order to move ends the guard that the squadron took up at launch, so the card no longer
    // names anybody.
    swifts.moveTo({0, 0, 90});
    game.runFrames(2);
    EXPECT_EQ(cards.at(0).guards, "");
    press("b", 2);
    EXPECT_EQ(swifts.currentStance(), UnitStance::Defensive);
    // With the squadron selected, the module keys belong to it and not to the flagship. The first
    // one is the order to guard, which then waits for the player to point at a ship.
    press("module1", 2);
    ASSERT_TRUE(command.isAnyAwaitingInteraction());
    EXPECT_EQ(command.awaited()->hint, "title_guard_mode");
    command.pick(friendly.transform().position());
    game.runFrames(3);
    EXPECT_EQ(swifts.guarded(), &friendly.object());
    EXPECT_EQ(swifts.zoneRadius(), 125);
    EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 1);
    press("module2", 2);
    EXPECT_TRUE(swifts.docking.isDocking());
    // A new order to guard calls off a landing that has begun.
    swifts.guard(friendly.object());
    EXPECT_FALSE(swifts.docking.isDocking());
    run(2);
    press("module1", 2);
    // While the guard order waits, a row of the unit list answers it just as a place on the
    // battlefield does. The row must not change the selection as well, so the squadron is still
    // the selected unit at the end.
    the<UnitSelectUIController>().pressRow(0);
    game.runFrames(3);
    EXPECT_EQ(swifts.guarded(), &flagship->object()) << "his row is he";
    EXPECT_EQ(command.selectedUnit(), &swifts.require<SquadronUnit>());
}

TEST_F(SquadronModulesTest, SentToItsCarrierASquadronAsksWhetherItShallLand) {
    FighterGroupController& swifts = launched("interceptor");
    const auto& offers = the<DockUIController>().model.offers;
    const Vector3 home = carrier->transform().position(), beside = home + Vector3{0, 0, 80};
    // A goal 80 away from the carrier is a plain move. Only a goal at her own place brings up the
    // offer to land.
    swifts.moveTo(beside);
    game.runFrames(2);
    EXPECT_TRUE(offers.empty());
    swifts.moveTo(home);
    game.runFrames(2);
    ASSERT_EQ(offers.size(), 1);
    // An offer left unanswered runs out within 2.6 seconds, and silence means no: the squadron
    // does not dock.
    run(2.6);
    EXPECT_TRUE(offers.empty()) << "he meant the place";
    EXPECT_FALSE(swifts.docking.isDocking());

    swifts.moveTo(home);
    game.runFrames(2);
    // Selecting the squadron withdraws the offer at once, long before it would run out.
    command.selectUnit(swifts.require<SquadronUnit>());
    game.runFrames(2);
    EXPECT_TRUE(offers.empty());
    swifts.moveTo(home);
    game.runFrames(30);
    game.interface->paint();
    ASSERT_TRUE(game.interface->tap("dock"));
    EXPECT_TRUE(swifts.docking.isDocking());
}

TEST_F(SquadronModulesTest, NobodyIsGuardedByASquadronThatDiesMeanwhile) {
    FighterGroupController& swifts = launched("interceptor");
    command.selectUnit(swifts.require<SquadronUnit>());
    game.runFrames(3);
    // The order is left waiting for a ship to guard when the squadron that gave it dies. It must
    // then end by itself and give back the normal speed, since no key is pressed any more.
    press("module1", 2);
    ASSERT_TRUE(command.isAnyAwaitingInteraction());
    for (FighterController* craft : swifts.fighters()) craft->unit().onPureDamageReceived(1e6f);
    run(5);
    EXPECT_FALSE(command.isAnyAwaitingInteraction());
    EXPECT_FLOAT_EQ(TimeScaleService::timeScale(), 1);
}

TEST_F(SquadronModulesTest, TheLastOrderToALostSquadronIsNotForTheFlagship) {
    fit({"ability_speed_active"}, "player_proteus");
    const Vector3 goal{0, 0, 200}, place{60, 0, 30};
    movement->setWaypoint(goal, true);
    // Four ways to command the flagship by mistake: her module, a shot, a waypoint and a marker at
    // the edge of the screen. The place differs from the goal she already has, so a waypoint that
    // gets through shows.
    auto orderEverything = [&] {
        press("module1");
        click("left", place);
        click("right", place);
        movement->onOffscreenIndicatorPressed(place);
    };
    for (bool selectsHer : {false, true}) {
        FighterGroupController& swifts = launched("interceptor");
        press("2");
        for (FighterController* craft : swifts.fighters()) craft->unit().onPureDamageReceived(1e6f);
        game.runFrames(2);
        const size_t shotsBefore = shots();
        orderEverything();
        // Shortly after the loss none of the orders may reach the flagship: the module is still
        // unused, no shot has left and she keeps her old goal.
        EXPECT_TRUE(module().canUse() && shots() == shotsBefore && goesTo(*flagship, goal));
        // The block ends in one of two ways, by selecting the flagship or by waiting for
        // handLasts. After either, the same orders must all go through.
        if (selectsHer) press("1");
        else run(PlayerCommand::handLasts);
        orderEverything();
        EXPECT_TRUE(!module().canUse() && shots() > shotsBefore && goesTo(*flagship, place));
        // The cooldown and the goal are put back, as the next round begins by checking both.
        module().resetCooldown();
        movement->setWaypoint(goal, true);
    }
}

TEST_F(SquadronModulesTest, FullPowerIsTakenBackFromEveryGunship) {
    fit({}, "player_proteus");
    FighterGroupController& herons = launched("gunship_elite");
    command.selectUnit(herons.require<SquadronUnit>());
    game.runFrames(3);
    auto& leader = dynamic_cast<EliteGunshipController&>(*herons.leaderFighter());
    auto stats = [&] {
        const ShipController& unit = leader.unit();
        return std::vector{unit.buff(BuffType::TurretDamage), unit.buff(BuffType::TurretRange),
                           unit.buff(BuffType::ForwardSpeed)};
    };
    const auto before = stats();
    // The modules of a squadron hang below the group's object and not on the single craft, so they
    // are looked up among its children by name.
    auto modules = herons.object().allInChildren<AbilityController>();
    auto power =
        std::ranges::find(modules, "ability_gunship_power", [](auto* module) { return module->ability.prefabName; });
    ASSERT_NE(power, modules.end());
    for (int use = 0; use < 2; ++use) {
        (*power)->resetCooldown();
        EXPECT_TRUE((*power)->use());
        game.runFrames(2);
        // The second use comes while the first still works, and the bonus stays at 0.5 instead of
        // growing to 1. If it were added twice, or taken back only once, the comparison after the
        // end would fail.
        EXPECT_FLOAT_EQ(stats()[0], before[0] + 0.5f);
        EXPECT_TRUE(leader.railgun->enabled());
    }
    run((*power)->duration() + 0.1);
    EXPECT_EQ(stats(), before);
    EXPECT_FALSE(leader.railgun->enabled());
}

TEST_F(SquadronModulesTest, SquadronsMarkTheirPreyAndTheCarrierFiresAtIt) {
    fit({"ability_perk_carrier"}, "player_proteus");
    FighterGroupController& swifts = launched("interceptor");
    // The bonus from the perk is there right after the launch and is gone by the end of the test,
    // so it is bound to time and not to the squadron's whole life.
    EXPECT_FLOAT_EQ(swifts.leaderFighter()->unit().buff(BuffType::TurretDamage), 1.25f);
    const float before = target->buff(BuffType::BaseDamageReceived);
    swifts.attack(target->object());
    run(1.5);
    auto volley = [] { return WeaponSpawnController::current().getAllPlayerProjectiles().size(); };
    // Every projectile of the player counts here, whoever fired it. The sum is five now, while the
    // wait at the end looks for exactly four.
    EXPECT_EQ(volley(), 1 + 4) << "level 99";
    run(2.5);
    // After four seconds of attack there is still a single mark, worth 0.08 more damage received.
    // It fades once the attack is called off, which the 11 seconds below allow for.
    EXPECT_EQ(StatusEffectMarkController::getExistingMarks(target->object(), MarkKind::Focus).size(), 1);
    EXPECT_NEAR(target->buff(BuffType::BaseDamageReceived), before + 0.08f, 1e-4f);
    swifts.cancelAttack();
    run(11);
    EXPECT_FLOAT_EQ(target->buff(BuffType::BaseDamageReceived), before);
    EXPECT_TRUE(game.runUntil([&] { return volley() == 4; }, 8)) << "it does not forget";
    EXPECT_FLOAT_EQ(swifts.leaderFighter()->unit().buff(BuffType::TurretDamage), 1);
}

TEST_F(SquadronModulesTest, WhoGivesUpIsLeftInPeace) {
    fit({"ability_perk_carrier"}, "player_proteus");
    FighterGroupController& swifts = launched("interceptor");
    const float before = target->buff(BuffType::BaseDamageReceived);
    swifts.attack(target->object());
    run(1.5);
    EXPECT_GT(target->buff(BuffType::BaseDamageReceived), before);
    // The target changes sides and no order is cancelled by hand, so the squadron has to drop the
    // attack by itself, and the bonus against the target must go with it.
    target->setFaction(Faction::Neutral);
    run(1.5);
    EXPECT_FALSE(swifts.isOrderedToAttack());
    EXPECT_FLOAT_EQ(target->buff(BuffType::BaseDamageReceived), before);
    // Long enough for projectiles already under way to be gone. One that is still there would come
    // from a later volley.
    run(10);
    EXPECT_TRUE(WeaponSpawnController::current().getAllPlayerProjectiles().empty()) << "the last volley is over";
}

TEST_F(SquadronModulesTest, CraftInFlightSharpenTheGunsAndRamWhenTheyDie) {
    fit({"ability_perk_drones"}, "player_proteus");
    const float before = flagship->buff(BuffType::TurretRange);
    FighterGroupController& gnats = launched("basic_drone");
    run(1.1);
    // Five craft give 0.05, so each is worth 0.01. When one is lost below, 0.04 remains.
    EXPECT_NEAR(flagship->buff(BuffType::TurretRange), before + 0.05f, 1e-4f);
    gnats.attack(target->object());
    run(6);
    const float hull = target->currentHitPoints();
    gnats.behaviorsOff.hold(*flagship);
    game.runFrames(2);
    auto& drone = gnats.leaderFighter()->unit();
    // Damage to a craft can be held off, so every hold is cleared first. Otherwise the blow would
    // not kill it and there would be no ram.
    drone.damageOff.clear();
    drone.onPureDamageReceived(999);
    run(1.5);
    EXPECT_LE(target->currentHitPoints(), hull - 1000) << "a hundredth of its hull at least";
    EXPECT_NEAR(flagship->buff(BuffType::TurretRange), before + 0.04f, 1e-4f);

    const float left = target->currentHitPoints();
    // Four craft are left and each takes at least 1000, which makes the 4000 below. The last one
    // must ram as well, although its squadron ends with it.
    for (FighterController* craft : gnats.fighters()) {
        craft->unit().damageOff.clear();
        craft->unit().onPureDamageReceived(999);
    }
    run(1.5);
    EXPECT_LE(target->currentHitPoints(), left - 4000) << "with the last of them, too";
}

TEST_F(SquadronModulesTest, ReinforcementsAreOutOfReachUntilTheyHaveArrived) {
    auto& support = mission->object().add<SupportService>();
    command.supportPoints = PlayerCommand::maxSupportPoints;
    game.runFrames(2);
    const auto powers = support.powers();
    auto found = std::ranges::find(powers, "support_power_gun_corvette",
                                   [](auto* power) { return power->supportPower.prefabName; });
    ASSERT_NE(found, powers.end());
    (*found)->execute({40, 0, 60});
    run(0.1);
    // Both craft are in the scene almost at once, but they do not count as a group of the player
    // until they have arrived. Until then they can neither be hurt nor fire their turrets.
    EXPECT_EQ(count<WeaponDisguiseController>(), 2);
    run(2.9);
    EXPECT_TRUE(groups.ofPlayer().empty());
    auto craft = game.scene().all<FighterController>();
    ASSERT_EQ(craft.size(), 2);
    EXPECT_TRUE(craft[0]->unit().damageOff.held());
    EXPECT_TRUE(craft[0]->unit().turretsOff.held());
    // Read while the craft is still on its way. Once it has joined, the value is three times as
    // high.
    const float usual = craft[0]->gun().turret.shipMaxDamage;
    const auto& mask = craft[0]->require<WeaponDisguiseController>().disguisedParts;
    EXPECT_LT(distance(craft[0]->transform().position(), {40, 0, 60}), 150);
    EXPECT_TRUE(mask->children().empty()) << "it has thrown off its freight";
    // Nor does another call, which comes in from elsewhere.
    const Vector3 before = craft[0]->transform().position();
    (*found)->execute({-40, 0, 60});
    game.runFrames(1);
    EXPECT_LT(distance(craft[0]->transform().position(), before), 5);
    // A craft that is lost on the way does not keep the other from joining.
    craft[1]->object().destroy();
    // The first call is now a little over six seconds old and has arrived. The second is only
    // about three seconds old, an age at which the first had not joined either, so there is
    // exactly one group.
    run(3.2);
    ASSERT_EQ(groups.ofPlayer().size(), 1);
    EXPECT_EQ(command.units().back()->icon(), "SupportPowers/ic_gun_corvette");
    EXPECT_FALSE(craft[0]->unit().damageOff.held());
    EXPECT_FLOAT_EQ(craft[0]->gun().turret.shipMaxDamage, usual * 3);
    EXPECT_LT(distance(craft[0]->transform().position(), {40, 0, 60}), 10);
    const ShipController& raider = enemy(record("enemy_raider", 1e6f), {40, 0, 120});
    const float hull = raider.currentHitPoints();
    EXPECT_TRUE(game.runUntil([&] { return raider.currentHitPoints() < hull; }, 20));
    // The wait above ends once the raider has lost hull, and the ammunition is still full after
    // that.
    EXPECT_EQ(craft[0]->currentAmmo(), craft[0]->maxAmmo) << "nobody would load it again";
}

TEST_F(SquadronModulesTest, AShipInNeedCallsAnotherKindOfShip) {
    const Ship caller = *Ship::named("enemy_hawk_elite"), helper = *Ship::named("enemy_raider");
    Ship likewise = *Ship::named("enemy_buzzard");
    // This third kind gets the caller's own abilities, so it could call for help in turn. With the
    // caller's kind also in the list, the raider is the only one left to choose.
    likewise.abilityLoadout = caller.abilityLoadout;
    units->enemyShipConfigs = {caller, helper, likewise};
    ShipController& ship = enemy(caller, {100, 0, 0});
    game.runFrames(3);
    AbilityController& call = *ship.get<ShipAbilitiesManager>()->modules().at(0);
    const int before = units->enemyInstanceCount();
    for (int use = 0; use < 2; ++use) {
        // Cooldown and power are restored before each use, so neither can be why the second call
        // brings nobody. Two uses may add only one ship.
        call.resetCooldown();
        ship.apController()->setCurrentAp(ship.apController()->maxAp());
        call.use();
        game.runFrames(2);
    }
    ASSERT_EQ(units->enemyInstanceCount(), before + 1);
    EXPECT_EQ(units->units(Faction::Enemy).back()->ship.prefabName, "enemy_raider");
    run(6);
    // The helper takes a place beside the caller, between 35 and 65 away from where she was set.
    EXPECT_NEAR(distance(units->units(Faction::Enemy).back()->transform().position(), {100, 0, 0}), 50, 15);
}
