/*
 * Runs a fight against waves of enemies, which in one kind is led off by a paymaster whose early
 * sinking earns money. The story routine sets the order: briefing, first wave, the hunt if a
 * paymaster has come, the wait until EnemyWaves reports itself cleared, and the pay. Spawning
 * stays off from onCreate until the briefing is over. The hunt leaves its result in
 * remainingTimeOnVipKill, which stays 0 if he escapes or there was none, and payForTime turns it
 * into a reward at the end.
 */
#include "missions/generated/elimination_mission_controller.h"

#include "battle/field/ship_loot_drop_controller.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "missions/frame/countdown.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/truce.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"
#include "weapons/weapon_disguise_controller.h"

static const RegisterComponent<EliminationMissionController> registered;

/// Seconds of silence before the first word, and that are left when the player is warned.
static constexpr float openingPause = 2, warningTime = 15;
static constexpr float roomAroundVip = 17.5f, fleeingSpeed = 2;
/// Units around the paymaster's place in which there is no rock, if there is such a place.
static constexpr float roomToLand = 25;
/// Seconds for which the paymaster passes for freight.
static constexpr double maskedSeconds = 1.75;
/// How likely the paymaster has more aboard than money.
static constexpr float moduleChance = 0.2f, turretChance = 0.1f;

void EliminationMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("enemyVip", enemyVip);
    f("worldMarker", worldMarker);
    f("timerLimitSeconds", timerLimitSeconds);
    f("bonusPerSecond", bonusPerSecond);
}

// Scales the fields in place, so it has to run once, after they were read: 300 seconds become 225,
// and a second call would leave 168.75. The pay rises from 100 to 125 a second, yet the highest
// possible bonus falls from 30000 to 28125.
void EliminationMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    auto& waves = require<EnemyWaves>();
    if (run.isHighRisk()) {
        timerLimitSeconds *= 0.75f;
        bonusPerSecond *= 1.25f;
        waves.hurry();
    }
    if (run.isOneShot()) {
        ++waves.enemyWaves;
        waves.maxConcurrentEnemies += 2;
    }
    // Either flag counts as 0 or 1, so a run with both adds two ships to the lower and to the
    // upper bound, and the range keeps its width.
    const int moreShips = run.isHighRisk() + run.isOneShot();
    waves.waveSizeMin += moreShips;
    waves.waveSizeMax += moreShips;
}

void EliminationMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    auto& waves = require<EnemyWaves>();
    waves.infiniteEnemySpawn = waves.canSpawnEnemyWaves = false;
    countWaves();
}

Routine EliminationMissionController::story() {
    auto& waves = require<EnemyWaves>();
    toggleSupplies(false);
    co_await briefing();

    waves.canSpawnEnemyWaves = true;
    if (waves.currentEnemyWave == 0)  // otherwise the first one is here already
        for (ShipController* unit : waves.spawnEnemyWave()) unit->toggleAllShipBehaviors(*this, true);
    co_await presentRedAlert();
    toggleSupplies(true);
    if (vipUnit) co_await huntVip();
    presentObjectives({primary("objective_1")});
    co_await until([&waves] { return waves.areCleared(); });
    // A dead player is paid nothing, even for a paymaster he sank in time.
    if (!playerInstance() || playerInstance()->isDeadOrDestroyed()) co_return;

    enableEscapeAsVictory(false);
    presentObjectives({});
    payForTime();
}

Routine EliminationMissionController::briefing() {
    // Both objects live as long as this routine, so they end by either exit, before story lets the
    // waves spawn.
    Cutscene cutscene;
    Truce truce;
    hushMusic();
    co_await seconds(openingPause);
    Conversation talk(
        Scenario::anyOf(enemyVip ? "outlaws_timed_elimination_scenario" : "outlaws_elimination_scenario"));
    co_await talk.play();
    co_await say("msg_1");
    if (!enemyVip) co_return;
    spawnEnemyVip();
    cutscene.show({{vipUnit->object(), roomAroundVip}}, {.isStiff = true});
    co_await say("msg_vip_1");
    co_await say("msg_vip_2");
}

void EliminationMissionController::spawnEnemyVip() {
    Ship record = withPrizes(MissionDifficultyService::applyToEnemies({*enemyVip}, mission().difficulty).front(),
                             moduleChance, turretChance);
    record.display.name = getMissionStringRes("vip_title");
    std::vector<Pose> places = placesIn(enemyShipSpawns);
    Random::shuffle(places);
    auto isFree = [](const Pose& place) { return ShipArrival::isSafeSpawnPoint(place.position, {}, roomToLand); };
    // The key is a bool, so max takes the first free place of the shuffled list: of blocked, free,
    // free it is the second. If none is free, he gets the first place anyway. The list must not be
    // empty.
    const Vector3 point = std::ranges::max(places, {}, isFree).position;
    vipUnit = ShipSpawnService::spawnUnit(Faction::Enemy, record, {.position = point}, {});
    ++require<EnemyWaves>().maxConcurrentEnemies;  // he takes nobody's place
    auto& mask = vipUnit->require<WeaponDisguiseController>();
    mask.disableWeaponsOnStart = true;
    after(mask, maskedSeconds, [&mask] { mask.ejectDisguisesAndSpawnWeapons(); });
    // Ship or script may be gone before the landing ends, so the callback holds handles and gives
    // up without either.
    ShipArrival::animateShipSpawn(*vipUnit, point, {.delay = 0}, [unit = vipUnit, script = Handle(*this)] {
        if (!unit || !script) return;
        unit->setNpcEnabled(*script, true);
        script->markerInstance = unit->scene().instantiate(script->worldMarker, {.parent = &unit->object()});
    });
}

Routine EliminationMissionController::huntVip() {
    presentObjectives({primary("objective_1"), secondary("objective_2")});
    Countdown countdown(getMissionStringRes("timer_title"), timerLimitSeconds);
    auto isSunk = [this] { return !vipUnit || vipUnit->isDeadOrDestroyed(); };
    // Index 1 means that the countdown was first, which is 285 seconds into a limit of 300. The
    // warning is not awaited, so the hunt goes on while it is spoken.
    if (co_await firstOf(until(isSunk), countdown.reaches(warningTime)) == 1) say("msg_vip_escape");
    co_await firstOf(until(isSunk), countdown.reaches(0));
    if (markerInstance) markerInstance->destroy();
    // Asks the ship again instead of using the result of the wait, so a sinking in the last moment
    // still counts. An empty handle counts as sunk, too.
    if (isSunk()) remainingTimeOnVipKill = countdown.secondsLeft();
    else triggerVipEscape();
}

void EliminationMissionController::triggerVipEscape() {
    // His hold is emptied before he sets off, so the prizes he was given at his spawning are out
    // of reach from here on.
    vipUnit->require<ShipLootDropController>().setup({});
    strengthen(*vipUnit, {{BuffType::ForwardSpeed, fleeingSpeed}});
    ShipArrival::moveToExitSequence(*vipUnit, {}, true);
    say("msg_vip_escape_start");
}

void EliminationMissionController::payForTime() {
    // With 120.4 seconds left at 100 credits, this is 12040. A paymaster who escaped leaves 0
    // seconds, and no reward is added.
    const int bonus = int(rounded(remainingTimeOnVipKill * bonusPerSecond));
    if (bonus >= 1) mission().rewards.emplace_back(ResourceType::MoneyBonus, bonus, 1, true, true);
}
