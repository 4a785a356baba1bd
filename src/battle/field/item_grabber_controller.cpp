/*
 * Looks around for a pickup now and then and runs one haul at a time: the claw flies out, closes,
 * and comes back with the thing in front of it. The frame handler starts a haul, and also stops it
 * when the battle is over or the carrier may no longer grab.
 */
#include "battle/field/item_grabber_controller.h"

#include "battle/field/claw.h"
#include "battle/field/pickup_controller.h"
#include "combat/battle_stage.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/time/tween.h"
#include "foundation/constants.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ItemGrabberController> registered;

static constexpr int framesBetweenLooks = 10;
/// Seconds of the claw's way out, until it has closed, and of its way back.
static constexpr float outSeconds = 0.5f, closeSeconds = 0.25f, backSeconds = 1;
/// How far in front of the claw hangs what it drags.
static constexpr float reachOfFingers = 5;

/// What hangs on a claw goes nowhere by itself, and nothing hurts it.
struct Grip : Scope {
    // The grip is a local of the haul's routine and ends with it. A boat needs more holds than a
    // plain pickup because it is a ship too, and could otherwise steer away or throw a claw of its
    // own.
    explicit Grip(PickupController& item) {
        item.grabbed.hold(*this);
        if (auto* boat = item.get<ShipController>())
            for (Holds* part :
                 {&boat->damageOff, &boat->abilitiesOff, &boat->grabberOff, &boat->steeringOff, &boat->boundaryOff})
                part->hold(*this);
    }
};

ShipController* ItemGrabberController::ship() const { return object().getInParents<ShipController>(); }

void ItemGrabberController::onFrame(float) {
    // While a haul runs, the reasons to stop it are checked on every frame; without one, a look
    // every 10 frames will do.
    if (!haul.running() && !clock().everyGameFrames(framesBetweenLooks, ordinal())) return;
    const ShipController* unit = ship();
    if (BattleStage::isOver() || (unit && (unit->grabberOff.held() || unit->isDeadOrDestroyed()))) return haul.stop();
    if (haul.running()) return;
    if (PickupController* item = findItem()) haul = grab(item);
}

bool ItemGrabberController::canGrab(const PickupController& item) const {
    const ShipController* unit = ship();
    return item.running() && !item.grabbed.held() &&
           (!unit || (item.canBeTakenBy(*unit) && (!item.isPlayerOnly || unit->isPlayerOwned())));
}

PickupController* ItemGrabberController::findItem() const {
    const ShipController* unit = ship();
    float reach = grabbingRadius * (unit ? unit->buff(BuffType::ItemGrabberRange) : 1);
    // The first fitting thing in the order of the physics query is taken, not the nearest.
    for (Collider* collider : engine().physics.overlap(transform().position(), reach,
                                                       {.layers = {Constants::Layer::Default}, .triggers = true}))
        if (auto* item = collider->object().getInParents<PickupController>(); item && canGrab(*item)) return item;
    return nullptr;
}

Routine ItemGrabberController::grab(Handle<PickupController> item) {
    Grip grip(*item);
    Claw claw(object());
    const float pace = ship() ? ship()->buff(BuffType::ItemGrabberSpeed) : 1;
    const Vector3 from = claw.place(), there = item->transform().position();
    // Pace shortens only the flights: at 2 the claw is out in 0.25 seconds and back in 0.5, and
    // still takes 0.25 to close.
    co_await over(*this, outSeconds / pace,
                  [&](float part) { claw.moveTo(mix(from, there, along(Curve::ExponentialIn, part))); });
    if (item) co_await seconds(closeSeconds);
    co_await over(*this, backSeconds / pace, [&](float part) {
        claw.moveTo(mix(there, transform().position(), part));
        // The gap shrinks from 5 units to 0 as the claw comes home, so the thing ends at the claw
        // itself.
        if (item) item->transform().setPosition(claw.ahead(reachOfFingers * (1 - part)));
    });
}
