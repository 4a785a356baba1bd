#include "battle_ui/controls/unit_select_ui_controller.h"

#include <algorithm>

#include "battle/battle_camera_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/controls/movement_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "battle_ui/displays/unit_looks.h"
#include "engine/interface/widget.h"
#include "ships/ship_controller.h"

static const RegisterComponent<UnitSelectUIController> registered;

void UnitRow::fields(Fields& f) {
    f("unit", unit);
    f("number", number);
    f("key", key);
    f("name", name);
    f("model", model);
    f("hull", hull);
    f("isFlagship", isFlagship);
    f("isSelected", isSelected);
    f("isDragged", isDragged);
}

UnitSelectUIController::UnitSelectUIController() : UIController("BattleUnits") {
    on("press", &UnitSelectUIController::onRowPressed);
}

void UnitSelectUIController::addSelectableUnit(ShipController& unit) {
    if (std::ranges::count(units, Handle(unit))) return;
    units.insert(unit.isPlayerPrimaryUnit ? units.begin() : units.end(), unit);
}

void UnitSelectUIController::removeSelectableUnit(const ShipController& unit) { std::erase(units, Handle(unit)); }

std::vector<ShipController*> UnitSelectUIController::selectableUnits() const {
    std::vector<ShipController*> living;
    for (auto& unit : units)
        if (unit && !unit->isDeadOrDestroyed()) living.push_back(unit.get());
    return living;
}

void UnitSelectUIController::selectUnit(ShipController& unit) {
    const bool isAnother = selected != &unit;
    marked = unit;
    if (unit.isPlayerPrimaryUnit) {
        if (selected && isAnother) selected->setSelected(false);
        selected = unit;
        unit.setSelected(true);
        TargetUIController& targets = *battleUI().targetUIController;
        if (!targets.target()) targets.targetClosestEnemyToPlayer();
        BattleCameraService::instance()->setupPlayerAndTarget(targets.target(), false);
    }
    if (isAnother) onSelectedUnitChanged.raise(unit);
}

void UnitSelectUIController::pressRow(int index) {
    const auto listed = selectableUnits();
    if (index < 0 || index >= std::ssize(listed)) return;
    ShipController& unit = *listed[size_t(index)];
    selectUnit(unit);
    if (presses.isSecond(unit.number(), clock()))
        BattleCameraService::instance()->centerCameraOnUnitDirect(unit.object(), true);
}

ShipController* UnitSelectUIController::selectedUnit() const { return selected.get(); }

ShipController* UnitSelectUIController::unitNear(Vector3 point) const {
    const auto listed = selectableUnits();
    if (std::ranges::all_of(listed,
                            [&](auto* unit) { return unit->isPointOutsideShip(point, getUnitSafeThreshold()); }))
        return nullptr;
    return std::ranges::min(listed, {}, [&](auto* unit) { return distance(unit->transform().position(), point); });
}

ShipController* UnitSelectUIController::unitOfRowAt(Vector2 pixel) const {
    ui::Interface* interface = engine().interface.get();
    if (!interface) return nullptr;
    const ui::Widget* row = interface->hit(pixel / interface->pixelsPerUnit(),
                                           [](auto& it) { return it.name == "UnitRow" && it.usable(); });
    for (size_t i = 0; row && i < std::min(model.units.size(), row->parent->children.size()); ++i)
        if (row->parent->children[i].get() == row && model.units[i].unit)
            return model.units[i].unit->get<ShipController>();
    return nullptr;
}

float UnitSelectUIController::getUnitSafeThreshold() {
    constexpr float whenLow = 20, whenHigh = 27.5f;
    const BattleCameraService& camera = *BattleCameraService::instance();
    return std::lerp(
        whenLow, whenHigh,
        (camera.currentCameraPosY() - camera.directZoomMin) / (camera.directZoomMax - camera.directZoomMin));
}

void UnitSelectUIController::onFrame(float) {
    if (ShipController* player = MissionConfigService::flagship(); player && flagship != player) {
        flagship = player;
        addSelectableUnit(*player);
        selectUnit(*player);
    }
    const auto listed = selectableUnits();
    units.assign(listed.begin(), listed.end());
    if (!std::ranges::count(listed, selected.get())) selected = nullptr;
    if (!listed.empty() && !std::ranges::count(listed, marked.get())) selectUnit(*listed.front());
    showRows();
}

void UnitSelectUIController::showRows() {
    constexpr int mostKeys = 9;
    const ShipController* dragged = battleUI().movementUIController->draggedUnit();
    model.units.clear();
    for (auto& unit : units) {
        const int number = int(model.units.size()) + 1;
        model.units.push_back({.unit = unit->object(),
                               .number = number,
                               .key = number <= mostKeys ? std::to_string(number) : "",
                               .name = unit->ship.display.nameOrUnknown(),
                               .model = UnitLooks::modelOf(*unit),
                               .hull = UnitLooks::hullOf(*unit),
                               .isFlagship = unit->isPlayerPrimaryUnit,
                               .isSelected = unit == marked,
                               .isDragged = unit.get() == dragged});
    }
}
