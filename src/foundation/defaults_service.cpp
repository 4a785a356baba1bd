/*
 * Reads the game's default records, settings and texts from JSON files in Defaults/ and hands out
 * references to its own static copies, which stay valid because nothing removes them once they are
 * read. Lists go through `readList`, the profile and settings through `read`, and texts through a
 * map by language. Each is read at its first request; `init` requests them all, so that a failure
 * shows at the start and later calls find everything in memory.
 */
#include "foundation/defaults_service.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/data/enum_values.h"
#include "engine/data/json.h"
#include "engine/files/resources.h"
#include "engine/interface/texts.h"
#include "foundation/records/data_dto.h"
#include "foundation/records/episode.h"
#include "foundation/records/fighter.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/support_power.h"
#include "foundation/records/turret.h"
#include "foundation/text_injector.h"

template <class T> static void readInto(T& record, const std::string& name) {
    std::string file = "Defaults/" + name + ".json";
    fieldsFromJson(fieldsOf<T>(), &record, resources::require(file), file);
}

template <class T> static T read(const std::string& name) {
    T record;
    readInto(record, name);
    return record;
}

// Returns its own argument, so whoever passes a temporary must copy the result within the same
// expression.
template <class Content> static const Content& notEmpty(const Content& content, const std::string& name) {
    return content.empty() ? throw std::runtime_error("there is nothing in Defaults/" + name + ".json") : content;
}

/// Each list is read once. What stands above in it is known already while it is read, so that a record can extend it.
/// Another list of the same kind stays closed and empty meanwhile.
template <class T> static const std::vector<T>& readList(const std::string& name) {
    // There is one set of these per record type, shared by all file names of that type. A map
    // keeps its elements in place, so references handed out survive later insertions.
    static std::map<std::string, DataDto<T>> lists;
    static const std::vector<T> closed;
    static bool isReading = false;
    if (auto known = lists.find(name); known != lists.end()) return known->second.list;
    if (isReading) return closed;
    // Entered before reading, so that a request for the same list made meanwhile finds the records
    // read so far.
    DataDto<T>& opened = lists[name];
    isReading = true;
    try {
        readInto(opened, name);
        isReading = false;
        return notEmpty(opened.list, name);
    } catch (...) {
        isReading = false;
        // A failed list is forgotten, so the next call reads it again and does not return half of
        // it.
        lists.erase(name);
        throw;
    }
}

/// What the other sides have extends what players can own, which is therefore read first.
template <class T>
static const std::vector<T>& readNpcList(const std::string& name, const std::vector<T>& (*playersList)()) {
    // Both lists have one record type. If reading the second had to open the first, it would get
    // the closed, empty list.
    playersList();
    return readList<T>(name);
}

const std::vector<Ship>& DefaultsService::defaultShips() { return readList<Ship>("defaultShips"); }
const std::vector<Projectile>& DefaultsService::defaultProjectiles() {
    return readList<Projectile>("defaultProjectiles");
}
const std::vector<Turret>& DefaultsService::defaultTurrets() { return readList<Turret>("defaultTurrets"); }
const std::vector<Ability>& DefaultsService::defaultAbilities() { return readList<Ability>("defaultAbilities"); }
const std::vector<Fighter>& DefaultsService::defaultFighters() { return readList<Fighter>("defaultFighters"); }
const std::vector<SupportPower>& DefaultsService::defaultSupportPowers() {
    return readList<SupportPower>("defaultSupportPowers");
}
const std::vector<Ship>& DefaultsService::npcShips() { return readNpcList("npcShips", defaultShips); }
const std::vector<Turret>& DefaultsService::npcTurrets() { return readNpcList("npcTurrets", defaultTurrets); }
const std::vector<Projectile>& DefaultsService::npcProjectiles() {
    return readNpcList("npcProjectiles", defaultProjectiles);
}
const std::vector<Episode>& DefaultsService::defaultEpisodes() { return readList<Episode>("defaultEpisodes"); }
const std::vector<FleetRank>& DefaultsService::defaultFleetRanks() { return readList<FleetRank>("defaultFleetRanks"); }
const std::vector<OwnedTurret>& DefaultsService::defaultTurretsOwned() {
    return readList<OwnedTurret>("defaultTurretsOwned");
}
const std::vector<OwnedAbility>& DefaultsService::defaultAbilitiesOwned() {
    return readList<OwnedAbility>("defaultAbilitiesOwned");
}

const PlayerProfile& DefaultsService::defaultPlayerProfile() {
    static const PlayerProfile profile = [] {
        PlayerProfile profile = read<PlayerProfile>("defaultPlayerProfile");
        // A profile without a ship gets the first unlocked one in the list, and stays without when
        // none is unlocked.
        auto first = std::ranges::find_if(defaultShips(), &Ship::isUnlocked);
        if (profile.currentShip.empty() && first != defaultShips().end()) profile.currentShip = first->prefabName;
        return profile;
    }();
    return profile;
}

const GameSettings& DefaultsService::defaultGameSettings() {
    static const GameSettings settings = read<GameSettings>("defaultGameSettings");
    return settings;
}

struct StringResource {
    DefaultsService::Strings values;
    void fields(Fields& f) { f("values", values); }
};

static std::string resourceName(DisplayLanguage language) {
    bool isBase = language == DisplayLanguage::English;
    return isBase ? "defaultStrings" : "defaultStrings_" + DisplayLanguageExtensions::getLanguageCode(language);
}

const DefaultsService::Strings& DefaultsService::getLocalizedDefaultStrings(DisplayLanguage language) {
    static std::map<DisplayLanguage, Strings> all;
    auto known = all.find(language);
    if (known != all.end()) return known->second;
    std::string name = resourceName(language);
    // The right side is evaluated first, so a file that fails leaves no empty entry behind.
    return all[language] = notEmpty(read<StringResource>(name).values, name);
}

// The current language comes first and English fills its gaps. The pointer leads into the static
// map and stays valid; null means that neither has the key.
static const std::string* find(const std::string& key) {
    for (DisplayLanguage language : {currentLanguage, DisplayLanguage::English}) {
        auto& strings = DefaultsService::getLocalizedDefaultStrings(language);
        if (auto text = strings.find(key); text != strings.end()) return &text->second;
    }
    return nullptr;
}

// Also true for a key that only English has.
bool DefaultsService::isDefaultString(const std::string& key) { return find(key); }

// Injection comes before the values are filled in, so text within the values is not injected. A
// missing key gives a warning and an empty text.
std::string DefaultsService::getDefaultString(const std::string& key, const std::vector<std::string>& values) {
    const std::string* found = find(key);
    if (!found) {
        logWarning("DefaultsService WARNING - could not find a value for '" + key + "' in Defaults/" +
                   resourceName(currentLanguage));
        return "";
    }
    return ui::Texts().of(TextInjector::getInjectedText(*found), values);
}

void DefaultsService::init() {
    defaultShips();
    defaultProjectiles();
    defaultTurrets();
    defaultAbilities();
    defaultFighters();
    defaultSupportPowers();
    npcShips();
    npcTurrets();
    npcProjectiles();
    defaultEpisodes();
    defaultFleetRanks();
    defaultTurretsOwned();
    defaultAbilitiesOwned();
    defaultPlayerProfile();
    defaultGameSettings();
    // Takes in all languages, so that a later change of language reads no file.
    for (DisplayLanguage language : valuesOf<DisplayLanguage>()) getLocalizedDefaultStrings(language);
    logInfo("DefaultsService INIT OK!");
}
