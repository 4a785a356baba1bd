#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/data/ordered_map.h"
#include "engine/time/event.h"

struct Ability;
struct Episode;
struct Fighter;
struct FleetRank;
struct Fuel;
struct GameSettings;
struct Mission;
struct MissionProgressItem;
struct PlayerProfile;
struct Projectile;
struct Reward;
struct Ship;
struct SupportPower;
struct Turret;
struct Unlockable;
enum class ResourceType;
namespace Outlaws {
struct Session;
}

/// The player's saved records, as all screens and battles read and change them. A change counts at once and is on the
/// disk a moment later. What is handed out is good until the next change: take a copy, edit it, give it back.
///
/// A one-shot run of the Outlaws mode has its own ships, missiles, turrets, modules and money. While it is played, all
/// functions mean those that are not told which.
class PrefsService {
public:
    /// Reads what the game needs from its start on.
    static void init();

    static const std::vector<Ship>& playableShips();
    static const std::vector<Ship>& loadPlayerShips(bool isOneShot);
    /// Saves the ships without raising an event.
    static void overwritePlayerShips(bool isOneShot, const std::vector<Ship>& ships);
    /// Each ship takes the place of the one with the same name; so it is in the lists below. Others are passed over.
    static void updateInPlayableShips(const std::vector<Ship>& ships);
    /// The ship that the player flies: the saved one, else the first that is unlocked, else the first.
    static const Ship& currentPlayerShip();
    /// Saves the ship, too.
    static void setCurrentPlayerShip(const Ship& ship);
    /// The fleet rank that follows from the ships' upgrades has changed.
    static inline Event<> onPlayableShipsStatsUpdated;
    static inline Event<> onPlayableShipsUnlocked;
    /// Anything about the ships has changed: a name, or which one is flown.
    static inline Event<> onPlayableShipsUpdated;

    static const std::vector<Projectile>& playableProjectiles();
    static const std::vector<Projectile>& loadPlayerProjectiles(bool isOneShot);
    static void overwritePlayerProjectiles(bool isOneShot, const std::vector<Projectile>& projectiles);
    static void updateInPlayableProjectiles(const std::vector<Projectile>& projectiles);

    // The kinds of items that there are, with what is unlocked.
    static const std::vector<Turret>& playableTurrets();
    static void updateInPlayableTurrets(const std::vector<Turret>& turrets);
    static const std::vector<Ability>& playableAbilities();
    static void updateInPlayableAbilities(const std::vector<Ability>& abilities);
    static const std::vector<SupportPower>& playableSupportPowers();
    static const std::vector<Fighter>& playableFighters();

    // The items that the player owns, each with its own `itemId`.
    static const std::vector<Turret>& playableTurretsOwned();
    static const std::vector<Turret>& loadTurretsOwned(bool isOneShot);
    /// Null when there is none.
    static const Turret* getOwnedTurret(const std::string& itemId);
    static void updateInOwnedTurrets(const std::vector<Turret>& turrets);
    /// False when it is owned already; then it takes the place of that one, if asked to.
    static bool addToOwnedTurrets(const Turret& turret, bool replaceExisting = false);
    static void removeFromOwnedTurrets(const Turret& turret);

    static const std::vector<Ability>& playableAbilitiesOwned();
    static const std::vector<Ability>& loadAbilitiesOwned(bool isOneShot);
    static void overwriteAbilitiesOwned(bool isOneShot, const std::vector<Ability>& abilities);
    static const Ability* getOwnedAbility(const std::string& itemId);
    static void updateInOwnedAbilities(const std::vector<Ability>& abilities);
    static bool addToOwnedAbilities(const Ability& ability, bool replaceExisting = false);
    static void removeFromOwnedAbilities(const Ability& ability);

    /// Saves the turrets and modules among the rewards, each as a new one in storage.
    static void saveItemRewards(const std::vector<Reward>& rewards, bool isOneShot = isOneShotContext());

    static const PlayerProfile& playerProfile();
    static void setPlayerProfile(const PlayerProfile& profile);
    /// The balance of every currency.
    static OrderedMap<ResourceType, double> playerCurrencies();
    /// Whoever spends looks at the balance first: nothing keeps it above 0. The purse is that of the one-shot run or
    /// the lasting one, here and below.
    static void updateCurrency(ResourceType type, double delta, bool isOneShot = isOneShotContext());
    static void saveCurrencyRewards(const std::vector<Reward>& rewards, bool isOneShot = isOneShotContext());
    /// For what is lost when the player leaves the battle, or closes the game in the middle of it: then he has his
    /// money back. It is paid for good when the battle's outcome is saved.
    static void spendInBattle(double money);
    /// So much of it is paid for good now: what the player has got for it he keeps, however he leaves the battle.
    static void settleInBattle(double money);
    static void settleBattle(bool isPaid);
    static const Fuel& playableFuel();
    static void setPlayableFuel(const Fuel& fuel);
    /// Adds fuel, up to the most that a ship holds, or takes some away.
    static void updateFuel(double delta);
    // With the new balance.
    static inline Event<double> onMoneyUpdated;
    static inline Event<double> onUpgradeKitUpdated;
    static inline Event<const Fuel&> onFuelUpdated;

    static const std::vector<Episode>& playableEpisodes();
    static std::vector<Episode> nonHiddenPlayableEpisodes();
    /// The episode with a mission whose path has this part. Null when there is none, here and below.
    static const Episode* findEpisode(const std::string& missionPath);
    static const MissionProgressItem* findMissionProgress(const Mission& mission);
    static const MissionProgressItem* findMissionProgress(const Episode* episode, const std::string& missionPath);
    /// Saves the progress in the episode that lists the mission. Progress only grows: what was won once stays won, and
    /// the best score stays.
    static void saveMissionProgress(const Mission& mission);
    static void saveEpisodeProgress(const Episode& episode);

    /// The Outlaws run that is under way; an empty one when there is none.
    static const Outlaws::Session& playableOutlawsSession();
    /// Saves the run. A finished tutorial stays finished.
    static void updatePlayableOutlawsSession(const Outlaws::Session& session);
    /// Saves the bests of a run that is over, when the player has compared it with the earlier ones: each rises by
    /// itself.
    static void updateProfileBestData(const Outlaws::Session& run);

    static const std::vector<FleetRank>& playableFleetRanks();
    /// Saves ranks that have changed. They have to come in order.
    static void updateFleetRanks(const std::vector<FleetRank>& ranks);
    /// The ranks up to the current one, which is among them.
    static std::vector<FleetRank> getAllRanksLowerThan(int currentRank);
    static bool hasUnclaimedRewards(const std::vector<FleetRank>& ranks);
    static std::vector<Reward> getUnclaimedRewards(const std::vector<FleetRank>& ranks);
    static std::vector<Unlockable> getUnlockables(const std::vector<FleetRank>& ranks);
    static void saveUnlocks(const std::vector<Unlockable>& unlockables);
    static inline Event<> onFleetRanksUpdated;

    static const GameSettings& gameSettings();
    static void setGameSettings(GameSettings settings);
    static inline Event<> onGameSettingsUpdated;
    static bool didStartE0M0();
    static void setDidStartE0M0(bool did);
    static bool didSeeHangar();
    static void setDidSeeHangar(bool did);
    static bool didCompleteOutlawsTutorial();
    static void setDidCompleteOutlawsTutorial(bool did);

    /// Whoever changes scenes says whether the game is in the Outlaws mode.
    static void setOutlawsContext(std::function<bool()> isOutlaws);
    static bool isOutlawsContext();
    static bool isOneShotContext();
    /// The disk gets the records as `change` makes them, at once; the game goes on with those that it had, and with its
    /// next frame they are on the disk again.
    static void saveForNow(const std::function<void()>& change);
    /// A fresh set for a new one-shot run: what a new player has, and what this one has unlocked.
    static void initOneShotData();
    static void clearOneShotData();
    /// Deletes everything but the three flags above. The settings hold on, and the next change of them makes their file
    /// anew.
    static void deleteAllPlayerData();
};
