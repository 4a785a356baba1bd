/*
 * Turns a ship into a slow boat that flees a wreck and can later be collected. Leaving starts two
 * routines side by side: one waits a little and then steers the boat to its haven or out of the
 * field, while the other keeps it unharmed until the blast is over and then settles when it
 * becomes a pickup. A friendly boat converts at once, another only when damage has emptied its
 * engines room.
 */
#include "battle/field/escape_pod_controller.h"

#include "battle/field/pickup_controller.h"
#include "combat/battle_environment_service.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "ships/flight/ship_arrival.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<EscapePodController> registered;

/// Part of the time of the blast after which a boat starts its engines.
static constexpr float enginesStart = 0.25f;
static constexpr float podAcceleration = 0.25f, podSpeed = 3;
static constexpr int podEnginesHp = 5;
/// Seconds from a boat's last engine to the moment when somebody can take it aboard.
static constexpr float hooksOut = 0.5f;

ShipController& EscapePodController::pod() const { return require<ShipController>(); }

bool EscapePodController::canBePickedUp() const { return get<PickupController>() != nullptr; }

void EscapePodController::leave(Ship record, float blast) {
    record.display.name = DefaultsService::getDefaultString("title_escape_pod");
    record.forwardAcceleration = podAcceleration;
    record.maxForwardSpeed = podSpeed;
    if (pod().isEnemyNPC()) {  // Its thin plates stop one shot on each side, and of the four rooms it has one.
        record.armorDamageResistance = 1;
        record.armorMaxHpForward = record.armorMaxHpBack = record.armorMaxHpLeft = record.armorMaxHpRight = 1;
        record.subsystemsHpMultiplier = 1;
        record.subsystemsBaseMaxHp = {{SubsystemType::Engines, podEnginesHp}};
    }
    // The boat is set up before the two routines start, as both work on it. With a blast of 4
    // seconds the engines start after 1, and it can be hurt after 4.
    pod().setup(record);
    flee(blast * enginesStart);
    settle(blast);
}

Routine EscapePodController::settle(float blast) {
    Hold unharmed(pod().damageOff);
    co_await seconds(blast);
    if (pod().isFriendlyNPC()) co_return convertToPickup();
    auto& rooms = *pod().subsystemsController();
    rooms.onDamaged.subscribe(*this, [this, &rooms] {
        if (rooms.of(SubsystemType::Engines).current <= 0) convertToPickup();
    });
}

Routine EscapePodController::flee(float delay) {
    co_await seconds(delay);
    if (haven) co_return pod().movementController()->moveTo(*haven);
    auto* field = BattleEnvironmentService::instance();
    if (field && field->isPointInPlayerMoveField(transform().position()))
        ShipArrival::moveToExitSequence(pod(), {}, true);
    else ShipArrival::leaveAtOnce(pod());
}

void EscapePodController::convertToPickup() {
    // A boat that is already leaving is turned down before the flag is touched. The flag lets
    // later blows to the engines pass without a second pickup.
    if (!pod().movementController()->isLeaving() && !std::exchange(isConverted, true)) putHooksOut();
}

Routine EscapePodController::putHooksOut() {
    object().tag = Constants::Tag::Pickup;
    // ItemGrabberController searches this layer for things to seize.
    object().layer = layerNumber(Constants::Layer::Default);
    co_await seconds(hooksOut);
    auto& pickup = object().add<PickupController>();
    pickup.kind = PickupKind::EscapePod;
    pickup.sound = "pickup_escape_pod";
    // PickupController::takeHit spares a pickup whose damage is held off, so missiles do not break
    // the boat.
    pickup.damageOff.hold(*this);
    pickup.onPickupConsumed.subscribe(*this, [this](ShipController&) {
        if (auto* registry = ShipInstanceManager::instance()) registry->withdraw(pod());
    });
    onCollectable.raise();
}
