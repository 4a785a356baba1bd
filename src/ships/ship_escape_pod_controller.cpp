/*
 * Sends boats out of an exploding ship and runs the flight of each as a coroutine. launch()
 * creates them, lists them with the mission and tells each how long the blast takes; flee() then
 * keeps a boat unharmed for that time while it moves off. Afterwards a boat that is not an enemy
 * drifts at once, while an enemy flies on until it leaves the field or loses its engines. Drifting
 * goes through drift(), which stops the boat and makes it a pickup.
 */
#include "ships/ship_escape_pod_controller.h"

#include "battle/battle_environment_service.h"
#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/timing/timing_extensions.h"
#include "ships/pickup_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_subsystems_controller.h"

static const RegisterComponent<ShipEscapePodController> registeredBay;
static const RegisterComponent<EscapePodController> registeredPod;

/// Part of the time until the blast after which a boat starts its engines.
static constexpr float enginesStart = 0.25f;
static constexpr float podAcceleration = 0.25f, podSpeed = 3;
static constexpr int podEnginesHp = 5;
/// Seconds from a boat's last engine to the moment when somebody can take it aboard, and from the edge of the field to its lift.
static constexpr float hooksOut = 0.5f, liftsAfter = 5;

void ShipEscapePodController::launch(int count) {
    auto& wreck = *object().getInParents<ShipController>(Which::All);
    auto* mission = MissionConfigService::instance();
    std::string kind = (wreck.isEnemyNPC() ? "enemy_" : "friendly_") + escapePod;
    std::vector<ShipController*> pods;
    for (int i = 0; i < count; ++i) {
        Vector3 angles{float(Random::whole(-90, 90)), float(Random::whole(-90, 90)), float(Random::whole(-90, 90))};
        SceneObject& object = scene().instantiate(kind, {.position = wreck.transform().position(), .rotation = fromAngles(angles)});
        auto& pod = object.require<ShipController>();
        if (const Ship* record = Ship::named(kind)) pod.setup(*record);
        pod.unitType = UnitType::EscapePod;
        pod.ship.display.name = DefaultsService::getDefaultString("title_escape_pod");
        pod.ship.forwardAcceleration = podAcceleration, pod.ship.maxForwardSpeed = podSpeed;
        if (pod.isEnemyNPC()) {  // its thin plates stop one shot on each side
            pod.ship.armorDamageResistance = 1;
            pod.ship.armorMaxHpForward = pod.ship.armorMaxHpBack = pod.ship.armorMaxHpLeft = pod.ship.armorMaxHpRight = 1;
        }
        // Neutral boats are among neither side's units, so an enemy's boat does not keep
        // hasEnemies() true.
        if (mission) mission->shipManager().add(pod, Faction::Neutral);
        if (auto* tracking = BattleTrackingService::instance()) ++tracking->session.escapePodsSpawned;
        // With a delay of 1 second and an explosion of 3 a boat is told 4: it starts moving after
        // 1 second and can be harmed after 4.
        object.require<EscapePodController>().leave(wreck.explosionDelay() + wreck.explosionDuration());
        pods.push_back(&pod);
    }
    onEscapePodsLaunched.raise(pods);
}

void EscapePodController::leave(float blast) { flee(blast); }

Routine EscapePodController::flee(float blast) {
    auto& pod = require<ShipController>();
    auto* field = BattleEnvironmentService::instance();
    {
        // The hold lasts as long as this block, through both waits, and so ends with the blast.
        Hold unharmed(pod.damageOff);
        co_await seconds(blast * enginesStart);
        if (auto* pilot = pod.movementController())
            pilot->moveTo(field ? field->getRandomPointOnPlayerMoveField() : transform().position() + transform().forward() * 9999.f);
        co_await seconds(blast * (1 - enginesStart));
    }
    if (!pod.isEnemyNPC()) co_return drift();

    // Of its four rooms a boat has one.
    pod.ship.subsystemsHpMultiplier = 1;
    pod.ship.subsystemsBaseMaxHp = {{SubsystemType::Engines, podEnginesHp}};
    auto* systems = pod.subsystemsController();
    if (systems) {
        systems->setup();
        systems->onStateChanged.subscribe(*this, [this, systems](SubsystemType, SubsystemState, SubsystemState) {
            // Without the check of adrift a later change of state would call drift() again and add
            // a second PickupController.
            if (!adrift && systems->of(SubsystemType::Engines).current <= 0) drift();
        });
    }
    auto* pilot = pod.movementController();
    // A boat that is not moving skips the wait. adrift is read after it, because the engines may
    // be shot out on the way; such a boat has to stay on the field for a pickup and must not reach
    // destroy() below.
    if (!pilot || (pilot->isMoving() && !co_await pilot->onMoveEnd) || adrift) co_return;
    // Held for the component and not for a block, so the protection does not end with a scope
    // while the boat waits for its lift.
    pod.damageOff.hold(*this);
    pod.movementController()->performExitSequence();
    co_await seconds(liftsAfter);
    object().destroy();
}

void EscapePodController::drift() {
    adrift = true;
    if (auto* pilot = require<ShipController>().movementController()) pilot->cancelMove(true);
    // onAdrift is raised last, so that its listeners find the tag, the layer and the pickup in
    // place.
    TimingExtensions::postDelayed(
        *this,
        [this] {
            object().tag = Constants::Tag::Pickup;
            object().layer = layerNumber(Constants::Layer::Default);
            auto& pickup = object().add<PickupController>();
            pickup.kind = PickupKind::EscapePod, pickup.sound = "pickup_escape_pod";
            onAdrift.raise();
        },
        hooksOut);
}
