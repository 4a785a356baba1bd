#pragma once

#include "battle_ui/double_tap.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class PlayerUnit;

/// A unit in the list, and its arrow at the edge of the screen.
struct UnitRow {
    /// Null when it is gone.
    Handle<PlayerUnit> unit;
    /// Whom the arrow points at.
    Handle<SceneObject> place;
    /// From `place` to its sign, in the world.
    Vector3 offset;
    int number = 0;
    /// The key that selects it. Those after the ninth have none, nor has who is gone.
    std::string key;
    std::string name, model, icon;
    float hull = 1;
    /// What a squadron has left to fire, from 0 to 1; ships show their missiles elsewhere.
    std::optional<float> ammo;
    bool isFlagship = false, isSelected = false, isDragged = false;
    /// When the row of a unit that is gone leaves the list, in seconds of real time.
    double closesAt = 0;
    void fields(Fields& f);
};

struct UnitListModel {
    std::vector<UnitRow> units;
    bool hasRows = true;
    /// There are so many units that their names have no room.
    bool isCrowded = false;
    void fields(Fields& f) {
        f("units", units);
        f("hasRows", hasRows);
        f("isCrowded", isCrowded);
    }
};

/// The units that the player commands, as PlayerCommand lists them, a row for each. A press selects a unit; a second
/// one within a second takes the camera of move mode there. A unit is also steered by dragging its row.
///
/// When a unit is gone, its row goes dark and stays in its place for a moment. So whatever goes by the number of a row
/// does not meet the neighbour of whom it was meant for.
class UnitSelectUIController : public UIController<UnitListModel>, public SceneService<UnitSelectUIController> {
public:
    UnitSelectUIController();

    /// While anybody holds this, the arrows alone lead to the units.
    Holds rowsOff;
    /// Whether the rows are seen. Without them, what belongs to the selected unit is not shown either.
    bool hasRows() { return isUIVisible() && !rowsOff.held(); }

    /// Does what a press of the player on that row does; the first is 0. Nothing where there is no row, or nobody left.
    void pressRow(int index);

    // Where a drag begins. Both are null when nobody is there.

    /// The nearest unit, if the point of the ice is near enough to any for a finger.
    PlayerUnit* unitNear(Vector3 point) const;
    PlayerUnit* unitOfRowAt(Vector2 finger) const;
    /// How far beside a hull a finger still takes hold of it: the more, the higher the camera of move mode hangs.
    static float getUnitSafeThreshold();

    void onFrame(float seconds) override;

private:
    void onRowPressed(const UnitRow& row) { pressRow(row.number - 1); }
    /// Only the second press counts: the first one may be a shot that went wide.
    void onArrowPressed(const UnitRow& row);
    static void centreOn(const PlayerUnit& unit);
    /// Puts the rows of units that are gone back to where they were.
    void keepLost(std::vector<UnitRow> former);

    DoubleTap presses{1}, arrowPresses{0.5};
};
