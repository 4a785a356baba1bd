/*
 * Fills the card of the current target and turns a held finger into the choice of a new one. The
 * hold callbacks keep the place and progress of the lock; confirming it looks for an enemy there
 * and hands it to PlayerCommand. onFrame() notices a new target by its number, so one that was set
 * in another way is announced too.
 */
#include "battle_ui/displays/target_ui_controller.h"

#include "combat/battle_chatter_service.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "foundation/measures.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"

static const RegisterComponent<TargetUIController> registered;

/// Units of the world around a resting finger: an enemy within them draws the lock to itself.
static constexpr float preLockRange = 50;
/// Names seldom change: ranks are won, and disguises dropped.
static constexpr int framesBetweenDescriptions = 30;

void TargetModel::fields(Fields& f) {
    f("isShown", isShown);
    f("name", name);
    f("veterancy", veterancy);
    f("kind", kind);
    f("icon", icon);
    f("model", model);
    f("side", side);
    f("distance", distance);
}

void TargetUIController::onPressAndHoldCallback(float progress, std::optional<Vector3> worldPoint) {
    lockPlace = worldPoint;
    // The lock is already dropped here; its progress keeps the last value, so preLockPos() tells
    // whether a lock is under way.
    if (!worldPoint) return;
    lockProgress = along(Curve::QuadraticOut, progress);
    // The lock moves onto an enemy within 50 units, so that the search on confirming starts from
    // the enemy's own position and not from the finger's.
    if (ShipController* enemy = UnitLooks::enemyAt(*worldPoint, preLockRange))
        lockPlace = enemy->transform().position();
}

void TargetUIController::onPressAndHoldConfirmCallback() {
    // Taking the place out makes a second confirmation do nothing until a finger rests on a point
    // again.
    if (auto place = std::exchange(lockPlace, std::nullopt)) confirmPressAndHold(*place);
}

void TargetUIController::confirmPressAndHold(Vector3 position) {
    lockPlace.reset();
    if (ShipController* enemy = UnitLooks::enemyAt(position)) PlayerCommand::current().setTarget(&enemy->object());
}

void TargetUIController::onFrame(float) {
    SceneObject* target = PlayerCommand::current().target();
    // A number, unlike a pointer, can still be compared when the former target is gone.
    Number now = target ? target->number() : 0;
    bool isNew = std::exchange(lastTarget, now) != now;
    // Comes before the check for a known unit, so a new target is heard even when the card stays
    // hidden. Losing the target also counts as new, but announce() then returns silently.
    if (isNew) announce();
    const ShipController* unit = UnitLooks::knownTarget();
    bool wasShown = std::exchange(model.isShown, unit != nullptr);
    if (!unit) return;
    // A new target or a returning card is described at once, otherwise every 30 frames. The
    // distance is renewed in each frame that shows the card.
    if (isNew || !wasShown || clock().everyFrames(framesBetweenDescriptions)) describe(*unit);
    model.distance = Measures::distanceText(UnitLooks::distanceTo(*unit));
}

void TargetUIController::announce() {
    if (!PlayerCommand::current().target()) return;
    playSound("Sound/ui_target");
    if (const PlayerUnit* unit = PlayerCommand::current().selectedUnit())
        BattleChatterService::play({unit->speaker(), ChatterInfo::Situation::TargetChange});
}

static const char* iconOf(UnitType type) {
    switch (type) {
    // Leaves the switch for the ship's icon below, which also serves a value without a case.
    case UnitType::Ship: break;
    case UnitType::EscapePod: return "Units/ic_map_indicator_escapePod";
    case UnitType::Fighter: return "Units/ic_map_indicator_fighter";
    case UnitType::Structure: return "Units/ic_map_indicator_structure";
    }
    return "Units/ic_map_indicator_ship";
}

void TargetUIController::describe(const ShipController& unit) {
    const Ship::DisplayStats& display = unit.ship.display;
    model.name = display.nameOrUnknown();
    model.veterancy = ShipExtensions::getVeterancySymbol(unit.ship);
    // A ship of unknown type shows its class in place of a type label.
    model.kind = display.type == ShipType::Unknown ? display.shipClass.current()
                                                   : Ship::DisplayStats::getTypeLabel(display.type);
    model.icon = iconOf(unit.unitType);
    model.model = UnitLooks::modelOf(unit);
    model.side = UnitLooks::sideOf(unit);
}
