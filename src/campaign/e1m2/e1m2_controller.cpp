/*
 * Runs the mission as one story routine with a second routine beside it. The story plays the
 * briefing, waits for the player at the freighter's trigger, loses the freighter to the mine and
 * then follows the fate of its boat; meanwhile awaitFuelCell waits for the cell, which may come
 * first. The two meet in a few shared members: hasCell, boat and didRescueEscapePod decide what
 * showObjectives lists, and hasCell also sets how hard chase drives the fire. The steps rely on
 * onStart having spawned the freighter and the miners and gathered the mines, which sleep until
 * the boat can be picked up.
 */
#include "campaign/e1m2/e1m2_controller.h"

#include "battle/background_music_service.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "battle/field/solar_flare_hazard_controller.h"
#include "battle/field/trap_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "combat/cutscene.h"
#include "engine/effects/lasting_effect.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/cameras/camera_extensions.h"
#include "missions/frame/speaker_shots.h"
#include "ships/flight/ship_arrival.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E1M2Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m2";
/// More than any hull has.
static constexpr float deadly = 9999;

void E1M2Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("deathWallStart", deathWallStart);
    f("deathWallHaste", deathWallHaste);
    f("energyPickup", energyPickup);
    f("freighterTrigger", freighterTrigger);
    f("freighter", freighter);
    f("freighterSpawn", freighterSpawn);
    f("freighterWaypoint", freighterWaypoint);
    f("miner", miner);
    f("minerSpawns", minerSpawns);
    f("minerWaypoint", minerWaypoint);
    f("cutsceneMine", cutsceneMine);
    f("podWaypoint", podWaypoint);
    f("podMarker", podMarker);
    f("minefield", minefield);
}

void E1M2Controller::onStart() {
    stopInCutscenes();
    toggleDrift(false);
    toggleBattleMusic(false);
    for (TrapController* mine : minefield->allInChildren<TrapController>(Which::All)) mines.emplace_back(*mine);
    // The mine beside the freighter's way joins the list as well, so armMines reaches it and it
    // counts in the number that thinMinefield halves.
    mines.emplace_back(cutsceneMine->require<TrapController>());
    armMines(false);
    // Nothing in the story answers the loss of the cell: awaitFuelCell waits for its pickup alone,
    // so no damage may reach it.
    energyPickup->require<PickupController>().damageOff.hold(*this);
    guide = ShipSpawnService::spawnUnit(Faction::Neutral, *freighter, freighterSpawn->transform.pose(), {});
    for (const Pose& place : placesIn(minerSpawns))
        miners.emplace_back(ShipSpawnService::spawnUnit(Faction::Neutral, *miner, place, {}));
    // The freighter has to live until its film. springMine lifts this hold just before it sets off
    // the mine.
    guide->damageOff.hold(*this);
}

/// With the cell aboard the fire leaves no time for the boat, and nobody is sent there any more. Until then a boat that
/// is lost stays on the list, which says so.
void E1M2Controller::showObjectives() {
    if (hasCell) return presentObjectives({primary("objective_3")});
    std::vector<Objective> objectives{primary("objective_1", {energyPickup->transform.position()})};
    // The number outlasts the boat itself, so it tells a boat that has been lost from one that was
    // never launched, for which no line is shown.
    if (boat.number() && !didRescueEscapePod) {
        objectives.push_back(secondary(isBoatOutThere() ? "objective_2" : "objective_2_lost"));
        if (isBoatOutThere()) objectives.back().target = boat->object();
    }
    presentObjectives(objectives);
}

bool E1M2Controller::isBoatOutThere() const {
    // The handle is tested first, because the boat can be asked for its ship only while it exists.
    // Before the launch the answer is false, too.
    return boat && !boat->require<ShipController>().isDeadOrDestroyed() && !didRescueEscapePod;
}

// The story. The cell can be fetched at any time; the freighter is on the way to it.

Routine E1M2Controller::story() {
    fire = scene().first<SolarFlareHazardController>(Which::All);
    if (fire) {
        fire->transform().jumpTo(deathWallStart->transform.position(), deathWallStart->transform.rotation());
        // This has to come before chase, which remembers the multiplier it finds as the fire's
        // patient pace.
        fire->deathWallSpeedMultiplier *= deathWallHaste;
    }
    co_await briefing();
    // The camera is so far away that the player sees what is behind him.
    if (auto* camera = BattleCameraService::instance()) camera->wideView.hold(*this);
    // Not awaited: it runs on beside the story, so the cell counts even if the player fetches it
    // before he meets the freighter.
    awaitFuelCell();
    co_await enters(playerInstance(), *freighterTrigger);
    co_await loseFreighter();
    // Does nothing if the cell was taken earlier, because awaitFuelCell has then started the chase
    // already.
    chase();
    co_await rescue();
}

Routine E1M2Controller::briefing() {
    constexpr float roomAroundCell = 10;
    constexpr double lookAtCell = 4;
    Cutscene cutscene;
    showShip(cutscene);
    co_await titleCardDismissed();
    {
        Conversation talk(scenario);
        co_await talk.play();
        burst();
        cutscene.shake(0.5f, 100, burstSeconds);
        co_await seconds(burstSeconds);
        // Subscribed before the talk goes on at "4", so that block "5" is not missed. The handler
        // holds the cutscene by reference; that works because the talk, which owns the
        // subscription, ends before the cutscene does.
        talk.onContentBlock.subscribe(talk, [&](const Scenario::ContentBlock& block) {
            if (block.currentId == "5") lookBack(cutscene);
        });
        co_await talk.play("4");
    }
    cutscene.show({{energyPickup, roomAroundCell}}, {.isStiff = true});
    // The camera is turned 12 degrees off the line against the fire's course: if that line lies at
    // 90 degrees, it looks along 78.
    if (fire) cutscene.lookFrom({14, toAngles(looking(-fire->transform().forward())).y - 12, 0}, {0, -1, 0});
    co_await seconds(lookAtCell);
    showObjectives();
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(true);
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Battle);
}

void E1M2Controller::showShip(Cutscene& cutscene) {
    constexpr float roomAroundShip = 17;
    if (playerInstance()) cutscene.show({wholeShip(*playerInstance(), roomAroundShip)});
    cutscene.lookFrom({14, 35, 0}, {0, 0.4f, 0});
}

/// The camera looks past the ship at the fire that comes after her. It jumps there, or it would fly through her.
void E1M2Controller::lookBack(Cutscene& cutscene) {
    constexpr float roomAroundShip = 18, above = 12;
    if (!fire || !playerInstance()) return;
    cutscene.show({wholeShip(*playerInstance(), roomAroundShip)}, {.isStiff = true});
    cutscene.lookFrom({above, toAngles(looking(-fire->transform().forward())).y, 0}, {0, 1, 0});
}

/// The burst takes a quarter of the hull and of every room, and all of Operations. During a film no blow hurts
/// the player's ship: that is why its hit points are set.
void E1M2Controller::burst() {
    constexpr float part = 0.25f, flash = 12, aside = 50;
    ShipController* ship = playerInstance();
    if (!ship) return;
    // The loss is measured by the full hull, not by what is left of it: with 180 of 200 points the
    // ship keeps 130.
    ship->setHitPoints(ship->currentHitPoints() - part * ship->ship.getMaxHp());
    if (auto* rooms = ship->subsystemsController()) {
        OrderedMap<SubsystemType, float> damages;
        for (SubsystemType room : {SubsystemType::Engines, SubsystemType::Reactor, SubsystemType::Weapons})
            damages[room] = part * rooms->of(room).max;
        damages[SubsystemType::Operations] = rooms->of(SubsystemType::Operations).max;
        rooms->applySubsystemDamages(damages);
    }
    // Rolled separately for the two axes, so the blast lies at one of four corners around the
    // ship, 50 away along each axis and about 71 in a straight line.
    auto eitherWay = [] { return Random::chance(0.5f) ? aside : -aside; };
    const Vector3 place = ship->transform().position() + Vector3{eitherWay(), 0, eitherWay()};
    engine().effects.play("emp_blast", {.position = place});
    engine().sound.play("Sound/emp_blast", {.position = place});
    engine().effects.play("emp_blast_aboard", {.on = ship->object()});
    // The flash lasts as long as the pause that briefing makes after the burst, so the talk
    // resumes when it is over.
    CameraExtensions::flashBloom(flash, float(burstSeconds));
}

Routine E1M2Controller::awaitFuelCell() {
    constexpr double untilHeard = 2.5;  // so that words do not pile up over the player's ship
    co_await energyPickup->require<PickupController>().onPickupConsumed;
    // Set before the calls below, since both chase and showObjectives choose by it.
    hasCell = true;
    enableEscapeAsVictory(false);
    if (auto* wayOut = EscapeTimerUIController::instance()) {
        wayOut->victoryTitleText = getMissionStringRes("escape_title");
        wayOut->victoryAdviceText = getMissionStringRes("escape_advice");
    }
    chase();
    showObjectives();
    co_await seconds(untilHeard);
    co_await say("4");
}

/// The fire catches up with the player quickly. From then on it leaves time for the boat; with the cell aboard, hardly
/// any.
void E1M2Controller::chase() {
    // A second start must not happen: the routine changes the multiplier, so a new one would
    // remember 2.5 or 0.85 as the patient pace.
    if (!fire || chasing.running()) return;
    chasing = every(*this, 0, [this, patient = fire->deathWallSpeedMultiplier] {
        constexpr float catchingUp = 2.5f, atHisHeels = 0.85f;
        if (!fire || !playerInstance()) return;
        // With the cell aboard the fire has to come closer before it slows down. At a distance of
        // 50 it goes at its patient pace without the cell, but at 2.5 with it, and drops to 0.85
        // only within 32.
        const bool isNear = fire->reaches(playerInstance()->transform().position(), hasCell ? 32 : 75);
        fire->deathWallSpeedMultiplier = !isNear ? catchingUp : hasCell ? atHisHeels : patient;
    });
}

/// The miners leave: they know better than to stay near the mine.
Routine E1M2Controller::loseFreighter() {
    for (Handle<ShipController> miner : miners)
        if (miner) ShipArrival::moveToExitSequence(*miner, minerWaypoint->transform.position(), true);
    constexpr float seenFromAfar = 2;
    LastingEffect blinking(engine().effects.play("mine_idle", {.on = cutsceneMine, .scale = seenFromAfar}));
    co_await say("1");
    Cutscene cutscene;
    cutscene.show({{cutsceneMine, 5}});
    co_await followFreighter(cutscene);
    co_await say("2");
    blinking = {};
    co_await springMine(cutscene);
    // The freighter may take a while to vanish after the blast. The wait is limited, so the story
    // goes on even if it stays.
    co_await firstOf(until([this] { return !guide; }), seconds(longestBlast));
    // The boat is known only once it can be picked up, which may not have happened yet; the camera
    // then stays where it was.
    if (boat) cutscene.show({{boat->object(), 8}});
    co_await seconds(2);
}

/// The camera shows the rock widely at first, and the freighter closely when it gets there.
Routine E1M2Controller::followFreighter(Handle<Cutscene> cutscene) {
    constexpr double latest = 30;
    const Vector3 end = freighterWaypoint->transform.position();
    // Measured once, before the freighter sets out, as the scale for the camera's move. It must
    // not be zero, so the freighter may not start at its goal.
    const float wholeWay = distance(guide->transform().position(), end);
    Routine watching = every(*this, 0, [this, cutscene, end, wholeWay] {
        auto* camera = BattleCameraService::instance();
        if (!guide || !cutscene || !camera) return;
        // Runs from 1 at the start to 0 at the goal, and drives the whole shot. Half way, at 0.5,
        // the room around the freighter is 40, the pitch 50 and the yaw 22.5. The limit keeps a
        // detour from pushing the values past their start.
        const float left = std::min(1.f, distance(guide->transform().position(), end) / wholeWay);
        camera->setupCutsceneTargets({{guide->object(), std::lerp(20.f, 60.f, left), std::lerp(0.5f, 0.f, left)},
                                      {cutsceneMine, 5, std::lerp(0.2f, 0.5f, left)}});
        cutscene->lookFrom({std::lerp(75.f, 25.f, left), std::lerp(-30.f, 75.f, left), 0});
    });
    co_await sendTo(guide, end, latest);
    // The freighter still exists here, so without this the routine would go on setting its own
    // targets over the shots that follow.
    watching.stop();
}

/// The mine sinks the freighter, and one boat gets away.
Routine E1M2Controller::springMine(Handle<Cutscene> cutscene) {
    constexpr double latest = 10;
    auto isLost = [this] { return !guide || guide->isDeadOrDestroyed(); };
    if (guide) {
        // Chance and count are both fixed, and the subscription is made before the mine goes off,
        // so that launchPod gets its boat.
        guide->ship.escapePodChance = 1;
        guide->ship.escapePodCount = 1;
        guide->require<ShipEscapePodController>().onEscapePodsLaunched.subscribe(
            *this, [this](const std::vector<ShipController*>& pods) { launchPod(*pods.front()); });
        guide->damageOff.clear();
    }
    if (cutsceneMine) {
        auto& mine = cutsceneMine->require<TrapController>();
        // Least and greatest damage are made equal, so that no roll between them can spare the
        // freighter.
        mine.obstacle.minDamage = mine.obstacle.maxDamage = deadly;
        mine.onDestroyObstacle();
    }
    co_await firstOf(until(isLost), seconds(latest));
    // If the blast has not sunk the freighter within the time allowed, it is sunk here, since the
    // rest of the story needs it gone.
    if (!isLost()) guide->onPureDamageReceived(deadly);
    cutscene->shake(0.5f, 100, 1.5f);
    engine().sound.play("Sound/comms_lost");
    co_await say("3");
    cutscene->shake(0.5f, 100, 3);
}

/// The boat's lamp is lit, and it drifts into the field.
void E1M2Controller::launchPod(ShipController& pod) {
    constexpr float hull = 50;
    auto& course = pod.require<EscapePodController>();
    course.haven = podWaypoint->transform.position();
    pod.ship.maxHitPoints = hull;
    pod.setHitPoints(hull);
    scene().instantiate(podMarker, {.parent = &pod.object()});
    // This happens later than the launch, so the boat is kept as a handle and not as a reference.
    // Only now is the member boat set, which makes it an objective, and in the same step the mines
    // wake up.
    course.onCollectable.subscribe(*this, [this, pod = Handle(pod)] {
        boat = pod->require<PickupController>();
        boat->isPlayerOnly = true;
        boat->onPickupConsumed.subscribe(*this, [this](ShipController&) { didRescueEscapePod = true; });
        armMines(true);
    });
}

Routine E1M2Controller::rescue() {
    {
        Cutscene cutscene;
        if (boat) cutscene.show({{boat->object(), 8}});
        Conversation talk(scenario);
        co_await talk.play("8");
    }
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Intense);
    showObjectives();
    // Both the pickup and the loss of the boat end this wait; didRescueEscapePod then tells which
    // it was. The list is shown again because its line for the boat changes either way.
    co_await until([this] { return !isBoatOutThere(); });
    showObjectives();
    if (didRescueEscapePod) {
        thinMinefield();
        Cutscene cutscene;
        showShip(cutscene);
        Conversation talk(scenario);
        co_await talk.play("12");
    } else {
        engine().sound.play("Sound/lamp_out");
        co_await say("escape_pod_death");
    }
}

void E1M2Controller::armMines(bool isArmed) {
    for (Handle<TrapController> mine : mines)
        if (mine) mine->isArmed = isArmed;
}

/// As many mines as half of the whole field crumble, and the others are slower.
void E1M2Controller::thinMinefield() {
    constexpr float slower = 3;
    // Counted before the lost mines are struck off, so it is half of the first number. Of 20 mines
    // with 6 already gone, 14 are left, 10 of them crumble and 4 remain. If no more than 10 are
    // left, all of them go.
    const size_t gone = mines.size() / 2;
    std::erase_if(mines, [](Handle<TrapController> mine) { return !mine || mine->isAlreadyDestroyed(); });
    // The loop takes the first ones in the list, so shuffling makes it chance which mines crumble.
    Random::shuffle(mines);
    for (size_t i = 0; i < mines.size(); ++i) {
        mines[i]->triggerDelay += slower;
        if (i >= gone) continue;
        const Transform& place = mines[i]->transform();
        engine().effects.play("rock_break",
                              {.position = place.position(), .scale = place.scale().x, .extent = mines[i]->extent()});
        engine().sound.play("Sound/asteroid_break", {.position = place.position()});
        mines[i]->object().setActive(false);
    }
}
