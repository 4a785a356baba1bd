#pragma once

#include "battle_ui/double_tap.h"
#include "engine/interface/ui_controller.h"

class ShipController;

/// A unit in the list, and its arrow at the edge of the screen.
struct UnitRow {
    Handle<SceneObject> unit;
    int number = 0;
    /// The key that selects it; those after the ninth have none.
    std::string key;
    std::string name, model;
    float hull = 1;
    bool isFlagship = false, isSelected = false, isDragged = false;
    void fields(Fields& f);
};

struct UnitListModel {
    std::vector<UnitRow> units;
    void fields(Fields& f) { f("units", units); }
};

/// The units that the player commands, a row for each, and which of them takes his orders. The flagship enters the list
/// by itself, and whoever dies leaves it. A press selects a unit; a second one within a second takes the camera of move
/// mode there.
///
/// Further ships that a mission hands over are steered by dragging them, or their rows: the flagship stays selected.
class UnitSelectUIController : public UIController<UnitListModel> {
public:
    UnitSelectUIController();

    void addSelectableUnit(ShipController& unit);
    void removeSelectableUnit(const ShipController& unit);
    /// The living ones, in the order of the rows.
    std::vector<ShipController*> selectableUnits() const;

    void selectUnit(ShipController& unit);
    /// As a player does; the first is 0. Nothing where there is no row.
    void pressRow(int index);
    ShipController* selectedUnit() const;
    Event<ShipController&> onSelectedUnitChanged;

    // Where a drag begins. Both are null when nobody is there.
    /// The nearest unit, if the point of the ice is near enough to any for a finger.
    ShipController* unitNear(Vector3 point) const;
    ShipController* unitOfRowAt(Vector2 pixel) const;
    /// How far beside a hull a finger still takes hold of it: the more, the higher the camera of move mode hangs.
    static float getUnitSafeThreshold();

    void onFrame(float seconds) override;

private:
    void onRowPressed(const UnitRow& row) { pressRow(row.number - 1); }
    void showRows();

    std::vector<Handle<ShipController>> units;
    /// The last flagship that has entered: one that a mission takes off the list stays off.
    Handle<ShipController> flagship;
    Handle<ShipController> selected, marked;
    DoubleTap presses{1};
};
