/*
 * Shows a ship to the player's command as a unit that can be selected, watched and sped up. It
 * keeps little of its own: name, hull, death and holds are read from the ShipController on the
 * same object at each call, so that component must be there. Only the cruising state and its speed
 * buff live here, and cruise changes them together with the thruster effects.
 */
#include "ships/player_ship_unit.h"

#include <algorithm>

#include "combat/player_command.h"
#include "engine/drawing/model_renderer.h"
#include "foundation/constants.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<PlayerShipUnit> registered;

/// Seconds in which a ship that has cruised slows down.
static constexpr float brakingSeconds = 2;

// May add a component to the ship's object; later calls find that one again.
PlayerShipUnit& PlayerShipUnit::of(ShipController& ship) {
    auto* known = ship.get<PlayerShipUnit>();
    return known ? *known : ship.object().add<PlayerShipUnit>();
}

ShipController& PlayerShipUnit::ship() const { return require<ShipController>(); }

std::string PlayerShipUnit::shownName() const { return ship().ship.display.nameOrUnknown(); }

std::string PlayerShipUnit::model() const {
    auto* shape = get<ModelRenderer>();
    return shape ? shape->model : "";
}

float PlayerShipUnit::hull() const {
    const float most = ship().ship.getMaxHp();
    // A share from 0 to 1: 150 of 200 hit points give 0.75. A record without hit points gives 0
    // instead of a division by zero.
    return most > 0 ? std::clamp(ship().currentHitPoints() / most, 0.f, 1.f) : 0;
}

bool PlayerShipUnit::isDead() const { return ship().isDeadOrDestroyed(); }
bool PlayerShipUnit::isFlagship() const { return ship().isPlayerPrimaryUnit; }
Holds& PlayerShipUnit::damageOff() { return ship().damageOff; }

void PlayerShipUnit::setSelected(bool selected) {
    ship().setSelected(selected);
    // A target that the player already has is kept. The new one is sought around this ship, not
    // around the flagship.
    if (selected && !PlayerCommand::current().target()) PlayerTarget::closestTo(transform().position());
}

bool PlayerShipUnit::isNear(Vector3 point, float distance) const { return !ship().isPointOutsideShip(point, distance); }

/// An enemy who cannot be hurt yet is still on his way, and not shown.
std::vector<const SceneObject*> PlayerShipUnit::company() const {
    constexpr float usualGunRange = 90;
    const ShipInstanceManager& units = *ShipInstanceManager::instance();
    const Vector3 here = transform().position();
    std::vector<const SceneObject*> near;
    auto add = [&](const SceneObject& other) {
        if (distance(other.transform.position(), here) < usualGunRange) near.push_back(&other);
    };
    for (const ShipController* enemy : units.activeEnemyShips())
        if (!enemy->damageOff.held()) add(enemy->object());
    for (const ShipController* friendly : units.findFriendlyShipsByDistance(here)) add(friendly->object());
    // This asks for active enemies anywhere, not for those gathered in near: one that is 500 units
    // away keeps the pickups out, too.
    if (units.hasActiveEnemyShips()) return near;
    for (const BreakableController* thing : scene().all<BreakableController>())
        if (thing->object().tag == Constants::Tag::Pickup) add(thing->object());
    return near;
}

bool PlayerShipUnit::takesOrders() const {
    // A hold on the steering or on the behaviours is enough to refuse orders, even when the base
    // class would take them.
    return PlayerUnit::takesOrders() && !ship().steeringOff.held() && ship().behaviorsEnabled();
}

float PlayerShipUnit::timeOnLongWay() const {
    const ShipMovementController* pilot = ship().movementController();
    const ShipSubsystemsController* rooms = ship().subsystemsController();
    const bool isWhole = rooms && rooms->state(SubsystemType::Engines) == SubsystemState::Functional;
    const bool isFarAway = pilot && pilot->isMoving() && pilot->distanceToDestination() > longWay;
    // Zero stands for every case that is no long way: engines that are not Functional, no move, a
    // near destination or a dead ship. isFarAway is true only with a pilot, so the pointer is not
    // read without one.
    return isWhole && isFarAway && !isDead() ? pilot->currentMoveDuration() : 0;
}

void PlayerShipUnit::cruise(float bonus) {
    const bool was = std::exchange(isCruising, bonus != 0);
    // The buff is bound to the ship's store only when cruising begins. set then runs on each call,
    // so a bonus that goes from 0.2 to 0.5 on the way takes effect, and 0 gives it all back.
    if (isCruising && !was) haste = StatBuff(ship().buffController(), BuffType::ForwardSpeed);
    haste.set(bonus);
    ShipThrusterController* engines = ship().thrusterController();
    // The effects play on a change of state only, not when the bonus merely changes. The buff is
    // already set, so a ship without thrusters gets it as well.
    if (isCruising == was || !engines) return;
    if (isCruising) engines->playAccelerationEffects();
    else engines->playDecelerationEffects(brakingSeconds);
}
