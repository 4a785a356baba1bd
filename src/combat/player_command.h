#pragma once

#include <set>

#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

class PlayerUnit;

/// For as long as one of these lives, the next click or tap on the ice is for its owner: an aimed module, a support
/// power.
///
///     Aim aim("ability");
///     bool isPicked = co_await firstOf(aim.onPicked, aim.onCancelled) == 0;
class Aim : public Scope {
public:
    /// The pointer looks like that meanwhile.
    explicit Aim(std::string cursor);
    const std::string cursor;

    /// The player has clicked on `point`.
    Event<> onPicked;
    Vector3 point;
    /// He has thought better of it, or somebody else waits for the click now.
    Event<> onCancelled;
};

/// What the player commands in a battle: whom he aims at, which unit takes his orders, what his next click is for, and
/// the points that he has for support. Rules, scripts and controls write it; screens and cameras read it in each frame.
class PlayerCommand : public Component, public SceneService<PlayerCommand> {
public:
    // The target.

    /// A unit or a squadron; null when there is none, or when it is excluded.
    SceneObject* target() const { return isExcluded(aimedAt.number()) ? nullptr : aimedAt.get(); }
    void setTarget(SceneObject* unit);
    /// When it is set. Whoever must also know when it is gone looks in each frame.
    Event<SceneObject*> onTargetChanged;
    /// An excluded unit is never the target.
    void setExcluded(const SceneObject& unit, bool excluded);
    bool isExcluded(Number unit) const { return excluded.contains(unit); }

    // The units.

    /// The one that the player flies; null before it is there and after it is gone.
    PlayerUnit* flagship() const;
    void setFlagship(PlayerUnit& unit);
    /// At the end of the list, squadrons after ships.
    void addUnit(PlayerUnit& unit);
    void removeUnit(const PlayerUnit& unit);
    /// Instead of all before.
    void setUnits(const std::vector<PlayerUnit*>& units);
    /// The living ones, in the order of the list.
    std::vector<PlayerUnit*> units() const;

    /// Null when it is gone.
    PlayerUnit* selectedUnit() const;
    /// The last one that was asked for, also when it cannot be selected.
    PlayerUnit* markedUnit() const;
    void selectUnit(PlayerUnit& unit);
    /// Of those that can be selected, or only steered.
    Event<PlayerUnit&> onSelectedUnitChanged;

    // The next click.

    /// Null when it is for nobody in particular.
    Aim* awaited() const;
    bool isAnyAwaitingInteraction() const { return awaited() != nullptr; }
    void cancelAwaited();
    /// True when somebody has waited for it.
    bool pick(Vector3 point);

    // Support.

    static constexpr float maxSupportPoints = 5;
    float supportPoints = 0;
    void addSupportPoints(float points);

    void onFrame(float seconds) override;

private:
    friend class Aim;

    Handle<SceneObject> aimedAt;
    /// By their numbers.
    std::set<Number> excluded;
    Handle<PlayerUnit> flown, selected, marked;
    std::vector<Handle<PlayerUnit>> listed;
    Handle<Aim> waiting;
};
