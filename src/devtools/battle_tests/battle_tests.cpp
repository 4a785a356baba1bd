/*
 * Plays suites of tests inside a live battle as one coroutine. run() replaces that coroutine;
 * play() waits for the battle, takes it over once, and awaits the tests one after another,
 * clearing the field before each test that does not go on from the last. Failures travel through
 * the log: the subscription in onStart() keeps the first error in testException, which play()
 * reads a frame after each test. The player's folder and settings come back when the component is
 * destroyed, not when the tests end.
 */
#include "devtools/battle_tests/battle_tests.h"

#include "battle/battle_end_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle/mission_config_service.h"
#include "combat/battle_stage.h"
#include "devtools/battle_tests/suites.h"
#include "engine/base/log.h"
#include "engine/drawing/ring_renderer.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "foundation/find_by.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "missions/frame/mission_helper_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "outlaws/content_lists.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<BattleTests> registered;

const std::vector<BattleTestSuite>& BattleTestSuite::all() {
    static const std::vector<BattleTestSuite> suites{{"Units", "basic", unitTests},
                                                     {"Missiles", "msl", missileTests},
                                                     {"Guns", "turret", turretTests},
                                                     {"Modules", "active ability", abilityTests},
                                                     {"Support", "ability", supportPowerTests}};
    return suites;
}

/// For as long as this lives, the game is that of a new player, who has seen all films, and it saves nothing.
class BattleTests::ThrowAwaySaves {
public:
    ThrowAwaySaves() {
        GameSettings withoutFilms = settings;
        withoutFilms.gameplay.skipAbilityCinematics = true;
        changeTo({}, withoutFilms);
    }
    ~ThrowAwaySaves() { changeTo(folder, settings); }
    ThrowAwaySaves(const ThrowAwaySaves&) = delete;

private:
    // The folder changes before the stores forget, so that whatever they read afterwards comes
    // from the new one. The settings go last, on top of that.
    static void changeTo(const std::filesystem::path& folder, const GameSettings& settings) {
        IOService::setPersistentDataFolder(folder);
        for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
        PrefsService::setGameSettings(settings);
    }
    // Both members are initialised before the constructor's body runs, so they hold what was in
    // force before the change, and the destructor can put it back.
    const std::filesystem::path folder = IOService::persistentDataFolder();
    const GameSettings settings = PrefsService::gameSettings();
};

/// Whatever fails in the battle meanwhile counts, too.
void BattleTests::onStart() {
    engine().logged.subscribe(*this, [this](const LogEntry& entry) {
        if (isRunning() && entry.level >= LogLevel::Error && testException.empty()) testException = entry.text;
    });
}

void BattleTests::onDestroy() { saves.reset(); }

void BattleTests::run(const std::string& title) {
    // The old run stops first, so that nothing it does can write into the text cleared for the new
    // one.
    playing.stop();
    testException.clear();
    playing = play(title);
}

void BattleTests::testPrint(const std::string& line) const { logInfo("[TEST] " + line); }

void BattleTests::check(bool isTrue, const std::string& line) const {
    if (!isTrue) throw std::runtime_error("[✗] " + line);
    testPrint("[✓] " + line);
}

// The title is taken by value because the coroutine outlives the call, and perhaps the caller's
// string.
Routine BattleTests::play(std::string title) {
    co_await until(BattleStage::isFought);
    co_await nextFrame();  // the mission has begun, too
    takeOverBattle();
    if (title.empty()) testPrint("Starting tests!");
    for (const BattleTestSuite& suite : BattleTestSuite::all()) {
        if (!title.empty() && suite.title != title) continue;
        testPrint("Starting " + suite.kind + " tests!");
        const std::vector<BattleTest> tests = suite.tests();
        for (const BattleTest& test : tests) {
            if (!test.goesOn) co_await prepareTestEnvironment();
            testPrint("============================== " + test.name);
            co_await test.play(*this);
            co_await nextFrame();  // in which the log is told what went wrong
            if (testException.empty()) continue;
            testPrint("<color=red>" + testException + "</color>");
            // One failure ends the whole run: later tests and suites are not played, and the
            // battlefield stays as the failing test left it.
            co_return drawResultField(ProjectileDebugUtils::red);
        }
        drawResultField(ProjectileDebugUtils::green);
        testPrint("All " + suite.kind + " tests passed!");
    }
    if (title.empty()) testPrint("<color=green>All tests passed!</color>");
}

void BattleTests::takeOverBattle() {
    // A second run finds the battle already taken over. Building another ThrowAwaySaves now would
    // record the throw-away folder and settings as those to go back to.
    if (saves) return;
    saves = std::make_unique<ThrowAwaySaves>();
    auto& battle = *MissionConfigService::instance();
    battle.missionConfig.objective = MissionObjective::None;
    battle.missionConfig.allowSupportPowers = true;
    battle.toggleLevelMaps(false);
    for (auto* script : scene().all<MissionHelperController>(Which::All)) script->object().destroy();
    // respawnPlayer() destroys the flagship for each fresh field, which must not count as losing
    // the battle.
    BattleEndService::instance()->flagshipLossOff.hold(*this);
    for (Component* spawner :
         std::initializer_list<Component*>{ObstacleSpawnController::instance(), PickupSpawnController::instance()})
        if (spawner) spawner->setEnabled(false);
}

Routine BattleTests::prepareTestEnvironment() {
    if (resultField) resultField->destroy();
    respawnPlayer();
    despawnNpcs();
    // The sweep below follows this second, so that projectiles, pickups and rocks that appear
    // meanwhile go as well.
    co_await seconds(1);
    MissionConfigService::instance()->destroySpawnedProjectiles();
    for (PickupController* pickup : scene().all<PickupController>(Which::All)) pickup->object().destroy();
    for (ObstacleController* rock : scene().all<ObstacleController>(Which::All)) rock->object().destroy();
}

// Looks the flagship up anew on each call, since prepareTestEnvironment() replaces it. Do not keep
// the reference from one prepared field to the next.
ShipController& BattleTests::player() const { return *Handle<ShipController>(ShipInstanceManager::flagship()); }

void BattleTests::respawnPlayer() {
    const std::string prefabName = enumName(enumCodes(testableShip), int64_t(testableShip));
    // A copy, so that emptying the loadouts leaves the record of the playable ship as it was. The
    // list has to contain testableShip's name.
    Ship ship = *findBy(PrefsService::playableShips(), prefabName, &Ship::prefabName);
    ship.abilityLoadout.clear();
    ship.turretLoadout.clear();
    ship.ammoLoadout.clear();
    if (ShipController* before = ShipInstanceManager::flagship()) before->object().destroy();
    ShipSpawnService::spawnPlayerShip(MissionConfigService::instance()->playerSpawnPoint->transform.position(), &ship);
    testPrint("Spawned player " + prefabName);
}

void BattleTests::despawnNpcs() {
    for (auto* squadron : scene().all<FighterGroupController>(Which::All)) squadron->object().destroy();
    // The new flagship is spared by its flag alone, which is why respawnPlayer() can run before
    // this.
    for (ShipController* unit : scene().all<ShipController>(Which::All))
        if (!unit->isPlayerPrimaryUnit) unit->object().destroy();
}

void BattleTests::clearEnemies() {
    for (ShipController* enemy : ShipInstanceManager::instance()->units(Faction::Enemy)) enemy->object().destroy();
}

/// The enemy of all tests: not the weakest, and not the strongest.
static const Ship& testEnemy() {
    // Built once, at the first call, from the first listed path that contains "hawk", taking that
    // mission's first enemy. If building throws, the next call tries again.
    static const Ship enemy = [] {
        for (const std::string& path : ContentLists::paths("Defaults/Outlaws/Enemy/Ship"))
            if (path.find("hawk") != path.npos) return Mission::fromJson(path).value().enemies.at(0);
        throw std::runtime_error("there is no enemy for tests");
    }();
    return enemy;
}

void BattleTests::makeTarget(ShipController& unit) {
    unit.setNpcEnabled(*this, false);
    for (Holds* part : {&unit.steeringOff, &unit.weaponsOff, &unit.turretsOff, &unit.abilitiesOff})
        part->set(*this, true);
    // Repair would raise the values again between shot and check, and could hide damage that was
    // done.
    unit.subsystemsController()->repairOff.set(*this, true);
}

ShipController& BattleTests::placeEnemy(float distance) {
    clearEnemies();
    const Transform& flagship = player().transform();
    ShipController& enemy = ShipSpawnService::spawnUnit(
        Faction::Enemy, testEnemy(), {.position = flagship.position() + flagship.forward() * distance}, {});
    makeTarget(enemy);
    return enemy;
}

void BattleTests::drawResultField(Colour colour) {
    constexpr float radius = 500, opacity = 0.25f;
    // The old disc goes before the handle is reused, or nothing here could remove it any more.
    if (resultField) resultField->destroy();
    resultField = scene().create("test result");
    auto& disc = resultField->add<RingRenderer>();
    disc.radius = radius;
    disc.inside = opacity;
    disc.colour = colour;
}
