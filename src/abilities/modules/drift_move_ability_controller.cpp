/*
 * Steers a ship away from or around its enemy while raising its speeds. The base class decides
 * whether a use begins, but perform() follows the target of the ship's own navigator and ends at
 * once without one. From then on each physics step asks driftPoint() for a new goal, moves towards
 * it and turns the nose to the enemy. changesWhileActive() supplies the extra speed and turning.
 */
#include "abilities/modules/interactive_ability_controller.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "npc/npc_movement_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/ship_controller.h"

NAMED_ENUM(DriftMode, Backwards, Sideways);

/// A ship without a player breaks off: it slides back or aside, faster than it can fly, and keeps its nose at the
/// enemy.
class DriftMoveAbilityController : public InteractiveAbilityController {
public:
    DriftMode mode = DriftMode::Backwards;
    float rotateSpeedBonusScale = 1, moveSpeedBonusScale = 1;

    void fields(Fields& f) override {
        InteractiveAbilityController::fields(f);
        f("mode", mode);
        f("rotateSpeedBonusScale", rotateSpeedBonusScale);
        f("moveSpeedBonusScale", moveSpeedBonusScale);
    }

protected:
    StatChanges changesWhileActive() const override {
        constexpr float leastTurn = 0.5f, turnByTurnRate = 0.05f, leastSpeed = 0.25f;
        // Works on a copy, so that the bonuses do not pile up in whileActive from call to call.
        StatChanges changes = whileActive;
        // With a turn rate of 10 and a scale of 1 this adds 0.5 + 0.05 * 10 = 1.
        changes.add[BuffType::RotateSpeed] +=
            (leastTurn + turnByTurnRate * ship().ship.getRotateSpeed()) * rotateSpeedBonusScale;
        changes.add[BuffType::ForwardSpeed] += speedBonus(leastSpeed) * moveSpeedBonusScale;
        return changes;
    }

    Routine perform() override {
        auto* navigator = ship().object().getInChildren<NPCMovementController>();
        ShipMovementController* pilot = ship().movementController();
        const Handle<ShipController> target = navigator ? navigator->targetShipController() : nullptr;
        if (!target || !pilot) co_return;

        // Drawn once for the whole use; drawn in the loop, the side would change from step to
        // step.
        const bool isToTheRight = Random::chance(0.5f);
        const Helm helm(ship());
        if (auto* engines = ship().thrusterController()) {
            engines->driven(ThrustDirection::Back).hold(helm, 1);
            // The side driven is opposite to the drift: a ship that slides to the right runs Left.
            engines
                ->driven(mode == DriftMode::Backwards ? ThrustDirection::Front
                         : isToTheRight               ? ThrustDirection::Left
                                                      : ThrustDirection::Right)
                .hold(helm, 1);
        }
        // The target is a handle and is tested again after each wait, since it can be gone by
        // then.
        while (!activeUntil.isDue(clock()) && target && !ship().abilitiesOff.held()) {
            pilot->directMoveToTarget(driftPoint(*target, isToTheRight), float(Clock::frameSeconds));
            pilot->turnTowards(target->transform().position(), float(Clock::frameSeconds));
            co_await physicsStep();
        }
    }

private:
    Vector3 driftPoint(const ShipController& target, bool isToTheRight) const {
        constexpr float farAway = 99;
        const Vector3 here = ship().transform().position(), away = normalized(here - target.transform().position());
        // With the ship at the origin and the enemy at (0, 0, 50), away is (0, 0, -1). Backwards
        // gives the point (0, 0, -99), sideways to the right (99, 0, 0).
        const Vector3 way = mode == DriftMode::Backwards ? away : cross(upward, isToTheRight ? -away : away);
        const Vector3 point = here + normalized(way) * farAway;
        return {point.x, 0, point.z};
    }
};
static const RegisterComponent<DriftMoveAbilityController> registered;
