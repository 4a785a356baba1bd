/*
 * Prepares a generated battle before play begins: scenery by chance, the map of the mission's
 * type, and visitors that the node's modifiers call for. onCreate() calls joinRun() before the
 * rest, because that fills run, on which the spawned map, the visitors and the dropped money
 * depend. Without a matching node isOutsideRun stays true, and no outcome is staged for the saved
 * run. The map waits inactive until onBattleDidStart() wakes it.
 */
#include "missions/generated/outlaws_mission_controller.h"

#include "battle/battle_end_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/mission_difficulty_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "engine/math/random.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/scenes/scene_loading_service.h"
#include "missions/frame/encounter_controller.h"
#include "missions/generated/outlaws_missions_manager.h"
#include "outlaws/outlaws_content_generator.h"
#include "ships/ship_controller.h"

static const RegisterComponent<OutlawsMissionController> registered;

using Outlaws::MissionType;

/// How much stronger a boss is, for each point of threat that the sector has lost.
static constexpr float bossBonus = 0.05f;
static constexpr int mostEnvMaps = 2;
static constexpr float fogChance = 0.5f, lightChance = 0.5f;

void OutlawsMissionController::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("envMapsContainer", envMapsContainer);
    f("encounters", encounters);
}

void OutlawsMissionController::onCreate() {
    // Every battle of a run names this script, after its own maps; where one of those has brought a boss's, that does
    // the work.
    if (scene().all<OutlawsMissionController>(Which::All).size() > 1) return object().destroy();
    MissionHelperController::onCreate();
    BattleNews::current().onEscapeEnabled.subscribe(*this, &OutlawsMissionController::calmTheSun);
    if (SceneLoadingService::isOutlawsContext()) joinRun(PrefsService::playableOutlawsSession());
    // Read before the next line may clear it: outside a run the mission loses its type, yet the
    // map is still chosen by it.
    const std::optional<MissionType> type = mission().outlawsMission;
    if (isOutsideRun) mission().outlawsMission.reset();
    // A boss fight stops here, with the run joined but no scenery, map or visitors added.
    if (type == MissionType::BossFight) return;
    setupEnvironmentMap();
    if (type) map = OutlawsMissionsManager::spawnMission(*type, run);
    else logWarning(title() + " WARNING - outlaws mission has no type! Make sure `outlawsMission` is defined");
    // Comes after spawnMission(), whose difficulty scaling may still change the script's values
    // that are copied here.
    if (map && !isOutsideRun) stageOutcome(map->require<GeneratedMissionController>());
    setupEncounters();
}

/// Whoever has won may gather what floats, for as long as he likes.
void OutlawsMissionController::calmTheSun() {
    if (!BattleEndService::escapeAsVictory()) return;
    for (auto* fire : scene().all<SolarFlareHazardController>()) fire->dieDown();
}

void OutlawsMissionController::setupEncounters() {
    for (auto& [modifier, encounter] : encounters)
        if (run.has(modifier) || alwaysSpawned.contains(modifier))
            scene().instantiate(encounter, {.parent = &object()}).require<EncounterController>().applyThreat(run);
}

void OutlawsMissionController::removeMission() {
    if (!map) return;
    // The ships are taken out of the map first, for destroying it takes its children along.
    for (ShipController* unit : map->allInChildren<ShipController>(Which::All)) unit->object().setParent(nullptr);
    map->destroy();
}

void OutlawsMissionController::stageOutcome(const GeneratedMissionController& script) {
    // The two numbers are copied, so the outcome can be staged even if the map and its script are
    // gone by then. A zero leaves its parameter untouched.
    onMissionSuccess.subscribe(*this, [threat = script.threatAdjust, bounty = script.bossRewardAdjust] {
        SceneParameters& params = SceneLoadingService::instance()->params;
        if (threat != 0) params.set(SceneParameters::stakedThreat, threat);
        if (bounty != 0) params.set(SceneParameters::stakedBounty, bounty);
    });
}

void OutlawsMissionController::joinRun(const Outlaws::Session& session) {
    const Outlaws::MapNode* node = session.isEmpty() ? nullptr : session.currentSector->findNode(mission());
    if (!node || !node->mission) return;
    isOutsideRun = false;
    run = {session.gameMode, session.currentSector->threatLevel, node->modifiers};
    // The ship enters with at least one hit point, even if the session says 0.
    restoreHull(std::max(1.f, session.currentShipHp));
    BattleTrackingService::instance()->onItemDropped.subscribe(*this, &OutlawsMissionController::onAdjustItemDrop);

    // With a threat of 5 at first and 2 now, 3 points are lost, and the multiplier for the boss's
    // side is 1 + 0.05 * 3 = 1.15.
    const int threatLost = session.currentSector->initialThreatLevel - run.threatLevel;
    if (mission().outlawsMission != MissionType::BossFight || threatLost == 0) return;
    for (Ship& enemy : mission().enemies)
        MissionDifficultyService::applyMultiplier(enemy, 1 + bossBonus * float(threatLost));
}

void OutlawsMissionController::setupEnvironmentMap() {
    if (!envMapsContainer) return;
    std::vector<SceneObject*> fogs, lights, others;
    for (SceneObject* env : envMapsContainer->children()) {
        (env->name.find("fog") == std::string::npos ? others : fogs).push_back(env);
        if (env->name.find("light") != std::string::npos) lights.push_back(env);
    }
    // The random turn goes on top of the map's own rotation. What is shown moves to the shared
    // container, so that it outlasts envMapsContainer, which is destroyed at the end with the maps
    // that were not drawn.
    auto showOneOf = [](const std::vector<SceneObject*>& maps) {
        if (maps.empty()) return;
        SceneObject& env = *Random::pick(maps);
        env.transform.setRotation(aroundAxis(upward, Random::real(0, 360)) * env.transform.rotation());
        BattleEnvironmentService::instance()->addToSharedContainer(env);
        env.setActive(true);
    };
    for (int left = Random::whole(0, mostEnvMaps + 1); left > 0; --left) showOneOf(others);
    if (Random::chance(fogChance)) showOneOf(fogs);
    if (Random::chance(lightChance)) showOneOf(lights);
    envMapsContainer->destroy();
}

void OutlawsMissionController::onBattleDidStart() {
    if (map) map->setActive(true);
}

// Other pickups keep their amounts. Only joinRun() subscribes this, so outside a run money keeps
// its amount as well.
void OutlawsMissionController::onAdjustItemDrop(PickupController& pickup) {
    if (pickup.kind == PickupKind::Money)
        std::tie(pickup.minAmount, pickup.maxAmount) =
            OutlawsContentGenerator::generateMoneyPickupAmount(run.gameMode, run.modifiers);
}
