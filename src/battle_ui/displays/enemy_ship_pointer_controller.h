#pragma once

#include "battle_ui/double_tap.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

/// The ways to one enemy.
struct EnemyPointer {
    Handle<SceneObject> enemy;
    bool isTarget = false;
    /// The arrow at the edge of the screen, and the distance beside it.
    bool isAtEdge = false;
    int distance = 0;
    /// The arrow on the ring: where it stands from the ring's middle, and how it is turned on the screen.
    bool isOnRing = false;
    Vector3 offset;
    float angle = 0;
    void fields(Fields& f);
};

struct EnemyPointerModel {
    Handle<SceneObject> centre;
    std::vector<EnemyPointer> pointers;
    void fields(Fields& f) {
        f("centre", centre);
        f("pointers", pointers);
    }
};

/// Shows where the enemy's ships and structures are: small arrows on a ring around the player's unit for those on the
/// screen, and arrows at its edge for the others. A double tap on one of these makes that enemy the target.
class EnemyShipPointerController : public UIController<EnemyPointerModel>,
                                   public SceneService<EnemyShipPointerController> {
public:
    EnemyShipPointerController();

    /// Of the ring, in units of the world. Nothing points at who is inside.
    float radius = 35;
    /// When there are any, these are pointed at instead of the enemies.
    std::vector<Handle<SceneObject>> customEnemies;
    std::vector<Handle<SceneObject>> excludeList;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    void pointAt(SceneObject& enemy, const View& view);
    void onIndicatorPressed(const EnemyPointer& pointer);

    DoubleTap presses{0.5};
};
