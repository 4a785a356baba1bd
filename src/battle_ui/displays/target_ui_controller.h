#pragma once

#include <set>

#include "battle_ui/displays/unit_looks.h"
#include "engine/interface/ui_controller.h"

struct TargetModel {
    bool isShown = false;
    std::string name, veterancy, kind, icon, model;
    UnitLooks::Side side = UnitLooks::Side::Enemy;
    int distance = 0;
    void fields(Fields& f);
};

/// Whom the player's guns fire at, and the card that says who that is. The player steps from enemy to enemy or locks
/// onto one by holding a finger on it; missions and the rules choose for him, and keep units from being chosen. What
/// stands over the target in the world is the TargetReticleViewHolder's.
class TargetUIController : public UIController<TargetModel> {
public:
    TargetUIController() : UIController("BattleTarget") {}

    /// A unit or a squadron; null when there is none, or when it is excluded.
    SceneObject* target() const;
    ShipController* targetShipController() const;
    void setTarget(SceneObject* object);
    /// When it is set, and once more in the frame that finds it changed, which it also does when it is gone.
    Event<SceneObject*> onTargetChanged;

    /// An excluded unit is never the target.
    void setExcluded(const ShipController& unit, bool excluded);
    /// Both exclude the given unit for good. The first is true when there is a target afterwards.
    bool targetClosestEnemyToPlayer(const ShipController* exclude = nullptr);
    void targetClosestEnemyTo(Vector3 position, const ShipController* exclude = nullptr);

    /// In the order in which the enemies came, round and round.
    void setNextEnemyAsTarget() { step(1); }
    void setPrevEnemyAsTarget() { step(-1); }
    /// The same when the player does it.
    void targetNextEnemy();
    void targetPrevEnemy();
    Event<> onNextTarget, onPrevTarget;

    /// A finger rests on this point, for so much of the time that a lock takes. Without a point it has left.
    void onPressAndHoldCallback(float progress, std::optional<Vector3> worldPoint);
    void onPressAndHoldConfirmCallback();
    /// A lock without the wait.
    void confirmPressAndHold(Vector3 position);
    /// Where a lock is under way, and how far it has closed in, from 0 to 1.
    std::optional<Vector3> preLockPos() const { return lockPlace; }
    float preLockProgress() const { return lockProgress; }

    /// Whether the card has something to tell: of a target that lives, outside of move mode, with working operations.
    bool isTargetKnown() const;

    void onStart() override;
    void onFrame(float seconds) override;

private:
    std::vector<ShipController*> candidates() const;
    void step(int by);
    /// When an enemy or the flagship enters the battle, to a player without a target.
    void offerFirstEnemy();
    void letGoOfLastEnemy();
    void announce();
    void describe(const ShipController& unit);

    Handle<SceneObject> chosen;
    Handle<ShipController> chosenUnit;
    /// As the last frame found it; 0 is none.
    Number lastTarget = 0;
    /// The numbers of the units.
    std::set<Number> excludeList;
    std::optional<Vector3> lockPlace;
    float lockProgress = 0;
};
