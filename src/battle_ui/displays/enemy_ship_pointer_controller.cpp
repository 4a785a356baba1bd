/*
 * Rebuilds the list of pointers each frame, seen from the selected unit. onFrame() chooses whom to
 * point at, either the custom list or the marked enemies, and pointAt() decides between an arrow
 * at the screen's edge, one on the ring, or an entry with neither. A press on a pointer comes back
 * through onIndicatorPressed(), where the second one picks the target and moves the camera.
 */
#include "battle_ui/displays/enemy_ship_pointer_controller.h"

#include "battle_ui/displays/target_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_stage.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<EnemyShipPointerController> registered;

void EnemyPointer::fields(Fields& f) {
    f("enemy", enemy);
    f("isTarget", isTarget);
    f("isAtEdge", isAtEdge);
    f("distance", distance);
    f("isOnRing", isOnRing);
    f("offset", offset);
    f("angle", angle);
}

EnemyShipPointerController::EnemyShipPointerController() : UIController("BattlePointers") {
    on("enemyPointer", &EnemyShipPointerController::onIndicatorPressed);
}

void EnemyShipPointerController::fields(Fields& f) {
    UIController::fields(f);
    f("radius", radius);
}

void EnemyShipPointerController::onFrame(float) {
    // Cleared before the checks, so that no pointer stays behind when the unit is dead, the battle
    // is over or the flagship cannot see far.
    model.pointers.clear();
    const PlayerUnit* unit = PlayerCommand::current().selectedUnit();
    if (!unit || unit->isDead() || BattleStage::isOver() || UnitLooks::isFlagshipShortSighted()) return;
    model.centre = unit->middle();
    View view = engine().cameras.view();
    for (const Handle<SceneObject>& enemy : customEnemies)
        if (enemy) pointAt(*enemy, view);
    // The list counts even when all its handles are empty: enemies are not pointed at again until
    // somebody clears it.
    if (!customEnemies.empty()) return;
    for (ShipController* enemy : ShipInstanceManager::instance()->units(Faction::Enemy))
        if (UnitLooks::isMarked(*enemy)) pointAt(enemy->object(), view);
}

void EnemyShipPointerController::pointAt(SceneObject& enemy, const View& view) {
    if (std::ranges::count(excludeList, Handle<SceneObject>(enemy))) return;
    Vector3 centre = model.centre->transform.position(), way = enemy.transform.position() - centre;
    auto [pixel, depth] = view.placeOf(enemy.transform.position());
    // What lies behind the camera can still be given a pixel inside the screen, hence the test of
    // the depth.
    bool isOnScreen = depth > 0 && ui::Box{{}, view.size}.contains(pixel);
    EnemyPointer pointer{.enemy = enemy, .isTarget = &enemy == PlayerCommand::current().target()};
    pointer.isAtEdge = !isOnScreen;
    if (pointer.isAtEdge) pointer.distance = int(length(way));
    // Height is left out: an enemy right above the unit counts as inside the ring.
    pointer.isOnRing = isOnScreen && length(Vector2(way.x, way.z)) > radius;
    if (pointer.isOnRing) {
        pointer.offset = normalize(way) * radius;
        Vector2 onScreen = pixel - view.placeOf(centre).pixel;
        // Degrees clockwise from the top of the screen: (0, -10) gives 0 and (10, 0) gives 90.
        pointer.angle = glm::degrees(std::atan2(onScreen.x, -onScreen.y));
    }
    model.pointers.push_back(pointer);
}

void EnemyShipPointerController::onIndicatorPressed(const EnemyPointer& pointer) {
    // Asked before the handle is checked, so that every press is counted. The enemy may have gone
    // since the pointer was drawn.
    const bool isSecond = presses.isSecond(pointer.enemy.number(), clock());
    if (!isSecond || !pointer.enemy) return;
    if (auto* targets = TargetUIController::instance())
        targets->confirmPressAndHold(pointer.enemy->transform.position());
    if (auto* camera = BattleCameraService::instance()) camera->centerCameraOnUnitDirect(*pointer.enemy, false);
}
