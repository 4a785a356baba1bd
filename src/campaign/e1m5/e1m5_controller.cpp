#include "campaign/e1m5/e1m5_controller.h"

#include <algorithm>

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/field/pickup_spawn_controller.h"
#include "battle_ui/clock_texts.h"
#include "battle_ui/dialogue/conversation.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "missions/frame/countdown.h"
#include "npc/npc_weapon_controller.h"
#include "ships/damage.h"
#include "ships/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_spawn_service.h"
#include "ships/ship_subsystems_controller.h"

static const RegisterComponent<E1M5Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m5";
static constexpr float roomAroundVip = 7.5f, roomAroundFlagship = 5;

void E1M5Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("vipShip", vipShip);
    f("vipSpawn", vipSpawn);
    f("vipEscape", vipEscape);
    f("enemyLeaderSpawn", enemyLeaderSpawn);
    f("vipRepairTime", vipRepairTime);
    f("snipingInterval", snipingInterval);
    f("detectionRadius", detectionRadius);
    f("vipRepairIndicator", vipRepairIndicator);
    f("worldMarker", worldMarker);
}

void E1M5Controller::onStart() {
    constexpr size_t mostOnNormal = 2;
    if (auto* music = BackgroundMusicService::instance()) music->ignoreIntensity = true;
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(false);
    if (isNormalDifficulty() && mission().enemies.size() > mostOnNormal) mission().enemies.resize(mostOnNormal);
}

// The story. Whatever happens, it is lost with her.

Routine E1M5Controller::story() {
    Routine protecting = protect();
    co_await until([&] { return !protecting.running() || isVipLost(); });
    if (!isVipLost()) co_return;
    protecting.stop();
    presentObjectives({});
    co_await announce("vip_death", 3);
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
    if (auto* music = BackgroundMusicService::instance()) music->stopCurrentMusic();
    {
        Conversation talk(scenario);
        co_await talk.play("25");
    }
    mission().objective = MissionObjective::DestroyShipsOnly;
    BattleEndService::checkBattleDidEnd({.mainObjectiveSuccess = true, .endImmediately = true});
}

/// With one engine, which is easily broken.
Routine E1M5Controller::arrive() {
    Ship record = *vipShip;
    record.display.name = getMissionStringRes("title_vip_transport");
    const Vector3 place = vipSpawn->transform.position();
    reader = ShipSpawnService::spawnUnit(Faction::Friendly, record, {.position = place}, {});
    {
        Cutscene cutscene;
        if (playerInstance())
            cutscene.show({{reader->object(), roomAroundVip}, {playerInstance()->object(), roomAroundFlagship, 0.75f}});
        bool hasLanded = false;
        ShipArrival::animateShipSpawn(*reader, place, {.duration = 9, .delay = 0}, [&hasLanded] { hasLanded = true; });
        co_await until([&hasLanded] { return hasLanded; });
    }
    reader->setNpcEnabled(*this, false);
    co_await say("1");
    Conversation talk(scenario);
    co_await talk.play("6");
}

/// They come as friends, and the first of them fires.
Routine E1M5Controller::strike() {
    constexpr double flightSeconds = 7.5, aimSeconds = 2, missileSeconds = 3;
    std::vector<Pose> places{{.position = enemyLeaderSpawn->transform.position()}};
    std::ranges::copy(placesIn(enemyShipSpawns), std::back_inserter(places));
    for (ShipController* unit : ShipSpawnService::spawnUnits(Faction::Enemy, mission().enemies, places, {})) {
        unit->toggleAllShipBehaviors(*this, false);
        ShipArrival::animateShipSpawn(*unit, unit->transform().position(), {.duration = flightSeconds, .delay = 0});
        snuffers.push_back(*unit);
        disguise(*unit, true);
    }
    {
        Cutscene cutscene;
        std::vector<BattleCameraService::CutsceneTarget> all{{reader->object(), roomAroundVip}};
        for (auto unit : snuffers) all.push_back({unit->object(), roomAroundVip});
        cutscene.show(all);
        co_await seconds(flightSeconds);
        cutscene.show({{snuffers.front()->object(), roomAroundFlagship}, {reader->object(), roomAroundFlagship}});
        co_await seconds(aimSeconds);
        snipe();
        co_await seconds(missileSeconds);
        const Vector3 place = reader->transform().position();
        engine().effects.play("explosion_1", {.position = place});
        cutscene.shake(0.5f, 100, 1.5f);
        if (auto* rooms = reader->subsystemsController())
            rooms->applySubsystemDamages({{SubsystemType::Engines, rooms->of(SubsystemType::Engines).max}});
    }
    co_await say("2");
    Conversation talk(scenario);
    co_await talk.play("17");
}

/// Each fires once at her, however far she is.
void E1M5Controller::snipe() {
    for (auto unit : snuffers) {
        auto* weapons = unit ? unit->get<NPCWeaponController>() : nullptr;
        if (!weapons || !reader) continue;
        weapons->ignoreWeaponRanges = true;
        if (!weapons->selectedWeapon()) weapons->selectCurrentWeapon();
        weapons->fireCurrentWeaponAt(reader->transform().position());
    }
}

Routine E1M5Controller::repair() {
    constexpr float roomAroundSniper = 10;
    constexpr double lookAtSniper = 2.5;
    co_await say("3");
    {
        Cutscene cutscene;
        if (snuffers.front()) cutscene.show({{snuffers.front()->object(), roomAroundSniper}});
        co_await say("6");
        co_await seconds(lookAtSniper);
    }
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Battle);
    Handle<SceneObject> sign = scene().instantiate(vipRepairIndicator, {.parent = &reader->object()});
    Routine shots = every(*this, snipingInterval, [this] { snipe(); });
    after(*this, 0, [this] { say("4"); });
    Countdown countdown(getMissionStringRes("title_vip_repair"), vipRepairTime);
    for (; countdown.secondsLeft() > 0; co_await seconds(1)) {
        Objective protect = protectVip();
        protect.text += " (" + ClockTexts::formatSecondsToDisplay(countdown.secondsLeft()) + ")";
        presentObjectives({protect});
    }
    shots.stop();
    if (sign) sign->destroy();
    if (auto* rooms = reader->subsystemsController())
        rooms->applySubsystemDamages({{SubsystemType::Engines, -rooms->of(SubsystemType::Engines).max}});
    Conversation talk(scenario);
    co_await talk.play("21");
}

/// Nobody aims at a friend, and nobody hurts him.
void E1M5Controller::disguise(ShipController& unit, bool isDisguised) {
    PlayerCommand::current().setExcluded(unit.object(), isDisguised);
    unit.damageOff.set(*this, isDisguised);
}

void E1M5Controller::seeThroughDisguises() {
    const ShipController* ship = playerInstance();
    for (auto unit : snuffers)
        if (unit && ship)
            disguise(*unit, distance(unit->transform().position(), ship->transform().position()) > detectionRadius);
}

/// In whatever order: she has to be across, and they have to be gone.
Routine E1M5Controller::escape() {
    constexpr float hurry = 10;
    if (auto* music = BackgroundMusicService::instance()) music->playMusic(BattleMusicMode::Intense);
    if (auto* supplies = PickupSpawnController::instance()) supplies->setEnabled(true);
    for (auto unit : snuffers)
        if (unit) unit->toggleAllShipBehaviors(*this, true);
    every(*this, 1. / 6, [this] { seeThroughDisguises(); });
    presentObjectives({protectVip(), primary("objective_2")});
    scene().instantiate(worldMarker, {.parent = &reader->object()});
    ShipArrival::moveToExitSequence(*reader, vipEscape->transform.position(), true, [this] { vipDidEscape = true; });
    say("8");
    co_await until([this] { return vipDidEscape || !hasEnemies(); });
    if (!vipDidEscape) {
        for (BuffType stat : {BuffType::ForwardSpeed, BuffType::RotateSpeed})
            reader->buffController()->applyBuff(stat, hurry, BuffUpdateMethod::Multiply);
        presentObjectives({protectVip()});
        co_await until([this] { return vipDidEscape; });
    }
    say("9");
    if (hasEnemies()) presentObjectives({primary("objective_2")});
    co_await until([this] { return !hasEnemies(); });
    presentObjectives({});
}
