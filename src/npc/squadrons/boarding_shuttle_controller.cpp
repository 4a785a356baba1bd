#include "npc/squadrons/boarding_shuttle_controller.h"

#include "combat/battle_chatter_service.h"
#include "engine/engine.h"
#include "engine/time/game_timer.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "ships/unit_voice.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<BoardingShuttleController> registered;

/// How many times its usual speed a shuttle has on its way to the ship that it boards, and how near it has to be to
/// hold on.
static constexpr float approachHaste = 2, grabDistance = 5;
/// How far the middle of the craft is from the hull that it clings to, and how fast it leaves that hull.
static constexpr float tubeLength = 3.2f, partingSpeed = 12;
static constexpr double grabSeconds = 0.4, tubeSeconds = 0.5;
/// Seconds between two shouts, whoever boards.
static constexpr float shoutInterval = 2;

void BoardingShuttleController::fields(Fields& f) {
    FighterController::fields(f);
    f("boardingDuration", boardingDuration);
    f("minSubsystemDamage", minSubsystemDamage);
    f("maxSubsystemDamage", maxSubsystemDamage);
    f("subsystemDmgChance", subsystemDmgChance);
    f("subsystemDmgBias", subsystemDmgBias);
    f("hullDamageMultiplier", hullDamageMultiplier);
    f("tube", tube);
}

void BoardingShuttleController::onCreate() {
    FighterController::onCreate();
    if (tube) tube->setActive(false);
}

/// The gun of a shuttle only finds the ship to board.
void BoardingShuttleController::setupWeapons() {
    gun().onFiredAtShip.subscribe(*this, [this](ShipController& ship) {
        if (ship.unitType != UnitType::Fighter && group()->focusTargetShip() == &ship) boardTarget(ship);
    });
}

void BoardingShuttleController::boardTarget(ShipController& ship) {
    if (!target) target = ship;
}

void BoardingShuttleController::chooseFlight(Flock::Craft& craft) {
    if (target && (target->isDeadOrDestroyed() || !isHostile(target->faction(), unit().faction()))) target = nullptr;
    if (!target) {
        // A shuttle does not fight. It stays close to whom it is to board.
        const ShipController* ordered = group()->focusTargetShip();
        keepFormation(craft);
        if (ordered) craft.heading = normalized(ordered->transform().position() - craft.position);
        return;
    }
    const Vector3 spot = target->nearestHull(craft.position);
    craft.flight = Flock::Flight::Place;
    craft.goal = group()->flock.clearOfHulls(spot);
    craft.heading = normalized(spot - craft.position);
    craft.haste = approachHaste;
    if (distance(spot, craft.position) < grabDistance) board(target);
}

Routine BoardingShuttleController::board(Handle<ShipController> ship) {
    if (unit().isPlayerOwned())
        BattleChatterService::play({speakerOf(unit()), ChatterInfo::Situation::Boarding}, 1, shoutInterval);
    spendAmmo();
    const Hold safe(unit().damageOff);
    co_await cling(ship);
    if (ship && !ship->isDeadOrDestroyed()) {
        plunder(*ship);
        guidance = Guidance{.place = transform().position() - transform().forward() * partingSpeed * 1.5f,
                            .heading = transform().forward()};
        co_await seconds(boardingDuration / 2);
        guidance.reset();
    }
    target = nullptr;
}

/// The shuttle clings to a ship for as long as the boarding lasts, or the ship.
Routine BoardingShuttleController::cling(Handle<ShipController> ship) {
    const Hold hands(flightOff);
    isAboard = true;
    // The shuttle's place is kept in the space of the hull, which goes on turning.
    const Pose hull = ship->transform().pose();
    const Vector3 spot = ship->nearestHull(transform().position());
    const Vector3 away = normalized(transform().position() - spot);
    const Pose from = hull.toLocal(transform().pose()), to = hull.toLocal({spot + away * tubeLength, looking(-away)});
    if (tube) tube->setActive(true);
    playDockingSound();
    engine().effects.play("hit_hull", {.position = spot, .rotation = looking(away), .scale = 2});
    const GameTimer end(clock(), boardingDuration);
    while (ship && !ship->isDeadOrDestroyed() && !end.isDue(clock())) {
        const double since = boardingDuration - end.left(clock());
        const float part = std::min(1.f, float(since / grabSeconds));
        if (tube) tube->transform.setLocalScale({1, 1, std::clamp(float(since / tubeSeconds), 0.1f, 1.f)});
        const Pose place = ship->transform().pose() *
                           Pose{glm::mix(from.position, to.position, part), slerp(from.rotation, to.rotation, part)};
        transform().setPosition(place.position);
        transform().setRotation(place.rotation);
        co_await physicsStep();
    }
    if (tube) tube->setActive(false);
    playDockingSound();
    isAboard = false;
    unit().shove(transform().forward() * -partingSpeed);
}

/// The shuttle's claws close and open.
void BoardingShuttleController::playDockingSound() const {
    engine().sound.play("Sound/fighter_shuttle_board", {.volume = 0.25f, .on = object()});
}

void BoardingShuttleController::plunder(ShipController& ship) {
    std::vector<SubsystemType> always;
    if (subsystemDmgBias) always.push_back(*subsystemDmgBias);
    ship.onSubsystemDamageReceived(
        DamageUtils::calculateSubsystemDamage(minSubsystemDamage, maxSubsystemDamage, always, subsystemDmgChance),
        unit().isPlayerOwned());
    const Turret& arms = gun().turret;
    const DamageResult blow = DamageUtils::calculateDamageWithCrit(arms.shipMinDamage, arms.shipMaxDamage,
                                                                   arms.critChance, arms.critMultiplier);
    ship.onPureDamageReceived(blow.value * hullDamageMultiplier * gun().dmgMultiplier, false, unit().object().number());
}
