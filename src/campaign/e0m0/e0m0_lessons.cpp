// The five parts of the battle that the player plays himself.

#include "battle/background_music_service.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/controls/unit_select_ui_controller.h"
#include "battle_ui/displays/cruise_ui_controller.h"
#include "battle_ui/marks/enemy_ship_pointer_controller.h"
#include "battle_ui/movement_ui_controller.h"
#include "campaign/e0m0/e0m0_controller.h"
#include "campaign/e0m0/long_gun_ui_controller.h"
#include "campaign/e0m0/roaming_units.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_environment_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "engine/drawing/model_renderer.h"
#include "engine/effects/lasting_effect.h"
#include "engine/math/random.h"
#include "foundation/motion/followers.h"
#include "missions/frame/countdown.h"
#include "missions/frame/gauge.h"
#include "missions/frame/guide.h"
#include "npc/npc_movement_controller.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/flight/ship_arrival.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/ship_turrets_manager.h"
#include "weapons/turrets/turret_controller.h"

/// Waits until the camera rests. Before that it glides from a cut-scene to the player's ship.
static Routine cameraRests() {
    co_await until([] { return !BattleCameraService::instance() || !BattleCameraService::instance()->isBlending(); });
}

template <class Unit> static void pointAt(const std::vector<Unit*>& enemies) {
    if (auto* pointers = EnemyShipPointerController::instance()) pointers->pointOnlyAt(enemies);
}

// Seven missiles: the player learns to steer.

/// The guns of the player's ship to starboard are gone, from where the missiles come; the engines hardly work, and the
/// missiles are locked. Whoever does not turn the ship is lost.
Routine E0M0Controller::interceptMissiles() {
    constexpr float firstBlow = 200, crippledSpeed = 0.1f;
    ShipController& frostfall = *playerInstance();
    frostfall.onPureDamageReceived(firstBlow);
    Scope crippled;
    frostfall.weaponsOff.hold(crippled);
    const std::vector<TurretController*> all = frostfall.require<ShipTurretsManager>().currentTurretControllers();
    std::vector<Handle<TurretController>> broken;
    for (size_t slot : {1, 3, 5, 7}) broken.push_back(*all.at(slot));
    for (Handle<TurretController> gun : broken) gun->setEnabled(false);
    LastingEffect fire(
        engine().effects.play("damage_heavy", {.on = frostfall.object(), .scale = 1.5f, .extent = frostfall.extent()}));
    StatBuff engines(frostfall.buffController(), BuffType::ForwardSpeed);
    engines.multiply(crippledSpeed);

    co_await sayWhatIsComing();
    co_await cameraRests();
    presentObjectives({primary("objective_1")});
    co_await learnToSteer();
    presentObjectives({});
    engines = {};
    fire = {};
    co_await say("msg_4");
    for (Handle<TurretController> gun : broken)
        if (gun) gun->setEnabled(true);
}

/// The player has nothing but the ship, the ice, and the way back to the ship.
Routine E0M0Controller::learnToSteer() {
    Scope plain;
    engine().input.keyboardOff.hold(plain);
    for (AnyUIController* controls : std::initializer_list<AnyUIController*>{
             AbilityUIController::instance(), MovementUIController::instance(), CruiseUIController::instance()})
        if (controls) controls->anyScreen().hidden.hold(plain);
    if (auto* units = UnitSelectUIController::instance()) units->rowsOff.hold(plain);
    PlayerCommand::current().setMovementMode(true);
    co_await teach({"e0m1_camera", "e0m1_camera_marker", "e0m1_move"});
    if (auto* radio = BattleChatterService::instance()) radio->setEnabled(true);
    co_await presentRedAlert();
    co_await followMissiles();
}

Routine E0M0Controller::sayWhatIsComing() {
    constexpr float far = 22;
    constexpr double pause = 0.5;
    Handle<SceneObject> frostfall = playerInstance()->object();
    Hold cut(engine().cameras.blendSeconds, 0);
    Cutscene cutscene;
    cutscene.show({{frostfall, far}});
    cutscene.lookFrom({35, 135, 0}, {0.5f, 3.5f, 0});
    cutscene.shake(5, 100, 1.5f);
    engine().sound.play("Sound/hull_hit", {.channel = SoundChannel::Interface});
    engine().sound.play("Sound/subsystem_disabled", {.channel = SoundChannel::Interface, .volume = 0.5f});
    engine().effects.play("explosion_2", {.position = frostfall->transform.position()});
    co_await seconds(pause);
    launchMissiles();
    co_await say("msg_0");
    co_await say("msg_1");
    engine().sound.play("Sound/missile_warning", {.channel = SoundChannel::Interface});
    co_await callOut("objective_1_cta");
    co_await seconds(pause);
    constexpr size_t middle = 2;
    Handle<SceneObject> one = launched[middle] ? &launched[middle]->object() : nullptr;
    cutscene.show({{one, far}});
    co_await say("msg_2");
    co_await seconds(2 * pause);
    cutscene.show({{one, far}, {frostfall, 0, 0.5f}}, {.isStiff = true});
    cutscene.lookFrom({20, 240, 0}, {0.5f, 3.5f, 0});  // over the missiles, at the player's ship
    co_await say("msg_3");
}

/// The seven missiles come side by side, from starboard.
void E0M0Controller::launchMissiles() {
    constexpr int count = 7;
    // One missile is enough to sink the ship, however much the battle forgives.
    constexpr float deadly = 99999, neverEnds = 9999;
    constexpr float away = 250, alongShip = 7.5f, above = 2.5f, armedAfter = 0.9f;
    ShipController& target = *playerInstance();
    const Transform& ship = target.transform();
    for (int i = 0; i < count; ++i) {
        const Vector3 from = ship.position() + ship.right() * away + ship.forward() * (alongShip * float(i)) +
                             ship.up() * (above * float(i));
        Projectile kind = *Projectile::named(missile);
        kind.minArmingDistance = armedAfter * distance(from, ship.position());
        kind.minTurningDistance = kind.evasion = 0;
        kind.minDamage = kind.maxDamage = deadly;
        kind.maxLifeTime = neverEnds;
        kind.explosionRadius = 20;
        kind.maxSpeed = Random::real(5, 7.5f);
        kind.initialSpeed = 0.5f;
        kind.acceleration = 0.25f;
        kind.maxHitPoints = 1;
        const SceneObject& aim = *Random::pick(target.turretSpawns());
        launched.push_back(
            WeaponSpawnController::current().spawnProjectile({.projectile = kind,
                                                              .owner = MissileOwner(Faction::Enemy),
                                                              .from = from,
                                                              .heading = looking(aim.transform.position() - from),
                                                              .targetTransform = aim}));
    }
}

std::vector<ProjectileController*> E0M0Controller::missiles() const {
    std::vector<ProjectileController*> flying;
    for (Handle<ProjectileController> one : launched)
        if (one && !one->isDeadOrDestroyed()) flying.push_back(one.get());
    return flying;
}

/// The camera follows the missiles until the last is shot down. When one comes through, the battle ends, and this with
/// it.
Routine E0M0Controller::followMissiles() {
    constexpr float near = 125, rushes = 50, shownByUnit = 5;
    bool isWarned = false;
    Gauge gauge;
    for (; !missiles().empty(); co_await nextFrame()) {
        const ShipController* frostfall = playerInstance();
        if (!frostfall) continue;
        const SceneObject& first = missiles().front()->object();
        const float away = distance(first.transform.position(), frostfall->transform().position());
        pointAt<ProjectileController>({missiles().front()});
        gauge.show(getMissionStringRes("objective_1_desc") + (away < near ? " <color=bad>" : " ") +
                   std::to_string(std::lround(away * shownByUnit)) + "m");
        if (away < near && !std::exchange(isWarned, true)) {
            engine().sound.play("Sound/missile_warning", {.channel = SoundChannel::Interface});
            callOut("objective_1_warning");
        }
        if (away >= rushes) continue;
        for (ProjectileController* one : missiles()) {
            one->projectile.turnSpeed = 20;
            one->projectile.maxSpeed = 25;
        }
    }
    pointAt<ShipController>({});
}

// Grain Rain: the player learns to fire.

bool E0M0Controller::isGuardedLost() const { return !guarded || guarded->isDeadOrDestroyed(); }

Routine E0M0Controller::saveCarrier() {
    constexpr float attackerHull = 0.6f;
    constexpr double calm = 4.5, leaving = 3;
    Ship record = attacker;
    record.display.name = require<RoamingUnits>().enemyNames.next();
    record.lootLoadout = {};  // the story goes on before anybody could gather it
    Handle<ShipController> enemy =
        ShipSpawnService::spawnUnit(Faction::Enemy, record, attackerSpawn->transform.pose(), {});
    enemy->setHitPoints(enemy->ship.getMaxHp() * attackerHull);
    RoamingUnits::muffle(*enemy);
    enemy->weaponsOff.hold(*enemy);
    // The ships around leave this enemy to the player.
    enemy->damageOff.hold(*this);
    NPCMovementController::order(*enemy, {.ship = guarded});
    {
        Cutscene cutscene;
        cutscene.show({{enemy->object(), 50, 0.5f}, {guarded->object(), 10}});
        cutscene.lookFrom({45, 240, -25}, {-1, 2, 0});
        co_await say("msg_5");
    }
    co_await cameraRests();
    PlayerCommand::current().setTarget(&enemy->object());
    // Others are around, too. This one has the sign, so that the player knows whom to sink.
    presentObjectives({about(primary("objective_2"), *guarded), about(primary("objective_2_attacker"), *enemy)});
    co_await teachToFire();
    guarded->damageOff.set(*this, false);
    enemy->damageOff.release(*this);
    enemy->setNpcEnabled(*enemy, true);
    co_await until([this, enemy] { return isGuardedLost() || !enemy || enemy->isDeadOrDestroyed(); });
    presentObjectives({});
    if (isGuardedLost()) co_return;
    guarded->damageOff.hold(*this);
    co_await seconds(calm);
    ShipArrival::leaveAtOnce(*guarded);
    co_await seconds(leaving);
}

/// The player has the helm again when he has found the switch.
Routine E0M0Controller::teachToFire() {
    PlayerCommand::current().setMovementMode(true);
    if (auto* camera = BattleCameraService::instance())
        camera->centerCameraOnUnitDirect(playerInstance()->object(), false);
    co_await teach({"e0m2_targetting", "shoot", "e0m1_missile"});
    if (engine().interface) {
        Scope lesson;
        togglePlayerInput(lesson, false);
        co_await Guide::lead("ShootMode", [] { return !PlayerCommand::current().isInMovementMode(); });
    }
    say("objective_2_cta");
}

// The jammers: the player learns to send squadrons.

std::vector<ShipController*> E0M0Controller::jammers() const {
    std::vector<ShipController*> burning;
    for (Handle<ShipController> lamp : lamps)
        if (lamp && !lamp->isDeadOrDestroyed()) burning.push_back(lamp.get());
    return burning;
}

Routine E0M0Controller::destroyJammers() {
    co_await flyOverFleets();
    co_await say("msg_10");
    callSquadrons();
    presentObjectives({primary("objective_3")});
    co_await teach({"e0m1_unit_select", "e0m1_attack"});
    for (ShipController* lamp : jammers()) lamp->damageOff.set(*this, false);
    for (size_t known = 0; !jammers().empty(); co_await nextFrame()) {
        const std::vector<ShipController*> left = jammers();
        if (std::exchange(known, left.size()) == left.size()) continue;
        pointAt(left);
        PlayerCommand::current().setTarget(&left.front()->object());
    }
    engine().sound.play("Sound/jammer_off", {.channel = SoundChannel::Interface});
    pointAt<ShipController>({});
    presentObjectives({});
    co_await say("msg_11");
}

/// Where a jammer comes up: beside the player's hull, wherever the last fight has left him.
static Vector3 besideFlagship(Vector3 place) {
    constexpr float clearance = 20;
    const ShipController& flagship = *ShipInstanceManager::flagship();
    const Vector3 here = flagship.transform().position(), away = place - here;
    const float room = flagship.radius() + clearance;
    return length(away) < room ? here + normalized(away) * room : place;
}

void E0M0Controller::placeJammers() {
    for (Pose place : placesIn(jammerSpawns)) {
        place.position = besideFlagship(place.position);
        Ship record = jammer;
        record.display.name = getMissionStringRes("jammer_name");
        lamps.push_back(ShipSpawnService::spawnUnit(Faction::Neutral, record, place, {}));
        lamps.back()->damageOff.hold(*this);
    }
    lightJammers(false);
}

/// What is left of the player's fleet, and all who come for it. Gives them for the camera.
std::vector<BattleCameraService::CutsceneTarget> E0M0Controller::gatherFleets() {
    constexpr float room = 10, wounded = 0.01f, shortestFlight = 4, longestFlight = 7.5f;
    auto& others = require<RoamingUnits>();
    const auto enemies = others.spawn(Faction::Enemy, int(enemyFleet->children().size()), false, enemyFleet);
    const auto friends = others.spawn(Faction::Friendly, int(friendlyFleet->children().size()), false, friendlyFleet);
    std::vector<BattleCameraService::CutsceneTarget> fleets;
    for (ShipController* unit : friends) {
        unit->setHitPoints(unit->ship.getMaxHp() * wounded);
        unit->setNpcEnabled(*unit, true);
        fleets.push_back({unit->object(), room});
    }
    for (ShipController* unit : enemies) {
        ShipArrival::animateShipSpawn(*unit, unit->transform().position(),
                                      {.duration = Random::real(shortestFlight, longestFlight), .delay = 0},
                                      [unit = Handle(*unit)] {
                                          if (unit) unit->setNpcEnabled(*unit, true);
                                      });
        fleets.push_back({unit->object(), room});
    }
    return fleets;
}

Routine E0M0Controller::flyOverFleets() {
    constexpr float roomAroundJammer = 30;
    constexpr double perJammer = 2.5;
    require<RoamingUnits>().toggle(false);
    placeJammers();
    const auto fleets = gatherFleets();
    Hold cut(engine().cameras.blendSeconds, 0);
    Cutscene cutscene;
    cutscene.show(fleets);
    cutscene.lookFrom({25, 200, 0}, {1.2f, 3, 0});
    co_await seconds(2);
    co_await say("msg_7");
    co_await say("msg_8");
    lightJammers(true);
    say("msg_9");
    for (ShipController* lamp : jammers()) {
        cutscene.show({{lamp->object(), roomAroundJammer}});
        cutscene.lookFrom({25, 240, 0}, {0, 5, 0});
        co_await seconds(perJammer);
    }
    guardJammers();
}

/// Fewer ships stay than have come, and the player's enemies stay with the jammers.
void E0M0Controller::guardJammers() {
    auto& others = require<RoamingUnits>();
    others.toggle(true);
    for (Faction side : {Faction::Enemy, Faction::Friendly}) others.thinOut(side, RoamingUnits::maxRoamingNpcCount());
    NPCMovementController::Orders guard{.placePriority = 1, .playerPriority = 0};
    for (ShipController* lamp : jammers()) guard.places.push_back(lamp->object());
    for (ShipController* unit : others.of(Faction::Enemy)) NPCMovementController::order(*unit, guard);
}

void E0M0Controller::lightJammers(bool isActive) {
    for (ShipController* lamp : jammers()) {
        auto& looks = lamp->require<ModelRenderer>();
        looks.lamps = looks.windows = looks.engines = float(isActive);
        lamp->setFaction(isActive ? Faction::Enemy : Faction::Neutral);
        lamp->abilitiesOff.set(*this, !isActive);
    }
}

/// The squadrons come from behind the player, one to each side. They last long enough to be sent.
void E0M0Controller::callSquadrons() {
    constexpr float behind = 50, beside = 50, damageTaken = 0.35f;
    const Transform& ship = playerInstance()->transform();
    for (float side : {0.f, 1.f}) {
        const auto& squadron = FighterGroupController::spawnStandalonePlayerFighterGroup(
            "gunship_elite", ship.position() - ship.forward() * behind + ship.right() * (side * beside));
        for (FighterController* craft : squadron.fighters())
            strengthen(craft->unit(), {{BuffType::BaseDamageReceived, damageTaken}});
    }
}

// The Long Gun.

/// The battle waits, out of sight, for as long as the player looks at something else.
struct Standstill : Scope {
    explicit Standstill(Component& script) : others(script.require<RoamingUnits>()) {
        others->toggle(false);
        ShipInstanceManager::instance()->toggleAllNPCs(*this, false);
        if (ShipController* flagship = ShipInstanceManager::flagship()) {
            flagship->damageOff.hold(*this);
            flagship->steeringOff.hold(*this);
        }
    }
    ~Standstill() override {
        if (others) others->toggle(true);
    }
    Handle<RoamingUnits> others;
};

Routine E0M0Controller::fireLongGun() {
    co_await callOut("objective_4_cta");
    co_await say("msg_12");
    const Standstill nobodyFights(*this);
    co_await watch("film_e0m0_long_gun_intro");
    auto& gun = *Handle<LongGunUIController>(LongGunUIController::instance());
    co_await gun.aim();
    marks = gun.model.currentLockCount;
    co_await watch("film_e0m0_long_gun_fire");
}

// Clear Bright: the player learns to call support.

Routine E0M0Controller::guardDesignator() {
    constexpr float perMark = 2, nearly = 15;
    auto& others = require<RoamingUnits>();
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->playMusic(BattleMusicMode::Intense);
    }
    sendEnemiesAway();
    // Whoever came down during the talk would still be hidden from the player.
    others.stop();
    co_await welcomeDesignator();
    others.setPrize(*guarded, *designatorSurroundings);
    others.spawn(Faction::Enemy, RoamingUnits::maxRoamingNpcCount(), true);
    others.start();
    co_await teachSupport();
    PlayerTarget::closestTo(guarded->transform().position());
    presentObjectives({about(primary("objective_5"), *guarded)});
    guarded->damageOff.release(*this);
    Countdown countdown(getMissionStringRes("objective_5_timer_title"), designatorSeconds - perMark * float(marks));
    Routine talk = argue();
    co_await firstOf(countdown.reaches(nearly), until([this] { return isGuardedLost(); }));
    if (!isGuardedLost()) {
        talk.stop();
        talk = promiseSuccess();
    }
    co_await firstOf(countdown.reaches(0), until([this] { return isGuardedLost(); }));
    talk.stop();
    presentObjectives({});
    if (!isGuardedLost()) guarded->damageOff.hold(*this);
}

/// The player may lie near the edge of the field, and can sail to Clear Bright only within it: there her post lies
/// round towards the middle, as far away as elsewhere.
static Vector3 withinField(Vector3 from, Vector3 way) {
    constexpr float step = 10, halfTurn = 180;
    for (float turned = 0; turned < halfTurn; turned += step) {
        if (BattleEnvironmentService::instance()->isPointInPlayerMoveField(from + way)) break;
        const Vector3 left = aroundAxis(upward, -step) * way, right = aroundAxis(upward, step) * way;
        way = length(from + left) < length(from + right) ? left : right;
    }
    return from + way;
}

/// The post of Clear Bright is so far from the player that he has to come to her: his guns alone do not guard her. It
/// lies where no display covers her or the way to her. Seen past her, his large ship never hides her; so she stays
/// where she is until everything has been said.
Routine E0M0Controller::welcomeDesignator() {
    cancelPlayerMovement();  // the player would sail on to her, or away, while they talk
    const Vector3 flagship = playerInstance()->transform().position();
    const Pose post = designatorSpawn->transform.pose();
    const Pose place{withinField(flagship, post.position), post.rotation};
    const Vector3 away = normalized(place.position - flagship);
    const Ship record = MissionDifficultyService::applyToEnemies({designator}, mission().difficulty).front();
    guarded = ShipSpawnService::spawnUnit(Faction::Friendly, record, place, {});
    ShipArrival::animateShipSpawn(*guarded, place.position, {.duration = 5, .delay = 0});
    // Clear Bright does not count among the friends of the player that take part in the battle.
    units().remove(*guarded);
    designatorSurroundings->add<SceneObjectFollower>().objectToFollow = guarded->object();
    guarded->onDamageLevelUpdate.subscribe(*this, [this](PersistentDamageLevel level) {
        if (!isGuardedLost() && level != PersistentDamageLevel::None) say(oneOf("defense_critical"));
    });
    Hold cut(engine().cameras.blendSeconds, 0);
    Cutscene cutscene;
    guarded->damageOff.hold(*this);
    cutscene.show({{guarded->object(), 8}}, {.isStiff = true});
    const float towardsPlayer = glm::degrees(std::atan2(-away.x, -away.z));
    cutscene.lookFrom({60, towardsPlayer - 30, -5}, {-1.5f, 3, 0});
    co_await say("msg_16");
    co_await say("msg_17");
    co_await say("msg_18");
    co_await say("msg_21");
    guarded->setNpcEnabled(*guarded, true);
}

Routine E0M0Controller::teachSupport() {
    constexpr float quicker = 10;
    co_await teach({"e1m4_support_power"});
    mission().allowSupportPowers = true;
    strengthen(*playerInstance(), {{BuffType::SpRegen, quicker}});
}

Routine E0M0Controller::argue() {
    co_await say("objective_5_support");
    co_await say("objective_5");
    co_await say("msg_19");
    co_await say("msg_20");
}

Routine E0M0Controller::promiseSuccess() {
    co_await say(oneOf("defense_success_soon"));
    co_await say("msg_22");
}
