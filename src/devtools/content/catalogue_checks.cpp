/*
 * Checks the catalogue of ships, weapons, modules and ranks against rules that the records cannot
 * enforce themselves, and gathers each breach as a line of text. checkCatalogue() runs the parts
 * one after the other on one list of faults. Each part makes a Rules object with the name of a
 * record and calls holds() with what must be true and what to say otherwise. A broken rule does
 * not stop the checks, so later conditions must cope with records that an earlier one found
 * missing.
 */
#include <algorithm>
#include <regex>
#include <set>

#include "abilities/modules/ability_controller.h"
#include "devtools/content/content_checks.h"
#include "engine/data/enum_values.h"
#include "engine/data/json.h"
#include "engine/files/resources.h"
#include "engine/scene/templates.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/fighter.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/ship.h"
#include "foundation/records/support_power.h"
#include "foundation/records/turret.h"
#include "ships/ship_extensions.h"

namespace {

/// One step of a faster missile would jump over its aim point.
constexpr float fastestMissile = 60;
constexpr size_t mostButtons = 4;
/// The largest part of the damage that armour takes off on any ship.
constexpr float strongestArmor = 0.9f;

/// Collects what does not hold: rules("player_orca").holds(ship.maxHp > 0, "has no hull").
struct Rules {
    // A reference, so all Rules write to the caller's list, even through the const holds(). None
    // of them may outlive that list.
    content::Faults& faults;
    std::string name;
    void holds(bool rule, const std::string& otherwise) const {
        if (!rule) faults.push_back(name + ": " + otherwise);
    }
};

// Null when there is no such record, which callers test inside their rule, so that a wrong name
// becomes a fault and not a crash. The pointer leads into the given list.
template <class Item> const Item* find(const std::vector<Item>& all, const std::string& name) {
    auto found = std::ranges::find(all, name, &Item::prefabName);
    return found == all.end() ? nullptr : &*found;
}

void checkPicture(const Rules& rules, const std::string& path) {
    // One of the three endings is enough. The path comes without an ending and without the
    // "Images/" folder.
    bool found =
        std::ranges::any_of(std::initializer_list<const char*>{".svg", ".png", ".jpg"},
                            [&](const char* ending) { return !resources::find("Images/" + path + ending).empty(); });
    rules.holds(found, "there is no picture '" + path + "'");
}

void checkSound(const Rules& rules, const std::string& path) {
    // Unlike a picture's path, this one has to bring its folder along.
    rules.holds(!resources::find(path + ".ogg").empty(), "there is no sound '" + path + "'");
}

/// Each record of the catalogue can be told from the others: by the game, and, where players can own it, by them.
void checkNames(content::Faults& faults) {
    auto check = [&](const std::string& list, const auto& records) {
        // New for each list: the same id in two lists is no fault, twice in one list is. The
        // second of the two records is the one reported.
        std::set<std::string> ids;
        for (auto& record : records) {
            const Rules rules{faults, "Defaults/" + list + ".json: " + record.prefabName};
            rules.holds(ids.insert(record.prefabName).second, "another record has the same id");
            // Lists whose name begins with "npc" may leave the names out.
            rules.holds(list.starts_with("npc") || !record.display.names.empty(), "has no name");
            if (list != "npcShips") content::checkValues(faults, rules.name, record);  // checkMissions has those
        }
    };
    check("defaultShips", DefaultsService::defaultShips());
    check("defaultTurrets", DefaultsService::defaultTurrets());
    check("defaultProjectiles", DefaultsService::defaultProjectiles());
    check("defaultAbilities", DefaultsService::defaultAbilities());
    check("defaultFighters", DefaultsService::defaultFighters());
    check("defaultSupportPowers", DefaultsService::defaultSupportPowers());
    check("npcShips", DefaultsService::npcShips());
    check("npcTurrets", DefaultsService::npcTurrets());
    check("npcProjectiles", DefaultsService::npcProjectiles());
}

/// What guns and missiles of the shop have in common.
template <class Weapon> Rules checkWeapon(content::Faults& faults, const Weapon& weapon) {
    // Returned at the end, so that the caller can add the rules for its own kind under the same
    // name.
    Rules rules{faults, weapon.prefabName};
    rules.holds(weapon.prefabName.starts_with("player_"), "the shop would sell it, but it is no player's");
    rules.holds(weapon.display.level == 1, "the catalogue has level 1 only");
    // A chance of 0 passes with any factor, as the factor is then never used.
    rules.holds(!weapon.critChance || weapon.critMultiplier > 0, "critical hits without a factor");
    checkPicture(rules, weapon.display.iconPath);
    return rules;
}

/// A weapon has one template for all sides.
template <class Weapon> void checkTemplates(content::Faults& faults, const std::vector<Weapon>& weapons) {
    Templates templates(resources::templateFolders());
    for (const Weapon& weapon : weapons) {
        // The prefix tells the sides apart, so without it the records of both sides lead to the
        // same template.
        const std::string name = Constants::withoutPrefix(weapon.prefabName);
        Rules{faults, weapon.prefabName}.holds(templates.find(name), "there is no template " + name);
    }
}

void checkWeapons(content::Faults& faults) {
    // Templates are checked for both sides. The rules below are for the lists without "npc" only.
    checkTemplates(faults, DefaultsService::defaultTurrets());
    checkTemplates(faults, DefaultsService::npcTurrets());
    checkTemplates(faults, DefaultsService::defaultProjectiles());
    checkTemplates(faults, DefaultsService::npcProjectiles());
    for (auto& t : DefaultsService::defaultTurrets()) {
        const Rules rules = checkWeapon(faults, t);
        auto& up = t.upgrade;
        // Growth is a factor for each level, so a single 0 would make the value 0 from level 2 on.
        // 1 is the factor for a value that stays.
        rules.holds(up.critChanceGrowth && up.critMultiplierGrowth && up.rangeGrowth && up.accuracyGrowth &&
                        up.reloadTimeGrowth && up.turnRateGrowth && up.projectileDmgGrowth && up.shipDmgGrowth &&
                        up.armorDmgGrowth && up.powerCostGrowth,
                    "a growth factor is 0, so level 2 is dead");
        // A repair gun is known by its name alone. Its negative damage gives hull back.
        bool repairs = t.prefabName.find("repair") != t.prefabName.npos;
        rules.holds(!repairs || (t.shipMaxDamage < 0 && !t.armorDamage),
                    "a repair gun needs negative damage and no armour damage");
    }
    for (auto& p : DefaultsService::defaultProjectiles()) {
        const Rules rules = checkWeapon(faults, p);
        auto& up = p.upgrade;
        rules.holds(up.critChanceGrowth && up.critMultiplierGrowth && up.explosionRadiusGrowth && up.reloadTimeGrowth &&
                        up.speedGrowth && up.dmgGrowth && up.armorDmgGrowth && up.subsystemDmgGrowth,
                    "a growth factor is 0, so level 2 is dead");
        rules.holds(0 < p.initialSpeed && p.initialSpeed <= p.maxSpeed, "speeds");
        // Level n has the speed times the growth to the power of n - 1, so the highest level
        // decides. A speed of 40 that grows by 1.1 comes to 58.6 at level 5 and passes; at level 6
        // it would be 64.4 and fail.
        rules.holds(p.maxSpeed * std::pow(up.speedGrowth, up.maxLevel - 1) <= fastestMissile,
                    "so fast that it misses its aim point");
    }
    auto* standard = find(DefaultsService::defaultProjectiles(), "player_missile_standard");
    // Also fails when the record is missing, since the pointer is tested first.
    Rules{faults, "player_missile_standard"}.holds(standard && standard->isPurchased && standard->isUnlocked,
                                                   "is owned from the start");
}

std::vector<float> numbersIn(const std::string& text, const std::regex& pattern) {
    std::vector<float> numbers;
    // The first group of the pattern has to be the number, and what stands outside it is dropped:
    // "25% for 10 s" read with the percent pattern gives 25 alone.
    for (std::sregex_iterator it(text.begin(), text.end(), pattern), end; it != end; ++it)
        numbers.push_back(std::stof((*it)[1]));
    return numbers;
}

/// A text that promises 25% goes with a template that has it: as 0.25, or as the factor 1.25 or 0.75.
void checkPromises(const Rules& rules, const Ability& module) {
    // Every number of the template counts, whatever field it belongs to. The pattern takes no
    // minus sign, so -0.25 is read as 0.25.
    const std::vector<float> given = numbersIn(resources::require("Prefabs/Abilities/" + module.prefabName + ".json"),
                                               std::regex(R"((\d+(\.\d+)?))"));
    for (const LocalizedText* texts : {&module.display.activeDescriptions, &module.display.passiveDescriptions})
        for (const auto& [language, text] : *texts)
            for (float percent : numbersIn(text, std::regex(R"((\d+)%)"))) {
                auto meansIt = [percent](float number) {
                    // Rounded, because floats seldom hit the number exactly: 1.1 less 1, times
                    // 100, is a little more than 10.
                    return std::lround(100 * number) == percent || std::lround(100 * std::abs(number - 1)) == percent;
                };
                rules.holds(
                    std::ranges::any_of(given, meansIt),
                    "its template knows nothing of the " + std::to_string(int(percent)) + "% in its description");
            }
}

void checkModules(content::Faults& faults) {
    Templates templates(resources::templateFolders());
    // Filled from the fighters first, because the rules for modules below ask whether a squadron
    // uses them.
    std::set<std::string> ofSquadrons;
    for (auto& fighter : DefaultsService::defaultFighters())
        for (auto& ability : fighter.abilityPrefabNames) {
            ofSquadrons.insert(ability);
            Rules{faults, fighter.prefabName}.holds(find(DefaultsService::defaultAbilities(), ability),
                                                    "there is no module " + ability);
        }
    for (auto& m : DefaultsService::defaultAbilities()) {
        Rules rules{faults, m.prefabName};
        bool passive = m.type == AbilityModuleType::Passive;
        // Exactly one of the two must be true. A unique module with a price fails, and so does an
        // ordinary one without.
        rules.holds(m.isUnique != (m.buyPrice > 0), "the shop sells what is not unique, and only that has a price");
        rules.holds(passive || m.cdDuration > 0, "no cooldown");
        // The ship with the least power sets the limit: if one has 50, a module for 60 fails even
        // when all the others have 100.
        rules.holds(std::ranges::all_of(DefaultsService::defaultShips(),
                                        [&](const Ship& ship) { return 0 <= m.apCost && m.apCost <= ship.getMaxAp(); }),
                    "not every ship can have the power that it costs");
        // Equal times pass: the module is then ready at the moment it ends.
        rules.holds(m.duration <= m.cdDuration, "it is ready again before it ends");
        rules.holds(!passive || (!m.apCost && !m.duration), "a passive module has no costs");
        rules.holds(!ofSquadrons.contains(m.prefabName) || (!m.apCost && !m.minShipLevel),
                    "squadrons have no energy and no level");
        // Empty for a passive module and filled for any other. Together with the next rule, a type
        // that is neither passive nor active would need both descriptions.
        rules.holds(m.display.activeDescriptions.empty() == passive, "its active description does not fit its type");
        rules.holds(m.type == AbilityModuleType::Active || !m.display.passiveDescriptions.empty(),
                    "its passive description is missing");
        checkPicture(rules, m.display.iconPath);
        checkPromises(rules, m);
        const SceneObject& made = templates.get(m.prefabName);
        rules.holds(made.allInChildren<AbilityController>(Which::All).size() == 1,
                    "its template has no module, or two: one that it inherits is changed under its own class");
        // A module that names a sound of its own needs none under its id, and a passive one is
        // never set off by a button.
        if (!passive && made.require<AbilityController>().activeSound.empty())
            checkSound(rules, "Sound/" + m.prefabName);
    }
    for (auto& p : DefaultsService::defaultSupportPowers()) {
        Rules{faults, p.prefabName}.holds(p.spCost >= 1 && p.spCost <= 5, "costs 1 to 5 points");
        checkPicture({faults, p.prefabName}, p.display.iconPath);
        checkSound({faults, p.prefabName}, "Sound/" + p.prefabName);
    }
}

/// What is fitted in a ship from the start lies in the player's stores, as an item of that ship.
bool isGiven(const std::string& itemId, const std::string& kind, const std::string& ship) {
    // Generic, because guns and modules are records of different types. All three fields have to
    // agree, so an item given for another ship does not count.
    auto fits = [&](auto& owned) {
        return owned.itemId == itemId && owned.prefabName == kind && owned.shipPrefabName == ship;
    };
    return std::ranges::any_of(DefaultsService::defaultTurretsOwned(), fits) ||
           std::ranges::any_of(DefaultsService::defaultAbilitiesOwned(), fits);
}

void checkStats(const Rules& rules, const Ship& ship) {
    for (ShipStat stat : valuesOf<ShipStat>())
        rules.holds(ship.getStat(stat) != 0, nameOf(stat) + " can be upgraded and is 0");
    // Works on a copy, since the catalogue must stay as it is. The level is set to 999 and passed
    // through validateShipStatUpgradeLvls(), and the rule judges the armour that this leaves.
    Ship upgraded = ship;
    upgraded.statUpgradeLevels[ShipStat::ArmorDmgResist] = 999;
    ShipExtensions::validateShipStatUpgradeLvls(upgraded);
    // Exactly 0.9 already fails. There a hit of 100 would do no more than 10.
    rules.holds(upgraded.getArmorDmgResist() < strongestArmor, "upgrades of its armour make missiles useless");
    rules.holds(ship.display.name.empty(), "only players give it a single name");
}

void checkGuns(const Rules& rules, const Ship& ship) {
    int power = 0;
    for (auto& slot : ship.turretLoadout) {
        // An empty slot needs no power, but it still counts as a slot in the rule below.
        if (slot.prefabName.empty()) continue;
        auto* turret = find(DefaultsService::defaultTurrets(), slot.prefabName);
        rules.holds(turret && isGiven(slot.itemId, slot.prefabName, ship.prefabName),
                    "nobody gives it the fitted " + slot.prefabName);
        // An unknown gun has been reported above and adds nothing, so the sum can go on.
        power += turret ? turret->display.powerCost : 0;
    }
    // The limits themselves are allowed: guns for 3 and 4 fit a capacity of 7.
    rules.holds(power <= ship.maxTurretCapacity && int(ship.turretLoadout.size()) <= ship.turretSlots,
                "more guns than it has power or slots for");
}

void checkModulesOf(const Rules& rules, const Ship& ship) {
    size_t buttons = 0;
    for (auto& slot : ship.abilityLoadout) {
        // Counted before empty slots are passed over, because the player can fill them later and
        // then needs the button.
        buttons += slot.type != AbilityModuleType::Passive;
        if (slot.prefabName.empty()) continue;
        auto* module = find(DefaultsService::defaultAbilities(), slot.prefabName);
        // Both the slot and the module have to be unique, and of one type. An unknown module fails
        // here too, as the pointer comes first.
        rules.holds(module && module->isUnique && slot.isUnique && module->type == slot.type,
                    "only a unique module of the slot's type is built in");
        rules.holds(isGiven(slot.itemId, slot.prefabName, ship.prefabName),
                    "nobody gives it the fitted " + slot.prefabName);
    }
    rules.holds(buttons <= mostButtons, "more modules with a button than the screen has room for");
}

void checkMissiles(const Rules& rules, const Ship& ship) {
    std::set<int> slots;
    int load = 0;
    for (auto& [name, ammo] : ship.ammoLoadout) {
        auto* missile = find(DefaultsService::defaultProjectiles(), name);
        rules.holds(missile && missile->isPurchased, "carries " + name + ", which the player does not own");
        // Slots count from 0, so a ship with 3 may use 0, 1 and 2. The set refuses a slot that
        // another missile has taken.
        rules.holds(slots.insert(ammo.index).second && ammo.index < ship.ammoSlots, "missile slots");
        // The cost is for one missile: ten of them at 2 take 20 of the capacity.
        load += missile ? missile->display.cost * ammo.ammoCount : 0;
    }
    rules.holds(load <= ship.maxAmmoCapacity, "more missiles than it can carry");
}

void checkShips(content::Faults& faults) {
    for (ShipStat stat : valuesOf<ShipStat>()) {
        // The text is looked up under the name of the enum value, so a new statistic needs its
        // text before this passes.
        const std::string title = enumName(enumCodes(stat), int64_t(stat));
        Rules{faults, nameOf(stat)}.holds(DefaultsService::isDefaultString(title), "there is no text " + title);
    }
    std::set<std::string> fitted;
    for (const Ship& ship : DefaultsService::defaultShips()) {
        // The list works because all four functions have the same signature. A further check for
        // ships has to keep to it.
        for (auto check : {checkStats, checkGuns, checkModulesOf, checkMissiles})
            check({faults, ship.prefabName}, ship);
        // Gathered over all ships before the gifts are looked at below, as a gift may belong to
        // any of them.
        for (auto& slot : ship.turretLoadout) fitted.insert(slot.itemId);
        for (auto& slot : ship.abilityLoadout) fitted.insert(slot.itemId);
    }
    for (const Ship& ship : DefaultsService::npcShips()) {
        // Either a behaviour of its own or the override will do. Without both, a ship may only
        // stand there unarmed.
        const bool hasPilot = ship.npcBehaviorType != BehaviorType::None || ship.npcBehaviorOverride;
        Rules{faults, ship.prefabName}.holds(hasPilot || (ship.turretLoadout.empty() && ship.ammoLoadout.empty()),
                                             "is armed, but without an npcBehaviorType it never moves");
    }
    // The other direction of isGiven(): that one asks whether what is fitted was given, this one
    // whether what is given is fitted.
    auto given = [&](auto& owned) {
        Rules{faults, owned.itemId}.holds(fitted.contains(owned.itemId), "a gift that is fitted nowhere");
    };
    std::ranges::for_each(DefaultsService::defaultTurretsOwned(), given);
    std::ranges::for_each(DefaultsService::defaultAbilitiesOwned(), given);

    auto& profile = DefaultsService::defaultPlayerProfile();
    auto* first = find(DefaultsService::defaultShips(), profile.currentShip);
    // An unknown ship in the profile is reported with the same words, since the null pointer fails
    // the rule.
    Rules{faults, "defaultPlayerProfile"}.holds(first && first->isUnlocked, "the first ship is locked");
    Rules{faults, "defaultPlayerProfile"}.holds(!profile.isOneShot(), "its name is taken");
}

void checkRanks(content::Faults& faults) {
    constexpr int firstLevels = 5;
    std::set<std::string> unlocked;
    // Both run on from rank to rank. Because last begins at 0, the first rank has to be 1 or more;
    // gaps between ranks are allowed.
    int last = 0, kits = 0;
    for (auto& rank : DefaultsService::defaultFleetRanks()) {
        Rules rules{faults, "fleet rank " + std::to_string(rank.rank)};
        rules.holds(rank.rank > last, "not in order");
        last = rank.rank;
        std::set<ResourceType> types;
        for (auto& reward : rank.rewards) {
            rules.holds(types.insert(reward.type).second, "two rewards of one kind");
            // One fixed amount is also what the sum of kits below relies on, as it adds up the
            // minimum only.
            rules.holds(reward.minAmount == reward.maxAmount, "a reward needs one amount");
            if (reward.type == ResourceType::UpgradeKit) kits += reward.minAmount;
        }
        rules.holds(!types.empty(), "no reward");
        // Up to rank 5 the kits are free of this rule. From then on the sum of all ranks so far
        // must stay below the rank: at rank 8, 7 kits pass and 8 do not.
        rules.holds(last <= firstLevels || kits < last, "ranks have given more kits than the levels cost");
        for (auto& item : rank.unlockables) {
            // True only for a record that exists on that shelf and begins locked. Anything else
            // would make the reward an empty one.
            auto locked = [&](auto& shelf) {
                auto* found = find(shelf, item.prefabName);
                return found && !found->isUnlocked;
            };
            // Every type not named here is looked up among the ships.
            bool opens = item.type == UnlockableType::Ammo      ? locked(DefaultsService::defaultProjectiles())
                         : item.type == UnlockableType::Turret  ? locked(DefaultsService::defaultTurrets())
                         : item.type == UnlockableType::Ability ? locked(DefaultsService::defaultAbilities())
                                                                : locked(DefaultsService::defaultShips());
            // The insertion comes first and happens even when the item does not open, so the check
            // below does not report the same item a second time.
            rules.holds(unlocked.insert(item.prefabName).second && opens,
                        item.prefabName + " is unknown or already unlocked");
        }
    }
    auto reachable = [&](auto& item) {
        bool unique = false;
        // Only records that have the field are asked, and the others keep false. A unique module
        // comes built into its ship and needs no rank.
        if constexpr (requires { item.isUnique; }) unique = item.isUnique;
        // One of three ways is enough: open from the start, unique, or named by a rank above.
        Rules{faults, item.prefabName}.holds(item.isUnlocked || unique || unlocked.contains(item.prefabName),
                                             "nothing ever unlocks it");
    };
    std::ranges::for_each(DefaultsService::defaultProjectiles(), reachable);
    std::ranges::for_each(DefaultsService::defaultTurrets(), reachable);
    std::ranges::for_each(DefaultsService::defaultAbilities(), reachable);
    std::ranges::for_each(DefaultsService::defaultShips(), reachable);
}

/// A setting that the file of the defaults leaves out would be off or 0 for everybody.
void checkSettings(content::Faults& faults) {
    const std::string file = "Defaults/defaultGameSettings.json";
    // The text made from the record gives the names that should be there, and the file is searched
    // as plain text. So a new field is covered without a change here.
    const std::string defaults = resources::require(file), all = toJson(DefaultsService::defaultGameSettings());
    // Quotes and colon belong to the match, so that a longer name with the same beginning or end
    // does not pass for it. The file must therefore have no space before the colon.
    static const std::regex name("\"\\w+\":");
    // The depth is not looked at: a name found anywhere in the file counts as there.
    for (std::sregex_iterator setting(all.begin(), all.end(), name), end; setting != end; ++setting)
        Rules{faults, file}.holds(defaults.find(setting->str()) != defaults.npos, "there is no " + setting->str());
}

}  // namespace

content::Faults content::checkCatalogue() {
    Faults faults;
    // All parts share one signature and add to the same list, so a new one only has to be named
    // here. They do not build on each other's results.
    for (auto part : {checkNames, checkWeapons, checkModules, checkShips, checkRanks, checkSettings})
        collect(faults, [&] { part(faults); });
    return faults;
}
