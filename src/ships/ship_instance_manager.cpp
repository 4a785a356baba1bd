#include "ships/ship_instance_manager.h"

#include <algorithm>

#include "battle/battle_screen.h"
#include "engine/math/random.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipInstanceManager> registered;

ShipController* ShipInstanceManager::playerShip() const { return player.get(); }

void ShipInstanceManager::setPlayerShip(ShipController& unit) {
    player = unit;
    unit.isPlayerPrimaryUnit = true;
    BattleScreen::current().unitsChanged();
}

void ShipInstanceManager::add(ShipController& unit, Faction faction) {
    if (faction == Faction::Unknown) return;
    if (std::ranges::any_of(entries, [&](const Entry& entry) { return entry.unit.number() == unit.number(); })) return;
    entries.push_back({unit, faction});
    if (areNPCsResting && !unit.isPlayerOwned()) unit.toggleAllShipBehaviors(*this, false);
    onUnitsUpdated.raise(faction);
    BattleScreen::current().unitsChanged();
}

void ShipInstanceManager::remove(ShipController& unit) {
    auto entry = std::ranges::find(entries, unit.number(), [](const Entry& e) { return e.unit.number(); });
    if (entry == entries.end()) return;
    Faction faction = entry->faction;
    entries.erase(entry);
    if (areNPCsResting) unit.toggleAllShipBehaviors(*this, true);
    onUnitsUpdated.raise(faction);
    BattleScreen::current().unitsChanged();
    if (faction == Faction::Enemy) onDecisiveLoss.raise();
}

void ShipInstanceManager::move(ShipController& unit, Faction faction) {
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
    std::erase_if(found, [](ShipController* unit) { return unit->unitType != UnitType::Ship || unit->isDeadOrDestroyed(); });
    return found;
}

ShipController* ShipInstanceManager::randomEnemyShip() const {
    Units ships = activeEnemyShips();
    return ships.empty() ? nullptr : Random::pick(ships);
}

int ShipInstanceManager::escapePodInstanceCount() const {
    return int(
        std::ranges::count_if(entries, [](const Entry& entry) { return entry.unit && entry.unit->unitType == UnitType::EscapePod; }));
}

ShipInstanceManager::Units ShipInstanceManager::byDistance(Units units, Vector3 point, float range) const {
    auto away = [&](ShipController* unit) { return distance(unit->transform().position(), point); };
    std::erase_if(units, [&](ShipController* unit) {
        bool isCraft = unit->unitType == UnitType::EscapePod || unit->unitType == UnitType::Fighter;
        return isCraft || unit->isDeadOrDestroyed() || (range > 0 && away(unit) > range);
    });
    std::ranges::sort(units, {},
                      [&](ShipController* unit) { return std::pair(away(unit), unit->number()); });  // of equally near ones the elder
    return units;
}

ShipInstanceManager::Units ShipInstanceManager::findEnemyShipsByDistance(Vector3 point, float range) const {
    return byDistance(units(Faction::Enemy), point, range);
}

ShipController* ShipInstanceManager::findClosestEnemyShip(Vector3 point, float range) const {
    Units found = findEnemyShipsByDistance(point, range);
    return found.empty() ? nullptr : found.front();
}

ShipInstanceManager::Units ShipInstanceManager::findFriendlyShipsByDistance(Vector3 point, float range) const {
    Units ours = units(Faction::Friendly);
    if (player && std::ranges::find(ours, player.get()) == ours.end()) ours.push_back(player.get());
    return byDistance(std::move(ours), point, range);
}

ShipController* ShipInstanceManager::findClosestFriendlyShip(Vector3 point, float range) const {
    Units found = findFriendlyShipsByDistance(point, range);
    return found.empty() ? nullptr : found.front();
}

void ShipInstanceManager::toggleAllNPCs(const Owner& owner, bool enabled) {
    npcsOff.set(owner, !enabled);
    switchNPCs();
}

void ShipInstanceManager::onFrame(float) {
    if (areNPCsResting && !npcsOff.held()) switchNPCs();
}

void ShipInstanceManager::switchNPCs() {
    areNPCsResting = npcsOff.held();
    for (const Entry& entry : entries)
        if (entry.unit && !entry.unit->isPlayerOwned()) entry.unit->toggleAllShipBehaviors(*this, !areNPCsResting);
}

void ShipInstanceManager::toggleEnemyShips(bool visible) {
    for (ShipController* unit : units(Faction::Enemy)) unit->object().setActive(visible);
}
