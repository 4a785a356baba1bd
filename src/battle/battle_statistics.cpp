/*
 * Carries the results of a battle over into the saved profile and the saved Outlaws run. Each
 * tracking function fetches a record from PrefsService, changes its own copy and writes that back,
 * so a change counts only once the setter has been called. The functions add to what is stored and
 * do not notice repetition: calling one twice for the same battle counts it twice. The hit point
 * functions read the flagship from the ShipInstanceManager and feed the repair of a run's ship.
 */
#include "battle/battle_statistics.h"

#include <algorithm>
#include <cmath>

#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static ShipInstanceManager& units() { return ShipInstanceManager::current(); }

float BattleStatistics::maxPlayerHp() {
    const Ship* flagship = units().playerShipRecord();
    return flagship ? flagship->getMaxHp() : 0;
}

float BattleStatistics::currentPlayerHp() {
    const float hull = units().playerHitPoints();
    // Repairs still due count only while the hull holds: 300 with 150 due and a maximum of 400
    // gives 400, but a hull of 0 stays 0. The check also comes before playerShip() is
    // dereferenced.
    return hull > 0 ? std::min(hull + units().playerShip()->repairsDue, maxPlayerHp()) : 0;
}

static void add(PlayerStats& stats, const BattleSession& battle) {
    stats.totalGametime += battle.gameTime;
    stats.escapePodsSpawned += battle.escapePodsSpawned;
    stats.escapePodsCaptured += battle.escapePodsCaptured;
    stats.projectileHits += battle.projectileHits;
    stats.projectilesIntercepted += battle.projectilesIntercepted;
    stats.damageDealt += battle.damageDealt;
    stats.damageTaken += battle.damageTaken;
    stats.enemyShipKills += battle.enemyShipKills;
    stats.enemyFighterKills += battle.enemyFighterKills;
    stats.escapePodKills += battle.escapePodKills;
    stats.structureKills += battle.structureKills;
    stats.armorDamageDealt += battle.armorDamageDealt;
    stats.armorsBroken += battle.armorsBroken;
    stats.subsystemDamageDealt += battle.subsystemDamageDealt;
    stats.subsystemsDisabled += battle.subsystemsDisabled;
    stats.subsystemsImpaired += battle.subsystemsImpaired;
    stats.pickupsCollected += battle.pickupsCollected;
    // A record and not a sum, unlike the counters above.
    stats.highestCombo = std::max(stats.highestCombo, battle.maxComboCount);
    for (const std::string& missile : battle.projectilesFired) ++stats.projectilesFired[missile];
    // The last battle weighs as much as all before it, also one in which nothing was fired.
    float accuracy =
        std::clamp(float(battle.projectileHits) / (float(battle.projectilesFired.size()) + 0.0001f), 0.f, 1.f);
    // A stored 0.8 and a battle with 5 hits from 10 shots give 0.65.
    stats.averageAccuracy = (stats.averageAccuracy + accuracy) * 0.5;
}

void BattleStatistics::trackOnMissionEnd() {
    PlayerProfile profile = PrefsService::playerProfile();
    // Needs a BattleTrackingService in the scene, as its instance is not checked.
    add(profile.stats, BattleTrackingService::instance()->session);
    if (const Ship* flagship = units().playerShipRecord()) ++profile.stats.shipsUsed[flagship->prefabName];
    PrefsService::setPlayerProfile(profile);
}

// Multiplies the limits as they stand, so repeated calls compound: 100 becomes 150 and then 225
// with a factor of 1.5.
static void raiseBounty(Outlaws::Sector& sector, float factor) {
    const Mission* boss = sector.bossMission();
    for (Outlaws::MapNode& node : sector.map) {
        // Compares addresses, not contents, so only the sector's own boss mission matches. Without
        // a boss nothing does.
        if (!node.mission || &*node.mission != boss) continue;
        for (Reward& reward : node.mission->rewards) {
            for (int* amount : {&reward.minAmount, &reward.maxAmount})
                *amount = int(std::nearbyint(factor * float(*amount)));
            // Comes after both limits have changed, so that the new draw falls within them.
            reward.drawAgain();
        }
    }
}

// Fetches the profile itself, so that no copy from before the caller's updates of fuel and session
// is written back. The two flags add 1 or 0.
static void trackOutlawsMissionLifetime(const OutlawsOutcome& outcome, bool isSectorCrossed) {
    PlayerProfile profile = PrefsService::playerProfile();
    OutlawsStats::Lifetime& lifetime = profile.outlaws.lifetime;
    ++lifetime.missions;
    lifetime.completeMissions += outcome.isVictory;
    lifetime.sectors += isSectorCrossed;
    lifetime.earnings += outcome.rewardMoney;
    lifetime.shipKills += outcome.kills;
    PrefsService::setPlayerProfile(profile);
}

void BattleStatistics::trackOutlawsMissionEnded(const OutlawsOutcome& outcome) {
    Outlaws::Session run = PrefsService::playableOutlawsSession();
    if (run.isEmpty()) return logWarning("trackOutlawsMissionEnded: Missing profile or session data!");
    ++run.missions;
    run.completeMissions += outcome.isVictory;
    run.totalMoney += outcome.rewardMoney;
    run.shipKills += outcome.kills;
    run.currentShipHp = outcome.playerHp;
    if (outcome.fuelSpend > 0) PrefsService::updateFuel(-outcome.fuelSpend);

    // A reference into the copy: what changes here is saved with run further down.
    Outlaws::Sector& sector = *run.currentSector;
    if (!outcome.moveNode.empty()) sector.currentLocation = outcome.moveNode;
    sector.threatLevel = std::clamp(sector.threatLevel + outcome.threatAdjust, 0, Outlaws::Sector::MAX_THREAT);
    if (outcome.bossRewardAdjust != 0) raiseBounty(sector, outcome.bossRewardAdjust);
    // Asked after the move and the change of threat, so it judges the sector as the battle leaves
    // it.
    run.totalSectors += sector.didReachEnd();
    PrefsService::updatePlayableOutlawsSession(run);
    trackOutlawsMissionLifetime(outcome, sector.didReachEnd());
}

float BattleStatistics::trackOutlawsRepair(float hitPoints) {
    Outlaws::Session run = PrefsService::playableOutlawsSession();
    // Limited by what is missing: with 450 of 500 an offer of 80 mends 50, and one of 30 mends 30.
    // A hull at or above the maximum gains nothing. hitPoints must not be negative, since clamp
    // needs ordered limits.
    const float gained = std::clamp(maxPlayerHp() - run.currentShipHp, 0.f, hitPoints);
    run.currentShipHp += gained;
    PrefsService::updatePlayableOutlawsSession(run);
    return gained;
}

// Only keeps count; the run's money is not touched here.
void BattleStatistics::trackOutlawsRepairCost(float cost) {
    PlayerProfile profile = PrefsService::playerProfile();
    profile.outlaws.lifetime.repairCosts += cost;
    PrefsService::setPlayerProfile(profile);
}
