#include "campaign/e1m5/e1m5_controller.h"

#include <algorithm>

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle_ui/clock_texts.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "combat/player_command.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/effects/lasting_effect.h"
#include "engine/engine.h"
#include "missions/frame/countdown.h"
#include "missions/frame/speaker_shots.h"
#include "npc/npc_movement_controller.h"
#include "npc/npc_weapon_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"

static const RegisterComponent<E1M5Controller> registered;

/// Room around the two ships, so that their whole hulls are in the picture.
static constexpr float roomAroundReader = 22, roomAroundFlagship = 13;

void E1M5Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("vipShip", vipShip);
    f("vipSpawn", vipSpawn);
    f("vipEscape", vipEscape);
    f("harbour", harbour);
    f("moored", moored);
    f("floes", floes);
    f("enemyLeaderSpawn", enemyLeaderSpawn);
    f("vipRepairTime", vipRepairTime);
    f("snipingInterval", snipingInterval);
    f("detectionRadius", detectionRadius);
    f("vipRepairIndicator", vipRepairIndicator);
    f("enemyDetector", enemyDetector);
    f("worldMarker", worldMarker);
}

void E1M5Controller::onStart() {
    constexpr size_t snuffersOnNormal = 2;
    if (auto* music = BackgroundMusicService::instance()) music->ignoreIntensity = true;
    toggleDrift(false);
    if (isNormalDifficulty()) mission().enemies.resize(snuffersOnNormal);
}

// The story. Whatever happens, the mission is lost with the Reader.

Routine E1M5Controller::story() {
    Routine protecting = protect();
    co_await until([&] { return !protecting.running() || isVipLost(); });
    if (!isVipLost()) co_return;
    protecting.stop();
    presentObjectives({});
    co_await say("vip_death");
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = false, .endImmediately = true});
}

bool E1M5Controller::isVipLost() const { return !vipDidEscape && (!reader || reader->isDeadOrDestroyed()); }

Objective E1M5Controller::protectVip() const { return about(primary("objective_1"), *reader); }

bool E1M5Controller::hasEnemies() const {
    return std::ranges::any_of(snuffers, [](auto unit) { return unit && !unit->isDeadOrDestroyed(); });
}

Routine E1M5Controller::protect() {
    co_await arrive();
    co_await strike();
    co_await repair();
    co_await escape();
    toggleBattleMusic(false);
    {
        // The Reader's voice comes from the harbour now, and all of its windows are lit.
        constexpr float roomAroundHarbour = 85;
        Cutscene cutscene;
        floes->setActive(false);
        moored->setActive(true);
        cutscene.show({{harbour, roomAroundHarbour}}, {.isStiff = true});
        cutscene.lookFrom({12, 40, 0}, {0, 1, 0});
        Conversation talk(mission().initialScenarioPath);
        co_await talk.play("25");
    }
    mission().objective = MissionObjective::DestroyShipsOnly;
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
}

Routine E1M5Controller::converse(std::string from) {
    toggleBattleMusic(false);
    Cutscene cutscene;
    reader->damageOff.hold(cutscene);
    Conversation talk(mission().initialScenarioPath);
    SpeakerShots shots{{"holt", {{reader->object(), roomAroundReader}}}};
    if (playerInstance()) shots["lily"] = {wholeShip(*playerInstance(), roomAroundFlagship)};
    showSpeakers(talk, cutscene, shots);
    co_await talk.play(from);
}

/// Shows the Reader, and the player's ship that has to bring her home.
void E1M5Controller::showBoth(Cutscene& cutscene) const {
    if (playerInstance())
        cutscene.show({{reader->object(), roomAroundReader}, {playerInstance()->object(), roomAroundFlagship}});
}

/// The player has the Reader in his picture as long as he aims at nobody.
void E1M5Controller::onFrame(float) {
    auto* camera = BattleCameraService::instance();
    if (!camera || !reader || vipDidEscape || PlayerCommand::current().target()) return;
    camera->setupPlayerAndTarget(&reader->object(), false);
}

/// The Reader comes with one engine, which the first blow breaks.
Routine E1M5Controller::arrive() {
    Ship record = *vipShip;
    record.display.name = getMissionStringRes("title_vip_transport");
    const Vector3 place = vipSpawn->transform.position();
    reader = ShipSpawnService::spawnUnit(Faction::Friendly, record, {.position = place}, {});
    reader->grabberOff.hold(*this);
    {
        Cutscene cutscene;
        showBoth(cutscene);
        bool hasLanded = false;
        ShipArrival::animateShipSpawn(*reader, place, {.duration = 9, .delay = 0}, [&hasLanded] { hasLanded = true; });
        co_await until([&hasLanded] { return hasLanded; });
    }
    reader->setNpcEnabled(*this, false);
    co_await say("1");
    co_await converse("6");
}

/// The enemies come as friends, and their leader fires.
Routine E1M5Controller::strike() {
    constexpr double flightSeconds = 7.5, longestWait = 10, lookAtHit = 2;
    constexpr float roomAroundVip = 7.5f, roomAroundVictim = 18;
    std::vector<Pose> places{{.position = enemyLeaderSpawn->transform.position()}};
    std::ranges::copy(placesIn(enemyShipSpawns), std::back_inserter(places));
    for (ShipController* unit : ShipSpawnService::spawnUnits(Faction::Enemy, mission().enemies, places, {})) {
        unit->toggleAllShipBehaviors(*this, false);
        ShipArrival::animateShipSpawn(*unit, unit->transform().position(), {.duration = flightSeconds, .delay = 0});
        // The disguised ships load, although nobody has told them to fight yet.
        if (auto* gunner = unit->get<NPCWeaponController>()) gunner->setupWeaponPrefabs();
        snuffers.push_back(*unit);
        unit->setDisguised(true);
    }
    {
        Cutscene cutscene;
        // Good guns would shoot down the one missile that everything waits for.
        if (playerInstance()) playerInstance()->turretsOff.hold(cutscene);
        std::vector<BattleCameraService::CutsceneTarget> all{{reader->object(), roomAroundVip}};
        for (auto unit : snuffers) all.push_back({unit->object(), roomAroundVip});
        cutscene.show(all);
        co_await seconds(flightSeconds);
        cutscene.show({{snuffers.front()->object(), roomAroundVictim}, {reader->object(), roomAroundVictim}});
        snipe(snuffers.front());
        co_await firstOf(reader->onDamageReceived, seconds(longestWait));
        engine().effects.play("explosion_1", {.position = reader->transform().position()});
        cutscene.shake(0.5f, 100, 1.5f);
        breakEngine(true);
        co_await seconds(lookAtHit);
        co_await say("2");
    }
    co_await converse("17");
}

/// Nobody mends the engine before it is time.
void E1M5Controller::breakEngine(bool isBroken) {
    auto* rooms = reader->subsystemsController();
    if (!rooms) return;
    rooms->repairOff.set(*this, isBroken);
    const float most = rooms->of(SubsystemType::Engines).max;
    rooms->applySubsystemDamages({{SubsystemType::Engines, isBroken ? most : -most}});
}

/// The unit fires once at the Reader, however far she is.
void E1M5Controller::snipe(Handle<ShipController> unit) {
    auto* weapons = unit ? unit->get<NPCWeaponController>() : nullptr;
    if (!weapons || !reader) return;
    weapons->ignoreWeaponRanges = true;
    weapons->selectCurrentWeapon();
    weapons->fireCurrentWeaponAt(reader->transform().position());
}

/// A salvo comes from one side, and then from the other, both at the same flank: whoever stands before the Reader sees
/// whose turn it is, and has the time to sail across.
Routine E1M5Controller::snipeInTurn() {
    constexpr int salvo = 7;
    constexpr double breath = 6;
    for (size_t turn = 0;; ++turn) {
        const Handle<ShipController> gunner = snuffers[turn % snuffers.size()];
        pointAt({gunner});
        co_await seconds(breath);
        for (int shot = 0; shot < salvo; ++shot) {
            snipe(gunner);
            co_await seconds(snipingInterval);
        }
    }
}

Routine E1M5Controller::repair() {
    {
        Cutscene cutscene;
        showBoth(cutscene);
        co_await say("3");
    }
    co_await showSniper();
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Battle);
    Handle<SceneObject> sign = scene().instantiate(vipRepairIndicator, {.parent = &reader->object()});
    LastingEffect sparks(engine().effects.play("repair_sparks", {.on = reader->object(), .extent = reader->extent()}));
    std::optional<Hold> wide;  // so that the player sees whose turn it is
    if (auto* camera = BattleCameraService::instance()) wide.emplace(camera->wideView);
    Routine shots = snipeInTurn();
    Routine worries = exchange("4", "5");
    Countdown countdown(getMissionStringRes("title_vip_repair"), vipRepairTime);
    presentObjectives({protectVip()});
    for (; countdown.secondsLeft() > 0; co_await nextFrame()) {
        Objective protect = protectVip();
        protect.text += " (" + ClockTexts::formatSecondsToDisplay(countdown.secondsLeft()) + ")";
        if (auto* list = ObjectiveUIController::instance()) list->setData({protect}, false);
    }
    wide.reset();
    shots.stop();
    worries.stop();
    if (sign) sign->destroy();
    sparks = {};
    breakEngine(false);
    co_await converse("21");
}

/// The sniper is seen from below, and then the camera climbs over him.
Routine E1M5Controller::showSniper() {
    constexpr float room = 17, lowest = -25, highest = 25;
    constexpr double climbing = 5.5;
    Cutscene cutscene;
    if (snuffers.front()) cutscene.show({{snuffers.front()->object(), room}});
    cutscene.lookFrom({lowest, 0, 0}, {(highest - lowest) / float(climbing), 0, 0});
    say("6");
    co_await seconds(climbing);
}

/// Two lines, one after the other.
Routine E1M5Controller::exchange(std::string first, std::string second) {
    co_await say(first);
    co_await say(second);
}

/// The arrows are not fooled by disguises.
void E1M5Controller::pointAt(const std::vector<Handle<ShipController>>& units) {
    auto* pointers = EnemyShipPointerController::instance();
    if (pointers && pointers->pointOnlyAt(units)) pointers->flickerAllIndicators();
}

/// An enemy who is far from the player looks like a friend.
void E1M5Controller::seeThroughDisguises() {
    const ShipController* ship = playerInstance();
    if (!ship) return;
    std::erase_if(snuffers, [](auto unit) { return !unit || unit->isDeadOrDestroyed(); });
    for (auto unit : snuffers)
        unit->setDisguised(distance(unit->transform().position(), ship->transform().position()) > detectionRadius);
    pointAt(snuffers);
    std::vector<Objective> rows;
    if (!vipDidEscape) rows.push_back(protectVip());
    if (!snuffers.empty()) rows.push_back(primary("objective_2"));
    if (auto* list = ObjectiveUIController::instance()) list->setData(rows, false);
}

/// The enemies leave the player alone for the Reader.
void E1M5Controller::hunt() {
    for (auto unit : snuffers) {
        if (!unit) continue;
        unit->toggleAllShipBehaviors(*this, true);
        NPCMovementController::order(*unit, {.playerPriority = 0, .ship = reader});
    }
}

/// The Reader has to be across, and the enemies have to be gone, in whatever order.
Routine E1M5Controller::escape() {
    constexpr float hurry = 10;
    constexpr int framesBetweenLooks = 10;
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Intense);
    toggleSupplies(true);
    hunt();
    Scope looking;
    every(looking, framesBetweenLooks * Clock::frameSeconds, [this] { seeThroughDisguises(); });
    if (playerInstance())
        scene().instantiate(enemyDetector, {.parent = &playerInstance()->object()}).require<RingRenderer>().radius =
            detectionRadius;
    presentObjectives({protectVip(), primary("objective_2")});
    scene().instantiate(worldMarker, {.parent = &reader->object()});
    ShipArrival::moveToExitSequence(*reader, vipEscape->transform.position(), true, [this] { vipDidEscape = true; });
    Routine offers = exchange("8", "10");
    co_await until([this] { return vipDidEscape || !hasEnemies(); });
    if (!vipDidEscape) {
        strengthen(*reader, {{BuffType::ForwardSpeed, hurry}, {BuffType::RotateSpeed, hurry}});
        co_await until([this] { return vipDidEscape; });
    }
    offers.stop();
    const Wait thanks = say("9");
    co_await until([this] { return !hasEnemies(); });
    sealVictory();
    co_await thanks;
    looking.end();
    presentObjectives({});
}
