/*
 * Follows the names in missions, maps and the other sides' ships to see that what they point to
 * exists. Ships are judged by faultsOf, whether they come from the list of ships, a mission record
 * or a component on a map, and checkShips adds where the ship stands. Several helpers take a
 * callback called wrong, which puts the name of the file before each fault. checkMissions makes
 * the engine that the lookups share and loads mission records inside collect, so that one that
 * throws does not stop the rest.
 */
#include <algorithm>
#include <filesystem>
#include <set>

#include "devtools/content/content_checks.h"
#include "engine/data/enum_values.h"
#include "engine/data/json.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/campaign_script.h"
#include "foundation/records/mission.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "missions/bosses/boss_mission_controller.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/outlaws_content_generator.h"
#include "outlaws/outlaws_run.h"
#include "ships/ship_controller.h"

using Outlaws::HazardType, Outlaws::MissionType;

/// What another side's ship names is in the catalogue, so that it can be built. Slots may be empty.
static content::Faults faultsOf(const Ship& ship, Engine& engine) {
    content::Faults faults;
    auto missing = [&](const std::string& what) { faults.push_back("there is no " + what); };
    content::checkValues(faults, "ship", ship);
    if (ship.maxHitPoints <= 1) faults.push_back("its maxHp is not above 1");
    for (auto& [missile, item] : ship.ammoLoadout)
        if (!Projectile::named(missile)) missing(missile);
    for (auto& slot : ship.turretLoadout)
        if (!slot.prefabName.empty() && !Turret::named(slot.prefabName)) missing(slot.prefabName);
    for (auto& slot : ship.abilityLoadout)
        if (!slot.prefabName.empty() &&
            !std::ranges::count(DefaultsService::defaultAbilities(), slot.prefabName, &Ability::prefabName))
            missing(slot.prefabName);
    for (auto& [pickup, item] : ship.lootLoadout.items)
        if (!engine.templates.find(pickup)) missing(pickup);
    if (!content::isInEachLanguage(ship.display.names) || !content::isInEachLanguage(ship.display.shipClass))
        missing("name or class in each language");
    // The template comes first, because its model tells how many mounts there are. Empty slots
    // count as well: a loadout of five slots on a model with four places named turret_ is a fault,
    // even if the fifth slot is empty.
    const SceneObject* unit = engine.templates.find(ship.prefabName);
    if (!unit) missing("template");
    else if (engine.models.get(unit->require<ModelRenderer>().model).numbered("turret_").size() <
             ship.turretLoadout.size())
        missing("mount for its last gun");
    return faults;
}

/// The ships that a mission brings along. What is wrong in the record that one extends is told there.
static void checkShips(const std::vector<Ship>& ships, const std::string& list, Engine& engine, const auto& wrong) {
    for (size_t i = 0; i < ships.size(); ++i) {
        // The record is judged by the same faultsOf, and a fault that it shows too is left out
        // here, so a ship reports only what its own values bring in.
        const Ship* record = Ship::named(ships[i].prefabName);
        const content::Faults known = record ? faultsOf(*record, engine) : content::Faults();
        for (const std::string& fault : faultsOf(ships[i], engine))
            if (!std::ranges::count(known, fault)) wrong(list + "[" + std::to_string(i) + "]: " + fault);
    }
}

// Walks a value by its type and copies out each Ship it meets. The test for Ship stands first and
// ends the descent, so the fields of a ship are not searched for more ships. Records are walked
// field by field, containers item by item, and other values end the walk.
static void gatherShips(const ValueType& type, void* value, std::vector<Ship>& ships) {
    if (&type == &ValueTypeOf<Ship>::value) ships.push_back(*static_cast<const Ship*>(value));
    else if (type.kind == ValueType::Kind::Record)
        for (auto& inner : type.fields().list()) gatherShips(*inner.type, inner.in(value), ships);
    else if (type.items)
        for (auto& item : type.items(value)) gatherShips(*type.element, item.value, ships);
}

/// The ships that the scripts of a map bring along. What lies there from the beginning, such as wrecks, needs no name.
static void checkShipsOf(const SceneObject& object, Engine& engine, const auto& wrong) {
    for (auto& component : object.components()) {
        // A ShipController, or a class derived from it, is passed over with all its fields.
        if (dynamic_cast<const ShipController*>(component)) continue;
        for (auto& field : component->type().fields().list()) {
            std::vector<Ship> ships;
            gatherShips(*field.type, field.in(component), ships);
            // This comes before checkShips, so the number in a message counts only the ships that
            // have a name.
            std::erase_if(ships, [](const Ship& ship) { return ship.prefabName.empty(); });
            checkShips(ships, component->type().name + "." + field.name, engine, wrong);
        }
    }
    for (auto& child : object.children()) checkShipsOf(*child, engine, wrong);
}

/// What every boss is called, and says. His script may say more.
static void checkWords(const BossMissionController& boss, const std::string& code, const auto& wrong) {
    std::vector<std::string> ids{"boss_title", "boss_subtitle", "objective_1", "taunt_intro", "low_hp_1"};
    // Each number becomes a key of its own: in a mission with the code b1, taunt 3 asks for the
    // text boss_b1_taunt_3.
    for (auto& [module, numbers] : boss.taunts)
        for (int number : numbers) ids.push_back("taunt_" + std::to_string(number));
    for (const std::string& id : ids)
        if (const std::string key = "boss_" + code + "_" + id; !DefaultsService::isDefaultString(key))
            wrong("there is no text " + key);
}

/// The dice of the Outlaws mode take from each folder only what it is called after.
static void checkShelf(const Mission& mission, const auto& wrong) {
    // Settings that are absent and settings without names both count as nothing to draw.
    auto drifts = [](const auto& settings) { return settings && !settings->prefabNames.empty(); };
    const std::pair<std::string, bool> shelves[]{{"Defaults/Outlaws/Enemy/", !mission.enemies.empty()},
                                                 {"Defaults/Outlaws/Friendly/", !mission.friendlies.empty()},
                                                 {"Defaults/Outlaws/Obstacle/", drifts(mission.obstacle)},
                                                 {"Defaults/Outlaws/Pickup/", drifts(mission.pickup)}};
    // Only the folder in which the record lies is asked about: a record under
    // Defaults/Outlaws/Pickup/ may lack enemies, but not pickups.
    for (auto& [folder, isFilled] : shelves)
        if (mission.assetPath.starts_with(folder) && !isFilled) wrong("has nothing of what is drawn from " + folder);
}

static void checkMission(content::Faults& faults, const Mission& mission, Engine& engine) {
    // Faults go straight into the shared list, so those found before something throws are kept.
    auto wrong = [&](const std::string& what) { faults.push_back(mission.assetPath + ".json: " + what); };
    for (const std::string& path : mission.mapPaths) {
        // Templates are looked up by the last part of the path, so A/B/c becomes c. Without a
        // slash, rfind gives npos, and npos + 1 wraps to 0, which keeps the whole path.
        const SceneObject* map = engine.templates.find(path.substr(path.rfind('/') + 1));
        if (!map) wrong("there is no " + path);
        else if (auto* boss = map->get<BossMissionController>()) checkWords(*boss, mission.display.code, wrong);
    }
    checkShelf(mission, wrong);
    checkShips(mission.enemies, "enemies", engine, wrong);
    checkShips(mission.friendlies, "friendlies", engine, wrong);
    auto checkDrift = [&](const auto& settings) {
        if (!settings) return;
        content::checkValues(faults, mission.assetPath + ".json: drift", *settings);
        for (const std::string& name : settings->prefabNames)
            if (!engine.templates.find(name)) wrong("there is no " + name + " to drift in");
    };
    checkDrift(mission.obstacle);
    checkDrift(mission.pickup);
    auto& display = mission.display;
    if (!display.names.empty() && mission.mapPaths.empty()) wrong("has no map");
    const std::string &film = mission.preScenarioPath, &scenario = mission.initialScenarioPath;
    if (!film.empty() && !engine.templates.find(film)) wrong("there is no " + film);
    if (!scenario.empty() && resources::find(scenario + ".xml").empty()) wrong("there is no " + scenario);
    content::checkText(faults, mission.assetPath + ".json, _name", display.names);
    const MissionAudio audio = mission.audio.value_or(MissionAudio());
    for (const std::string& clip : {audio.ambiencePath, audio.battleMusicPath, audio.intenseMusicPath})
        if (!clip.empty() && resources::find(clip + ".ogg").empty()) wrong("there is no " + clip);
    for (const std::string& sky : {mission.skyboxPath, mission.mobileSkyboxPath})
        if (!sky.empty() && resources::find(sky + ".json").empty()) wrong("there is no " + sky);
    if (display.code.empty()) return;  // a list of ships, or of what drifts about
    // Tasks are only counted here: there must be at least as many entries as whole languages,
    // which is 2.
    if (!content::isInEachLanguage(display.names) || !content::isInEachLanguage(display.descriptions) ||
        display.allTasks.size() < content::wholeLanguages.size())
        wrong("name, description or tasks are not there in each language");
    if (resources::find("Images/" + display.imagePath + ".jpg").empty())
        wrong("there is no picture " + display.imagePath);
    if (!mission.isOutlaws() && mission.parTime == 0) wrong("without a par time nobody can be quick; -1 is for none");
}

/// Maps are drawn from the folder that is called like their kind of mission or hazard. Records name the others.
static void checkFolder(content::Faults& faults, const std::string& map) {
    // For Maps/Boss/x.json this is Boss. The innermost folder alone decides, however deep the map
    // lies.
    const std::string folder = std::filesystem::path(map).parent_path().filename();
    auto isCalledSo = [&](auto kind) { return nameOf(kind) == folder; };
    if (folder != "Campaign" && folder != "Boss" && std::ranges::none_of(valuesOf<MissionType>(), isCalledSo) &&
        std::ranges::none_of(valuesOf<HazardType>(), isCalledSo))
        faults.push_back(map + ": no mission or hazard is called " + folder + ", so it is never drawn");
}

/// The way through the sector that is laid down. What is drawn for it comes from the lists, which are checked whole.
static void checkTutorialRun(content::Faults& faults) {
    const std::string file = "Levels/Runs/tutorial.json";
    // The sector is taken out into a value of its own, because the session is gone after this
    // line. Without a current sector value() throws, and the caller's collect turns that into a
    // fault.
    const Outlaws::Sector sector = fromJson<Outlaws::Session>(resources::require(file), file).currentSector.value();
    for (const Outlaws::MapNode& node : sector.map)
        for (auto& [next, place] : node.forwardNeighbors)
            if (!OutlawsRun::findNode(sector, next))
                faults.push_back(file + ": " + node.nodeName + " leads to " + next + ", which is not there");
}

content::Faults content::checkMissions() {
    Faults faults;
    Engine engine(resources::templateFolders());
    for (const Ship& ship : DefaultsService::npcShips())
        collect(faults, [&] {
            // If faultsOf throws, what it had found for this ship is lost and the message of the
            // exception stands in its place.
            for (const std::string& fault : faultsOf(ship, engine))
                faults.push_back("Defaults/npcShips.json: " + ship.prefabName + ": " + fault);
        });
    // A set, so that a prefix shared by several templates is looked up and told once.
    std::set<std::string> prefixes;
    for (const std::string& name : engine.templates.names()) {
        const SceneObject& made = engine.templates.get(name);
        if (const auto* script = made.get<MissionHelperController>()) prefixes.insert(script->getStringResPrefix());
        checkShipsOf(made, engine, [&](const std::string& what) { faults.push_back(name + ".json: " + what); });
    }
    // The last character is cut off to get the key of the mission: m1_ is looked up as m1. An
    // empty prefix is skipped, as it has nothing to cut.
    for (const std::string& prefix : prefixes)
        if (!prefix.empty() && !CampaignScript::instance().missions.contains(prefix.substr(0, prefix.size() - 1)))
            faults.push_back("campaign_script.json has no entry for the texts that begin with " + prefix);
    // The ending is cut off before the record is loaded, and checkMission adds .json again in its
    // messages.
    for (std::string folder : {"Levels/Missions", "Levels/Outlaws", "Defaults/Outlaws"})
        for (auto& file : resources::list(folder, ".json"))
            collect(faults, [&] { checkMission(faults, *Mission::fromJson(file.substr(0, file.rfind('.'))), engine); });
    collect(faults, [&] { checkTutorialRun(faults); });
    for (auto& map : resources::list("Maps", ".json")) checkFolder(faults, map);
    // A type without maps needs no reward, and Freeport is let off even when it has some.
    for (MissionType type : valuesOf<MissionType>())
        if (type != MissionType::Freeport && !OutlawsMissionsManager::missionMaps(type).empty() &&
            !OutlawsContentGenerator::getMissionReward(type, OutlawsGameMode::Normal))
            faults.push_back(nameOf(type) + ": mission_content.cpp does not say what it pays");
    // The two counts must agree: an episode with three missionItems for which missions() gives
    // back two is reported by its own id, without telling which item it was.
    for (const Episode& episode : DefaultsService::defaultEpisodes())
        if (episode.missions().size() != episode.missionItems.size())
            faults.push_back(episode.id + ": a mission is missing");
    return faults;
}
