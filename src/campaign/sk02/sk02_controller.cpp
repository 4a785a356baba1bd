/*
 * Stages a bargain over a captive ship that ends in a paid exit or a fight. The start places
 * smuggler and leader, both neutral and switched off, with ropes between them. The story then
 * plays the talk, whose blocks seal the victory or free the smuggler while it is still running.
 * After a bribe, the story moves on to the fight only once the leader is hurt; without one it goes
 * there directly. The leader is entry 0 of both the enemy list and the spawn places, so neither
 * may be empty.
 */
#include "campaign/sk02/sk02_controller.h"

#include <cmath>

#include "battle/background_music_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "foundation/effects/verlet_rope.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<SK02Controller> registered;

void SK02Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("smugglerSpawn", smugglerSpawn);
    f("smugglerEscapeWaypoint", smugglerEscapeWaypoint);
    f("grapplerLines", grapplerLines);
}

void SK02Controller::onStart() {
    smuggler =
        ShipSpawnService::spawnUnit(Faction::Neutral, mission().friendlies.at(0), smugglerSpawn->transform.pose(), {});
    // The leader is neutral, so that no gun of the player breaks the bargain by itself.
    leader =
        ShipSpawnService::spawnUnit(Faction::Neutral, mission().enemies.at(0), placesIn(enemyShipSpawns).at(0), {});
    for (ShipController* unit : {smuggler.get(), leader.get()}) unit->toggleAllShipBehaviors(*this, false);
    for (SceneObject* line : grapplerLines->children()) {
        // A rope hangs on the smuggler at one end and is tied to the leader at the other. Clearing
        // its end later therefore leaves it with the smuggler.
        line->setParent(&smuggler->object());
        ropes.push_back(line->require<VerletRope>());
        ropes.back()->tieTo(leader->object());
    }
    toggleDrift(false);
}

Routine SK02Controller::story() {
    constexpr double look = 3;
    constexpr float roomAroundHim = 35;
    Conversation talk(mission().initialScenarioPath);
    // Blocks are answered as they come up, not after the talk. The talk outlives the opening
    // scene, so the later play from block 20 is heard too.
    talk.onContentBlock.subscribe(talk, [this](const Scenario::ContentBlock& block) {
        if (block.currentId == "17.1") sealVictory();  // the player has taken the bribe
        if (block.currentId == "18") triggerSmugglerEscape();
    });
    {
        Cutscene cutscene;
        hushMusic();
        cutscene.show({{playerInstance()->object()}, {smuggler->object()}, {leader->object()}});
        co_await seconds(look);
        cutscene.show({{smuggler->object(), 5}, {leader->object(), 15}});
        cutscene.lookFrom({18, -35, 0}, {0, 1, 0});
        co_await seconds(look);
        co_await talk.play("1.5");
    }
    leader->damageOff.set(*this, false);
    if (talk.passed("17.1")) {
        enableEscapeAsVictory(false);
        auto advise = [](const std::string& text) {
            if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->victoryAdviceText = text;
        };
        advise("sk02_paid");
        // The player can still break the bargain, so the camera keeps the leader in the picture.
        if (auto* camera = BattleCameraService::instance())
            camera->setupPlayerAndTarget(&leader->object(), true, roomAroundHim);
        // However hard the blow is, the leader has a word to say about it.
        Hold afloat(leader->sinkingOff);
        // One lost point is enough: at 500 of 500 the wait goes on, at 499 it ends. There is no
        // time limit.
        co_await until([this] { return leader->currentHitPoints() < leader->ship.getMaxHp(); });
        Cutscene cutscene;
        // This hold ends with the cutscene, and the one on sinking with the block around it, so
        // neither reaches into the fight.
        leader->damageOff.hold(cutscene);
        cutscene.show({{leader->object(), 12}});
        co_await talk.play("20");
        advise("");
    }
    fight();
    // The leader must have changed sides by now. Asked while he was still neutral and nobody had
    // landed, this could pass at once.
    co_await until([] { return !units().hasActiveEnemyShips(); });
    enableEscapeAsVictory(false);  // there is something to gather
}

/// The smuggler has loosened the last screw, and takes the ropes along.
void SK02Controller::triggerSmugglerEscape() {
    constexpr float haste = 3, left = 12;
    constexpr double reeling = 1.5;
    if (!smuggler) return;
    for (auto rope : ropes) {
        rope->end = {};
        // The full length is captured once, so each step starts from it and not from the already
        // shortened rope. A rope of 30 is 21 long at half time and 12 at the end.
        over(*rope, reeling,
             [rope, full = rope->totalLength](float part) { rope->totalLength = std::lerp(full, left, part); });
    }
    smuggler->toggleAllShipBehaviors(*this, true);
    smuggler->damageOff.hold(*this);
    smuggler->movementController()->forwardSpeedFactor = smuggler->movementController()->forwardAccelFactor = haste;
    ShipArrival::moveToExitSequence(*smuggler, smugglerEscapeWaypoint->transform.position(), true);
}

void SK02Controller::fight() {
    leader->setFaction(Faction::Enemy);
    leader->toggleAllShipBehaviors(*this, true);
    // Entry 0 is the leader, who is already on the field. With four enemies, entries 1 to 3 land,
    // on the places from 1 onwards.
    const std::vector<Ship> band(mission().enemies.begin() + 1, mission().enemies.end());
    const std::vector<Pose> places = placesIn(enemyShipSpawns);
    land(Faction::Enemy, band, {places.begin() + 1, places.end()});
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Intense);
    toggleDrift(true);
}
