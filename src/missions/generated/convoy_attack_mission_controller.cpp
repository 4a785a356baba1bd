/*
 * Runs an ambush on a convoy, from the preparation to one of three endings. During a countdown the
 * player takes buoys to arm their mines; then the freighters and escorts land and follow the
 * waypoints, while one routine keeps them together and another lets the leader call for a wave.
 * The whole time ending() is asked how things stand. Only beating the escorts while the barge is
 * still afloat and on its way is a victory: a sunk barge is a defeat just like an escaped one. The
 * barge handle also tells the objectives whether the convoy has come.
 */
#include "missions/generated/convoy_attack_mission_controller.h"

#include "battle/field/pickup_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "battle/field/trap_controller.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/cutscene.h"
#include "engine/math/random.h"
#include "foundation/effects/prop.h"
#include "missions/frame/capture_zone_controller.h"
#include "missions/frame/countdown.h"
#include "missions/frame/enemy_waves.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_patrol_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<ConvoyAttackMissionController> registered;

/// How far beside the barge the other ships of the convoy land, and how far beside its way they fly.
static constexpr float freighterAside = 65, escortAside = 45, spread = 50;
static constexpr float arrivalSeconds = 10;
/// How far the barge is from the end of its way when the player is warned, and when it is gone.
static constexpr float warningDistance = 400, escapeDistance = 35;
/// How likely freighters have more aboard than money.
static constexpr float bargeLoot = 0.75f, smallFreighterLoot = 0.5f;

void ConvoyAttackMissionController::ReinforcementRequest::fields(Fields& f) {
    f("delay", delay);
    f("duration", duration);
    f("chance", chance);
}

void ConvoyAttackMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("convoyWaypoints", convoyWaypoints);
    f("reinforcementPoint", reinforcementPoint);
    f("ambushSites", ambushSites);
    f("freighter", freighter);
    f("smallFreighter", smallFreighter);
    f("escorts", escorts);
    f("escortCount", escortCount);
    f("smallFreightersCount", smallFreightersCount);
    f("moneyDropValue", moneyDropValue);
    f("enemyRequest", enemyRequest);
    f("convoySpawnDelay", convoySpawnDelay);
    f("worldMarker", worldMarker);
    f("worldMarkerSecondary", worldMarkerSecondary);
}

void ConvoyAttackMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    const bool isHighRisk = run.isHighRisk();
    escortCount = isHighRisk ? 4 : 3;
    smallFreightersCount = isHighRisk ? 3 : 2;
    moneyDropValue = isHighRisk ? 5000 : 2500;
    convoySpawnDelay = isHighRisk ? 60 : 90;
    // The order is delay, duration, chance. At high risk the call begins sooner and takes 45
    // seconds instead of 60, which leaves the player less time to sink the leader.
    enemyRequest = {isHighRisk ? 25.f : 45.f, isHighRisk ? 45.f : 60.f, run.threatPart()};
    if (!run.isOneShot()) return;
    // A one-shot run overrides only these three. The number of small freighters and the request
    // keep what the risk gave them.
    escortCount = 5;
    moneyDropValue = 7500;
    convoySpawnDelay = 45;
}

// The ambush.

void ConvoyAttackMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    auto& waves = require<EnemyWaves>();
    // Waves stay off until the leader's call gets through. While they are off, ending() does not
    // wait for any.
    waves.infiniteEnemySpawn = waves.canSpawnEnemyWaves = false;
}

void ConvoyAttackMissionController::onStart() {
    toggleSupplies(false);
    setupAmbushSites();
}

void ConvoyAttackMissionController::setupAmbushSites() {
    for (int number = 1; SceneObject * site : ambushSites->children()) {
        auto& zone = site->require<CaptureZoneController>();
        // The numbers are given once and stay with their sites: when the second of three is taken,
        // the player still reads 1 and 3.
        zone.label = std::to_string(number++);
        toggleAmbushSite(*site, false);
        zone.onOwnerChanged.subscribe(*this, [this, site = Handle(*site)](Faction owner) {
            // Only the player's capture does anything; a zone that goes to another side leaves its
            // mines asleep.
            if (owner == Faction::Friendly) wakeSite(site);
        });
    }
}

void ConvoyAttackMissionController::toggleAmbushSite(const SceneObject& site, bool isEnabled) {
    for (TrapController* trap : site.allInChildren<TrapController>(Which::All)) {
        // The mines count as friendly even while they are not armed.
        trap->object().tag = tagOf(Faction::Friendly);
        trap->isArmed = isEnabled;
    }
}

/// The mines stay when the buoy goes.
void ConvoyAttackMissionController::wakeSite(Handle<SceneObject> site) {
    toggleAmbushSite(*site, true);
    // They are moved below the mission before the site is destroyed, since as its children they
    // would go with it.
    for (TrapController* trap : site->allInChildren<TrapController>(Which::All)) trap->object().setParent(&object());
    site->destroy();
    engine().sound.play("Sound/mine_arm", {.channel = SoundChannel::Interface});
    say("ambush_setup");
    // This comes after the site is gone, so that the new list leaves it out.
    showObjectives();
}

std::vector<Objective> ConvoyAttackMissionController::sitesToTake() const {
    std::vector<Objective> sites;
    // A site that was taken is destroyed, so whatever is still below this object is still to be
    // done.
    for (const SceneObject* site : ambushSites->children()) {
        Objective take = secondary("objective_2", {site->transform.position()});
        take.text += " " + site->require<CaptureZoneController>().label;
        sites.push_back(take);
    }
    return sites;
}

// The story.

Routine ConvoyAttackMissionController::story() {
    // The scenario is drawn once and kept, because the talk at the end has to continue the one
    // from the briefing.
    scenario = Scenario::anyOf("outlaws_convoy_attack_scenario");
    co_await briefing();
    co_await prepare();
    co_await spawnAllConvoyShips();
    co_await awaitEnd();
}

Routine ConvoyAttackMissionController::briefing() {
    Cutscene cutscene;
    hushMusic();
    co_await seconds(2);
    {
        Conversation talk(scenario);
        co_await talk.play();
    }
    co_await say("msg_1");
    const std::vector<SceneObject*> sites = ambushSites->children();
    // Without any sites the camera stays where it is and the message is spoken all the same.
    if (!sites.empty()) cutscene.show({{*Random::pick(sites), 35}}, {.isStiff = true});
    co_await say("msg_2");
}

Routine ConvoyAttackMissionController::prepare() {
    showObjectives();
    Countdown countdown(getMissionStringRes("timer_convoy_spawn_title"), convoySpawnDelay);
    co_await countdown.reaches(0);
}

Routine ConvoyAttackMissionController::spawnAllConvoyShips() {
    co_await presentRedAlert();
    spawnFreighters();
    spawnConvoyEscorts();
    // The barge exists now, so this replaces the ambush objectives with those of the attack.
    showObjectives();
    co_await say("msg_3");
}

/// What a freighter has aboard. It is nobody's enemy, and leaves that behind all the same.
static ShipLootDropController& cargoOf(ShipController& freighter) {
    auto* cargo = freighter.get<ShipLootDropController>();
    return cargo ? *cargo : freighter.object().add<ShipLootDropController>();
}

void ConvoyAttackMissionController::spawnFreighters() {
    Ship record = withPrizes(*freighter, bargeLoot, bargeLoot);
    record.display.name = getMissionStringRes("freighter_title");
    barge = ShipSpawnService::spawnUnit(Faction::Neutral, record, placesIn(convoyWaypoints).at(0), {});
    cargoOf(*barge);
    bargeMarker = scene().instantiate(worldMarker, {.parent = &barge->object()});
    // With nothing aside, the barge lands exactly on the first waypoint, and the others land in a
    // ring around it.
    join(*barge, 0);
    for (int i = 0; i < smallFreightersCount; ++i) {
        ShipController& tender = ShipSpawnService::spawnUnit(
            Faction::Neutral, withPrizes(*smallFreighter, smallFreighterLoot, smallFreighterLoot),
            placesIn(convoyWaypoints).at(0), {});
        cargoOf(tender).onDropItem.subscribe(*this, [this](PickupController& pickup) {
            // Minimum and maximum are made equal, so the amount is fixed: 2500 for each money
            // pickup of a small freighter at normal risk. What the barge drops is left alone.
            if (pickup.kind == PickupKind::Money) pickup.minAmount = pickup.maxAmount = moneyDropValue;
        });
        join(tender, freighterAside);
    }
}

void ConvoyAttackMissionController::spawnConvoyEscorts() {
    const std::vector<Ship> records = MissionDifficultyService::applyToEnemies(escorts, mission().difficulty);
    // The leader comes on top of the escort count: with 3 and enough records, four ships land.
    // Fewer records mean fewer ships.
    for (size_t i = 0; i < std::min(records.size(), size_t(escortCount) + 1); ++i) {
        ShipController& escort =
            ShipSpawnService::spawnUnit(Faction::Enemy, records[i], placesIn(convoyWaypoints).at(0), {});
        // The first record is the leader. He alone keeps his pilot in sendOn, and he alone can
        // call for help.
        if (i == 0) leader = escort;
        // The first escort to land sets this. Before that, having no active enemies must not count
        // as a victory.
        join(escort, escortAside, [this] { haveEscortsLanded = true; });
    }
}

/// A ship joins the convoy: it lands so far beside the others, and goes their way from then on. They fly side by side,
/// so its hull bears it when they touch.
void ConvoyAttackMissionController::join(ShipController& unit, float aside, std::function<void()> onLanded) {
    // The point lies on the circle itself, not inside it. Its second coordinate goes to z, so the
    // height stays that of the waypoint.
    const Vector2 way = Random::onCircle(aside);
    convoy.push_back(unit);
    unit.ship.collisionDmgResist = 1;
    ShipArrival::animateShipSpawn(unit, unit.transform().position() + Vector3{way.x, 0, way.y},
                                  {.duration = arrivalSeconds, .delay = 0},
                                  [unit = Handle(unit), onLanded, script = Handle(*this)] {
                                      // The landing takes ten seconds, and the ship or the mission
                                      // may be gone when it is over.
                                      if (!unit || !script) return;
                                      unit->toggleAllShipBehaviors(*script, true);
                                      script->sendOn(*unit);
                                      if (onLanded) onLanded();
                                  });
}

/// Sends a ship along what is left of the way, the barge exactly and the others beside it. Only the leader has a mind
/// of his own.
void ConvoyAttackMissionController::sendOn(ShipController& unit) {
    std::vector<Vector3> way;
    const std::vector<Pose> places = placesIn(convoyWaypoints);
    const Vector3 exit = places.back().position;
    // Progress is measured by the straight distance to the exit, so the way should come closer to
    // it with each waypoint.
    const float left = distance(unit.transform().position(), exit);
    for (size_t i = 1; i < places.size(); ++i) {
        const Vector2 aside = &unit == barge.get() ? Vector2() : Random::inCircle(spread);
        // A waypoint counts as passed when it is no nearer to the exit than the ship is. With
        // waypoints 900, 600, 300 and 0 from the exit, a ship at 500 gets the last two. The last
        // is taken in any case, so that a ship has somewhere to go.
        if (i + 1 == places.size() || distance(places[i].position, exit) < left)
            way.push_back(places[i].position + Vector3{aside.x, 0, aside.y});
    }
    // Their pilots would steer against the patrol. When the ship is sent on again there are none
    // left, and the loop does nothing.
    if (&unit != leader.get())
        for (auto* pilot : unit.object().allInChildren<NPCMovementController>(Which::All)) pilot->destroy();
    unit.require<ShipPatrolController>().setup(way, true);
}

/// All ships of the convoy are as fast as the slowest; and whoever has lost his way finds it again.
void ConvoyAttackMissionController::keepTogether() {
    std::vector<ShipController*> ships;
    for (Handle<ShipController> unit : convoy)
        if (unit && !unit->isDeadOrDestroyed() && unit != leader && !unit->steeringOff.held())
            ships.push_back(unit.get());
    if (ships.empty()) return;
    const float slowest =
        std::ranges::min(ships, {}, [](auto* unit) { return unit->ship.maxForwardSpeed; })->ship.maxForwardSpeed;
    for (ShipController* unit : ships) {
        // This overwrites the ship's own top speed. Of 12, 9 and 10 all become 9, and they stay at
        // 9 when the slow one is sunk.
        unit->ship.maxForwardSpeed = slowest;
        // Sending it on afresh works from anywhere, because sendOn leaves out the waypoints that
        // lie behind.
        if (!unit->movementController()->isMoving()) sendOn(*unit);
    }
}

Routine ConvoyAttackMissionController::awaitEnd() {
    Routine order = every(*this, 1, [this] { keepTogether(); });
    Routine request = startEnemyReinforcementRequest();
    // The ending is asked first because it also covers a missing barge, whose position could not
    // be read. The warning is skipped when the mission ends before the barge gets that near.
    co_await until([this] { return ending() || distanceToExit() < warningDistance; });
    if (!ending()) say("transport_will_escape");
    co_await until([this] { return ending().has_value(); });
    // Both routines stop before the ending begins. Otherwise a ship could be sent on again, or a
    // call could still bring a wave.
    order.stop();
    request.stop();
    co_await onMissionEnd(*ending());
}

float ConvoyAttackMissionController::distanceToExit() const {
    return distance(barge->transform().position(), placesIn(convoyWaypoints).back().position);
}

// The order matters: the distance may be read only once the barge is known to be there, and both
// fates of the barge come before the victory.
std::optional<ConvoyAttackMissionController::MissionEndReason> ConvoyAttackMissionController::ending() const {
    if (!barge || barge->isDeadOrDestroyed()) return MissionEndReason::FreighterDestroyed;
    if (distanceToExit() < escapeDistance) return MissionEndReason::FreighterEscaped;
    const auto& waves = require<EnemyWaves>();
    // Once the call has got through, sinking the escorts is not enough until the final wave has
    // come. A call that is still under way does not hold the victory back by this, but its leader
    // is an enemy ship himself.
    const bool isHelpToCome = waves.canSpawnEnemyWaves && !waves.isFinalWave();
    if (haveEscortsLanded && !isHelpToCome && !units().hasActiveEnemyShips())
        return MissionEndReason::AllEscortsDestroyed;
    return {};
}

Routine ConvoyAttackMissionController::startEnemyReinforcementRequest() {
    // The delay runs from the first landing, not from the moment the ships appear.
    co_await until([this] { return haveEscortsLanded; });
    co_await seconds(enemyRequest.delay);
    // A leader who is sunk in time, or a failed draw, means that no help is asked for in this
    // mission.
    if (isLeaderSunk() || !Random::chance(enemyRequest.chance)) co_return;

    // This is not awaited: the leader sets out while the countdown runs, and both are given the
    // same duration.
    sendLeaderToCall();
    // The leader is marked, and the player is told to sink him first.
    const Prop marker(&scene().instantiate(worldMarkerSecondary, {.parent = &leader->object()}));
    Countdown countdown(getMissionStringRes("attempt_reinforcement_title"), enemyRequest.duration,
                        Countdown::Shown::Bar);
    // The flag has to be set before the objectives are shown, since they add the leader as a
    // target only while it holds.
    isCallingForHelp = true;
    showObjectives();
    Routine words = shoutForHelp();
    // The result tells which wait was over first: 0 is the leader's end, anything else the
    // countdown's.
    const bool isSunk = co_await firstOf(until([this] { return isLeaderSunk(); }), countdown.reaches(0)) == 0;
    words.stop();
    isCallingForHelp = false;
    showObjectives();
    if (isSunk) co_return;
    auto& waves = require<EnemyWaves>();
    // Switching the waves on also makes ending() wait for them.
    waves.canSpawnEnemyWaves = true;
    waves.spawnEnemyWave();
    say("enemy_reinforcement_confirm");
}

/// Nothing distracts the leader on his way to call for help. Once he is there he fights again, and calls all the same.
Routine ConvoyAttackMissionController::sendLeaderToCall() {
    const Handle<NPCMovementController> pilot = leader->object().getInChildren<NPCMovementController>(Which::All);
    if (pilot) pilot->setEnabled(false);
    // Getting there is not what brings the wave; the countdown alone decides that.
    co_await sendTo(leader, reinforcementPoint->transform.position(), enemyRequest.duration);
    if (pilot) pilot->setEnabled(true);
}

Routine ConvoyAttackMissionController::shoutForHelp() {
    co_await say("attempt_reinforcement_start");
    co_await say("attempt_reinforcement");
    say("attempt_reinforcement_msg");
}

bool ConvoyAttackMissionController::isLeaderSunk() const { return !leader || leader->isDeadOrDestroyed(); }

void ConvoyAttackMissionController::showObjectives() {
    std::vector<Objective> objectives;
    if (!barge) {
        objectives = sitesToTake();
        // When all sites are prepared, the player is led to where the convoy lands.
        std::vector<Vector3> landing;
        // Only an empty list of sites gives the main objective a place to point at. While sites
        // are left, it has none.
        if (objectives.empty()) landing = {placesIn(convoyWaypoints).at(0).position};
        objectives.insert(objectives.begin(), primary("objective_1", landing));
    } else {
        objectives = {primary("objective_4"), about(primary("objective_5"), *barge)};
        if (isCallingForHelp) objectives.push_back(about(secondary("objective_3"), *leader));
    }
    presentObjectives(objectives);
}

Routine ConvoyAttackMissionController::onMissionEnd(MissionEndReason reason) {
    if (reason == MissionEndReason::AllEscortsDestroyed) sealVictory();
    require<EnemyWaves>().canSpawnEnemyWaves = false;
    presentObjectives({});
    // Mines that were armed hang below the mission by now and stay; those of sites never taken go
    // with them.
    for (SceneObject* site : ambushSites->children()) site->destroy();
    for (Handle<ShipController> unit : convoy) {
        if (!unit || unit->isDeadOrDestroyed()) continue;
        // Only a barge that reached the exit flies off. All other survivors of the convoy are
        // switched off where they are.
        const bool leaves = reason == MissionEndReason::FreighterEscaped && unit == barge;
        if (leaves) ShipArrival::leaveAtOnce(*unit);
        else unit->toggleAllShipBehaviors(*unit, false);  // a merchant may send this script away
    }
    {
        Conversation talk(scenario);
        // The reason chooses where the talk begins: 30 for a sunk barge, 20 for an escaped one, 10
        // for beaten escorts.
        co_await talk.play(reason == MissionEndReason::FreighterDestroyed ? "30"
                           : reason == MissionEndReason::FreighterEscaped ? "20"
                                                                          : "10");
    }
    // The marker hangs on the barge, so it may be gone already.
    if (bargeMarker) bargeMarker->destroy();
    if (reason == MissionEndReason::AllEscortsDestroyed) enableEscapeAsVictory(false);
    else enableEscapeAsDefeat(false);
}
