/*
 * Keeps the flagship's warning banners up to date and plays a sound when one appears. The flags in
 * the model also serve as the memory of the last frame, by which set recognises a new warning.
 */
#include "battle_ui/displays/battle_warning_ui_controller.h"

#include "battle_ui/unit_looks.h"
#include "combat/battle_view.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<BattleWarningUIController> registered;

static constexpr const char *warningSound = "Sound/collision_warning", *disabledSound = "Sound/subsystem_disabled";
static constexpr float volume = 0.25f;

void BattleWarningModel::fields(Fields& f) {
    f("isShown", isShown);
    f("movement", movement);
    f("energy", energy);
    f("weapons", weapons);
    f("sensors", sensors);
    f("environment", environment);
}

void BattleWarningUIController::set(bool& banner, bool visible, const char* sound) {
    // Stores the new state in any case, and goes on only when the banner changes from hidden to
    // visible.
    if (std::exchange(banner, visible) || !visible) return;
    // The banners share one sound, so a new warning cuts off the one before.
    engine().sound.stop(playing);
    playing = engine().sound.play(sound, {.channel = SoundChannel::Interface, .volume = volume});
}

void BattleWarningUIController::onFrame(float) {
    ShipController* flagship = ShipInstanceManager::flagship();
    bool lives = flagship && !flagship->isDeadOrDestroyed();
    // Selecting something else only hides the banners; they are still updated below, and their
    // sounds still play.
    model.isShown = lives && UnitLooks::isFlagshipSelected();
    if (!lives) return;
    set(model.environment, BattleView::current().hazards.held(), warningSound);
    set(model.movement, UnitLooks::isOutOfOrder(*flagship, SubsystemType::Engines), disabledSound);
    set(model.energy, UnitLooks::isOutOfOrder(*flagship, SubsystemType::Reactor), disabledSound);
    set(model.weapons, UnitLooks::isOutOfOrder(*flagship, SubsystemType::Weapons), disabledSound);
    set(model.sensors, UnitLooks::isOutOfOrder(*flagship, SubsystemType::Operations), disabledSound);
}
