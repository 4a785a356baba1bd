/*
 * Keeps the mission as JSON text in the model and treats that text as the truth. Controls that
 * edit the mission parse it, change the result and write it back, after which the switches are
 * read anew from the text. Nothing of it reaches the battle until apply parses it once more,
 * stores it as the session's override and restarts. The merchant switch works outside the text, on
 * a static set of the mission controller. Tests, and whatever goes through demonstrate, first
 * close the panel and resume the game.
 */
#include "devtools/battle_debug_ui_controller.h"

#include <algorithm>

#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "devtools/battle_tests/battle_tests.h"
#include "devtools/collider_outlines.h"
#include "engine/data/enum_values.h"
#include "engine/data/json.h"
#include "engine/math/random.h"
#include "foundation/scenes/game_session.h"
#include "foundation/scenes/scene_loading_service.h"
#include "missions/generated/outlaws_mission_controller.h"
#include "outlaws/content_lists.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::HazardType, Outlaws::MissionType;

static const RegisterComponent<BattleDebugUIController> registered;

static constexpr const char* enemyFolder = "Defaults/Outlaws/Enemy/Ship/";
static constexpr const char* hazardFolder = "Maps/Hazard/";

void BattleDebugModel::fields(Fields& f) {
    f("canOpen", canOpen);
    f("isUIVisible", isUIVisible);
    f("missionConfig", missionConfig);
    f("isUnsaved", isUnsaved);
    f("problem", problem);
    f("missions", missions);
    f("hazards", hazards);
    f("enemies", enemies);
    f("testShips", testShips);
    f("testSuites", testSuites);
    f("mission", mission);
    f("hazard", hazard);
    f("enemy", enemy);
    f("testShip", testShip);
    f("obstacles", obstacles);
    f("pickups", pickups);
    f("escape", escape);
    f("rewards", rewards);
    f("enemiesOnStart", enemiesOnStart);
    f("isPc", isPc);
    f("merchant", merchant);
    f("demoTarget", demoTarget);
    f("displays", displays);
}

BattleDebugUIController::BattleDebugUIController() : UIController("BattleDebug") {
    on("open", &BattleDebugUIController::open);
    on("resume", &BattleDebugUIController::resume);
    on("apply", &BattleDebugUIController::apply);
    screen.on("load", [this] { write(activeMission()); });
    screen.on("new", [this] { write({}); });
    screen.on("generate", [this] { write(generateMission(MissionType(model.mission))); });
    on("typed", &BattleDebugUIController::onTextChanged);
    on("changed", &BattleDebugUIController::onSwitched);
    on("addHazard", &BattleDebugUIController::addHazard);
    on("removeHazard", &BattleDebugUIController::removeHazard);
    on("addEnemy", &BattleDebugUIController::addEnemy);
    screen.on("removeEnemy", [this] {
        edit([](Mission& mission) {
            if (!mission.enemies.empty()) mission.enemies.pop_back();
        });
    });
    screen.on("startTests", [this](const std::string& title) { startTests(title); });
    screen.on("startAllTests", [this] { startTests(""); });
    screen.on("fly", [this] { demonstrate([](ShipDemo& demo) { demo.toggleFlyMode(true); }); });
    screen.on("flyShip", [this] { demonstrate([](ShipDemo& demo) { demo.toggleFlyMode(true, true); }); });
    screen.on("look", [this] {
        demonstrate([this](ShipDemo& demo) {
            demo.demoCamTgtSearchName = model.demoTarget;
            // The new state is the opposite of the present one, so a second press ends the look
            // around.
            demo.toggleDemoCamera(!demo.isLooking());
        });
    });
    screen.on("damage", [this] {
        demonstrate([](ShipDemo& demo) {
            demo.damageHull();
            demo.damageSubsystems();
        });
    });
    screen.on("outlines", [this] {
        auto* outlines = object().get<ColliderOutlines>();
        outlines->setEnabled(!outlines->enabled());
        resume();
    });
    screen.on("merchant", [this] {
        // The set is static and so outlives this controller; onStart reads the switch back from
        // it.
        auto& visitors = OutlawsMissionController::alwaysSpawned;
        if (model.merchant) visitors.insert(Outlaws::Modifier::Merchant);
        else visitors.erase(Outlaws::Modifier::Merchant);
    });
    // Does not go through demonstrate, so the panel stays open and the game paused while several
    // displays are switched.
    screen.on("displays", [this] { scene().first<ShipDemo>()->showDisplays(model.displays); });
    screen.on("objectives", [this] { demonstrate([](ShipDemo& demo) { demo.addObjectives(4); }); });
}

template <class Enum> static std::vector<std::string> namesOf() {
    // The position in this list is later cast back to the enum, as in MissionType(model.mission).
    // The values therefore have to count up from 0 without gaps, in the order in which valuesOf
    // gives them.
    std::vector<std::string> names;
    for (Enum value : valuesOf<Enum>()) names.push_back(nameOf(value));
    return names;
}

void BattleDebugUIController::onStart() {
    model.missions = namesOf<MissionType>();
    model.hazards = namesOf<HazardType>();
    model.testShips = namesOf<ShipPrefab>();
    // Only what follows the last slash is listed, and addEnemy puts the folder in front again:
    // "Defaults/Outlaws/Enemy/Ship/Scout" is shown as "Scout".
    for (const std::string& path : ContentLists::paths(enemyFolder))
        model.enemies.push_back(path.substr(path.rfind('/') + 1));
    for (const BattleTestSuite& suite : BattleTestSuite::all()) model.testSuites.push_back(suite.title);
    model.isPc = Constants::isPC();
    model.merchant = OutlawsMissionController::alwaysSpawned.contains(Outlaws::Modifier::Merchant);
    // Kept from the start as the measure for isUnsaved. It comes from the same textOf that write
    // uses, so an untouched mission compares as equal.
    activeText = textOf(activeMission());
    write(activeMission());
}

void BattleDebugUIController::onFrame(float) {
    auto* pause = PauseMenuUIController::instance();
    // There may be no pause menu, and then the panel cannot be opened.
    model.canOpen = pause && pause->isGamePaused() && !model.isUIVisible;
    // Texts are compared, not missions: an added space already counts as unsaved.
    model.isUnsaved = model.missionConfig != activeText;
}

Mission BattleDebugUIController::activeMission() {
    // A mission applied earlier goes before the configured asset. If the asset gives no mission,
    // an empty one takes its place.
    if (const auto& chosen = GameSession::instance()->missionOverride) return *chosen;
    return Mission::fromJson(MissionConfigService::instance()->missionAsset).value_or(Mission());
}

std::string BattleDebugUIController::textOf(const Mission& mission) { return toJson(mission, JsonStyle::Brief); }

std::optional<Mission> BattleDebugUIController::inputMission() {
    // Cleared before each attempt, so a message disappears as soon as the text can be read again.
    model.problem.clear();
    try {
        return Mission::fromJsonString(model.missionConfig);
    } catch (const std::exception& e) {
        model.problem = ui::plainText(e.what());
        return {};
    }
}

void BattleDebugUIController::write(const Mission& mission) {
    model.missionConfig = textOf(mission);
    // Assigning the text alone would leave the switches at their old values.
    onTextChanged();
}

// Reads the text, changes the mission and writes it back as a whole, which also replaces the
// layout that somebody typed. When the text is no mission, change is not called and the text stays
// as it is, with the reason in model.problem.
void BattleDebugUIController::edit(const std::function<void(Mission&)>& change) {
    std::optional<Mission> mission = inputMission();
    if (!mission) return;
    change(*mission);
    write(*mission);
}

/// The switches show what the text of the mission says.
void BattleDebugUIController::onTextChanged() {
    const std::optional<Mission> mission = inputMission();
    // While the text cannot be read, the switches keep what they last showed.
    if (!mission) return;
    model.obstacles = mission->obstacle.has_value();
    model.pickups = mission->pickup.has_value();
    // Both conditions count: canEscape with a timer of -1 shows the switch as off.
    model.escape = mission->canEscape && mission->escapeTimerSeconds > 0;
    model.rewards = !mission->rewards.empty();
    model.enemiesOnStart = mission->spawnEnemiesOnStart;
}

void BattleDebugUIController::onSwitched() {
    const BattleDebugModel wanted = model;
    edit([&](Mission& mission) {
        using namespace OutlawsContentGenerator;
        // Each part is replaced only when its switch disagrees with the mission. Otherwise
        // touching one switch would generate new obstacles and pickups in place of those that the
        // text describes.
        if (wanted.obstacles != mission.obstacle.has_value())
            mission.obstacle = wanted.obstacles ? std::optional(generateObstacles()) : std::nullopt;
        if (wanted.pickups != mission.pickup.has_value())
            mission.pickup = wanted.pickups ? std::optional(generatePickups()) : std::nullopt;
        // The same test as in onTextChanged, so that the values set here, 5 seconds for on and -1
        // for off, are read back as the switch stands.
        if (wanted.escape != (mission.canEscape && mission.escapeTimerSeconds > 0)) {
            mission.canEscape = wanted.escape;
            mission.escapeTimerSeconds = wanted.escape ? 5 : -1;
        }
        // Equality means disagreement here, since one side says "has rewards" and the other "has
        // none". Switch on and list empty gives true == true, and the reward is added; switch on
        // and list filled leaves the rewards alone.
        if (wanted.rewards == mission.rewards.empty())
            mission.rewards = wanted.rewards ? std::vector{Reward(ResourceType::Money, 1000)} : std::vector<Reward>();
        mission.spawnEnemiesOnStart = wanted.enemiesOnStart;
    });
}

void BattleDebugUIController::addHazard() {
    const auto map = OutlawsContentGenerator::getRandomHazardMapPath(HazardType(model.hazard));
    // There may be no map for this kind of hazard; then the text stays untouched.
    if (!map) return;
    edit([&](Mission& mission) { mission.mapPaths.push_back(*map); });
}

/// The hazards that stay go behind the other maps, of which none is listed twice.
void BattleDebugUIController::removeHazard() {
    edit([](Mission& mission) {
        std::vector<std::string> maps, hazards;
        // Sorts the paths into two lists in their old order. From map A, hazard H1, A again and
        // hazard H2 come maps {A} and hazards {H1, H2}; the last hazard is dropped, and A, H1
        // remain.
        for (const std::string& path : mission.mapPaths)
            if (path.starts_with(hazardFolder)) hazards.push_back(path);
            else if (!std::ranges::count(maps, path)) maps.push_back(path);
        // Without a hazard the paths stay exactly as they were, repeated maps included.
        if (hazards.empty()) return;
        hazards.pop_back();
        maps.insert(maps.end(), hazards.begin(), hazards.end());
        mission.mapPaths = maps;
    });
}

void BattleDebugUIController::addEnemy() {
    edit([this](Mission& mission) {
        // Each entry of the folder is read as a mission of its own, and one of its enemies is
        // drawn at random. An entry that gives no mission makes value() throw.
        const auto list = Mission::fromJson(enemyFolder + model.enemies[size_t(model.enemy)]);
        mission.enemies.push_back(Random::pick(list.value().enemies));
    });
}

Mission BattleDebugUIController::generateMission(MissionType type) {
    const Outlaws::Session run{.currentSector = Outlaws::Sector{.name = "DUMMY"}};
    const Outlaws::MapNode node{.modifiers = {Outlaws::Modifier::Freeport}};
    Mission mission = OutlawsContentGenerator::generateMission(MissionType::Freeport, node, run);
    mission.enemies.clear();
    mission.friendlies.clear();
    // The wanted type is put in last, since the generator is asked for a freeport whatever the
    // type.
    mission.outlawsMission = type;
    return mission;
}

void BattleDebugUIController::open() {
    // Starts from the active mission each time, so text that was typed but not applied is lost
    // when the panel is opened again.
    write(activeMission());
    model.isUIVisible = true;
}

void BattleDebugUIController::resume() { model.isUIVisible = false; }

/// What is won in such a battle counts for no run.
void BattleDebugUIController::apply() {
    const std::optional<Mission> mission = inputMission();
    // A text that is no mission leaves the running battle and its settings alone; inputMission has
    // already put the reason into the model.
    if (!mission) return;
    if (mission->outlawsMission == MissionType::Assassination && mission->enemies.empty()) {
        model.problem = "an assassination needs an enemy: one of them is the victim";
        return;
    }
    Constants::isForceDebugMobile = !model.isPc;
    engine().interface->setTouch(!model.isPc);
    // The override and the scene parameter have to be in place before restart, which begins the
    // battle anew. From here on activeMission returns this mission too.
    GameSession::instance()->missionOverride = mission;
    SceneLoadingService::instance()->params.set(SceneParameters::isInstantAction, true);
    BattleStateService::instance()->restart();
}

static void goOn() {
    if (auto* pause = PauseMenuUIController::instance()) pause->onResumeButtonPressed();
}

void BattleDebugUIController::startTests(const std::string& title) {
    resume();
    goOn();
    auto& tests = require<BattleTests>();
    // Set before run, which is given only the title and has to find the ship already chosen.
    tests.testableShip = ShipPrefab(model.testShip);
    tests.run(title);
}

void BattleDebugUIController::demonstrate(const std::function<void(ShipDemo&)>& what) {
    resume();
    goOn();
    // In a scene without a demonstration the panel closes and the game goes on, but nothing else
    // happens.
    if (auto* demo = scene().first<ShipDemo>()) what(*demo);
}
