/*
 * Answers which mode the game is in, loads the records at the start, keeps settings and flags, and
 * handles whole sets of records at once. The mode decides which purse and which owned items other
 * functions use when they are not told. The functions for whole sets walk over
 * SavedStoreBase::all(); saveForNow and clearOneShotData go by each store's `isOneShot` mark to
 * tell those of a run from the lasting ones.
 */
#include "foundation/saves/prefs_service.h"

#include "engine/base/log.h"
#include "engine/files/file_queue.h"
#include "foundation/defaults_service.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/outlaws_session.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/saves/saved_list.h"

static std::function<bool()> isOutlaws;

void PrefsService::setOutlawsContext(std::function<bool()> rule) { isOutlaws = std::move(rule); }
// Until a rule is set, the game counts as not being in the Outlaws mode.
bool PrefsService::isOutlawsContext() { return isOutlaws && isOutlaws(); }
bool PrefsService::isOneShotContext() {
    return isOutlawsContext() && playableOutlawsSession().gameMode == OutlawsGameMode::OneShot;
}

void PrefsService::init() {
    playableAbilities();
    playableAbilitiesOwned();
    playableEpisodes();
    playableFighters();
    playableOutlawsSession();
    playableProjectiles();
    playableShips();
    playableTurrets();
    playableTurretsOwned();
    playerProfile();

    // A claim that a crash has interrupted is completed.
    std::vector<FleetRank> claimed = playableFleetRanks();
    std::erase_if(claimed, &FleetRank::hasUnclaimedRewards);
    // Done at each start: unlocking only sets flags to true, so repeating it changes nothing for
    // ranks whose unlocks were saved.
    saveUnlocks(getUnlockables(claimed));
    logInfo("PrefsService INIT OK!");
}

/// What it does not mention is as the game brings it along: a setting that is new, or one that the player has struck
/// out.
struct SettingsFile : GameSettings {
    SettingsFile() : GameSettings(DefaultsService::defaultGameSettings()) {}
    explicit SettingsFile(const GameSettings& settings) : GameSettings(settings) {}
};

static SavedStore<GameSettings, SettingsFile> settings(
    {"PlayerData/settings.json", "PlayerData/settings.json"},
    [](const SettingsFile* saved) {
        GameSettings settings = saved ? *saved : SettingsFile();
        settings.limit();
        currentLanguage = settings.language.displayLanguage;
        return settings;
    },
    [](auto&, const GameSettings& now) {
        // Before the event, so that listeners already see the new language.
        currentLanguage = now.language.displayLanguage;
        PrefsService::onGameSettingsUpdated.raise();
    });

const GameSettings& PrefsService::gameSettings() { return settings.get(); }

void PrefsService::setGameSettings(GameSettings now) {
    // The same limits as at loading, so a value does not change with the next start.
    now.limit();
    settings.set(now);
}

/// Flags that survive the end of all progress, as 1 and 0.
using Preferences = OrderedMap<std::string, int>;
static SavedStore<Preferences> preferences({.readable = "preferences.json",
                                            .compact = "preferences.json",
                                            .canBeEmpty = true},
                                           [](const Preferences* saved) { return saved ? *saved : Preferences(); });

// A key that is missing reads as false, the same as 0.
static bool isSet(const std::string& key) { return preferences.get().contains(key) && preferences.get().at(key) == 1; }

static void setFlag(const std::string& key, bool value) {
    preferences.change([&](Preferences& flags) { flags[key] = value; });
}

bool PrefsService::didStartE0M0() { return isSet("didStartE0M0"); }
void PrefsService::setDidStartE0M0(bool did) { setFlag("didStartE0M0", did); }
bool PrefsService::didSeeHangar() { return isSet("didSeeHangar"); }
void PrefsService::setDidSeeHangar(bool did) { setFlag("didSeeHangar", did); }
bool PrefsService::didCompleteOutlawsTutorial() { return isSet("didCompleteOutlawsTutorial"); }
void PrefsService::setDidCompleteOutlawsTutorial(bool did) { setFlag("didCompleteOutlawsTutorial", did); }

void PrefsService::saveForNow(const std::function<void()>& change) {
    std::vector<std::function<void()>> recordsNow;
    // Stores of a one-shot run take part only while one is played, so outside of it `change` must
    // not touch them: they would not be given back.
    for (SavedStoreBase* store : SavedStoreBase::all())
        if (!store->file.isOneShot || isOneShotContext()) recordsNow.push_back(store->keep());
    change();
    // The new records have to be written before the old ones are given back, or the disk might
    // only see the old ones.
    IOService::files().finish();
    for (auto& giveBack : recordsNow) giveBack();
}

static void setOneShotCurrencies(const OrderedMap<ResourceType, double>& balances) {
    PlayerProfile profile = PrefsService::playerProfile();
    profile.oneShotCurrencies = balances;
    PrefsService::setPlayerProfile(profile);
}

void PrefsService::clearOneShotData() {
    for (SavedStoreBase* store : SavedStoreBase::all())
        if (store->file.isOneShot) store->remove();
    // This purse is a field of the player's profile and has no store of its own, so it is emptied
    // apart.
    setOneShotCurrencies({});
}

template <class T> static std::vector<T> withUnlocksOf(std::vector<T> fresh, const std::vector<T>& player) {
    // Only the unlock is taken over; all else stays as in `fresh`, and an entry that the player
    // lacks keeps its own flag.
    for (T& entry : fresh)
        if (auto* same = findSame(player, entry)) entry.isUnlocked = same->isUnlocked;
    return fresh;
}

void PrefsService::initOneShotData() {
    // Comes first, as it would otherwise wipe what is set up below.
    clearOneShotData();  // turrets and modules then are those of a new player
    setOneShotCurrencies(DefaultsService::defaultPlayerProfile().oneShotCurrencies);
    overwritePlayerShips(true, withUnlocksOf(DefaultsService::defaultShips(), loadPlayerShips(false)));
    overwritePlayerProjectiles(true,
                               withUnlocksOf(DefaultsService::defaultProjectiles(), loadPlayerProjectiles(false)));
}

void PrefsService::deleteAllPlayerData() {
    // The files go before the stores forget, so that nothing read afterwards comes from the old
    // progress.
    PrefsData::removeProgress();
    for (SavedStoreBase* store : SavedStoreBase::all())
        if (store != &settings) store->forget();
}
