/*
 * Runs a mission as one long routine: story awaits its scenes in order, from laying an ambush to
 * fleeing from another, and ends early if the freighter gets away. The scenes hand on their state
 * through members, such as the units, the gauge and the flag that the freighter is stopped. What
 * the player may do is ruled by holds, which one scene takes and a later one releases under the
 * same owner, so the order of scenes matters. Some routines are started without being awaited, and
 * run on beside the scenes that follow.
 */
#include "campaign/e0m1/e0m1_controller.h"

#include "battle/battle_end_service.h"
#include "battle_ui/controls/kbm_input_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/displays/weapon_select_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_stage.h"
#include "combat/cutscene.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/transform_extensions.h"
#include "missions/frame/countdown.h"
#include "missions/frame/guide.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/squadron_unit.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/player_ship_unit.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<E0M1Controller> registered;

static constexpr const char* wrench = "player_missile_engine_kill";
/// How many times its own speed the freighter has when it leaves.
static constexpr float liftHaste = 25;

void E0M1Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("playerSpawn", playerSpawn);
    f("playerSpawn2", playerSpawn2);
    f("moveObjArea1", moveObjArea1);
    f("moveObjArea2", moveObjArea2);
    f("decoyBtn", decoyBtn);
    f("traderSpawn", traderSpawn);
    f("traderDestination", traderDestination);
    f("traderExit", traderExit);
    f("traderEscapeTimer", traderEscapeTimer);
    f("enemyLeaderSpawn", enemyLeaderSpawn);
    f("besideTrader", besideTrader);
    f("pod", pod);
    f("escapeObjective", escapeObjective);
    f("areaAtkMsl", areaAtkMsl);
}

static PlayerCommand& command() { return PlayerCommand::current(); }

static bool isPickerOpen() {
    auto* picker = WeaponSelectUIController::instance();
    return picker && picker->isOverlayVisible();
}

void E0M1Controller::onStart() {
    // The order of the mission's friends matters: the first is the flagship, and watchTraderCome
    // takes the second as the freighter.
    ShipController& ship = replaceFlagship(mission().friendlies.at(0));
    ship.transform().jumpTo(playerSpawn->transform.position(), playerSpawn->transform.rotation());
    // Held until teachMissiles releases it, so no shot can spoil the earlier lessons.
    ship.weaponsOff.hold(*this);
    jette =
        FighterGroupController::spawnStandalonePlayerFighterGroup("interceptor", playerSpawn2->transform.position());
    // Jette cannot be harmed before loseJette releases this hold, which it must do for the
    // missiles to count.
    jette->damageOff.hold(*this);
    command().selectUnit(jette->require<SquadronUnit>());
    toggleBattleMusic(false);
    toggleDrift(false);
}

Routine E0M1Controller::story() {
    co_await lieInWait();
    co_await teachSteering();
    co_await takeCorners();
    co_await lightLamp();
    co_await watchTraderCome();
    co_await teachMissiles();
    // Started before the line is spoken, so that a hit during it counts. In that case the flag is
    // already set below, and the freighter's countdown does not begin at all.
    Routine hit = stopTrader();
    co_await say("4_2");
    // The result is the place of the routine that ended first: 0 is the hit, and anything else
    // means that the freighter's time ran out.
    if (!isTraderStopped && co_await firstOf(hit, traderLifts()) != 0) {
        hit.stop();  // the freighter cannot be held any more
        co_await loseTrader();
        co_return;
    }
    co_await sendSquadron();
    co_await lookAtCargo();
    co_await ambush();
    co_await escape();
}

void E0M1Controller::onBattleDidEnd() {
    // The battle may end in the middle of a scene, which then never gets to clear its gauge and
    // markers. Resetting an empty gauge does no harm.
    laid.reset();
    for (Handle<SceneObject> area : {moveObjArea1, moveObjArea2, escapeObjective}) area->setActive(false);
}

// The ambush is laid.

Routine E0M1Controller::lieInWait() {
    constexpr float roomAroundShip = 5, roomAroundSquadron = 10;
    Cutscene cutscene;
    cutscene.show({{playerInstance()->object(), roomAroundShip}, {playerSpawn2, roomAroundSquadron}});
    cutscene.lookFrom({-17.5f, -25, -5}, {0.6f, -7.6f, -0.8f});
    co_await titleCardDismissed();
    for (const char* line : {"intro_0", "intro_1", "intro_2"}) co_await say(line);
    engine().effects.play("radar_ping", {.position = playerSpawn2->transform.position(), .scale = 12});
    engine().sound.play("Sound/scan_found", {.channel = SoundChannel::Interface});
    for (const char* line : {"intro_3", "intro_4"}) co_await say(line);
}

Routine E0M1Controller::teachSteering() {
    // Both input holds are tied to this scope, so they end with the routine on whatever way it is
    // left.
    Scope lesson;
    if (auto* hands = KBMInputController::instance()) hands->edgePanOff.hold(lesson);
    engine().input.keyboardOff.hold(lesson);
    {
        Cutscene briefing;
        co_await say("1");
        co_await teach({"unit_select"});
    }
    // The lesson is to pick the flagship, so another unit has to be selected first. Otherwise the
    // condition below would be true at once and the guide would have nothing to wait for.
    command().selectUnit(jette->require<SquadronUnit>());
    {
        // The hold covers only this block: the player can select units but not yet send them
        // anywhere.
        Hold still(command().ordersOff);
        co_await Guide::lead("UnitRow", [] { return command().selectedUnit() == command().flagship(); });
    }
    co_await seconds(1);
    std::vector<std::string> lessons{"camera_marker", "camera", "move"};
    if (Constants::isMobilePlatform()) lessons.emplace_back("move_2");
    co_await teach(lessons);
    co_await enterMoveMode();
}

/// The camera must have come to rest before it can hang over the ice.
Routine E0M1Controller::enterMoveMode() {
    while (!command().isInMovementMode()) {
        // One request may come too early, so it is repeated in each frame until the mode is really
        // on.
        command().setMovementMode(true);
        co_await nextFrame();
    }
}

Routine E0M1Controller::takeCorners() {
    constexpr float bothAreSeenFrom = 180;
    if (auto* camera = BattleCameraService::instance()) camera->setCameraPosY(bothAreSeenFrom);
    // Both routines switch their corner on as they start. This has to come before showAmbush,
    // which takes a corner that is not active for one that is already taken.
    Routine first = takeCorner(moveObjArea1), second = takeCorner(moveObjArea2);
    showAmbush();
    co_await allOf(first, second);
    co_await seconds(3);
    // Gives back the orders that takeCorner took from each unit as it arrived.
    for (PlayerUnit* unit : command().units()) unit->ordersOff.release(*this);
}

/// The unit that comes to a corner first has it, and waits there. The other corner is for the other unit, which takes
/// the next order.
Routine E0M1Controller::takeCorner(Handle<SceneObject> corner) {
    constexpr float nearEnough = 20;
    const Vector3 place = corner->transform.position();
    corner->setActive(true);
    PlayerUnit* taker = nullptr;
    // A unit whose orders are held has already taken the other corner. Without this test it could
    // take both, if they lay close together.
    auto isThere = [&](PlayerUnit* unit) {
        return !unit->ordersOff.held() && distance(unit->object().transform.position(), place) < nearEnough;
    };
    while (!taker) {
        co_await nextFrame();
        const auto units = command().units();
        if (auto found = std::ranges::find_if(units, isThere); found != units.end()) taker = *found;
    }
    // The unit is stopped before its orders are held, or it would sail on to its old goal with no
    // way for the player to call it back.
    taker->stop();
    taker->ordersOff.hold(*this);
    // Selects the unit that can still be ordered. When both corners are taken there is none, and
    // the selection stays as it is.
    for (PlayerUnit* unit : command().units())
        if (unit->takesOrders()) command().selectUnit(*unit);
    // showAmbush counts by this state, so the corner must go before it is called.
    corner->setActive(false);
    engine().effects.play("radar_ping", {.position = taker->object().transform.position(), .scale = 8});
    engine().sound.play("Sound/ui_objective_done", {.channel = SoundChannel::Interface});
    showAmbush();
}

void E0M1Controller::showAmbush() {
    constexpr int corners = 2, percentForLamp = 20;
    Objective toDo = primary("objective_1");
    for (Handle<SceneObject> corner : {moveObjArea2, moveObjArea1})
        if (corner->activeSelf()) toDo.places.push_back(corner->transform.position());
    const int taken = corners - int(toDo.places.size());
    toDo.text += " (" + std::to_string(taken) + "/" + std::to_string(corners) + ")";
    presentObjectives({toDo});
    // The corners alone do not fill the gauge: none taken gives 0, as the maximum cuts off the
    // -20, one gives 50 - 20 = 30, and two give 100 - 20 = 80. The last 20 are left for lightLamp.
    showProgress(std::max(0, 100 * taken / corners - percentForLamp));
}

void E0M1Controller::showProgress(int percent) {
    // Made at the first call and used again until lightLamp or the end of the battle drops it. The
    // text gets the whole percentage and the bar a fraction, such as 30 and 0.3.
    if (!laid) laid = std::make_unique<Gauge>();
    laid->show(DefaultsService::getDefaultString("e0m1_ambush_title", {std::to_string(percent)}), float(percent) / 100);
}

Routine E0M1Controller::lightLamp() {
    Hold still(command().ordersOff);
    presentObjectives({primary("objective_1_1", {decoyBtn->transform.position()})});
    showFromAbove(*decoyBtn);
    co_await say("1_1");
    // The lamp appears only after the line has been spoken, so it cannot be lit before the player
    // knows what it is for.
    decoyBtn->setActive(true);
    auto& lamp = decoyBtn->require<OnTapOrLMBListener>();
    lamp.words = getMissionStringRes("objective_1_1");
    co_await lamp.onTapOrLMB;
    lamp.setEnabled(false);
    // Each child is flipped, so those for the unlit lamp go out as those for the lit one appear. A
    // second run would turn it back, but the listener is already off.
    for (SceneObject* part : decoyBtn->children()) part->setActive(!part->activeSelf());
    engine().sound.play("Sound/lamp_lit", {.position = decoyBtn->transform.position()});
    presentObjectives({});
    showProgress(100);
    co_await seconds(3);
    laid.reset();
}

// The freighter.

/// The freighter turns round for the lamp, and creeps on when she is there.
Routine E0M1Controller::watchTraderCome() {
    constexpr float roomAroundHer = 24, roomAroundLamp = 8, creeping = 1.25f, onwards = 50, aside = 10;
    // She is kept out of the instances at first; teachMissiles puts her among the enemies when she
    // may be aimed at.
    trader = ShipSpawnService::spawnUnit(Faction::Neutral, mission().friendlies.at(1), traderSpawn->transform.pose(),
                                         {.addToInstances = false});
    for (Holds* hold : {&trader->sinkingOff, &trader->boundaryOff, &trader->turretsOff}) hold->hold(*this);
    Cutscene cutscene;
    cutscene.show({{trader->object(), roomAroundHer}}, {.isStiff = true});
    cutscene.lookFrom({55, 90, 0}, {-4, -8, 0});
    ShipMovementController& pilot = *trader->movementController();
    pilot.moveTo(traderDestination->transform.position());
    co_await seconds(2);
    co_await say("0");
    // The second order must wait for the end of the first, or it would replace the course to the
    // meeting place.
    co_await until([&pilot] { return !pilot.isMoving(); });
    trader->ship.maxForwardSpeed = creeping;
    const Transform& ship = trader->transform();
    // The goal is 50 ahead and 10 to the right of where she now lies, about 51 away. At creeping
    // speed that keeps her under way for some time, with no further orders.
    pilot.moveTo(ship.position() + ship.forward() * onwards + ship.right() * aside);
    cutscene.show({{trader->object(), roomAroundHer}, {decoyBtn, roomAroundLamp}}, {.isStiff = true});
    cutscene.lookFrom({22, 10, 0}, {0, 2, 0});
    co_await seconds(5);
}

Routine E0M1Controller::teachMissiles() {
    // Everybody may aim at the freighter, but no gun fires by itself yet.
    units().move(*trader, Faction::Enemy);
    command().setTarget(&trader->object());
    command().selectUnit(*command().flagship());
    // The shot has to come from the flagship, so Jette leaves the player's command until
    // sendSquadron brings her back.
    command().removeUnit(jette->require<SquadronUnit>());
    co_await enterMoveMode();
    for (const char* line : {"2", "3"}) co_await say(line);
    co_await Guide::lead("ShootMode", [] { return !command().isInMovementMode(); });
    co_await seconds(1);
    presentObjectives({about(primary("objective_2"), *trader)});
    co_await say("4");
    co_await teach({"missile", "e0m0_shoot"});
    // Starts before the weapons are released, so the first missile already has its damage lowered.
    // It is not awaited, as it goes on until the freighter is stopped.
    reloadWrench();
    playerInstance()->weaponsOff.release(*this);
    co_await chooseWrench();
}

Routine E0M1Controller::chooseWrench() {
    // The player may close the picker with another weapon chosen. He then hears a hint and is led
    // through both steps again. Without a weapon display the lesson is skipped.
    while (WeaponSelectUIController::instance() && !isWrenchChosen()) {
        co_await Guide::lead("WeaponButton", isPickerOpen);
        co_await Guide::lead(std::string("WeaponList=") + wrench, [] { return !isPickerOpen(); });
        if (!isWrenchChosen()) co_await say("4_1");
    }
}

bool E0M1Controller::isWrenchChosen() const {
    const WeaponMagazine* weapon = PlayerWeaponController::current().getCurrentWeapon();
    return weapon && weapon->projectile.prefabName == wrench;
}

/// The missile called wrench only turns engines off, and the player gets more of them until one has hit.
Routine E0M1Controller::reloadWrench() {
    constexpr double interval = 2;
    for (auto& weapons = PlayerWeaponController::current(); !isTraderStopped; co_await seconds(interval)) {
        auto magazine = std::ranges::find(weapons.magazines, wrench,
                                          [](const WeaponMagazine& it) { return it.projectile.prefabName; });
        if (magazine == weapons.magazines.end()) co_return;
        // Equal bounds make the damage exactly 1. It must not be 0, since traderIsHit only counts
        // blows that do some damage.
        magazine->projectile.minDamage = magazine->projectile.maxDamage = 1;
        // The refill takes in all weapons, but happens only when this magazine is empty. The look
        // is repeated every two seconds, so there can be a short wait for the next missile.
        if (magazine->currentAmmoCount <= 0) weapons.refillAllWeapons();
    }
}

Routine E0M1Controller::traderIsHit(Number exceptBy) {
    // The subscription writes to a local variable, so it must not outlive this routine; the scope
    // ends it.
    Scope ears;
    bool isHit = false;
    trader->onDamageReceived.subscribe(ears, [&isHit, exceptBy](const ShipDamageResult& blow) {
        // Once true it stays true, so a later blow that does not count cannot undo it. With
        // exceptBy at 0 the sender is not looked at, and anybody's hit will do.
        isHit |= blow.damageValue > 0 && (!exceptBy || blow.sourceId != exceptBy);
    });
    co_await until([&isHit] { return isHit; });
}

/// One hit is enough to stop the freighter. Whoever is quick hits her while the others still talk.
Routine E0M1Controller::stopTrader() {
    co_await traderIsHit();
    // This flag ends reloadWrench at its next look, and lets story pass over the countdown if the
    // hit came early.
    isTraderStopped = true;
    for (ArmorSector& side : trader->armorController()->sectors) trader->armorController()->applyDamage(side, 1, true);
    trader->movementController()->cancelMove(false);
    if (auto* engines = trader->thrusterController()) engines->playDecelerationEffects(1);
    engine().effects.play("emp_stunned", {.on = trader->object()});
}

/// The freighter has a minute after she has understood.
Routine E0M1Controller::traderLifts() {
    co_await say("5_1");
    if (auto* engines = trader->thrusterController()) engines->playAccelerationEffects();
    // Not awaited: the clock below starts at once and runs while the line is spoken.
    say("objective_2_1");
    Countdown countdown(getMissionStringRes("trader_escape_title"), traderEscapeTimer, Countdown::Shown::Bar);
    co_await countdown.reaches(0);
}

void E0M1Controller::sendTraderAway() {
    ShipMovementController& pilot = *trader->movementController();
    // watchTraderCome has lowered her top speed to 1.25, so the factor of 25 brings it to about
    // 31. The acceleration grows alike, or she would take long to reach it.
    pilot.forwardSpeedFactor = pilot.forwardAccelFactor = liftHaste;
    ShipArrival::moveToExitSequence(*trader, traderExit->transform.position(), true);
}

Routine E0M1Controller::loseTrader() {
    sendTraderAway();
    presentObjectives({});
    co_await seconds(5);
    co_await say("trader_escape_confirm");
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
}

Routine E0M1Controller::sendSquadron() {
    co_await seconds(1);
    co_await say("5");
    co_await teach({"armor"});
    co_await say("6");
    // Jette was taken out in teachMissiles and has to be back before the attack lesson, which
    // needs a squadron to send.
    command().addUnit(jette->require<SquadronUnit>());
    co_await teach({"attack"});
    // She counts as an enemy only for the attack, and is neutral again as soon as the hit has
    // come.
    trader->setFaction(Faction::Enemy);
    presentObjectives({about(primary("objective_3"), *trader)});
    // Hits by the flagship do not count here, so the player has to send the squadron. If there is
    // no flagship, the 0 lets any hit pass.
    co_await traderIsHit(playerInstance() ? playerInstance()->object().number() : 0);
    trader->setFaction(Faction::Neutral);
    jette->require<SquadronUnit>().go({besideTrader->transform.position()});
    presentObjectives({});
    co_await seconds(1);
}

Routine E0M1Controller::lookAtCargo() {
    Cutscene cutscene;
    cutscene.show({{trader->object(), 12}});
    cutscene.lookFrom({14, 60, 0}, {0, 1.5f, 0});
    Conversation talk(mission().initialScenarioPath);
    co_await talk.play();
}

// The ambush: somebody else answers the lamp.

Routine E0M1Controller::ambush() {
    command().setMovementMode(false);
    toggleBattleMusic(true);
    // Begins its waits now and runs beside the scene, so part of the first pause passes while the
    // camera is on the leader.
    sendOthers();
    {
        Cutscene cutscene;
        // The leader is the last of the mission's enemies. sendOthers leaves out this same entry,
        // so both must change together.
        vaal = ShipSpawnService::spawnUnit(Faction::Enemy, mission().enemies.back(), enemyLeaderSpawn->transform.pose(),
                                           {});
        Routine arrival =
            ShipArrival::animateShipSpawn(*vaal, enemyLeaderSpawn->transform.position(), {.duration = 4, .delay = 0});
        cutscene.show({{vaal->object(), 18}}, {.isStiff = true});
        cutscene.lookFrom({6, 35, 0}, {2, 6, 0});
        co_await arrival;
        cutscene.show({{vaal->object(), 13}}, {.isStiff = true});
        cutscene.lookFrom({9, 200, 0}, {0, 4, 0});
        co_await say("10");
        co_await loseJette(cutscene);
    }
    // She may be gone by the end of the scene, and the handle is then empty.
    if (!vaal) co_return;
    // She gets her own will only now, so that she does not wander off or open fire while the
    // cameras are on her.
    vaal->setNpcEnabled(*this, true);
    spare(vaal);  // she has yet to send her bill
}

/// The enemies' missiles are all for Jette. The last one gets her, if no other has.
Routine E0M1Controller::loseJette(Handle<Cutscene> cutscene) {
    constexpr double longest = 10, othersLeave = 2, shownFor = 3;
    if (!vaal || !jette || !jette->leaderFighter()) co_return;
    jette->damageOff.release(*this);
    Handle<ShipController> craft = jette->leaderFighter()->unit();
    // Renewed at each look below as long as the craft exists. It thus keeps the last known place
    // for the pod, even when the craft itself is gone.
    Vector3 place = craft->transform().position();
    const Vector3 way = place - vaal->transform().position();
    cutscene->show({{craft->object(), 13}}, {.isStiff = true});
    // The camera turns with the line from the leader to Jette, 25 degrees off it: a bearing of 90
    // gives 115.
    cutscene->lookFrom({56, toAngles(looking(way)).y + 25, 0}, {0, -3, 0});
    Routine fire = fireAtJette(craft);
    say("7");
    auto isLost = [&] {
        if (craft) place = craft->transform().position();
        // No missile left is not enough, since the first ones may be gone before the last is
        // launched. The launching must be over as well.
        const bool isSpent = !fire.running() && std::ranges::none_of(salvo, [](auto& it) { return bool(it); });
        return !craft || craft->isDeadOrDestroyed() || isSpent;
    };
    co_await firstOf(until(isLost), seconds(longest));
    // Whether the wait ended by a miss or by the time limit, a craft that is still there takes its
    // full hit points as damage. The story goes on with the pod in either case.
    if (craft) craft->onPureDamageReceived(craft->ship.getMaxHp());

    // The others of Jette's squadron leave her place to her lamp, and pass no camera that is close to it.
    if (jette && playerInstance()) jette->guard(playerInstance()->object());
    if (auto* alerts = AlertUIController::instance()) alerts->dismissAllAvatarAlerts();
    pod->transform.setPosition(place);
    pod->setActive(true);
    cutscene->show({{pod, 15}}, {.isStiff = true});
    co_await seconds(othersLeave);
    cutscene->show({{pod, 4}}, {.isStiff = true});
    cutscene->lookFrom({20, 30, 0}, {0, 4, 0});
    co_await seconds(shownFor);
}

Routine E0M1Controller::fireAtJette(Handle<ShipController> craft) {
    constexpr double interval = 0.3;
    // Both handles are tested again after each pause, as either ship may be gone by then. A pause
    // follows the last missile too, so three of them keep the routine running for 0.9 seconds.
    for (int left = Random::whole(3, 6); left > 0 && craft && vaal; --left) {
        MissileLaunch launch = aimedBy(*vaal);
        launch.targetTransform = craft->object();
        salvo.emplace_back(WeaponSpawnController::current().spawnProjectile(std::move(launch)));
        co_await seconds(interval);
    }
}

/// A missile from one of the enemy's tubes.
MissileLaunch E0M1Controller::aimedBy(const ShipController& enemy) {
    // A ship without tubes fires from its own place, since there would be nothing to pick from.
    // The launch has no target yet; the caller adds a unit to follow or a point to hit.
    const Pose tube =
        (enemy.shotSpawns().empty() ? enemy.object() : *Random::pick(enemy.shotSpawns())).transform.pose();
    return {.projectile = areaAtkMsl, .owner = MissileOwner(enemy), .from = tube.position, .heading = tube.rotation};
}

/// The other enemies are on their way when their leader comes.
Routine E0M1Controller::sendOthers() {
    constexpr double interval = 20;
    // A copy, because ambush still takes its leader from the end of the mission's own list. The
    // pause comes before each landing, so the ships come after 20, 40 and 60 seconds and so on.
    std::vector<Ship> others = mission().enemies;
    others.pop_back();
    for (const Ship& record : others) {
        co_await seconds(interval);
        land(Faction::Enemy, {record}, placesIn(enemyShipSpawns));
    }
}

Routine E0M1Controller::escape() {
    constexpr float untilReady = 2;
    if (PlayerUnit* flagship = command().flagship()) command().selectUnit(*flagship);
    // This call and the next two do not wait: the freighter leaves, the voices speak and the
    // shells fall while the player is already on his way.
    sendTraderAway();
    callOut();
    shellTheIce();
    presentObjectives({primary("objective_4", {escapeObjective->transform.position()})});
    co_await playerEnters(*escapeObjective);
    presentObjectives({});
    // The way out opens only once he has reached the marked place; before that, escaping is not
    // offered as a victory.
    BattleEndService::enableEscapeAsVictory();
    if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->setDurationSeconds(untilReady);
    co_await Guide::lead("EscapeAsVictory", &BattleStage::isOver);
}

Routine E0M1Controller::callOut() {
    // The two lines have a routine of their own so that the second can wait for the first without
    // holding up the escape.
    co_await say("8");
    co_await say("9");
}

/// The Mews fire around the player, and wide enough to hit somebody who sails into it.
Routine E0M1Controller::shellTheIce() {
    constexpr float aside = 50, blast = 24, shortestPause = 0.6f, longestPause = 1.6f;
    for (;;) {
        // The pause stands at the top so that the continue below passes through it too. At the end
        // of the loop it would be skipped, and the routine would spin without giving way to the
        // game.
        co_await seconds(Random::real(shortestPause, longestPause));
        // Asked for anew in each round, since ships land and sink between two shots.
        const auto enemies = units().activeEnemyShips();
        if (enemies.empty() || !playerInstance()) continue;
        MissileLaunch launch = aimedBy(*Random::pick(enemies));
        launch.targetPoint = TransformExtensions::getRandomPointAround(playerInstance()->transform(), aside);
        // The launch carries its own copy of the missile, so the wider blast does not reach
        // areaAtkMsl or the salvo at Jette.
        launch.projectile.explosionRadius = blast;
        launch.showsCursor = true;
        WeaponSpawnController::current().spawnProjectile(std::move(launch));
    }
}
