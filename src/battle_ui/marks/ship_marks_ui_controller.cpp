#include "battle_ui/marks/ship_marks_ui_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "combat/battle_news.h"
#include "foundation/defaults_service.h"
#include "foundation/records/subsystem_names.h"
#include "ships/hull/ship_subsystems_controller.h"
#include "ships/player_target.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<ShipMarksUIController> registered;

static constexpr double signSeconds = 3;
/// In units of the interface: between a ship and its mark, what the mark takes, and what a sign takes.
static constexpr float air = 5, markHeight = 26, troubleHeight = 19;
/// How far a neighbour has to move before a name changes its side again, in units of the ice.
static constexpr float steady = 4;
/// Names seldom change: ranks are won, and disguises dropped.
static constexpr int framesBetweenNames = 60;

void ShipMark::fields(Fields& f) {
    f("ship", ship);
    f("name", name);
    f("hull", hull);
    f("height", height);
    f("side", side);
    f("isTarget", isTarget);
    f("isObjective", isObjective);
}

/// A ship that counts on no side has a mark, too, such as one that leaves. Some lie there like a wreck, and have no
/// name.
static bool hasMark(const ShipController& unit) {
    if (&unit == ShipInstanceManager::flagship()) return false;
    if (unit.isEnemyNPC()) return !UnitLooks::isFlagshipBlind();
    return unit.faction() != Faction::Neutral || unit.ship.display.hasName();
}

/// In a crowd the marks that come first in this order have the best places.
static auto orderOfMarks(const ShipController* target) {
    return [target](const ShipController* unit) {
        const int side = unit->isEnemyNPC() ? 1 : unit->isFriendlyNPC() ? 2 : 3;
        return std::pair(unit == target ? 0 : side, unit->object().number());
    };
}

void ShipMarksUIController::onStart() {
    BattleNews::current().onSubsystemWorse.subscribe(*this, &ShipMarksUIController::showSubsystemIndicator);
}

void ShipMarksUIController::showSubsystemIndicator(const ShipController& unit, SubsystemType room,
                                                   SubsystemState state) {
    if (state <= SubsystemState::Functional) return;
    TroubleSign sign{.ship = unit.object(), .isDisabled = state != SubsystemState::Damaged, .unit = unit, .room = room};
    const std::string key = SubsystemNames::title(room);
    sign.text =
        DefaultsService::getDefaultString(sign.isDisabled ? "title_subsystem_disabled" : "title_subsystem_impaired",
                                          {key, DefaultsService::getDefaultString(key)});
    sign.end = {clock(), signSeconds};
    for (TroubleSign& other : model.signs) {
        if (other.unit != sign.unit || other.room != room) continue;
        other = sign;
        return;
    }
    model.signs.push_back(sign);
}

void ShipMarksUIController::onFrame(float) {
    hulls.clear();
    for (const ShipController* unit : scene().all<ShipController>())
        if (UnitLooks::isMarked(*unit)) hulls.push_back(unit);
    std::ranges::sort(hulls, {}, orderOfMarks(UnitLooks::knownTarget()));
    size_t count = 0;
    for (const ShipController* unit : hulls) {
        if (!hasMark(*unit)) continue;
        mark(count, *unit);
        model.marks[count++].isObjective = ObjectiveUIController::isObjective(unit->object());
    }
    model.marks.resize(count);
    placeSigns();
}

void ShipMarksUIController::mark(size_t index, const ShipController& unit) {
    if (index == model.marks.size()) model.marks.emplace_back();
    ShipMark& mark = model.marks[index];
    const bool isNew = mark.ship.get() != &unit.object();
    if (isNew) mark.isBelow = false;
    if (isNew || clock().everyFrames(framesBetweenNames, index)) {
        mark.ship = unit.object();
        mark.name = ShipExtensions::getVeterancySymbol(unit.ship) + unit.ship.display.nameOrUnknown();
    }
    mark.hull = UnitLooks::hullOf(unit);
    const float slack = mark.isBelow ? steady : 0, height = UnitLooks::signHeight(unit) + air;
    mark.isBelow = isOnNeighbour(unit, false, slack) && !isOnNeighbour(unit, true, -slack);
    mark.height = mark.isBelow ? height + markHeight : -height;
    mark.side = UnitLooks::sideOf(unit);
    if (mark.side == UnitLooks::Side::Enemy && unit.damageOff.held()) mark.side = UnitLooks::Side::Nobody;
    mark.isTarget = &unit == PlayerTarget::unit();
}

bool ShipMarksUIController::isOnNeighbour(const ShipController& unit, bool isBelow, float margin) const {
    const auto places = UnitLooks::signPlace(unit, isBelow);
    return std::ranges::any_of(hulls, [&](const ShipController* other) {
        const Vector3 half = other->extent() + margin;
        return other != &unit && std::ranges::any_of(places, [&](Vector3 place) {
                   const Vector3 there = glm::abs(other->transform().toLocal(place));
                   return there.x <= half.x && there.z <= half.z;
               });
    });
}

void ShipMarksUIController::placeSigns() {
    std::erase_if(model.signs, [&](const TroubleSign& sign) {
        return sign.end.isDue(clock()) || !sign.unit || sign.unit->isDeadOrDestroyed();
    });
    for (TroubleSign& sign : model.signs) {
        // The flagship has no name over her, nor has a wreck.
        const auto named = std::ranges::find(model.marks, sign.ship, &ShipMark::ship);
        sign.height = named == model.marks.end() ? -UnitLooks::signHeight(*sign.unit) - air
                                                 : named->height + (named->isBelow ? troubleHeight : -markHeight);
    }
}
