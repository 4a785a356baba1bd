#include "campaign/e1m6/e1m6_controller.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/field/obstacle_spawn_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/results/results_ui_controller.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "missions/frame/countdown.h"
#include "ships/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/projectile_controller.h"
#include "weapons/weapon_spawn_controller.h"

static const RegisterComponent<E1M6Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m6";

/// One of so many lines that are called so.
static std::string anyOf(const std::string& line, int count) {
    return line + "_" + std::to_string(Random::whole(1, count + 1));
}

void E1M6Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("bossSpawn", bossSpawn);
    f("shuttle", shuttle);
    f("shuttleWay", shuttleWay);
    f("cutsceneMine", cutsceneMine);
    f("nukeCountdown", nukeCountdown);
    f("nuke", nuke);
    f("antiEscapeMissile", antiEscapeMissile);
    f("repairPickup", repairPickup);
}

/// The story needs the loss of the player's ship. Three boats leave it, whatever ship it is.
void E1M6Controller::onStart() {
    if (auto* music = BackgroundMusicService::instance()) music->ignoreIntensity = true;
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(false);
    if (auto* end = BattleEndService::instance()) end->flagshipLossOff.hold(*this);
    if (ShipController* ship = playerInstance()) {
        ship->ship.escapePodChance = 1;
        ship->ship.escapePodCount = 3;
    }
}

float E1M6Controller::bossPart() const { return maxim ? maxim->currentHitPoints() / maxim->ship.getMaxHp() : 0; }

bool E1M6Controller::isPlayerLost() const { return !playerInstance() || playerInstance()->isDeadOrDestroyed(); }

// The story.

Routine E1M6Controller::story() {
    co_await meet();
    Routine fighting = fight();
    co_await until([this] { return isPlayerLost(); });
    fighting.stop();
    co_await endMission();
}

static std::vector<BattleCameraService::CutsceneTarget> shotOf(const ShipController* one, const ShipController* other,
                                                               float room) {
    std::vector<BattleCameraService::CutsceneTarget> targets;
    for (const ShipController* unit : {one, other})
        if (unit) targets.push_back({unit->object(), room});
    return targets;
}

/// The player may send a boat instead of going himself. It does not end well.
Routine E1M6Controller::meet() {
    constexpr double landing = 7.5, looking = 3;
    co_await titleCardDismissed();
    Cutscene cutscene;
    {
        Conversation talk(scenario);
        co_await talk.play();
    }
    spawnEnemies();
    cutscene.show({{maxim->object(), 30}});
    ShipArrival::animateShipSpawn(*maxim, bossSpawn->transform.position(), {.duration = landing, .delay = 0});
    co_await seconds(landing);
    cutscene.show({{maxim->object(), 15}});
    co_await seconds(looking);
    {
        Conversation talk(scenario);
        co_await talk.play("3");
    }
    cutscene.show(shotOf(maxim.get(), playerInstance(), 5));
    bool isBoatSent = false;
    {
        Conversation talk(scenario);
        talk.canSkip = false;
        co_await talk.play("11");
        isBoatSent = talk.passed("15.1");
    }
    if (isBoatSent) co_await sendTheBoat();
    cutscene.show(shotOf(maxim.get(), playerInstance(), 5));
    if (isBoatSent) {
        co_await say("4");
        co_await say("3");
        co_await say("maxim_taunt_intro_1");
    } else {
        co_await say("5");
    }
}

/// He, and one who comes with him. The last of the mission's enemies comes later.
void E1M6Controller::spawnEnemies() {
    const std::vector<Ship>& records = mission().enemies;
    maxim =
        ShipSpawnService::spawnUnit(Faction::Enemy, records.at(0), {.position = bossSpawn->transform.position()}, {});
    enemies = {maxim};
    if (records.size() > 1)
        enemies.push_back(ShipSpawnService::spawnUnit(Faction::Enemy, records[1], placesIn(enemyShipSpawns).at(0), {}));
    for (auto unit : enemies) {
        unit->setFaction(Faction::Neutral);
        unit->toggleAllShipBehaviors(*this, false);
    }
}

Routine E1M6Controller::sendTheBoat() {
    constexpr double crossing = 12;
    constexpr float room = 10, nearMine = 0.7f;
    Cutscene cutscene;
    const Vector3 start = maxim->transform().position() + Vector3(0, -20, 0), end = cutsceneMine->transform.position();
    shuttle->transform.setPosition(start);
    shuttle->transform.lookAt(end);
    shuttle->setActive(true);
    cutsceneMine->setActive(true);
    cutscene.show({{shuttle, room}, {cutsceneMine, room / 2}});
    say("1");
    bool isWarned = false;
    co_await over(*this, crossing, [&, start, end](float part) {
        shuttle->transform.setPosition(mix(start, end, part));
        if (part > nearMine && !std::exchange(isWarned, true)) say("2");
    });
    engine().effects.play("mine_blast", {.position = end});
    engine().sound.play("Sound/mine_explosion_1", {.position = end});
    cutscene.shake(0.5f, 100, 1.5f);
    shuttle->destroy();
    cutsceneMine->destroy();
    co_await seconds(2);
}

// The fight.

Routine E1M6Controller::fight() {
    constexpr float hurt = 0.99f, leaking = 0.35f, decided = 0.3f, immune = 0.1f;
    say("6");
    co_await presentRedAlert();
    if (auto* music = BackgroundMusicService::instance()) music->ignoreIntensity = false;
    if (auto* rocks = ObstacleSpawnController::instance()) rocks->setEnabled(true);
    for (auto unit : enemies) {
        if (!unit) continue;
        unit->setFaction(Faction::Enemy);
        unit->toggleAllShipBehaviors(*this, true);
    }
    presentObjectives({primary("objective_1")});
    mission().canEscape = true;
    if (auto* wayOut = EscapeTimerUIController::instance()) {
        wayOut->overrideEscapeButton(*this, [this] { punishEscape(); });
        wayOut->setUIVisible(true);
    }
    // No single hit takes more than it may, and none takes the last tenth.
    every(*this, 0, [this] {
        if (maxim) maxim->damageOff.set(*this, bossPart() <= immune);
    });

    co_await until([this] { return bossPart() < hurt; });
    buffEnemyBoss();
    buffEnemyBossAttack();
    taunt();
    callMars();
    co_await until([this] { return bossPart() < leaking; });
    buffEnemyBossDefense();
    leak();
    co_await until([this] { return bossPart() < decided; });
    co_await dropTheBigOne();
    while (true) co_await nextFrame();
}

static void strengthen(ShipController& unit, std::initializer_list<std::pair<BuffType, float>> buffs) {
    for (auto [stat, factor] : buffs) unit.buffController()->applyBuff(stat, factor, BuffUpdateMethod::Multiply);
}

/// The stronger the player's hull has become, the harder he hits.
void E1M6Controller::buffEnemyBoss() {
    constexpr float half = 0.5f;
    const Ship& ship = playerInstance()->ship;
    const Ship* usual = Ship::named(ship.prefabName);
    const float match = std::max(1.f, usual ? half * ship.getMaxHp() / usual->maxHitPoints : 1);
    strengthen(*maxim, {{BuffType::ApRegen, 5},
                        {BuffType::WeaponSpeed, 2},
                        {BuffType::WeaponDamage, match},
                        {BuffType::TurretDamage, match}});
    say("maxim_taunt_intro_2");
}

void E1M6Controller::buffEnemyBossDefense() {
    strengthen(*maxim, {{BuffType::ArmorDmgResist, 3.5f},
                        {BuffType::BaseDamageReceived, 0.1f},
                        {BuffType::CollisionDamageReceived, 0.01f}});
}

Routine E1M6Controller::buffEnemyBossAttack() {
    constexpr double patience = 120;
    co_await seconds(patience);
    if (!maxim || isPlayerLost()) co_return;
    say("maxim_taunt_intro_3");
    strengthen(*maxim, {{BuffType::TurretDamage, 1.5f},
                        {BuffType::TurretAccuracy, 1.5f},
                        {BuffType::WeaponDamage, 1.5f},
                        {BuffType::WeaponCritChance, 1.5f}});
}

Routine E1M6Controller::taunt() {
    constexpr double interval = 25;
    for (bool isLow = false; maxim && !isPlayerLost(); isLow = bossPart() < 0.5f) {
        co_await seconds(interval);
        if (!isPlayerLost()) say(isLow ? anyOf("maxim_low_hp", 3) : anyOf("maxim_taunt", 4));
    }
}

Routine E1M6Controller::callMars() {
    constexpr float lowDamage = 0.75f;
    co_await until([this] { return bossPart() < lowDamage; });
    for (ShipController* unit : land(Faction::Enemy, {mission().enemies.back()}, placesIn(enemyShipSpawns)))
        enemies.push_back(*unit);
    say("enemy_reinforcement");
}

/// From a quarter of his hull on he loses what can mend the player's.
Routine E1M6Controller::leak() {
    constexpr float leaking = 0.25f;
    constexpr double interval = 12;
    while (maxim && !isPlayerLost()) {
        if (bossPart() < leaking) scene().instantiate(repairPickup, {.position = maxim->transform().position()});
        co_await seconds(interval);
    }
}

Routine E1M6Controller::dropTheBigOne() {
    constexpr float height = 250;
    constexpr double latest = 20;
    {
        Cutscene cutscene;
        cutscene.show(shotOf(maxim.get(), nullptr, 15));
        co_await say("7");
        co_await say("8");
    }
    {
        Countdown countdown(getMissionStringRes("nuke_incoming"), nukeCountdown);
        co_await countdown.reaches(0);
    }
    say("9");
    const Vector3 from = playerInstance()->transform().position() + Vector3(0, height, 0);
    WeaponSpawnController::current().spawnProjectile({.projectile = nuke,
                                                      .owner = MissileOwner(Faction::Enemy, object().number()),
                                                      .from = from,
                                                      .heading = looking({0, -1, 0.01f}),
                                                      .targetTransform = playerInstance()->object()});
    // Somebody may have shot it down. It makes no difference.
    co_await seconds(latest);
    if (!isPlayerLost()) {
        playerInstance()->damageOff.clear();
        playerInstance()->setHitPoints(0);
    }
}

/// He has been promised one night.
void E1M6Controller::punishEscape() {
    if (!maxim || clock().gameSeconds < nextEscapePunish || isPlayerLost()) return;
    nextEscapePunish = clock().gameSeconds + antiEscapeMissile.reloadTime;
    say(anyOf("maxim_taunt_escape", 3));
    const Vector3 from = maxim->transform().position(), way = playerInstance()->transform().position() - from;
    WeaponSpawnController::current().spawnProjectile({.projectile = antiEscapeMissile,
                                                      .owner = MissileOwner(Faction::Enemy, maxim->object().number()),
                                                      .from = from + normalized(way) * 20.f,
                                                      .heading = looking(way),
                                                      .targetTransform = playerInstance()->object()});
}

// What comes after.

Routine E1M6Controller::endMission() {
    constexpr double explosion = 6;
    co_await seconds(explosion);
    presentObjectives({});
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->playMusic(BattleMusicMode::Ambience);
    }
    for (auto unit : enemies)
        if (unit) unit->toggleAllShipBehaviors(*this, false);
    {
        Conversation talk(scenario);
        co_await talk.play("20");
    }
    if (auto* results = ResultsUIController::instance()) results->victoryTitleText = "title_mission_over";
    BattleStateService::instance()->notifyGameDidEnd(BattleEndReason::PlayerObjectiveSuccess);
}
