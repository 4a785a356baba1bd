#pragma once

#include "combat/battle_screen.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

class AlertUIController;
class ArmorUIController;
class AuxPowerUIController;
class BattleCanvasUIController;
class BattleTimerUIController;
class BattleWarningUIController;
class EnemyShipPointerController;
class EscapeTimerUIController;
class HealthUIController;
class MovementUIController;
class ObjectiveUIController;
class PauseMenuUIController;
class ResultsUIController;
class ShipMarksUIController;
class SubsystemStatusUIController;
class TargetUIController;
class UnitSelectUIController;
class WeaponMagazineUIController;
class WeaponSelectUIController;
class WorldSignsUIController;

/// The way to every part of the battle's screen, for missions and for the parts themselves. It is also the screen that
/// the rules of the battle ask.
class BattleUIRepo : public Component, public SceneService<BattleUIRepo>, public BattleScreen {
public:
    /// For those who also run without a screen: null when the battle has none, or none with this part.
    ///
    ///     if (auto* alerts = BattleUIRepo::part(&BattleUIRepo::alertUIController)) …
    template <class T> static T* part(Handle<T> BattleUIRepo::* which) {
        return instance() ? (instance()->*which).get() : nullptr;
    }

    // What lies over the battle.
    Handle<BattleCanvasUIController> canvasUIController;
    Handle<AlertUIController> alertUIController;
    Handle<PauseMenuUIController> pauseUIController;
    Handle<ResultsUIController> resultsUIController;

    // What the player commands with.
    Handle<UnitSelectUIController> unitSelectUIController;
    Handle<MovementUIController> movementUIController;

    // What is shown.
    Handle<TargetUIController> targetUIController;
    Handle<WeaponSelectUIController> weaponSelectUIController;
    Handle<WeaponMagazineUIController> weaponMagazineUIController;
    Handle<HealthUIController> healthUIController;
    Handle<ArmorUIController> armorUIController;
    Handle<AuxPowerUIController> auxPowerUIController;
    Handle<SubsystemStatusUIController> subsystemStatusUIController;
    Handle<ObjectiveUIController> objectiveUIController;
    Handle<BattleTimerUIController> battleTimerUIController;
    Handle<EscapeTimerUIController> escapeTimerUIController;
    Handle<BattleWarningUIController> warningUIController;
    Handle<ShipMarksUIController> shipMarksUIController;
    Handle<EnemyShipPointerController> enemyShipPointerController;
    Handle<WorldSignsUIController> worldSignsUIController;

    Routine presentTitleOnly(BattleEndResult result, float delay) override;

    void onCreate() override;

private:
    /// Each is the first of its kind below this object.
    template <class... T> void find(Handle<T>&... parts) { ((parts = object().getInChildren<T>(Which::All)), ...); }
};

/// For the controls, which are never without the rest of the screen.
inline BattleUIRepo& battleUI() { return *BattleUIRepo::instance(); }
