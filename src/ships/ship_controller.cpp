/*
 * Holds the state of one unit, such as its record, side, selection and the shoves it has received,
 * and passes changes on to its parts. onCreate shapes the hull and finds the side before setup
 * fills the hit points and lets the parts set themselves up. Behaviours are switched through
 * Holds: callers set theirs, and followSwitches compares the outcome with what it applied last, at
 * once and again each frame. A change of side or disguise moves the unit in the registry before a
 * new target is sought.
 */
#include "ships/ship_controller.h"

#include "combat/battle_chatter_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_stage.h"
#include "engine/base/log.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "engine/physics/collider.h"
#include "foundation/constants.h"
#include "foundation/find_by.h"
#include "foundation/saves/prefs_service.h"
#include "ships/conditions/ship_aux_power_controller.h"
#include "ships/conditions/ship_veterancy_controller.h"
#include "ships/crew_member.h"
#include "ships/faction_changer.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/flight/ship_patrol_controller.h"
#include "ships/flight/ship_thruster_controller.h"
#include "ships/hull/armor_controller.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/player_target.h"
#include "ships/ship_instance_manager.h"
#include "ships/side_colours.h"

static const RegisterComponent<ShipController> registered;

void ShipController::fields(Fields& f) {
    BreakableController::fields(f);
    f("ship", ship);
    f("unitType", unitType);
}

/// A ship's hull is the shape of its model, and its guns and tubes stand where the model has them.
void ShipController::takeShape() {
    auto* model = get<ModelRenderer>();
    if (!model || model->model.empty()) return;
    // A collider that brings points of its own keeps them.
    if (auto* hull = get<ConvexCollider>(); hull && hull->points.empty()) hull->model = model->model;
    // Makes a child object for each numbered node with this prefix, with the place, rotation and
    // scale that the node has in the model. Without such nodes the list is empty.
    auto placesFor = [&](const std::string& prefix) {
        std::vector<Handle<SceneObject>> places;
        for (int number : model->shape().numbered(prefix)) {
            const Model::Node& node = model->shape().nodes[size_t(number)];
            SceneObject& place = scene().create(
                node.name, {.position = node.inModel.position, .rotation = node.inModel.rotation, .parent = &object()});
            place.transform.setLocalScale(node.inModel.scale);
            places.emplace_back(place);
        }
        return places;
    };
    tubes = placesFor("missile_");
    // A tube gets its object at once, while the mounts stay bare places here.
    for (Handle<SceneObject> tube : tubes) scene().instantiate("missile_tube", {.parent = tube.get()});
    mounts = placesFor("turret_");
}

ShipController* ShipController::of(const Collider& collider) {
    return collider.isTrigger ? nullptr : collider.object().getInParents<ShipController>();
}

void ShipController::onCreate() {
    takeShape();
    side = sideOf(object());
    SideColours::highlight(*this);
    onPrimaryExplosionTriggerEnter.subscribe(*this, &ShipController::onBlastTouches);
    // A unit without a record of its own is looked up by its object's name up to the first blank:
    // "Corvette 2" asks for "Corvette", and a name without a blank is taken whole. When nothing is
    // found, setup does not run.
    const Ship* own = ship.prefabName.empty() ? Ship::named(object().name.substr(0, object().name.find(' '))) : &ship;
    if (own) setup(*own);
}

void ShipController::setup(const Ship& record) {
    ship = record;
    hitPoints = 0;  // so that a smaller hull than before is no blow
    setHitPoints(ship.getMaxHp());
    // The parts come after the record and the hit points, so that they can read the new values
    // from the ship. onSetup follows last, when all of them are done.
    if (auto* plates = armorController()) plates->setup();
    if (auto* systems = subsystemsController()) systems->setup();
    if (auto* veteran = veterancyController()) veteran->setup();
    onSetup.raise();
}

void ShipController::syncStatsWithPlayerDefault() {
    const std::string& name = object().name;
    auto& saved = PrefsService::playableShips();
    const Ship* found = findBy(saved, name, &Ship::prefabName);
    // An exact name wins. Otherwise the first saved ship whose name is the same without its prefix
    // is taken, and the later ones are passed over.
    for (const Ship& other : saved)
        if (!found && Constants::withoutPrefix(other.prefabName) == Constants::withoutPrefix(name)) found = &other;
    if (!found) return logInfo(name + " not found in defaultShips!");
    logInfo(name + " synced with " + found->prefabName + " from defaultShips");
    setup(*found);
}

void ShipController::convertToHangarMode() {
    setDamageLevel(PersistentDamageLevel::None);
    for (CrewMember* member : object().allInChildren<CrewMember>(Which::All)) member->destroy();
    // The list is filled before the loop begins, so no part is searched for after another has
    // gone. A part that the ship lacks is null and skipped.
    for (Component* part :
         std::initializer_list<Component*>{get<ShipPatrolController>(), movementController(), thrusterController(),
                                           armorController(), buffController(), apController(), subsystemsController()})
        if (part) part->destroy();
}

float ShipController::buff(BuffType type) const {
    ShipBuffController* store = buffController();
    // Without a store the value is 1, which leaves a stat unchanged when multiplied by it.
    return store ? store->getValue(type) : 1;
}

/// Aboard the flagship the crew always rests: the player does its work.
void ShipController::toggleAllShipBehaviors(const Owner& owner, bool enabled) {
    hasOrders = !isPlayerPrimaryUnit;
    offChart.set(owner, !enabled);
    switchBehaviors(owner, enabled);
}

// Unlike toggleAllShipBehaviors this leaves hasOrders and offChart alone, so only the behaviours
// rest.
void ShipController::stun(const Owner& owner) { switchBehaviors(owner, false); }

bool ShipController::canBeFetched() const { return object().tag == Constants::Tag::Pickup; }

void ShipController::switchBehaviors(const Owner& owner, bool enabled) {
    // Each owner has its own hold: when two have switched the ship off, it stays off until both
    // have let go. The hold on damage goes with the others, so a ship that is switched off cannot
    // be hurt.
    for (Holds* part : {&behaviorsOff, &turretsOff, &abilitiesOff, &grabberOff, &damageOff}) part->set(owner, !enabled);
    if (auto* patrol = get<ShipPatrolController>()) patrol->clear(true);
    // Applies the change now; otherwise the parts would go on until the next frame.
    followSwitches();
}

void ShipController::setNpcEnabled(const Owner& owner, bool enabled) {
    hasOrders = !isPlayerPrimaryUnit;
    crewOff.set(owner, !enabled);
    followSwitches();
}

/// An owner may have gone without a word.
void ShipController::onFrame(float) { followSwitches(); }

void ShipController::followSwitches() {
    // exchange stores the new state and returns the old one, so the crew is walked through only
    // when the answer has changed, though this runs each frame.
    if (bool on = npcEnabled(); std::exchange(isCrewOn, on) != on)
        for (CrewMember* member : object().allInChildren<CrewMember>(Which::All)) member->setEnabled(on);
    bool on = behaviorsEnabled();
    // A wreck returns before the exchange, so its parts are left as they are.
    if (isDestroyed || std::exchange(arePartsOn, on) == on) return;
    auto* pilot = movementController();
    // A ship on its way out keeps its pilot and thrusters when its behaviours are switched off, so
    // that it can finish leaving; the other parts stop.
    const bool flies = on || (pilot && pilot->isLeaving());
    for (Component* part : std::initializer_list<Component*>{pilot, thrusterController()})
        if (part) part->setEnabled(flies);
    for (Component* part : std::initializer_list<Component*>{apController(), subsystemsController(), armorController()})
        if (part) part->setEnabled(on);
}

void ShipController::setSelected(bool value) {
    // The value is stored before the checks, so deselecting takes effect although it returns here.
    // Selecting twice does nothing the second time.
    if (std::exchange(selected, value) == value || !value || isDestroyed) return;
    // Made at the first selection and kept for the later ones.
    if (!selector) selector = scene().instantiate("selector", {.parent = &object()});
    if (BattleStage::isFought()) BattleChatterService::playShip(ChatterInfo::Situation::UnitSelect);
}

bool ShipController::isPlayerOwned() const { return object().tag == Constants::Tag::Player; }

void ShipController::setFaction(Faction faction) {
    if (isDestroyed) return;  // a wreck stays on its side, and nobody fits it out anew
    Faction before = std::exchange(side, faction);
    // A ship of the player changes its side and colours, but is not moved in the registry here.
    if (!isPlayerOwned() && faction != before) {
        logInfo("setNPCFaction: " + object().name + ", " + nameOf(before) + " -> " + nameOf(faction));
        // Must be asked before the move. The new target is sought after it, so that a unit that
        // has just left the enemies is not found among them again.
        bool wasTarget = PlayerTarget::is(*this);
        FactionChanger::setFaction(*this);
        if (auto* registry = ShipInstanceManager::instance()) registry->move(*this, faction);
        if (wasTarget) PlayerTarget::closestTo(transform().position());
    }
    SideColours::highlight(*this);
    onFactionChanged.raise(faction);
}

void ShipController::setDisguised(bool disguised) {
    if (isDeadOrDestroyed() || std::exchange(disguise, disguised) == disguised) return;
    const bool wasTarget = PlayerTarget::is(*this);
    if (auto* registry = ShipInstanceManager::instance())
        registry->move(*this, disguised ? Faction::Neutral : faction());
    if (disguised && wasTarget) PlayerTarget::closestTo(transform().position());
    SideColours::highlight(*this);
}

void ShipController::shove(Vector3 velocity, Vector3 spin) {
    if (unitType == UnitType::Structure) return;
    // Shoves add up: two of 5 in one direction make 10, and opposite ones cancel each other.
    shoved += velocity;
    spinning += spin;
}

/// Brakes a ship that is shoved towards a hull: it would still be carried by as many units as its speed is.
void ShipController::brakeBefore(const BreakableController& hull) {
    const Vector3 apart = hull.transform().position() - transform().position(), way{apart.x, 0, apart.z};
    // Only the part of the motion that points at the hull counts, and height is ignored. With
    // centres 50 apart and radii of 10 and 15 the room is 25; a speed of 40 is then cut by 15, and
    // motion sideways stays. Hulls that already overlap have a room of 0.
    const float room = std::max(length(way) - hull.radius() - radius(), 0.f), speed = dot(shoved, normalized(way));
    if (speed > room) shove(normalized(way) * (room - speed));
}

void ShipController::glide(float seconds) {
    // Units and degrees a second below which nobody sees a motion.
    constexpr float least = 0.001f;
    if (shoved == Vector3() && spinning == Vector3()) return;
    transform().move(shoved * seconds);
    transform().setRotation(fromAngles(spinning * seconds) * transform().rotation());
    // Each step takes away the share that it lasts: at 0.02 seconds a speed of 10 moves the ship
    // by 0.2 and falls to 9.8, which adds up to about 10 units in all. Below the least it becomes
    // exactly zero, so that the check above can end the work.
    for (Vector3* motion : {&shoved, &spinning})
        *motion = length(*motion) > least ? *motion * (1 - seconds) : Vector3();
}

void ShipController::onPhysicsStep(float seconds) {
    // The glide comes first, so that a shove beyond the boundary is set back in the same step.
    glide(seconds);
    auto* environment = BattleEnvironmentService::instance();
    if (!environment || boundaryOff.held() || BattleStage::isOver()) return;
    Bounds bounds = environment->battleBoundaryBounds();
    Vector3 place = transform().position(), inside = glm::clamp(place, bounds.lowest, bounds.highest);
    if (inside != place) transform().setPosition(inside);
}

bool ShipController::needsRoom() const {
    return !isDeadOrDestroyed() && (unitType == UnitType::Ship || unitType == UnitType::Structure);
}

// False when the point lies in a solid collider or nearer than minDistance to one. The centre is
// measured as well, which also decides for a ship without solid colliders. With a minDistance of 0
// only the inside counts.
bool ShipController::isPointOutsideShip(Vector3 point, float minDistance, bool ignoreY) const {
    // With ignoreY the other point is lifted to the height of this one, so only the distance on
    // the plane is left.
    auto apart = [&](Vector3 from) { return distance(point, ignoreY ? Vector3{from.x, point.y, from.z} : from); };
    for (Collider* collider : object().allInChildren<Collider>(Which::All)) {
        if (collider->isTrigger) continue;
        if (collider->contains(point)) return false;
        if (minDistance != 0 && apart(collider->closestPoint(point)) < minDistance) return false;
    }
    return apart(transform().position()) >= minDistance;
}

Vector3 ShipController::nearestHull(Vector3 point) const {
    // The ship's own position is the answer when it has no solid collider.
    Vector3 nearest = transform().position();
    float least = std::numeric_limits<float>::max();
    for (const Collider* hull : object().allInChildren<Collider>()) {
        if (hull->isTrigger) continue;
        const Vector3 spot = hull->closestPoint(point);
        if (distance(spot, point) >= least) continue;
        least = distance(spot, point);
        nearest = spot;
    }
    return nearest;
}

bool ShipController::isOnScreen() const {
    auto* model = get<ModelRenderer>();
    return model && model->isOnScreen();
}

// Remembers the part once it is found. While there is none, each call searches the children again,
// so a part that is added later is found, too.
template <class T> T* ShipController::Part<T>::in(const SceneObject& object) const {
    if (!known) known = object.getInChildren<T>(Which::All);
    return known.get();
}
// The body of the template stands in this file, so other files can link only against the types
// listed here. A new kind of part needs its own line.
template struct ShipController::Part<ArmorController>;
template struct ShipController::Part<ShipAuxPowerController>;
template struct ShipController::Part<ShipBuffController>;
template struct ShipController::Part<ShipMovementController>;
template struct ShipController::Part<ShipSubsystemsController>;
template struct ShipController::Part<ShipThrusterController>;
template struct ShipController::Part<ShipVeterancyController>;
