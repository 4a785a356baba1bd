/*
 * Stages a duel that grows into a fleet battle if the player launches a squadron. story() plays
 * the film, lets the boss fly in, sets his volley by the player's hull and then starts the fight.
 * Two callbacks work beside it: one calls the rest of the enemies, the other sees the boss's
 * escape pods off. When he is lost, the remaining enemies are sent away before the closing talk.
 */
#include "missions/bosses/boss_maxim_mission_controller.h"

#include "abilities/modules/aimed_turret_fire_ability_controller.h"
#include "battle/background_music_service.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "combat/cutscene.h"
#include "engine/physics/collider.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<BossMaximMissionController> registered;

static constexpr const char* volley = "ability_npc_volley";
/// How much of the player's hull a volley carries, if all of it arrives.
static constexpr float volleyShare = 0.4f;

Routine BossMaximMissionController::story() {
    constexpr double silence = 3;
    co_await seconds(silence);
    co_await say("1");
    {
        Cutscene cutscene;
        if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Intense);
        co_await watchIntro();
        toggleBattleMusic(false);
        co_await flyIn();
        cutscene.show({{boss()->object(), 20}, {playerObject(), 20}});
        co_await converse("5");
    }
    // The player's ship may be gone by now, and the lines below need it.
    if (!playerInstance()) co_return;
    loadVolley();
    // A ship that carries no squadrons has no such controller, and then the reinforcements are not
    // called. Launches before this line do not count either.
    if (auto* decks = playerInstance()->get<ShipCarrierController>())
        decks->onSquadronLaunched.subscribe(*this, [this](FighterGroupController&) { spawnEnemyReinforcements(); });
    co_await beginFight();

    co_await until([this] { return isBossLost(); });
    sendEnemiesAway();
    co_await conclude("9");
}

/// Maxim lands in front of his door, where he waits until everything has been said.
Routine BossMaximMissionController::flyIn() {
    constexpr float flight = 4.5f, room = 30;
    SceneObject& landing = *enemyShipSpawns->children().front();
    // setBoss() switches him off, and he stays so through the landing and the talk until
    // beginFight().
    setBoss(ShipSpawnService::spawnUnit(Faction::Enemy, mission().enemies.at(0), landing.transform.pose(), {}));
    boss()->object().getInChildren<ShipEscapePodController>()->onEscapePodsLaunched.subscribe(
        *this, &BossMaximMissionController::letGo);
    const Shot arrival({{landing, room}, {boss()->object(), room, 0.2f}});
    co_await ShipArrival::animateShipSpawn(*boss(), landing.transform.position(), {.duration = flight, .delay = 0});
}

void BossMaximMissionController::loadVolley() {
    auto* module = dynamic_cast<AimedTurretFireAbilityController*>(bossModule(volley));
    if (!module) return;
    Turret& rack = module->gun->turret;
    // Equal bounds leave no spread: a hull of 1000 gives 400 for both.
    rack.shipMinDamage = rack.shipMaxDamage = volleyShare * playerHull();
}

void BossMaximMissionController::spawnEnemyReinforcements() {
    const std::vector<Ship>& records = mission().enemies;
    // The exchange sets the flag and returns what it was, so the first launch passes and later
    // ones stop here. A launch after the boss's loss stops at the first test.
    if (isBossLost() || std::exchange(areReinforcementsCalled, true)) return;
    speak("reinforcements");
    const std::vector<Pose> places = placesIn(enemyShipSpawns);
    // Index 0 is the boss's own record and place, so the rest starts at 1.
    land(Faction::Enemy, {records.begin() + 1, records.end()}, {places.begin() + 1, places.end()});
}

/// Nobody hits Maxim's boats, and nobody counts them.
void BossMaximMissionController::letGo(const std::vector<ShipController*>& pods) {
    constexpr float goneAfter = 15;
    for (ShipController* pod : pods) {
        pod->get<EscapePodController>()->destroy();
        for (Collider* collider : pod->object().allInChildren<Collider>(Which::All)) collider->setEnabled(false);
        pod->movementController()->performExitSequence();
        units().remove(*pod);
        // The pod has to exist while it flies off, so it goes 15 seconds later. conclude() can
        // still show it in that time, and skips the shot once it is gone.
        pod->object().destroyAfter(goneAfter);
    }
}
