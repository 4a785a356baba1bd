/*
 * Tells the gauge each frame whether the battle timer is shown, so that it can make room.
 */
#include "battle_ui/displays/gauge_ui_controller.h"

#include "battle_ui/displays/battle_timer_ui_controller.h"

static const RegisterComponent<GaugeUIController> registered;

void GaugeUIController::onFrame(float) {
    const auto* timer = BattleTimerUIController::instance();
    model.isBelowTimer = timer && timer->model.isShown;
}
