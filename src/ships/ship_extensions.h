#pragma once

#include <string>
#include <vector>

#include "foundation/records/ship.h"
#include "foundation/saves/purchase.h"

struct Projectile;
struct Turret;

/// What the hangar and battles do with a ship's record: how far its statistics can be upgraded, and what it carries.
/// Ships of the catalogue set the limits and the slots.
namespace ShipExtensions {

/// The value that upgrades lift a statistic to at most, on any ship.
float getStatMax(ShipStat stat);
/// What the usual upgrades multiply a statistic by; those beyond are overclocks.
float getStatMaxMultiplier(ShipStat stat);
/// A statistic of the ship as it comes, without upgrades.
float getStatDefault(const Ship& ship, ShipStat stat);
/// How many upgrades of a statistic the ship has; those that are more than it can have do not count.
int clampMaxStatUpgradeLvl(const Ship& ship, ShipStat stat);
/// What a statistic's levels above the first, up to the second, have cost: each what it did when it was the next one.
Price costOfUpgrades(int from, int to);

// Put right what does not fit any more: items that are sold or aboard another ship, kinds and slots that an older
// version of the game had. True when something had to change.
bool validateShipStatUpgradeLvls(Ship& ship);
bool validateShipAbilityLoadout(Ship& ship, const std::vector<Ability>& owned);
bool validateShipTurretLoadout(Ship& ship, const std::vector<Turret>& owned);
bool validateShipAmmoLoadout(Ship& ship, const std::vector<Projectile>& playables);
/// All four for one of the player's ships, which is saved when it changed.
void validateLoadouts(Ship& ship);

// The other way round: items that count as aboard the ship and are in none of its slots. They come back without a ship,
// to be saved.
std::vector<Ability> validateOwnedAbilitiesFromLoadout(const Ship& ship, const std::vector<Ability>& owned);
std::vector<Turret> validateOwnedTurretsFromLoadout(const Ship& ship, const std::vector<Turret>& owned);

// Empty the slots. What was in them comes back without a ship, to be saved.
std::vector<Turret> unequipAllTurrets(Ship& ship, const std::vector<Turret>& owned);
std::vector<Ability> unequipAllAbilities(Ship& ship, const std::vector<Ability>& owned, bool includeUniques);
/// Loads it as it comes, but for what the player has sold.
void unequipAllAmmo(Ship& ship);

/// The missile in each weapon slot, with so many rounds; null in an empty one.
std::vector<std::pair<const Projectile*, int>> getOrderedAmmoInventory(const Ship& ship);
/// The turret in each slot; null in an empty one.
std::vector<const Turret*> getTurretLoadout(const Ship& ship);
/// The module in each slot; in an empty one, one without a name that only tells what fits there.
std::vector<Ability> getAbilityLoadoutForDisplay(const Ship& ship);
/// What its missiles take of `maxAmmoCapacity`, and its turrets of `maxTurretCapacity`.
int currentAmmoCapacity(const Ship& ship);
int currentTurretCapacity(const Ship& ship);

/// The sign of the crew's level, to stand in a text; none for rookies.
std::string getVeterancySymbol(const Ship& ship);

}  // namespace ShipExtensions
