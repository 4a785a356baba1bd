/*
 * Runs several craft as one unit. A frame drops the dead craft, follows the holds that make the
 * squadron rest, looks for prey, settles whether it is in combat, and moves station, the point
 * that the leader follows, towards the goal of the current order. A physics step flies the craft
 * through the flock and then puts the squadron's own object where its leader is. The lists members
 * and flock.craft run side by side and must keep the same order and length. Until spawnFighters
 * has made the craft, a frame does nothing.
 */
#include "npc/squadrons/fighter_group_controller.h"

#include <algorithm>

#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "combat/player_command.h"
#include "engine/engine.h"
#include "foundation/constants.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/motion/patrol.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/squadron_foes.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/unit_voice.h"
#include "weapons/turrets/target_scan.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<FighterGroupController> registered;

/// How far from a click the squadron's target may be: a ship, and another squadron.
static constexpr float shipClickRange = 15, squadronClickRange = 25;
/// How near to its point the leader counts as there.
static constexpr float arrivalDistance = 5;
/// The zone of a squadron that guards a friend, and how far its craft keep apart then.
static constexpr float guardZone = 125, guardSpacing = 2;
static constexpr int framesBetweenIdleChecks = 30;
/// How many times as fast as usual craft turn in a fight, and how far they keep apart.
static constexpr float dogfightAgility = 5, dogfightSeparation = 50;

/// What the two stances differ in.
struct StanceTraits {
    /// The part of its guns' range within which a squadron fires at ships. At missiles it always fires at full range.
    float gunRange;
    /// What the distances between its craft are multiplied by.
    float spread;
    /// Seconds for which a squadron is in combat at least.
    float minCombatToIdleDelay;
};
static const StanceTraits& traitsOf(UnitStance stance) {
    static constexpr StanceTraits defensive{0.4f, 1, 3}, aggressive{1, 1.5f, 10};
    return stance == UnitStance::Aggressive ? aggressive : defensive;
}

void FighterGroupController::fields(Fields& f) {
    f("prefab", prefab);
    f("spawnOnStart", spawnOnStart);
    f("attackFriendlyOnly", attackFriendlyOnly);
    f("engagementZoneWide", engagementZoneWide);
    f("engagementZoneFocus", engagementZoneFocus);
    f("formationRowCapacity", formation.rowCapacity);
    f("formationSeparationDistance", formation.spacing);
    f("autoDockDistance", docking.autoDockDistance);
    f("dockWhenOutOfAmmo", docking.dockWhenOutOfAmmo);
}

// The object is made inactive, so that its tag, side and spawnOnStart are set before it wakes. The
// caller still has to add the squadron to FighterGroups.
FighterGroupController& FighterGroupController::create(const Order& order) {
    Scene& scene = Engine::current().scene();
    SceneObject& object = scene.instantiate(Constants::withoutPrefix(order.kind) + "_group",
                                            {.position = order.place, .rotation = order.rotation, .active = false});
    // Ownership goes before faction here. isPlayerOwned reads this tag later, and spawnFighters
    // hands it on to the craft.
    object.tag = order.isPlayerOwned               ? Constants::Tag::Player
                 : order.faction == Faction::Enemy ? Constants::Tag::Enemy
                                                   : Constants::Tag::Untagged;
    auto& group = object.require<FighterGroupController>();
    group.side = order.faction;
    // Its template may say otherwise, and then onStart would make the craft a second time, without
    // regard to order.count.
    group.spawnOnStart = false;
    object.setActive(true);
    group.spawnFighters(order.count);
    return group;
}

FighterGroupController& FighterGroupController::spawnStandalonePlayerFighterGroup(const std::string& kind,
                                                                                  Vector3 place) {
    FighterGroupController& group = create({.kind = kind, .isPlayerOwned = true, .place = place});
    group.doWithoutCarrier();
    FighterGroups::current().add(group);
    return group;
}

// Call this after spawnFighters, which makes new craft with their own costs and may copy the
// record anew, with the docking ability in it. At a cost of 0, spendAmmo takes nothing away.
void FighterGroupController::doWithoutCarrier() {
    std::erase(fighter.abilityPrefabNames, "ability_dock_fighter_group");
    for (FighterController* craft : fighters()) craft->ammoConsumption = 0;
}

bool FighterGroupController::isPlayerOwned() const { return object().tag == Constants::Tag::Player; }

void FighterGroupController::onStart() {
    // A reach of 0 means that spawnFighters has not run yet; one that has been set already is
    // kept.
    if (reach == 0) reach = engagementZoneWide;
    if (engagementZoneFocus >= engagementZoneWide)
        throw std::runtime_error("$engagementZoneFocus radius (" + FloatExtensions::prettyFormat(engagementZoneFocus) +
                                 ") cannot be equal to or greater than $engagementZoneWide (" +
                                 FloatExtensions::prettyFormat(engagementZoneWide) + ")!");
    // From here on it concerns a squadron that makes its own craft: it reads its side from its
    // object and makes itself known to the battle. One that came from create has its side and
    // craft already.
    if (!spawnOnStart) return;
    side = sideOf(object());
    spawnFighters();
    FighterGroups::current().add(*this);
}

/// The new craft stand in formation, ready.
void FighterGroupController::spawnFighters(int count) {
    // Craft from an earlier call go first, and both lists are emptied together. fighters() returns
    // a list of its own, so destroying craft while walking through it does not disturb the loop.
    for (FighterController* craft : fighters()) craft->object().destroy();
    members.clear();
    flock.craft.clear();
    scan = std::make_shared<TargetScan>();
    scan->seesObstacles = true;
    reach = engagementZoneWide;
    // For a kind that is not found, the record stays as it was, and its count decides below, with
    // at least one craft.
    if (const Fighter* known = Fighter::findPlayableFighter(prefab)) fighter = *known;
    const Pose pose = transform().pose();
    station = pose.position;
    const int size = count > 0 ? count : std::max(1, fighter.count);
    // Index 0 becomes the leader and gets the middle place. Each craft is made inactive, so that
    // its tag and layer are set before it wakes. All guns are mounted with the one scan that
    // lookAround renews.
    for (int i = 0; i < size; ++i) {
        const Vector3 place = FighterFormation::applyFormationOffsets(
            stance, pose, FighterFormation::placeBesideLeader(i, size, formation));
        SceneObject& made =
            scene().instantiate(prefab, {.position = place, .rotation = pose.rotation, .active = false});
        made.tag = object().tag;
        made.layer = layerOf(side);
        made.setActive(true);
        auto& craft = made.require<FighterController>();
        craft.join(*this, fighter);
        craft.gun().mountOn(craft.unit(), scan);
        members.emplace_back(craft);
        flock.craft.push_back({.position = place, .rotation = pose.rotation});
    }
    // This walks through both lists by index, so it waits until they are full.
    measureCraft();
    // lastHp starts at the full sum, so that the first updateCombat sees no loss. A fullHp above 0
    // also tells onFrame that the craft have been made.
    fullHp = lastHp = currentHp();
    fullSize = size;
}

// A handle may be empty because its object is gone, or still point to a craft that is dead;
// neither counts.
static bool lives(const Handle<FighterController>& craft) { return craft && !craft->unit().isDeadOrDestroyed(); }

// Keeps the order of members, so when the leader dies the next living craft takes his place. Until
// bury has run, the list may be shorter than members, and its indices do not fit flock.craft.
std::vector<FighterController*> FighterGroupController::fighters() const {
    std::vector<FighterController*> living;
    for (auto& craft : members)
        if (lives(craft)) living.push_back(craft.get());
    return living;
}

FighterController* FighterGroupController::leaderFighter() const {
    const auto first = std::ranges::find_if(members, lives);
    return first == members.end() ? nullptr : first->get();
}

Vector3 FighterGroupController::wayToSign() const {
    // With the leader drawn at x = 0 and his neighbour at x = 10, the result is 5 along x. A lone
    // craft gives zero, so the sign sits on the leader.
    const auto living = fighters();
    if (living.size() < 2) return {};
    return (living[1]->transform().drawn().position - living[0]->transform().drawn().position) / 2.f;
}

ChatterInfo::Speaker FighterGroupController::speaker() const {
    const FighterController* leader = leaderFighter();
    return leader ? speakerOf(leader->unit()) : ChatterInfo::Speaker::FighterGroup;
}

bool FighterGroupController::isOut() const {
    const FighterController* leader = leaderFighter();
    return leader && leader->object().active();
}

/// The sum over the living craft.
static auto sumOf(const std::vector<Handle<FighterController>>& members, auto value) {
    // The type comes from what value returns: float for hit points, int for rounds. decltype does
    // not evaluate its operand, so members may be empty, and the sum is then 0.
    decltype(value(*members[0])) sum = 0;
    for (auto& craft : members)
        if (lives(craft)) sum += value(*craft);
    return sum;
}

float FighterGroupController::currentHp() const {
    return sumOf(members, [](const FighterController& craft) { return craft.unit().currentHitPoints(); });
}
int FighterGroupController::totalAmmo() const {
    return sumOf(members, [](const FighterController& craft) { return craft.currentAmmo(); });
}
int FighterGroupController::maxAmmo() const {
    return sumOf(members, [](const FighterController& craft) { return craft.maxAmmo; });
}

// The leader's pace counts for the whole squadron. Without a leader it is 0.
float FighterGroupController::speed() const {
    const FighterController* leader = leaderFighter();
    return leader ? leader->unit().ship.getMaxForwardSpeed() * leader->unit().buff(BuffType::ForwardSpeed) : 0;
}

// The wanted craft must be among the living, so there must be at least one. The leader is sent to
// station, with his heading levelled; the others take their places from where he really is and
// move at his velocity, so they stay with him even when he lags behind station.
FighterGroupController::Slot FighterGroupController::getFormationPosition(const FighterController& wanted) const {
    const auto living = fighters();
    const FighterController* leader = living.front();
    // An escort looks ahead with its friend.
    const Vector3 heading = guarded() ? guarded()->transform.forward() : leader->transform().forward();
    if (&wanted == leader) return {station, {}, normalized(heading * Vector3(1, 0, 1))};
    // The index counts living craft only, so the formation closes its gaps when one dies.
    const int index = int(std::ranges::find(living, &wanted) - living.begin());
    FighterFormation::Measure measure = formation;
    // A spacing of 5 becomes 7.5 when aggressive, and 5 * 1.5 * 2 = 15 around a guarded friend.
    measure.spacing *= traitsOf(stance).spread * (guarded() ? guardSpacing : 1);
    // The places beside the leader stay level when he leans.
    const Pose pose{leader->transform().position(), looking(heading)};
    const Vector2 offsets = FighterFormation::placeBesideLeader(index, int(living.size()), measure);
    return {FighterFormation::applyFormationOffsets(stance, pose, offsets), leader->velocity, heading};
}

/// What its craft can do changes seldom.
void FighterGroupController::measureCraft() {
    // The same index must mean the same craft in both lists. spawnFighters and each lookAround
    // call this, so a new stance reaches the guns, and new prey the turn rate, with the next look
    // and not at once.
    for (size_t i = 0; i < members.size(); ++i) {
        if (!members[i]) continue;
        const ShipController& unit = members[i]->unit();
        Flock::Craft& craft = flock.craft[i];
        craft.topSpeed = unit.ship.getMaxForwardSpeed() * unit.buff(BuffType::ForwardSpeed);
        craft.acceleration = unit.ship.getForwardAccel() * unit.buff(BuffType::ForwardSpeed);
        craft.turnRate = unit.ship.getRotateSpeed() * unit.buff(BuffType::RotateSpeed) * (prey ? dogfightAgility : 1);
        members[i]->gun().shipRangeMultiplier = traitsOf(stance).gunRange;
        members[i]->showEngines();
    }
}

// bury has to come first, because the calls to front() below need a craft in both lists. A resting
// squadron does not fly, but its object still follows the leader.
void FighterGroupController::onPhysicsStep(float seconds) {
    bury();
    if (members.empty()) return;
    if (!isResting) fly(seconds);
    const Pose leader = members.front()->transform().pose();
    transform().setPosition(leader.position);
    transform().setRotation(leader.rotation);
    // While somebody carries the leader, station goes with him; otherwise he would fly back to the
    // old point once he is let go.
    if (flock.craft.front().flight == Flock::Flight::Carried) station = leader.position;
}

/// Flies all craft in one pass. Others may have moved them since the last one.
void FighterGroupController::fly(float seconds) {
    // The first loop gathers where the craft are and what they want, the flock then moves them
    // together, and the last loop writes the result back.
    for (size_t i = 0; i < members.size(); ++i) {
        Flock::Craft& craft = flock.craft[i];
        // The exchange stores the true place and yields the old one, so way is what the craft has
        // moved since the last step, whoever moved it.
        const Vector3 place = members[i]->transform().position(), way = place - std::exchange(craft.position, place);
        members[i]->steer(craft);
        if (craft.flight != Flock::Flight::Carried) continue;
        // A carried craft gets the velocity with which it was really moved, capped at its top
        // speed. Moved 2 units in 0.02 seconds it would have 100 units a second; with a top speed
        // of 30 it gets 30.
        craft.velocity = moveTowards({}, way / seconds, craft.topSpeed);
        craft.rotation = members[i]->transform().rotation();
    }
    if (prey) flock.lure = prey->transform.position();
    // In a fight an aggressive squadron has 1.5 * 50 = 75 here, and a defensive one 50; outside a
    // fight it is 1.5 or 1.
    flock.separation = traitsOf(stance).spread * (prey ? dogfightSeparation : 1);
    flock.step(seconds, clock());
    for (size_t i = 0; i < members.size(); ++i) {
        const Flock::Craft& craft = flock.craft[i];
        members[i]->velocity = craft.velocity;
        // Whoever carries a craft sets its place, so it is not overwritten. Its velocity is passed
        // on above all the same, since a carried leader's formation needs it.
        if (craft.flight == Flock::Flight::Carried) continue;
        members[i]->transform().setPosition(craft.position);
        members[i]->transform().setRotation(craft.rotation);
    }
}

/// Craft that have died leave the formation.
void FighterGroupController::bury() {
    // Runs from the back, so that erasing does not shift craft still to be checked. Both lists
    // lose the same index, which keeps them side by side.
    for (size_t i = members.size(); i-- > 0;) {
        if (lives(members[i])) continue;
        members.erase(members.begin() + std::ptrdiff_t(i));
        flock.craft.erase(flock.craft.begin() + std::ptrdiff_t(i));
    }
}

void FighterGroupController::onFrame(float seconds) {
    // Before the craft are made, members is empty too, and the squadron would end at once.
    if (fullHp == 0) return;
    bury();
    if (members.empty()) {
        // All craft are aboard: their carrier knows what to do.
        if (!docking.isComingAboard()) end();
        return;
    }
    // This comes before the return for resting squadrons; otherwise a squadron that rests would
    // never notice that it may go on.
    followSwitches();
    if (seconds == 0 || isResting || docking.isComingAboard()) return;
    // Looking comes before updateCombat, which takes prey as a sign of contact, and before
    // followOrders, which takes it as a sign of arrival.
    if (scan->nextLook.isDue(clock())) lookAround();
    updateCombat();
    if (clock().everyGameFrames(framesBetweenIdleChecks, ordinal())) updateIdle();
    docking.update(station);
    followOrders(seconds);
}

/// The squadron ends when none of its craft is left.
void FighterGroupController::end() {
    const bool wasTarget = PlayerCommand::current().target() == &object();
    object().destroy();
    if (wasTarget) PlayerTarget::closestTo(transform().position());
}

void FighterGroupController::onDestroy() {
    // The craft are objects of their own and would outlive the squadron, so they are destroyed
    // with it. When the whole scene is unloading, there is nothing to do.
    if (scene().unloading()) return;
    for (FighterController* craft : fighters()) craft->object().destroy();
    if (auto* groups = FighterGroups::instance()) groups->remove(*this);
}

/// An owner of a hold may have gone without a word.
void FighterGroupController::followSwitches() {
    const auto* registry = ShipInstanceManager::instance();
    // Switching off all NPCs does not make a player's squadron rest; a hold on behaviorsOff does.
    isResting = behaviorsOff.held() || (!isPlayerOwned() && registry && registry->areNPCsOff());
    const bool isImmune = isResting || damageOff.held(), isUnarmed = isResting || docking.isDocking();
    // The craft are told only when the answer changes. Resting makes them both immune and unarmed,
    // while docking takes away their guns but not their vulnerability.
    if (std::exchange(wasImmune, isImmune) != isImmune)
        for (FighterController* craft : fighters()) craft->unit().damageOff.set(*this, isImmune);
    if (std::exchange(wasUnarmed, isUnarmed) != isUnarmed)
        for (FighterController* craft : fighters()) craft->unit().turretsOff.set(*this, isUnarmed);
}

// Whom it fights.

void FighterGroupController::lookAround() {
    // With a zone of 35 and a gun range of 30 it covers 60; around a guarded friend, with a zone
    // of 125, it covers 125. This needs a living leader, which onFrame has made sure of.
    scan->cover(std::max(reach, fighter.range * 2));
    scan->renew(leaderFighter()->unit(), side);
    flock.hulls.clear();
    for (const TargetScan::Unit& unit : scan->units)
        if (unit.ship && unit.ship->unitType != UnitType::Fighter && unit.ship->unitType != UnitType::EscapePod)
            flock.hulls.push_back(unit.hitbox);
    for (const TargetScan::Rock& rock : scan->obstacles)
        flock.hulls.push_back({rock.position, Quaternion(), Vector3(rock.radius)});
    flock.hulls.insert(flock.hulls.end(), scan->scenery.begin(), scan->scenery.end());
    // While docking it picks no prey. A threat is watched only while it guards a friend and has no
    // prey.
    prey = docking.isDocking() ? nullptr : SquadronFoes::choose(*this, *scan);
    threat = guarded() && !prey ? SquadronFoes::nearestThreat(*this, *scan) : nullptr;
    // Comes after the choice of prey, because the turn rate depends on it.
    measureCraft();
}

void FighterGroupController::updateCombat() {
    // From 300 down to 280 the loss is 20. It is negative when the craft are mended, which counts
    // as contact too but shows no damage number.
    const float hp = currentHp(), loss = std::exchange(lastHp, hp) - hp;
    const bool isInContact = prey || loss != 0;
    if (loss > 0)
        BattleNews::current().onDamageNumber.raise(
            {.point = middle(),
             .damageValue = loss,
             .minDamage = loss,
             .maxDamage = loss,
             .type = isPlayerOwned() ? DamageTextType::PlayerReceivedSecondary : DamageTextType::Secondary});
    // Clearing the timer lets combat begin at once. Its end has to wait until 3 or 10 seconds,
    // depending on the stance, have passed since it began. Contact that lasts does not renew that
    // time, so after a long fight combat ends as soon as contact does.
    if (isInContact && !inCombat) nextCombatChange = {};
    if (isInContact == inCombat || !nextCombatChange.isDue(clock())) return;
    inCombat = isInContact;
    nextCombatChange = {clock(), traitsOf(stance).minCombatToIdleDelay};
}

/// A squadron that attacks does not stay on the defensive for long.
void FighterGroupController::updateIdle() {
    constexpr float standing = 0.5f;
    if (isOrderedToAttack()) orderStance(UnitStance::Aggressive);
    // Compares station with the one from the last check. During combat the comparison is skipped
    // and lastStation stays old, so a squadron that has moved meanwhile becomes idle one check
    // later.
    idle = !inCombat && station == std::exchange(lastStation, station) && length(leaderFighter()->velocity) < standing;
}

void FighterGroupController::setCurrentStance(UnitStance wanted) {
    // While a friend is guarded, the stance and the zone that guard has set stay as they are.
    if (guarded() || std::exchange(stance, wanted) == wanted) return;
    reach = zoneOf(stance);
}

float FighterGroupController::zoneOf(UnitStance wanted) const {
    return wanted == UnitStance::Defensive ? engagementZoneFocus : engagementZoneWide;
}

void FighterGroupController::orderStance(UnitStance wanted) {
    // setCurrentStance may refuse, so the radio call depends on whether the stance has really
    // changed.
    const UnitStance before = stance;
    setCurrentStance(wanted);
    if (stance == before || !isPlayerOwned()) return;
    BattleChatterService::playAny(stance == UnitStance::Aggressive ? ChatterInfo::Situation::UnitStanceAggressive
                                                                   : ChatterInfo::Situation::UnitStanceDefensive);
}

// Orders.

ShipController* FighterGroupController::focusTargetShip() const {
    return isOrderedToAttack() ? ordered->get<ShipController>() : nullptr;
}

SceneObject* FighterGroupController::findAttackTargetAround(Vector3 point) const {
    const auto* registry = ShipInstanceManager::instance();
    if (!registry) return nullptr;
    // Friendly means the player's side here. An enemy squadron seeks friends, and so does a
    // friendly one with attackFriendlyOnly; an enemy one with attackFriendlyOnly seeks enemies,
    // which are its own side.
    const bool seeksFriends = (side == Faction::Enemy) != attackFriendlyOnly;
    ShipController* ship = seeksFriends ? registry->findClosestFriendlyShip(point, shipClickRange)
                                        : registry->findClosestEnemyShip(point, shipClickRange);
    FighterGroupController* group = FighterGroups::current().closest(
        seeksFriends ? Faction::Friendly : Faction::Enemy, point, seeksFriends ? shipClickRange : squadronClickRange);
    // A squadron that mends its own side may find itself as the closest.
    if (group == this) group = nullptr;
    // At equal distance the ship goes before the squadron.
    if (ship && group)
        return distance(ship->transform().position(), point) <= distance(group->middle(), point) ? &ship->object()
                                                                                                 : &group->object();
    return ship ? &ship->object() : group ? &group->object() : nullptr;
}

SceneObject* FighterGroupController::targetOfOrder(Vector3 point) const {
    if (attackFriendlyOnly) return findAttackTargetAround(point);
    if (auto* group = FighterGroups::current().closest(Faction::Enemy, point, squadronClickRange))
        return &group->object();
    const auto* registry = ShipInstanceManager::instance();
    ShipController* ship = registry ? registry->findClickedEnemyShip(point, shipClickRange) : nullptr;
    return ship ? &ship->object() : nullptr;
}

void FighterGroupController::moveTo(Vector3 point) {
    if (docking.isComingAboard() || members.empty()) return;
    docking.cancelDock();
    // The offer to land must be settled before isOffered is asked: a point that means landing is
    // not searched for enemies.
    docking.offerAt(point);
    SceneObject* enemy = isPlayerOwned() && !docking.isOffered() ? targetOfOrder(point) : nullptr;
    if (enemy) return attack(*enemy);
    // If it was guarding, the friend is dropped before ordered is cleared, and station starts from
    // the squadron's middle.
    leaveFriend();
    ordered = nullptr;
    destination = point;
    obey();
}

void FighterGroupController::attack(SceneObject& target) {
    if (docking.isComingAboard() || members.empty()) return;
    docking.cancelDock();
    // Must come before ordered is set and the stance is changed: while isEscorting holds, the new
    // target would count as a guarded friend, and orderStance would do nothing.
    leaveFriend();
    ordered = target;
    // isSettled compares this with the target's side later, to see whether he has changed it.
    orderedSide = sideOf(target);
    destination.reset();
    if (isPlayerOwned() && !attackFriendlyOnly) {
        if (PlayerCommand::current().target() != &target) PlayerCommand::current().setTarget(&target);
        BattleChatterService::play({speaker(), ChatterInfo::Situation::UnitAttack});
    }
    orderStance(UnitStance::Aggressive);
    obey();
}

void FighterGroupController::guard(SceneObject& friendly) {
    if (docking.isComingAboard() || members.empty()) return;
    docking.cancelDock();
    // Also ends an earlier escort and clears the patrol. It has to come before the new friend is
    // set, since it clears ordered.
    forgetOrders();
    ordered = friendly;
    isEscorting = true;
    // Set directly, because setCurrentStance refuses while a friend is guarded. The zone is that
    // of a guard, not the one that belongs to the stance.
    stance = UnitStance::Aggressive;
    reach = guardZone;
    if (isPlayerOwned()) BattleChatterService::play({speaker(), ChatterInfo::Situation::Guard});
}

void FighterGroupController::obey() {
    moveDuration = 0;
    onMoveStart.raise();
}

/// The squadron sets off from where it is, not from where its friend is. Once he was dead, it may have got another
/// stance.
void FighterGroupController::leaveFriend() {
    // Without an escort nothing happens, so any new order may call this first.
    if (!std::exchange(isEscorting, false)) return;
    reach = zoneOf(stance);
    station = middle();
}

void FighterGroupController::cancelMove() { destination.reset(); }

void FighterGroupController::cancelAttack() {
    leaveFriend();
    ordered = nullptr;
    cancelMove();
}

/// The squadron also forgets where it was to go after the attack.
void FighterGroupController::forgetOrders() {
    cancelAttack();
    if (auto* patrol = get<Patrol>()) patrol->clear(false);
}

/// Whether somebody who was on that side is sunk, has left the battle or has changed sides.
static bool isSettled(const SceneObject* whom, Faction side) {
    // Null stands for a target whose object is gone. One that is neither ship nor squadron is
    // settled only by that or by a change of side.
    if (!whom || sideOf(*whom) != side) return true;
    const auto* ship = whom->get<ShipController>();
    const auto* squadron = whom->get<FighterGroupController>();
    return (ship && ship->isDeadOrDestroyed()) || (squadron && squadron->currentHp() <= 0);
}

/// The point that the squadron follows goes on ahead, at the leader's speed. A squadron that guards a friend has the
/// point there at once, and looks for enemies around him. Whoever fights where he was sent has arrived: his leader may
/// never come near the point itself. Over a hull that lies there he has arrived, too.
void FighterGroupController::followOrders(float seconds) {
    // The number tells that a target was given even when its object is gone and the handle itself
    // tests as empty; without it such an order would not be seen as settled. An escort is left out
    // here.
    if (ordered.number() && !isEscorting && isSettled(ordered.get(), orderedSide)) {
        forgetOrders();
        station = middle();
    }
    // Set anew each frame, so that the squadron follows a home that moves.
    if (docking.isDocking()) destination = docking.home();
    const bool hasOrder = ordered || destination;
    moveDuration = hasOrder && !isEscorting ? moveDuration + seconds : 0;
    if (!hasOrder) return;
    const Vector3 goal = ordered ? ordered->transform.position() : *destination;
    // At 30 units a second and a frame of 0.1 seconds, station goes 3 units further. It stops
    // exactly on the goal, which is why the next comparison may ask for equality.
    station = guarded() ? goal : moveTowards(station, goal, speed() * seconds);
    if (!destination) return;
    const bool isFightingThere = prey && station == *destination;
    const Vector3 away = leaderFighter()->transform().position() - *destination;
    // Height is left out, which lets him arrive above a hull. A leader 3 units off along x and 4
    // along z is at exactly 5 and has arrived.
    if (!isFightingThere && length(Vector2(away.x, away.z)) > arrivalDistance) return;
    // Cleared before the event, so that a new destination set by a listener is not wiped out.
    destination.reset();
    onMoveEnd.raise();
}
