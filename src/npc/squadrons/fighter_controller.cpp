/*
 * Flies and equips one craft of a squadron. join overlays the template's numbers with those of the
 * squadron's record, and steer then tells the flock what the craft wants: a place, a swarm or a
 * break away. Derived craft change this through chooseFlight and setupWeapons. The ammunition
 * decides whether the turrets may fire, and the velocity feeds both the look of the engines and
 * the fall of the wreck.
 */
#include "npc/squadrons/fighter_controller.h"

#include "combat/battle_chatter_service.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "ships/unit_voice.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<FighterController> registered;

/// A craft breaks away from what lies before it within this part of its gun's range.
static constexpr float avoidanceRange = 0.8f;
// At 60 frames a second, a craft looks ahead about twice a second. The ordinal passed along with
// this spreads the looks of a squadron over different frames.
static constexpr int framesBetweenLooks = 30;
/// Degrees a second in which a wreck tumbles at most.
static constexpr float tumbling = 240;

FighterGroupController* FighterController::group() const { return squadron.get(); }
bool FighterController::isLeader() const { return squadron && squadron->leaderFighter() == this; }
bool FighterController::isAvoiding() const { return !flyawayEnd.isDue(clock()); }
bool FighterController::isDogfighting() const { return squadron && squadron->dogfightTarget(); }

void FighterController::fields(Fields& f) {
    f("engineEffect", engineEffect);
    f("trailEffect", trailEffect);
    f("sound", sound);
}

void FighterController::onCreate() {
    ship = &require<ShipController>();
    ownGun = &require<TurretController>();
    haste = StatBuff(unit().buffController(), BuffType::ForwardSpeed);
    unit().onBreakingApart.subscribe(*this, &FighterController::fall);
    unit().onPrimaryExplosionStart.subscribe(*this, [this] {
        if (unit().isPlayerOwned())
            BattleChatterService::play({speakerOf(unit()), ChatterInfo::Situation::FighterDestroyed}, 0.5f);
    });
    // This call is virtual: a boarding shuttle replaces the subscriptions altogether, while an
    // elite gunship adds its own to those of its base.
    setupWeapons();
}

// Needs the components that onCreate has fetched. Ship and turret start as copies of what the
// craft has now, so whatever the record does not set keeps its value from the template.
void FighterController::join(FighterGroupController& group, const Fighter& record) {
    squadron = group;
    unit().squadron = group.object();
    Ship numbers = unit().ship;
    numbers.prefabName = record.prefabName;
    numbers.display.names = record.display.names;
    numbers.display.spritePath = record.display.spritePath;
    numbers.maxHitPoints = record.maxHitPoints;
    numbers.forwardAcceleration = record.forwardAcceleration;
    numbers.maxForwardSpeed = record.maxForwardSpeed;
    numbers.rotateSpeed = record.rotateSpeed;
    numbers.evasion = record.evasion;

    Turret turret = gun().turret;
    turret.accuracy = record.accuracy;
    turret.reloadTime = record.reloadTime;
    turret.range = record.range;
    turret.projectileDamage = record.projectileDamage;
    // The record can take this ability away but not grant it: a gun that its template bars from
    // missiles stays barred, and one without projectile damage does not aim at them.
    turret.canTargetProjectiles &= record.projectileDamage > 0;
    turret.shipMinDamage = record.shipMinDamage;
    turret.shipMaxDamage = record.shipMaxDamage;
    turret.critChance = record.critChance;
    turret.critMultiplier = record.critMultiplier;
    gun().setup(turret);

    flyawaySpeedBuff = record.flyawaySpeedBuff;
    flyawayDuration = record.flyawayDuration;
    ammoConsumption = record.ammoConsumption;
    maxAmmo = record.maxAmmo;
    setCurrentAmmo(maxAmmo);
    unit().setup(numbers);
}

// A shot at a ship and a shot at a missile cost the same, since both go through spendAmmo.
void FighterController::setupWeapons() {
    gun().onFiredAtShip.subscribe(*this, [this](ShipController&) { spendAmmo(); });
    gun().onFiredAtProjectile.subscribe(*this, [this](ProjectileController&) { spendAmmo(); });
}

// The shout comes when the count changes to zero or less, so setting 0 twice is heard once. Fresh
// rounds release this craft's own hold on turretsOff; holds of others stay.
void FighterController::setCurrentAmmo(int rounds) {
    if (rounds <= 0 && rounds != ammo && unit().isPlayerOwned())
        BattleChatterService::play({speakerOf(unit()), ChatterInfo::Situation::FighterAmmoDepleted});
    ammo = rounds;
    unit().turretsOff.set(*this, ammo <= 0);
}

void FighterController::onEnable() {
    const Vector3 light = SideColours::light(unit());
    if (!trailEffect.empty()) trail = engine().effects.play(trailEffect, {.on = object(), .tint = light});
    const Model& model = require<ModelRenderer>().shape();
    // The flames are stored in the order in which the model lists its nozzles. showEngines pairs
    // the two by index and depends on that order.
    for (int nozzle : model.numbered("engine_")) {
        const Pose& place = model.nodes[size_t(nozzle)].inModel;
        flames.push_back(engine().effects.play(
            engineEffect,
            {.position = place.position, .rotation = place.rotation, .on = object(), .power = 0, .tint = light}));
    }
    // The flames were started with power 0, so this gives them their proper strength at once.
    showEngines();
}

// Each number is cleared as it is handed over, so being switched off twice stops nothing twice,
// and onEnable begins with an empty list of flames.
void FighterController::onDisable() {
    engine().effects.stop(std::exchange(trail, 0));
    for (int flame : std::exchange(flames, {})) engine().effects.stop(flame);
    engine().sound.stop(std::exchange(hum, 0), 0.5f);
}

void FighterController::showEngines() {
    constexpr float idling = 0.35f, ownVolume = 0.3f, othersVolume = 0.08f;
    // The power runs from idling to 1 with the speed: at half of the top speed it is 0.35 + 0.65 *
    // 0.5 = 0.675. The inner limit keeps a top speed of 0 from dividing by zero, the outer one
    // caps a craft that is faster than its top speed.
    const float power =
        std::lerp(idling, 1.f, std::min(1.f, length(velocity) / std::max(1.f, unit().ship.maxForwardSpeed)));
    auto& model = require<ModelRenderer>();
    model.engines = power;
    const std::vector<int> nozzles = model.shape().numbered("engine_");
    for (size_t i = 0; i < flames.size(); ++i) {
        const Pose& place = model.shape().nodes[size_t(nozzles[i])].inModel;
        engine().effects.change(flames[i], {.position = place.position,
                                            .rotation = place.rotation,
                                            .on = object(),
                                            .power = power,
                                            .tint = SideColours::light(unit())});
    }
    // Only the leader starts the hum, so a squadron does not sound once for each craft. As this is
    // asked again on each call, a new leader starts its own.
    if (sound.empty() || !running() || !isLeader() || engine().sound.playing(hum)) return;
    hum = engine().sound.play(
        "Sound/" + sound,
        {.volume = unit().isPlayerOwned() ? ownVolume : othersVolume, .loop = true, .on = object(), .owner = *this});
}

void FighterController::performFlyaway() {
    const Quaternion nose = transform().rotation();
    // The direction is drawn beside the nose, left or right with equal chance, and then turned
    // into world space, so it stays put while the craft turns. During a break away only the timer
    // is renewed; a new draw would make the craft zigzag.
    if (!isAvoiding())
        flyawayDirection = nose * normalized(Vector3{Random::chance(0.5f) ? 1 : -1, Random::real(-0.4f, 0.7f), 0.3f});
    flyawayEnd = {clock(), flyawayDuration};
}

// The branches go by rank: being carried beats a stop, a stop beats guidance, and guidance beats
// the craft's own choice. The three values set first would otherwise linger from an earlier call,
// as not all branches set them.
void FighterController::steer(Flock::Craft& craft) {
    craft.haste = 1;
    craft.goalVelocity = {};
    craft.keepsHeading = false;
    if (flightOff.held()) {
        // The craft is moved by whoever holds flightOff, as a shuttle does while it clings to a
        // hull.
        craft.flight = Flock::Flight::Carried;
    } else if (unit().steeringOff.held() || !unit().behaviorsEnabled()) {
        craft.flight = Flock::Flight::Place;
        // Its own position as the goal keeps the craft where it is; the heading stays as it was.
        craft.goal = craft.position;
    } else if (guidance) {
        craft.flight = Flock::Flight::Place;
        craft.goal = guidance->place;
        craft.goalVelocity = guidance->velocity;
        craft.heading = guidance->heading;
        craft.haste = guidance->haste;
    } else {
        chooseFlight(craft);
    }
}

void FighterController::face(Flock::Craft& craft, const SceneObject& target) {
    craft.heading = normalized(target.transform.position() - craft.position);
    craft.keepsHeading = true;
}

// The craft must have joined a squadron, as this is used without a check. Without prey it keeps
// formation.
void FighterController::chooseFlight(Flock::Craft& craft) {
    const SceneObject* prey = squadron->dogfightTarget();
    if (!prey) return keepFormation(craft);
    const auto* ship = prey->get<ShipController>();
    // Missiles and other fighters are small enough to face all the time, so a running break away
    // is ended for them. Before a bigger ship the craft flies on until something blocks its way:
    // with a gun range of 500 it breaks away from what is within 400.
    if (!ship || ship->unitType == UnitType::Fighter) {
        resetFlyaway();
        face(craft, *prey);
    } else if (clock().everyGameFrames(framesBetweenLooks, ordinal()) &&
               squadron->flock.isBlocked(craft, gun().turret.range * avoidanceRange)) {
        performFlyaway();
    }
    craft.flight = isAvoiding() ? Flock::Flight::BreakAway : Flock::Flight::Swarm;
    // For a break away the goal is a direction, not a place.
    craft.goal = flyawayDirection;
    craft.haste = isAvoiding() ? flyawaySpeedBuff : 1;
}

// The slot's velocity goes along with its place, so that the craft can move with the formation and
// not trail behind it. A watched object overrides the slot's heading but not its place.
void FighterController::keepFormation(Flock::Craft& craft) const {
    const FighterGroupController::Slot slot = squadron->getFormationPosition(*this);
    craft.flight = Flock::Flight::Place;
    craft.goal = squadron->flock.clearOfHulls(slot.place);
    craft.goalVelocity = slot.velocity;
    craft.heading = slot.heading;
    if (squadron->watched()) face(craft, *squadron->watched());
}

// The wreck keeps the craft's last velocity, so it flies on instead of stopping dead. Its spin is
// drawn for each axis: up to 60 degrees a second either way about the first two, up to 240 about
// the third.
void FighterController::fall() {
    auto any = [] { return Random::real(-tumbling, tumbling); };
    unit().shove(velocity, {any() / 4, any() / 4, any()});
}
