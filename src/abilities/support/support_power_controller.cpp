/*
 * Carries a support power from the player's choice to the departure of its craft. `prepare` starts
 * `aim`, which waits for a click and passes the point to `execute`; that takes the cost, shows the
 * ring and starts the `deliver` of the derived class. The helpers below fly the craft for it. They
 * share one cached entry point, so a delivery that wants a new one must reset it before it places
 * or sends any craft.
 */
#include "abilities/support/support_power_controller.h"

#include "abilities/modules/slow_aim.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_environment_service.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "engine/time/tween.h"
#include "foundation/effects/warning_ring.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

void SupportPowerController::fields(Fields& f) {
    f("radius", radius);
    f("cursor", cursor);
    f("confirmCursor", confirmCursor);
    f("supplyShip", supplyShip);
    f("dropOffHeightOffset", dropOffHeightOffset);
}

float SupportPowerController::startDelay() const {
    const ShipController* flagship = ShipInstanceManager::flagship();
    // A delay of 10 with a buff of 0.8 gives 8 seconds; without a flagship the plain delay holds.
    return supportPower.startDelay * (flagship ? flagship->buff(BuffType::SpDelay) : 1);
}

void SupportPowerController::prepare() {
    // An earlier wait ends first, so one click cannot call the power twice.
    aiming.stop();
    aiming = aim();
}

Routine SupportPowerController::aim() {
    // Lives outside the block so that the `SlowAim` is gone before `execute` runs.
    Vector3 location;
    {
        if (cursor) cursor->require<RingRenderer>().radius = radius;
        SlowAim click(PointerType::None, cursor.get());
        click.farthest = BattleEnvironmentService::current().boundary;
        click.outlastsOrders = true;
        // 0 stands for `onPicked`, the first event; a cancelled aim returns here, before anything
        // is paid.
        if (co_await firstOf(click.onPicked, click.onCancelled) != 0) co_return;
        location = click.point;
    }
    execute(location);
}

static ChatterInfo::Situation answerTo(SupportPowerType type) {
    using enum ChatterInfo::Situation;
    return type == SupportPowerType::Offense         ? StrikePowerConfirm
           : type == SupportPowerType::Reinforcement ? ReiforcementPowerConfirm
                                                     : SupportPowerConfirm;
}

void SupportPowerController::execute(Vector3 location) {
    location.y = 0;
    PlayerCommand::current().addSupportPoints(-float(supportPower.spCost));
    engine().sound.play("Sound/" + supportPower.prefabName, {.channel = SoundChannel::Interface});
    BattleChatterService::playShip(answerTo(supportPower.type));
    // The ring runs for the same `startDelay` as the flight in `performSupplyShipDropOff`, which
    // makes the two end together.
    warn(*this, {.templateName = confirmCursor, .place = location, .radius = radius, .seconds = startDelay()});
    onSupportPowerExecuted.raise(location);
    deliver(location);
}

Vector3 SupportPowerController::supplyShipEntryPoint() {
    if (!entryPoint)
        entryPoint =
            BattleEnvironmentService::current().getRandomPointOnPlayerMoveField() + upward * dropOffHeightOffset;
    return *entryPoint;
}

Vector3 SupportPowerController::placeInFormation(Vector3 location, int index, float aside, float ahead) {
    // `side` is level, being at right angles to `upward`. With the default spacing, index 2 lies
    // 40 units aside and 10 along the way; index 0 is `location` itself.
    const Vector3 way = normalized(location - supplyShipEntryPoint()), side = normalized(cross(way, upward));
    return location + float(index) * (aside * side + ahead * way);
}

Routine SupportPowerController::performSupplyShipDropOff(Vector3 dropOff,
                                                         std::function<void(Vector3 craft)> onMoveUpdate) {
    constexpr float past = 5, above = 15;
    // A copy, so that a new entry point drawn for the next call does not bend this flight.
    const Vector3 entry = supplyShipEntryPoint(), way = normalized(dropOff - entry);
    const Vector3 over = dropOff + way * past + upward * above;
    const float time = startDelay();
    const Handle<SceneObject> craft = scene().instantiate(
        supplyShip, {.position = entry, .rotation = looking(way), .parent = &object(), .space = Space::World});
    // The supply ship slows down over its point.
    co_await ::over(*this, time, [=](float part) {
        const Vector3 place = glm::mix(entry, over, along(Curve::QuadraticOut, part));
        if (craft) craft->transform.setPosition(place);
        // Reported even when the craft itself is gone, so the listener still follows the whole
        // path.
        if (onMoveUpdate) onMoveUpdate(place);
    });
    // The average speed of the approach: 300 units in 10 seconds give 30. The lower limit avoids
    // dividing by a delay of zero. Not awaited, so whoever waits for the drop-off goes on now.
    leave(craft, over, distance(entry, over) / std::max(time, float(Clock::frameSeconds)));
}

/// The supply ship flies on, up and out of the battle, as fast as it has come.
Routine SupportPowerController::leave(Handle<SceneObject> craft, Vector3 over, float speed) {
    constexpr float farAway = 9999;
    const Vector3 ahead = craft->transform.forward();
    // The field's closest point to a spot far ahead gives an exit roughly in the direction of
    // flight.
    Vector3 exit = BattleEnvironmentService::current().getClosestPointInPlayerMoveField(over + ahead * farAway);
    exit.y = dropOffHeightOffset;
    const Quaternion level = craft->transform.rotation(), climbing = looking(exit - over);
    co_await ::over(*this, distance(over, exit) / speed, [=](float part) {
        constexpr float turned = 0.3f;
        if (!craft) return;
        craft->transform.setPosition(glm::mix(over, exit, along(Curve::QuadraticIn, part)));
        // The turn takes the first 30 percent of the way: at 0.15 it is half done, and from 0.3 on
        // `min` holds it.
        craft->transform.setRotation(slerp(level, climbing, std::min(part / turned, 1.f)));
    });
    if (craft) craft->destroy();
}
