#pragma once

#include <limits>
#include <optional>
#include <set>

#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

class PlayerUnit;

/// How the mouse pointer looks. None is for those who draw a cursor of their own on the ice.
NAMED_ENUM(PointerType, Normal, Attack, Ability, Guard, Disabled, None);

/// For as long as one of these lives, the next click or tap on the ice is for its owner: an aimed module, a support
/// power. The player can think better of it: with the pause key, or with another order that it does not outlast.
///
///     Aim aim(PointerType::Ability);
///     bool isPicked = co_await firstOf(aim.onPicked, aim.onCancelled) == 0;
class Aim : public Scope {
public:
    explicit Aim(PointerType cursor);
    /// What the pointer shows over the ice. Its owner may change it, as PlayerCommand::pointedAt moves.
    PointerType cursor;
    /// The key of the text that the player reads meanwhile.
    std::string hint = "title_deploy_mode";
    /// Units from the middle of the battlefield. A click farther out does not count, and the next one is waited for.
    float farthest = std::numeric_limits<float>::infinity();
    /// It needs none of the player's units: he still has it when he changes the mode to find the point, or turns to
    /// another unit, a room or another missile.
    bool outlastsOrders = false;
    bool reaches(Vector3 point) const { return length(Vector2(point.x, point.z)) <= farthest; }

    /// The player has clicked on `point`, or on the row of `unit` in the list, if the owner asks for one of his units.
    Event<> onPicked;
    Vector3 point;
    bool isForUnit = false;
    Handle<PlayerUnit> unit;
    /// The player has thought better of it, or somebody else waits for the click now.
    Event<> onCancelled;
};

/// What the player commands in a battle: whom he aims at, which unit takes his orders and where it goes, what his next
/// click is for, and the points that he has for support. Rules, scripts and controls write it; screens and cameras read
/// it in each frame.
class PlayerCommand : public Component, public SceneService<PlayerCommand> {
public:
    // The target.

    /// A unit or a squadron; null when there is none, or when it is excluded.
    SceneObject* target() const { return isExcluded(aimedAt.number()) ? nullptr : aimedAt.get(); }
    void setTarget(SceneObject* unit);
    /// A target was set. Whoever must also know when it is gone looks in each frame.
    Event<SceneObject*> onTargetChanged;
    /// Where the flagship's current missile would meet the target, as long as it can tell.
    std::optional<Vector3> leadPoint;
    /// An excluded unit is never the target.
    void setExcluded(const SceneObject& unit, bool excluded);
    bool isExcluded(Number unit) const { return excluded.contains(unit); }
    /// While a story holds this, the excluded units fight each other, and the player has only to look on.
    Holds othersFight;

    // The units.

    /// The one that the player flies; null before it is there and after it is gone.
    PlayerUnit* flagship() const;
    void setFlagship(PlayerUnit& unit);
    /// From its last hit point until he flies another one. Nobody can be selected or takes orders meanwhile.
    bool isFlagshipLost() const { return isLost; }
    /// At the end of the list, squadrons after ships.
    void addUnit(PlayerUnit& unit);
    void removeUnit(const PlayerUnit& unit);
    /// The living ones, in the order of the list.
    std::vector<PlayerUnit*> units() const;
    /// Whether squadrons are among them.
    bool hasFighters() const;

    /// Null when it is gone.
    PlayerUnit* selectedUnit() const;
    /// The last unit that was to be selected, also when it cannot be.
    PlayerUnit* markedUnit() const;
    void selectUnit(PlayerUnit& unit);
    /// The player has turned to another unit, which he may select or only steer.
    Event<PlayerUnit&> onSelectedUnitChanged;

    // Orders to move.

    /// While anybody holds this, every order is refused; so are those to a unit that takes none.
    Holds ordersOff;
    bool takesOrders(const PlayerUnit& unit) const;
    /// Instead of the unit's way, or at the end of it. It leads no farther than to the edge of the field. Gives the new
    /// end, or nothing when the order is refused, as it is when the way has the most waypoints already.
    std::optional<Vector3> setWaypoint(PlayerUnit& unit, Vector3 point, bool isSingle = true);
    static constexpr size_t maxMultiWaypointCount = 20;
    /// A unit has taken such an order.
    Event<PlayerUnit&> onSent;
    /// All units stop.
    void clearAllWayPoints();
    /// For how many seconds of real time a hand still means what was there before something has changed by itself.
    static constexpr double handLasts = 0.5;
    /// The selected unit was lost just now, and what the player orders is still meant for it. Whoever has taken over
    /// does not follow that, unless the player has selected him since.
    bool areOrdersLate() const;

    /// In move mode the player looks down on the ice as on a chart; in shoot mode the camera follows the fight. Nothing
    /// while the camera glides to or from a cut-scene. The event comes also when the mode stays the same.
    void setMovementMode(bool isMoveMode);
    bool isInMovementMode() const { return inMovementMode; }
    Event<bool> onMovementModeChanged;

    // The next click.

    /// The point of the ice under the mouse; none over the interface, in the sky, and on a touchscreen.
    std::optional<Vector3> pointedAt;
    /// Null when the next click is for nobody in particular.
    Aim* awaited() const;
    bool isAnyAwaitingInteraction() const { return awaited() != nullptr; }
    void cancelAwaited();
    /// The same for an Aim that does not outlast orders: the player gives another one.
    void cancelAwaitedByOrder();
    /// True when somebody has waited for it.
    bool pick(Vector3 point);
    bool pick(PlayerUnit& unit);

    // Support.

    static constexpr float maxSupportPoints = 5;
    float supportPoints = 0;
    void addSupportPoints(float points);

    void onCreate() override;
    void onFrame(float seconds) override;

private:
    friend class Aim;

    Handle<SceneObject> aimedAt;
    /// The numbers of the units that are never the target.
    std::set<Number> excluded;
    Handle<PlayerUnit> flown, selected, marked;
    std::vector<Handle<PlayerUnit>> listed;
    /// In seconds of real time.
    double ordersLateUntil = 0;
    bool isLost = false, inMovementMode = false;
    Handle<Aim> waiting;
};
