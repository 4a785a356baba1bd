/*
 * Rebuilds the list of the player's units in each frame and turns presses and fingers into a
 * choice of unit. onFrame takes the units from PlayerCommand, keepLost puts the rows of missing
 * ones back among them, and only then are the rows numbered. pressRow and unitOfRowAt read
 * model.units as the last frame left it, so they may meet a row whose unit is null.
 */
#include "battle_ui/controls/unit_select_ui_controller.h"

#include <algorithm>

#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/movement_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/interface/hands.h"

static const RegisterComponent<UnitSelectUIController> registered;

void UnitRow::fields(Fields& f) {
    f("unit", unit);
    f("place", place);
    f("offset", offset);
    f("number", number);
    f("key", key);
    f("name", name);
    f("model", model);
    f("icon", icon);
    f("hull", hull);
    f("ammo", ammo);
    f("isFlagship", isFlagship);
    f("isSelected", isSelected);
    f("isDragged", isDragged);
}

UnitSelectUIController::UnitSelectUIController() : UIController("BattleUnits") {
    on("press", &UnitSelectUIController::onRowPressed);
    on("arrow", &UnitSelectUIController::onArrowPressed);
}

static std::vector<PlayerUnit*> units() { return PlayerCommand::current().units(); }

void UnitSelectUIController::pressRow(int index) {
    if (index < 0 || index >= std::ssize(model.units)) return;
    PlayerUnit* unit = model.units[size_t(index)].unit.get();
    // When pick returns true the press is used up: it selects nobody and does not count towards a
    // double press.
    if (!unit || PlayerCommand::current().pick(*unit)) return;
    PlayerCommand::current().selectUnit(*unit);
    if (presses.isSecond(unit->number(), clock())) centreOn(*unit);
}

void UnitSelectUIController::onArrowPressed(const UnitRow& row) {
    if (!row.unit || !arrowPresses.isSecond(row.unit->number(), clock())) return;
    PlayerCommand::current().selectUnit(*row.unit);
    centreOn(*row.unit);
}

void UnitSelectUIController::centreOn(const PlayerUnit& unit) {
    BattleCameraService::instance()->centerCameraOnUnitDirect(unit.object(), true);
}

// Some unit must be within the threshold; then the smallest distance wins, which may be that of
// another unit. An empty list has to end at the first test, because min needs at least one
// element.
PlayerUnit* UnitSelectUIController::unitNear(Vector3 point) const {
    const auto listed = units();
    if (std::ranges::none_of(listed, [&](auto* unit) { return unit->isNear(point, getUnitSafeThreshold()); }))
        return nullptr;
    // A ship's escort shares its place, and is often nearer than the ship: the selected unit gets a head start.
    constexpr float headStart = 8;
    // With the selected unit 15 away and another 10 away, the selected one wins with 15 - 8 = 7;
    // from 19 away it has 11 and loses.
    return std::ranges::min(listed, {}, [&](auto* unit) {
        return distance(unit->object().transform.position(), point) -
               (unit == PlayerCommand::current().selectedUnit() ? headStart : 0);
    });
}

PlayerUnit* UnitSelectUIController::unitOfRowAt(Vector2 finger) const {
    ui::Interface* interface = engine().interface.get();
    if (!interface) return nullptr;
    const ui::Widget* row = interface->hit(interface->hands().meantBy(finger / interface->pixelsPerUnit()),
                                           [](auto& it) { return it.name == "UnitRow" && it.usable(); });
    // The place of the row among its siblings serves as its index in model.units, so both must
    // have the same order.
    for (size_t i = 0; row && i < std::min(model.units.size(), row->parent->children.size()); ++i)
        if (row->parent->children[i].get() == row) return model.units[i].unit.get();
    return nullptr;
}

float UnitSelectUIController::getUnitSafeThreshold() {
    constexpr float whenLow = 20, whenHigh = 27.5f;
    const BattleCameraService& camera = *BattleCameraService::instance();
    const float part =
        (camera.currentCameraPosY() - camera.directZoomMin) / (camera.directZoomMax - camera.directZoomMin);
    // Halfway between the zoom limits this gives 23.75.
    return std::lerp(whenLow, whenHigh, std::clamp(part, 0.f, 1.f));
}

void UnitSelectUIController::keepLost(std::vector<UnitRow> former) {
    const std::vector<PlayerUnit*> living = units();
    auto isLost = [&](const UnitRow& row) { return !std::ranges::count(living, row.unit.get()); };
    // Rows of living units stay in `former`, because the indices below count them too. A lost row
    // keeps the closesAt from the last frame in which its unit was listed, so its time does run
    // out.
    std::erase_if(former, [&](const UnitRow& row) { return isLost(row) && row.closesAt < clock().realSeconds; });
    for (size_t i = 0; i < former.size(); ++i) {
        if (!isLost(former[i])) continue;
        // Going upwards, each row finds those before it in place: when B is lost from A, B, C, the
        // new list is A, C, and B goes in at 1.
        auto row = model.units.insert(model.units.begin() + long(std::min(i, model.units.size())), former[i]);
        row->unit = nullptr;
        row->isSelected = row->isDragged = false;
    }
}

void UnitSelectUIController::onFrame(float) {
    constexpr int mostKeys = 9;
    const PlayerUnit *dragged = battleUI<MovementUIController>().draggedUnit(),
                     *marked = PlayerCommand::current().markedUnit();
    model.hasRows = !rowsOff.held();
    std::vector<UnitRow> former = std::exchange(model.units, {});
    for (PlayerUnit* unit : units())
        model.units.push_back({.unit = *unit,
                               .place = unit->object(),
                               .offset = unit->wayToSign(),
                               .name = unit->shownName(),
                               .model = unit->model(),
                               .icon = unit->icon(),
                               .hull = unit->hull(),
                               .ammo = unit->ammo(),
                               .isFlagship = unit->isFlagship(),
                               .isSelected = unit == marked,
                               .isDragged = unit == dragged,
                               .closesAt = clock().realSeconds + PlayerCommand::handLasts});
    keepLost(std::move(former));
    int number = 0;
    for (UnitRow& row : model.units) {
        row.number = ++number;
        // A lost row still uses up its number: if the third of four is gone, the keys are unit1,
        // unit2 and unit4.
        row.key = row.unit && number <= mostKeys ? "unit" + std::to_string(number) : "";
        if (row.unit) row.unit->numberInList = number;
    }
}
