#pragma once

#include <utility>

#include "battle_ui/marks/pointer_controller.h"
#include "foundation/scenes/services.h"

/// Points at the enemy's ships and structures, as far as the flagship's sensors know of them. Those that an
/// objective is about have its colour. A double tap makes one the target.
class EnemyShipPointerController : public PointerController, public SceneService<EnemyShipPointerController> {
public:
    EnemyShipPointerController() : PointerController("tip_pointer_enemy") {}

    /// When there are any, these are pointed at instead of the enemies. The script that names them tells how far they
    /// are.
    std::vector<Handle<SceneObject>> customEnemies;
    std::vector<Handle<SceneObject>> excludeList;
    /// Makes these the custom ones: ships or missiles, as far as they still exist. False when they are already.
    template <class Units> bool pointOnlyAt(const Units& units) {
        std::vector<Handle<SceneObject>> objects;
        for (auto unit : units)
            if (unit) objects.push_back(unit->object());
        return std::exchange(customEnemies, objects) != objects;
    }

private:
    std::vector<Pointer> wanted() override;
    void choose(const Pointer& pointer) override;
};
