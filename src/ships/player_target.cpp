/*
 * Chooses targets for PlayerCommand, which stores both the target and the list of excluded units;
 * nothing is kept here. The choices by distance and by turn start from candidates, which filters
 * the registry's enemies afresh at each call. offer alone sets the given unit without asking that
 * list.
 */
#include "ships/player_target.h"

#include <algorithm>

#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static PlayerCommand& command() { return PlayerCommand::current(); }

ShipInstanceManager::Units PlayerTarget::candidates() {
    ShipInstanceManager* registry = ShipInstanceManager::instance();
    if (!registry) return {};
    ShipInstanceManager::Units enemies = registry->units(Faction::Enemy);
    std::erase_if(enemies, [](ShipController* unit) {
        return unit->isDeadOrDestroyed() || command().isExcluded(unit->object().number());
    });
    return enemies;
}

ShipController* PlayerTarget::unit() {
    SceneObject* target = command().target();
    return target ? target->getInParents<ShipController>(Which::All) : nullptr;
}

bool PlayerTarget::is(const ShipController& unit) { return command().target() == &unit.object(); }

void PlayerTarget::closestTo(Vector3 place, const ShipController* exclude) {
    // Without enemies the call ends here, and neither the target nor the exclusions change.
    if (!ShipInstanceManager::instance() || !ShipInstanceManager::instance()->hasEnemies()) return;
    // Must come before candidates, which leaves out whatever is excluded by then; otherwise the
    // same unit could be chosen again.
    if (exclude) command().setExcluded(exclude->object(), true);
    ShipInstanceManager::Units enemies = candidates();
    auto nearest = std::ranges::min_element(
        enemies, {}, [&](ShipController* unit) { return distance(unit->transform().position(), place); });
    command().setTarget(nearest == enemies.end() ? nullptr : &(*nearest)->object());
}

bool PlayerTarget::closestToFlagship(const ShipController* exclude) {
    ShipController* flagship = ShipInstanceManager::flagship();
    if (!flagship || !ShipInstanceManager::instance()->hasEnemies()) return false;
    closestTo(flagship->transform().position(), exclude);
    return command().target() != nullptr;
}

void PlayerTarget::offer(ShipController& unit) {
    const ShipController *flagship = ShipInstanceManager::flagship(), *target = PlayerTarget::unit();
    const auto* camera = BattleCameraService::instance();
    // A squadron as target yields null from unit(), so it counts as not in the picture and gives
    // way to the newcomer. The same happens when there is no flagship or no camera.
    const bool isInPicture =
        flagship && target && camera &&
        distance(target->transform().position(), flagship->transform().position()) <= camera->farthestTarget;
    if (!isInPicture) command().setTarget(&unit.object());
}

static void step(int by) {
    ShipInstanceManager::Units enemies = PlayerTarget::candidates();
    if (enemies.empty()) return;
    const auto count = std::ssize(enemies);
    auto index = std::ranges::find(enemies, PlayerTarget::unit()) - enemies.begin();
    // A target outside the list gets a start that leads to an end of it. With three enemies, next
    // gives (-1 + 1 + 3) % 3 = 0, the first, and previous gives (0 - 1 + 3) % 3 = 2, the last.
    if (index == count) index = by > 0 ? -1 : 0;
    command().setTarget(&enemies[size_t((index + by + count) % count)]->object());
}

void PlayerTarget::next() { step(1); }
void PlayerTarget::previous() { step(-1); }
