/*
 * Turns a gun towards a target and fires at it when it is loaded and points the right way. In each
 * frame onFrame drives this: when a look is due, chooseTarget walks the shared scan through
 * eachInKillZone and keeps one ship, missile or obstacle, then turnBarrel follows it and
 * fireAtTarget asks once more whether it may be hit. Damage is dealt at once by the fireAt
 * methods, or later by a TurretBullet that calls back. fireImmediate goes round the aiming and
 * strikes all ships and missiles in the zone. Derived guns change the canFireAt and fireAt
 * methods.
 */
#include "weapons/turrets/turret_controller.h"

#include <algorithm>
#include <cmath>

#include "combat/battle_tracking_service.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "foundation/effects/projectile_debug_utils.h"
#include "ships/hull/armor_controller.h"
#include "ships/hull/damage.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "weapons/base_weapon_controller.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/turrets/target_scan.h"
#include "weapons/turrets/turret_bullet.h"
#include "weapons/turrets/turret_effects.h"

static const RegisterComponent<TurretController> registered;

/// A gun fires when the cosine between its barrel and its target is above this: within about 50 degrees. A gun whose
/// rounds fly where it points takes aim.
static constexpr float facing = 0.65f, takingAim = 0.9995f;
/// Seconds for which a gun keeps one point to aim at.
static constexpr double targetCompensationInterval = 1;
/// How far beside its point a hopeless shot is aimed, and how far from the nearest spot of a hull hits are seen.
static constexpr TargetVariance aimSpread{2.5f, 10}, impactSpread{-2.5f, 2.5f};

void TurretController::fields(Fields& f) {
    f("turret", turret);
    f("useBullet", useBullet);
    f("bullet", bullet);
    f("checkRange", checkRange);
    f("checkFacingTarget", checkFacingTarget);
    f("triggerCheckDelay", triggerCheckDelay);
    f("debug", debug);
}

void TurretController::onCreate() {
    effects = &require<TurretEffects>();
    // A gun that stands by itself looks for its own targets; mountOn replaces this scan with the
    // shared one.
    if (!scan) scan = std::make_shared<TargetScan>();
    ownSide = sideOf(object());
}

void TurretController::onDisable() {
    clearCurrentTarget();
    effects->stopSecondaryEffects();
}

void TurretController::mountOn(ShipController& unit, std::shared_ptr<TargetScan> sharedScan) {
    carrier = unit;
    if (sharedScan) scan = std::move(sharedScan);
    // The scan looks from the unit's middle, so the way from there to the gun is added: a range of
    // 100 on a mount 8 units off needs 108.
    scan->cover(range() + distance(transform().position(), unit.transform().position()));
}

ShipController* TurretController::owner() const { return carrier.get(); }
ShipController* TurretController::currentTargetShip() const { return targetShip.get(); }
ProjectileController* TurretController::currentTargetProjectile() const { return targetProjectile.get(); }
ObstacleController* TurretController::currentTargetObstacle() const { return targetObstacle.get(); }
// The carrier is asked each time, so guns change sides together with their unit.
Faction TurretController::faction() const { return carrier ? carrier->faction() : ownSide; }
bool TurretController::isManned() const {
    return enabled() && !(carrier && (carrier->turretsOff.held() || carrier->isDeadOrDestroyed()));
}
bool TurretController::isSeen() const { return scan->isSeen; }
bool TurretController::isLoaded() const { return nextFire.isDue(clock()); }
float TurretController::multiplier(BuffType type) const { return carrier ? carrier->buff(type) : 1; }

float TurretController::calculateChanceToHit(float targetEvasion) const {
    // Evasion is taken off after the buff, so accuracy beyond 1 is not lost: 0.9 buffed by 1.5
    // gives 1.35, and against an evasion of 0.5 that leaves 0.85.
    return std::clamp(turret.accuracy * multiplier(BuffType::TurretAccuracy) - targetEvasion, 0.f, 1.f);
}

float TurretController::chanceToHit(const ShipController& ship) const {
    return calculateChanceToHit(ship.ship.evasion * ship.buff(BuffType::Evasion));
}

void TurretController::onFrame(float seconds) {
    if (debug) effects->visualizeFiringArc(true);
    bool isLookDue = nextTriggerStay.isDue(clock());
    // An idle gun with its barrel at rest has nothing to do until the next look, which keeps most
    // of its frames cheap.
    if (!isLookDue && !currentTarget() && barrel == forward) return;
    // The time of the next look is not moved on here, so a gun that is manned again after that
    // time chooses a target at once.
    if (!isManned()) return clearCurrentTarget();
    if (isLookDue) chooseTarget();

    Component* target = currentTarget();
    if (!target) return turnBarrel(forward, seconds);
    Pose mount = transform().pose();
    Vector3 there = target->transform().position();
    // The target is measured in every frame, as it may leave the range between two looks. The
    // barrel starts to turn back in a later frame.
    if (!isTargetInRange(mount.position, there)) return clearCurrentTarget();
    if (debug)
        ProjectileDebugUtils::drawDebugLine(mount.position, there,
                                            targetShip       ? ProjectileDebugUtils::white
                                            : targetObstacle ? ProjectileDebugUtils::blue
                                                             : ProjectileDebugUtils::yellow)
            .destroyAfter(0);

    // The barrel is kept in the mount's own axes, so it turns along with the unit. The conjugate
    // of the mount's rotation brings directions from the world into these axes.
    Quaternion toMount = conjugate(mount.rotation);
    const Vector3 wanted = normalized(toMount * (getCompensatedTargetPoint(there) - mount.position));
    turnBarrel(wanted, seconds);
    // A bullet flies where the barrel points, so it waits until the barrel is within about 1.8
    // degrees of the point aimed at.
    if (!isLoaded() || (useBullet && dot(barrel, wanted) < takingAim)) return;
    // This angle is taken to the target itself and not to the scattered point, so a poor aim does
    // not hold back the shot.
    if (!checkFacingTarget || dot(barrel, normalized(toMount * (there - mount.position))) > facing) fireAtTarget();
}

Component* TurretController::currentTarget() const {
    // At most one of the three is set, because chooseTarget clears them all before it stores
    // another.
    if (targetShip) return targetShip.get();
    if (targetProjectile) return targetProjectile.get();
    return targetObstacle.get();
}

/// A gun that stands by itself and is nobody's fires at everybody who has a side.
bool TurretController::canFireAtShip(const ShipController& ship) const {
    bool isWild = !carrier && ownSide == Faction::Neutral;
    bool isFoe = isWild ? !ship.isNeutralNPC() : isHostile(ship.faction(), faction());
    return turret.canTargetShips && isFoe && ship.running() && ship.unitType != UnitType::EscapePod &&
           !ship.isDeadOrDestroyed() && !ship.damageOff.held();
}

/// A neutral crew leaves the player's missiles alone, also those that are meant for it: they try its patience.
bool TurretController::canFireAtProjectile(const ProjectileController& missile) const {
    const bool isPeaceful = carrier && faction() == Faction::Neutral;
    const bool isFoe = isPeaceful ? missile.faction() == Faction::Enemy : missile.faction() != faction();
    return turret.canTargetProjectiles && isFoe && missile.running() && !missile.isDeadOrDestroyed();
}

/// Rocks are nobody's, and mines those of a side.
bool TurretController::canFireAtObstacle(const ObstacleController& obstacle) const {
    return turret.canTargetObstacles && obstacle.faction() != faction() && obstacle.running() &&
           !obstacle.isAlreadyDestroyed() && !obstacle.damageOff.held();
}

// Calls back for everything that lies in the gun's zone and that it may fire at: ships first, then
// missiles, then obstacles. The scan serves the whole unit, so each gun sorts out its own share
// here. The callbacks run while the lists are being walked, so they must not renew the scan.
void TurretController::eachInKillZone(const auto& onShip, const auto& onMissile, const auto& onObstacle) {
    Pose mount = transform().pose();
    float reach = range();
    // One gun that fires at obstacles makes the shared scan look for them; the others must not
    // take that back.
    scan->seesObstacles |= turret.canTargetObstacles;
    const Component& middle = carrier ? static_cast<Component&>(*carrier) : *this;
    // Asked for each time, as the range and the place of the mount may have changed. The reach of
    // the scan can only grow by it.
    scan->cover(reach + distance(mount.position, middle.transform().position()));
    // The first gun to ask after the time is up does the look, and the rest use its lists.
    scan->renew(middle, faction());

    glm::mat3 axes = mat3_cast(mount.rotation);
    // Width and height are shares of the range. With a reach of 100, a width of 0.5 and a height
    // of 0.2, the halves are 25, 10 and 50, and the middle lies 50 ahead, so the zone begins at
    // the mount.
    Vector3 halfZone = Vector3{zoneWidth, zoneHeight, 1} * (reach / 2),
            zoneMiddle = mount.position + axes[2] * halfZone.z;
    auto isInZone = [&](Vector3 place, Vector3 size) {
        // A vector times the matrix gives its parts along the mount's axes. Adding the size of the
        // target lets it count as soon as it reaches into the zone.
        return all(lessThanEqual(abs((place - zoneMiddle) * axes), halfZone + size));
    };
    for (const auto& [ship, box] : scan->units) {
        // The handle may have gone empty since the last look.
        if (!ship || !canFireAtShip(*ship) ||
            (checkRange && box.distanceTo(mount.position) > reach * shipRangeMultiplier))
            continue;
        // How far the hull reaches along each axis of the mount, since the two are seldom turned
        // the same way.
        Vector3 size{box.reachAlong(axes[0]), box.reachAlong(axes[1]), box.reachAlong(axes[2])};
        if (isInZone(box.centre, size)) onShip(*ship);
    }
    for (const auto& [missile, place] : scan->missiles) {
        // A missile counts as a point, at the place where the last look saw it.
        if (!isInZone(place, {}) || (checkRange && distance(place, mount.position) > reach)) continue;
        if (missile && canFireAtProjectile(*missile)) onMissile(*missile);
    }
    // The list may be filled for the sake of another gun on the same unit.
    if (!turret.canTargetObstacles) return;
    for (const auto& [obstacle, place, radius] : scan->obstacles) {
        if (!isInZone(place, Vector3(radius)) || (checkRange && distance(place, mount.position) > reach + radius))
            continue;
        if (obstacle && canFireAtObstacle(*obstacle)) onObstacle(*obstacle);
    }
}

/// The lot that a gun has drawn for a target: as if by chance, but always the same for the same two.
static Number lot(Number gun, Number target) {
    constexpr Number scatter = 0x9E3779B97F4A7C15;
    Number mixed = (gun * scatter + target) * scatter;
    // The high bits are folded into the low ones before the last product, so that neighbouring
    // numbers get lots far apart.
    return (mixed ^ mixed >> 32) * scatter;
}

/// Each gun has an order of its own for all that it may fire at, and takes the highest: so it stays with its target,
/// and a fleet spreads its fire. Those of the player's ships fire at no other ship while they can hit his target, and
/// at one that is hidden by a friend only when there is nothing else.
void TurretController::chooseTarget() {
    // The choice starts from nothing each time. Since lots do not change, the same target wins
    // again unless a higher one has come into the zone.
    clearCurrentTarget();
    const bool isPointed = carrier && carrier->isPlayerOwned() && carrier->unitType != UnitType::Fighter;
    const ShipController* wanted = isPointed ? PlayerTarget::unit() : nullptr;
    bool hasWanted = false;
    Number highest = 0;
    auto takeIfHighest = [&](auto& target, const auto& candidate, bool isHidden = false) {
        // A hidden ship gets the lowest lot. It is taken when nothing else has been, and any
        // higher lot replaces it.
        const Number drawn = isHidden ? 0 : lot(ordinal(), candidate.ordinal());
        // An equal lot passes, or a lot of 0 could not be taken even as the first.
        if (drawn < highest) return;
        highest = drawn;
        // The one taken before may be of another kind, and two kinds must not be set together.
        clearCurrentTarget();
        target = candidate;
    };
    eachInKillZone(
        [&](ShipController& ship) {
            // Other ships are out once the player's target can be hit. Missiles and obstacles
            // still compete with its lot: a missile with 700 beats a wanted ship with 300.
            if (hasWanted) return;
            hasWanted = &ship == wanted && hasLineOfSight(ship);
            // Ships met earlier lose their claim, so the wanted one is taken whatever its lot is.
            if (hasWanted) highest = 0;
            takeIfHighest(targetShip, ship, &ship == wanted && !hasWanted);
        },
        [&](ProjectileController& missile) { takeIfHighest(targetProjectile, missile); },
        [&](ObstacleController& obstacle) { takeIfHighest(targetObstacle, obstacle); });
    // Tied to the scan's next look, because choosing again before that would meet the same lists.
    nextTriggerStay = scan->nextLook + triggerCheckDelay;
}

void TurretController::clearCurrentTarget() {
    targetShip = nullptr;
    targetProjectile = nullptr;
    targetObstacle = nullptr;
}

/// Something large is in range as long as any of it is.
bool TurretController::isTargetInRange(Vector3 from, Vector3 targetPosition) const {
    // A rock of radius 5 is in range up to 65 units when the range is 60, measured to its middle.
    float reach = targetShip ? shipRange() : range() + (targetObstacle ? targetObstacle->radius() : 0);
    // The distance to the middle is tried first, and the box of the hull is only worked out when
    // that is too far.
    return !checkRange || distance(from, targetPosition) <= reach ||
           (targetShip && Hitbox::of(*targetShip).distanceTo(from) <= reach);
}

// Only other ships of the own side block the line, with the hitboxes of the last look; foes, rocks
// and the carrier itself do not. A gun without a carrier has a clear line to everything.
bool TurretController::hasLineOfSight(const ShipController& ship) const {
    if (!carrier) return true;
    Vector3 from = transform().position(), to = ship.transform().position();
    bool isClear = std::ranges::none_of(scan->units, [&](const TargetScan::Unit& unit) {
        return unit.ship && unit.ship != carrier && unit.ship.get() != &ship && unit.ship->faction() == faction() &&
               unit.hitbox.isCrossed(from, to);
    });
    if (debug)
        ProjectileDebugUtils::drawDebugLine(from, to, isClear ? ProjectileDebugUtils::green : ProjectileDebugUtils::red)
            .destroyAfter(1);
    return isClear;
}

/// A spot on the ship to aim at: one of its guns or tubes, but for the last two; its middle when it has none.
static Vector3 spotOn(const ShipController& ship) {
    const auto &mounts = ship.turretSpawns(), &tubes = ship.shotSpawns();
    int count = int(mounts.size() + tubes.size());
    if (count == 0) return ship.transform().position();
    size_t spot = size_t(Random::whole(0, std::max(count - 2, 0)));
    // Guns and tubes are counted as one list, guns first: with four of each, spot 5 is the second
    // tube.
    return (spot < mounts.size() ? mounts[spot] : tubes[spot - mounts.size()])->transform.position();
}

Vector3 TurretController::getCompensatedTargetPoint(Vector3 targetPosition) {
    // The point is rolled once per interval and held in between, or the barrel would twitch with a
    // new roll in each frame.
    if (!nextTargetCompensation.every(targetCompensationInterval, clock())) return currentCompensatedTargetPoint;
    Vector3 point = targetPosition;
    if (targetShip) {
        // The worse the chance, the wider the scatter: at a chance of 0.8 the point lies 0.5 to 2
        // units off, at 0 the full 2.5 to 10.
        float unsure = 1 - chanceToHit(*targetShip);
        point = BaseWeaponController::addVarianceToPoint(spotOn(*targetShip),
                                                         {aimSpread.min * unsure, aimSpread.max * unsure});
    }
    // The height comes from the target's own position, so the scatter and the chosen spot shift
    // the aim only sideways.
    return currentCompensatedTargetPoint = {point.x, targetPosition.y, point.z};
}

void TurretController::turnBarrel(Vector3 direction, float seconds) {
    // The cosine of the least turn that anybody sees.
    constexpr float visibleTurn = 0.99995f;
    Vector3 wanted = normalized(direction);
    // A target exactly at the mount gives no direction, and the barrel stays as it is.
    if (wanted == Vector3()) return;
    float step = turret.turnSpeed * seconds;
    // The step is in radians, and for small turns the distance between two unit vectors is nearly
    // the angle. A speed of 2 over 0.02 seconds gives 0.04, or about 2.3 degrees. Within one step
    // the barrel snaps to its goal, so it does not swing past.
    barrel = distance(barrel, wanted) <= step ? wanted : turnTowards(barrel, wanted, glm::degrees(step));
    // Compared with what was last shown and not with the last frame, so slow turns add up until
    // they are seen. Off the screen the barrel turns unseen, and the aim stays right.
    if (!isSeen() || dot(barrel, shownBarrel) > visibleTurn) return;
    shownBarrel = barrel;
    effects->showBarrel(barrel);
}

void TurretController::fireAtTarget() {
    if (ProjectileController* missile = targetProjectile.get()) {
        // The target was chosen at an earlier look and may have died or become untouchable since.
        if (!canFireAtProjectile(*missile)) return clearCurrentTarget();
        // The reload starts before the shot, whatever the shot does to the target.
        performPrefire(true);
        fireAtProjectile(*missile, false);
        return onFiredAtProjectile.raise(*missile);
    }
    if (ObstacleController* obstacle = targetObstacle.get()) {
        if (!canFireAtObstacle(*obstacle)) return clearCurrentTarget();
        performPrefire(true);
        fireAtObstacle(*obstacle);
        return onFiredAtObstacle.raise(*obstacle);
    }
    // One of the three targets must be set when this is called, and the other two have been ruled
    // out by now. onFrame sees to that.
    ShipController& ship = *targetShip;
    // A friend may have moved into the line since the choice. The gun then holds its fire and
    // waits for the next look.
    if (!canFireAtShip(ship) || !hasLineOfSight(ship)) return clearCurrentTarget();
    performPrefire(true);
    // Fighters are struck at once, with a roll against their evasion, even by guns that use
    // bullets.
    if (useBullet && ship.unitType != UnitType::Fighter) TurretBullet::create(*this, &ship);
    else fireAtShip(ship, false);
    // For a bullet this tells that it was fired, not that it has hit.
    onFiredAtShip.raise(ship);
}

void TurretController::performPrefire(bool playFireFx) {
    // The buff scales the time, so a smaller one fires faster: 2 seconds at 0.75 become 1.5.
    nextFire = {clock(), turret.reloadTime * multiplier(BuffType::TurretReload)};
    if (playFireFx) effects->showShot();
}

// Does not ask whether the gun is loaded, but starts the reload anew. The result is empty when the
// gun did not fire or when a bullet is still on its way; otherwise it tells whether anything was
// in the zone.
std::optional<bool> TurretController::fireImmediate(bool ignoreKillboxEnabledState, bool playFireFx) {
    if (!ignoreKillboxEnabledState && !(running() && isManned())) return {};
    performPrefire(playFireFx);
    if (useBullet) {
        TurretBullet::create(*this, nullptr);
        return {};
    }
    // Gathered before the first shot, so that nothing the shots do can disturb the walk through
    // the scan's lists.
    Targets targets = inKillZone();
    for (ProjectileController* missile : targets.missiles) {
        fireAtProjectile(*missile, true);
        onFiredAtProjectile.raise(*missile);
    }
    for (ShipController* ship : targets.ships) {
        if (playFireFx) effects->addRound();
        // No chance is rolled here: every ship in the zone is hit.
        fireAtShip(*ship, true);
        onFiredAtShip.raise(*ship);
    }
    return !targets.empty();
}

TurretController::Targets TurretController::inKillZone() {
    Targets found;
    // Clearing the timer makes the scan look at once, so the shot does not rely on old positions.
    // The lists of all guns that share it are renewed with it.
    scan->nextLook = {};
    eachInKillZone([&](ShipController& ship) { found.ships.push_back(&ship); },
                   [&](ProjectileController& missile) { found.missiles.push_back(&missile); },
                   [](ObstacleController&) {});
    return found;
}

Vector3 TurretController::getImpactPoint(const ShipController& ship) const {
    return ship.nearestHull(transform().position());
}

/// The better the plates that hold there, the more rounds glance off them.
static Impact impactOn(const ShipController& ship, Vector3 point, bool canDeflect) {
    ArmorController* plates = ship.armorController();
    ArmorSector* sector = plates ? plates->getClosestArmorSector(point) : nullptr;
    // A ship without plates, or with the nearest sector broken, shows a hit on the bare hull.
    if (!sector || sector->isBroken()) return Impact::Hull;
    // The resistance serves as the chance: at 0.3, about three rounds in ten glance off. This
    // decides only what is shown.
    return canDeflect && Random::chance(plates->resistance()) ? Impact::Ricochet : Impact::Armor;
}

void TurretController::fireAtShip(ShipController& ship, bool guaranteeHit) {
    Vector3 point = getImpactPoint(ship);
    float chance = guaranteeHit ? 1 : chanceToHit(ship);
    bool hits = Random::chance(chance);
    if (hits) showHit(ship, point);
    else showMiss(ship.transform().position());
    float damage =
        ship.receive({.type = ShipDamageResult::DamageType::Turret,
                      .roll = turret.calculateFinalShipDamage(hits ? strength() : 0),
                      .position = point,
                      .sourceId = carrier ? std::optional(carrier->object().number()) : std::nullopt,
                      .isPlayerOwned = carrier && carrier->isPlayerPrimaryUnit,
                      .armorPenetration = turret.armorPenetration * multiplier(BuffType::TurretArmorPenetration),
                      .armorDamage = turret.armorDamage * multiplier(BuffType::TurretArmorDmg),
                      .isSecondary = true});
    if (!debug) return;
    logShot(ship.object(), damage, chance);
    ProjectileDebugUtils::drawDebugSphere(point, 1, ProjectileDebugUtils::yellow).destroyAfter(2);
}

void TurretController::fireAtProjectile(ProjectileController& missile, bool guaranteeHit) {
    Vector3 point = missile.transform().position();
    // The missile's evasion counts as its record has it, while that of a ship is buffed.
    float chance = guaranteeHit ? 1 : calculateChanceToHit(missile.projectile.evasion);
    bool hits = Random::chance(chance);
    if (hits) effects->showRound(point, &missile.object(), Impact::Burst);
    else showMiss(point);
    float damage = hits ? turret.calculateFinalProjectileDamage(strength()) : 0;
    // A true answer ends the chase, and it counts as an interception when the gun belongs to the
    // player's primary unit.
    if (missile.receiveDamage(damage)) {
        clearCurrentTarget();
        auto* tracking = carrier && carrier->isPlayerPrimaryUnit ? BattleTrackingService::instance() : nullptr;
        if (tracking) ++tracking->session.projectilesIntercepted;
    }
    if (debug) logShot(missile.object(), damage, chance);
}

/// Nobody misses a rock.
void TurretController::fireAtObstacle(ObstacleController& obstacle) {
    Vector3 point = obstacle.transform().position();
    effects->showRound(point, &obstacle.object(), Impact::Armor);
    // There is no roll for obstacles: the damage in the record is only scaled by the strength.
    float damage = turret.obstacleDamage * strength();
    if (obstacle.receiveDamage(damage)) clearCurrentTarget();
    if (debug) logShot(obstacle.object(), damage, 1);
}

/// The hit is shown near that point, and high enough on the hull to be seen from above.
void TurretController::showHit(const ShipController& ship, Vector3 point) {
    // Rounds with a fuse burst at the point itself and need no spot on the hull.
    if (effects->round.hasFuse) return effects->showRound(point, &ship.object(), Impact::Burst);
    // The point is first moved 2.5 units towards the gun and as far up, then scattered, and then
    // brought back to the nearest hull. That way the spot tends to lie on the upper side that
    // faces the gun.
    Vector3 outside = point + (normalized(transform().position() - point) + upward) * impactSpread.max;
    Vector3 spot = ship.nearestHull(BaseWeaponController::addVarianceToPoint(outside, impactSpread));
    // The kind of impact is judged at the point where the damage lands, not at the scattered spot.
    effects->showRound(spot, &ship.object(), impactOn(ship, point, turret.canDeflect));
}

/// The round goes past, to the end of the range.
void TurretController::showMiss(Vector3 targetPosition) {
    Vector3 from = transform().position(),
            beside = BaseWeaponController::addVarianceToPoint(targetPosition, aimSpread, false);
    if (effects->round.hasFuse) return effects->showRound(beside, nullptr, Impact::Burst);
    // The line runs from the gun through the point beside the target and on for the full range, so
    // the round is seen to pass.
    effects->showRound(from + normalized(beside - from) * range(), nullptr, Impact::None);
}

void TurretController::logShot(const SceneObject& target, float damage, float chance) const {
    if (!carrier) return;
    // The words go by the damage, so a hit that deals none is logged as a miss.
    std::string did = damage > 0 ? " deals " + std::to_string(damage) + "dmg to " : " missed ";
    logInfo(object().name + "|" + carrier->object().name + did + target.name +
            ", accuracy: " + std::to_string(rounded(chance * 100)) + "%");
}
