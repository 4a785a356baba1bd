#pragma once

#include "engine/data/fields.h"
#include "foundation/records/display_language.h"
#include "foundation/records/owned_items.h"

struct Reward;
struct Ship;

NAMED_ENUM(AbilityModuleType, Active, Passive, Hybrid);

/// An ability module that is fitted to a ship: a kind of the catalogue, or one that the player owns.
struct Ability {
    static constexpr const char* listName = "abilities";

    struct DisplayStats {
        /// The player has not looked at it yet.
        bool isNew = false;
        LocalizedText names;
        LocalizedText activeDescriptions, passiveDescriptions;
        std::string iconPath;
        void fields(Fields& f);
    };

    // Of an owned one. They are saved as an `OwnedAbility`.
    std::string itemId;
    /// The ship that carries it; none while it is in storage.
    std::string shipPrefabName;

    /// The kind, and the name of its template.
    std::string prefabName;
    bool isUnlocked = false;
    /// It is built into a ship.
    bool isUnique = false;
    AbilityModuleType type = AbilityModuleType::Active;
    int minShipLevel = 0;
    /// It is of no use to a ship without squadrons.
    bool needsSquadrons = false;
    DisplayStats display;
    int buyPrice = 0;
    /// Auxiliary power for each use.
    float apCost = 0;
    float duration = 0;    // seconds
    float cdDuration = 0;  // seconds, from the moment it is used

    int sellPrice() const;
    bool isAvailable(const Ship& ship) const;
    /// What it does when used, then what it does all the time.
    std::string description() const;

    /// The full record of an owned one; none when the catalogue does not have its kind any more.
    static std::optional<Ability> fromOwnedAbility(const std::vector<Ability>& playables, const OwnedAbility& owned);
    /// Gives it an identity when it has none.
    OwnedAbility toOwnedAbility() const;
    Reward asReward() const;
    void fields(Fields& f);
};
