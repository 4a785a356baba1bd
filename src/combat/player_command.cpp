/*
 * Keeps what the player commands: the target, the list of his units, the selected and the marked
 * one, and the Aim that waits for the next click. Handles are used throughout, because units and
 * Aims can vanish at any time; onFrame clears the list and finds a successor for a lost unit.
 * Orders pass takesOrders() before they reach a unit. Selecting a unit or changing the mode
 * cancels a waiting Aim unless it outlasts orders, and the loss or escape of the flagship cancels
 * it in any case.
 */
#include "combat/player_command.h"

#include <algorithm>

#include "combat/battle_camera_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "combat/player_unit.h"
#include "engine/math/random.h"

static const RegisterComponent<PlayerCommand> registered;

Aim::Aim(PointerType cursor) : cursor(cursor) {
    PlayerCommand& command = PlayerCommand::current();
    // Whoever waited before hears onCancelled first, so there is one waiting Aim at the most.
    command.cancelAwaited();
    command.waiting = *this;
}

void PlayerCommand::onCreate() {
    BattleNews& news = BattleNews::current();
    news.onFlagshipLost.subscribe(*this, [this] {
        // Set before anything is raised, so that listeners already find selectUnit and takesOrders
        // refusing.
        isLost = true;
        if (selected) selected->setSelected(false);
        selected = marked = nullptr;
        // Called by itself because setMovementMode spares an Aim that outlasts orders, and does
        // nothing at all while the camera blends.
        cancelAwaited();
        setMovementMode(false);
    });
    news.onPlayerEscaping.subscribe(*this, [this] {
        clearAllWayPoints();
        cancelAwaited();
        setMovementMode(false);
    });
}

void PlayerCommand::setTarget(SceneObject* unit) {
    aimedAt = unit;
    // Raises target() and not `unit`: an excluded unit is announced as null, though aimedAt keeps
    // it.
    onTargetChanged.raise(target());
}

void PlayerCommand::setExcluded(const SceneObject& unit, bool isExcluded) {
    if (isExcluded) excluded.insert(unit.number());
    else excluded.erase(unit.number());
}

PlayerUnit* PlayerCommand::flagship() const { return flown.get(); }

void PlayerCommand::setFlagship(PlayerUnit& unit) {
    flown = unit;
    // Must come before selectUnit, which refuses while the flagship is lost.
    isLost = false;
    addUnit(unit);
    selectUnit(unit);
}

/// Only the flagship, squadrons and what stands in for one can be selected.
static bool isSquadron(const PlayerUnit& unit) { return unit.canBeSelected() && !unit.isFlagship(); }

/// The flagship first, then further ships, then squadrons.
static int placeInList(const PlayerUnit& unit) { return unit.isFlagship() ? 0 : unit.isShip() ? 1 : 2; }

void PlayerCommand::addUnit(PlayerUnit& unit) {
    if (std::ranges::count(listed, Handle(unit))) return;
    // Handles of units that are gone must leave first, since the search below dereferences each
    // one.
    std::erase_if(listed, [](const Handle<PlayerUnit>& other) { return !other; });
    // Inserts before the first unit of a later kind, so equals keep their order: in a list of
    // places 0, 1, 2, 2 a new ship goes to index 2, behind the other ship.
    auto next = std::ranges::find_if(listed, [&](auto& other) { return placeInList(*other) > placeInList(unit); });
    listed.insert(next, unit);
}

void PlayerCommand::removeUnit(const PlayerUnit& unit) { std::erase(listed, Handle(unit)); }

std::vector<PlayerUnit*> PlayerCommand::units() const {
    std::vector<PlayerUnit*> living;
    for (auto& unit : listed)
        if (unit && !unit->isDead()) living.push_back(unit.get());
    return living;
}

bool PlayerCommand::hasFighters() const {
    return std::ranges::any_of(units(), [](const PlayerUnit* unit) { return isSquadron(*unit); });
}

PlayerUnit* PlayerCommand::selectedUnit() const { return selected.get(); }
PlayerUnit* PlayerCommand::markedUnit() const { return marked.get(); }

void PlayerCommand::selectUnit(PlayerUnit& unit) {
    if (isLost) return;
    // Read before `selected` changes. For a unit that cannot be selected it is true each time, so
    // the event comes again with every call.
    const bool isAnother = selected != unit;
    cancelAwaitedByOrder();
    // A deliberate choice ends the time in which orders still mean the lost unit.
    ordersLateUntil = 0;
    marked = unit;
    if (unit.canBeSelected()) {
        if (selected && isAnother) selected->setSelected(false);
        selected = unit;
        unit.setSelected(true);
        if (auto* camera = BattleCameraService::instance()) camera->setupPlayerAndTarget(target(), false);
    }
    if (isAnother) onSelectedUnitChanged.raise(unit);
}

/// Who dies leaves the list. When he was marked, the selected unit is marked again; without one, the first takes over.
void PlayerCommand::onFrame(float) {
    const auto living = units();
    listed.assign(living.begin(), living.end());
    // A handle keeps its number when its unit is gone; that tells a lost unit from none selected.
    const bool isSelectedLost = selected.number() && !std::ranges::count(living, selected.get());
    if (isSelectedLost) selected = nullptr;
    if (!living.empty() && !std::ranges::count(living, marked.get())) {
        if (selected) marked = selected;
        else selectUnit(*living.front());
    }
    // Comes last, because selectUnit above sets it to 0. A unit lost at 12 seconds makes orders
    // late until 12.5.
    if (isSelectedLost) ordersLateUntil = clock().realSeconds + handLasts;
}

/// Who has landed since the last frame is gone, and still selected.
bool PlayerCommand::areOrdersLate() const {
    return clock().realSeconds < ordersLateUntil || (selected.number() && !selected);
}

bool PlayerCommand::takesOrders(const PlayerUnit& unit) const {
    return !isLost && !ordersOff.held() && unit.takesOrders();
}

std::optional<Vector3> PlayerCommand::setWaypoint(PlayerUnit& unit, Vector3 point, bool isSingle) {
    std::vector<Vector3> way;
    // A single waypoint starts from an empty way, so the limit cannot refuse it. Otherwise a 20th
    // waypoint is taken and a 21st is not.
    if (!isSingle) way.assign(unit.way().begin(), unit.way().end());
    if (!takesOrders(unit) || way.size() >= maxMultiWaypointCount) return {};
    const auto* field = BattleEnvironmentService::instance();
    if (field) point = field->getClosestPointInPlayerMoveField(point);
    way.push_back(point);
    // Every waypoint gets a new random height, the old ones too; the returned point keeps its own.
    for (Vector3& waypoint : way) waypoint.y = field ? Random::real(0, field->elevation) : 0;
    unit.go(way);
    onSent.raise(unit);
    return point;
}

void PlayerCommand::clearAllWayPoints() {
    for (PlayerUnit* unit : units()) unit->stop();
}

void PlayerCommand::setMovementMode(bool isMoveMode) {
    auto* camera = BattleCameraService::instance();
    // Neither the mode nor a waiting Aim changes then, and no event is raised.
    if (camera && camera->isBlending()) return;
    cancelAwaitedByOrder();
    inMovementMode = isMoveMode;
    if (camera) camera->setMoveMode(isMoveMode);
    onMovementModeChanged.raise(isMoveMode);
}

Aim* PlayerCommand::awaited() const { return waiting.get(); }

void PlayerCommand::cancelAwaited() {
    // Emptied before the event, so a listener finds nobody waiting and may start a new Aim.
    if (Aim* aim = std::exchange(waiting, nullptr).get()) aim->onCancelled.raise();
}

void PlayerCommand::cancelAwaitedByOrder() {
    if (waiting && !waiting->outlastsOrders) cancelAwaited();
}

bool PlayerCommand::pick(Vector3 point) {
    Aim* aim = waiting.get();
    if (!aim) return false;
    // The click is used up, but the Aim waits on. With farthest at 100, x 60 and z 80 still count,
    // being exactly 100 away; z 90 is about 108 and does not.
    if (!aim->reaches(point)) return true;
    aim->point = point;
    // Picking does not clear `waiting`: the Aim stays there until it ends or is cancelled.
    aim->onPicked.raise();
    return true;
}

/// The selected unit is the one that has asked for another, so it cannot be picked itself.
bool PlayerCommand::pick(PlayerUnit& unit) {
    Aim* aim = waiting.get();
    if (!aim || !aim->isForUnit || selected == unit) return false;
    aim->unit = unit;
    aim->onPicked.raise();
    return true;
}

void PlayerCommand::addSupportPoints(float points) {
    // Points beyond either end are lost: 4 plus 2 gives 5, and 1 minus 3 gives 0.
    supportPoints = std::clamp(supportPoints + points, 0.f, maxSupportPoints);
}
