/*
 * Takes a battle against three ships through a fight, a possible truce and a second round. story()
 * is the one path through it and waits on two things: hasSurrendered, set when the boss's damage
 * gets high, and players(), which picks the living out of spawnedEnemies. Callbacks from the ships
 * run beside it, to move the objective, mourn, and strengthen whoever is left. The truce has no
 * flag of its own: it is read from the ships' faction.
 */
#include "missions/bosses/boss_el_trio_mission_controller.h"

#include "battle/field/pickup_controller.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "battle/mission_config_service.h"
#include "combat/cutscene.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/effects/verlet_rope.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<BossElTrioMissionController> registered;

static constexpr int takings = 75000;

Routine BossElTrioMissionController::story() {
    {
        Cutscene cutscene;
        co_await joinTheAudience();
        co_await watchIntro();
        spawnTrio();
    }
    co_await beginFight("msg_1");
    // Giving up counts only while the boss is alive, because surrender() points the camera at him.
    // If he falls first, the fight goes on until the escorts are gone too.
    co_await until([this] { return (hasSurrendered && !isBossLost()) || players().empty(); });
    sealVictory();
    if (!players().empty()) {
        co_await surrender();
        co_await truce();
        co_await playEncore();
        co_await until([this] { return players().empty(); });
    }
    co_await seconds(1);
    co_await conclude("13");
}

Routine BossElTrioMissionController::joinTheAudience() {
    constexpr double look = 3;
    SceneObject *smuggler = stage().at("smuggler"), *maestro = stage().at("maestro");
    // The signal has to be allowed before watchIntro() plays the film, which runs on this same
    // stage.
    stage().require<TimelineDirector>().allow("detachGrapplerLines", *this,
                                              &BossElTrioMissionController::detachGrapplerLines);
    {
        const Shot all({{playerObject()}, {smuggler}, {maestro}}, {.fadesBack = false});
        co_await seconds(look);
    }
    const Shot both({{smuggler, 20}, {maestro, 35}}, {.fadesBack = false});
    co_await seconds(look);
    co_await converse("3");
}

/// The ropes of the grapplers trail behind the ship that they held.
void BossElTrioMissionController::detachGrapplerLines() {
    constexpr float wind = 6;
    const Vector3 astern = -stage().at("smuggler")->transform.forward();
    for (VerletRope* rope : stage().allInChildren<VerletRope>(Which::All)) {
        rope->end = {};
        rope->gravity = astern * wind;
        rope->randomGravityAmount = {};
    }
}

// The fight.

void BossElTrioMissionController::spawnTrio() {
    // The first record and place are the boss's, the next two the escorts'. With fewer than three
    // of either, at() throws.
    const std::vector<Ship>& records = mission().enemies;
    const std::vector<Pose> places = placesIn(enemyShipSpawns);
    setBoss(ShipSpawnService::spawnUnit(Faction::Enemy, records.at(0), places.at(0), {}));
    boss()->require<ShipLootDropController>().onDropItem.subscribe(*this, [](PickupController& pickup) {
        if (pickup.kind == PickupKind::Money) pickup.minAmount = pickup.maxAmount = takings;
    });
    boss()->onDestroyed.subscribe(*this, &BossElTrioMissionController::pointOut);
    // He goes in first and players() keeps the order, so front() is the boss while he lives and an
    // escort after that.
    spawnedEnemies = {boss()};
    for (ShipController* escort : land(Faction::Enemy, {records.at(1), records.at(2)}, {places.at(1), places.at(2)})) {
        spawnedEnemies.push_back(escort);
        // A copy, because the callback needs the name when the escort itself is going.
        const std::string kind = escort->ship.prefabName;
        // The name "enemy_msl_raider" does not contain "enemy_raider", so the other kinds of
        // raider are not caught here.
        if (kind.find("enemy_raider") != std::string::npos) protectBoss(*escort);
        escort->onDestroyed.subscribe(*this, [this, kind] { onEscortDestroyed(kind); });
    }
    for (ShipController* unit : players())
        unit->require<ShipEscapePodController>().onEscapePodsLaunched.subscribe(
            *this, [this](const std::vector<ShipController*>& boats) {
                for (ShipController* boat : boats) boat->damageOff.hold(*this);  // the last words are theirs
            });
}

/// The escort stays near the boss, and only ever fires at missiles.
void BossElTrioMissionController::protectBoss(ShipController& escort) {
    const NPCBehavior& his = boss()->ship.npcBehavior();
    // The changes are made to a copy and set as this ship's override, so the behavior it was taken
    // from stays as it is.
    NPCBehavior behavior = escort.ship.npcBehavior();
    behavior.aggression = behavior.rotateMoveRatio = 0;
    behavior.minMoveInterval = his.minMoveInterval;
    behavior.maxMoveInterval = his.maxMoveInterval;
    escort.ship.npcBehaviorOverride = behavior;
    NPCMovementController::order(escort, {.places = {boss()->object()}, .placePriority = 1, .playerPriority = 0});
}

// Built anew at each call: a wreck that still exists is left out just like a ship that is gone.
// The pointers are good for the moment, so ask again after a co_await instead of keeping them.
std::vector<ShipController*> BossElTrioMissionController::players() const {
    std::vector<ShipController*> left;
    for (auto unit : spawnedEnemies)
        if (unit && !unit->isDeadOrDestroyed()) left.push_back(unit.get());
    return left;
}

// The first ship can speak for all, since surrender() and playEncore() change everybody's faction
// in one loop. With nobody left there is no truce.
bool BossElTrioMissionController::isTruce() const {
    return !players().empty() && players().front()->faction() == Faction::Neutral;
}

void BossElTrioMissionController::pointOut() {
    if (!players().empty() && !isTruce()) presentObjectives({about(primary("objective_1"), *players().front())});
}

// Only escorts lead here; the loss of the boss moves the objective and strengthens nobody.
void BossElTrioMissionController::onEscortDestroyed(const std::string& kind) {
    constexpr float louder = 1.25f;
    if (players().empty() || isTruce()) return;
    pointOut();
    if (kind.find("enemy_msl_raider") != std::string::npos) mourn("death_montero");
    else if (kind.find("enemy_ecm_raider") != std::string::npos) mourn("death_pistolero");
    for (ShipController* unit : players()) {
        engine().effects.play("berserk", {.on = unit->object(), .extent = unit->extent()});
        strengthen(
            *unit,
            {{BuffType::TurretDamage, louder}, {BuffType::WeaponDamage, louder}, {BuffType::ArmorDmgResist, louder}});
    }
}

// The line is taken by value, because the routine outlives the call that started it. While it is
// spoken the rest may fall or give up, hence the second look before the answer.
Routine BossElTrioMissionController::mourn(std::string line) {
    co_await say(line);
    if (!players().empty() && !isTruce()) say("buff_confirm");
}

void BossElTrioMissionController::onBossDamageLevelUpdate(PersistentDamageLevel level) {
    // At High the dice are thrown anew with each report: a threat level of 3 gives a chance of (10
    // - 3) / 10 = 0.7, and one of 10 gives none.
    if (level != PersistentDamageLevel::High) speak("low_hp");
    else if (Random::chance(surrenderChance())) hasSurrendered = true;
}

// The truce.

Routine BossElTrioMissionController::surrender() {
    constexpr float room = 30;
    constexpr double silence = 1.5;
    const Cutscene watched;
    toggleBattleMusic(false);
    MissionConfigService::instance()->destroySpawnedProjectiles();
    for (ShipController* unit : players()) {
        unit->setFaction(Faction::Neutral);
        unit->toggleAllShipBehaviors(*this, false);
        unit->movementController()->cancelMove(false);
    }
    const Shot both({{boss()->object(), room}, {playerObject(), room}});
    co_await seconds(silence);
    // The boss is alive here, so conclude() shows no wreck and just plays the talk. It also clears
    // the objectives, which playEncore() has to bring back.
    co_await conclude("10");
}

Routine BossElTrioMissionController::truce() {
    Event<> broken;
    // Declared after the event, so it goes first and ends the subscriptions before the event they
    // refer to is gone.
    Scope listening;
    for (ShipController* unit : players()) {
        unit->damageOff.set(*this, false);
        unit->onDamageReceived.subscribe(listening, [&broken](const ShipDamageResult& blow) {
            // Damage from any other source leaves the truce alone.
            for (const ShipController* own : units().playerShips())
                if (blow.sourceId == own->object().number()) return broken.raise();
        });
    }
    co_await broken;
}

/// The boss says his own line before any of his modules can be heard.
Routine BossElTrioMissionController::playEncore() {
    playBossMusic();
    for (ShipController* unit : players()) {
        unit->setFaction(Faction::Enemy);
        unit->toggleAllShipBehaviors(*this, true);
        strengthen(*unit, {{BuffType::ApRegen, 2},
                           {BuffType::ArmorDmgResist, 1.25f},
                           {BuffType::BaseDamageReceived, 0.8f},
                           {BuffType::CollisionDamageReceived, 0.5f},
                           {BuffType::WeaponSpeed, 1.5f},
                           {BuffType::WeaponDamage, 1.5f},
                           {BuffType::TurretDamage, 1.5f}});
    }
    // This must follow the loop: as long as the first ship is Neutral, pointOut() does nothing.
    pointOut();
    const Scope saying;
    // The shot that broke the truce may have killed him, and then the escorts play on alone.
    if (boss()) boss()->abilitiesOff.hold(saying);
    co_await speak("surrender_betray");
}
