/*
 * Builds the battles of a sector from lists of files, the story progress of the player and the
 * state of the run. generateMapMissions walks the map and gives each node after the first a drawn
 * mission or, at the end, a boss from a file; both pass through placeInRun, which ties them to the
 * run's mode and threat. The table of type rules settles pay, picture and hazards for ordinary
 * missions. Everything here takes run.currentSector as set, and the modifiers of the nodes have to
 * be drawn before, since they decide type, hazard and loot.
 */
#include <map>

#include "battle/field/ship_loot_drop_controller.h"
#include "battle/mission_difficulty_service.h"
#include "engine/base/log.h"
#include "engine/data/enum_values.h"
#include "engine/files/resources.h"
#include "engine/math/random.h"
#include "foundation/helpers/list_extensions.h"
#include "foundation/saves/prefs_service.h"
#include "outlaws/content_lists.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::HazardType, Outlaws::MissionType, Outlaws::Modifier, OutlawsGameModeExtensions::isHardMode;

namespace OutlawsContentGenerator {

/// What a type of mission pays before the factor of the mode, its picture, and the hazards that would spoil it.
struct TypeRule {
    int leastMoney, mostMoney;
    const char* picture;
    std::vector<HazardType> spoiledBy;
};
// A type without a row is no error: getPicture falls back to a common picture, getMissionReward
// gives nothing, and getAvailableHazards leaves every hazard in.
static const std::map<MissionType, TypeRule> typeRules{
    {MissionType::Elimination, {32500, 42500, "elimination", {}}},
    {MissionType::TimedElimination, {32500, 42500, "timed_elimination", {}}},
    {MissionType::ZoneAssault, {35000, 47500, "zone_assault", {HazardType::SolarFlare}}},
    {MissionType::BaseDefense, {40000, 52500, "base_defense", {HazardType::SolarFlare}}},
    {MissionType::ConvoyAttack, {40000, 52500, "convoy_attack", {HazardType::Minefield, HazardType::SolarFlare}}},
    {MissionType::Fetch, {32500, 45000, "fetch", {HazardType::SolarFlare}}},
    {MissionType::Assassination, {37500, 47500, "assassination", {HazardType::SolarFlare}}},
};

// How many ships generateMission asks for on each side; the same ship can be drawn more than once.
static constexpr int enemyKinds = 5, friendlyKinds = 3;
static constexpr float escapeSeconds = 15, escapeSecondsInHazard = 25;
static constexpr const char* scriptPath = "Components/OutlawsMissionController";

// A mission without saved progress counts as not completed, so a new player gets the narrower
// choice of ships and bosses.
bool didCompleteMission(const std::string& path) {
    auto* progress = PrefsService::findMissionProgress(PrefsService::findEpisode(path), path);
    return progress && progress->isCompleted;
}

static bool didCompleteEpisode(const std::string& missionPath) {
    auto* episode = PrefsService::findEpisode(missionPath);
    return episode && episode->isCompleted();
}

/// Whether the text has this part, whatever the case of its letters. No text contains an empty part.
static bool contains(const std::string& text, const std::string& part) {
    return !std::ranges::search(text, part, [](char a, char b) { return std::tolower(a) == std::tolower(b); }).empty();
}

static Mission drawFile(const std::vector<std::string>& paths) {
    return Mission::fromJson(Random::pick(paths)).value();
}

// The member pointer says which side of the drawn files to read. Each ship draws a file anew and
// then one ship from it, and nothing is taken out of the lists, so repeats are possible.
static std::vector<Ship> drawShips(const std::vector<std::string>& paths, std::vector<Ship> Mission::* side,
                                   int count) {
    std::vector<Ship> ships;
    for (int i = 0; i < count; ++i) {
        Mission list = drawFile(paths);
        ships.push_back(Random::pick(list.*side));
    }
    return ships;
}

std::vector<Ship> generateEnemyShips(int count) {
    // Kinds are left out by the path of their file, before anything is drawn. A file whose path
    // names a barred family is dropped with all its ships, so the names of new files matter here.
    std::vector<std::string> paths = ContentLists::paths("Defaults/Outlaws/Enemy/Ship");
    auto leaveOut = [&](std::initializer_list<const char*> families) {
        for (const char* family : families)
            std::erase_if(paths, [&](const std::string& path) { return contains(path, family); });
    };
    if (!didCompleteMission("/e1m3")) leaveOut({"enemy_drone_carrier", "enemy_drone_cruiser"});
    if (!didCompleteEpisode("/e1m")) leaveOut({"enemy_buzzard", "enemy_condor", "enemy_hawk"});
    return drawShips(paths, &Mission::enemies, count);
}

std::vector<Ship> generateFriendlyShips(int count) {
    return drawShips(ContentLists::paths("Defaults/Outlaws/Friendly/Ship"), &Mission::friendlies, count);
}

MissionPickups generatePickups() { return drawFile(ContentLists::paths("Defaults/Outlaws/Pickup")).pickup.value(); }
MissionObstacles generateObstacles() {
    return drawFile(ContentLists::paths("Defaults/Outlaws/Obstacle")).obstacle.value();
}

std::string generateSkyboxPath() {
    std::vector<std::string> skies = ContentLists::paths("Skyboxes");
    // The list of exclusions holds bare names, while the paths carry their folder, so the folder
    // is put in front before comparing.
    for (const std::string& name : ContentLists::entries("SkyboxExclude")) std::erase(skies, "Skyboxes/" + name);
    // The result starts with the folder even when no sky is left, because OutlawsRun cuts that
    // prefix off by its length.
    return skies.empty() ? "Skyboxes/" : Random::pick(skies);
}

std::string getPicture(MissionType type) {
    return typeRules.contains(type) ? std::string("Levels/Jobs/") + typeRules.at(type).picture
                                    : "Levels/Outlaws/normal";
}

std::vector<HazardType> getAvailableHazards(MissionType type) {
    std::vector<HazardType> hazards = valuesOf<HazardType>();
    // Without a row, None stays among the choices, too. With one, a hazard is certain to be named:
    // ConvoyAttack can draw all but None, Minefield and SolarFlare.
    if (!typeRules.contains(type)) return hazards;
    std::erase(hazards, HazardType::None);
    for (HazardType spoiling : typeRules.at(type).spoiledBy) std::erase(hazards, spoiling);
    return hazards;
}

static std::string folderOf(HazardType hazard) { return "Maps/Hazard/" + nameOf(hazard); }

std::optional<std::string> getRandomHazardMapPath(HazardType hazard) {
    const std::string folder = folderOf(hazard);
    // A hazard without a folder gives no path, which addHazard answers with a warning instead of a
    // map.
    if (!resources::hasFolder(folder)) return {};
    std::vector<std::string> maps = ContentLists::paths(folder);
    return Random::pick(maps);
}

static void warnOfMissingMap(HazardType hazard, MissionType type) {
    std::vector<std::string> available;
    for (HazardType each : getAvailableHazards(type)) available.push_back(nameOf(each));
    const std::string what =
        hazard == HazardType::None ? "assets found" : "prefab found in path Resources/" + folderOf(hazard);
    logWarning("OutlawsContentGenerator - addHazard: no " + what + " for " + nameOf(type) +
               "! list: " + ListExtensions::itemsToString(available) + ", selected: " + nameOf(hazard));
}

HazardType addHazard(Mission& mission, MissionType type) {
    const std::vector<HazardType> hazards = getAvailableHazards(type);
    const HazardType hazard = Random::pick(hazards);
    // The map is added to those the mission has. If there is none, the mission stays as it was,
    // yet the drawn hazard is still returned.
    if (auto map = getRandomHazardMapPath(hazard)) mission.mapPaths.push_back(*map);
    else warnOfMissingMap(hazard, type);
    return hazard;
}

void generateVeterancy(std::span<Ship> ships, const Outlaws::Session& run, Veterancy minimum) {
    bool isHard = isHardMode(run.gameMode);
    // Each level of threat and each sector adds one hundredth to the chances: threat 5 and 3
    // sectors give 0.08.
    float experience = float(run.currentSector->threatLevel + run.totalSectors) * 0.01f;
    const std::pair<Veterancy, float> chances[]{
        {Veterancy::Regular, (isHard ? 0.2f : 0.08f) + experience},
        {Veterancy::Seasoned, (isHard ? 0.08f : 0.025f) + experience},
        {Veterancy::Ace, run.gameMode == OutlawsGameMode::OneShot ? 0.035f + experience : 0}};
    auto draw = [&] {
        // One lot is held against the chances in turn, less those already passed. In a hard mode
        // other than OneShot, with an experience of 0.08, they are 0.28, 0.16 and 0: a lot of 0.35
        // misses Regular, leaves 0.07 and makes the ship Seasoned, while one of 0.5 misses all and
        // gives the minimum.
        float lot = Random::real(0, 1);
        for (auto [level, chance] : chances) {
            // Levels below the minimum take nothing from the lot, so their share falls to the
            // minimum and does not make higher levels likelier.
            if (level < minimum) continue;
            if (lot < chance) return level;
            lot -= chance;
        }
        return minimum;
    };
    for (Ship& ship : ships) ship.display.veterancy = draw();
}

static void scaleByMode(Reward& money, OutlawsGameMode mode) {
    // Modes other than OneShot and Hard pay three quarters. Elimination, with 32500 to 42500 in
    // the table, pays 24375 to 31875 there, and 40625 to 53125 in OneShot.
    double factor = mode == OutlawsGameMode::OneShot ? 1.25 : mode == OutlawsGameMode::Hard ? 1 : 0.75;
    for (int* amount : {&money.minAmount, &money.maxAmount}) *amount = int(rounded(*amount * factor));
}

std::optional<Reward> getMissionReward(MissionType type, OutlawsGameMode mode) {
    if (!typeRules.contains(type)) return {};
    Reward money(ResourceType::Money, typeRules.at(type).leastMoney);
    money.maxAmount = typeRules.at(type).mostMoney;
    scaleByMode(money, mode);
    return money;
}

/// What all battles of a run have in common, once their ships are known.
static void placeInRun(Mission& mission, MissionType type, const Outlaws::Session& run) {
    // A boss's file may bring values of its own; type, difficulty, sky and ship levels are
    // overwritten here, while the script joins the maps already listed. Both sides have to be
    // filled by now, or their ships would miss the level of the sector.
    mission.outlawsMission = type;
    mission.difficulty = isHardMode(run.gameMode) ? MissionDifficulty::Hard : MissionDifficulty::Normal;
    mission.mapPaths.push_back(scriptPath);
    mission.skyboxPath = generateSkyboxPath();
    for (auto* side : {&mission.enemies, &mission.friendlies})
        for (Ship& ship : *side) ship.display.level = run.currentSector->threatLevel;
}

static void addHighRisk(Mission& mission, OutlawsGameMode mode) {
    if (mission.enemies.empty()) return;
    // Overwrites whatever level the ship had, so this has to come after generateVeterancy. One
    // enemy is raised, the others stay as they are.
    Random::pick(mission.enemies).display.veterancy =
        mode == OutlawsGameMode::OneShot ? Veterancy::Ace : Veterancy::Seasoned;
}

static void addStakes(Mission& mission, const Modifiers& modifiers, const Outlaws::Session& run) {
    OutlawsGameMode mode = run.gameMode;
    // Hard modes draw experienced crews on both sides; the others get pickups on the field
    // instead.
    if (isHardMode(mode)) {
        generateVeterancy(mission.enemies, run, Veterancy::Rookie);
        generateVeterancy(mission.friendlies, run, Veterancy::Rookie);
    } else {
        mission.pickup = generatePickups();
    }
    generateLoot(mission.enemies, mode, modifiers, true);
    generateLoot(mission.friendlies, mode, modifiers, false);
    if (has(modifiers, Modifier::HighRisk)) addHighRisk(mission, mode);
    // OneShot keeps its item drops. In the other modes they may turn into money, which has to wait
    // until generateLoot has settled what the ships carry.
    if (mode == OutlawsGameMode::OneShot) return;
    for (Ship& enemy : mission.enemies)
        enemy.lootLoadout =
            ShipLootDropController::replaceItemDropsWithMoney(enemy.lootLoadout, Loot::OneShotItemToMoneyChance);
}

Mission generateMission(MissionType type, const Outlaws::MapNode& node, const Outlaws::Session& run) {
    bool hasHazard = has(node.modifiers, Modifier::Hazard);
    Mission mission;
    mission.display.code = node.nodeName;
    mission.display.imagePath = getPicture(type);
    mission.parTime = -1;
    mission.canEscape = true;
    mission.escapeTimerSeconds = hasHazard ? escapeSecondsInHazard : escapeSeconds;
    if (auto reward = getMissionReward(type, run.gameMode)) mission.rewards = {*reward};
    // Comes before placeInRun, so the hazard's map stands ahead of the script in mapPaths.
    if (hasHazard) addHazard(mission, type);
    mission.enemies = generateEnemyShips(enemyKinds);
    for (Ship& enemy : mission.enemies) MissionDifficultyService::applyThreat(enemy, run);
    mission.friendlies = generateFriendlyShips(friendlyKinds);
    placeInRun(mission, type, run);
    // A freeport shows no results and has no stakes: its ships get no drawn veterancy, no loot and
    // no high risk, and the field no pickups.
    mission.skipResults = has(node.modifiers, Modifier::Freeport);
    if (!mission.skipResults) addStakes(mission, node.modifiers, run);
    return mission;
}

static Mission drawBoss(const std::string& bossLevelsPath, const std::string& previousBoss) {
    std::vector<Mission> bosses;
    for (const std::string& path : ContentLists::paths(bossLevelsPath))
        bosses.push_back(Mission::fromJson(path).value());
    // Drops the bosses whose code contains this one, unless that would leave none.
    auto leaveOutUnlessLast = [&](const std::string& code) {
        auto isMeant = [&](const Mission& boss) { return contains(boss.display.code, code); };
        if (!std::ranges::all_of(bosses, isMeant)) std::erase_if(bosses, isMeant);
    };
    if (!didCompleteMission("/e1m6")) leaveOutUnlessLast("maxim");
    // Runs on what the first rule left. If only the previous boss remains, it is fought again; an
    // empty code matches none, so all stay.
    leaveOutUnlessLast(previousBoss);
    if (!bosses.empty()) return Random::pick(bosses);
    logWarning("OutlawsContentGenerator - getRandomMission: no missions found in path Resources/" + bossLevelsPath +
               " for " + nameOf(MissionType::BossFight) + "!");
    return {};
}

Mission generateBossMission(const Outlaws::Session& run, const std::string& bossLevelsPath) {
    Mission mission = drawBoss(bossLevelsPath, run.previousBoss);
    mission.assetPath.clear();  // the battle belongs to the run, and to no episode
    // The file names the pay for a boss, and only its money follows the mode; other rewards keep
    // their amounts.
    for (Reward& reward : mission.rewards)
        if (reward.type == ResourceType::Money) scaleByMode(reward, run.gameMode);
    placeInRun(mission, MissionType::BossFight, run);
    if (isHardMode(run.gameMode)) addHighRisk(mission, run.gameMode);
    return mission;
}

/// A sector that is laid down may say what is fought there, and leave the rest to chance.
static MissionType typeAt(const Outlaws::MapNode& node) {
    return node.mission && node.mission->outlawsMission ? *node.mission->outlawsMission
                                                        : getMissionType(node.modifiers);
}

void generateMapMissions(Map& map, const Outlaws::Session& run) {
    for (auto& node : map) {
        // Start and boss are known by their place in the list, not by a mark. The start is tested
        // first, so a map of one node would have no boss.
        if (&node == &map.front()) node.mission.reset();
        else if (&node == &map.back()) node.mission = generateBossMission(run);
        else node.mission = generateMission(typeAt(node), node, run);
    }
}

}  // namespace OutlawsContentGenerator
