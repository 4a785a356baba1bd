/*
 * Runs a battle in which crippled ships are evacuated instead of sunk, and a captive leader joins
 * late. The start spawns the last enemy of the mission apart from the others, neutral and tied by
 * cables. The story then sets a separate watch on each striker; the watches evacuate ships or
 * count the sunk ones, while the story looks only at how many enemies are active. When few are
 * left it frees the leader, turns her hostile and has her watched in the same way. The count of
 * sunk ships, shared by all these routines, chooses the tasks shown and the closing words.
 */
#include "campaign/sk03/sk03_controller.h"

#include <algorithm>

#include "abilities/modules/aimed_turret_fire_ability_controller.h"
#include "battle/battle_end_service.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "engine/engine.h"
#include "missions/frame/cables.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "ships/without_neighbours.h"

static const RegisterComponent<SK03Controller> registered;

/// How many enemies are left when Torch Nine joins them.
static constexpr size_t fewShips = 2;

void SK03Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("enemyLeaderSpawn", enemyLeaderSpawn);
    f("enemyLeaderCutsceneEndPos", enemyLeaderCutsceneEndPos);
    f("leaderCables", leaderCables);
}

void SK03Controller::onStart() {
    std::vector<Ship> strikers = mission().enemies;
    // The last enemy is Torch Nine, who is spawned below. Five entries give four strikers; the
    // list must hold at least one.
    strikers.pop_back();
    for (ShipController* ship : ShipSpawnService::spawnUnits(Faction::Enemy, strikers, placesIn(enemyShipSpawns), {}))
        ship->toggleAllShipBehaviors(*this, false);
    // As a neutral she stays out of the active enemies, so until she breaks free the counts cover
    // the strikers alone.
    torchNine =
        ShipSpawnService::spawnUnit(Faction::Neutral, mission().enemies.back(), enemyLeaderSpawn->transform.pose(), {});
    torchNine->toggleAllShipBehaviors(*this, false);
    leaderCables->tie(*torchNine);
    toggleDrift(false);
}

Routine SK03Controller::story() {
    constexpr float untilReady = 5;
    Conversation talk(mission().initialScenarioPath);
    const auto strikers = units().activeEnemyShips();
    {
        Cutscene cutscene;
        std::vector<BattleCameraService::CutsceneTarget> all;
        for (const ShipController* ship : strikers) all.push_back({ship->object(), 1});
        cutscene.show(all);
        cutscene.lookFrom({24, -30, 0}, {0, 1.2f, 0});
        co_await talk.play("7");
    }
    for (ShipController* ship : units().activeEnemyShips()) {
        ship->toggleAllShipBehaviors(*this, true);
        // Not awaited, so the watches run side by side and the story goes on.
        besiege(*ship);
    }
    showTasks();
    // Two ships may drop out at once. Going from 3 straight to 1 still passes here, where a test
    // for exactly 2 would wait on.
    co_await until([] { return units().activeEnemyShips().size() <= fewShips; });
    co_await breakFree();
    besiege(*torchNine);
    showTasks();
    co_await until([] { return !units().hasActiveEnemyShips(); });
    sealVictory();
    presentObjectives({});
    co_await seconds(2);
    {
        constexpr float roomAroundHer = 18;
        Cutscene cutscene;
        // Being optional, this can be made inside the condition and still last until the closing
        // words are over. If she was sunk, the words play without a shot of her.
        std::optional<WithoutNeighbours> alone;
        if (torchNine && !torchNine->isDeadOrDestroyed()) {
            alone.emplace(*torchNine);
            cutscene.show({{torchNine->object(), roomAroundHer}}, {.isStiff = true});
            cutscene.lookFrom({18, 40, 0}, {0, 1.2f, 0});
        }
        co_await talk.play(sunkCount == 0 ? "allShipsSaved" : "10");
    }
    BattleEndService::enableEscapeAsVictory();
    if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->setDurationSeconds(untilReady);
}

void SK03Controller::showTasks() {
    // Both numbers are copied as text, so this method has to be called again after a change.
    names["Left"] = std::to_string(units().activeEnemyShips().size());
    names["Lost"] = std::to_string(sunkCount);
    presentObjectives({primary("objective_1"), secondary(sunkCount == 0 ? "objective_2" : "objective_2_lost")});
}

// One room is enough, whichever it is.
static bool hasBrokenRoom(const ShipController& ship) {
    return std::ranges::any_of(allSubsystems, [&](SubsystemType room) {
        const SubsystemState state = ship.subsystemsController()->state(room);
        return state == SubsystemState::Broken || state == SubsystemState::Disabled;
    });
}

/// Whatever becomes of a ship that is besieged, her people come home whole.
Routine SK03Controller::besiege(Handle<ShipController> ship) {
    // Subscribed before the wait, because forceEjectShip launches boats further down and the
    // handler must be there by then. Boats that leave earlier are covered as well. Their
    // protection is held by the controller, so it outlasts this routine.
    if (auto* boats = ship->get<ShipEscapePodController>())
        boats->onEscapePodsLaunched.subscribe(*this, [this](const std::vector<ShipController*>& launched) {
            for (ShipController* boat : launched) boat->damageOff.hold(*this);
        });
    // The handle is tested first, since the ship may be gone by the time this is asked again.
    co_await until([ship] { return !ship || ship->isDeadOrDestroyed() || hasBrokenRoom(*ship); });
    // The wait does not tell why it ended. A ship still afloat must have a broken room and is
    // evacuated; one that is gone or dead counts as sunk, even if a room broke in the same moment.
    if (ship && !ship->isDeadOrDestroyed()) forceEjectShip(*ship);
    else ++sunkCount;
    // With no active enemy left nothing is shown, so the last ship does not bring back the tasks
    // that the story clears.
    if (units().hasActiveEnemyShips()) showTasks();
}

/// The ship drifts, and nobody fires at her any more, nor looks for her on the chart.
void SK03Controller::forceEjectShip(ShipController& ship) {
    ship.movementController()->cancelMove(false);
    ship.toggleAllShipBehaviors(*this, false);
    // A ship with an escapePodCount of 0 still launches one boat; with 3 she launches three.
    if (auto* boats = ship.get<ShipEscapePodController>()) boats->launch(std::max(1, ship.ship.escapePodCount));
    engine().effects.play("emp_stunned", {.on = ship.object()});
    standDown(ship);
}

// Torch Nine has had enough.

Routine SK03Controller::breakFree() {
    constexpr float haste = 4;
    constexpr double longestFlight = 8, cardSeconds = 3, cableSeconds = 0.125, glow = 0.5;
    const auto others = units().activeEnemyShips();
    stopForStory();  // the player would sail on to where Torch Nine goes
    // The strikers' pause and Torch Nine's protection both hang on this local, so they end with
    // the routine and nothing has to switch them back by hand.
    Scope truce;
    for (ShipController* ship : others) ship->toggleAllShipBehaviors(truce, false);
    // Declared after the truce and so destroyed before it: the scene is over before the strikers
    // wake.
    Cutscene cutscene;
    cutscene.show({{torchNine->object(), 15}}, {.isStiff = true});
    cutscene.lookFrom({14, 150, 0}, {0, 3, 0});
    for (const char* line : {"boss_1", "boss_2"}) co_await say(line);
    co_await leaderCables->snap(cableSeconds);
    co_await seconds(glow);

    // Lifts what onStart switched off, under the same owner, before she has to fire and fly.
    torchNine->toggleAllShipBehaviors(*this, true);
    torchNine->damageOff.hold(truce);
    co_await lightTorch();
    ShipMovementController& pilot = *torchNine->movementController();
    pilot.forwardSpeedFactor = pilot.forwardAccelFactor = haste;
    cutscene.show({{torchNine->object(), 11}});
    cutscene.lookFrom({6, 190, 0}, {0.5f, 5, 0});
    co_await sendTo(torchNine, enemyLeaderCutsceneEndPos->transform.position(), longestFlight);
    showNameCard(getMissionStringRes("boss_title"), getMissionStringRes("boss_subtitle"), cardSeconds);
    co_await seconds(cardSeconds);
    // Without this she would go into the fight with the fourfold factors of her flight.
    pilot.forwardSpeedFactor = pilot.forwardAccelFactor = 1;
    // Her side changes only after the flight and the name card, so she joins the enemy count when
    // the scene is done.
    torchNine->setFaction(Faction::Enemy);
    torchNine->setNpcEnabled(*this, true);
}

/// Torch Nine lights her own tool. Nobody is her enemy yet, so it only burns.
Routine SK03Controller::lightTorch() {
    constexpr float ahead = 50;
    constexpr double seen = 0.5;
    auto* torch = torchNine->object().getInChildren<AimedTurretFireAbilityController>();
    // Without such a weapon the scene simply goes on, with no wait.
    if (!torch) co_return;
    torch->fireAt(torchNine->transform().position() + torchNine->transform().forward() * ahead);
    // Waits for the weapon's own delay and half a second more, so the fire is seen before the
    // camera moves. A prefireDelay of 1.5 makes 2 seconds.
    co_await seconds(torch->prefireDelay + seen);
}
