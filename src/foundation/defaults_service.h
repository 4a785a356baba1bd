#pragma once

#include <map>

#include "foundation/records/display_language.h"

struct Ability;
struct Episode;
struct Fighter;
struct FleetRank;
struct GameSettings;
struct OwnedAbility;
struct OwnedTurret;
struct PlayerProfile;
struct Projectile;
struct Ship;
struct SupportPower;
struct Turret;

/// What the game brings along: the catalogue, what a new player starts with, and all texts. It is read from
/// resources/Defaults when it is first asked for, and never changes. A file that is wrong or missing throws and names
/// the place: whatever the catalogue lacks would be taken from the player's saves.
class DefaultsService {
public:
    static const std::vector<Ship>& defaultShips();
    static const std::vector<Projectile>& defaultProjectiles();
    static const std::vector<Turret>& defaultTurrets();
    static const std::vector<Ability>& defaultAbilities();
    static const std::vector<Fighter>& defaultFighters();
    static const std::vector<SupportPower>& defaultSupportPowers();
    // What the other sides fly and fire. The player never owns any of it.
    static const std::vector<Ship>& npcShips();
    static const std::vector<Turret>& npcTurrets();
    static const std::vector<Projectile>& npcProjectiles();

    static const std::vector<Episode>& defaultEpisodes();
    static const std::vector<FleetRank>& defaultFleetRanks();
    /// The items that come with the ships.
    static const std::vector<OwnedTurret>& defaultTurretsOwned();
    static const std::vector<OwnedAbility>& defaultAbilitiesOwned();
    /// The profile of a new player. He flies the first ship that is unlocked, unless it names another.
    static const PlayerProfile& defaultPlayerProfile();
    static const GameSettings& defaultGameSettings();

    /// The text of a key in the player's language, else in English; empty, and a warning, when there is none.
    /// {0}, {1} and so on are replaced by the values.
    static std::string getDefaultString(const std::string& key, const std::vector<std::string>& values = {});
    static bool isDefaultString(const std::string& key);
    using Strings = std::map<std::string, std::string>;
    static const Strings& getLocalizedDefaultStrings(DisplayLanguage language);

    /// Reads all of it: so nothing has to wait for it later, and what is wrong shows before a save is touched.
    static void init();
};
