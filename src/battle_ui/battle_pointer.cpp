#include "battle_ui/battle_pointer.h"

#include "battle_ui/unit_looks.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_view.h"
#include "combat/on_tap_or_lmb_listener.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "foundation/cameras/camera_extensions.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/player_weapon_controller.h"

static constexpr float rayDepth = 2500;

std::optional<Vector3> BattlePointer::project(Engine& engine, Vector2 pixel) {
    return CameraExtensions::pointOnIce(engine.cameras.view(), pixel);
}

bool BattlePointer::isOverEnemy(Engine& engine, Vector2 pixel) {
    const auto point = project(engine, pixel);
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    return point && (UnitLooks::enemyAt(*point) || (unit && unit->targetAt(*point)));
}

void BattlePointer::pull(Engine& engine, Vector2 pixels) {
    if (pixels != Vector2()) BattleCameraService::instance()->panCameraDirect(pixels / engine.cameras.size.y);
}

static OnTapOrLMBListener* listenerAt(Engine& engine, Vector2 pixel) {
    const View view = engine.cameras.view();
    for (const Hit& hit :
         engine.physics.rayThrough(view.eye.position, view.directionThrough(pixel), rayDepth, {.triggers = true}))
        if (auto* listener = hit.collider->get<OnTapOrLMBListener>(); listener && listener->running()) return listener;
    return nullptr;
}

bool BattlePointer::claim(Engine& engine, Vector2 pixel) {
    if (auto* listener = listenerAt(engine, pixel)) {
        listener->onTapOrLMB.raise();
        return true;
    }
    PlayerCommand& command = PlayerCommand::current();
    const auto point = project(engine, pixel);
    return point ? command.pick(*point) : command.isAnyAwaitingInteraction();
}

PlayerWeaponController* BattlePointer::flagshipWeapons() {
    auto* weapons = PlayerWeaponController::instance();
    return weapons && weapons->getCurrentWeapon() && UnitLooks::isFlagshipSelected() &&
                   !ShipInstanceManager::flagship()->isDeadOrDestroyed()
               ? weapons
               : nullptr;
}

void BattlePointer::fire(Engine& engine, Vector2 pixel) {
    if (BattleView::current().displaysInert.held()) return;
    PlayerWeaponController* weapons = flagshipWeapons();
    if (auto point = project(engine, pixel); point && weapons) weapons->fireCurrentWeapon(*point);
}
