/*
 * Plays the end card's sound at half volume whenever the component is enabled.
 */
#include "campaign/e1m6/end_card_ui_controller.h"

static const RegisterComponent<EndCardUIController> registered;

void EndCardUIController::onEnable() {
    constexpr float volume = 0.5f;
    UIController::onEnable();
    playSound("Sound/ui_end_card", volume);
}
