/*
 * Launches a missile, flies it step by step and deals out its damage. launch builds the object and
 * keeps the launch data in setting, which the flight reads for target, owner and factors. Each
 * physics step gathers speed, turns, looks for a hull, moves, and then checks whether the missile
 * has arrived or is too old. explode collects the ships in reach, ends the missile and strikes
 * them one by one. The ended flag is shared by all these ways out, so that a missile ends once.
 */
#include "weapons/projectile_controller.h"

#include <algorithm>

#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/constants.h"
#include "ships/damage.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/weapon_looks.h"

static const RegisterComponent<ProjectileController> registered;

/// What a missile of the own side does below the hard difficulty.
static constexpr float friendlyFire = 0.05f;
static constexpr float missileRadius = 0.6f;
/// How near it comes to a point before it goes off there.
static constexpr float arrival = 1.5f;

ProjectileController& ProjectileController::launch(const MissileLaunch& launch) {
    Scene& scene = Engine::current().scene();
    // Created inactive, so that the side, speed, body and collider are in place before the object
    // wakes with setActive below.
    SceneObject& object = scene.create(launch.record.prefabName, {.position = launch.from, .rotation = launch.heading, .active = false});
    auto& missile = object.add<ProjectileController>();
    missile.setting = launch;
    // The side is copied into the missile, so that later questions about it do not need the owner,
    // who may be gone by then. Without an owner the defaults stay.
    if (launch.owner) missile.isEnemys = launch.owner->isEnemyNPC(), missile.isPlayers = launch.owner->isPlayerOwned();
    missile.hitPoints = launch.record.maxHitPoints;
    missile.speed = launch.record.initialSpeed * launch.speedFactor;
    object.layer = layerNumber(missile.isEnemys ? Constants::Layer::EnemyShip : Constants::Layer::FriendlyShip);
    // Kinematic, because onPhysicsStep moves it itself; forces must not push it about.
    object.add<RigidBody>().kinematic = true;
    auto& shape = object.add<SphereCollider>();
    shape.radius = missileRadius, shape.isTrigger = true;
    WeaponLook look(launch.record.prefabName);
    object.add<ModelRenderer>().model = look.kind;
    object.setActive(true);
    Vector3 tint = missile.isEnemys ? Vector3{1.6f, 0.42f, 0.22f} : Vector3{0.42f, 0.85f, 1.5f};
    missile.trail = scene.engine.effects.play(look.kind, {.on = object, .tint = tint});
    scene.engine.sound.play("Sound/" + look.kind + "_launch", {.volume = missile.isPlayers ? 0.66f : 0.33f, .position = launch.from});
    return missile;
}

bool ProjectileController::isPlayerOwned() const { return isPlayers; }
bool ProjectileController::isEnemyOf(const ShipController& unit) const { return isEnemys != unit.isEnemyNPC(); }

// Read anew at each call, so a followed object is chased where it is now. When there is none, the
// fixed point counts.
Vector3 ProjectileController::targetPoint() const { return setting.follows ? setting.follows->transform.position() : setting.target; }

void ProjectileController::onPhysicsStep(float seconds) {
    if (ended) return;
    age += seconds;
    // The speed factor scales the gain and the limit alike, as launch did with the initial speed.
    // At speed 20, acceleration 10 and factor 1, a step of 0.02 s gives 20.2.
    speed = std::min(speed + projectile.acceleration * setting.speedFactor * seconds, projectile.maxSpeed * setting.speedFactor);
    float way = speed * seconds;
    // Until it has gone this far it flies straight on, clear of its tube.
    if (travelled > projectile.minTurningDistance) turn(seconds);
    // Looks before it moves. Moved first, a fast missile could leap over a thin hull between two
    // steps.
    if (travelled > projectile.minArmingDistance)
        if (ShipController* ship = hullAhead(way)) return explode(ship);
    transform().move(transform().forward() * way);
    travelled += way;
    // A missile may be sent after another missile. The arming distance does not matter then, and
    // the prey takes the full maxDamage instead of a roll.
    auto* prey = setting.follows ? setting.follows->get<ProjectileController>() : nullptr;
    // The step's length is added so that it cannot jump across the point: at 60 units a second and
    // 0.02 s, way is 1.2 and the reach 2.7.
    if (prey && distance(transform().position(), targetPoint()) < arrival + way) {
        prey->receiveDamage(projectile.maxDamage);
        return explode();
    }
    // Only a fixed point can be arrived at. One that follows a ship goes on until it meets a hull
    // or its time is up.
    bool hasArrived =
        !setting.follows && travelled > projectile.minArmingDistance && distance(transform().position(), targetPoint()) < arrival + way;
    if (hasArrived || age > projectile.maxLifeTime) explode();
}

void ProjectileController::turn(float seconds) {
    Vector3 way = targetPoint() - transform().position();
    // Almost on the target there is no usable direction, so the heading stays. turnSpeed is in
    // radians a second: 2 over 0.02 s is 0.04, or about 2.3 degrees for this step.
    if (length(way) > 0.01f)
        transform().setRotation(looking(turnTowards(transform().forward(), way, glm::degrees(projectile.turnSpeed * seconds))));
}

// The ray covers this step and the missile's own radius: a way of 1.2 gives 1.8. Missiles lie on
// the same layers as ships, so a hit counts only if a ShipController is found above it. The own
// ship, friends and wrecks are passed over, though the blast may still reach friends.
ShipController* ProjectileController::hullAhead(float way) const {
    static const LayerMask hulls{"EnemyShip", "FriendlyShip"};
    for (const Hit& hit :
         engine().physics.rayThrough(transform().position(), transform().forward(), way + missileRadius, {.layers = hulls})) {
        auto* ship = hit.collider->object().getInParents<ShipController>();
        if (ship && ship != setting.owner.get() && isEnemyOf(*ship) && !ship->isDeadOrDestroyed()) return ship;
    }
    return nullptr;
}

void ProjectileController::strike(ShipController& ship) {
    DamageResult roll = projectile.calculateFinalDamage();
    roll.value *= setting.damageFactor;
    Damage damage{.type = ShipDamageResult::DamageType::Projectile,
                  .roll = roll,
                  .minDamage = projectile.minDamage,
                  .maxDamage = projectile.maxDamage,
                  .position = transform().position(),
                  .isPlayerOwned = isPlayers,
                  .armorDamage = projectile.armorDamage};
    // The owner may have been lost while the missile flew; then the damage names no source.
    if (setting.owner) damage.sourceId = setting.owner->object().number();
    if (isEnemyOf(ship))
        damage.subsystemDamage = DamageUtils::calculateSubsystemDamage(projectile.minSubsystemDamage, projectile.maxSubsystemDamage,
                                                                       projectile.subsystemDmgBiases, projectile.subsystemDmgChance);
    auto* mission = MissionConfigService::instance();
    // Without a mission service the battle counts as below hard, and friends take the small share.
    if (!isEnemyOf(ship) && !(mission && mission->missionConfig.difficulty == MissionDifficulty::Hard)) damage.share = friendlyFire;
    ship.receive(damage);
    onDidCollideWithShip.raise(ship);
    // Counts hulls, not missiles: a blast of the player's over three ships adds three.
    if (auto* tracking = BattleTrackingService::instance(); tracking && isPlayers) ++tracking->session.projectileHits;
}

void ProjectileController::receiveDamage(float damage) {
    hitPoints -= damage;
    // Shot down, it ends without explode, so no ship near it is hurt. Further damage after the end
    // changes nothing more.
    if (hitPoints > 0 || ended) return;
    engine().effects.play("missile_shot_down", {.position = transform().position()});
    end();
}

void ProjectileController::explode(ShipController* touched) {
    if (ended) return;
    Vector3 place = transform().position();
    std::vector<ShipController*> struck;
    // The hull that was touched is struck even if the blast's radius would not find it.
    if (touched) struck.push_back(touched);
    for (Collider* collider : engine().physics.overlap(place, projectile.explosionRadius, {.layers = {"EnemyShip", "FriendlyShip"}})) {
        auto* ship = collider->object().getInParents<ShipController>();
        // A ship can show up with several colliders, or be the touched one; the search keeps it
        // from being struck twice.
        if (ship && ship != setting.owner.get() && std::ranges::find(struck, ship) == struck.end()) struck.push_back(ship);
    }
    // The effect is drawn for a radius of 6 at scale 1: a radius of 12 gives 2, while 1.2 would
    // give 0.2 and is raised to 0.4.
    engine().effects.play("explosion_1", {.position = place, .scale = std::max(0.4f, projectile.explosionRadius / 6)});
    engine().sound.play("Sound/" + WeaponLook(projectile.prefabName).kind + "_explosion", {.volume = 0.7f, .position = place});
    // Ended before the strikes, so that a call back into explode from a struck ship's listeners
    // returns at once.
    end();
    for (ShipController* ship : struck) strike(*ship);
}

void ProjectileController::end() {
    ended = true;
    engine().effects.stop(trail);
    object().destroy();
}
