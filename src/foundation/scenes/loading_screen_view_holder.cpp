/*
 * When the loading screen is switched off, it tells the interface's hands to wait for a picture,
 * if there is an interface.
 */
#include "foundation/scenes/loading_screen_view_holder.h"

#include "engine/engine.h"
#include "engine/interface/hands.h"
#include "engine/interface/interface.h"

static const RegisterComponent<LoadingScreenViewHolder> registered;

void LoadingScreenViewHolder::onDisable() {
    UIController::onDisable();
    if (engine().interface) engine().interface->hands().waitForPicture();
}
