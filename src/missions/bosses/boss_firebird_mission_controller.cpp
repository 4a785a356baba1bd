/*
 * Runs a battle in which the boss's crew is there from the start, tied up and switched off, and
 * the boss herself arrives only after the film. onStart() spawns the crew into nonBossEnemies and
 * allows the film's signals, so it has to come before story(). From there the film cuts the
 * cables, the boss takes the place where it left her, and the crew is switched on. The crew is
 * switched off again as soon as she is lost.
 */
#include "missions/bosses/boss_firebird_mission_controller.h"

#include <algorithm>

#include "abilities/modules/aimed_turret_fire_ability_controller.h"
#include "combat/cutscene.h"
#include "engine/physics/collider.h"
#include "engine/timelines/timeline_director.h"
#include "missions/frame/cables.h"
#include "npc/npc_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<BossFirebirdMissionController> registered;

static constexpr const char* torch = "ability_beam_torch";
/// What her torch takes in a second, as a part of the player's hull.
static constexpr float torchDamage = 0.01f;

// The same test takes her out of the crew and finds her in spawnBoss(), so no record is spawned as
// both.
static bool isFirebird(const Ship& record) { return record.prefabName.find("_lancer") != std::string::npos; }

void BossFirebirdMissionController::fields(Fields& f) {
    BossMissionController::fields(f);
    f("grapplerLines", grapplerLines);
    f("cutsceneStopLocation", cutsceneStopLocation);
}

// Before the boss comes.

void BossFirebirdMissionController::onStart() {
    BossMissionController::onStart();
    spawnNonBossEnemies();
    auto& film = stage().require<TimelineDirector>();
    film.allow("breakCables", *this, &BossFirebirdMissionController::breakCables);
    film.allow("activateCollisionProps", *this, &BossFirebirdMissionController::activateCollisionProps);
    // What is left of the hull lies there also after a film that was skipped.
    film.stopped.subscribe(*this, &BossFirebirdMissionController::activateCollisionProps);
}

void BossFirebirdMissionController::spawnNonBossEnemies() {
    // A copy: spawnBoss() still has to find her record in the mission's own list.
    std::vector<Ship> records = mission().enemies;
    std::erase_if(records, isFirebird);
    const std::vector<Pose> places = placesIn(enemyShipSpawns);
    // Enemies without a place are dropped: five records and three places make a crew of three.
    records.resize(std::min(records.size(), places.size()));
    for (ShipController* unit : ShipSpawnService::spawnUnits(Faction::Enemy, records, places, {})) {
        // The size before the push is the ship's own index, so the first is tied to child 0 and
        // the second to child 1. With fewer children than ships, at() throws.
        grapplerLines->children().at(nonBossEnemies.size())->require<Cables>().tie(*unit);
        nonBossEnemies.push_back(*unit);
    }
    toggleCrew(false);
}

void BossFirebirdMissionController::toggleCrew(bool enabled) {
    for (auto unit : nonBossEnemies)
        if (unit) unit->toggleAllShipBehaviors(*this, enabled);
}

Routine BossFirebirdMissionController::openTheYard() {
    constexpr double silence = 3;
    constexpr float room = 14;
    Cutscene cutscene;
    std::vector<BattleCameraService::CutsceneTarget> shown;
    for (auto unit : nonBossEnemies) shown.push_back({unit->object(), room});
    cutscene.show(shown);
    cutscene.lookFrom({16, 14, 0}, {0, -1.2f, 0});
    co_await seconds(silence);
    co_await converse("5");
    co_await watchIntro();
    // A skipped film can leave cutLoose() halfway through. It is stopped before all cables are
    // released, so that it does not go on snapping them afterwards.
    breakCablesTask.stop();
    for (Cables* cables : grapplerLines->allInChildren<Cables>()) cables->release();
    spawnBoss();
}

// The task is kept so that openTheYard() can stop it.
void BossFirebirdMissionController::breakCables(float interval) { breakCablesTask = cutLoose(interval); }

Routine BossFirebirdMissionController::cutLoose(float interval) {
    const std::vector<Cables*> groups = grapplerLines->allInChildren<Cables>();
    for (Handle<Cables> cables : std::vector<Handle<Cables>>(groups.begin(), groups.end()))
        co_await cables->snap(interval);
}

/// What is left of the hull outlives the film, and lies in everybody's way from now on.
void BossFirebirdMissionController::activateCollisionProps() {
    // Pieces that stayed under the stage would go with it when watchIntro() destroys it. Both the
    // signal and the end of the film lead here, and a second run does no harm, since it only sets
    // the same things again.
    for (Collider* piece : stage().allInChildren<Collider>(Which::All)) {
        piece->setEnabled(true);
        piece->object().setParent(&object());
    }
}

// The fight.

Routine BossFirebirdMissionController::story() {
    co_await openTheYard();
    sendCrew();
    co_await nextFrame();
    // She is still switched off at this point, so the torch has its numbers before beginFight()
    // lets her use it.
    tuneTorch();
    co_await beginFight();
    co_await until([this] { return isBossLost(); });
    toggleCrew(false);
    co_await conclude("11");
    for (auto unit : nonBossEnemies)
        if (unit) standDown(*unit);
}

void BossFirebirdMissionController::spawnBoss() {
    auto record = std::ranges::find_if(mission().enemies, isFirebird);
    if (record == mission().enemies.end()) throw std::runtime_error("this mission has no Firebird");
    setBoss(ShipSpawnService::spawnUnit(Faction::Enemy, *record, cutsceneStopLocation->transform.pose(), {}));
}

/// Ships that mend the boss stay with her.
void BossFirebirdMissionController::sendCrew() {
    toggleCrew(true);
    for (auto unit : nonBossEnemies)
        if (unit && unit->ship.npcBehaviorType == BehaviorType::Support)
            NPCMovementController::order(*unit, {.ship = *boss()});
}

/// The boss's torch cuts every ship in the same time.
void BossFirebirdMissionController::tuneTorch() {
    auto* module = dynamic_cast<AimedTurretFireAbilityController*>(bossModule(torch));
    if (!module) return;
    Turret& flame = module->turret;
    // Taking the reload time in makes the loss per second the same for any rate of fire. With a
    // hull of 1000 and a reload time of 0.5, a hit takes 1000 * 0.01 * 0.5 = 5, and two hits a
    // second take 10.
    flame.shipMinDamage = flame.shipMaxDamage = playerHull() * torchDamage * flame.reloadTime;
    module->gun->setup(flame);
}
