#pragma once

#include "battle_ui/unit_looks.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct TargetModel {
    bool isShown = false;
    std::string name, veterancy, kind, icon, model;
    UnitLooks::Side side = UnitLooks::Side::Enemy;
    std::string distance;
    void fields(Fields& f);
};

/// The card that says whom the player aims at, and the lock by which he chooses: a finger that is held on an enemy. The
/// target itself is kept by PlayerCommand; what stands over it in the world is the TargetReticleViewHolder's.
class TargetUIController : public UIController<TargetModel>, public SceneService<TargetUIController> {
public:
    TargetUIController() : UIController("BattleTarget") {}

    /// A finger rests on this point, for so much of the time that a lock takes. Without a point it has left.
    void onPressAndHoldCallback(float progress, std::optional<Vector3> worldPoint);
    void onPressAndHoldConfirmCallback();
    /// A lock without the wait.
    void confirmPressAndHold(Vector3 position);
    /// Where a lock is under way.
    std::optional<Vector3> preLockPos() const { return lockPlace; }
    /// How far the lock has closed in, from 0 to 1.
    float preLockProgress() const { return lockProgress; }

    void onFrame(float seconds) override;

private:
    void announce();
    void describe(const ShipController& unit);

    /// The number of the target, as the last frame found it; 0 is none.
    Number lastTarget = 0;
    std::optional<Vector3> lockPlace;
    float lockProgress = 0;
};
