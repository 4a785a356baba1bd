/*
 * Calls each support power once and checks both when its effect comes and how large it is. A row
 * of the table gives a time at which nothing may have happened yet, a later time, the function
 * that measures the effect, and the bounds it must then lie in. supportPowerTests() makes one test
 * of each row, and testSupportPower() finds the row again by its id.
 */
#include "devtools/battle_tests/support_power_tests.h"

#include "abilities/effects/hp_percent_damage_effect_controller.h"
#include "abilities/support/support_power_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/support_service.h"
#include "combat/player_command.h"
#include "devtools/battle_tests/battle_tests.h"
#include "devtools/battle_tests/suites.h"
#include "foundation/find_by.h"
#include "npc/squadrons/fighter_groups.h"
#include "ships/ship_controller.h"

template <class T> static float count(const ShipController& target) { return float(target.scene().all<T>().size()); }
/// The casing of the Big One takes 1 before its blast.
static float lost(const ShipController& target) {
    const float hull = target.ship.getMaxHp() - target.currentHitPoints();
    return hull > 1 ? hull : 0;
}
// Has to be 0 before the strike, so placing an idle enemy must not itself switch its behaviours
// off.
static float stunned(const ShipController& target) { return float(!target.behaviorsEnabled()); }
static float squadrons(const ShipController&) { return float(FighterGroups::current().ofPlayer().size()); }

const std::vector<SupportPowerCase>& SupportPowerCase::all() {
    static constexpr auto pickups = count<PickupController>, hazards = count<HpPercentDamageEffectController>;
    // In this row no pickup may exist 3.9 seconds after the call, and exactly two must exist at
    // 4.1.
    static const std::vector<SupportPowerCase> cases{{"support_power_ammo_supply", 3.9, 4.1, pickups, 2, 2},
                                                     {"support_power_energy_supply", 3.9, 4.1, pickups, 2, 2},
                                                     {"support_power_repair_supply", 4.9, 5.1, pickups, 1, 1},
                                                     {"support_power_care_package", 5.9, 6.1, pickups, 4, 4},
                                                     {"support_power_msl_strike", 2.9, 3.1, lost, 20, 600},
                                                     {"support_power_toxic_strike", 3.9, 4.1, hazards, 1, 1},
                                                     {"support_power_emp_strike", 3.9, 4.1, stunned, 1, 1},
                                                     {"support_power_nuke_strike", 12.9, 13.1, lost, 420, 532},
                                                     {"support_power_gun_corvette", 5, 6.5, squadrons, 1, 1},
                                                     {"support_power_msl_corvette", 5, 6.5, squadrons, 1, 1},
                                                     {"support_power_repair_corvette", 5, 6.5, squadrons, 1, 1}};
    return cases;
}

/// Strikes go to the enemy, all else to a place ahead of the flagship.
static Routine testSupportPower(BattleTests& tests, std::string id, float distFromPlayer) {
    constexpr float ahead = 50;
    const Handle<ShipController> enemy = tests.placeEnemy(distFromPlayer);
    const SupportPowerCase& expected = *findBy(SupportPowerCase::all(), id, &SupportPowerCase::id);
    // Kept as a local for the whole test, because the iterator found in it is used again after a
    // wait.
    const auto powers = SupportService::current().powers();
    const auto power = std::ranges::find(powers, id, [](auto* power) { return power->supportPower.prefabName; });
    if (power == powers.end()) throw std::runtime_error("there is no " + id);
    co_await seconds(0.5);

    PlayerCommand::current().addSupportPoints(PlayerCommand::maxSupportPoints);
    const Transform& flagship = tests.player().transform();
    // The target follows from the power's type, whereas supportPowerTests() goes by the end of the
    // id, so for a new strike both must agree.
    const bool isStrike = (*power)->supportPower.type == SupportPowerType::Offense;
    // Squadrons summoned by earlier tests may still be on the shared field: with one there
    // already, the next summons makes two, and 2 - 1 = 1 is what counts.
    const float squadronsBefore = squadrons(*enemy);
    (*power)->execute(isStrike ? enemy->transform().position() : flagship.position() + flagship.forward() * ahead);
    const auto came = [&] { return expected.measure(*enemy) - (expected.measure == squadrons ? squadronsBefore : 0); };
    co_await seconds(expected.before);
    if (came() != 0) throw std::runtime_error(id + " comes too early");
    co_await seconds(expected.after - expected.before);
    tests.check(came() >= expected.least && came() <= expected.most, id + " OK!");
    // The next supply test may share this field, and pickups left over would make its own seem to
    // come too early.
    for (PickupController* pickup : tests.scene().all<PickupController>()) pickup->object().destroy();
}

std::vector<BattleTest> supportPowerTests() {
    constexpr float firstStrike = 50, fartherEachTime = 100;
    std::vector<BattleTest> tests;
    float strikeDistance = firstStrike;
    for (const SupportPowerCase& power : SupportPowerCase::all()) {
        const bool isStrike = power.id.ends_with("strike");
        const char* family = isStrike                     ? "testStrikeSupportPowers"
                             : power.measure == squadrons ? "TestSummonSupportPowers"
                                                          : "testSupplySupportPowers";
        // The exchange hands out the old distance and stores the next, so the four strikes land at
        // 50, 150, 250 and 350, each away from what the earlier ones left behind.
        const float distance = isStrike ? std::exchange(strikeDistance, strikeDistance + fartherEachTime) : 350;
        // Neighbouring rows of one family share a field, so keep them together in the table; a row
        // in between would cause another clearing.
        const bool goesOn = !tests.empty() && tests.back().name == family;
        tests.push_back(
            {family, [id = power.id, distance](BattleTests& t) { return testSupportPower(t, id, distance); }, goesOn});
    }
    return tests;
}
