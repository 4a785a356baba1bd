/*
 * Runs an automatic gun from the search to the shot. Each frame it drops a target that no longer
 * qualifies, turns the barrel towards the aim point, and fires once it is loaded, faces the target
 * and has a free line to it; the search itself runs only at intervals. The offset that aimPoint
 * picks is kept and handed to the bullet, so the shot goes where the barrel was aimed. Until setup
 * has given it a carrier, the gun does nothing.
 */
#include "weapons/turret_controller.h"

#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/constants.h"
#include "ships/side_colours.h"
#include "weapons/projectile_controller.h"
#include "weapons/turret_bullet.h"
#include "weapons/weapon_looks.h"

static const RegisterComponent<TurretController> registered;

/// Seconds between two looks around, and how long it keeps one point to aim at.
static constexpr float scanInterval = 0.2f, aimInterval = 1;
/// The zone before a gun is this much wider than it is deep, and it fires when its barrel is about that near the target.
static constexpr float zoneWidthPerRange = 1.6f, facing = 0.65f;
/// How far beside the target the surest and the worst shots go, in units.
static constexpr float leastMiss = 2.5f, mostMiss = 10;
// A target 80 units away is reached in half a second, and takes its damage only then.
static constexpr float bulletSpeed = 160;

void TurretController::setup(const Turret& record, ShipController& unit) {
    turret = record;
    carrier = unit;
    WeaponLook look(record.prefabName);
    auto* model = get<ModelRenderer>();
    if (!model) model = &object().add<ModelRenderer>();
    model->model = look.kind;
    if (auto* hull = unit.get<ModelRenderer>()) model->materials = hull->model;
}

float TurretController::range() const { return turret.range * (carrier ? carrier->buff(BuffType::TurretRange) : 1); }

// The buff scales the accuracy before evasion is taken off: 0.8 with a buff of 1.25 against an
// evasion of 0.3 gives 0.7. The clamp holds when buffs or evasion push the result out of range.
float TurretController::chanceToHit(float evasion) const {
    return std::clamp(turret.accuracy * (carrier ? carrier->buff(BuffType::TurretAccuracy) : 1) - evasion, 0.f, 1.f);
}

// ---- Whom ----

bool TurretController::canFireAt(const SceneObject& other) const {
    if (!other.active() || !carrier) return false;
    if (auto* ship = other.get<ShipController>()) {
        if (!turret.canTargetShips || ship->isDeadOrDestroyed() || ship->damageOff.held() || ship->unitType == UnitType::EscapePod)
            return false;
        // An enemy's gun fires at the player's ships and at friendly ones; the gun of any other
        // carrier fires at enemies alone.
        return carrier->isEnemyNPC() ? ship->isPlayerOwned() || ship->isFriendlyNPC() : ship->isEnemyNPC();
    }
    if (auto* missile = other.get<ProjectileController>())
        return turret.canTargetProjectiles && !missile->isDeadOrDestroyed() && missile->isEnemyOf(*carrier);
    return false;
}

/// Everything before it in reach, in a lot of its own: of those it may fire at, it takes the last.
void TurretController::scan() {
    Vector3 place = transform().position();
    for (Collider* collider :
         engine().physics.overlap(place, range(), {.layers = {"EnemyShip", "FriendlyShip"}, .triggers = true, .drawnBy = number()})) {
        Vector3 way = transform().toLocal(collider->transform().position());
        // In the space of the mount z points ahead, so what lies behind is skipped. At 20 units
        // ahead the zone reaches 37 to each side; the extra 5 keeps it open close to the gun.
        if (way.z < 0 || std::abs(way.x) > way.z * zoneWidthPerRange + 5) continue;
        // A collider may be only a part of a ship, while the controllers are looked for on the
        // object that has the body.
        SceneObject& found = collider->body() ? collider->body()->object() : collider->object();
        // The old target is not cleared first, so a scan that finds nothing leaves it in place;
        // onFrame decides when to let it go.
        if (canFireAt(found)) target = found;
    }
}

/// Ships of its own side are in the way; rocks and enemies are not.
bool TurretController::hasLineOfSight(const ShipController& ship) const {
    Vector3 from = transform().position(), way = ship.transform().position() - from;
    for (const Hit& hit : engine().physics.rayThrough(from, normalized(way), length(way), {.layers = {"EnemyShip", "FriendlyShip"}})) {
        auto* unit = hit.collider->object().getInParents<ShipController>();
        if (unit && unit != &ship && unit != carrier.get() && unit->faction() == carrier->faction()) return false;
    }
    return true;
}

// ---- Where ----

Vector3 TurretController::aimPoint() {
    // The offset is kept for a while but added to the target's present position, so the aim moves
    // along with it.
    if (clock().gameSeconds < nextAim) return target->transform.position() + aim;
    nextAim = clock().gameSeconds + aimInterval;
    aim = {};
    // Stays at 1 for a missile, which makes the spread below zero: the gun aims at its middle.
    float chance = 1;
    if (auto* ship = target->get<ShipController>()) {
        chance = chanceToHit(ship->ship.evasion * ship->buff(BuffType::Evasion));
        auto mounts = ship->turretSpawns();
        if (!mounts.empty()) aim = Random::pick(mounts)->transform.position() - ship->transform().position();
    }
    float side = Random::chance(0.5f) ? 1.f : -1.f;
    // With a chance of 0.6 the factor is 0.4, so the shot goes 1 to 4 units aside along x and
    // along z, both with the same sign.
    aim += Vector3{Random::real(leastMiss, mostMiss), 0, Random::real(leastMiss, mostMiss)} * (side * (1 - chance));
    // Drops the height of the chosen mount too, so shots go for the level of the target's own
    // position.
    aim.y = 0;
    return target->transform.position() + aim;
}

void TurretController::turnTo(Vector3 direction, float seconds) {
    // The barrel is kept in the space of the mount, so the wanted direction is brought there
    // first. turnSpeed is in radians a second: 2 over a frame of 0.02 seconds allows about 2.3
    // degrees.
    barrel = turnTowards(barrel, inverse(transform().rotation()) * normalized(direction), glm::degrees(turret.turnSpeed * seconds));
    auto* model = get<ModelRenderer>();
    if (!model) return;
    if (model->has("yaw")) model->turn("yaw", aroundAxis(upward, glm::degrees(std::atan2(barrel.x, barrel.z))));
    // Rounding can take y a little past 1, where asin gives no number; the clamp prevents that.
    if (model->has("pitch")) model->turn("pitch", aroundAxis(rightward, -glm::degrees(std::asin(std::clamp(barrel.y, -1.f, 1.f)))));
}

void TurretController::onFrame(float seconds) {
    if (!carrier || carrier->turretsOff.held() || carrier->isDeadOrDestroyed()) return;
    if (clock().gameSeconds >= nextScan) {
        // The random extra lets guns that started together drift apart, so they do not all scan in
        // the same frame.
        nextScan = clock().gameSeconds + scanInterval + Random::real(0.01f, 0.05f);
        scan();
    }
    // Checked every frame, not just after a scan. The slack of a tenth keeps a target at the edge
    // from being lost and found again: with a range of 50 it is held up to 55.
    if (target && (!canFireAt(*target) || distance(target->transform.position(), transform().position()) > range() * 1.1f))
        target = nullptr;
    if (!target) return turnTo(transform().forward(), seconds);

    Vector3 way = aimPoint() - transform().position();
    turnTo(way, seconds);
    // Both are directions of length 1, so the dot is the cosine of the angle between them; 0.65 is
    // about 49 degrees.
    bool isFacing = dot(transform().rotation() * barrel, normalized(way)) > facing;
    if (clock().gameSeconds < nextFire || !isFacing) return;
    auto* ship = target->get<ShipController>();
    // The rays are cast only when the gun could fire otherwise. A ship behind a friend is given
    // up, so a later scan can choose anew; missiles are shot at without this test.
    if (ship && !hasLineOfSight(*ship)) return clearCurrentTarget();
    fire();
}

// ---- Fire ----

Pose TurretController::muzzle() {
    auto* model = get<ModelRenderer>();
    std::vector<int> muzzles = model ? model->shape().numbered("muzzle_") : std::vector<int>{};
    if (muzzles.empty()) return {transform().position(), transform().rotation() * looking(barrel)};
    // Takes the muzzles in turn: with three of them the shots leave from 0, 1, 2 and then 0 again.
    return model->placeOf(model->shape().nodes[size_t(muzzles[size_t(shots++) % muzzles.size()])].name);
}

void TurretController::fire() {
    // The buff multiplies the time, so a smaller one means faster fire: 2 seconds at 0.8 become
    // 1.6.
    nextFire = clock().gameSeconds + turret.reloadTime * carrier->buff(BuffType::TurretReload);
    WeaponLook look(turret.prefabName);
    Pose from = muzzle();
    Vector3 tint = SideColours::light(*carrier);
    engine().effects.play("muzzle_" + look.ending,
                          {.position = from.position, .rotation = from.rotation, .scale = look.scale, .tint = tint});
    engine().sound.play("Sound/" + look.kind + "_shot", {.volume = carrier->isPlayerOwned() ? 0.6f : 0.35f, .position = from.position});

    bool isBeam = look.ending == "laser" || look.ending == "repair" || look.ending == "flame";
    // A speed of 0 is what tells TurretBullet that this is a beam.
    TurretBullet::Shot shot{
        .from = from.position, .target = *target, .aside = aim, .speed = isBeam ? 0 : bulletSpeed, .tint = tint, .scale = look.scale};
    shot.effect = isBeam ? "beam_laser" : look.ending == "msl" ? "tracer_cannon" : "tracer_" + look.ending;
    float strength = carrier->buff(BuffType::TurretDamage);
    if (auto* ship = target->get<ShipController>()) {
        // A miss still scrapes the armour.
        bool hits = DamageUtils::getRandomBool(chanceToHit(ship->ship.evasion * ship->buff(BuffType::Evasion)));
        // Hit or miss is settled now, before the bullet flies. A miss rolls its damage with a
        // strength of 0 but keeps the full armour values.
        shot.damage = {.type = ShipDamageResult::DamageType::Turret,
                       .roll = turret.calculateFinalShipDamage(hits ? strength : 0),
                       .sourceId = carrier->object().number(),
                       .isPlayerOwned = carrier->isPlayerPrimaryUnit,
                       .armorPenetration = turret.armorPenetration * carrier->buff(BuffType::TurretArmorPenetration),
                       .armorDamage = turret.armorDamage * carrier->buff(BuffType::TurretArmorDmg),
                       .isSecondary = true};
    } else if (auto* missile = target->get<ProjectileController>()) {
        // A miss still sends the bullet to the missile, with no damage to deliver.
        shot.projectileDamage =
            DamageUtils::getRandomBool(chanceToHit(missile->projectile.evasion)) ? turret.calculateFinalProjectileDamage(strength) : 0;
    }
    onFired.raise(*target);
    TurretBullet::fire(scene(), shot);  // a beam hits at once, and its target may be gone then
}
