#include "battle_ui/displays/target_ui_controller.h"

#include "battle/battle_chatter_service.h"
#include "battle/mission_config_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"
#include "ships/ship_instance_manager.h"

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

SceneObject* TargetUIController::target() const {
    return excludeList.contains(chosenUnit.number()) ? nullptr : chosen.get();
}

ShipController* TargetUIController::targetShipController() const { return target() ? chosenUnit.get() : nullptr; }

void TargetUIController::setTarget(SceneObject* object) {
    chosen = object;
    chosenUnit = object ? object->getInParents<ShipController>(Which::All) : nullptr;
    onTargetChanged.raise(target());
}

void TargetUIController::setExcluded(const ShipController& unit, bool excluded) {
    if (excluded) excludeList.insert(unit.number());
    else excludeList.erase(unit.number());
}

/// A wreck that still burns is no longer one of them.
std::vector<ShipController*> TargetUIController::candidates() const {
    ShipInstanceManager* units = UnitLooks::registry();
    if (!units) return {};
    std::vector<ShipController*> enemies = units->units(Faction::Enemy);
    std::erase_if(enemies, [&](ShipController* unit) {
        return unit->isDeadOrDestroyed() || excludeList.contains(unit->number());
    });
    return enemies;
}

bool TargetUIController::targetClosestEnemyToPlayer(const ShipController* exclude) {
    ShipController* flagship = MissionConfigService::flagship();
    if (!flagship || !UnitLooks::registry()->hasEnemies()) return false;
    targetClosestEnemyTo(flagship->transform().position(), exclude);
    return target() != nullptr;
}

void TargetUIController::targetClosestEnemyTo(Vector3 position, const ShipController* exclude) {
    ShipInstanceManager* units = UnitLooks::registry();
    if (!units || !units->hasEnemies()) return;
    if (exclude) setExcluded(*exclude, true);
    std::vector<ShipController*> enemies = candidates();
    auto nearest = std::ranges::min_element(
        enemies, {}, [&](ShipController* unit) { return distance(unit->transform().position(), position); });
    setTarget(nearest == enemies.end() ? nullptr : &(*nearest)->object());
}

void TargetUIController::step(int by) {
    std::vector<ShipController*> enemies = candidates();
    if (enemies.empty()) return;
    auto count = std::ssize(enemies);
    auto index = std::ranges::find(enemies, targetShipController()) - enemies.begin();
    if (index == count) index = by > 0 ? -1 : 0;
    setTarget(&enemies[size_t((index + by + count) % count)]->object());
}

void TargetUIController::targetNextEnemy() {
    onNextTarget.raise();
    setNextEnemyAsTarget();
}

void TargetUIController::targetPrevEnemy() {
    onPrevTarget.raise();
    setPrevEnemyAsTarget();
}

void TargetUIController::onPressAndHoldCallback(float progress, std::optional<Vector3> worldPoint) {
    lockPlace = worldPoint;
    if (!worldPoint) return;
    lockProgress = along(Curve::QuadraticOut, progress);
    if (ShipController* enemy = UnitLooks::enemyAt(*worldPoint, preLockRange))
        lockPlace = enemy->transform().position();
}

void TargetUIController::onPressAndHoldConfirmCallback() {
    if (auto place = std::exchange(lockPlace, std::nullopt)) confirmPressAndHold(*place);
}

void TargetUIController::confirmPressAndHold(Vector3 position) {
    lockPlace.reset();
    if (ShipController* enemy = UnitLooks::enemyAt(position)) setTarget(&enemy->object());
}

bool TargetUIController::isTargetKnown() const {
    ShipController* unit = targetShipController();
    return unit && !unit->isDeadOrDestroyed() && !UnitLooks::isMoveMode() && !UnitLooks::isFlagshipBlind();
}

void TargetUIController::onStart() {
    ShipInstanceManager* units = UnitLooks::registry();
    if (!units) return;
    units->onEnemyOrPlayerChanged.subscribe(*this, &TargetUIController::offerFirstEnemy);
    units->onUnitsUpdated.subscribe(*this, [this](Faction) { letGoOfLastEnemy(); });
    offerFirstEnemy();
}

void TargetUIController::offerFirstEnemy() {
    if (!target() && MissionConfigService::flagship()) setNextEnemyAsTarget();
}

void TargetUIController::letGoOfLastEnemy() {
    if (chosen && !UnitLooks::registry()->hasEnemies()) setTarget(nullptr);
}

void TargetUIController::onFrame(float) {
    Number now = target() ? target()->number() : 0;
    bool isNew = std::exchange(lastTarget, now) != now;
    if (isNew) announce();
    bool wasShown = std::exchange(model.isShown, isTargetKnown());
    if (!model.isShown) return;
    const ShipController& unit = *targetShipController();
    if (isNew || !wasShown || clock().everyFrames(framesBetweenDescriptions)) describe(unit);
    model.distance = UnitLooks::distanceTo(unit);
}

void TargetUIController::announce() {
    onTargetChanged.raise(target());
    if (!target()) return;
    playSound("Sound/ui_target");
    using namespace ChatterInfo;
    BattleChatterService::play(
        {UnitLooks::isFlagshipSelected() ? Speaker::PlayerShip : Speaker::FighterGroup, Situation::TargetChange});
}

static const char* iconOf(UnitType type) {
    static constexpr std::array icons{"Units/ic_map_indicator_ship", "Units/ic_map_indicator_escapePod",
                                      "Units/ic_map_indicator_fighter", "Units/ic_map_indicator_structure"};
    return icons[size_t(type)];
}

void TargetUIController::describe(const ShipController& unit) {
    const Ship::DisplayStats& display = unit.ship.display;
    model.name = display.nameOrUnknown();
    model.veterancy = ShipExtensions::getVeterancySymbol(unit.ship);
    model.kind = display.type == ShipType::Unknown ? "" : Ship::DisplayStats::getTypeLabel(display.type);
    model.icon = iconOf(unit.unitType);
    model.model = UnitLooks::modelOf(unit);
    model.side = UnitLooks::sideOf(unit);
}
