/*
 * Keeps the list of a battle's units with their sides and answers who is nearest, who is left and
 * which ship the player flies. add() and remove() are the ways into and out of the list; they
 * change it first and then raise their events, and move() and withdraw() build on them. Searches
 * go through handles, so a unit that no longer exists is passed over even if its entry is still
 * there. The same list serves to put units without a player to rest and to wake them.
 */
#include "ships/ship_instance_manager.h"

#include <algorithm>

#include "combat/player_command.h"
#include "ships/player_ship_unit.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipInstanceManager> registered;

void ShipInstanceManager::fields(Fields& f) {
    f("enemySpawnPoints", enemySpawnPoints);
    f("friendlySpawnPoints", friendlySpawnPoints);
}

ShipController* ShipInstanceManager::playerShip() const { return player.get(); }

void ShipInstanceManager::setPlayerShip(ShipController& unit) {
    player = unit;
    unit.isPlayerPrimaryUnit = true;
    // The record is copied while the unit still exists, so that playerShipRecord() has an answer
    // after the handle has become null.
    unit.onSecondaryExplosionStart.subscribe(*this, [this, &unit] { lostPlayer = unit.ship; });
    PlayerCommand::current().setFlagship(PlayerShipUnit::of(unit));
    onPlayerShipChanged.raise(unit);
    onEnemyOrPlayerChanged.raise();
    offerTarget();
}

void ShipInstanceManager::offerTarget() {
    if (player && !PlayerCommand::current().target()) PlayerTarget::next();
}

const Ship* ShipInstanceManager::playerShipRecord() const {
    return player ? &player->ship : lostPlayer ? &*lostPlayer : nullptr;
}

float ShipInstanceManager::playerHitPoints() const { return player ? std::max(0.f, player->currentHitPoints()) : 0; }

ShipInstanceManager::Units ShipInstanceManager::playerShips() const {
    Units ours = units(Faction::Friendly);
    // Taken out and put back in front, the flagship comes first and once, whether or not it was
    // added to the friendly side.
    std::erase(ours, player.get());
    if (player) ours.insert(ours.begin(), player.get());
    std::erase_if(ours, [](ShipController* unit) { return !unit->isPlayerOwned() || unit->isDeadOrDestroyed(); });
    return ours;
}

void ShipInstanceManager::add(ShipController& unit, Faction faction) {
    if (faction == Faction::Unknown) return;
    if (std::ranges::any_of(entries, [&](const Entry& entry) { return entry.unit.number() == unit.number(); })) return;
    entries.push_back({unit, faction});
    // A unit that arrives during a rest has to join it, since switchNPCs() reached just those
    // listed at the time.
    if (areNPCsResting && !unit.isPlayerOwned()) unit.toggleAllShipBehaviors(*this, false);
    onUnitsUpdated.raise(faction);
    if (faction != Faction::Enemy) return;
    onEnemyOrPlayerChanged.raise();
    offerTarget();
}

void ShipInstanceManager::remove(ShipController& unit) {
    auto entry = std::ranges::find(entries, unit.number(), [](const Entry& e) { return e.unit.number(); });
    if (entry == entries.end()) return;
    Faction faction = entry->faction;
    entries.erase(entry);
    // switchNPCs() will not reach the unit once it is off the list, so its behaviors are given
    // back here.
    if (areNPCsResting) unit.toggleAllShipBehaviors(*this, true);
    onUnitsUpdated.raise(faction);
    if (faction != Faction::Enemy) return;
    // The target is cleared before onDecisiveLoss, so listeners do not find the player aiming at
    // the last enemy that has just gone.
    if (!hasEnemies() && PlayerCommand::current().target()) PlayerCommand::current().setTarget(nullptr);
    onDecisiveLoss.raise();
}

void ShipInstanceManager::withdraw(ShipController& unit) {
    // Asked before remove(), which clears the target when the last enemy goes.
    bool wasTarget = PlayerTarget::is(unit);
    remove(unit);
    if (wasTarget) PlayerTarget::closestToFlagship();
}

void ShipInstanceManager::move(ShipController& unit, Faction faction) {
    if (std::ranges::any_of(entries,
                            [&](const Entry& entry) { return entry.unit == unit && entry.faction == faction; }))
        return;
    // For a unit that leaves the enemy side this raises onDecisiveLoss before it is on its new
    // side. The unit moves to the end of the list, and with Faction::Unknown it ends up on no
    // side, because add() turns that away.
    remove(unit);
    add(unit, faction);
}

ShipInstanceManager::Units ShipInstanceManager::units(Faction faction) const {
    Units found;
    for (const Entry& entry : entries)
        if (entry.unit && entry.faction == faction) found.push_back(entry.unit.get());
    return found;
}

ShipInstanceManager::Units ShipInstanceManager::activeEnemyShips() const {
    Units found = units(Faction::Enemy);
    std::erase_if(found,
                  [](ShipController* unit) { return unit->unitType != UnitType::Ship || unit->isDeadOrDestroyed(); });
    return found;
}

static int podsAmong(const ShipInstanceManager::Units& units) {
    return int(std::ranges::count(units, UnitType::EscapePod, &ShipController::unitType));
}

int ShipInstanceManager::escapePodInstanceCount() const {
    return podsAmong(units(Faction::Enemy)) + podsAmong(units(Faction::Friendly));
}

static bool isWorthGoingFor(const ShipController& unit) {
    return unit.unitType != UnitType::EscapePod && unit.unitType != UnitType::Fighter && !unit.isDeadOrDestroyed();
}

static ShipInstanceManager::Units byDistance(const ShipInstanceManager::Units& units, Vector3 point) {
    std::vector<std::pair<float, size_t>> order;
    for (size_t i = 0; i < units.size(); ++i)
        if (isWorthGoingFor(*units[i])) order.emplace_back(distance(units[i]->transform().position(), point), i);
    // Pairs sort by distance and then by index, so of two units at distance 40 the one that came
    // first stays ahead. Sorting pointers instead would make ties depend on addresses.
    std::ranges::sort(order);
    ShipInstanceManager::Units sorted;
    for (auto [_, i] : order) sorted.push_back(units[i]);
    return sorted;
}

static ShipController* ifInRange(ShipController* unit, Vector3 point, float range) {
    // A unit exactly at the range still counts, and a range of 0 or less sets no limit.
    return unit && range > 0 && distance(unit->transform().position(), point) > range ? nullptr : unit;
}

ShipController* ShipInstanceManager::findClosestShip(Faction side, Vector3 point,
                                                     std::span<const ShipController* const> exclude) const {
    ShipController* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const Entry& entry : entries) {
        ShipController* unit = entry.faction == side ? entry.unit.get() : nullptr;
        if (!unit || !isWorthGoingFor(*unit) || std::ranges::count(exclude, unit)) continue;
        float away = distance(unit->transform().position(), point);
        // With >= an equally near unit that came later does not replace the earlier one.
        if (away >= least) continue;
        closest = unit;
        least = away;
    }
    return closest;
}

ShipInstanceManager::Units ShipInstanceManager::findEnemyShipsByDistance(Vector3 point) const {
    return byDistance(units(Faction::Enemy), point);
}

ShipController* ShipInstanceManager::findClosestEnemyShip(Vector3 point, float range) const {
    return ifInRange(findClosestShip(Faction::Enemy, point), point, range);
}

ShipController* ShipInstanceManager::findClickedEnemyShip(Vector3 point, float range) const {
    constexpr float slant = 2;  // by which the parts of a hull above the ice are seen beside it
    const Units enemies = findEnemyShipsByDistance(point);
    auto clicked = std::ranges::find_if(enemies, [&](const ShipController* unit) {
        // The point is raised or lowered to the unit's own height, so just the offset across the
        // field decides. The list runs from near to far, so where hulls overlap the nearest is
        // taken.
        return !unit->isPointOutsideShip({point.x, unit->transform().position().y, point.z}, slant);
    });
    // A hit on a hull counts at any distance; the range limits just the fallback.
    return clicked != enemies.end() ? *clicked : findClosestEnemyShip(point, range);
}

float ShipInstanceManager::findClosestEnemyShipDistance(Vector3 point, float range) const {
    ShipController* unit = findClosestEnemyShip(point, range);
    return unit ? distance(unit->transform().position(), point) : -1;
}

ShipInstanceManager::Units ShipInstanceManager::findFriendlyShipsByDistance(Vector3 point) const {
    return byDistance(units(Faction::Friendly), point);
}

ShipController* ShipInstanceManager::findClosestFriendlyShip(Vector3 point, float range) const {
    ShipController* friendly = findClosestShip(Faction::Friendly, point);
    // The player's ship is compared separately because it may not be listed as friendly. At equal
    // distance the other ship wins. The range can be tested last: if the nearest is too far, so
    // are the others.
    bool isPlayerCloser = player && isWorthGoingFor(*player) &&
                          (!friendly || distance(player->transform().position(), point) <
                                            distance(friendly->transform().position(), point));
    return ifInRange(isPlayerCloser ? player.get() : friendly, point, range);
}

void ShipInstanceManager::toggleAllNPCs(const Owner& owner, bool enabled) {
    // Each owner has its own hold, so one that enables the units does not wake them while another
    // still holds them.
    npcsOff.set(owner, !enabled);
    switchNPCs();
}

void ShipInstanceManager::onFrame(float) {
    // A hold can end without a call to toggleAllNPCs(). areNPCsResting tells what the units were
    // last told, npcsOff what is wanted now, and a difference found here wakes them.
    if (areNPCsResting && !npcsOff.held()) switchNPCs();
}

void ShipInstanceManager::switchNPCs() {
    areNPCsResting = npcsOff.held();
    for (const Entry& entry : entries)
        if (entry.unit && !entry.unit->isPlayerOwned()) entry.unit->toggleAllShipBehaviors(*this, !areNPCsResting);
}

void ShipInstanceManager::toggleEnemyShips(bool visible) {
    // units() returns a list of its own, so the loop does not depend on entries staying unchanged
    // while objects are switched.
    for (ShipController* unit : units(Faction::Enemy)) unit->object().setActive(visible);
}
