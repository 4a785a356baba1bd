/*
 * Decides which enemies get a pointer and what happens when the player picks one. The list is
 * built afresh by wanted, either from customEnemies or from the marked units of the enemy. A
 * choice is passed on to the target display and to the camera, each if it exists.
 */
#include "battle_ui/marks/enemy_ship_pointer_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "battle_ui/displays/target_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/player_command.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<EnemyShipPointerController> registered;

std::vector<Pointer> EnemyShipPointerController::wanted() {
    std::vector<Pointer> pointers;
    // This holds for custom enemies as well: a short-sighted flagship gets no pointers at all.
    if (UnitLooks::isFlagshipShortSighted()) return pointers;
    auto pointAt = [&](const Handle<SceneObject>& enemy) {
        // Handles in customEnemies can outlive their objects, and excludeList outweighs both
        // sources.
        if (!enemy || std::ranges::count(excludeList, enemy)) return;
        const bool isObjective = ObjectiveUIController::isObjective(*enemy);
        pointers.push_back({.target = enemy,
                            .kind = isObjective ? PointerKind::Primary : PointerKind::Enemy,
                            .isTarget = enemy.get() == PlayerCommand::current().target(),
                            .isMeasured = customEnemies.empty()});
    };
    for (const Handle<SceneObject>& enemy : customEnemies) pointAt(enemy);
    // Custom enemies skip the test for being marked, so a script can point at what the sensors
    // have not found. If all of them are gone but their handles are still listed, the ordinary
    // enemies stay without pointers.
    if (customEnemies.empty())
        for (ShipController* enemy : ShipInstanceManager::instance()->units(Faction::Enemy))
            if (UnitLooks::isMarked(*enemy)) pointAt(enemy->object());
    return pointers;
}

void EnemyShipPointerController::choose(const Pointer& pointer) {
    if (!pointer.target) return;
    if (auto* targets = TargetUIController::instance()) targets->confirmPressAndHold(pointer.point());
    if (auto* camera = BattleCameraService::instance()) camera->centerCameraOnUnitDirect(*pointer.target, false);
}
