#pragma once

#include "battle/battle_screen.h"
#include "engine/scene/component.h"
#include "foundation/scenes/services.h"

class AbilityUIController;
class AlertUIController;
class ArmorUIController;
class AuxPowerUIController;
class BattleCanvasUIController;
class BattleTimerUIController;
class BattleWarningUIController;
class ComboCounterUIController;
class CruiseUIController;
class EnemyShipPointerController;
class EscapeTimerUIController;
class HealthUIController;
class MovementUIController;
class ObjectiveUIController;
class PauseMenuUIController;
class ResultsUIController;
class ScenarioUIController;
class ScreenGridUIController;
class ShipMarksUIController;
class SubsystemStatusUIController;
class SupportPowerUIController;
class TargetUIController;
class UnitSelectUIController;
class UnitStanceUIController;
class WeaponMagazineUIController;
class WeaponSelectUIController;
class WorldSignsUIController;

/// The way to every part of the battle's screen, for missions and for the parts themselves. It is also the screen that
/// the rules of the battle know, and passes on what they ask and tell. A part that the scene does not have is an empty
/// handle.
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
    Handle<ScenarioUIController> scenarioUIController;
    Handle<PauseMenuUIController> pauseUIController;
    Handle<ResultsUIController> resultsUIController;

    // What the player commands with.
    Handle<UnitSelectUIController> unitSelectUIController;
    Handle<MovementUIController> movementUIController;
    Handle<UnitStanceUIController> unitStanceUIController;
    Handle<CruiseUIController> cruiseUIController;
    Handle<AbilityUIController> abilityUIController;
    Handle<SupportPowerUIController> supportPowerUIController;

    // What he is shown.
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
    Handle<ComboCounterUIController> comboCounterUIController;
    Handle<ScreenGridUIController> screenGridUIController;
    Handle<WorldSignsUIController> worldSignsUIController;

    // What the rules ask and tell.
    ShipController* target() const override;
    void targetClosestEnemyTo(Vector3 point) override;
    void showBlow(bool isSecondary, bool isReduced) override;
    void showTrouble(const ShipController& unit, SubsystemType room, SubsystemState state) override;
    void showExplosion() override;
    void showSign(Vector3 place, const std::string& text, float seconds) override;
    void offerCrate(PickupBundleController& crate) override;
    void showMaxRadius() override;
    void playerShipLost() override;
    void toggleGameplayCanvas(bool visible) override;
    void presentRedAlert() override;
    void enableEscape() override;
    void playerEscapes() override;
    void dismissAlerts() override;
    void presentResults(BattleEndResult result, float delay) override;
    Routine presentTitleOnly(BattleEndResult result, float delay) override;

    void onCreate() override;

private:
    /// Each is the first of its kind below this object.
    template <class... T> void find(Handle<T>&... parts) { ((parts = object().getInChildren<T>(Which::All)), ...); }
};

/// For the controls, which are never without the rest of the screen.
inline BattleUIRepo& battleUI() { return *BattleUIRepo::instance(); }
