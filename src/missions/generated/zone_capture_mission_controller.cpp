/*
 * Runs a battle for zones in which the side whose tickets run out first loses. onStart() opens the
 * tickets and connects waves, zones and the bonus; story() then gives the briefing, lets the waves
 * come and waits for one side to run dry. Meanwhile a timer and each new wave send the enemies to
 * the zones they should take. A defeat enables escape at once, while a victory leads, unless
 * enemyLoseAt0Tk is set, to a last phase in which friends land and the remaining enemies flee.
 */
#include "missions/generated/zone_capture_mission_controller.h"

#include <ranges>

#include "battle/background_music_service.h"
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_tracking_service.h"
#include "combat/cutscene.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/enemy_waves.h"
#include "missions/frame/truce.h"
#include "missions/generated/zone_tickets.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<ZoneCaptureMissionController> registered;

static constexpr float playersPartOnHard = 0.85f;
static constexpr double planningInterval = 5;
/// Seconds between waves in a one-shot run, where plates last longer and one ship more may be there.
static constexpr float intervalInOneShot = 35;
/// Friends hurry. Enemies who run are slower, because they carry what they can.
static constexpr float hurrying = 1.35f, laden = 0.75f;

namespace {

/// Pays for how the battle was fought when it ends, also when the mission's map is gone by then.
class FightBonus : public Component {
public:
    float perKill = 0, perDamage = 0;

    void onStart() override {
        BattleStateService::current().onBattleEndResultChanged.subscribe(*this, [this](BattleEndResult) { pay(); });
    }

private:
    // With 100 for a kill and 0.5 for damage, 3 kills and 250 damage give 300 + 125 = 425. When
    // the sum rounds to less than 1, no reward is added, so there is no empty entry.
    void pay() const {
        const BattleSession& session = BattleTrackingService::current().session;
        const int bonus = int(rounded(perKill * float(session.enemyShipKills) + perDamage * session.damageDealt));
        if (bonus >= 1)
            MissionHelperController::mission().rewards.emplace_back(ResourceType::MoneyBonus, bonus, 1, true, true);
    }
};
const RegisterComponent<FightBonus> registeredBonus;

}  // namespace

void ZoneCaptureMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("captureZones", captureZones);
    f("maxFriendlies", maxFriendlies);
    f("enemyLoseAt0Tk", enemyLoseAt0Tk);
    f("winIfNoEnemiesOnReinforcement", winIfNoEnemiesOnReinforcement);
    f("enemyDefeatPhaseBgm", enemyDefeatPhaseBgm);
    f("bonusPerEnemyDestroyed", bonusPerEnemyDestroyed);
    f("bonusPerDmg", bonusPerDmg);
    f("lootPart", lootPart);
    f("lowTicketThreshold", lowTicketThreshold);
}

// Has to run before onStart(), which copies the bonuses. enemyLoseAt0Tk is turned off, so a
// victory goes on with the enemy's flight. hurry() follows the new interval, for that assignment
// would overwrite whatever it had done to it. High risk and one shot are asked separately, so
// their changes can add up.
void ZoneCaptureMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    auto& waves = require<EnemyWaves>();
    enemyLoseAt0Tk = false;
    waves.infiniteEnemySpawn = false;
    maxFriendlies = run.isHighRisk() ? 1 : 2;
    if (run.isOneShot()) waves.waveIntervalMin = waves.waveIntervalMax = intervalInOneShot;
    if (run.isHighRisk()) {
        waves.hurry();
        bonusPerDmg *= 1.5f;
        bonusPerEnemyDestroyed *= 1.25f;
    }
    if (run.isOneShot()) {
        ++waves.waveSizeMin;
        ++waves.maxConcurrentEnemies;
    }
}

ZoneTickets& ZoneCaptureMissionController::tickets() const { return require<ZoneTickets>(); }

std::vector<CaptureZoneController*> ZoneCaptureMissionController::zones() const {
    std::vector<CaptureZoneController*> all;
    for (const SceneObject* zone : captureZones->children()) all.push_back(&zone->require<CaptureZoneController>());
    return all;
}

void ZoneCaptureMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    mission().objective = MissionObjective::None;
}

void ZoneCaptureMissionController::onStart() {
    tickets().open(zones(), isNormalDifficulty() ? 1 : playersPartOnHard);
    // The chance of each item is scaled once, as its ship arrives: 0.5 with a lootPart of 0.4
    // becomes 0.2. New ships get their orders at once, instead of waiting up to five seconds for
    // the next planning.
    require<EnemyWaves>().onWaveSpawned.subscribe(*this, [this](const EnemyWaves::Ships& wave) {
        for (ShipController* unit : wave)
            for (auto& [name, item] : unit->ship.lootLoadout.items) item.chance *= lootPart;
        updateNPCZoneCaptureBehavior();
    });
    for (CaptureZoneController* zone : zones())
        zone->onOwnerChanged.subscribe(*this, [this](Faction) { showObjectives(); });
    // It goes on the service's object and gets copies of the rates, so it needs nothing from this
    // script later.
    auto& bonus = MissionConfigService::current().object().add<FightBonus>();
    bonus.perKill = bonusPerEnemyDestroyed;
    bonus.perDamage = bonusPerDmg;
}

Routine ZoneCaptureMissionController::story() {
    co_await briefing();
    presentRedAlert();
    showObjectives();
    // Only after the briefing, so that no wave comes into the conversation.
    require<EnemyWaves>().canSpawnEnemyWaves = true;
    Routine plans = every(*this, planningInterval, [this] { updateNPCZoneCaptureBehavior(); });
    Routine ourWarning = warnWhenLow(Faction::Friendly, "low_tk_friendly"),
            theirWarning = warnWhenLow(Faction::Enemy, "low_tk_enemy");
    auto isOut = [this](Faction side) { return tickets().left(side) <= 0; };
    // firstOf() gives the index of what ended first: 1 is the enemy's side running out, 0 the
    // player's.
    const bool isWon = co_await firstOf(until([=] { return isOut(Faction::Friendly); }),
                                        until([=] { return isOut(Faction::Enemy); })) == 1;
    // The plans must end here, or the next one could send fleeing enemies back to the zones.
    for (Routine* over : {&plans, &ourWarning, &theirWarning}) over->stop();
    presentObjectives({});
    if (!isWon) {
        disableZones();
        co_await onDefeat();
    } else if (enemyLoseAt0Tk) {
        enableEscapeAsVictory(true);
    } else {
        co_await onEnemyDefeatContinue();
    }
}

Routine ZoneCaptureMissionController::briefing() {
    // Cutscene and truce live until the briefing is over, while the conversation ends with its own
    // block, so they also cover the view of the zones and msg_1.
    Cutscene cutscene;
    Truce truce;
    {
        Conversation talk(Scenario::anyOf("outlaws_zone_assault_scenario"));
        co_await talk.play();
    }
    showZones(cutscene);
    co_await say("msg_1");
}

/// The camera looks from so high that each buoy, which lies below the ice, is seen inside its ring.
void ZoneCaptureMissionController::showZones(Cutscene& cutscene) const {
    constexpr float roomAroundRing = 1.3f;
    std::vector<BattleCameraService::CutsceneTarget> places;
    for (CaptureZoneController* zone : zones()) places.push_back({zone->object(), zone->radius * roomAroundRing});
    cutscene.show(places);
    cutscene.lookFrom({65, 0, 0});
}

/// Arrows lead to all buoys that are not the player's.
void ZoneCaptureMissionController::showObjectives() {
    Objective take = secondary("objective_2");
    for (const CaptureZoneController* zone : zones())
        if (zone->owner() != Faction::Friendly) take.places.push_back(zone->transform().position());
    presentObjectives({primary("objective_1"), take});
}

// Enemies go for zones that are not theirs. Only when they hold all of them does the list stay
// whole, as it would be empty otherwise: with one of three held, the other two are wanted; with
// three of three, all three.
void ZoneCaptureMissionController::updateNPCZoneCaptureBehavior() {
    std::vector<CaptureZoneController*> wanted = zones();
    const bool hasAll = std::ranges::all_of(wanted, [](auto* zone) { return zone->owner() == Faction::Enemy; });
    if (!hasAll) std::erase_if(wanted, [](auto* zone) { return zone->owner() == Faction::Enemy; });
    std::vector<Handle<SceneObject>> buoys;
    for (CaptureZoneController* zone : wanted) buoys.emplace_back(zone->object());
    for (ShipController* enemy : units().activeEnemyShips())
        if (auto* pilot = enemy->get<NPCMovementController>()) pilot->orders.places = buoys;
}

Routine ZoneCaptureMissionController::warnWhenLow(Faction side, const char* line) {
    co_await until([this, side] { return tickets().part(side) < lowTicketThreshold; });
    say(line);
}

void ZoneCaptureMissionController::disableZones() { tickets().close(); }

/// An enemy who is still coming down lands first, where the others are, and flees then: from the edge he would only
/// sail along it.
Routine ZoneCaptureMissionController::flee(Handle<ShipController> enemy) {
    co_await until([enemy] {
        // A ship that is gone has no arrival either, so the wait ends for her too, and the test
        // below must come before she is used.
        const auto* arrival = enemy ? enemy->get<ShipArrival>() : nullptr;
        return !arrival || arrival->landings > 0;
    });
    if (!enemy || enemy->isDeadOrDestroyed()) co_return;
    strengthen(*enemy, {{BuffType::ForwardSpeed, laden}});
    ShipArrival::moveToExitSequence(*enemy, {}, true);
}

Routine ZoneCaptureMissionController::onEnemyDefeatContinue() {
    isEnemyBeaten = true;
    if (winIfNoEnemiesOnReinforcement) sealVictory();
    // Comes before the flight, since a new wave would be given zone orders again through
    // onWaveSpawned.
    require<EnemyWaves>().canSpawnEnemyWaves = false;
    disableZones();
    std::vector<Ship> friends = mission().friendlies;
    // min() keeps resize() from growing the list, which would add blank ships: three friends with
    // maxFriendlies at 2 become two, one friend stays one.
    friends.resize(std::min(friends.size(), size_t(maxFriendlies)));
    for (ShipController* unit : land(Faction::Friendly, friends, {})) {
        strengthen(*unit, {{BuffType::ForwardSpeed, hurrying}});
        if (auto* pilot = unit->get<NPCMovementController>()) pilot->orders.placePriority = 0;
    }
    for (ShipController* enemy : units().activeEnemyShips()) flee(*enemy);
    co_await say("reinforcements");
    co_await seconds(1.5);
    if (units().hasEnemies()) {
        // There is nothing to hold out for once the last one has sunk.
        auto isIceClear = [] { return !units().hasActiveEnemyShips(); };
        if (!isIceClear()) co_await firstOf(say("reinforcements_objective"), until(isIceClear));
        // The wait may have ended with the last ship and not with the message, which could then
        // still be up.
        if (auto* alerts = AlertUIController::instance(); alerts && isIceClear()) alerts->dismissQuickAlert();
        onAlternatDefeatSetup();
    } else if (winIfNoEnemiesOnReinforcement) {
        enableEscapeAsVictory(false);
    }
}

Routine ZoneCaptureMissionController::onDefeat() {
    enableEscapeAsDefeat(true);
    co_return;
}

void ZoneCaptureMissionController::onAlternatDefeatSetup() {
    enableEscapeAsVictory(false);
    // The second objective is added only while enemies are left, as the last may have gone during
    // the message.
    std::vector<Objective> objectives{primary("objective_4")};
    if (units().hasEnemies()) objectives.push_back(secondary("objective_3"));
    presentObjectives(objectives);
    auto* music = BackgroundMusicService::instance();
    if (music && !enemyDefeatPhaseBgm.empty()) music->playMusic(enemyDefeatPhaseBgm);
}
