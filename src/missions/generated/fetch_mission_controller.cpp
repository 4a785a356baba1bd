/*
 * Runs a search among wrecks for one hidden thing, which is then either kept or brought to a
 * stranded boat. Set-up picks the boat, the thing, the real wreck and the trap, and hands the
 * wrecks to FetchScan; story then runs the briefing, the search, the delivery and the thanks.
 * Between them the thing travels by events: a hold drops it, watch marks it, and whoever picks it
 * up either sets isAboard, on which the story waits, or becomes the next hold to be opened. Once
 * isOver is set, these events no longer change the objectives.
 */
#include "missions/generated/fetch_mission_controller.h"

#include "battle/field/pickup_controller.h"
#include "battle/field/ship_loot_drop_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/battle_environment_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "engine/math/random.h"
#include "missions/frame/countdown.h"
#include "missions/frame/enemy_waves.h"
#include "missions/generated/fetch_scan.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<FetchMissionController> registered;

using Outlaws::Modifier;

/// How far behind the wreck the ships of an ambush land, and with how much room around each.
static constexpr float ambushDistance = 25, ambushRoom = 7.5f;
/// How near to the family's boat the part must come.
static constexpr float deliveryRadius = 45;

void FetchMissionController::fields(Fields& f) {
    GeneratedMissionController::fields(f);
    f("itemPiles", itemPiles);
    f("civilianOptions", civilianOptions);
    f("enableCivilian", enableCivilian);
    f("fetchItem", fetchItem);
    f("fetchLifeSupportTimerSeconds", fetchLifeSupportTimerSeconds);
    f("bonusPerSecond", bonusPerSecond);
    f("ambushChance", ambushChance);
    f("maxAmbushEnemyCount", maxAmbushEnemyCount);
    f("initialEnemySpawnDelay", initialEnemySpawnDelay);
    f("thiefMarker", thiefMarker);
}

// Only the air time and the pay are scaled from what the map says, 300 seconds to 240 and 100
// credits to 125. The other values are replaced outright, so whatever the map gives for them has
// no effect once this has run.
void FetchMissionController::applyDifficultyScaling(const OutlawsMissionControllerData& run) {
    constexpr float ambushChanceOutsideRuns = 0.15f;
    initialEnemySpawnDelay = run.isOneShot() ? 5 : run.isHighRisk() ? 10 : 20;
    if (run.isHighRisk()) {
        fetchLifeSupportTimerSeconds *= 0.8f;
        bonusPerSecond *= 1.25f;
    }
    ambushChance = run.isInRun() ? run.threatPart() : ambushChanceOutsideRuns;
    maxAmbushEnemyCount = 2 + run.isHighRisk() + run.isOneShot();
    // SOS brings a boat for certain and wins over Intel; Intel alone rules it out; with neither it
    // is an even chance.
    enableCivilian = run.has(Modifier::SOS) || (!run.has(Modifier::Intel) && Random::chance(0.5f));
}

// The map.

void FetchMissionController::onCreate() {
    GeneratedMissionController::onCreate();
    auto& waves = require<EnemyWaves>();
    waves.infiniteEnemySpawn = waves.canSpawnEnemyWaves = false;
    setupCivilian();
}

void FetchMissionController::setupCivilian() {
    std::vector<SceneObject*> boats = civilianOptions ? civilianOptions->children() : std::vector<SceneObject*>();
    SceneObject* chosen = enableCivilian && !boats.empty() ? Random::pick(boats) : nullptr;
    for (SceneObject* boat : boats)
        if (boat != chosen) boat->destroy();
    // Without a boat there is nobody to deliver to, so the thing becomes the log, even if the map
    // asked for a part.
    if (!chosen) {
        fetchItem = FetchItemType::Intel;
        return;
    }
    stranded = chosen->require<ShipController>();
    // A boat needs a part, so Intel here means that the map left it open, and one of the two parts
    // is drawn. After this, a stranded boat never goes with Intel.
    if (fetchItem == FetchItemType::Intel)
        fetchItem = Random::chance(0.5f) ? FetchItemType::Engine : FetchItemType::LifeSupport;
}

void FetchMissionController::onStart() {
    if (stranded) {
        // The player is there to help the stranded ship. He must not lose it by a stray missile.
        stranded->damageOff.hold(*this);
        stranded->setFaction(Faction::Neutral);
        units().add(*stranded, Faction::Neutral);
    }
    toggleSupplies(false);
    setupItemPilesObjectives();
}

// Deals out the roles by shuffling a copy of the wrecks: the first is the real one, the second the
// trap, the rest plain. There must be at least two wrecks, or at() throws. The real wreck brings
// enemies by chance, the trap without fail.
void FetchMissionController::setupItemPilesObjectives() {
    for (SceneObject* wreck : itemPiles->children()) wrecks.push_back(wreck->require<ShipController>());
    std::vector<Handle<ShipController>> mixed = wrecks;
    Random::shuffle(mixed);
    ShipController &real = *mixed.at(0), &trap = *mixed.at(1);
    real.object().name = "(Fetch_REAL)" + real.object().name;
    trap.object().name = "(Fetch_TRAP)" + trap.object().name;
    // Every wreck gets ordinary supplies first, the trap included. The real one has to be filled
    // after this loop, or its thing would be overwritten by ammunition or repairs.
    for (Handle<ShipController> wreck : mixed) fill(*wreck, Random::chance(0.5f) ? "pickup_ammo" : "pickup_health");
    hideItemIn(real);
    real.require<ShipLootDropController>().onDropAllItems.subscribe(*this, [this, wreck = Handle(real)] {
        if (!Random::chance(ambushChance)) return;
        spawnEnemyAmbush(*wreck);
        spawnThief(*wreck);
    });
    trap.require<ShipLootDropController>().onDropAllItems.subscribe(
        *this, [this, wreck = Handle(trap), wanted = Handle(real)] {
            spawnEnemyAmbush(*wreck);
            // The new hint is shown just while the real wreck is whole. Once that is open, the
            // objective belongs to the thing itself or to its thief, and must not fall back to the
            // search.
            if (wanted && !wanted->isDeadOrDestroyed()) showSearch("objective_2_sprung");
        });

    auto& scan = require<FetchScan>();
    scan.wrecks = wrecks;
    scan.wanted = real;
    scan.trap = trap;
}

void FetchMissionController::fill(ShipController& wreck, const std::string& pickup) {
    Loot loot;
    loot.items[pickup] = {.chance = 1, .count = 1};
    wreck.require<ShipLootDropController>().setup(loot);
}

// Used for the real wreck and for each thief alike. It replaces what the unit carried and
// subscribes watch to its drops, so the same chain starts again wherever the thing ends up.
void FetchMissionController::hideItemIn(ShipController& unit) {
    fill(unit, "fetch_item_" + nameOf(fetchItem));
    unit.require<ShipLootDropController>().onDropItem.subscribe(*this, &FetchMissionController::watch);
}

// The story.

Routine FetchMissionController::story() {
    // Drawn once and kept, because the family's talk and the closing one are parts of the same
    // scenario.
    scenario = Scenario::anyOf("outlaws_fetch_scenario");
    co_await briefing();
    // Not awaited: the waves get under way beside the search, and the player may find the thing
    // before their lines are spoken.
    sendWaves();
    float secondsLeft = 0;
    if (fetchItem == FetchItemType::LifeSupport) {
        Countdown air(getMissionStringRes("timer_title"), fetchLifeSupportTimerSeconds);
        Routine voices = breatheOut(air);
        // Result 0 means that the delivery came before the air ran out. The voices are stopped
        // either way, so no plea is heard after the outcome is settled.
        const bool isInTime = co_await firstOf(findAndDeliver(), air.reaches(0)) == 0;
        voices.stop();
        if (!isInTime) {
            // Comes before the spoken line, so that a thing found while it plays changes nothing
            // any more.
            endSearch();
            co_await say("life_support_fail");
            enableEscapeAsDefeat(false);
            co_return;
        }
        secondsLeft = air.secondsLeft();
    } else {
        co_await findAndDeliver();
    }
    co_await thank(secondsLeft);
}

Routine FetchMissionController::briefing() {
    Cutscene cutscene;
    hushMusic();
    if (stranded) {
        std::vector<BattleCameraService::CutsceneTarget> both{{stranded->object()}};
        if (playerInstance()) both.push_back({playerInstance()->object(), 5});
        cutscene.show(both);
        co_await seconds(2);
        cutscene.show({{stranded->object(), 10}});
        co_await seconds(2);
        co_await hearFamily();
    }
    co_await seconds(1);
    co_await say(fetchItem == FetchItemType::Engine        ? "msg_1_engines"
                 : fetchItem == FetchItemType::LifeSupport ? "msg_1_life_support"
                                                           : "msg_1");
    // Any of the wrecks may be shown, so the picture gives no clue to the real one.
    if (const Handle<ShipController> wreck = Random::pick(wrecks))
        cutscene.show({{wreck->object(), 10}}, {.isStiff = true});
    co_await say("msg_3");
    showSearch("objective_2");
}

void FetchMissionController::showSearch(const std::string& hint) {
    presentObjectives({primary(stranded ? "objective_1" : "objective_1_intel"), secondary(hint)});
}

/// Each of the conversations with the family tells of both parts, and one line in it names the right one.
Routine FetchMissionController::hearFamily() {
    Conversation talk(scenario);
    const std::string part = fetchItem == FetchItemType::Engine ? "engine" : "life_support";
    // Sends the talk down the branch for the right part: for an engine, block 0 leads to 1_engine
    // and block 4 to 5_engine. Two names are enough, since a family never waits for Intel.
    talk.onContentBlock.subscribe(talk, [part](Scenario::ContentBlock& block) {
        if (block.currentId == "0") block.nextId = "1_" + part;
        if (block.currentId == "4") block.nextId = "5_" + part;
    });
    co_await talk.play();
}

Routine FetchMissionController::sendWaves() {
    constexpr double silence = 2;
    co_await seconds(silence);
    require<FetchScan>().isOffered = true;
    co_await say("msg_2");
    co_await seconds(initialEnemySpawnDelay);
    require<EnemyWaves>().canSpawnEnemyWaves = true;
    co_await say("ambush");
    // This advice is for the search, so it is left out if the thing was found meanwhile.
    if (!isAboard) say("msg_4");
}

Routine FetchMissionController::findAndDeliver() {
    Routine emergency = leaveWrecksToGuns();
    co_await until([this] { return isAboard; });
    emergency.stop();
    // For the log, having it is the end. For a part, the player must still come within 45 units of
    // the boat.
    if (!stranded) co_return;
    say("deliver");
    const Vector3 there = stranded->transform().position();
    presentObjectives({primary("objective_3", {there})});
    co_await playerEnters({there, deliveryRadius});
}

Routine FetchMissionController::leaveWrecksToGuns() {
    // Waits for the total over the player's weapons to reach zero. Wrecks that have turned hostile
    // stay so, even if he finds ammunition later.
    co_await until([] { return PlayerWeaponController::current().currentTotalAmmoCount() == 0; });
    for (Handle<ShipController> wreck : wrecks) {
        if (!wreck) continue;
        wreck->setFaction(Faction::Enemy);
        units().remove(*wreck);  // no wave waits for its end
    }
}

// Called on success and on failure. isOver silences the handlers of the thing, the wrecks are
// emptied, and their ambushes are unsubscribed, so opening one later has no consequences.
void FetchMissionController::endSearch() {
    isOver = true;
    presentObjectives({});
    require<FetchScan>().setEnabled(false);
    for (Handle<ShipController> wreck : wrecks) {
        if (!wreck) continue;
        auto& hold = wreck->require<ShipLootDropController>();
        hold.setup({});
        hold.onDropAllItems.unsubscribe(*this);
    }
}

Routine FetchMissionController::breatheOut(Handle<Countdown> air) {
    for (auto [left, line] : {std::pair{0.8f, "life_support_critical_1"},
                              {0.6f, "life_support_critical_2"},
                              {0.3f, "life_support_critical_3"}}) {
        // The shares are taken of the scaled time: of 300 seconds, the lines come below 240, 180
        // and 90. A countdown that is gone never satisfies the wait.
        co_await until(
            [air, least = left * fetchLifeSupportTimerSeconds] { return air && air->secondsLeft() < least; });
        say(line);
    }
}

Routine FetchMissionController::thank(float secondsLeft) {
    endSearch();
    // With 80.4 seconds left at 100 credits, this is 8040. Things without a time limit come here
    // with 0 seconds and add no reward.
    const int bonus = int(rounded(secondsLeft * bonusPerSecond));
    if (bonus > 0) mission().rewards.emplace_back(ResourceType::MoneyBonus, bonus, 1, true, true);
    // Settled before the closing talk, so the victory does not hang on what happens while it
    // plays.
    sealVictory();
    if (!stranded) co_await say("success_1");
    {
        // Lives in a block of its own, so that the cutscene is over before the player is allowed
        // to leave.
        Cutscene cutscene;
        if (stranded) cutscene.show({{stranded->object(), 25}});
        Conversation talk(scenario);
        co_await talk.play(stranded ? "victory_delivery" : "victory_intel");
    }
    enableEscapeAsVictory(false);
}

// What becomes of the part in the wreck.

void FetchMissionController::spawnEnemyAmbush(const ShipController& wreck) {
    if (mission().enemies.empty()) return;
    const Vector3 here = wreck.transform().position();
    const Vector3 player = playerInstance() ? playerInstance()->transform().position() : Vector3();
    const int count = Random::whole(1, maxAmbushEnemyCount);
    std::vector<Pose> places;
    for (Vector3 place :
         ShipArrival::getSafeSpawnPoints(here + normalized(here - player) * ambushDistance, count, ambushRoom))
        places.push_back({place, {}, {1, 1, 1}});
    std::vector<Ship> records;
    for (int i = 0; i < count; ++i) records.push_back(Random::pick(mission().enemies));
    land(Faction::Enemy, records, places);
    engine().sound.play("Sound/ambush");
    toggleSupplies(true);
    say("ambush");
}

/// The thief comes down right on the part, unless the player has it by then.
void FetchMissionController::spawnThief(const ShipController& wreck) {
    if (mission().enemies.empty()) return;
    ShipSpawnService::spawnUnit(
        Faction::Enemy, Random::pick(mission().enemies), {.position = wreck.transform().position()},
        {.animate = true, .onArrived = [](ShipController& thief) { thief.setNpcEnabled(thief, true); }});
}

void FetchMissionController::watch(PickupController& item) {
    if (isOver) return;
    Objective takeIt = primary("objective_take");
    takeIt.target = item.object();
    presentObjectives({takeIt});
    // Stray fire must not destroy the thing, or the mission could not be finished.
    item.damageOff.hold(*this);
    item.onPickupConsumed.subscribe(*this, &FetchMissionController::onObjectivePickupConsumed);
}

void FetchMissionController::onObjectivePickupConsumed(ShipController& unit) {
    if (isOver) return;
    isAboard = unit.isPlayerOwned();
    if (isAboard) {
        require<FetchScan>().isOffered = false;
        return;
    }
    // The thief now carries the thing in place of his own loot. His end makes him drop it, watch
    // marks it again, and this method runs for whoever takes it next.
    hideItemIn(unit);
    unit.onDestroyed.subscribe(*this, [this, &unit] { throwBack(unit); });
    scene().instantiate(thiefMarker, {.parent = &unit.object()});
    PlayerCommand::current().setTarget(&unit.object());
    presentObjectives({about(primary("objective_thief"), unit)});
    say("stolen");
}

/// Some of the thieves who come by leave again. What the player needs stays on the ice.
void FetchMissionController::throwBack(ShipController& thief) {
    auto& hold = thief.require<ShipLootDropController>();
    // An empty hold means that the thing has already left him, so there is nothing to bring back.
    if (hold.drops().empty()) return;
    const Vector3 place = thief.transform().position();
    // He is moved before the drop, because the thing falls where he is. The height is set to 0 and
    // the place drawn into the field where the player can go.
    thief.transform().setPosition(
        BattleEnvironmentService::instance()->getClosestPointInPlayerMoveField({place.x, 0, place.z}));
    hold.dropAllItems();
}
