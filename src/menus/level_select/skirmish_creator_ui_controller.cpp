/*
 * Lets the player put together a battle and turns his choices into a Mission. The model holds
 * choices as places in lists of titles, and beside each such list stands one of values:
 * gameModeOptions, hazardOptions, mapOptions, enemyOptions and behaviorOptions, in the same order.
 * onEnable restores the choices and then fills the lists, the game mode first because the hazards
 * depend on it; onDisable puts the choices away again. Changes to enemies pass through
 * onEnemyChanged, which brings the shown template and hull up to date. start raises
 * onStartBtnPressed with what generateMission makes of it all.
 */
#include "menus/level_select/skirmish_creator_ui_controller.h"

#include <algorithm>

#include "battle/mission_difficulty_service.h"
#include "engine/data/enum_values.h"
#include "engine/interface/values.h"
#include "foundation/cameras/skybox.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/scenes/scene_loading_service.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/content_lists.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::HazardType, Outlaws::MissionType;

static const RegisterComponent<SkirmishCreatorUIController> registered;

// Pairs a value with the key of its title. The order of a table is the order in which the player
// sees its entries.
template <class Value> using Titles = std::vector<std::pair<Value, const char*>>;

static const Titles<MissionType> gameModeTitles{{MissionType::Elimination, "game_mode_title_elimination"},
                                                {MissionType::ZoneAssault, "game_mode_title_conquest"},
                                                {MissionType::BaseDefense, "game_mode_title_base_defense"}};

static const Titles<HazardType> hazardTitles{{HazardType::None, "title_none"},
                                             {HazardType::SolarFlare, "hazard_title_solar_flare"},
                                             {HazardType::ToxicSpill, "hazard_title_toxic_spill"},
                                             {HazardType::FastAsteroids, "hazard_title_fast_asteroids"},
                                             {HazardType::EMStorm, "hazard_title_em_storm"},
                                             {HazardType::Minefield, "hazard_title_minefield"},
                                             {HazardType::GasNebula, "hazard_title_gas_nebula"}};

static const Titles<std::string> mapTitles{
    {"Skyboxes/Starfield_And_Jupiter_Skybox", "skybox_title_jupiter"},
    {"Skyboxes/Nebula_03_Cubemap_Deimos", "skybox_title_deimos"},
    {"Skyboxes/Starfield_And_Haze_Moon_Skybox", "skybox_title_ganymede"},
    {"Skyboxes/Nebula_01_Cubemap", "skybox_title_bloodveil"},
    {"Skyboxes/Nebula_02_Cubemap", "skybox_title_iridescence"},
    {"Skyboxes/Nebula_04_Cubemap", "skybox_title_leviathan"},
    {"Skyboxes/skybox_3rcco1yf5p80", "skybox_title_elysium"},
    {"Skyboxes/skybox_5u7ntfowi0c0", "skybox_title_halcyon"},
    {"Skyboxes/skybox_7dfqxbebsog0", "skybox_title_prisma"},
    {"Skyboxes/skybox_20t8t5svak68", "skybox_title_verdant"},
    {"Skyboxes/Space_Nebula_BlueRed_Mobile", "skybox_title_eidolon"},
    {"Skyboxes/Space_Nebula_NuminousGlow", "skybox_title_luminos"},
    {"Skyboxes/Space_Nebula_OrangeBlue", "skybox_title_infernum"},
};

// The name under which onDisable leaves the choices with the SceneLoadingService and onEnable
// finds them again.
static constexpr const char* choicesParameter = "skirmishCreator_choices";

/// Handicaps are per cent on top of what the ship is.
static constexpr int leastHandicap = -60, mostHandicap = 200, handicapStep = 20;

void EnemySetting::fields(Fields& f) {
    f("number", number);
    f("enemyType", enemyType);
    f("enemyBehavior", enemyBehavior);
    f("handicap", handicap);
    f("ship", ship);
    f("hull", hull);
}

void SkirmishModel::fields(Fields& f) {
    f("gameModes", gameModes);
    f("hazards", hazards);
    f("maps", maps);
    f("enemyTypes", enemyTypes);
    f("enemyBehaviors", enemyBehaviors);
    f("handicaps", handicaps);
    f("gameMode", gameMode);
    f("hazard", hazard);
    f("map", map);
    f("pickups", pickups);
    f("enemies", enemies);
    f("unitCount", unitCount);
    f("enemiesDescription", enemiesDescription);
    f("isMissingEnemies", isMissingEnemies);
    f("difficultySelector", difficultySelector);
}

SkirmishCreatorUIController::SkirmishCreatorUIController() : UIController("SkirmishCreator") {
    on("onGameModeChanged", &SkirmishCreatorUIController::onGameModeChanged);
    on("onMapChanged", &SkirmishCreatorUIController::onMapChanged);
    on("changed", &SkirmishCreatorUIController::onEnemyChanged);
    on("addEnemy", &SkirmishCreatorUIController::addEnemy);
    on("removeEnemy", &SkirmishCreatorUIController::removeEnemy);
    on("start", &SkirmishCreatorUIController::start);
}

/// The values that are offered, and their titles.
template <class Value, class IsOffered>
static std::pair<std::vector<Value>, std::vector<std::string>> offered(const Titles<Value>& titles,
                                                                       const IsOffered& isOffered) {
    // Both lists grow in step, so a place in the titles is also the place of its value. A value
    // that is not offered is left out of both, and the rest close up in the order of the table.
    std::pair<std::vector<Value>, std::vector<std::string>> found;
    for (auto& [value, title] : titles) {
        if (!isOffered(value)) continue;
        found.first.push_back(value);
        found.second.push_back(title);
    }
    return found;
}

void SkirmishCreatorUIController::onEnable() {
    // A reference to the base part of the model: the assignment below replaces what was chosen and
    // leaves the lists of titles alone. Without stored choices, the defaults of SkirmishChoices
    // apply.
    SkirmishChoices& choices = model;
    choices = SceneLoadingService::instance()->params.get(choicesParameter, SkirmishChoices());
    std::tie(gameModeOptions, model.gameModes) =
        offered(gameModeTitles, [](MissionType type) { return !OutlawsMissionsManager::missionMaps(type).empty(); });
    const std::vector<std::string> skies = ContentLists::paths("Skyboxes");
    std::tie(mapOptions, model.maps) =
        offered(mapTitles, [&](const std::string& path) { return std::ranges::count(skies, path) > 0; });
    // From here the order matters. followGameMode reads gameModeOptions and the restored game
    // mode; findEnemiesAgain needs the enemies and behaviours that listEnemies has collected;
    // onMapChanged needs mapOptions.
    followGameMode();
    listEnemies();
    findEnemiesAgain();
    onMapChanged();
    UIController::onEnable();
}

void SkirmishCreatorUIController::onDisable() {
    UIController::onDisable();
    // Cleared before the choices are stored, or the screen would come back as if a start were
    // still under way.
    model.difficultySelector.isStarting = false;
    // Only the SkirmishChoices part of the model is copied. The lists of titles are not stored
    // with it.
    SceneLoadingService::instance()->params.set(choicesParameter, SkirmishChoices(model));
}

void SkirmishCreatorUIController::followGameMode() {
    const MissionType mode = gameModeOptions[size_t(model.gameMode)];
    model.enemiesDescription =
        mode == MissionType::BaseDefense ? "skirmish_enemies_description_house" : "skirmish_enemies_description";
    const std::vector<HazardType> suiting = OutlawsContentGenerator::getAvailableHazards(mode);
    // None is offered in each mode, and as it heads hazardTitles it has place 0, on which
    // onGameModeChanged falls back. Another hazard must suit the mode and also have a map;
    // generateMission counts on that when it takes the map's path without asking.
    std::tie(hazardOptions, model.hazards) = offered(hazardTitles, [&](HazardType hazard) {
        return hazard == HazardType::None ||
               (std::ranges::count(suiting, hazard) && OutlawsContentGenerator::getRandomHazardMapPath(hazard));
    });
}

/// Each kind of enemy has a file, in which it is the first enemy.
void SkirmishCreatorUIController::listEnemies() {
    for (const std::string& path : ContentLists::paths("Defaults/Outlaws/Enemy/Ship"))
        guarded([&] { return path; },
                [&] {
                    if (auto list = Mission::fromJson(path); list && !list->enemies.empty())
                        enemyOptions.push_back(list->enemies.front());
                });
    auto nameOf = [](const Ship& ship) { return ship.display.nameOrUnknown(); };
    // Sorting comes before the names are copied, so that a place in enemyTypes means the same ship
    // in enemyOptions.
    std::ranges::sort(enemyOptions, StringExtensions::isBefore, nameOf);
    std::ranges::transform(enemyOptions, std::back_inserter(model.enemyTypes), nameOf);

    for (BehaviorType behavior : valuesOf<BehaviorType>()) {
        const std::string title = NPCBehaviorProfile::getDisplayName(behavior);
        // A behaviour without a display name is not for the player to choose, and is skipped in
        // both lists to keep their places equal.
        if (title.empty()) continue;
        behaviorOptions.push_back(behavior);
        model.enemyBehaviors.push_back(title);
    }
    // From -60 to 200 in steps of 20 makes 14 entries. Place 0 is -60%, place 3 is 0% and place 13
    // is 200%; enemyOf reckons back from the place in the same way.
    for (int handicap = leastHandicap; handicap <= mostHandicap; handicap += handicapStep)
        model.handicaps.push_back(ui::formatted(handicap, "0") + "%");
}

/// In another language the list of enemies has another order.
void SkirmishCreatorUIController::findEnemiesAgain() {
    for (EnemySetting& setting : model.enemies) {
        // The template's name, kept in the setting, outlasts a new order of the list. If a ship
        // stood at place 2 and now stands at 5, enemyType becomes 5.
        const auto same = std::ranges::find(enemyOptions, setting.ship, &Ship::prefabName);
        if (same != enemyOptions.end()) setting.enemyType = int(same - enemyOptions.begin());
    }
    // Has to follow the search: it overwrites the ship of each setting with the one at enemyType,
    // and with an old place the remembered name would be lost.
    onEnemyChanged();
}

/// A hazard that the new mode does not have becomes none.
void SkirmishCreatorUIController::onGameModeChanged() {
    // Read before followGameMode replaces hazardOptions, since the place in the model refers to
    // the old list. The value is then looked up in the new one.
    const HazardType chosen = hazardOptions[size_t(model.hazard)];
    followGameMode();
    const auto kept = std::ranges::find(hazardOptions, chosen);
    model.hazard = kept == hazardOptions.end() ? 0 : int(kept - hazardOptions.begin());
}

/// The player sees the sky of the map that he has chosen.
void SkirmishCreatorUIController::onMapChanged() {
    if (!mapOptions.empty()) setSky(*this, mapOptions[size_t(model.map)]);
}

void SkirmishCreatorUIController::onEnemyChanged() {
    for (EnemySetting& setting : model.enemies) {
        // Going through enemyOf means that the hull shown already includes the handicap.
        const Ship enemy = enemyOf(setting);
        setting.ship = enemy.prefabName;
        setting.hull =
            DefaultsService::getDefaultString("hangar_info_title_hp") + " " + ui::formatted(enemy.getMaxHp(), "0");
    }
}

/// A new enemy is the first of each list, and has no handicap.
void SkirmishCreatorUIController::addEnemy() {
    if (enemyOptions.empty()) return;
    // Counts on from the last enemy and not from the size of the list. After the second of 1, 2, 3
    // is removed, the next gets 4, where the size would give a second 3, and removeEnemy would
    // take both.
    const int number = model.enemies.empty() ? 1 : model.enemies.back().number + 1;
    // The place of 0% in the handicaps: 60 / 20 = 3.
    model.enemies.push_back({.number = number, .handicap = -leastHandicap / handicapStep});
    model.isMissingEnemies = false;
    onEnemyChanged();
}

void SkirmishCreatorUIController::removeEnemy(EnemySetting enemy) {
    std::erase_if(model.enemies, [&](const EnemySetting& other) { return other.number == enemy.number; });
}

void SkirmishCreatorUIController::start() {
    if (model.enemies.empty()) {
        constexpr double alertSeconds = 3;
        model.isMissingEnemies = true;
        playSound("Sound/ui_error");
        // A second press during the alert starts the three seconds anew; otherwise the earlier
        // timer would take the message away too soon.
        alert.stop();
        alert = after(*this, alertSeconds, [this] { model.isMissingEnemies = false; });
        return;
    }
    model.difficultySelector.isStarting = true;
    onStartBtnPressed.raise(generateMission());
}

Mission SkirmishCreatorUIController::generateMission() const {
    // This sky serves when none of the titled ones is among the resources.
    const std::string sky = mapOptions.empty() ? "Skyboxes/Space_Nebula_DeepBlack" : mapOptions[size_t(model.map)];
    const HazardType hazard = hazardOptions[size_t(model.hazard)];
    Mission mission{.outlawsMission = gameModeOptions[size_t(model.gameMode)],
                    .parTime = -1,
                    .difficulty = model.difficultySelector.selectedDifficulty,
                    .skyboxPath = sky,
                    .mapPaths = {"Components/OutlawsMissionController"},
                    .spawnEnemiesOnStart = true};
    if (hazard != HazardType::None)
        mission.mapPaths.push_back(OutlawsContentGenerator::getRandomHazardMapPath(hazard).value());
    if (model.pickups) mission.pickup = OutlawsContentGenerator::generatePickups();
    mission.display.code = DefaultsService::getDefaultString("main_menu_title_skirmish");
    mission.display.imagePath = OutlawsContentGenerator::getPicture(mission.outlawsMission.value());
    // The entries of model.maps are keys, so the name is looked up before it becomes the
    // mission's.
    if (!model.maps.empty())
        mission.display.names.setCurrent(DefaultsService::getDefaultString(model.maps[size_t(model.map)]));
    // Each setting brings unitCount ships: two settings with a count of 3 make six enemies. The
    // count is a float, and the conversion drops any fraction.
    for (const EnemySetting& setting : model.enemies)
        mission.enemies.insert(mission.enemies.end(), size_t(model.unitCount), enemyOf(setting));
    return mission;
}

Ship SkirmishCreatorUIController::enemyOf(const EnemySetting& setting) const {
    // A copy, so that behaviour and handicap do not change the ship in enemyOptions.
    Ship enemy = enemyOptions[size_t(setting.enemyType)];
    enemy.npcBehaviorType = behaviorOptions[size_t(setting.enemyBehavior)];
    // Place 5 gives -60 + 5 * 20 = 40 per cent, a multiplier of 1.4; place 0 gives 0.4. At place 3
    // the handicap is 0 and the ship stays as it is.
    const int handicap = leastHandicap + setting.handicap * handicapStep;
    if (handicap != 0) MissionDifficultyService::applyMultiplier(enemy, 1 + float(handicap) / 100);
    return enemy;
}
