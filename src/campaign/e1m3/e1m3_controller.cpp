/*
 * Runs the mission as a chain of routines: a craft arrives, the player steers it to the wrecks
 * while looters come, the flagship takes the recorder, and then the platforms turn hostile and
 * have to be endured until a countdown ends. The handle craft links the first half: story watches
 * it beside the search and ends the mission in defeat if it is lost. Once the craft is sent home
 * its loss no longer matters. The list of platforms, filled in onStart, links the second half:
 * wakeDrones changes their side, holdOut sets them to work and stopDrones ends the fight.
 */
#include "campaign/e1m3/e1m3_controller.h"

#include <ranges>

#include "battle/battle_end_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/mission_config_service.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/clock_texts.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/battle_chatter_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "engine/effects/lasting_effect.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "missions/frame/countdown.h"
#include "missions/frame/speaker_shots.h"
#include "npc/npc_movement_controller.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/npc_ship_carrier_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/player_ship_unit.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E1M3Controller> registered;

void E1M3Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("reconShip", reconShip);
    f("friendlyShipSpawn", friendlyShipSpawn);
    f("friendlyShipEscape", friendlyShipEscape);
    f("wreckageSites", wreckageSites);
    f("looters", looters);
    f("wreckageSearchTime", wreckageSearchTime);
    f("droneDeactivateTime", droneDeactivateTime);
    f("objectivePickup", objectivePickup);
    f("dronePlatforms", dronePlatforms);
    f("dronePlatformSpawns", dronePlatformSpawns);
}

/// The platforms have slept for nine years, and nobody has told them whose side they are on now.
void E1M3Controller::onStart() {
    stopInCutscenes();
    constexpr float longerOnHard = 1.5f;
    // Changed once, before holdOut builds its countdown from it: 60 seconds become 90. The time
    // for searching a wreck stays the same.
    if (!isNormalDifficulty()) droneDeactivateTime *= longerOnHard;
    toggleSupplies(false);
    toggleBattleMusic(false);
    const auto records = MissionDifficultyService::applyToEnemies(dronePlatforms, mission().difficulty);
    for (ShipController* unit :
         ShipSpawnService::spawnUnits(Faction::Enemy, records, placesIn(dronePlatformSpawns), {})) {
        // They are spawned as enemies but count as friends until wakeDrones turns them back. This
        // also keeps them out of sendLootersAway, which goes through all enemy units.
        unit->setFaction(Faction::Friendly);
        // The hold is in the name of this controller, and holdOut lifts it in the same name.
        unit->toggleAllShipBehaviors(*this, false);
        platforms.push_back(*unit);
    }
}

// The story. It is over when the craft is lost before it has left.

Routine E1M3Controller::story() {
    co_await welcomeRecon();
    Routine searching = findRecorder();
    // The search runs as a routine of its own, so that the story can watch the craft at the same
    // time and need not ask after it at each step.
    co_await until([this, searching] { return !searching.running() || isReconLost(); });
    if (isReconLost()) {
        // The search would otherwise go on waiting for a craft that is gone, and its steps use the
        // craft without asking.
        searching.stop();
        presentObjectives({});
        co_await say("recon_team_death");
        BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false});
        co_return;
    }
    // Not awaited: the craft leaves while the platforms wake up.
    sendReconHome();
    co_await wakeDrones();
    co_await holdOut();
    {
        constexpr float roomAroundLily = 15;
        Cutscene cutscene;
        clearStage();
        if (playerInstance()) cutscene.show({wholeShip(*playerInstance(), roomAroundLily)}, {.isStiff = true});
        cutscene.lookFrom({16, 40, 0}, {0, 1, 0});
        Conversation talk(mission().initialScenarioPath);
        co_await talk.play("14");
    }
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
}

// True as well when the craft no longer exists because it has left, so after sendReconHome has
// begun this no longer means a defeat.
bool E1M3Controller::isReconLost() const { return !craft || craft->isDeadOrDestroyed(); }

void E1M3Controller::command(bool isPlayers) {
    // The craft must exist here; findRecorder makes sure of that before its first call.
    PlayerShipUnit& unit = PlayerShipUnit::of(*craft);
    unit.isLent = isPlayers;
    if (isPlayers) return PlayerCommand::current().addUnit(unit);
    // Orders and selection are cleared while the unit is still under the player's command, so that
    // neither outlives its removal.
    unit.stop();
    unit.setSelected(false);
    PlayerCommand::current().removeUnit(unit);
}

void E1M3Controller::answer() { engine().sound.play("Sound/comms_open", {.channel = SoundChannel::Interface}); }

Routine E1M3Controller::welcomeRecon() {
    constexpr float roomAroundCraft = 7.5f, roomAroundFlagship = 5;
    const Vector3 place = friendlyShipSpawn->transform.position();
    craft = ShipSpawnService::spawnUnit(Faction::Friendly, *reconShip, {.position = place}, {});
    craft->grabberOff.hold(*this);
    Routine arrival = ShipArrival::animateShipSpawn(*craft, place, {.duration = 10, .delay = 0});
    answer();
    co_await say("1");
    Cutscene cutscene;
    if (playerInstance())
        cutscene.show({{craft->object(), roomAroundCraft}, {playerInstance()->object(), roomAroundFlagship, 0.75f}});
    // The film lasts as long as the arrival, even when the spoken line is shorter. Loss of the
    // craft ends it, too.
    co_await until([this, arrival] { return !arrival.running() || isReconLost(); });
}

/// Two wrecks, and wherever the search begins, the recorder is in the other one.
Routine E1M3Controller::findRecorder() {
    if (isReconLost()) co_return;
    command(true);
    BattleChatterService::play({ChatterInfo::Speaker::FighterGroup, ChatterInfo::Situation::UnitSelect});
    for (const char* line : {"2", "3", "4"}) co_await say(line);
    wreckageSites->setActive(true);
    // Each round uses up one site, and the recorder counts as found when none is left. With two
    // sites the first search fails and the second succeeds, in whatever order the player goes.
    while (!wreckageSites->children().empty()) {
        showWreckages();
        sendLooters();
        Handle<SceneObject> found;
        co_await until([this, &found] {
            // The loop does not stop at the first hit: if the craft reaches two sites at once, the
            // later one in the list is taken.
            for (SceneObject* site : wreckageSites->children())
                if (craft && Area(*site).isReachedBy(*craft)) found = *site;
            return bool(found);
        });
        // The position is copied because the site is destroyed next. That happens before the
        // search, which shows the list of wrecks again and should no longer name this one.
        const Vector3 place = found->transform.position();
        found->destroy();
        co_await search(place);
        const bool isFound = wreckageSites->children().empty();
        if (isFound) sendLootersAway();
        co_await say(isFound ? "recon_team_search_success" : "recon_team_search_fail");
    }
    co_await takeRecorder();
}

/// The looters come from beyond the wrecks, so that the craft meets them on its way. Most of them keep its escort busy.
void E1M3Controller::sendLooters() {
    const Vector3 wreck = wreckageSites->children().front()->transform.position();
    std::vector<Pose> places = placesIn(enemyShipSpawns);
    // Nearest first, measured from the first wreck that is left. There has to be one, which the
    // loop in findRecorder ensures.
    std::ranges::sort(places, {}, [wreck](const Pose& place) { return distance(place.position, wreck); });
    const std::vector<ShipController*> all = land(Faction::Enemy, looters, places);
    // Half of those that came, rounded down, go for the craft: of 5 looters 2 do, and a single one
    // does not.
    for (ShipController* looter : all | std::views::take(all.size() / 2))
        NPCMovementController::order(*looter, {.playerPriority = 0, .ship = craft});
    // The exchange returns the old value while it sets the new one, so the first group gets its
    // own line and later groups the other.
    say(std::exchange(didSendLooters, true) ? "looters_again" : "looters");
}

/// There is nothing left to loot, and nobody shall fight while the recorder plays.
void E1M3Controller::sendLootersAway() {
    for (ShipController* looter : units().units(Faction::Enemy)) {
        standDown(*looter);
        ShipArrival::leaveAtOnce(*looter);
    }
}

void E1M3Controller::showWreckages() {
    std::vector<Objective> objectives;
    for (SceneObject* site : wreckageSites->children()) {
        Objective wreck = primary("objective_wreckage", {site->transform.position()});
        // The site's name in the scene is shown to the player, so renaming a site changes the
        // objective.
        wreck.text += " " + site->name;
        objectives.push_back(wreck);
    }
    objectives.push_back(about(primary("objective_3"), *craft));
    presentObjectives(objectives);
}

/// The craft lies over the wreck meanwhile, and takes no orders.
Routine E1M3Controller::search(Vector3 wreck) {
    constexpr double approach = 5;
    command(false);
    craft->movementController()->cancelMove(false);
    answer();
    showWreckages();
    {
        // Owns both the hold on the steering and the glide, so both end with this block, before
        // the craft is handed back to the player.
        Scope searching;
        craft->steeringOff.hold(searching);
        const Vector3 start = craft->transform().position();
        // Not awaited: the glide takes the first 5 seconds of the countdown. The curve starts and
        // ends gently and is half way to the wreck at half time.
        over(searching, approach, [this, start, wreck](float part) {
            if (craft) craft->transform().setPosition(mix(start, wreck, along(Curve::SinusoidalInOut, part)));
        });
        const LastingEffect scan(engine().effects.play("module_hum", {.on = craft->object()}));
        Countdown countdown(getMissionStringRes("title_searching"), wreckageSearchTime);
        say(oneOf("recon_team_search"));
        co_await countdown.reaches(0);
    }
    command(true);
    answer();
}

/// The craft leaves the recorder where it is.
Routine E1M3Controller::takeRecorder() {
    const Vector3 place = craft->transform().position();
    item = scene().instantiate(objectivePickup, {.position = place}).require<PickupController>();
    // The mission goes on only when the item is picked up, so it must not be destroyed before.
    item->damageOff.hold(*this);
    presentObjectives({primary("objective_4", {place})});
    co_await item->onPickupConsumed;
    presentObjectives({});
    MissionConfigService::instance()->destroySpawnedProjectiles();
    Cutscene cutscene;
    if (playerInstance() && craft)
        cutscene.show({{playerInstance()->object(), 14}, {craft->object(), 7, 0.5f}}, {.isStiff = true});
    cutscene.lookFrom({14, 65, 0}, {0, 1, 0});
    restHelpers(cutscene);
    Conversation talk(mission().initialScenarioPath);
    co_await talk.play("4");
}

/// The drones wake up while the craft is on its way. The Commodore comes home all the same.
Routine E1M3Controller::sendReconHome() {
    command(false);
    // From here on the craft cannot be shot down on its way out.
    craft->damageOff.hold(*this);
    ShipArrival::moveToExitSequence(*craft, friendlyShipEscape->transform.position(), true);
    co_await until([this] { return isReconLost(); });
    // The message belongs to a craft that has gone from the scene; one that is dead but still
    // there gets none.
    if (!craft) say("6");
}

/// One of the platforms is seen to open, and what comes out of it.
Routine E1M3Controller::wakeDrones() {
    constexpr float roomAroundPlatform = 25;
    constexpr double looking = 2.5, launching = 3, following = 5;
    // The platforms change sides here but stay idle, because the hold from onStart lasts until
    // holdOut.
    for (Handle<ShipController> platform : platforms)
        if (platform) platform->setFaction(Faction::Enemy);
    if (platforms.empty() || !platforms.front()) co_return;
    Handle<ShipController> first = platforms.front();
    Cutscene cutscene;
    cutscene.show({{first->object(), roomAroundPlatform}}, {.isStiff = true});
    cutscene.lookFrom({35, 175, -5}, {-2.5f, 7.5f, 0});
    co_await seconds(looking);
    // Time has passed since the platform was chosen, so it is asked for again. Without a carrier
    // or a squadron the film runs on with the camera at rest.
    auto* carrier = first ? first->get<NPCShipCarrierController>() : nullptr;
    Handle<FighterGroupController> drones = carrier ? carrier->launchRandomSquadron() : nullptr;
    co_await seconds(launching);
    co_await over(cutscene, following, [first, drones, &cutscene](float part) {
        auto* camera = BattleCameraService::instance();
        FighterController* leader = drones ? drones->leaderFighter() : nullptr;
        if (!camera || !leader || !first) return;
        // The leader's last value falls from 1.1 to 0.1 while the platform's stays at 0.1, so the
        // leader rules the picture at first and both are equal at the end. Half way it is 0.6,
        // with a pitch of 50.
        camera->setupCutsceneTargets({{leader->object(), 3.5f, 1.1f - part}, {first->object(), 1, 0.1f}});
        cutscene.lookFrom({std::lerp(25.f, 75.f, part), 0, 0});
    });
}

Routine E1M3Controller::holdOut() {
    PlayerCommand::current().setMovementMode(false);
    co_await presentRedAlert();
    toggleSupplies(true);
    toggleBattleMusic(true);
    for (Handle<ShipController> platform : platforms)
        if (platform) platform->toggleAllShipBehaviors(*this, true);
    say("5");
    {
        Countdown countdown(getMissionStringRes("title_deactivate_drones"), droneDeactivateTime,
                            Countdown::Shown::BarAlone);
        presentObjectives(defence(countdown.secondsLeft()));
        for (; countdown.secondsLeft() > 0; co_await nextFrame()) {
            if (auto* list = ObjectiveUIController::instance()) list->setData(defence(countdown.secondsLeft()), false);
            // With the field empty the next wave comes early and shortens the wait. sendWave
            // stands last because it acts: it is called only when the time allows it, and time is
            // taken off only if somebody came. As more than the price must be left, a wave alone
            // cannot bring the countdown to zero: at a price of 20, 60 seconds become 40, while at
            // 20 no wave is sent.
            if (!units().hasActiveEnemyShips() && countdown.secondsLeft() > wavePrice && sendWave())
                countdown.change(-wavePrice);
        }
    }
    sealVictory();
    presentObjectives({});
    stopDrones();
    constexpr double longest = 10;
    // The mission goes on after 10 seconds even if the line is not finished.
    co_await say("7").orAfter(longest);
}

std::vector<Objective> E1M3Controller::defence(float secondsLeft) const {
    Objective hold = primary("objective_5");
    // The time is part of the text, which is why holdOut builds this list anew for each frame.
    hold.text += " (" + ClockTexts::formatSecondsLeft(secondsLeft) + ")";
    return {hold, primary("objective_6"), secondary("objective_7")};
}

/// Sends a wave, and says whether anybody has come. The first wave comes without a word.
bool E1M3Controller::sendWave() {
    std::vector<Pose> places = placesIn(enemyShipSpawns);
    // Shuffled so that waves do not keep coming from the same places.
    Random::shuffle(places);
    const std::vector<ShipController*> wave = land(Faction::Enemy, mission().enemies, places);
    // Tells holdOut that nobody came, so that no time is taken off. It also leaves didSendWave
    // unset, and the next wave still counts as the first.
    if (wave.empty()) return false;
    PlayerTarget::offer(*wave.front());
    if (std::exchange(didSendWave, true)) say("drone_reinforcements");
    return true;
}

/// Drones that are still coming down turn back: where they would land, nobody could make way for them.
void E1M3Controller::stopDrones() {
    for (ShipController* unit : units().units(Faction::Enemy)) {
        const auto* arrival = unit->get<ShipArrival>();
        // Only a unit that has an arrival and has not landed once is sent away; the others stay
        // where they are and cease to act.
        if (arrival && arrival->landings == 0) ShipArrival::leaveAtOnce(*unit);
        else unit->toggleAllShipBehaviors(*this, false);
    }
    // Fighter groups have a switch of their own, so they are stopped separately from the ships.
    if (auto* squadrons = FighterGroups::instance())
        for (FighterGroupController* group : squadrons->of(Faction::Enemy)) group->behaviorsOff.hold(*this);
}
