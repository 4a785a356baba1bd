/*
 * Runs one mission as a chain of coroutines. story() awaits the stages in order, from the broken
 * rooms and the wrecks through the fight with the Mews to the capture by the cutter, and a choice
 * in the dialogue decides whether resist() comes before the end. The stages share two handles:
 * meetMews fills leader, which the flight depends on, and meetCutter fills cutter, which the later
 * stages dereference without a check. Switches held on *this outlast the stage that sets them,
 * while those held on a local cutscene, Scope or Hold end with that local.
 */
#include "campaign/e0m2/e0m2_controller.h"

#include "abilities/modules/interactive_ability_controller.h"
#include "battle/battle_end_service.h"
#include "battle/field/scattering_hazard_controller.h"
#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_tracking_service.h"
#include "combat/battle_view.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_command.h"
#include "engine/effects/lasting_effect.h"
#include "engine/engine.h"
#include "foundation/effects/verlet_rope.h"
#include "foundation/helpers/transform_extensions.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "missions/frame/countdown.h"
#include "missions/frame/guide.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E0M2Controller> registered;

// The base class adds its own fields first. The handles leader and cutter, the routine flight and
// lastPicture are left out, because the stages fill them while the mission runs.
void E0M2Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("salvageObjective1", salvageObjective1);
    f("salvageObjective2", salvageObjective2);
    f("salvageDroneBtn1", salvageDroneBtn1);
    f("salvageDroneBtn2", salvageDroneBtn2);
    f("mercCutscenePlayerPos", mercCutscenePlayerPos);
    f("antiEscapeMissile", antiEscapeMissile);
    f("combat2TimeLimit", combat2TimeLimit);
}

/// The claw of the player's ship reaches as far as its guns: the plates of whoever they sink are all that mends it.
void E0M2Controller::onStart() {
    constexpr float hullLeft = 0.2f, clawReach = 4;
    // The swap comes first, because the hull, the buff and all later stages concern the new ship.
    // The list needs at least one entry, or at(0) throws.
    ShipController& ship = replaceFlagship(mission().friendlies.at(0));
    // A ship with a maximum of 500 points starts with 100.
    ship.setHitPoints(hullLeft * ship.ship.getMaxHp());
    strengthen(ship, {{BuffType::ItemGrabberRange, clawReach}});
    showModules(false);
    toggleBattleMusic(false);
    toggleDrift(false);
}

// The modules stay hidden from onStart until teachModules shows them. Both calls use *this as the
// key, so the second replaces what the first has set. Without the ability screen nothing happens.
void E0M2Controller::showModules(bool isShown) {
    if (auto* modules = AbilityUIController::instance()) modules->screen.hidden.set(*this, !isShown);
}

Routine E0M2Controller::story() {
    hushMusic();
    co_await mendRooms();
    co_await findWreck();
    co_await wakeDrones();
    co_await meetMews();
    co_await fightMews();
    co_await warmKeel();
    co_await meetCutter();
    // The talk is declared outside the block below, because its record of passed blocks is asked
    // after the cutscene has ended, and because block 16 is played from the same conversation.
    Conversation talk(mission().initialScenarioPath);
    talk.onContentBlock.subscribe(talk, [](const Scenario::ContentBlock& block) {
        // The player has given up, or opened the throttle.
        if (block.currentId == "13.1" || block.currentId == "14") closeChapter();
    });
    {
        // The inner block ends this cutscene before resist() begins, so that the fight is not
        // played inside it.
        Cutscene cutscene;
        showCutter(cutscene);
        co_await talk.play("9");
    }
    const bool isResisting = talk.passed("15");
    if (isResisting) co_await resist();
    // What the cutter does to the player now costs him no grade.
    playerInstance()->damageOff.hold(*this);
    // Both branches come through here. Whoever gave up has not fought, but beTaken still needs
    // both ships at rest.
    ceaseFire();
    if (isResisting) {
        Cutscene cutscene;
        showCutter(cutscene);
        co_await talk.play("16");
    }
    co_await beTaken();
}

// Repairs: the player's ship, and what lies on the ice.

static const ShipSubsystemsController* rooms() {
    // The flagship is looked up anew on each call, so a ship that is replaced or lost is noticed.
    // Null means that there is no ship, or none with subsystems.
    const ShipController* ship = ShipInstanceManager::flagship();
    return ship ? ship->subsystemsController() : nullptr;
}
static bool isCrewAtWork() { return rooms() && rooms()->focused() != SubsystemType::None; }
// Without a ship this is false, not true, so a wait for whole rooms goes on instead of ending by
// accident. One room in any state but Functional is enough to make it false.
static bool areRoomsWhole() {
    return rooms() && std::ranges::all_of(allSubsystems, [](SubsystemType room) {
               return rooms()->state(room) == SubsystemState::Functional;
           });
}

Routine E0M2Controller::mendRooms() {
    constexpr float enough = 999;
    {
        const Handle<ShipSubsystemsController> damaged = playerInstance()->subsystemsController();
        // Repairs are barred while the briefing runs, so the rooms are still broken when the
        // lesson comes. The hold has to end with this block, since the waits below need the crew
        // to mend.
        Hold unmended(damaged->repairOff);
        Cutscene briefing;
        co_await say("1");
        OrderedMap<SubsystemType, float> damages;
        // Every room gets the same 999 points, so none is spared and the wait at the end covers
        // them all.
        for (SubsystemType room : allSubsystems) damages[room] = enough;
        damaged->applySubsystemDamages(damages);
        co_await say("1_1");
        co_await teach({"subsystems"});
    }
    presentObjectives({primary("objective_1")});
    // The guide leaves as soon as the crew starts on a room, or when nothing is left to mend. The
    // stage itself goes on until the last room works.
    co_await Guide::lead("Rooms", [] { return areRoomsWhole() || isCrewAtWork(); });
    co_await until(areRoomsWhole);
}

Routine E0M2Controller::findWreck() {
    constexpr float roomAround = 24;
    constexpr double shownFor = 5;
    presentObjectives({});
    for (const char* line : {"2", "3_1"}) co_await say(line);
    {
        Cutscene cutscene;
        cutscene.show({{salvageObjective1, roomAround}});
        cutscene.lookFrom({24, -25, 0}, {-1.5f, 2.5f, 0});
        // The lines run beside the camera, which turns to the second wreck after five seconds
        // however far the talk has come. Awaiting them at the end keeps the picture for at least
        // ten seconds, and longer if the lines need it.
        Routine lines = nameWrecks();
        co_await seconds(shownFor);
        cutscene.show({{salvageObjective2, roomAround}});
        cutscene.lookFrom({24, 20, 0}, {-1.5f, 2.5f, 0});
        co_await seconds(shownFor);
        co_await lines;
    }
    say("objective_2");
    // Both wrecks are marked under one objective, and coming near either of them completes it.
    Objective search = primary("objective_2");
    for (Handle<SceneObject> wreck : {salvageObjective1, salvageObjective2})
        search.places.push_back(wreck->transform.position());
    presentObjectives({search});
    co_await firstOf(playerEnters(*salvageObjective1), playerEnters(*salvageObjective2));
}

// A routine of its own, so that the two lines follow one another while findWreck counts the
// seconds for the camera.
Routine E0M2Controller::nameWrecks() {
    co_await say("3_2");
    co_await say("3");
}

Routine E0M2Controller::wakeDrones() {
    constexpr float roomAround = 16;
    // Without a ship the distances are measured from the origin, so there is still a nearest wreck
    // to show.
    const Vector3 here = playerInstance() ? playerInstance()->transform().position() : Vector3();
    auto away = [here](Handle<SceneObject> button) { return distance(button->transform.position(), here); };
    // The ship's distance decides: with 30 to the first button and 50 to the second, the first is
    // shown. When both are equally far, min keeps the first.
    const Handle<SceneObject> nearest = std::ranges::min({salvageDroneBtn1, salvageDroneBtn2}, {}, away);
    // Both buttons appear, though the camera and the marker point to the nearest alone. The player
    // may use the other one.
    for (Handle<SceneObject> drones : {salvageDroneBtn1, salvageDroneBtn2}) drones->setActive(true);
    {
        Cutscene cutscene;
        cutscene.show({{nearest->parent(), roomAround}});
        cutscene.lookFrom({20, 60, 0}, {-0.6f, 3, 0});
        for (const char* line : {"4_1", "4_2"}) co_await say(line);
    }
    co_await say("4_3");
    presentObjectives({primary("objective_2"), primary("objective_2_1", {nearest->transform.position()})});
    say("objective_2_1");
    showFromAbove(*nearest);
    // Both offers have to be running before the wait, so that a tap on either button is heard. The
    // first to finish ends the stage.
    Routine first = offerDrones(salvageDroneBtn1), second = offerDrones(salvageDroneBtn2);
    co_await firstOf(first, second);
    // The words are taken from both buttons, because the one that was not tapped still carries its
    // prompt.
    for (Handle<SceneObject> drones : {salvageDroneBtn1, salvageDroneBtn2})
        drones->require<OnTapOrLMBListener>().words.clear();
    if (auto* alerts = AlertUIController::instance()) alerts->dismissQuickAlert();
    presentObjectives({});
    if (playerInstance()) showFromAbove(playerInstance()->object());
}

// Waits for one tap and then ends, so a button yields one group of drones at most. The hidden
// button still gives the place where they appear. They are told to guard the player's ship if
// there is one.
Routine E0M2Controller::offerDrones(Handle<SceneObject> button) {
    auto& sleepers = button->require<OnTapOrLMBListener>();
    sleepers.words = getMissionStringRes("objective_2_1");
    co_await sleepers.onTapOrLMB;
    button->setActive(false);
    FighterGroupController& drones =
        FighterGroupController::spawnStandalonePlayerFighterGroup("basic_drone", button->transform.position());
    if (playerInstance()) drones.guard(playerInstance()->object());
}

// The fight against the Mews, who send their bill.

Routine E0M2Controller::countDown(std::string title, float duration) {
    Countdown countdown(getMissionStringRes(title), duration, Countdown::Shown::Bar);
    co_await countdown.reaches(0);
}

// meetMews starts this without awaiting it, so the lines are spoken while the bar runs down.
Routine E0M2Controller::warn() {
    for (const char* line : {"4_4", "4"}) co_await say(line);
}

/// No gas burns while the player and the Mews talk.
Routine E0M2Controller::meetMews() {
    constexpr float warning = 15;
    engine().sound.play("Sound/ambush", {.volume = 0.5f});
    warn();
    for (Handle<SceneObject> place : {salvageDroneBtn1, salvageDroneBtn2})
        engine().effects.play("radar_ping", {.position = place->transform.position(), .scale = 12});
    co_await countDown("incoming_title", warning);

    const auto mews = ShipSpawnService::spawnUnits(Faction::Enemy, mission().enemies, placesIn(enemyShipSpawns), {});
    for (ShipController* unit : mews) {
        // The Mews are held under the key *this until fightMews lets them go with the same key.
        // Otherwise they would open fire during the talk.
        unit->toggleAllShipBehaviors(*this, false);
        // The arrival is not awaited: its four seconds pass while the camera and the first line go
        // on.
        ShipArrival::animateShipSpawn(*unit, unit->transform().position(), {.duration = 4, .delay = 0});
    }
    // The first enemy record of the mission becomes the leader, so the order of that list matters.
    // An empty list makes at(0) throw.
    leader = *mews.at(0);
    PlayerCommand::current().setMovementMode(false);
    Cutscene cutscene;
    toggleGas(false);
    cutscene.show({{leader->object(), 16}}, {.isStiff = true});
    cutscene.lookFrom({8, 20, 0}, {2, 6, 0});
    co_await say("5_1");
    cutscene.show({{leader->object(), 12}}, {.isStiff = true});
    cutscene.lookFrom({10, 150, 0}, {0, 1.5f, 0});
    Conversation talk(mission().initialScenarioPath);
    co_await talk.play("3");
    // This is awaited while the cutscene above is still open, and showMews opens a second one
    // inside it.
    co_await showMews();
}

/// The camera looks over the player's own ship, and turns from one of the Mews to the other.
Routine E0M2Controller::showMews() {
    constexpr float roomAroundShip = 8;
    if (playerInstance())
        playerInstance()->transform().jumpTo(mercCutscenePlayerPos->transform.position(),
                                             mercCutscenePlayerPos->transform.rotation());
    std::vector<BattleCameraService::CutsceneTarget> all{{playerInstance()->object(), roomAroundShip}};
    for (ShipController* unit : units().units(Faction::Enemy)) all.push_back({unit->object(), 4});
    Cutscene cutscene;
    cutscene.show(all);
    // The camera is set by the heading of the marker, not of the Mews: if the marker faces 90
    // degrees, the view starts at a yaw of 76.
    const float ahead = toAngles(mercCutscenePlayerPos->transform.rotation()).y;
    cutscene.lookFrom({16, ahead - 14, 0}, {0.6f, 2.4f, 0});
    for (const char* line : {"5", "5_2"}) co_await say(line);
}

Routine E0M2Controller::fightMews() {
    co_await teach({"targetting"});
    presentObjectives({primary("objective_3")});
    presentRedAlert();
    for (ShipController* unit : units().units(Faction::Enemy)) unit->toggleAllShipBehaviors(*this, true);
    toggleSupplies(true);
    toggleBattleMusic(true);
    // Kept in a member, because areMewsGone asks whether it still runs. It is set before
    // teachModules starts, which waits on areMewsGone too.
    flight = letLeaderFlee();
    Routine lesson = teachModules();
    // This wait comes before areMewsGone so that the ship is protected at once, and not after the
    // leader's last line.
    co_await until([] { return !units().hasActiveEnemyShips(); });
    // What is left of the player's ship is wanted whole.
    if (playerInstance()) playerInstance()->sinkingOff.hold(*this);
    presentObjectives({});
    co_await areMewsGone();
    // The lesson may outlast the fight, and the next stage must not start its own talk over it.
    co_await lesson;
}

/// The leader of the Mews has the last word when she was the last of them.
Wait E0M2Controller::areMewsGone() {
    return until([this] { return !flight.running() && !units().hasActiveEnemyShips(); });
}

/// The leader of the Mews stops when it costs more than it brings.
Routine E0M2Controller::letLeaderFlee() {
    constexpr float worthIt = 0.6f, haste = 2.5f;
    // With a maximum of 1000 points she leaves below 600. The wait also ends when she is gone
    // altogether, and then the check below returns without her line.
    co_await until([this] { return !leader || leader->currentHitPoints() < worthIt * leader->ship.getMaxHp(); });
    if (!leader || leader->isDeadOrDestroyed()) co_return;
    // Her own steering is switched off before the way out is ordered, so that it does not give her
    // other commands.
    leader->setNpcEnabled(*this, false);
    standDown(*leader);
    leader->movementController()->forwardSpeedFactor = haste;
    // The exit is not awaited, so she speaks while she flies. This routine is over when the line
    // has been said, wherever she is by then.
    ShipArrival::moveToExitSequence(*leader, {}, true);
    co_await say("merc_escape");
}

Routine E0M2Controller::chargeModules() {
    constexpr float untilCharged = 20;
    co_await say("8");
    toggleGas(true);
    say("6");
    co_await countDown("charge_abilities_title", untilCharged);
}

/// The player learns to use modules in the middle of the fight, or after it when that is over sooner: he needs them for
/// what comes then.
Routine E0M2Controller::teachModules() {
    constexpr double shownFor = 2.5;
    // A fight that ends early cuts the charging short, perhaps before chargeModules has brought
    // back the gas. That is why the gas is switched on again below.
    co_await firstOf(chargeModules(), areMewsGone());
    toggleGas(true);
    co_await say("6_1");
    co_await teach({"abilities"});
    showModules(true);
    // The modules are shown before this check, so they appear even when there is no ship left to
    // protect during the guide.
    if (!playerInstance()) co_return;
    Hold unharmed(playerInstance()->damageOff);
    Guide guide("Abilities");
    // Whoever aims with a module is to see how he confirms; and he has slowed the battle.
    co_await firstOf(until([] { return PlayerCommand::current().isAnyAwaitingInteraction(); }),
                     secondsWhile(*this, BattleView::isReadable, shownFor, Timeline::Real));
}

// Pockets that no longer exist are skipped, and a scene without such a hazard is left as it is.
void E0M2Controller::toggleGas(bool isThere) {
    const auto* gas = scene().first<ScatteringHazardController>(Which::All);
    if (!gas) return;
    for (Handle<SceneObject> pocket : gas->hazardInstances())
        if (pocket) pocket->setActive(isThere);
}

// The way home, nearly.

Routine E0M2Controller::warmKeel() {
    constexpr float untilWarm = 20;
    // The guide takes at least 2.5 seconds and the last wait 10 - 2.5 = 7.5 more, so the cutter
    // comes when about half of the twenty seconds are over.
    constexpr double untilSeen = 10, shownFor = 2.5;
    {
        Conversation talk(mission().initialScenarioPath);
        co_await talk.play("8.1");
    }
    BattleEndService::enableEscape();
    // The escape timer gets the same length as the countdown below, so the two agree.
    if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->setDurationSeconds(untilWarm);
    punishEscape(cutter, "ipkf_taunt_escape", antiEscapeMissile);
    presentObjectives({primary("objective_4")});
    const LastingEffect keel(playerInstance() ? engine().effects.play("module_hum", around(*playerInstance())) : 0);
    // This countdown is shown until that of somebody else begins.
    Countdown countdown(getMissionStringRes("charge_cruise_title"), untilWarm, Countdown::Shown::BarAlone);
    {
        Guide guide("Escape");
        co_await secondsWhile(*this, BattleView::isReadable, shownFor);
    }
    say("objective_4");
    co_await seconds(untilSeen - shownFor);
}

/// The cutter has seen the lamp of somebody who flies too heavy.
Routine E0M2Controller::meetCutter() {
    constexpr float distance = 75, firepower = 5, reach = 2.5f;
    ShipController& ship = *playerInstance();
    engine().effects.play("radar_ping", {.position = ship.transform().position(), .scale = 16});
    engine().sound.play("Sound/scan_found", {.channel = SoundChannel::Interface});
    for (const char* line : {"9_4", "9_5"}) co_await say(line);

    const Vector3 place = TransformExtensions::getRandomPointAround(ship.transform(), distance);
    // The cutter is the last record among the friendlies, though she is spawned as an enemy.
    // onStart takes the first one for the player, so the order of the list has to be kept.
    cutter = ShipSpawnService::spawnUnit(Faction::Enemy, mission().friendlies.back(), {.position = place}, {});
    cutter->toggleAllShipBehaviors(*this, false);
    // She cannot be sunk from here on, because the last stages need her.
    cutter->sinkingOff.hold(*this);
    strengthen(*cutter, {{BuffType::TurretDamage, firepower}, {BuffType::TurretRange, reach}});
    Cutscene cutscene;
    // The arrival runs beside the line. Awaiting it afterwards keeps the cutscene open until both
    // are done, whichever takes longer.
    Routine arrival = ShipArrival::animateShipSpawn(*cutter, place, {.duration = 5, .delay = 0});
    cutscene.show({{ship.object(), 10}, {cutter->object(), 16}});
    cutscene.lookFrom({-6, toAngles(looking(place - ship.transform().position())).y, 0}, {2, 3, 0});
    co_await say("9");
    co_await arrival;
}

/// The cutter is seen from near, with the player's ship behind her, wherever she came down. Whoever helps him waits.
void E0M2Controller::showCutter(Cutscene& cutscene) const {
    constexpr float aside = 30, turning = 0.4f;  // so slowly that both are seen however long the player reads
    cutscene.show({{cutter->object(), 14}, {playerInstance()->object(), 6, 0.4f}});
    // The way leads from the cutter to the player, so she stands in front. If its yaw is 100
    // degrees, the camera looks along 130.
    const Vector3 way = playerInstance()->transform().position() - cutter->transform().position();
    cutscene.lookFrom({12, toAngles(looking(way)).y + aside, 0}, {0, turning, 0});
    restHelpers(cutscene);
    // Held on the cutscene and not on *this, so the claw works again when the picture ends and
    // resist() begins.
    playerInstance()->grabberOff.hold(cutscene);
}

/// The fight against the cutter cannot be won, so the hull that it takes costs no grade.
Routine E0M2Controller::resist() {
    constexpr float damageTaken = 0.001f;
    auto isBeaten = [] {
        return playerInstance() && playerInstance()->currentDamageLevel() == PersistentDamageLevel::High;
    };
    // A ship that is already badly damaged does not fight at all, and story() goes straight on to
    // the next talk.
    if (isBeaten()) co_return;
    Scope fight;
    // The hull at the start is copied into the handler. From 300 points down to 180 the story has
    // taken 120. The value is assigned, not added up, so many small hits are not counted twice.
    playerInstance()->onHpUpdated.subscribe(fight, [before = playerInstance()->currentHitPoints()](float now, float) {
        BattleTrackingService::current().session.hullTakenByStory = before - now;
    });
    mission().objective = MissionObjective::DestroyShipsOnly;
    presentObjectives({});
    presentRedAlert();
    toggleDrift(false);
    strengthen(*cutter, {{BuffType::BaseDamageReceived, damageTaken}});
    cutter->toggleAllShipBehaviors(*this, true);
    Routine odds = tellOdds();
    co_await firstOf(until(isBeaten), seconds(combat2TimeLimit));
    // Without this the remaining lines could run into the talk that follows when the player is
    // beaten early.
    odds.stop();
}

/// Tells the player that he cannot win, so that he does not look for what he does wrong.
Routine E0M2Controller::tellOdds() {
    // The first line comes after 4 seconds and is not awaited. The others come no sooner than 20,
    // 36 and 52 seconds into the fight, later by the time the lines take, which fits into the
    // default limit of 90.
    constexpr double callToBattle = 4, between = 16;
    co_await seconds(callToBattle);
    say("10");
    for (const char* line : {"10_1", "10_2", "10_3"}) {
        co_await seconds(between);
        co_await say(line);
    }
}

// Steering, guns and the current move are stopped one by one, since a ship without orders could
// still drift on along its old course. The holds are on *this and are not lifted again here.
void E0M2Controller::ceaseFire() {
    for (ShipController* unit : {playerInstance(), cutter.get()}) {
        unit->setNpcEnabled(*this, false);
        unit->turretsOff.hold(*this);
        unit->movementController()->cancelMove(false);
    }
}

/// The claws and their ropes go with the battle. In the last picture the player's ship is still held.
void E0M2Controller::bindToCutter() {
    constexpr float taut = 0.25f;  // the ship still comes nearer
    // One rope hangs from each of the cutter's shot spawns. Both ends have to be fixed before
    // settle() is called.
    for (Handle<SceneObject> tube : cutter->shotSpawns()) {
        auto& rope = scene().instantiate("grapple_rope", {.parent = tube.get()}).require<VerletRope>();
        rope.start = tube;
        rope.tieTo(playerInstance()->object(), taut);
        rope.settle();
    }
}

/// The cutter throws a claw, and hauls the player's ship in on a rope.
Routine E0M2Controller::beTaken() {
    constexpr float ropeLength = 60;
    constexpr double haulSeconds = 2.5;
    ShipController& ship = *playerInstance();
    Cutscene cutscene;
    clearStage();
    const Vector3 way = cutter->transform().position() - ship.transform().position();
    // The height is dropped, so the cutter is placed level with the ship. With the ship at the
    // origin and the cutter at (30, 40, 40), the way is (30, 0, 40), its direction (0.6, 0, 0.8),
    // and her place (36, 0, 48).
    const Vector3 place = ship.transform().position() + normalized(Vector3(way.x, 0, way.z)) * ropeLength;
    cutter->transform().jumpTo(place, looking(ship.transform().position() - place));
    const std::vector<BattleCameraService::CutsceneTarget> both{{ship.object(), 8}, {cutter->object(), 12}};
    cutscene.show(both);
    cutscene.lookFrom({22, toAngles(looking(way)).y + 60, 0}, {0, -4, 0});
    constexpr const char* kind = "ability_grapple_pull";
    auto& claw = scene().instantiate(kind, {.parent = &cutter->object()}).require<InteractiveAbilityController>();
    // The claw needs its ability before it is fired.
    claw.ability = *RuntimePrefabService::abilityFor(kind);
    claw.fireAt(ship.transform().position());
    co_await seconds(haulSeconds);
    bindToCutter();
    // The shot is kept in a member, so that it survives this routine and its cutscene.
    lastPicture = std::make_unique<Shot>(both);
    co_await endChapter();
}
