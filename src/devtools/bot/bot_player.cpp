#include "devtools/bot/bot_player.h"

#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/field/pickup_controller.h"
#include "battle/mission_config_service.h"
#include "combat/battle_environment_service.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "ships/player_ship_unit.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "weapons/player_weapon_controller.h"

static const RegisterComponent<BotPlayer> registered;

/// Seconds between two orders to move, and between two shots.
static constexpr float orderInterval = 4, quickestShot = 0.8f, slowestShot = 2;
/// Seconds until it notices that its ship has arrived.
static constexpr double reactionTime = 0.5;
/// It circles at this distance, within reach of nearly every gun, and so many degrees further with each order.
static constexpr float keptDistance = 55, leastDegrees = 35, mostDegrees = 70;
/// It goes no farther out of its way for something that floats.
static constexpr float fetchDistance = 60;
/// It saves its missiles for enemies that are this near, and not still high above the ice.
static constexpr float firingDistance = 110, firingHeight = 25;

/// Seconds for which it waits on an empty field before it leaves a battle that is won.
static constexpr double patience = 15;

static Vector3 onTheIce(Vector3 point) { return {point.x, 0, point.z}; }

void BotPlayer::onFrame(float seconds) {
    auto* state = BattleStateService::instance();
    if (seconds <= 0 || !state || !state->gameDidStart() || engine().input.mouseOff.held()) return;
    const ShipInstanceManager& units = MissionConfigService::instance()->shipManager();
    ShipController* flagship = units.playerShip();
    if (!flagship || flagship->isDeadOrDestroyed()) return;
    const ShipController* enemy = units.findClosestEnemyShip(flagship->transform().position());
    if (enemy) lastSawEnemy = clock().gameSeconds;
    if (BattleEndService::escapeAsVictory() && clock().gameSeconds > lastSawEnemy + patience)
        return BattleEndService::checkBattleDidEnd({.didEscape = true});
    if (!flagship->movementController()->isMoving())
        nextOrder = std::min(nextOrder, clock().gameSeconds + reactionTime);
    if (moves && clock().gameSeconds >= nextOrder) steer(*flagship, enemy);
    if (fires && enemy && clock().gameSeconds >= nextShot) fireAt(*flagship, *enemy);
}

static const PickupController* pickupNear(const ShipController& flagship) {
    auto away = [&](const PickupController* pickup) {
        return distance(pickup->transform().position(), flagship.transform().position());
    };
    auto pickups = flagship.scene().all<PickupController>();
    auto nearest = std::ranges::min_element(pickups, {}, away);
    return nearest != pickups.end() && away(*nearest) <= fetchDistance ? *nearest : nullptr;
}

void BotPlayer::steer(ShipController& flagship, const ShipController* enemy) {
    nextOrder = clock().gameSeconds + orderInterval;
    const PickupController* pickup = pickupNear(flagship);
    if ((!pickup && !enemy) || flagship.steeringOff.held()) return;
    Vector3 point = onTheIce(pickup ? pickup->transform().position() : nextPointAround(flagship, *enemy));
    point = BattleEnvironmentService::instance()->getClosestPointInPlayerMoveField(point);
    PlayerCommand::current().setWaypoint(PlayerShipUnit::of(flagship), point);
}

/// The way round that its nose already points, so that it keeps its speed.
Vector3 BotPlayer::nextPointAround(const ShipController& flagship, const ShipController& enemy) {
    Vector3 centre = enemy.transform().position();
    Vector3 outwards = normalized(onTheIce(flagship.transform().position() - centre));
    float way = dot(cross(upward, outwards), flagship.transform().forward()) >= 0 ? 1.f : -1.f;
    return centre + aroundAxis(upward, way * Random::real(leastDegrees, mostDegrees)) * outwards * keptDistance;
}

/// It misjudges the enemy's way by up to half, and its hand slips the more the farther it aims.
static Vector3 aimByEye(const ShipController& enemy, float away, const Projectile& missile) {
    constexpr float meanSpeed = 0.85f, leastSlip = 3, slipPerUnit = 0.1f;
    const ShipMovementController* engines = enemy.movementController();
    float flight = away / (meanSpeed * missile.maxSpeed) * Random::real(0.5f, 1.2f);
    Vector2 slip = Random::inCircle(leastSlip + slipPerUnit * away);
    return onTheIce(enemy.transform().position() + (engines ? engines->velocity() * flight : Vector3())) +
           Vector3{slip.x, 0, slip.y};
}

void BotPlayer::fireAt(const ShipController& flagship, const ShipController& enemy) {
    constexpr float armingMargin = 10;
    Vector3 there = enemy.transform().position();
    float away = distance(there, flagship.transform().position());
    if (away > firingDistance || std::abs(there.y) > firingHeight) return;
    PlayerWeaponController& weapons = PlayerWeaponController::current();
    std::vector<int> ready;
    for (int i = 0; const WeaponMagazine& magazine : weapons.magazines) {
        if (magazine.canBeFired() && away >= magazine.projectile.minArmingDistance + armingMargin) ready.push_back(i);
        ++i;
    }
    if (ready.empty()) return;
    weapons.setCurrentWeaponIndex(Random::pick(ready));
    weapons.fireCurrentWeapon(aimByEye(enemy, away, weapons.getCurrentWeapon()->projectile));
    nextShot = clock().gameSeconds + Random::real(quickestShot, slowestShot);
}
