/*
 * Runs the whole departure in one call: the guns and module objects go quiet first, then listeners
 * hear of the escape, and only after that do helm, maps, camera and dust change. Helm, camera and
 * environment are each skipped when absent, but the mission configuration is used without a check,
 * so it must exist.
 */
#include "battle/player_escape.h"

#include "abilities/modules/ability_controller.h"
#include "abilities/modules/ship_abilities_manager.h"
#include "battle/mission_config_service.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"

/// How many times faster the dust gets, and within how many seconds.
static constexpr float escapeHaste = 50, exitTransitionDuration = 2;

/// The flagship fires no gun at what it passes, and no salvo goes on.
static void rest(ShipController& flagship) {
    // The flagship is its own owner of this hold, and nothing here lets go of it.
    flagship.turretsOff.hold(flagship);
    if (auto* aboard = flagship.get<ShipAbilitiesManager>())
        for (AbilityController* module : aboard->modules()) module->object().setActive(false);
}

void performPlayerEscape(ShipController& flagship) {
    rest(flagship);
    BattleNews::current().onPlayerEscaping.raise();
    if (auto* helm = flagship.movementController()) helm->performExitSequence();
    MissionConfigService::instance()->toggleLevelMaps(false);
    if (auto* camera = BattleCameraService::instance()) camera->watchEscape(flagship.object());
    if (auto* environment = BattleEnvironmentService::instance()) {
        environment->turnDust(flagship.transform().rotation());
        environment->setDustHaste(escapeHaste, exitTransitionDuration);
    }
    BattleChatterService::playShip(ChatterInfo::Situation::CruiseModeReady);
}
