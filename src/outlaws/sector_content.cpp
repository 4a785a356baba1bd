/*
 * Makes up the contents of a sector and its map by chance: name, threat, modifiers, mission types
 * and the names of structures, besides the fixed fuel costs. The functions that take a map rely on
 * its order, with the start first and the boss last. getMissionType depends on the modifiers of a
 * node, so generateMapModifiers has to fill them before it is asked.
 */
#include <array>
#include <map>

#include "engine/math/random.h"
#include "foundation/defaults_service.h"
#include "outlaws/content_lists.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::MissionType, Outlaws::Modifier;

namespace OutlawsContentGenerator {

/// When a node may get a modifier.
struct ModifierRule {
    Modifier modifier;
    /// How many nodes of a map have the modifier at most: outside of the hard modes, on Hard, and in a one-shot run.
    int most, mostOnHard, mostInOneShot;
    /// The modifier is never on a node that has one of these.
    Modifiers notBeside;

    int mostIn(OutlawsGameMode mode) const {
        return mode == OutlawsGameMode::OneShot ? mostInOneShot : mode == OutlawsGameMode::Hard ? mostOnHard : most;
    }
};

/// Each node tries the modifiers in this order.
static const ModifierRule modifierRules[]{
    {Modifier::Freeport, 1, 1, 2, {}},
    {Modifier::HighRisk, 1, 3, 3, {Modifier::Freeport}},
    {Modifier::SOS, 2, 2, 2, {Modifier::Freeport, Modifier::HighRisk}},
    {Modifier::Hazard, 1, 3, 3, {Modifier::Freeport}},
    {Modifier::Intel, 2, 2, 2, {Modifier::Freeport, Modifier::SOS}},
    {Modifier::Merchant, 1, 2, 2, {Modifier::Freeport, Modifier::Hazard}},
    {Modifier::ArmedTransport, 1, 2, 2, {}},
    {Modifier::Mercenary, 1, 2, 2, {Modifier::Freeport}},
};
static constexpr float modifierChance = 0.5f;

static constexpr std::array greekLetters{"Alpha", "Beta",   "Delta",   "Epsilon", "Zeta",  "Theta", "Iota",
                                         "Kappa", "Lambda", "Omicron", "Rho",     "Sigma", "Tau",   "Omega"};

// The upper end is left out: 0 to 25, thus A to Z.
static char getRandomChar() { return char('A' + Random::whole(0, 26)); }
static std::string numberBelow(int end) { return std::to_string(Random::whole(0, end)); }

/// One of the texts whose keys end in these numbers.
static std::string pickText(const std::string& prefix, int first, int last) {
    return DefaultsService::getDefaultString(prefix + std::to_string(Random::whole(first, last + 1)));
}

static int drawThreat(OutlawsGameMode mode) {
    if (mode == OutlawsGameMode::Tutorial) return 2;
    // Here, too, the upper end is left out, so the threat is 3 to 6.
    if (mode == OutlawsGameMode::Normal) return Random::whole(3, 7);
    return Random::whole(OutlawsGameModeExtensions::isHardMode(mode) ? 7 : 0, Outlaws::Sector::MAX_THREAT);
}

Outlaws::Sector generateSector(OutlawsGameMode mode) {
    std::vector<std::string> names = ContentLists::entries("SectorNames");
    Outlaws::Sector sector;
    for (int i = 0; i < 4; ++i) sector.name += numberBelow(9);
    sector.name += '-';
    for (int i = 0; i < 2; ++i) sector.name += getRandomChar();
    sector.name += " " + Random::pick(names);
    // One draw serves both, so they start out equal.
    sector.threatLevel = sector.initialThreatLevel = drawThreat(mode);
    return sector;
}

void generateMapCosts(Map& map) {
    // The boss is known by its address as the last node, so the costs are right only while it
    // stays at the end. For an empty map the loop makes no pass and back() is not called.
    for (auto& node : map) node.cost = &node == &map.back() ? node.FUEL_COST_BOSS : node.FUEL_COST_NORMAL;
}

bool has(const Modifiers& modifiers, Modifier modifier) { return std::ranges::count(modifiers, modifier) > 0; }

void generateMapModifiers(Map& map, OutlawsGameMode mode) {
    for (auto& node : map) node.modifiers.clear();
    std::map<Modifier, int> counts;
    // The start and the boss keep their empty lists. Adding to i, instead of subtracting from
    // size(), keeps the bound of an empty map from wrapping round to a huge number.
    for (size_t i = 1; i + 1 < map.size(); ++i) {
        Modifiers& own = map[i].modifiers;
        // The first stop is a freeport, and so is the last one while the map is short of them.
        bool needsFreeport = i == 1 || i + 2 == map.size();
        for (const ModifierRule& rule : modifierRules) {
            // Nodes early in the map use up the limits first. A one-shot run allows two freeports:
            // the first stop takes one, and the other goes to a middle node by chance or else to
            // the last stop. On Normal the first stop takes the only one.
            if (counts[rule.modifier] >= rule.mostIn(mode)) continue;
            // Only modifiers already on the node are seen here, so a rule can exclude only those
            // that stand before it in the table.
            if (std::ranges::any_of(rule.notBeside, [&](Modifier other) { return has(own, other); })) continue;
            if (!(rule.modifier == Modifier::Freeport && needsFreeport) && !Random::chance(modifierChance)) continue;
            own.push_back(rule.modifier);
            ++counts[rule.modifier];
        }
    }
}

MissionType getMissionType(const Modifiers& modifiers) {
    static constexpr std::array callsForHelp{MissionType::Fetch, MissionType::BaseDefense};
    static constexpr std::array tips{MissionType::Fetch, MissionType::ConvoyAttack};
    static constexpr std::array fights{MissionType::Elimination, MissionType::TimedElimination,
                                       MissionType::ZoneAssault, MissionType::Assassination};
    // The rules above keep SOS, Intel and Freeport apart, so for a node filled by them the order
    // of these tests changes nothing.
    if (has(modifiers, Modifier::SOS)) return Random::pick(callsForHelp);
    if (has(modifiers, Modifier::Intel)) return Random::pick(tips);
    return has(modifiers, Modifier::Freeport) ? MissionType::Freeport : Random::pick(fights);
}

std::string generateBaseDefenseStructureName() {
    std::string name = pickText("base_defense_structure_name_prefix_2_", 0, 2);
    const char* between = currentLanguage == DisplayLanguage::ChineseSimplified ? "" : " ";
    // In Chinese the space between the two prefixes falls away, but the one before the letter
    // stays, as in "prefix K-42".
    if (Random::chance(0.5f)) name = pickText("base_defense_structure_name_prefix_1_", 0, 2) + between + name;
    name += {' ', getRandomChar(), '-'};
    return name + numberBelow(999);
}

std::string generateFreeportName() {
    std::string name = pickText("freeport_structure_name_prefix_", 1, 3);
    // The std::string is needed, because two character pointers cannot be added.
    name += std::string(" ") + Random::pick(greekLetters);
    return name + "-" + numberBelow(99);
}

}  // namespace OutlawsContentGenerator
