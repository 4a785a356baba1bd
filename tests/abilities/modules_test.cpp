/*
 * Runs modules on the flagship and on ships without a player, and checks both what they do and
 * that nothing of it remains. A table gives one row per active module, and two parameterized tests
 * take every row: one through a full use, one with the flagship dying halfway. The single tests
 * cover aiming and its cancelling, passive modules, cooldowns, discounts and the choice of
 * targets. Most follow the same order: fit, remember the state, use, wait, compare. Waits are in
 * game time at sixty frames a second, so they depend on the durations in the templates.
 */
#include "abilities/modules/ability_controller.h"

#include "abilities/modules/interactive_ability_controller.h"
#include "abilities/modules/shrapnel_hazard.h"
#include "battle_ui/controls/ability_ui_controller.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "ships/hull/obstacle_controller.h"
#include "tests/abilities/modules_fixture.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"

struct Use {
    const char* id;
    /// When it is looked at, after the use has begun.
    double seconds;
    // Both are called at the same moment, after the wait, and must agree within 0.001. They get
    // the test itself, so that an expected value can be worked out from the ship that was fitted.
    std::function<float(ModulesTest&)> measure, expected;
};
// GoogleTest finds this by its name and prints the id instead of the raw bytes of the row.
static void PrintTo(const Use& use, std::ostream* out) { *out << use.id; }

static auto buffOf(BuffType type) {
    return [type](ModulesTest& test) { return test.flagship->buff(type); };
}
// Wraps a fixed number so that it fits where a function of the test is wanted.
static auto always(float value) {
    return [value](ModulesTest&) { return value; };
}
static float missilesUp(ModulesTest&) {
    return float(WeaponSpawnController::current().getAllPlayerProjectiles(true).size());
}
static float topSpeed(ModulesTest& test) { return test.flagship->ship.getMaxForwardSpeed(); }

// Yes-or-no results are measured as 1 or 0. Some values grow with the ship: for
// "ability_speed_armor" a hull of 1000 gives 1 - 0.6 * (0.35 + 0.1) = 0.73, and for
// "ability_missile_barrage" a capacity of 30 gives 30 / 3 + 10 = 20 missiles. The seconds are
// chosen per row, since a count of missiles or mines holds only for a while.
static const Use uses[]{
    {"ability_speed_active", 1, [](ModulesTest& test) { return test.flagship->buff(BuffType::ForwardSpeed); },
     [](ModulesTest& test) { return test.speedBefore + 0.75f + 0.01f * topSpeed(test); }},
    {"ability_speed_armor", 1, buffOf(BuffType::BaseDamageReceived),
     [](ModulesTest& test) { return 1 - 0.6f * (0.35f + 0.0001f * test.flagship->ship.getMaxHp()); }},
    {"ability_turret_burst", 1, buffOf(BuffType::TurretReload), always(0.55f)},
    {"ability_mine_layer", 8.1, [](ModulesTest& test) { return test.count<ObstacleController>(); }, always(5)},
    {"ability_auto_missile", 1.1, missilesUp, always(2)},
    {"ability_emp_blast", 1.7, [](ModulesTest& test) { return float(test.target->behaviorsEnabled()); }, always(0)},
    {"ability_refresher", 0.5, buffOf(BuffType::AbilityApCost), always(0.5f)},
    {"ability_aimed_cannon", 2.6,
     [](ModulesTest& test) { return float(test.target->currentHitPoints() < test.target->ship.getMaxHp() - 100); },
     always(1)},
    {"ability_grapple_pull", 3, [](ModulesTest& test) { return test.target->buff(BuffType::ForwardSpeed); },
     always(0.55f)},
    {"ability_shrapnel_volley", 4.5, [](ModulesTest& test) { return test.count<ShrapnelHazard>(); }, always(5)},
    {"ability_torpedo_spread", 0.6, missilesUp, always(4)},
    {"ability_missile_barrage", 0.6, missilesUp,
     [](ModulesTest& test) { return float(test.flagship->ship.getMaxAmmoCapacity() / 3 + 10); }},
};

struct ModuleUseTest : ModulesTest, testing::WithParamInterface<Use> {};
// The ids serve as test names, so they must be unique and consist of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Catalogue, ModuleUseTest, testing::ValuesIn(uses),
                         [](auto& info) { return std::string(info.param.id); });

TEST_P(ModuleUseTest, DoesItsWorkAndLeavesNothingBehind) {
    const Use& use = GetParam();
    fit({use.id});
    const std::vector<float> before = state();
    const float power = flagship->apController()->currentAp();
    // Has to be read before the use, as the row for "ability_speed_active" adds its bonus to this
    // value.
    speedBefore = flagship->buff(BuffType::ForwardSpeed);
    // The local row hides the method of the same name, hence the explicit this.
    this->use();
    EXPECT_LT(flagship->apController()->currentAp(), power);
    game.runFrames(int(use.seconds * 60));
    EXPECT_NEAR(use.measure(*this), use.expected(*this), 0.001f);
    EXPECT_FALSE(module().canUse()) << "it cools down";
    // Long enough for the effect and what trails after it: a duration of 5 waits 16 seconds, one
    // of 10 waits 18.
    game.runFrames(int(std::max(16.f, module().ability.duration + 8) * 60));
    flagship->apController()->spendAp(1);  // a discount ends with the next use of power
    EXPECT_EQ(state(), before);
}

TEST_P(ModuleUseTest, GivesEverythingBackWhenItsShipDiesInTheMiddle) {
    fit({GetParam().id});
    const auto before = buffsOf(*target);
    // The key is pressed directly because use() would skip the film, and the ship is meant to die
    // while it may still be running.
    press("module1");
    if (command.isAnyAwaitingInteraction()) command.pick(target->transform().position());
    game.runFrames(20);
    flagship->setHitPoints(0);
    game.runFrames(2);
    EXPECT_EQ(TimeScaleService::timeScale(), 1);
    EXPECT_FALSE(BattleView::current().skipOffers.held());
    EXPECT_FALSE(game.input.keyboardOff.held() || game.cameras.realTime.held());
    // What was done to the target may outlast the flagship, so it gets time to run out. Only the
    // target's buffs are compared, as the flagship is dead.
    game.runFrames(16 * 60);
    for (BuffType type : valuesOf<BuffType>()) EXPECT_EQ(target->buff(type), before[type]) << nameOf(type);
}

TEST_F(ModulesTest, TheBoatHookPassesByFriendsAndHaulsItsPreyAlongside) {
    fit({"ability_grapple_pull"});
    // The friend stands at 55, on the line to the prey at 95, so the hook has to pass it to slow
    // the right ship.
    ShipController& friendly = escort({0, 0, 55});
    target->setup(record("enemy_condor", 5000));
    target->transform().jumpTo({0, 0, 95}, {});
    const float whole = flagship->currentHitPoints();
    use();
    run(1.5);
    EXPECT_LT(target->buff(BuffType::ForwardSpeed), 0.7f);
    EXPECT_EQ(friendly.buff(BuffType::ForwardSpeed), 1);
    friendly.object().destroy();
    run(12);
    const float apart = distance(flagship->transform().position(), target->transform().position());
    EXPECT_LT(apart, 85);
    // Alongside means that the hulls may touch but not sink into each other; half a unit is
    // allowed for.
    EXPECT_GT(apart, flagship->radius() + target->radius() - 0.5f);

    target->transform().jumpTo({0, 0, 45}, {});
    target->unitType = UnitType::Fighter;
    // Time for the module to cool down before the second throw, this time at a fighter.
    run(40);
    use();
    run(10);
    EXPECT_LT(distance(flagship->transform().position(), target->transform().position()), 45)
        << "craft are caught, too";
    EXPECT_EQ(flagship->currentHitPoints(), whole) << "nobody ran into her";
}

TEST_F(ModulesTest, AimingCanBeTakenBackForNothing) {
    const std::vector<std::function<void()>> ways{[&] { press("module1"); }, [&] { press("escape"); },
                                                  [&] { flagship->powerOff.hold(*this->target); }};
    fit({"ability_grapple_pull", "ability_aimed_cannon"});
    const std::vector<float> before = state();
    const float power = flagship->apController()->currentAp();
    // Five rounds in all: two ways for the first slot and three for the second.
    for (size_t slot : {0, 1})
        for (int way = 0; way < 3; ++way) {
            if (way == 2 && slot == 0) continue;  // a hybrid needs no reactor
            const std::string key = "module" + std::to_string(slot + 1);
            press(key, 20);
            EXPECT_TRUE(module(slot).isAiming());
            EXPECT_TRUE(camera->wideView.held());
            EXPECT_EQ(command.awaited()->hint, slot == 0 ? "title_deploy_mode" : "title_bow_mode");
            if (way == 0) press(key);
            else ways[size_t(way)]();
            game.runFrames(2);
            EXPECT_EQ(state(), before) << key << " " << way;
            // Ends the hold of the third way, without which the cannon could not be used again.
            // state() does not look at powerOff, so the comparison above is right while it is
            // still held.
            flagship->powerOff.set(*target, false);
            EXPECT_TRUE(module(slot).canUse());
        }
    // Power may have grown in the meantime, so only a loss counts as a failure.
    EXPECT_GE(flagship->apController()->currentAp(), power);

    press("module1", 20);
    flagship->setHitPoints(0);
    game.runFrames(2);
    EXPECT_EQ(TimeScaleService::timeScale(), 1) << "nobody aims any more";
    EXPECT_FALSE(camera->wideView.held() || command.isAnyAwaitingInteraction());
}

TEST_F(ModulesTest, AClickThatWasMeantForTheLastWordsPressesNothing) {
    fit({"ability_aimed_cannon"});
    {
        // The scene lasts as long as this object and ends with the block.
        const Cutscene talk;
        game.runFrames(10);
        Random::script(std::vector(300, 0.));  // so that all displays come back at once
    }
    // A press this soon after the scene is swallowed; half a second later the same key works.
    game.runFrames(6);
    press("module1");
    EXPECT_FALSE(module().isAiming());
    game.runFrames(30);
    press("module1");
    EXPECT_TRUE(module().isAiming());
}

TEST_F(ModulesTest, PassiveModulesWorkWhileTheyAreAboard) {
    struct Row {
        const char* id;
        BuffType type;
        // The whole value of the buff with the module aboard, not the difference.
        float change;
    };
    const Row rows[]{{"ability_power", BuffType::ApMax, 1.25f},
                     {"ability_armor", BuffType::ArmorHpMax, 1.35f},
                     {"ability_msl_reload", BuffType::WeaponReload, 0.82f},
                     {"ability_turret_boost", BuffType::TurretRange, 1.12f},
                     {"ability_support_boost", BuffType::SpDelay, 0.75f},
                     {"ability_more_fighters", BuffType::BomberCount, 1},
                     {"ability_adv_map_info", BuffType::ApRegen, 0.9f}};
    fit({});
    const std::vector<float> before = state();
    for (auto& [id, type, changed] : rows) {
        fit({id});
        // Setting up again and hiding and showing the ship must not apply the module twice;
        // "ability_power" would then give 1.5 instead of 1.25. The ship is copied, so that setup
        // is not handed the record it replaces.
        flagship->setup(Ship(flagship->ship));
        for (bool isShown : {false, true}) flagship->object().setActive(isShown);
        game.runFrames(2);
        EXPECT_FLOAT_EQ(flagship->buff(type), changed) << id;
        // The id becomes a string so that the text is compared and not the pointers.
        EXPECT_EQ(BattleView::current().fullMapInfo.held(), id == std::string("ability_adv_map_info"));
    }
    fit({"ability_power", "ability_power"});
    // The bonuses are summed, 1 + 0.25 + 0.25, and not multiplied, which would give 1.5625.
    EXPECT_FLOAT_EQ(flagship->buff(BuffType::ApMax), 1.5f) << "two of a kind add up";
    fit({});
    EXPECT_EQ(state(), before);
}

TEST_F(ModulesTest, EveryModuleOfTheCatalogueIsKnownHere) {
    // Every default ability must name a template that can be found; otherwise the failure prints
    // the name.
    for (const Ability& ability : DefaultsService::defaultAbilities())
        EXPECT_TRUE(game.templates.find(ability.prefabName)) << ability.prefabName;
}

TEST_F(ModulesTest, TwoOfAKindHaveAKeyEach) {
    fit({"ability_turret_burst", "ability_turret_burst"});
    use("module2");
    // The first slot must stay ready, so a cooldown belongs to the single module and not to its
    // kind.
    EXPECT_EQ(module(0).remainingCooldown(), 0);
    EXPECT_GT(module(1).remainingCooldown(), 0);
}

TEST_F(ModulesTest, ASecondBurstReplacesTheFirstAlsoAfterARefresher) {
    fit({"ability_turret_burst", "ability_refresher"});
    const float before = flagship->buff(BuffType::TurretReload);
    use("module1");
    // The refresher ends the cooldown while the first burst is still at work, which is what makes
    // a second one possible.
    use("module2");
    EXPECT_TRUE(module(0).canUse());
    use("module1");
    // Replaced, not stacked: two bursts together would give 0.55 * 0.55 = 0.3025.
    EXPECT_FLOAT_EQ(flagship->buff(BuffType::TurretReload), before * 0.55f);
    EXPECT_TRUE(game.sound.find("Sound/ability_active_loop")) << "he hears it at work";
    game.runFrames(9 * 60);
    EXPECT_FLOAT_EQ(flagship->buff(BuffType::TurretReload), before);
    EXPECT_FALSE(game.sound.find("Sound/ability_active_loop")) << "and when it ends";
}

TEST_F(ModulesTest, TheCheaperUseIsNotLostOnAModuleThatCostsNothing) {
    fit({"ability_refresher", "ability_dock_all_fighters", "ability_turret_burst"}, "player_proteus");
    const float price = module(2).apCost();
    // The price of the third module is read after every use. The refresher halves it, the second
    // module costs nothing and leaves the discount alone, and the third uses it up, so the full
    // price is back.
    for (auto [key, share] : {std::pair{"module1", 0.5f}, {"module2", 0.5f}, {"module3", 1.f}}) {
        use(key);
        EXPECT_FLOAT_EQ(module(2).apCost(), price * share) << key;
    }
}

TEST_F(ModulesTest, MissilesThatFireThemselvesFindTheirPreyAndEndWithIt) {
    fit({"ability_auto_missile"});
    use();
    const float whole = target->currentHitPoints();
    // By now some missiles have hit and others are in the air; both are needed, or the end of the
    // flight below would prove nothing.
    run(5);
    EXPECT_LT(target->currentHitPoints(), whole);
    auto inFlight = [] { return WeaponSpawnController::current().getAllPlayerProjectiles().size(); };
    EXPECT_GT(inFlight(), 0u);
    target->object().destroy();
    run(0.4);
    EXPECT_EQ(inFlight(), 0u);
}

TEST_F(ModulesTest, OneGreatShotIsOneAlsoWhenGunsReloadSooner) {
    fit({"ability_turret_burst", "ability_aimed_cannon"});
    int blows = 0;
    // Counts every damage event on the target, so a second shot within the eight seconds would
    // show, however weak. The burst goes first so that its shorter reload is in force when the
    // cannon fires.
    target->onDamageReceived.subscribe(*flagship, [&](const ShipDamageResult&) { ++blows; });
    use("module1");
    use("module2");
    run(8);
    EXPECT_EQ(blows, 1);
}

TEST_F(ModulesTest, AGreatGunTellsItsDevelopersWhenItIsOverBeforeItsFirstShot) {
    auto& gun = game.scene()
                    .instantiate("ability_aimed_cannon", {.parent = &flagship->object()})
                    .require<InteractiveAbilityController>();
    // Set before the first frame, in which the durations are checked. Equal values are already too
    // short: the shot would come at 2.5 seconds, just as the module ends.
    gun.ability.duration = 2.5f;
    game.runFrames(1);
    const std::vector<std::string> told = takeLog();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].ends_with("prefireDelay (2.5) cannot be equal to or greater than ability duration (2.5)!"));
    gun.object().destroy();
}

/// What ships without a player do with modules, near the flagship. It costs them power, and the player neither time nor
/// his view.
TEST_F(ModulesTest, EnemiesUseTheirModulesByThemselves) {
    struct Row {
        const char* id;
        double seconds;
        // Asked once, after the given seconds, while the user is still alive.
        std::function<bool(ShipController& user)> hasWorked;
    };
    const Row rows[]{
        {"ability_npc_emp", 4.1, [&](auto&) { return !flagship->behaviorsEnabled(); }},
        {"ability_npc_mines", 8.1, [&](auto&) { return count<ObstacleController>() == 5; }},
        {"ability_npc_drift", 2, [](auto& user) { return user.steeringOff.held() != 0; }},
        {"ability_auto_missile", 2,
         [](auto&) { return !WeaponSpawnController::current().getAllEnemyProjectiles().empty(); }},
        {"ability_grapple_pull", 2, [&](auto&) { return flagship->buff(BuffType::ForwardSpeed) < 0.7f; }},
        {"ability_aimed_cannon", 4,
         [&](auto&) { return flagship->currentHitPoints() < flagship->ship.getMaxHp() - 100; }},
        {"ability_speed_armor", 1, [](auto& user) { return user.buff(BuffType::BaseDamageReceived) < 0.8f; }}};
    fit({});
    // Out of the way, since the users appear ahead of the flagship.
    target->transform().setPosition({0, 0, 200});
    for (auto& [id, seconds, hasWorked] : rows) {
        // Earlier rows may have hurt her, and the row of the cannon compares with a full hull.
        flagship->setHitPoints(flagship->ship.getMaxHp());
        Ship record = *Ship::named("enemy_hawk");
        record.display.level = 99;
        record.maxAuxPower = 200;
        record.abilityLoadout = {{.prefabName = id}};
        ShipController& user = ShipSpawnService::spawnUnit(
            Faction::Enemy, record, {.position = {0, 0, 45}, .rotation = fromAngles({0, 180, 0})}, {});
        // With turrets and weapons off, whatever happens to the flagship comes from the module.
        user.turretsOff.hold(user);
        user.weaponsOff.hold(user);
        game.runFrames(30);
        user.apController()->setCurrentAp(200);
        const float power = user.apController()->currentAp();
        auto& module = *user.get<ShipAbilitiesManager>()->modules().at(0);
        EXPECT_TRUE(module.use()) << id;
        EXPECT_LT(user.apController()->currentAp(), power) << id;
        run(seconds);
        EXPECT_TRUE(hasWorked(user)) << id;
        EXPECT_EQ(TimeScaleService::timeScale(), 1) << id;
        EXPECT_FALSE(camera->wideView.held() || command.isAnyAwaitingInteraction()) << id;
        user.object().destroy();
        // Mines outlive the ship that laid them and would spoil the next row. The four seconds
        // after that let a pulse wear off, which the last check confirms.
        for (auto* mine : game.scene().all<ObstacleController>()) mine->object().destroy();
        run(4);
        EXPECT_TRUE(flagship->behaviorsEnabled()) << id;
    }
}

TEST_F(ModulesTest, GreatGunsOfTheEnemyMeanTheFlagship) {
    fit({});
    // Forty away from the gunner, while the flagship is about fifty away, so the escort is the
    // nearer one.
    escort({40, 0, 50});
    Ship record = *Ship::named("enemy_hawk");
    record.display.level = 99;
    record.maxAuxPower = 200;
    record.abilityLoadout = {{.prefabName = "ability_aimed_cannon"}};
    // Turned 135 degrees, the gunner starts 45 degrees off the flagship. That gives a dot product
    // of about 0.71, so it has to turn towards her to get above 0.9.
    ShipController& gunner = ShipSpawnService::spawnUnit(
        Faction::Enemy, record, {.position = {0, 0, 50}, .rotation = fromAngles({0, 135, 0})}, {});
    game.runFrames(2);
    gunner.apController()->setCurrentAp(200);
    gunner.get<ShipAbilitiesManager>()->modules().at(0)->use();
    run(2.4);
    const Vector3 way = normalized(flagship->transform().position() - gunner.transform().position());
    EXPECT_GT(dot(gunner.transform().forward(), way), 0.9f) << "and not whoever is nearest";
}

/// An ally whom the player has paid spares him.
TEST_F(ModulesTest, AnAllysPulseIsForEnemiesAndNotForThePlayer) {
    fit({});
    Ship record = *Ship::named("enemy_hawk");
    record.maxAuxPower = 200;
    record.abilityLoadout = {{.prefabName = "ability_npc_emp"}};
    // The enemy is at 60 and the flagship near 0. From -60 the enemy is 120 away; from 30 both are
    // 30 away, and the pulse would strike the player as well; from 100 the enemy is 40 away and
    // the player out of reach.
    for (auto [place, isUsed] : {std::pair{Vector3{0, 0, -60}, false}, {{0, 0, 30}, false}, {{0, 0, 100}, true}}) {
        ShipController& ally = ShipSpawnService::spawnUnit(Faction::Friendly, record, {.position = place}, {});
        game.runFrames(30);
        ally.apController()->setCurrentAp(200);
        EXPECT_EQ(ally.get<ShipAbilitiesManager>()->modules().at(0)->use(), isUsed) << place.z;
        ally.object().destroy();
    }
}

TEST_F(ModulesTest, AnEnemyWithNobodyInReachKeepsItsPower) {
    fit({});
    Ship record = *Ship::named("enemy_hawk");
    record.maxAuxPower = 200;
    record.abilityLoadout = {{.prefabName = "ability_npc_emp"}, {.prefabName = "ability_npc_drift"}};
    ShipController& user = enemy(record, {0, 0, 300});
    game.runFrames(30);
    user.apController()->setCurrentAp(200);
    const float power = user.apController()->currentAp();
    const auto modules = user.get<ShipAbilitiesManager>()->modules();
    // A refused use must cost nothing, neither power nor cooldown.
    EXPECT_FALSE(modules.at(0)->use());
    EXPECT_EQ(modules.at(0)->remainingCooldownTime(), 0);
    // The second module does start its cooldown with nobody in reach, but still takes no power.
    modules.at(1)->use();
    EXPECT_GT(modules.at(1)->remainingCooldownTime(), 0) << "it had looked for somebody";
    EXPECT_GE(user.apController()->currentAp(), power);
}
