/*
 * Builds the player's ships, projectiles, turrets and abilities from the catalogue and lays the
 * saved progress over them. Each list has a load function that its SavedList gets together with
 * the file, and that takes the saved data or null. Ships and projectiles exist twice, once for the
 * normal game and once for a one-shot run, and the context picks one. Loading can reach into other
 * records: ships may release owned modules, and projectiles may pay money back. Support powers and
 * fighters come straight from the catalogue.
 */
#include "engine/base/letters.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/fighter.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/support_power.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_list.h"

using File = PrefsData::DataFile;

/// A slot takes only modules of its kind, so a loadout fits a ship whose slots are the same.
static bool areEqual(const std::vector<AbilityInventoryItem>& a, const std::vector<AbilityInventoryItem>& b) {
    // Compares slot by slot, so the order and the number count: slots of types A, B do not equal
    // B, A. Which module sits in a slot plays no part.
    return std::ranges::equal(a, b, [](auto& x, auto& y) { return x.isUnique == y.isUnique && x.type == y.type; });
}

// The modules stay owned; they only lose the name of the ship that carried them. Unique slots are
// passed over, and modules that the loadout does not mention keep their ship.
static void releaseModules(const std::vector<AbilityInventoryItem>& loadout, bool isOneShot) {
    std::vector<Ability> owned = PrefsService::loadAbilitiesOwned(isOneShot);
    for (Ability& module : owned)
        if (std::ranges::any_of(loadout, [&](auto& slot) { return !slot.isUnique && slot.itemId == module.itemId; }))
            module.shipPrefabName.clear();
    PrefsService::overwriteAbilitiesOwned(isOneShot, owned);
}

/// Letters. The hangar has room for fewer.
static constexpr size_t longestName = 40;

static SavedList<Ship>::Load loadShips(bool isOneShot) {
    return [isOneShot](const DataDto<Ship>* saved) {
        return withProgress(DefaultsService::defaultShips(), saved, [&](Ship& ship, const Ship& saved) {
            // Copied before the assignments below bring in the saved loadout: these are the slots
            // that the catalogue gives the ship now, needed for the comparison and as the
            // replacement.
            const std::vector<AbilityInventoryItem> slots = ship.abilityLoadout;
            // Assigning through the base class copies just the progress part of the record.
            // Whatever Ship adds to it keeps the catalogue's values, so a changed catalogue
            // reaches old saves.
            static_cast<ShipProgress&>(ship) = saved;
            static_cast<ShipProgress::Display&>(ship.display) = saved.display;
            if (!areEqual(slots, saved.abilityLoadout)) {
                // The slots have changed since the save. The modules must be released before the
                // loadout is dropped, or they would still name a ship that no longer has them
                // fitted.
                releaseModules(saved.abilityLoadout, isOneShot);
                ship.abilityLoadout = slots;
            }
            ship.display.name = firstLetters(saved.display.name, longestName);
            ship.limitCounts();
        });
    };
}

// Tells listeners what a change of the list means: first a new fleet rank, then a new number of
// unlocked ships. The general signal comes last and with each call, whatever has changed.
static void shipsChanged(const std::vector<Ship>& before, const std::vector<Ship>& now) {
    if (FleetRank::calculateCurrentRank(before) != FleetRank::calculateCurrentRank(now))
        PrefsService::onPlayableShipsStatsUpdated.raise();
    if (std::ranges::count_if(before, &Ship::isUnlocked) != std::ranges::count_if(now, &Ship::isUnlocked))
        PrefsService::onPlayableShipsUnlocked.raise();
    PrefsService::onPlayableShipsUpdated.raise();
}

// The flag isOneShot serves as the index, so the normal list must stay first and the one-shot list
// second.
static SavedList<Ship> ships[] = {{File::progress("ShipData", "1", false), loadShips(false), shipsChanged},
                                  {File::progress("ShipData", "1", true), loadShips(true), shipsChanged}};

const std::vector<Ship>& PrefsService::playableShips() { return loadPlayerShips(isOneShotContext()); }
const std::vector<Ship>& PrefsService::loadPlayerShips(bool isOneShot) { return ships[isOneShot].get(); }
void PrefsService::overwritePlayerShips(bool isOneShot, const std::vector<Ship>& list) {
    ships[isOneShot].overwrite(list);
}

void PrefsService::updateInPlayableShips(const std::vector<Ship>& changed) {
    updateIn(ships[isOneShotContext()], changed);
}

// Looks for the saved name first, then takes the first unlocked ship, then the first of the list,
// so a ship that has left the catalogue does not stop the game. The reference points into the list
// itself.
const Ship& PrefsService::currentPlayerShip() {
    auto& all = playableShips();
    std::string saved = isOutlawsContext() ? playableOutlawsSession().currentShip : playerProfile().currentShip;
    auto ship = std::ranges::find(all, saved, &Ship::prefabName);
    if (ship == all.end()) ship = std::ranges::find_if(all, &Ship::isUnlocked);
    if (ship == all.end()) ship = all.begin();
    if (ship == all.end()) throw std::runtime_error("the catalogue has no ships");
    return *ship;
}

void PrefsService::setCurrentPlayerShip(const Ship& ship) {
    if (isOutlawsContext()) {
        Outlaws::Session session = playableOutlawsSession();
        session.currentShip = ship.prefabName;
        updatePlayableOutlawsSession(session);
    } else {
        PlayerProfile profile = playerProfile();
        profile.currentShip = ship.prefabName;
        setPlayerProfile(profile);
    }
    // The choice above is kept by name only; the ship's own record goes into the list here.
    updateInPlayableShips({ship});
}

/// The values always are those of the catalogue, raised to the level that the player has reached.
static SavedList<Projectile>::Load loadProjectiles(bool isOneShot) {
    return [isOneShot](const DataDto<Projectile>* saved) {
        double refund = 0;
        auto all =
            withProgress(DefaultsService::defaultProjectiles(), saved, [&](Projectile& kind, const Projectile& saved) {
                // With a maximum of 5, a saved level of 7 gives the kind at level 5. The refund
                // below is still counted from the saved 7, which is why that call gets the uncut
                // level.
                kind = Projectile::getAtLevel(std::min(saved.display.level, kind.upgrade.maxLevel), kind);
                kind.isPurchased = saved.isPurchased;
                kind.isUnlocked = saved.isUnlocked;
                refund += costOfLevels(kind, saved.display.level);
            });
        // Paid in one sum after all kinds are merged, into the purse that belongs to the same sort
        // of game as the list.
        if (refund > 0) PrefsService::updateCurrency(ResourceType::Money, refund, isOneShot);
        return all;
    };
}

static SavedList<Projectile> projectiles[] = {{File::progress("ProjectileData", "2", false), loadProjectiles(false)},
                                              {File::progress("ProjectileData", "2", true), loadProjectiles(true)}};

const std::vector<Projectile>& PrefsService::playableProjectiles() { return loadPlayerProjectiles(isOneShotContext()); }
const std::vector<Projectile>& PrefsService::loadPlayerProjectiles(bool isOneShot) {
    return projectiles[isOneShot].get();
}

void PrefsService::overwritePlayerProjectiles(bool isOneShot, const std::vector<Projectile>& list) {
    projectiles[isOneShot].set(list);
}

void PrefsService::updateInPlayableProjectiles(const std::vector<Projectile>& changed) {
    updateIn(projectiles[isOneShotContext()], changed);
}

// Only the unlocking and the level come from the save; the other values stay as the catalogue has
// them. With a maximum of 5, a saved level of 0 becomes 1 and 9 becomes 5. The clamp needs a
// maximum of at least 1.
static SavedList<Turret> turrets(File::progress("TurretsData", "3"), [](const DataDto<Turret>* saved) {
    return withProgress(DefaultsService::defaultTurrets(), saved, [](Turret& kind, const Turret& saved) {
        kind.isUnlocked = saved.isUnlocked;
        kind.display.level = std::clamp(saved.display.level, 1, kind.upgrade.maxLevel);
    });
});

const std::vector<Turret>& PrefsService::playableTurrets() { return turrets.get(); }

void PrefsService::updateInPlayableTurrets(const std::vector<Turret>& changed) { updateIn(turrets, changed); }

// Unlocking is the one thing taken from the save, so new values in the catalogue reach players
// with old saves.
static SavedList<Ability> abilities(File::progress("AbilitiesData", "6"), [](const DataDto<Ability>* saved) {
    return withProgress(DefaultsService::defaultAbilities(), saved,
                        [](Ability& kind, const Ability& saved) { kind.isUnlocked = saved.isUnlocked; });
});

const std::vector<Ability>& PrefsService::playableAbilities() { return abilities.get(); }

void PrefsService::updateInPlayableAbilities(const std::vector<Ability>& changed) { updateIn(abilities, changed); }

/// Nothing about support powers depends on the player.
static SavedList<SupportPower> supportPowers(File::progress("SupportPowersData", "9"),
                                             [](const DataDto<SupportPower>*) {
                                                 return DefaultsService::defaultSupportPowers();
                                             });

const std::vector<SupportPower>& PrefsService::playableSupportPowers() { return supportPowers.get(); }
const std::vector<Fighter>& PrefsService::playableFighters() { return DefaultsService::defaultFighters(); }
